// Settings for every control, made up from its record, and the two ways of handing them over: directly or by a model.

import type { AggregationInfo, PropertyInfo } from "../../src/base/ManagedObjectMetadata";
import DataType from "../../src/base/DataType";
import type Control from "../../src/core/Control";
import type SimpleType from "../../src/model/SimpleType";
import { classOf } from "./subjects";

/** An object's class and settings as plain data. A setting is a value, a child's sample, or a list of these. */
export class Sample {
  constructor(
    readonly className: string,
    readonly settings: Record<string, unknown>,
    /** By property, the type through which it is bound. */
    readonly types?: Record<string, SimpleType>,
  ) {}
}

/**
 * How the values are chosen. "plain" keeps the default of switches and enumerations, and "other" differs from it in
 * every value. "high" and "low" are out of range and select nothing that exists. "unset" has no values at all.
 */
export const FLAVOURS = ["plain", "other", "high", "low", "unset"] as const;
export type Flavour = (typeof FLAVOURS)[number];

/** The position of the selected one among an aggregation's three children. */
const CHOSEN: Partial<Record<Flavour, number>> = { plain: 1, other: 2 };

/** Values for the flavours "plain", "other", "high" and "low". The last one serves for those that follow. */
type Choices = unknown[];
const LEFT_OUT: Choices = [];

const day = (date: number, year = 2015) => new Date(year, 0, date);
const PICTURE = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'/>";

const BY_TYPE: Record<string, Choices> = {
  int: [2, 3, 150, -5],
  float: [0.5, 1, 1234.567, -5.55],
  any: LEFT_OUT,
  object: LEFT_OUT,
  "string[]": [["a"], ["b", "c"], ["?"], []],
  "qel.ui.core.CSSColor": ["red", "blue"],
  "qel.ui.core.CSSSize": ["200px", "300px"],
  "qel.ui.core.URI": [PICTURE, `${PICTURE} `],
};

/** By property, or by "Class.property" for a class and its subclasses. */
const BY_NAME: Record<string, Choices> = {
  // These would hide all else.
  visible: [true],
  busy: [false],
  // These are derived from the key, which stands in for them.
  selectedItemId: LEFT_OUT,
  selectedKey: ["key1", "key2", "unknown", ""],
  selectedKeys: [["key1"], ["key2", "key0"], ["key1", "unknown"], ["key1", "key1"]],
  selectedIndex: [1, 2, 150, -5],
  dateValue: LEFT_OUT,
  displayFormat: ["dd.MM.yyyy", "yyyy/MM/dd"],
  valueFormat: ["dd/MM/yyyy", "yyyy-MM-dd"],
  growingThreshold: [20, 30, 150, -5],
  maxLength: [20, 30, 150, 2],
  layoutMode: ["Desktop", "Tablet"],
  "ComboBox.value": LEFT_OUT,
  "MultiComboBox.value": LEFT_OUT,
  "ComponentContainer.name": LEFT_OUT,
  "ComponentContainer.url": LEFT_OUT,
  "Column.mergeFunctionName": LEFT_OUT,
  "Column.minScreenWidth": LEFT_OUT,
  "DOMElement.tag": ["div", "p"],
  "DOMAttribute.name": ["title", "lang"],
  "HTML.content": ["<p>one</p>", "<p>two</p>"],
  "DatePicker.value": ["05/01/1940", "2015-02-03", "never", "31/31/0"],
  "DateRangeSelection.value": ["05.01.1940 - 07.01.1940", "2015/02/03 ~ 2015/02/05", "never", "31/31/0"],
  "DateRangeSelection.delimiter": ["-", "~"],
  "DateRangeSelection.valueFormat": LEFT_OUT,
  "DateTimeInput.value": ["05/01/1940", "2015-02-03", "never", "31/31/0"],
  "DateTimeInput.type": ["Date"],
  "DateRange.startDate": [day(5), day(12), day(9, 9999), day(20)],
  "DateRange.endDate": [day(7), day(14), day(1)],
  "Month.date": [day(5), day(40)],
  "MonthPicker.month": [2, 3],
  "YearPicker.year": [1940, 2015, 9999, 1],
  "Calendar.months": [1, 2],
  "ContentSwitcher.activeContent": [1, 2, 150, -5],
  "Currency.currency": ["EUR", "JPY", "?"],
  "Input.type": ["Text", "Email"],
  "Input.dateFormat": LEFT_OUT,
  "ListBase.mode": ["MultiSelect", "SingleSelectLeft", "SingleSelect", "None"],
  "Slider.min": [200, -50, 10],
  "Slider.max": [1000, -10, 100],
  "Slider.step": [5, 2, 7, -1],
  "Slider.value": [500, -20, 1234.5, -5],
  "RatingIndicator.maxValue": [10, 3, 5, -5],
  "RatingIndicator.value": [8, 1.5, 150, -5],
  "ProgressIndicator.percentValue": [40, 60, 150, -5],
  "P13nFilterItem.operation": ["EQ", "BT", "?"],
  "P13nSortItem.operation": ["Ascending", "Descending", "?"],
  "P13nItem.type": ["text", "text", "numeric", "date"],
  "P13nItem.width": ["200px", "300px"],
  "P13nColumnsItem.width": ["200px", "300px"],
  "SegmentedButtonItem.icon": LEFT_OUT,
  "UploadCollectionItem.thumbnailUrl": [PICTURE],
};

