import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import ModelFilter from "../Filter";
import type FilterOperator from "../FilterOperator";
import FilterProcessor from "../FilterProcessor";

export interface FilterSegment {
  operator: FilterOperator;
  value1?: unknown;
  value2?: unknown;
}

/**
 * Several comparisons on one path, joined by "and" (the default) or by "or".
 *
 * @deprecated A multi filter of `qel.ui.model.Filter` says the same.
 */
@published
export default class Filter extends declareClass(BaseObject, "qel.ui.model.odata.Filter") {
  sPath: string;
  aValues: FilterSegment[];
  bAND: boolean;

  constructor(path: string, values: FilterSegment[], and = true) {
    super();
    this.sPath = path;
    this.aValues = values;
    this.bAND = and;
  }

  /** Returns the ordinary filter that selects the same entries, on the client and in a query. */
  convert(): ModelFilter {
    const comparisons = this.aValues.map((segment) => new ModelFilter({ ...segment, path: this.sPath }));
    if (comparisons.length === 1) return comparisons[0];

    // A list of filters is grouped by path. Without one, this would be an alternative to every other multi filter.
    const joined = new ModelFilter(comparisons, this.bAND);
    joined.sPath = this.sPath;
    joined.fnTest = (value: unknown) => FilterProcessor._resolveMultiFilter(joined, value, () => value);
    return joined;
  }
}
