import { declareClass, isA, published } from "../../base/classes";
import Control from "../../core/Control";
import type CoreTitle from "../../core/items/Title";
import { getCore } from "../../kit/core";

/** A one-line heading, whose size is independent of its level. */
@published
export default class Title extends declareClass(Control, "qel.m.Title", {
  library: "qel.m",
  properties: {
    text: { type: "string", group: "Appearance" },
    /** The place in the page's outline; `Auto` is a heading without a level. */
    level: { type: "qel.ui.core.TitleLevel", group: "Appearance", defaultValue: "Auto" },
    /** The size of the text, as that of a heading level. */
    titleStyle: { type: "qel.ui.core.TitleLevel", group: "Appearance", defaultValue: "Auto" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Initial" },
  },
  associations: {
    /** An element whose text, level and tooltip are shown in place of the title's own. */
    title: { type: "qel.ui.core.Title", multiple: false },
  },
}) {
  _getTitle(): CoreTitle | null {
    const element = getCore().byId(this.getTitle());
    return isA(element, "qel.ui.core.Title") ? element : null;
  }
}
