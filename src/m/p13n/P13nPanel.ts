import { declareClass, published } from "../../base/classes";
import { keepingChoicesOf } from "../../base/managed/atWork";
import Control from "../../core/Control";

/** The base of the panels of a personalisation dialog. A panel does not know its dialog, which calls these hooks. */
@published
export default class P13nPanel extends declareClass(Control, "qel.m.P13nPanel", {
  library: "qel.m",
  properties: {
    /** The text of the panel's button in the dialog. */
    title: { type: "string", group: "Appearance" },
    /** What the panel edits. The dialog reports the panel's payloads under this name. */
    type: { type: "qel.m.P13nPanelType", group: "Misc" },
    /** Whether the dialog scrolls while it shows the panel. */
    verticalScrolling: { type: "boolean", group: "Misc", defaultValue: true },
  },
  aggregations: {
    /** The columns on offer. */
    items: { type: "qel.m.P13nItem", multiple: true, singularName: "item" },
  },
  events: {
    /** The panel is about to be shown. */
    beforeNavigationTo: {},
  },
}) {
  override updateAggregation(name: string): void {
    keepingChoicesOf([this], () => super.updateAggregation(name));
  }

  /** Asks a service for the columns. The present ones, and what the user has entered, stay until the answer. */
  refreshItems(): void {
    this.refreshAggregation("items");
  }

  /** Fires `beforeNavigationTo`. The dialog calls it before it shows the panel. */
  beforeNavigationTo(): void {
    this.fireBeforeNavigationTo();
  }

  /** Tells whether the panel's entries are valid. The dialog calls it when the user presses OK. */
  onBeforeNavigationFrom(): boolean {
    return true;
  }

  /** Lets the panel drop its invalid entries. The dialog calls it when the user goes on in spite of them. */
  onAfterNavigationFrom(): void {}

  /** Returns what the dialog's `ok` event reports for this panel. */
  getOkPayload(): unknown {
    return undefined;
  }

  /** Returns what the dialog's `reset` event reports for this panel. */
  getResetPayload(): unknown {
    return undefined;
  }
}
