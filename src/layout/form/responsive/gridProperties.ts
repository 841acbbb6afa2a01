/** The properties of the responsive grid layout. A simple form has them too, and hands them on in this order. */
export const GRID_PROPERTIES = {
  /** The columns of a label while containers stand side by side. */
  labelSpanL: { type: "int", group: "Misc", defaultValue: 4 },
  /** The columns of a label while its container has the full width. */
  labelSpanM: { type: "int", group: "Misc", defaultValue: 2 },
  /** The columns of a label in the small range; 12 puts the fields below it. */
  labelSpanS: { type: "int", group: "Misc", defaultValue: 12 },
  /** The columns that stay empty after the fields. */
  emptySpanL: { type: "int", group: "Misc", defaultValue: 0 },
  emptySpanM: { type: "int", group: "Misc", defaultValue: 0 },
  emptySpanS: { type: "int", group: "Misc", defaultValue: 0 },
  /** How many containers stand side by side. */
  columnsL: { type: "int", group: "Misc", defaultValue: 2 },
  columnsM: { type: "int", group: "Misc", defaultValue: 1 },
  /** The width in pixels above which the large range applies. */
  breakpointL: { type: "int", group: "Misc", defaultValue: 1024 },
  /** The width in pixels above which the medium range applies. */
  breakpointM: { type: "int", group: "Misc", defaultValue: 600 },
} as const;
