/*
 * Writes a feed entry into its list row, in a narrow layout on phones and a wide one elsewhere.
 * Both layouts open the span for the text and leave filling and closing it to one shared step,
 * which shows the text whole or cut with a link, as the item decides. The ids written here are
 * also the item's way back to its markup: when the user toggles the text, the item replaces the
 * contents of the text and dots spans in place, without a rendering.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import ListItemBaseRenderer from "../list/items/ListItemBaseRenderer";
import type FeedListItem from "./FeedListItem";
import { openFigure } from "./figure";

const SEPARATOR = "<span>&#160;&#160;&#x00B7;&#160;&#160;</span>";

const FeedListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter, item: FeedListItem): void {
    rm.addClass("qelMFeedListItemTitleDiv");
    rm.addClass(item._showSeparators === "None" ? "qelMFeedListShowSeparatorsNone" : "qelMFeedListShowSeparatorsAll");
  },

  // Names the sender's element only if there is a sender, since neither layout writes it
  // otherwise. An item "f1" with a sender gives "f1-name f1-realtext".
  getAriaLabelledBy(item: FeedListItem): string {
    return `${item.getSender() ? `${item.getId()}-name ` : ""}${item.getId()}-realtext`;
  },

  renderLIContent(rm: RenderWriter, item: FeedListItem): void {
    const id = item.getId();
    rm.write('<article class="qelMFeedListItem">');
    if (item.getShowIcon()) this._writeImageControl(rm, item, id);
    if (Device.system.phone) this._writeNarrowLayout(rm, item, id);
    else this._writeWideLayout(rm, item, id);
    rm.write("</article>");
  },

  _writeImageControl(rm: RenderWriter, item: FeedListItem, id: string): void {
    openFigure(rm, id, "qelMFeedListItemFigure", item.getIcon());
    if (item.getIconActive()) rm.write(`<a id="${id}-iconRef" tabindex="-1" href="javascript:;">`);
    rm.renderControl(item._getImageControl());
    // Tests the same property as the opening above, so that the anchor is closed exactly when it
    // was opened.
    rm.write(item.getIconActive() ? "</a></figure>" : "</figure>");
  },

  /** Writes the phone's layout: sender and time stamp beside the figure, the text and the info below it. */
  _writeNarrowLayout(rm: RenderWriter, item: FeedListItem, id: string): void {
    const timestamp = item.getTimestamp();
    // The class is collected before any tag is open and goes out with the next writeClasses call,
    // which is the one for the header's div in openBesideFigure.
    if (item.getSender() && timestamp) rm.addClass("qelMFeedListItemFullHeight");
    openBesideFigure(rm, item, "qelMFeedListItemHeader");
    if (item.getSender()) {
      rm.write(`<p id="${id}-name" class="qelMFeedListItemTextName">`).renderControl(item._getLinkSender(false));
      rm.write("</p>");
    }
    if (timestamp) rm.write('<p class="qelMFeedListItemTimestamp">').writeEscaped(timestamp).write("</p>");

    // Closes the header first, so that the text runs below the figure. The span stays open for
    // _writeText.
    rm.write(`</div><p class="qelMFeedListItemText"><span id="${id}-realtext" class="qelMFeedListItemText">`);
    this._writeText(rm, item, id);
    rm.write("</p>");
    if (!item.getInfo()) return;
    rm.write(`<p class="qelMFeedListItemFooter"><span id="${id}-info" class="qelMFeedListItemInfo">`);
    rm.writeEscaped(item.getInfo()).write("</span></p>");
  },

  _writeWideLayout(rm: RenderWriter, item: FeedListItem, id: string): void {
    openBesideFigure(rm, item, "qelMFeedListItemText");
    rm.write(`<p id="${id}-text" class="qelMFeedListItemTextText">`);
    if (item.getSender()) {
      // The name and the text share a paragraph here, so the link carries a colon and a blank
      // follows it: "Kim: Hi".
      rm.write(`<span id="${id}-name" class="qelMFeedListItemTextName">`).renderControl(item._getLinkSender(true));
      rm.write(" </span>");
    }
    rm.write(`<span id="${id}-realtext" class="qelMFeedListItemTextString">`);
    this._writeText(rm, item, id);
    rm.write("</p>");
    if (item.getInfo() || item.getTimestamp()) this._writeFooter(rm, item, id);
    rm.write("</div>");
  },

  /** Fills and closes the open span of the text. */
  _writeText(rm: RenderWriter, item: FeedListItem, id: string): void {
    if (item._checkTextIsExpandable()) this._writeCollapsedText(rm, item, id);
    else rm.writeEscaped(item.getText(), true).write("</span>");
  },

  /** Writes a long text with its link, collapsed unless the user has expanded it. */
  _writeCollapsedText(rm: RenderWriter, item: FeedListItem, id: string): void {
    // Needs the limit and the full text that _checkTextIsExpandable has just stored on the item;
    // without that call the cut would use values from an earlier rendering, or none.
    const { text, dots } = item._getShownText();
    rm.writeEscaped(text, true).write("</span>");
    rm.write(`<span id="${id}-threeDots" class="qelMFeedListItemTextString">${dots}</span>`);
    // The first request creates the link and marks the text as collapsed. Later renderings get the
    // same link, so its label still fits the expanded state.
    rm.renderControl(item._getLinkExpandCollapse().addStyleClass("qelMFeedListItemLinkExpandCollapse"));
  },

  _writeFooter(rm: RenderWriter, item: FeedListItem, id: string): void {
    // Right-to-left pages get the time stamp first. The methods are picked by name and called
    // through "this", which keeps the renderer as their receiver.
    const [first, second] = rm.getConfiguration().getRTL()
      ? (["_writeTimestamp", "_writeInfo"] as const)
      : (["_writeInfo", "_writeTimestamp"] as const);
    rm.write('<p class="qelMFeedListItemFooter">');
    this[first](rm, item, id);
    if (item.getInfo() && item.getTimestamp()) rm.write(SEPARATOR);
    this[second](rm, item, id);
    rm.write("</p>");
  },

  _writeInfo(rm: RenderWriter, item: FeedListItem, id: string): void {
    if (item.getInfo()) rm.write(`<span id="${id}-info">`).writeEscaped(item.getInfo()).write("</span>");
  },

  _writeTimestamp(rm: RenderWriter, item: FeedListItem, id: string): void {
    if (item.getTimestamp()) rm.write(`<span id="${id}-timestamp">`).writeEscaped(item.getTimestamp()).write("</span>");
  },
});

/**
 * Leaves the div open. The narrow layout closes it after the header, the wide one after the
 * footer.
 */
function openBesideFigure(rm: RenderWriter, item: FeedListItem, styleClass: string): void {
  rm.write("<div").addClass(styleClass);
  if (item.getShowIcon()) rm.addClass("qelMFeedListItemHasFigure");
  rm.writeClasses().write(">");
}

export default FeedListItemRenderer;
