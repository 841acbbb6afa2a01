import { declareClass, published } from "../../base/classes";
import LayoutData from "../../core/items/LayoutData";
import { log } from "../../kit/log";
import { charToUpperCase } from "../../kit/strings";
import { COLUMNS, countUpTo, type Size } from "./ranges";

/** The property that each deprecated one stands for. */
const RENAMED_PROPERTIES = {
  spanLarge: "spanL",
  spanMedium: "spanM",
  spanSmall: "spanS",
  indentLarge: "indentL",
  indentMedium: "indentM",
  indentSmall: "indentS",
  visibleOnLarge: "visibleL",
  visibleOnMedium: "visibleM",
  visibleOnSmall: "visibleS",
};

/** Describes a control's cell in a grid. L, M and S stand for the grid's ranges Desktop, Tablet and Phone. */
@published
export default class GridData extends declareClass(LayoutData, "qel.ui.layout.GridData", {
  library: "qel.ui.layout",
  properties: {
    /** The columns that the cell takes: "L4 M6 S12". `spanL`, `spanM` and `spanS` win over it if they are 1 to 12. */
    span: { type: "qel.ui.layout.GridSpan", group: "Behavior" },
    spanL: { type: "int", group: "Behavior" },
    spanM: { type: "int", group: "Behavior" },
    spanS: { type: "int", group: "Behavior" },
    /** The empty columns before the cell. `indentL`, `indentM` and `indentS` win over it if they are 1 to 11. */
    indent: { type: "qel.ui.layout.GridIndent", group: "Behavior" },
    indentL: { type: "int", group: "Behavior" },
    indentM: { type: "int", group: "Behavior" },
    indentS: { type: "int", group: "Behavior" },
    visibleL: { type: "boolean", group: "Behavior", defaultValue: true },
    visibleM: { type: "boolean", group: "Behavior", defaultValue: true },
    visibleS: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The columns by which the cell is shifted, without moving any other cell. */
    moveBackwards: { type: "qel.ui.layout.GridIndent", group: "Misc" },
    moveForward: { type: "qel.ui.layout.GridIndent", group: "Misc" },
    /** Whether the cell starts a new row in every range. */
    linebreak: { type: "boolean", group: "Misc", defaultValue: false },
    linebreakL: { type: "boolean", group: "Misc", defaultValue: false },
    linebreakM: { type: "boolean", group: "Misc", defaultValue: false },
    linebreakS: { type: "boolean", group: "Misc", defaultValue: false },
    spanLarge: { type: "int", group: "Behavior", deprecated: true },
    spanMedium: { type: "int", group: "Behavior", deprecated: true },
    spanSmall: { type: "int", group: "Behavior", deprecated: true },
    indentLarge: { type: "int", group: "Behavior", deprecated: true },
    indentMedium: { type: "int", group: "Behavior", deprecated: true },
    indentSmall: { type: "int", group: "Behavior", deprecated: true },
    visibleOnLarge: { type: "boolean", group: "Behavior", defaultValue: true, deprecated: true },
    visibleOnMedium: { type: "boolean", group: "Behavior", defaultValue: true, deprecated: true },
    visibleOnSmall: { type: "boolean", group: "Behavior", defaultValue: true, deprecated: true },
  },
}) {
  /** Further classes for the cell. */
  declare _sStylesInternal?: string;

  _setStylesInternal(classes?: string | null): void {
    this._sStylesInternal = typeof classes === "string" && classes ? classes : undefined;
  }

  _getEffectiveSpanLarge(): number | undefined {
    return this._getEffectiveSpan("L");
  }

  _getEffectiveSpanMedium(): number | undefined {
    return this._getEffectiveSpan("M");
  }

  _getEffectiveSpanSmall(): number | undefined {
    return this._getEffectiveSpan("S");
  }

  /** Returns the span that this object itself gives, without the grid's default. */
  private _getEffectiveSpan(size: Size): number | undefined {
    const part = new RegExp(`${size}([1-9]|1[0-2])(?:\\s|$)`, "i").exec(this.getSpan());
    return countUpTo(COLUMNS, this[`getSpan${size}`]()) ?? (part ? Number(part[1]) : undefined);
  }
}

for (const [deprecated, current] of Object.entries(RENAMED_PROPERTIES)) {
  const warn = () => log.warning(`Deprecated property ${deprecated} is used, please use ${current} instead.`);
  Object.assign(GridData.prototype, {
    [`get${charToUpperCase(deprecated)}`](this: GridData) {
      warn();
      return this.getProperty(current);
    },
    [`set${charToUpperCase(deprecated)}`](this: GridData, value: unknown) {
      this.setProperty(current, value);
      warn();
      return this;
    },
  });
}
