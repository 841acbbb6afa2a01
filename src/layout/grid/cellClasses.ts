import { INDENT_PATTERN, SPAN_PATTERN } from "../dataTypes";
import type Grid from "./Grid";
import type GridData from "./GridData";
import { COLUMNS, countUpTo, type Size, SIZES } from "./ranges";

/** Column counts by range; a range that the text does not name has none. */
type Counts = Partial<Record<Size, number>>;

/** What a grid gives to the cells that do not say otherwise. */
export interface CellDefaults {
  spans: Counts;
  indents: Counts;
}

const BUILT_IN_SPANS: Counts = { L: 3, M: 6, S: 12 };

export function cellDefaultsOf(grid: Grid): CellDefaults {
  return {
    spans: { ...BUILT_IN_SPANS, ...parse(SPAN_PATTERN, grid.getDefaultSpan()) },
    indents: { ...parse(INDENT_PATTERN, grid.getDefaultIndent()) },
  };
}

export function cellClasses(data: GridData | undefined, defaults: CellDefaults): string[] {
  if (!data) return [...countClasses("Span", defaults.spans), ...countClasses("Indent", defaults.indents, 1)];
  return [
    ...breakClasses(data),
    ...countClasses("Span", spansOf(data, defaults.spans)),
    ...countClasses("Indent", indentsOf(data, defaults.indents), 1),
    ...visibilityClasses(data),
    ...countClasses("Bwd", parse(INDENT_PATTERN, data.getMoveBackwards())),
    ...countClasses("Fwd", parse(INDENT_PATTERN, data.getMoveForward())),
  ];
}

/** Reads the counts from a text such as "L4 M6". Returns undefined if the text does not match. */
function parse(pattern: RegExp, text: string | undefined): Counts | undefined {
  const parts = pattern.exec(text ?? "")?.slice(1);
  return parts && Object.fromEntries(parts.flatMap((part, index) => (part ? [[SIZES[index], Number(part)]] : [])));
}

function countClasses(kind: string, counts: Counts = {}, least = 0): string[] {
  return Object.entries(counts)
    .filter(([, count]) => count >= least)
    .map(([size, count]) => `qelUiRespGrid${kind}${size}${count}`);
}

/** Replaces counts by those that are set for a single range. A range without a count stays without one. */
function overridden(counts: Counts, own: (size: Size) => number | undefined): Counts {
  return Object.fromEntries(SIZES.filter((size) => size in counts).map((size) => [size, own(size) ?? counts[size]]));
}

function spansOf(data: GridData, defaults: Counts): Counts | undefined {
  const spans = parse(SPAN_PATTERN, data.getSpan());
  return spans && overridden({ ...defaults, ...spans }, (size) => countUpTo(COLUMNS, data[`getSpan${size}`]()));
}

function indentsOf(data: GridData, defaults: Counts): Counts {
  const indents = parse(INDENT_PATTERN, data.getIndent());
  return overridden({ ...defaults, ...indents }, (size) => countUpTo(COLUMNS - 1, data[`getIndent${size}`]()));
}

function breakClasses(data: GridData): string[] {
  if (data.getLinebreak()) return ["qelUiRespGridBreak"];
  return SIZES.filter((size) => data[`getLinebreak${size}`]()).map((size) => `qelUiRespGridBreak${size}`);
}

/** Returns the class that shows or hides a cell. It names the one range that differs from the two others. */
function visibilityClasses(data: GridData): string[] {
  const shown = SIZES.filter((size) => data[`getVisible${size}`]());
  const hidden = SIZES.filter((size) => !shown.includes(size));
  if (shown.length === 1) return [`qelUiRespGridVisible${shown[0]}`];
  return hidden.length === 1 ? [`qelUiRespGridHidden${hidden[0]}`] : [];
}
