import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";
import UnicodeNormalizer from "./UnicodeNormalizer";
import { log } from "../kit/log";
import { isObject } from "../kit/objects";
import type FilterOperator from "./FilterOperator";

/** A custom test on the client. It gets texts in upper case, dates as milliseconds, and never a missing value. */
export type FilterTest = (value: never) => boolean;

/** Either a condition (`path` with `operator` and values, or with `test`) or a multi filter (`filters` with `and`). */
export interface FilterSettings {
  path?: string;
  operator?: FilterOperator;
  value1?: unknown;
  value2?: unknown;
  test?: FilterTest;
  filters?: Filter[];
  and?: boolean;
  aFilters?: Filter[];
  bAnd?: boolean;
}

export type Filters = Filter | Filter[] | null;

type SecondArgument = FilterOperator | FilterTest | boolean;

/** Describes which entries a binding shows: a condition on one path, or other filters joined by "and" or "or". */
@published
export default class Filter extends declareClass(BaseObject, "qel.ui.model.Filter") {
  sPath?: string;
  sOperator?: FilterOperator;
  oValue1: unknown;
  oValue2: unknown;
  fnTest?: FilterTest;
  aFilters?: Filter[];
  bAnd?: boolean;
  /** Stays unset when the arguments describe neither kind of filter. */
  _bMultiFilter?: boolean;

  constructor(settings: FilterSettings);
  constructor(path: string, operator: FilterOperator, value1: unknown, value2?: unknown);
  constructor(path: string, test: FilterTest);
  constructor(filters: Filter[], and?: boolean);
  constructor(first: FilterSettings | Filter[] | string, second?: SecondArgument, value1?: unknown, value2?: unknown) {
    super();
    const settings = isSettings(first) ? first : { ...settingsOf(first, second), value1, value2 };
    this.sPath = settings.path;
    this.sOperator = settings.operator;
    this.oValue1 = this._normalizeValue(settings.value1);
    this.oValue2 = this._normalizeValue(settings.value2);
    this.fnTest = settings.test;
    this.aFilters = settings.filters || settings.aFilters;
    this.bAnd = settings.and || settings.bAnd;
    this._classify();
  }

  _normalizeValue(value: unknown): unknown {
    return typeof value === "string" ? UnicodeNormalizer.normalize(value) : value;
  }

  private _classify(): void {
    const { aFilters, sPath, sOperator, oValue1, oValue2, fnTest } = this;
    if (Array.isArray(aFilters) && !sPath && !sOperator && !oValue1 && !oValue2) {
      this._bMultiFilter = true;
      for (const member of aFilters) {
        if (member instanceof Filter) continue;
        log.error("Filter in Aggregation of Multi filter has to be instance of qel.ui.model.Filter");
      }
    } else if (!aFilters && sPath !== undefined && ((sOperator && oValue1 !== undefined) || fnTest)) {
      this._bMultiFilter = false;
    } else {
      log.error("Wrong parameters defined for filter.");
    }
  }
}

function isSettings(value: unknown): value is FilterSettings {
  return isObject(value) && !Array.isArray(value);
}

function settingsOf(first: Filter[] | string, second?: SecondArgument): FilterSettings {
  const subject = Array.isArray(first) ? { filters: first } : { path: first ?? undefined };
  if (typeof second === "boolean") return { ...subject, bAnd: second };
  return typeof second === "function" ? { ...subject, test: second } : { ...subject, operator: second };
}
