import { declareType } from "../base/classes";

/**
 * Returns a pattern for up to three column counts, for large, medium and small widths in that order. It captures each
 * count.
 */
const perRange = (count: string) => new RegExp(`^(?:L(${count}))? ?(?:M(${count}))? ?(?:S(${count}))?$`, "i");

export const SPAN_PATTERN = perRange("[1-9]|1[0-2]");
export const INDENT_PATTERN = perRange("[0-9]|1[01]");

/** How many of a grid's twelve columns something takes: "L3 M6 S12". */
export const GridSpan = declareType("qel.ui.layout.GridSpan", "string", {
  isValid: (value) => SPAN_PATTERN.test(value),
});

/** By how many columns something is shifted: "L2 M1 S0". */
export const GridIndent = declareType("qel.ui.layout.GridIndent", "string", {
  isValid: (value) => INDENT_PATTERN.test(value),
});

/** How many of a form grid's sixteen cells a field takes: "auto", "full" or a number. */
export const GridElementCells = declareType("qel.ui.layout.form.GridElementCells", "string", {
  isValid: (value) => /^(?:auto|full|[1-9]|1[0-6])$/.test(value),
});