/** The class of the children, by the aggregation's type or by "Class.aggregation". Null leaves it empty. */
const CHILDREN: Record<string, string | null> = {
  "qel.ui.core.Control": "qel.m.Text",
  "qel.ui.core.Element": "qel.m.Text",
  "qel.m.IBar": "qel.m.Bar",
  "qel.m.IconTab": "qel.m.IconTabFilter",
  "qel.m.ListItemBase": "qel.m.StandardListItem",
  "qel.m.ObjectHeaderContainer": "qel.m.IconTabBar",
  "qel.m.P13nPanel": "qel.m.P13nSortPanel",
  "qel.ui.layout.form.FormLayout": "qel.ui.layout.form.ResponsiveGridLayout",
  "qel.ui.unified.MenuItemBase": "qel.ui.unified.MenuItem",
  "Element.tooltip": null,
  "Element.customData": null,
  "Element.layoutData": null,
  "Element.dependents": null,
  "Dialog.beginButton": null,
  "Dialog.endButton": null,
  "FacetFilterList.items": "qel.m.FacetFilterItem",
  "Input.suggestionColumns": null,
  "Input.suggestionRows": null,
  "List.columns": null,
  "ListBase.swipeContent": null,
  "MenuItemBase.submenu": null,
  "ObjectHeader.statuses": "qel.m.ObjectStatus",
  "P13nDialog.buttons": null,
  "P13nDialog.subHeader": null,
  "SegmentedButton.buttons": null,
  "Table.items": "qel.m.ColumnListItem",
  "TileContainer.tiles": "qel.m.StandardTile",
  "ViewSettingsDialog.filterItems": "qel.m.ViewSettingsFilterItem",
};

/** Finds the entry "Class.member" of the class or of its nearest ancestor. */
export function lookUp<Entry>(table: Record<string, Entry>, className: string, member: string): Entry | undefined {
  for (let metadata = classOf(className).getMetadata(); metadata; metadata = metadata.getParent() as typeof metadata) {
    const key = `${metadata.getName().split(".").at(-1)}.${member}`;
    if (key in table) return table[key];
  }
  return undefined;
}

function choicesFor(className: string, property: PropertyInfo, position?: number): Choices {
  const { name } = property;
  const listed = lookUp(BY_NAME, className, name) ?? BY_NAME[name] ?? BY_TYPE[property.type];
  if (listed) return listed;
  if (name === "key" || name === "columnKey") return [`key${position ?? ""}`];
  if (property.type === "string") return [`${name}${position ?? ""}`, `other${position ?? ""}`];

  const type = property.getType();
  const usual = property.getDefaultValue();
  if (property.type === "boolean") return [usual, !usual, usual];
  if (type instanceof DataType) return LEFT_OUT;
  const values = Object.keys(type ?? {});
  return [usual ?? values[0], values.findLast((value) => value !== usual) ?? usual, usual ?? values[0]];
}

function valueOf(choices: Choices, flavour: Flavour): unknown {
  if (flavour === "unset") return undefined;
  return choices[Math.min(FLAVOURS.indexOf(flavour), choices.length - 1)];
}

