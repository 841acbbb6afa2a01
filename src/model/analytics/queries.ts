import { encodeURL } from "../../kit/encoders";
import { isDateType, writePrimitive } from "../../platform/odata/values";
import ODataUtils from "../odata/ODataUtils";
import type { Section } from "../odata/sections";
import { presentOptions, withQuery } from "../odata/urls";
import Sorter from "../Sorter";
import type AnalyticalBinding from "./AnalyticalBinding";
import type { MeasureDetails } from "./columns";

/** What the entries of one tree level consist of. */
export interface Level {
  /** Their values tell the entries apart. */
  dimensions: string[];
  attributes: string[];
  measures: MeasureDetails[];
  /** The units that are not among the dimensions. The service answers a row for each unit that an entry has. */
  units: string[];
}

/** Query options. */
export type Query = string[];

/** Level 0 is the grand total. Below the grouped levels, the remaining dimensions form one level together. */
export function describeLevel(binding: AnalyticalBinding, level: number): Level {
  const { aAggregationLevel: grouped, aMaxAggregationLevel, oDimensionDetailsSet, oMeasureDetailsSet } = binding;
  const dimensions = level <= grouped.length ? grouped.slice(0, level) : aMaxAggregationLevel;
  const attributes = dimensions.flatMap((name) => oDimensionDetailsSet[name].attributes);
  const measures = Object.values(oMeasureDetailsSet).filter(({ analyticalInfo }) => level > 0 || analyticalInfo.total);
  const units = unitsOf(measures).filter((unit) => !dimensions.includes(unit) && !attributes.includes(unit));
  return { dimensions, attributes, measures, units };
}

export function unitsOf(measures: readonly MeasureDetails[]): string[] {
  return [...new Set(measures.flatMap(({ unitProperty }) => unitProperty ?? []))];
}

/**
 * The rows of a level that lie below the given values of its first dimensions. Those of one group follow each other,
 * and their order is total, so that pages fit together.
 */
export function queryRows(
  binding: AnalyticalBinding,
  level: number,
  values: readonly unknown[],
  section?: Section,
): Query {
  const { dimensions, attributes, measures, units } = describeLevel(binding, level);
  const selected = [...dimensions, ...attributes, ...measures.map(({ name }) => name), ...units];
  const sorters = binding.aSorter.filter(({ sPath }) => level > 0 && selected.includes(sPath));
  const ancestors = dimensions.slice(values.length, level - 1).flatMap((name) => {
    const properties = [name, ...binding.oDimensionDetailsSet[name].attributes];
    return [...sorters.filter(({ sPath }) => properties.includes(sPath)), new Sorter(name)];
  });
  const tieBreakers = [...dimensions.slice(values.length), ...units].map((name) => new Sorter(name));
  const order = [...ancestors, ...sorters, ...tieBreakers].filter(
    (sorter, index, all) => all.findIndex(({ sPath }) => sPath === sorter.sPath) === index,
  );
  const paging = section && `$skip=${section.startIndex}&$top=${section.length}`;
  return writeQuery(binding, selected, values, ODataUtils.createSortParams(order), paging);
}

/** Only the number of entries, whatever units they come in. */
export function queryCount(
  binding: AnalyticalBinding,
  dimensions: readonly string[],
  values: readonly unknown[],
): Query {
  return writeQuery(binding, dimensions, values, "$top=0");
}

/** Some measures of the one entry that has these values. */
export function queryMeasures(
  binding: AnalyticalBinding,
  measures: readonly MeasureDetails[],
  values: readonly unknown[],
): Query {
  const dimensions = binding.aMaxAggregationLevel.slice(0, values.length);
  return writeQuery(binding, [...dimensions, ...measures.map(({ name }) => name), ...unitsOf(measures)], values);
}

/** Whether the order leaves the rows for the units of an entry side by side. */
export function keepsUnitsTogether(binding: AnalyticalBinding, { measures, units }: Level): boolean {
  return !binding.aSorter.some(({ sPath }) => units.includes(sPath) || measures.some(({ name }) => name === sPath));
}

/** What the sums of a binding depend on, besides their dimensions. */
export function scopeOf(binding: AnalyticalBinding): string {
  return withQuery(binding.oModel.resolve(binding.sPath, binding.oContext) ?? "", writeQuery(binding, [], []));
}

function writeQuery(
  binding: AnalyticalBinding,
  selected: readonly string[],
  values: readonly unknown[],
  ...options: (string | undefined)[]
): Query {
  const filter = writeFilter(binding, values);
  return presentOptions([
    selected.length > 0 && `$select=${[...new Set(selected)].map(encodeURIComponent).join(",")}`,
    filter && `$filter=${filter}`,
    ...options,
    "$inlinecount=allpages",
    binding.oModel.createCustomParams({ custom: binding.mParameters?.custom }),
  ]);
}

/** The group, the application's filters and the control's must all hold, also where they name the same property. */
function writeFilter(binding: AnalyticalBinding, values: readonly unknown[]): string {
  const { oMetadata } = binding.oModel;
  const type = binding.oAnalyticalQueryResult.getEntityType().getTypeDescription();
  const ofGroup = values.map((value, index) => {
    const dimension = binding.aMaxAggregationLevel[index];
    return `${dimension}%20eq%20${encodeURL(writeMember(value, binding.getProperty(dimension)?.type))}`;
  });
  const ofUsers = [binding.aApplicationFilter, binding.aControlFilter].map((filters) =>
    ODataUtils._createFilterParams(filters, oMetadata, type),
  );
  return presentOptions([...ofGroup, ...ofUsers]).join("%20and%20");
}

/** The usual literal of a date ends at the second, and would miss a group whose date does not. */
function writeMember(value: unknown, edmType?: string): string {
  const date = value instanceof Date ? value : new Date(String(value));
  if (!isDateType(edmType) || Number.isNaN(date.getTime())) return ODataUtils.formatValue(value, edmType);
  return `${edmType === "Edm.DateTime" ? "datetime" : "datetimeoffset"}'${writePrimitive(date, edmType)}'`;
}
