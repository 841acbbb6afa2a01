import { declareEnum, type EnumValue } from "../base/classes";

/** Where a grid stands in a container that is wider than it. */
export const GridPosition = declareEnum("qel.ui.layout.GridPosition", ["Left", "Center", "Right"]);
export type GridPosition = EnumValue<typeof GridPosition>;

/** The layout by which a simple form arranges its content. */
export const SimpleFormLayout = declareEnum("qel.ui.layout.form.SimpleFormLayout", [
  "ResponsiveLayout",
  "GridLayout",
  "ResponsiveGridLayout",
]);
export type SimpleFormLayout = EnumValue<typeof SimpleFormLayout>;
