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

/** The values of the first dimensions, which name a group or an entry. */
type Values = readonly unknown[];

/** Query options. */
export type Query = string[];

/** Describes a tree level; 0 is the grand total. Below the grouped levels, the other dimensions form one level. */
export function describeLevel(binding: AnalyticalBinding, level: number): Level {
  const { aAggregationLevel: grouped, aMaxAggregationLevel, oDimensionDetailsSet, oMeasureDetailsSet } = binding;
  const dimensions = level <= grouped.length ? grouped.slice(0, level) : aMaxAggregationLevel;
  const attributes = dimensions.flatMap((name) => oDimensionDetailsSet[name].attributes);
  const measures = Object.values(oMeasureDetailsSet).filter(({ analyticalInfo }) => level > 0 || analyticalInfo.total);
  const units = unitsOf(measures).filter((unit) => !dimensions.includes(unit) && !attributes.includes(unit));
  return { dimensions, attributes, measures, units };
}

/** Lists the properties that the rows of a level have. */
export function propertiesOf({ dimensions, attributes, measures, units }: Level): string[] {
  return [...dimensions, ...attributes, ...measures.map(({ name }) => name), ...units];
}

function unitsOf(measures: readonly MeasureDetails[]): string[] {
  return [...new Set(measures.flatMap(({ unitProperty }) => unitProperty ?? []))];
}

/**
 * Asks for the rows of a level that lie below the given values of its first dimensions. As far as the service can sort,
 * the rows of one group follow each other and their order is total, so that pages fit together.
 */
export function queryRows(binding: AnalyticalBinding, level: number, values: Values, section?: Section): Query {
  const description = describeLevel(binding, level);
  const { dimensions, units } = description;
  const selected = propertiesOf(description);
  const sorters = binding.aSorter.filter(({ sPath }) => level > 0 && selected.includes(sPath));
  const ancestors = dimensions.slice(values.length, level - 1).flatMap((name) => {
    const properties = [name, ...binding.oDimensionDetailsSet[name].attributes];
    return [...sorters.filter(({ sPath }) => properties.includes(sPath)), new Sorter(name)];
  });
  // Where the dimensions cannot be sorted, sorting by the units would only upset the service's own order.
  const tieBreakers = [...dimensions.slice(values.length), ...(canSortBy(binding, dimensions) ? units : [])];
  const order = [...ancestors, ...sorters, ...tieBreakers.map((name) => new Sorter(name))]
    .filter(({ sPath }) => canSortBy(binding, [sPath]))
    .filter((sorter, index, all) => all.findIndex(({ sPath }) => sPath === sorter.sPath) === index);
  const paging = section && `$skip=${section.startIndex}&$top=${section.length}`;
  return writeQuery(binding, selected, [values], ODataUtils.createSortParams(order), paging);
}

/** Asks only for the number of entries, whatever units they come in. */
export function queryCount(binding: AnalyticalBinding, dimensions: readonly string[], values: Values): Query {
  return writeQuery(binding, dimensions, [values], "$top=0");
}

/** Asks for some measures of entries of one level. Each entry is given by its values of the dimensions. */
export function queryMeasures(
  binding: AnalyticalBinding,
  measures: readonly MeasureDetails[],
  entries: readonly Values[],
): Query {
  const dimensions = binding.aMaxAggregationLevel.slice(0, entries[0].length);
  return writeQuery(binding, [...dimensions, ...measures.map(({ name }) => name), ...unitsOf(measures)], entries);
}

export function canSortBy(binding: AnalyticalBinding, properties: readonly string[]): boolean {
  const sortable = binding.getSortablePropertyNames();
  return properties.every((name) => sortable.includes(name));
}

/** Tells whether the order puts the rows of an entry, one for each of its units, side by side. */
export function keepsUnitsTogether(binding: AnalyticalBinding, { dimensions, measures, units }: Level): boolean {
  const differsByUnit = (path: string) => units.includes(path) || measures.some(({ name }) => name === path);
  return canSortBy(binding, dimensions) && !binding.aSorter.some(({ sPath }) => differsByUnit(sPath));
}

/** Describes what the rows of a level mean. Rows with the same description and key hold the same values. */
export function meaningOf(binding: AnalyticalBinding, level: number): string {
  const path = binding.oModel.resolve(binding.sPath, binding.oContext) ?? "";
  return `${level} ${withQuery(path, writeQuery(binding, propertiesOf(describeLevel(binding, level)), []))}`;
}

function writeQuery(
  binding: AnalyticalBinding,
  selected: readonly string[],
  groups: readonly Values[],
  ...options: (string | undefined)[]
): Query {
  const filter = writeFilter(binding, groups);
  return presentOptions([
    selected.length > 0 && `$select=${[...new Set(selected)].map(encodeURIComponent).join(",")}`,
    filter && `$filter=${filter}`,
    ...options,
    "$inlinecount=allpages",
    binding.oModel.createCustomParams({ custom: binding.mParameters?.custom }),
  ]);
}

/** Selects the rows that lie in one of the groups and pass both the application's filters and the control's. */
function writeFilter(binding: AnalyticalBinding, groups: readonly Values[]): string {
  const { oMetadata } = binding.oModel;
  const type = binding.oAnalyticalQueryResult.getEntityType().getTypeDescription();
  const alternatives = groups.map((values) => writeGroup(binding, values));
  const ofGroups = alternatives.length > 1 ? `((${alternatives.join(")%20or%20(")}))` : alternatives[0];
  const ofUsers = [binding.aApplicationFilter, binding.aControlFilter].map((filters) =>
    ODataUtils._createFilterParams(filters, oMetadata, type),
  );
  return presentOptions([ofGroups, ...ofUsers]).join("%20and%20");
}

function writeGroup(binding: AnalyticalBinding, values: Values): string {
  const conditions = values.map((value, index) => {
    const dimension = binding.aMaxAggregationLevel[index];
    return `${dimension}%20eq%20${encodeURL(writeMember(value, binding.getProperty(dimension)?.type))}`;
  });
  return conditions.join("%20and%20");
}

/** Writes a value as a literal. A date keeps its milliseconds, since the usual literal would miss its group. */
function writeMember(value: unknown, edmType?: string): string {
  const date = value instanceof Date ? value : new Date(String(value));
  if (!isDateType(edmType) || Number.isNaN(date.getTime())) return ODataUtils.formatValue(value, edmType);
  return `${edmType === "Edm.DateTime" ? "datetime" : "datetimeoffset"}'${writePrimitive(date, edmType)}'`;
}
