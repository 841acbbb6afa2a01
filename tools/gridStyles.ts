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

/**
 * The counts of each span, indent and move. The grid's sheet makes widths of them, with `--grid-column` for a column and
 * with the `--grid-space` that the root's class for the spacing sets.
 */
export function gridStyles(): string {
  const rulesOf = (size: Size, count: number) => {
    const cell = (name: string, declaration: string) =>
      rule(size, "qelUiRespGrid", `${name}${size}${count}`, declaration);
    const span = cell("Span", `--grid-span:${count}`);
    if (count === COLUMNS) return [span];
    const columns = `${count}*var(--grid-column)`;
    const indent = cell("Indent", `--grid-indent:${count};margin-left:calc(${columns} + var(--grid-space)/2)`);
    return [span, indent, cell("Fwd", `left:calc(${columns})`), cell("Bwd", `right:calc(${columns})`)];
  };
  return SIZES.flatMap((size) => upTo(COLUMNS).flatMap((count) => rulesOf(size, count))).join("");
}

/** The same rules for browsers without calc(), which take the spacing as a share of a typical width. */
export function gridStylesWithoutCalc(): string {
  const rulesOf = (size: Size, spacing: number, count: number) => {
    const width = (rem: number) =>
      percent(Math.max(share(count) + (100 * rem * PIXELS_PER_REM) / TYPICAL_WIDTHS[size], 0));
    const cell = (name: string, declaration: string) =>
      rule(size, `qelUiRespGridHSpace${spacingName(spacing)}`, `${name}${size}${count}`, declaration);
    const span = cell("Span", `width:${width(-spacing)}`);
    if (count === COLUMNS) return [span];
    const indent = cell("Indent", `margin-left:${width(spacing / 2)}`);
    return [span, indent, cell("Fwd", `left:${width(0)}`), cell("Bwd", `right:${width(0)}`)];
  };
  const rules = SIZES.flatMap((size) =>
    SPACINGS.flatMap((spacing) => upTo(COLUMNS).flatMap((count) => rulesOf(size, spacing, count))),
  );
  // The shares are those of cells that float.
  return [".qelUiRespGrid{display:block}", ...rules].join("");
}
