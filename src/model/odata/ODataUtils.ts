import { assert } from "../../kit/assert";
import { encodeURL } from "../../kit/encoders";
import { isObject } from "../../kit/objects";
import { encodeComponent } from "../../platform/encoding";
import type { EntityType } from "../../platform/odata/serviceMetadata";
import type Filter from "../Filter";
import FilterOperator from "../FilterOperator";
import Sorter from "../Sorter";
import ODataFilter from "./Filter";
import { isCall, writeLiteral, writeOperand } from "./literals";
import type ODataMetadata from "./ODataMetadata";

export type AnyFilter = Filter | ODataFilter;
export type AnyFilters = AnyFilter | AnyFilter[] | null;

/** Query options: encoded texts of the form name=value, or names with their values. */
export type UrlParameters = string[] | string | Record<string, unknown> | null;

const AND = "%20and%20";
const OR = "%20or%20";

/** Writes the query options and literals of OData URLs. Values come out encoded; paths are written as they are. */
const ODataUtils = {
  /** Writes the `$orderby` option; undefined without sorters. */
  createSortParams(sorters?: readonly Sorter[] | null): string | undefined {
    const keys = (sorters ?? [])
      .filter((sorter) => sorter instanceof Sorter)
      .map((sorter) => `${sorter.sPath}%20${sorter.bDescending ? "desc" : "asc"}`);
    return keys.length > 0 ? `$orderby=${keys.join(",")}` : undefined;
  },

  /** Writes the `$filter` option; undefined without filters. The entity type tells how the values are written. */
  createFilterParams(
    filters?: readonly AnyFilter[] | null,
    metadata?: ODataMetadata,
    entityType?: EntityType,
  ): string | undefined {
    return filters?.length ? `$filter=${ODataUtils._createFilterParams(filters, metadata, entityType)}` : undefined;
  },

  /**
   * Writes the filter expression. Filters on one path are joined by "or", as are those without a path, and these groups
   * by "and".
   */
  _createFilterParams(
    filters?: readonly AnyFilter[] | null,
    metadata?: ODataMetadata,
    entityType?: EntityType,
  ): string | undefined {
    if (!filters?.length) return undefined;
    const groups = new Map<string, string[]>();
    for (const filter of filters) {
      const group = groups.get(filter.sPath || "") ?? [];
      group.push(writeFilter(filter, metadata, entityType));
      groups.set(filter.sPath || "", group);
    }
    return Array.from(groups.values(), (group) => joinInParentheses(group, OR)).join(AND);
  },

  _resolveMultiFilter({ aFilters, bAnd }: Filter, metadata?: ODataMetadata, entityType?: EntityType): string {
    if (!aFilters) return "";
    const members = aFilters
      .filter((member) => member._bMultiFilter || member.sPath)
      .map((member) => writeFilter(member, metadata, entityType));
    return `(${members.join(bAnd ? AND : OR)})`;
  },

  /**
   * Appends one comparison to `prefix`. Where the path names no property, a value that is a literal already goes out as
   * it is, and any other as a string. Beside a call, such as "tolower(Name)", the value may be a call too.
   */
  _createFilterSegment(
    path: string,
    metadata: ODataMetadata | undefined,
    entityType: EntityType | undefined,
    operator: FilterOperator | undefined,
    value1: unknown,
    value2?: unknown,
    prefix = "",
  ): string {
    const type = entityType && findPropertyType(path, metadata, entityType);
    assert(type, "Type for filter property could not be found in metadata!");
    const write = (value: unknown) => (!type && isCall(path) && isCall(value) ? value : writeOperand(value, type));
    const [first, second] = [value1, value2].map((value) => encodeURL(write(value)));
    return prefix + writeComparison(path, operator, first, second);
  },

  /**
   * Turns URL parameters into a list of encoded options. A given list is returned itself, so copy the result before
   * adding to it.
   */
  _createUrlParamsArray(parameters?: UrlParameters): string[] {
    if (Array.isArray(parameters)) return parameters;
    const text = isObject(parameters) ? ODataUtils._encodeURLParameters(parameters) : parameters;
    return text && typeof text === "string" ? [text] : [];
  },

  _encodeURLParameters(parameters?: Record<string, unknown> | null): string {
    const pairs = Object.entries(parameters ?? {}).map(([name, value]) => {
      const key = name.startsWith("$") ? name : encodeComponent(name);
      return `${key}=${typeof value === "string" ? encodeComponent(value) : String(value)}`;
    });
    return pairs.join("&");
  },

  /** Writes the URI literal of a value, not yet percent-encoded. Dates are written in UTC and to the second. */
  formatValue(value: unknown, edmType?: string): string {
    return writeLiteral(value, edmType);
  },
};

export default ODataUtils;

function writeFilter(filter: AnyFilter, metadata?: ODataMetadata, entityType?: EntityType): string {
  const compare = (operator: FilterOperator | undefined, value1: unknown, value2: unknown) =>
    ODataUtils._createFilterSegment(filter.sPath ?? "", metadata, entityType, operator, value1, value2);

  if (filter instanceof ODataFilter) {
    const comparisons = filter.aValues.map(({ operator, value1, value2 }) => compare(operator, value1, value2));
    return joinInParentheses(comparisons, filter.bAND ? AND : OR);
  }
  if (filter._bMultiFilter) return ODataUtils._resolveMultiFilter(filter, metadata, entityType);
  return compare(filter.sOperator, filter.oValue1, filter.oValue2);
}

function joinInParentheses(expressions: string[], separator: string): string {
  return expressions.length > 1 ? `(${expressions.join(separator)})` : expressions.join("");
}

function findPropertyType(path: string, metadata: ODataMetadata | undefined, type: EntityType): string | undefined {
  const property = metadata?._getPropertyMetadata(type, path);
  assert(property, `PropertyType for property ${path} of EntityType ${type.name} not found!`);
  return property?.type;
}

function writeComparison(path: string, operator: FilterOperator | undefined, first: string, second: string): string {
  switch (operator) {
    case FilterOperator.EQ:
    case FilterOperator.NE:
    case FilterOperator.GT:
    case FilterOperator.GE:
    case FilterOperator.LT:
    case FilterOperator.LE:
      return `${path}%20${operator.toLowerCase()}%20${first}`;
    case FilterOperator.BT:
      return `(${path}%20ge%20${first}${AND}${path}%20le%20${second})`;
    case FilterOperator.Contains:
      return `substringof(${first},${path})`;
    case FilterOperator.StartsWith:
      return `startswith(${path},${first})`;
    case FilterOperator.EndsWith:
      return `endswith(${path},${first})`;
    default:
      return "true";
  }
}
