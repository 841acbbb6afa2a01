import type Filter from "./Filter";
import type { FilterTest } from "./Filter";
import FilterOperator from "./FilterOperator";
import { compareLoosely, looselyEqual, type ValueReader } from "./values";

export type ValueTest = (value: unknown) => boolean;

/** The points in which lists and trees read a filter differently. */
export interface FilterRules {
  betweenIncludesEnds: boolean;
  /** Whether the empty path names the entry itself. Otherwise it counts as no path. */
  allowsEmptyPath: boolean;
}

/** Returns a value as filters compare it: texts without regard to case, dates by their instant. */
export function normalizeFilterValue(value: unknown): unknown {
  if (typeof value === "string") return value.toUpperCase();
  return value instanceof Date ? value.getTime() : value;
}

/** The rules by which each test was built. Custom tests are not in here. */
const rulesOfTests = new WeakMap<FilterTest, FilterRules>();

/** Judges entries by filters. */
export class FilterEvaluator {
  private readonly _oRules: FilterRules;

  constructor(rules: FilterRules) {
    this._oRules = rules;
  }

  /**
   * Creates the test for a list of filters. Those on one path are alternatives, as are all without a path; every such
   * group must pass.
   */
  createPredicate<Reference>(
    filters: readonly Filter[],
    getValue: ValueReader<Reference>,
  ): (reference: Reference) => boolean {
    const groups = [...this._groupByPath(filters)];
    return (reference) =>
      groups.every(([path, group]) =>
        path === undefined
          ? group.some((filter) => this.passesMultiFilter(filter, reference, getValue))
          : this._passesAny(group, getValue(reference, path)),
      );
  }

  /** Returns whether an entry passes a multi filter. One without members passes nothing. */
  passesMultiFilter<Reference>(filter: Filter, reference: Reference, getValue: ValueReader<Reference>): boolean {
    const members = filter.aFilters;
    if (!members?.length) return false;

    const matches = (member: Filter): boolean => {
      if (member._bMultiFilter) return this.passesMultiFilter(member, reference, getValue);
      const path = this._pathOf(member);
      return path !== undefined && this._passesAny([member], getValue(reference, path));
    };
    return filter.bAnd ? members.every(matches) : members.some(matches);
  }

  /** Returns the filter's custom test, or else one built from its operator and kept in `fnTest`. */
  getTest(filter: Filter): ValueTest {
    const rules = this._oRules;
    if (!filter.fnTest || (rulesOfTests.get(filter.fnTest) ?? rules) !== rules) {
      filter.fnTest = buildTest(filter, rules);
      rulesOfTests.set(filter.fnTest, rules);
    }
    return filter.fnTest as ValueTest;
  }

  private _passesAny(filters: readonly Filter[], value: unknown): boolean {
    if (value === null || value === undefined) return false;
    const normalized = normalizeFilterValue(value);
    return filters.some((filter) => this.getTest(filter)(normalized));
  }

  private _pathOf({ sPath }: Filter): string | undefined {
    return sPath === "" && !this._oRules.allowsEmptyPath ? undefined : sPath;
  }

  private _groupByPath(filters: readonly Filter[]): Map<string | undefined, Filter[]> {
    const groups = new Map<string | undefined, Filter[]>();
    for (const filter of filters) {
      const path = this._pathOf(filter);
      const group = groups.get(path);
      if (group) group.push(filter);
      else groups.set(path, [filter]);
    }
    return groups;
  }
}

function buildTest(filter: Filter, rules: FilterRules): ValueTest {
  const first = normalizeFilterValue(filter.oValue1);
  const second = normalizeFilterValue(filter.oValue2);
  const searched = String(first);

  switch (filter.sOperator) {
    case FilterOperator.EQ:
      return (value) => looselyEqual(value, first);
    case FilterOperator.NE:
      return (value) => !looselyEqual(value, first);
    case FilterOperator.LT:
      return (value) => compareLoosely(value, first) < 0;
    case FilterOperator.LE:
      return (value) => compareLoosely(value, first) <= 0;
    case FilterOperator.GT:
      return (value) => compareLoosely(value, first) > 0;
    case FilterOperator.GE:
      return (value) => compareLoosely(value, first) >= 0;
    case FilterOperator.BT:
      return rules.betweenIncludesEnds
        ? (value) => compareLoosely(value, first) >= 0 && compareLoosely(value, second) <= 0
        : (value) => compareLoosely(value, first) > 0 && compareLoosely(value, second) < 0;
    case FilterOperator.Contains:
      return textTest(filter.sOperator, (text) => text.includes(searched));
    case FilterOperator.StartsWith:
      return textTest(filter.sOperator, (text) => text.startsWith(searched));
    case FilterOperator.EndsWith:
      return textTest(filter.sOperator, (text) => text.endsWith(searched));
    default:
      return () => true;
  }
}

function textTest(operator: FilterOperator, test: (text: string) => boolean): ValueTest {
  return (value) => {
    if (typeof value === "string") return test(value);
    throw new Error(`Only "String" values are supported for the FilterOperator: "${operator}".`);
  };
}
