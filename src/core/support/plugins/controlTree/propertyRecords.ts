/*
 * Lists an element's settings class by class, with the value of each and whether its accessors
 * have a breakpoint. describeClasses climbs the metadata from the element's class upwards, and
 * describeSetting builds the part that properties and aggregations have in common. The records are
 * what the detail view draws its editors from, so enumValues and type decide there which field
 * appears.
 */
import DataType, { type Enumeration } from "../../../../base/DataType";
import type Metadata from "../../../../base/Metadata";
import type { AggregationInfo, PropertyInfo } from "../../../../base/metadata/settingInfos";
import type Element from "../../../Element";
import ElementMetadata from "../../../ElementMetadata";
import type { MethodRecord } from "../debugging/breakpoints";

export type MethodList = readonly Pick<MethodRecord, "name" | "active">[];

/** A property or aggregation: the public fields of its metadata, its value, and which accessors have a breakpoint. */
export interface SettingRecord {
  name: string;
  type: string;
  _sGetter: string;
  _sMutator: string;
  bp_sGetter: boolean;
  bp_sMutator: boolean;
  value: unknown;
  altTypes?: readonly string[];
  enumValues?: Enumeration;
  isBound?: boolean;
}

export interface ClassRecord {
  control: string;
  properties: SettingRecord[];
  aggregations: SettingRecord[];
}

/**
 * It matches "string" and "int[]" but not "object" or "string[][]", since the pattern has to cover
 * the whole type name.
 */
const SIMPLE_TYPE = /^(?:boolean|string|int|float)(?:\[\])?$/;

function describeSetting(info: PropertyInfo | AggregationInfo, value: unknown, methods: MethodList): SettingRecord {
  // An accessor is marked only when exactly one active record bears its name, so an inactive one
  // leaves the box unticked.
  const hasBreakpoint = (method: string) =>
    methods.filter(({ name, active }) => name === method && active).length === 1;
  const { name, type, _sGetter, _sMutator } = info;
  // Keys with a leading underscore are internal to the metadata and are left out. The two accessor
  // names are wanted nonetheless and are added by hand.
  return {
    ...Object.fromEntries(Object.entries(info).filter(([key]) => !key.startsWith("_"))),
    name,
    type,
    _sGetter,
    _sMutator,
    bp_sGetter: hasBreakpoint(_sGetter),
    bp_sMutator: hasBreakpoint(_sMutator),
    value,
  };
}

function describeProperty(element: Element, info: PropertyInfo, methods: MethodList): SettingRecord {
  const type = info.getType();
  // A type that is no DataType is an enumeration object. Its members are passed along because the
  // diagnostics window receives just the records.
  return {
    ...describeSetting(info, element.getProperty(info.name), methods),
    ...(type && !(type instanceof DataType) && { enumValues: type }),
    isBound: element.isBound(info.name),
  };
}

/** Lists each class's properties and simple-valued aggregations for an element, the most specific class first. */
export function describeClasses(element: Element, methods: MethodList): ClassRecord[] {
  const records: ClassRecord[] = [];
  let metadata: Metadata | undefined = element.getMetadata();
  // The climb ends at the first class whose metadata is not that of an element, so the base
  // classes above are not listed.
  for (; metadata instanceof ElementMetadata; metadata = metadata.getParent()) {
    // An aggregation has to pass two tests. Its first alternative type must be simple, and its
    // present value must not be an object, so one that holds a control, a list or null is left
    // out. An unset one whose value is undefined remains and can be given a text.
    records.push({
      control: metadata.getName(),
      properties: Object.values(metadata.getProperties()).map((info) => describeProperty(element, info, methods)),
      aggregations: Object.values(metadata.getAggregations())
        .filter(({ altTypes }) => SIMPLE_TYPE.test(altTypes?.[0] ?? ""))
        .map((info) => describeSetting(info, element.getAggregation(info.name), methods))
        .filter(({ value }) => typeof value !== "object"),
    });
  }
  return records;
}
