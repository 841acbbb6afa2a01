import BindingParser from "../../../../base/BindingParser";
import type {
  AggregationBindingSpec,
  BindingPart,
  Formatter,
  ObjectBindingSpec,
  PropertyBindingInfo,
} from "../../../../base/ManagedObject";
import type Filter from "../../../../model/Filter";
import type Sorter from "../../../../model/Sorter";

// The way back from a binding to its text. A function can be written only if a text once named it.

type Notation = { path?: string } & Record<string, unknown>;

/** Paths that the parser would take for something else when they stand alone in braces. */
const AMBIGUOUS_PATH = /[{}]|^=|^\s*\w+\s*:/;

/** Returns a property binding as text, or undefined if its formatter has no name. */
export function writePropertyBinding(info: PropertyBindingInfo): string | undefined {
  const { bindingString, formatter, parts, parameters } = info;
  if (bindingString) return bindingString;
  if (formatter?.textFragments) return writeMixedText(formatter.textFragments, parts);
  if (formatter?._qelui_expression) return formatter._qelui_expression;
  if (formatter && !nameOf(formatter)) return undefined;

  // A formatter makes every part one-way by itself.
  const records = parts.map((part) => ({ ...describePart(part), mode: formatter ? undefined : part.mode }));
  const shared = { formatter: nameOf(formatter), parameters };
  if (parts.length === 1) return write({ ...records[0], ...shared });
  return write({ parts: records, ...describeType(info), ...shared, mode: info.mode, useRawValues: info.useRawValues });
}

export function writeAggregationBinding(info: AggregationBindingSpec): string {
  const { bindingString, sorter, filters, startIndex, length, parameters, groupHeaderFactory } = info;
  if (bindingString) return bindingString;
  return write({
    path: fullPath(info),
    sorter: sorter && [sorter].flat().map(describeSorter),
    filters: filters && [filters].flat().flatMap(describeFilter),
    groupHeaderFactory: nameOf(groupHeaderFactory),
    startIndex,
    length,
    parameters,
  });
}

export function writeObjectBinding(spec: ObjectBindingSpec): string {
  return write({ path: fullPath(spec), parameters: spec.parameters });
}

function writeMixedText(fragments: NonNullable<Formatter["textFragments"]>, parts: BindingPart[]): string {
  const writeFragment = (fragment: string | number) =>
    typeof fragment === "string" ? BindingParser.complexParser.escape(fragment) : write(describePart(parts[fragment]));
  return fragments.map(writeFragment).join("");
}

/** Writes a path in braces if there is nothing else to say, or else the object notation. */
function write(notation: Notation): string {
  const { path } = notation;
  const members = Object.entries(notation).filter(([, value]) => value !== undefined);
  if (members.length === 1 && path !== undefined && !AMBIGUOUS_PATH.test(path)) return `{${path}}`;
  return `{${members.map(([key, value]) => `${key}: ${JSON.stringify(value)}`).join(", ")}}`;
}

function fullPath({ model, path }: { model?: string; path: string }): string {
  return model ? `${model}>${path}` : path;
}

function nameOf(given: unknown): string | undefined {
  return typeof given === "function" ? (given as Formatter)._qelui_functionName : undefined;
}

function describePart(part: BindingPart): Notation {
  return { path: fullPath(part), ...describeType(part), formatter: nameOf(part.formatter) };
}

function describeType({ type, formatOptions, constraints }: Partial<BindingPart>): Notation {
  if (!type || typeof type === "string") return { type, formatOptions, constraints };
  return {
    type: type.getMetadata().getName(),
    formatOptions: unlessEmpty(type.oFormatOptions),
    constraints: unlessEmpty(type.oConstraints),
  };
}

function unlessEmpty(options: object | undefined): object | undefined {
  return options && Object.keys(options).length > 0 ? options : undefined;
}

function describeSorter({ sPath, bDescending, vGroup }: Sorter): Notation {
  return { path: sPath, descending: bDescending, group: vGroup === true || nameOf(vGroup) };
}

/**
 * Describes a filter as a list of one. The list is empty for a test function or combined filters, which the notation
 * lacks.
 */
function describeFilter({ sPath, sOperator, oValue1, oValue2 }: Filter): Notation[] {
  return sOperator ? [{ path: sPath, operator: sOperator, value1: oValue1, value2: oValue2 }] : [];
}
