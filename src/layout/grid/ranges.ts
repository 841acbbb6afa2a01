export const COLUMNS = 12;

/** The letters by which spans and indents address the ranges, in the order in which they are written. */
export const SIZES = ["L", "M", "S"] as const;
export type Size = (typeof SIZES)[number];

export const RANGE_NAMES: Record<Size, string> = { L: "Desktop", M: "Tablet", S: "Phone" };

/** Returns the name of the range in which a width lies. A breakpoint itself belongs to the range below it. */
export function rangeOfWidth(width: number, tabletBreakpoint: number, desktopBreakpoint: number): string {
  if (width <= tabletBreakpoint) return RANGE_NAMES.S;
  return width <= desktopBreakpoint ? RANGE_NAMES.M : RANGE_NAMES.L;
}

/** Returns the class by which a grid's root shows its range. */
export const rangeClass = (rangeName: string | undefined): string => `qelUiRespGridMedia-Std-${rangeName}`;

/** The spacings that the style sheet serves, in rem. */
export const SPACINGS = [0, 0.5, 1, 2];

/** Returns a spacing as it stands in a class name: "05" for 0.5. */
export const spacingName = (spacing: number): string => String(spacing).replace(".", "");

/** Returns the count if it lies between 1 and `max`, and otherwise undefined. */
export function countUpTo(max: number, count: number | undefined): number | undefined {
  return count !== undefined && count >= 1 && count <= max ? count : undefined;
}
