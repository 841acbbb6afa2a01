import {
  COLUMNS,
  RANGE_NAMES,
  rangeClass,
  type Size,
  SIZES,
  spacingName,
  SPACINGS,
} from "../src/layout/grid/ranges.ts";

/** Widths of a grid in its ranges, for browsers without calc(). */
const TYPICAL_WIDTHS: Record<Size, number> = { L: 1024, M: 600, S: 320 };
const PIXELS_PER_REM = 16;

const upTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1);

/** Cut rather than rounded, so that the cells of a row never add up to more than the row. */
const percent = (value: number) => `${Math.floor(value * 1000) / 1000}%`;

const share = (columns: number) => (100 * columns) / COLUMNS;

/** Writes the rule of a cell with a count, in a grid whose root has the range's class and `rootClass`. */
function rule(size: Size, rootClass: string, cell: string, declaration: string): string {
  return `.${rangeClass(RANGE_NAMES[size])}.${rootClass}>.qelUiRespGrid${cell}{${declaration}}`;
}

/** The grid's rule for each span, indent and move. The root's class for the spacing sets `--grid-space`. */
export function gridStyles(): string {
  const rulesOf = (size: Size, count: number) => {
    const width = percent(share(count));
    const cell = (name: string, declaration: string) =>
      rule(size, "qelUiRespGrid", `${name}${size}${count}`, declaration);
    const span = cell("Span", `width:calc(${width} - var(--grid-space))`);
    if (count === COLUMNS) return [span];
    const indent = cell("Indent", `margin-left:calc(${width} + var(--grid-space)/2)`);
    return [span, indent, cell("Fwd", `left:${width}`), cell("Bwd", `right:${width}`)];
  };
  return SIZES.flatMap((size) => upTo(COLUMNS).flatMap((count) => rulesOf(size, count))).join("");
}

/** The spans and indents for browsers without calc(), which take the spacing as a share of a typical width. */
export function gridStylesWithoutCalc(): string {
  const rulesOf = (size: Size, spacing: number, count: number) => {
    const width = (rem: number) =>
      percent(Math.max(share(count) + (100 * rem * PIXELS_PER_REM) / TYPICAL_WIDTHS[size], 0));
    const cell = (name: string, declaration: string) =>
      rule(size, `qelUiRespGridHSpace${spacingName(spacing)}`, `${name}${size}${count}`, declaration);
    const span = cell("Span", `width:${width(-spacing)}`);
    return count === COLUMNS ? [span] : [span, cell("Indent", `margin-left:${width(spacing / 2)}`)];
  };
  return SIZES.flatMap((size) =>
    SPACINGS.flatMap((spacing) => upTo(COLUMNS).flatMap((count) => rulesOf(size, spacing, count))),
  ).join("");
}
