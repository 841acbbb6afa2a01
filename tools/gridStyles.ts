import {
  COLUMNS,
  RANGE_NAMES,
  rangeClass,
  type Size,
  SIZES,
  spacingName,
  SPACINGS,
} from "../src/layout/grid/ranges.ts";

/** A browser without calc() gets the spacing as a share of a grid of this width. */
const TYPICAL_WIDTHS: Record<Size, number> = { L: 1024, M: 600, S: 320 };
const PIXELS_PER_REM = 16;

const upTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1);

/** Cut rather than rounded, so that the cells of a row never add up to more than the row. */
const percent = (value: number) => `${Math.floor(value * 1000) / 1000}%`;

const share = (columns: number) => (100 * columns) / COLUMNS;

/** Declares a length of some columns, plus or minus a part of the spacing. */
function length(property: string, columns: number, rem: number, size: Size): string {
  if (rem === 0) return `${property}:${percent(share(columns))}`;
  const estimate = Math.max(share(columns) + (100 * rem * PIXELS_PER_REM) / TYPICAL_WIDTHS[size], 0);
  const exact = `calc(${percent(share(columns))} ${rem < 0 ? "-" : "+"} ${Math.abs(rem)}rem)`;
  return `${property}:${percent(estimate)};${property}:${exact}`;
}

function spansAndIndents(size: Size, spacing: number): string[] {
  const cell = `.${rangeClass(RANGE_NAMES[size])}.qelUiRespGridHSpace${spacingName(spacing)}>.qelUiRespGrid`;
  return [
    ...upTo(COLUMNS).map((n) => `${cell}Span${size}${n}{${length("width", n, -spacing, size)}}`),
    ...upTo(COLUMNS - 1).map((n) => `${cell}Indent${size}${n}{${length("margin-left", n, spacing / 2, size)}}`),
  ];
}

function moves(size: Size): string[] {
  const cell = `.${rangeClass(RANGE_NAMES[size])}>.qelUiRespGrid`;
  return upTo(COLUMNS - 1).flatMap((n) => [
    `${cell}Fwd${size}${n}{left:${percent(share(n))}}`,
    `${cell}Bwd${size}${n}{right:${percent(share(n))}}`,
  ]);
}

/** The grid's rule for each span, indent and move. They are not minified again, which would drop the fallbacks. */
export function gridStyles(): string {
  const rulesOf = (size: Size) => [...SPACINGS.flatMap((spacing) => spansAndIndents(size, spacing)), ...moves(size)];
  return SIZES.flatMap(rulesOf).join("");
}
