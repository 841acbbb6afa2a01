/*
 * Writes the markup of a list: a root element around the header, the info toolbar, the items
 * container, an element that catches the focus behind it, the row for loading more, and the
 * footer. `render` fixes this order and calls the hooks through `this`, so a renderer that extends
 * this one can change the container's tags and roles without repeating the frame. Classes and
 * styles gather in the writer until `writeClasses` and `writeStyles` put them into a start tag, so
 * whatever adds to an element has to run before its tag is closed.
 */
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { AccessibilityProperties, RenderWriter } from "../../core/rendering/RenderManager";
import { ListMode, ToolbarDesign } from "../enums";
import type ListBase from "./ListBase";
import { isSelectionMode } from "./selection";

/** Where an item renders its mode control: at its beginning (-1), at its end (1) or not at all. */
const ModeOrder: Record<ListMode, -1 | 0 | 1> = {
  None: 0,
  Delete: 1,
  MultiSelect: -1,
  SingleSelect: 1,
  SingleSelectLeft: -1,
  SingleSelectMaster: 0,
};

/** The frame of all lists. A table replaces the hooks around the items. */
const ListBaseRenderer = {
  ModeOrder,

  render(rm: RenderWriter, list: ListBase): void {
    // A list that should not render its items is treated like an empty one, so it may show the
    // no-data row instead.
    const items = list.shouldRenderItems() ? list.getItems() : [];
    const hasRows = items.length > 0 || list.getShowNoData();

    writeRootAttributes(rm.write("<div"), list);
    this.renderContainerAttributes(rm, list);
    rm.writeClasses().writeStyles().write(">");
    renderHeader(rm, list);
    renderInfoToolbar(rm, list);

    // The hook leaves the start tag open. The accessibility state, id, tabindex and classes go
    // into the same tag, and `finishItemsContainerTag` writes the closing bracket, so an override
    // must not write it.
    this.renderListStartAttributes(rm, list);
    rm.writeAccessibilityState(list, this.getAccessibilityState(list));
    finishItemsContainerTag(rm, list, hasRows);
    this.renderListHeadAttributes(rm, list);
    for (const item of items) rm.renderControl(item);
    if (items.length === 0 && hasRows) this.renderNoData(rm, list);
    this.renderListEndAttributes(rm, list);

    renderTabExit(rm, list, hasRows);
    if (items.length > 0) list._oGrowingDelegate?.render(rm);
    renderFooter(rm, list);
    rm.write("</div>");
  },

  /** Hook: writes further classes and attributes of the root. */
  renderContainerAttributes(_rm: RenderWriter, _list: ListBase): void {},

  /** Hook: begins the start tag of the items container. */
  renderListStartAttributes(rm: RenderWriter, list: ListBase): void {
    rm.write("<ul");
    // This id has to be the one that `finishItemsContainerTag` writes on the element.
    list.addNavSection(list.getId("listUl"));
  },

  /** Hook: writes whatever comes before the first item. */
  renderListHeadAttributes(_rm: RenderWriter, _list: ListBase): void {},

  /** Hook: closes the items container. */
  renderListEndAttributes(rm: RenderWriter, _list: ListBase): void {
    rm.write("</ul>");
  },

  renderNoData(rm: RenderWriter, list: ListBase): void {
    rm.write(`<li tabindex="-1" role="option" id="${list.getId("nodata")}"`);
    rm.write(' class="qelMLIB qelMListNoData qelMLIBTypeInactive">');
    rm.write(`<div class="qelMListNoDataText" id="${list.getId("nodata-text")}">`);
    rm.writeEscaped(list.getNoDataText(true)).write("</div></li>");
  },

  getAriaRole(_list: ListBase): string {
    return "listbox";
  },

  // Follows the same precedence as `renderHeader`: a toolbar wins over the header text. The
  // "header" id exists only when the text is rendered, so with both set a reference to it would
  // lead nowhere.
  getAriaLabelledBy(list: ListBase): string | undefined {
    const toolbar = list.getHeaderToolbar();
    if (toolbar) return toolbar.getTitleId();
    return list.getHeaderText() ? list.getId("header") : undefined;
  },

  getAriaDescribedBy(list: ListBase): string | undefined {
    return list.getFooterText() ? list.getId("footer") : undefined;
  },

  getAccessibilityState(list: ListBase): AccessibilityProperties {
    const mode = list.getMode();
    // In a selection mode, `multiselectable` is true for MultiSelect and false otherwise. In the
    // other modes it is undefined, as the question does not arise.
    return {
      role: this.getAriaRole(list),
      multiselectable: isSelectionMode(mode) ? mode === ListMode.MultiSelect : undefined,
      labelledby: { value: this.getAriaLabelledBy(list), append: true },
      describedby: { value: this.getAriaDescribedBy(list), append: true },
    };
  },
};

function writeRootAttributes(rm: RenderWriter, list: ListBase): void {
  rm.writeControlData(list).writeAttribute("tabindex", -1).writeAttribute("role", "presentation");
  rm.addClass("qelMList").addClass(list.getInset() && "qelMListInsetBG");
  // Tests for the method itself, since a list class may come without a background design.
  if (list.getBackgroundDesign) rm.addClass(`qelMListBG${list.getBackgroundDesign()}`);
  addWidth(rm, list.getWidth());
  writeTooltip(rm, list);
}

function renderHeader(rm: RenderWriter, list: ListBase): void {
  const toolbar = list.getHeaderToolbar();
  if (toolbar) {
    rm.renderControl(toolbar.setDesign(ToolbarDesign.Transparent, true).addStyleClass("qelMListHdrTBar"));
  } else if (list.getHeaderText()) {
    rm.write(`<div class="qelMListHdr" id="${list.getId("header")}">`);
    rm.writeEscaped(list.getHeaderText()).write("</div>");
  }
}

function renderInfoToolbar(rm: RenderWriter, list: ListBase): void {
  // Without an info toolbar the `?.` skips the whole chain, and `renderControl` gets undefined.
  rm.renderControl(list.getInfoToolbar()?.setDesign(ToolbarDesign.Info, true).addStyleClass("qelMListInfoTBar"));
}

function finishItemsContainerTag(rm: RenderWriter, list: ListBase, hasRows: boolean): void {
  rm.writeAttribute("id", list.getId("listUl"));
  if (hasRows) rm.writeAttribute("tabindex", 0);
  rm.addClass("qelMListUl").addClass(list.getInset() && "qelMListInset");
  rm.addClass(`qelMListShowSeparators${list.getShowSeparators()}`).addClass(`qelMListMode${list.getMode()}`);
  rm.writeClasses().writeStyles().write(">");
}

/**
 * Writes the element behind the items that takes the focus for a moment when the user tabs out of the list or back in.
 */
function renderTabExit(rm: RenderWriter, list: ListBase, hasRows: boolean): void {
  rm.write("<div").writeAttribute("id", list.getId("after"));
  // Same condition as for the items container, so the two tab stops come and go together.
  if (hasRows) rm.writeAttribute("tabindex", 0);
  rm.write("></div>");
}

function renderFooter(rm: RenderWriter, list: ListBase): void {
  if (!list.getFooterText()) return;
  rm.write(`<footer class="qelMListFtr" id="${list.getId("footer")}">`);
  rm.writeEscaped(list.getFooterText()).write("</footer>");
}

export default ListBaseRenderer;
