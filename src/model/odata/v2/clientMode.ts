import type { EntityType } from "../../../platform/odata/serviceMetadata";
import type Filter from "../../Filter";
import FilterOperator from "../../FilterOperator";
import FilterProcessor from "../../FilterProcessor";
import type Sorter from "../../Sorter";
import SorterProcessor from "../../SorterProcessor";
import type { ValueReader } from "../../values";
import type ODataModel from "./ODataModel";

/** The cached entities that a list sorts and filters by itself. */
export interface Collection {
  model: ODataModel;
  type?: EntityType;
}

/** Numbers of these types are cached as texts. */
const EXACT_TYPES: unknown[] = ["Edm.Decimal", "Edm.Int64"];
const TEXT_OPERATORS: unknown[] = [FilterOperator.Contains, FilterOperator.StartsWith, FilterOperator.EndsWith];

/** Returns the keys whose entities pass; without filters, the given list itself. */
export function filterKeys(collection: Collection, keys: string[], filters: readonly Filter[]): string[] {
  const wantsText = ({ sOperator }: Filter) => !sOperator || TEXT_OPERATORS.includes(sOperator);
  const conditions = filters.flatMap(conditionsOf);
  return FilterProcessor.apply(keys, filters, createReader(collection, conditions, wantsText));
}

/** Sorts the keys in place. */
export function sortKeys(collection: Collection, keys: string[], sorters: readonly Sorter[]): void {
  const wantsText = (sorter: Sorter) => !!sorter.fnCompare;
  SorterProcessor.apply(keys, sorters, createReader(collection, sorters, wantsText));
}

function conditionsOf(filter: Filter): Filter[] {
  return filter.aFilters?.flatMap(conditionsOf) ?? [filter];
}

/** Reads decimals and long integers as numbers, except at a path where one of the criteria wants the text. */
function createReader<Criterion extends { sPath?: string }>(
  { model, type }: Collection,
  criteria: readonly Criterion[],
  wantsText: (criterion: Criterion) => boolean,
): ValueReader<string> {
  const isExact = (path = "") => EXACT_TYPES.includes(model.oMetadata._getPropertyMetadata(type, path)?.type);
  const numeric = new Set(criteria.map(({ sPath }) => sPath).filter(isExact));
  for (const { sPath } of criteria.filter(wantsText)) numeric.delete(sPath);

  return (key, path) => {
    const value = model.getProperty(path, model.getContext(`/${key}`));
    return numeric.has(path) && typeof value === "string" ? toNumber(value) : value;
  };
}

/** Keeps all digits of an integer that is too long for a number. */
function toNumber(text: string): number | bigint {
  return /^-?\d{16,}$/.test(text) ? BigInt(text) : Number(text);
}
