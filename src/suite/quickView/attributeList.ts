// The content of a configured quick view.

import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";
import Element from "../../core/Element";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { classNamed } from "./classes";
import { safeUrl } from "./links";
import type MatrixLayout from "./standIns/MatrixLayout";
import type MatrixLayoutRow from "./standIns/MatrixLayoutRow";

/** One attribute of the thing that a quick view shows. */
@published
export class QvItem extends declareClass(Element, "qel.ui.suite.brenk.QvItem", {
  properties: {
    label: { type: "string" },
    value: { type: "string" },
    /** An address, which makes a link of the value. */
    link: { type: "string" },
    /** The position in the list: a whole number, as a text. */
    order: { type: "string" },
    type: { type: "string" },
  },
}) {}

/** Lists attributes in two columns: labels and values. */
@published
export class QvContent extends declareClass(Control, "qel.ui.suite.brenk.QvContent", {
  aggregations: { items: { type: "qel.ui.suite.brenk.QvItem", multiple: true } },
  renderer: renderContent,
}) {
  declare private _sorted: boolean;
  /** The layout of the last rendering. */
  private _oML?: MatrixLayout;

  override init(): void {
    this._sorted = false;
  }

  override exit(): void {
    this._oML?.destroy();
  }

  _createQVContent(content: QvContent): MatrixLayout {
    this._oML?.destroy();
    this._sortItems(content);
    this._oML = new (classNamed("qel.ui.brallow.layout.MatrixLayout"))({ widths: ["75px"] });
    for (const item of content.getItems()) this._oML.addRow(createRow(item));
    return this._oML;
  }

  /** Sorts the items, but only once: items that come later stay in the order of their arrival. */
  _sortItems(content: QvContent): void {
    if (this._sorted) return;
    const items = content.removeAllAggregation<QvItem>("items", true);
    items.sort((a, b) => parseInt(a.getOrder(), 10) - parseInt(b.getOrder(), 10) || 0);
    for (const item of items) content.addAggregation("items", item, true);
    this._sorted = true;
  }
}

function renderContent(rm: RenderWriter, content: QvContent): void {
  rm.write("<div").writeControlData(content).write(">");
  rm.renderControl(content._createQVContent(content));
  rm.write("</div>");
}

/**
 * Creates an attribute's row. The texts go in by setter, where braces are no bindings. A link keeps its id, and with it
 * the focus.
 */
function createRow(item: QvItem): MatrixLayoutRow {
  const Cell = classNamed("qel.ui.brallow.layout.MatrixLayoutCell");
  const label = new (classNamed("qel.ui.brallow.Label"))().setText(`${item.getLabel()}:`);
  const href = safeUrl(item.getLink());
  const value = href
    ? new (classNamed("qel.ui.brallow.Link"))(`${item.getId()}-link`).setText(item.getValue()).setHref(href)
    : new (classNamed("qel.ui.brallow.TextView"))().setText(item.getValue());

  const row = new (classNamed("qel.ui.brallow.layout.MatrixLayoutRow"))();
  return row.addCell(new Cell({ vAlign: "Top" }).addContent(label)).addCell(new Cell().addContent(value));
}
