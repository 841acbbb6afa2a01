import { declareClass, published } from "../../base/classes";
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
  /** The dialog is about to show the panel. */
  beforeNavigationTo(): void {
    this.fireBeforeNavigationTo();
  }

  /** The user has pressed OK. Tells whether the panel's entries are valid. */
  onBeforeNavigationFrom(): boolean {
    return true;
  }

  /** The user goes on in spite of invalid entries, which the panel may now drop. */
  onAfterNavigationFrom(): void {}

  /** What the dialog's `ok` event reports for this panel. */
  getOkPayload(): unknown {
    return undefined;
  }

  /** What the dialog's `reset` event reports for this panel. */
  getResetPayload(): unknown {
    return undefined;
  }
}
