import type Filter from "./Filter";
import { FilterEvaluator, normalizeFilterValue, type ValueTest } from "./filterEvaluator";
import type { ValueReader } from "./values";

const evaluator = new FilterEvaluator({ betweenIncludesEnds: true, allowsEmptyPath: true });

/** Filters lists on the client. */
const FilterProcessor = {
  /**
   * Returns the references whose entries pass, in their order; without filters, the given list itself. Filters on one
   * path are joined by "or", those on different paths by "and".
   */
  apply<Reference>(
    references: Reference[],
    filters: readonly Filter[] | null | undefined,
    getValue: ValueReader<Reference>,
  ): Reference[] {
    return filters?.length ? references.filter(evaluator.createPredicate(filters, getValue)) : references;
  },

  normalizeFilterValue,

  getFilterFunction(filter: Filter): ValueTest {
    return evaluator.getTest(filter);
  },

  _resolveMultiFilter<Reference>(filter: Filter, reference: Reference, getValue: ValueReader<Reference>): boolean {
    return evaluator.passesMultiFilter(filter, reference, getValue);
  },
};

export default FilterProcessor;