function childrenOf(className: string, aggregation: AggregationInfo, flavour: Flavour, depth: number) {
  const listed = lookUp(CHILDREN, className, aggregation.name);
  const childClass = listed === undefined ? (CHILDREN[aggregation.type] ?? aggregation.type) : listed;
  if (!childClass || depth > 1) return undefined;
  if (!aggregation.multiple) return sampleOf(childClass, flavour, undefined, depth + 1);
  return [0, 1, 2].map((position) => sampleOf(childClass, flavour, position, depth + 1));
}

/** Gives every property a value and every aggregation children, and these children theirs. */
export function sampleOf(className: string, flavour: Flavour, position?: number, depth = 0): Sample {
  const metadata = classOf(className).getMetadata();
  const settings: Record<string, unknown> = {};
  for (const property of Object.values(metadata.getAllProperties())) {
    const choices = choicesFor(className, property, position);
    if (choices !== LEFT_OUT) settings[property.name] = valueOf(choices, flavour);
  }
  if (position !== undefined && flavour !== "unset") {
    // Out of range for a selection: all or none.
    if ("selected" in settings) settings.selected = flavour === "high" || position === CHOSEN[flavour];
    if ("enabled" in settings) settings.enabled = flavour !== "other" || position > 0;
  }
  for (const aggregation of Object.values(metadata.getAllAggregations())) {
    const children = childrenOf(className, aggregation, flavour, depth);
    if (children) settings[aggregation.name] = children;
  }
  return new Sample(className, settings);
}

/** The sample without the listed settings, its children's included. */
export function without(table: Record<string, string>, { className, settings }: Sample): Sample {
  const prune = (setting: unknown): unknown => {
    if (setting instanceof Sample) return without(table, setting);
    return isChildList(setting) ? setting.map(prune) : setting;
  };
  const kept = Object.entries(settings).filter(([name]) => !lookUp(table, className, name));
  return new Sample(className, Object.fromEntries(kept.map(([name, setting]) => [name, prune(setting)])));
}

const isChildList = (setting: unknown): setting is Sample[] => Array.isArray(setting) && setting[0] instanceof Sample;

type Entry = [name: string, setting: unknown];

/** Arranges the settings of each object. */
export type Order = (entries: Entry[]) => Entry[];
export const AS_DECLARED: Order = (entries) => entries;
export const REVERSED: Order = (entries) => entries.toReversed();

function create({ className, settings }: Sample, order: Order, convert: (...entry: Entry) => unknown): Control {
  const entries = order(Object.entries(settings)).map(([name, setting]) => [name, convert(name, setting)]);
  return new (classOf(className))(Object.fromEntries(entries) as object);
}

export function createDirectly(sample: Sample, order = AS_DECLARED): Control {
  return create(sample, order, (_, setting) => {
    if (setting instanceof Sample) return createDirectly(setting, order);
    return isChildList(setting) ? setting.map((child) => createDirectly(child, order)) : structuredClone(setting);
  });
}

/** Binds every property to the member of its name. Lists of children are bound too, unless they are to be `fixed`. */
export function createBound(sample: Sample, order = AS_DECLARED, fixed = false, prefix = ""): Control {
  return create(sample, order, (name, setting) => {
    const path = prefix + name;
    if (setting instanceof Sample) return createBound(setting, order, fixed, `${path}/`);
    if (!isChildList(setting)) return { path, type: sample.types?.[name] };
    if (fixed) return setting.map((child, position) => createBound(child, order, fixed, `${path}/${position}/`));
    return { path, template: createBound(setting[0], order), templateShareable: false };
  });
}

/** The record that a bound control needs in order to equal the sample, or that record with its lists still empty. */
export function recordOf({ settings }: Sample, withLists = true): Record<string, unknown> {
  const convert = (setting: unknown) => {
    if (setting instanceof Sample) return recordOf(setting, withLists);
    if (!isChildList(setting)) return structuredClone(setting);
    return withLists ? setting.map((child) => recordOf(child)) : [];
  };
  return Object.fromEntries(Object.entries(settings).map(([name, setting]) => [name, convert(setting)]));
}
