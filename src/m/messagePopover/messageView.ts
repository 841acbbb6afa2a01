/*
 * Builds the list page and the details page of an open message popover and keeps them in step with
 * the owner's items. The chosen filter and the detailed item are the state from which `refresh`
 * derives the filter bar, the rows and the details. It runs at construction, when a filter is
 * pressed, and when the owner's items have changed. Presses change that state first and then reach
 * the owner as `listSelect` or `itemSelect`.
 */
import { showsItem } from "../../base/managed/atWork";
import type Control from "../../core/Control";
import type { MessageType } from "../../core/enums";
import Icon from "../../core/icon/Icon";
import IconPool from "../../core/icon/IconPool";
import InvisibleText from "../../core/invisibleText/InvisibleText";
import Button from "../button/Button";
import StandardListItem from "../list/items/StandardListItem";
import List from "../list/List";
import NavContainer from "../navigation/NavContainer";
import Page from "../page/Page";
import SegmentedButton from "../segmentedButton/SegmentedButton";
import { showOnly } from "../shared/standIns";
import { libraryText } from "../shared/texts";
import Text from "../text/Text";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";
import type MessagePopover from "./MessagePopover";
import type MessagePopoverItem from "./MessagePopoverItem";

/** The filters, in the order of their buttons. Messages of the type None are found under "All". */
const FILTERS = ["All", "Error", "Warning", "Success", "Information"] as const;
/**
 * A filter added above extends this type. Its button then asks for a text such as
 * MESSAGEPOPOVER_ERROR and an icon such as message-error.
 */
export type MessageFilter = (typeof FILTERS)[number];

/** An id that no button has, so that no segment is selected. */
const NO_SEGMENT = "none";

const iconOf = (type: MessageType) => (type === "None" ? "" : IconPool.getIconURI(`message-${type.toLowerCase()}`));
const titleOf = (item: MessagePopoverItem) => item.getTitle() || item.getText();

/** Returns the item, or the one with the same message that a binding has made in its place. */
function findAgain(item: MessagePopoverItem, items: MessagePopoverItem[]): MessagePopoverItem | undefined {
  // Identity goes first, so that of two items with equal messages the right one is kept for as
  // long as it exists.
  if (items.includes(item)) return item;
  const messageOf = (each: MessagePopoverItem) => [each.getType(), titleOf(each), each.getDescription()].join("\n");
  return items.find((other) => messageOf(other) === messageOf(item));
}

/**
 * Goes through all filters so that the class of an earlier type is removed. The type None equals
 * no filter and leaves the control without a mark.
 */
function markType(control: Control, prefix: string, type: MessageType): void {
  for (const each of FILTERS) control.toggleStyleClass(prefix + each, each === type);
}

function iconButton(icon: string, tooltipKey: string, press: () => unknown): Button {
  const button = new Button({ type: "Transparent", icon: IconPool.getIconURI(icon), press });
  return button.setTooltip(libraryText(tooltipKey));
}

/** The two pages inside an open message popover: the filtered list, and one message's details. */
export class MessageView {
  readonly oRoot: NavContainer;
  private readonly _oFilterBar = new SegmentedButton();
  /**
   * The buttons are made once and reused. Those without messages are merely left out of the bar.
   */
  private readonly _mFilterButtons = new Map(FILTERS.map((filter) => [filter, this._createFilterButton(filter)]));
  private readonly _oList = new List().setNoDataText(libraryText("MESSAGEPOPOVER_NO_MESSAGES"));
  private readonly _oIcon = new Icon().addStyleClass("qelMMsgPopoverDescIcon");
  private readonly _oTitle = new Text().addStyleClass("qelMMsgPopoverTitleText");
  private readonly _oDescription = new Text().addStyleClass("qelMMsgPopoverDescriptionText");
  private readonly _oDetailsPage: Page;

  /** The chosen filter. A view that opened collapsed has none until the user expands it. */
  private _sFilter?: MessageFilter;
  /**
   * The rows of the last fill by their items, kept so that the next fill can use them again.
   */
  private _oRows = new Map<MessagePopoverItem, StandardListItem>();
  /**
   * The item on the details page, or undefined while the list is shown.
   */
  private _oDetailed?: MessagePopoverItem;

  constructor(
    private readonly _oOwner: MessagePopover,
    expanded: boolean,
    private readonly _fnExpand: () => void,
  ) {
    const back = iconButton("nav-back", "MESSAGEPOPOVER_ARIA_BACK_BUTTON", () => this._showList());
    this._oDetailsPage = this._createPage(back, [this._oIcon, this._oTitle, this._oDescription]);
    const heading = new InvisibleText().setText(libraryText("MESSAGEPOPOVER_ARIA_HEADING"));
    const listPage = this._createPage(this._oFilterBar, [heading, this._oList.addAriaLabelledBy(heading)]);
    // The list page comes first, as the page a new view starts with and the one that `back`
    // returns to.
    this.oRoot = new NavContainer({ pages: [listPage, this._oDetailsPage] });
    // This must precede the first refresh, which reads the filter. Without a filter the list stays
    // hidden and no segment is selected.
    if (expanded) this._sFilter = "All";
    this.refresh();
  }

  /** Follows the owner's items. A filter or details view whose messages have gone gives way to the whole list. */
  refresh(): void {
    const items = this._oOwner.getItems();
    // While there is no filter nothing matches, so a collapsed view fills its list with no rows.
    const matching = (filter?: MessageFilter) => items.filter((item) => filter === "All" || item.getType() === filter);
    // With the filter "Warning" and only a success message left, the filter becomes "All". With no
    // messages at all it is "All" too, and the list is empty. No `listSelect` is fired for this.
    if (this._sFilter && matching(this._sFilter).length === 0) this._sFilter = "All";

    this._fillFilterBar((filter) => matching(filter).length);
    this._fillList(matching(this._sFilter));
    // The search covers all items, not just the filtered ones, so the details stay open whatever
    // the filter now shows.
    const detailed = this._oDetailed && findAgain(this._oDetailed, items);
    if (detailed) this._fillDetails(detailed);
    else this._showList();
  }

  destroy(): void {
    this.oRoot.destroy();
    // A button whose type has no messages is outside the bar, where destroying the root does not
    // reach it.
    for (const button of this._mFilterButtons.values()) button.destroy();
  }

  /**
   * Each page gets its own header and close button, since a control can have only one parent.
   */
  private _createPage(lead: Control, content: Control[]): Page {
    const close = iconButton("decline", "MESSAGEPOPOVER_CLOSE", () => this._oOwner.close());
    const header = new Toolbar({ content: [lead, new ToolbarSpacer(), close.addStyleClass("qelMMsgPopoverCloseBtn")] });
    return new Page({ customHeader: header, backgroundDesign: "Transparent", content });
  }

  private _createFilterButton(filter: MessageFilter): Button {
    const name = libraryText(`MESSAGEPOPOVER_${filter.toUpperCase()}`);
    const button = new Button({ press: () => this._filterBy(filter) }).addStyleClass(`qelMMsgPopoverBtn${filter}`);
    return filter === "All" ? button.setText(name) : button.setIcon(iconOf(filter)).setTooltip(name);
  }

  /**
   * Empties the bar and fills it in the order of the filters, so that a button that returns gets
   * its old place. Two errors and one warning give "All", "2" and "1".
   */
  private _fillFilterBar(count: (filter: MessageFilter) => number): void {
    this._oFilterBar.removeAllButtons();
    for (const [filter, button] of this._mFilterButtons) {
      if (filter === "All") this._oFilterBar.addButton(button);
      else if (count(filter) > 0) this._oFilterBar.addButton(button.setText(String(count(filter))));
      else this._rescueFocus(button);
    }
    this._oFilterBar.setSelectedButton(this._sFilter ? this._mFilterButtons.get(this._sFilter) : NO_SEGMENT);
  }

  /**
   * Pressing the chosen filter again changes nothing and fires nothing. Otherwise the event comes
   * last, when the list already shows the new choice.
   */
  private _filterBy(filter: MessageFilter): void {
    if (filter === this._sFilter) return;
    this._sFilter = filter;
    this._fnExpand();
    this.refresh();
    this._oOwner.fireListSelect({ messageTypeFilter: filter });
  }

  /** Shows the messages in the list, each in a row of its own. */
  private _fillList(items: MessagePopoverItem[]): void {
    const rows = new Map(items.map((item) => [item, this._oRows.get(item) ?? this._createRow(item)]));
    // The focus has to move before the list lets go of these rows.
    for (const [item, row] of this._oRows) if (!rows.has(item)) this._rescueFocus(row);
    showOnly(this._oList, "items", [...rows.values()]);
    // Reused rows are set again as well, because their items may have changed since the last fill.
    for (const [item, row] of rows) {
      row.setTitle(titleOf(item)).setTitleTextDirection(item.getTextDirection()).setIcon(iconOf(item.getType()));
      row.setType(item.getEnabled() ? "Navigation" : "Inactive");
      markType(row, "qelMMsgPopoverItem", item.getType());
    }
    this._oRows = rows;
    this._oList.setVisible(this._sFilter !== undefined).invalidate();
  }

  /** Takes the focus from a control that is about to go, since a popover that loses the focus closes. */
  private _rescueFocus(leaving: Control): void {
    // A control that is not rendered has no node and is skipped. If the last warning goes while
    // its button has the focus, the focus moves to "All".
    if (leaving.getDomRef()?.contains(document.activeElement)) this._mFilterButtons.get("All")?.focus();
  }

  private _createRow(item: MessagePopoverItem): StandardListItem {
    // The handler is bound to this item for good, so a row must not be handed on to another item.
    const row = new StandardListItem({ press: () => this._showDetails(item) });
    showsItem(row, item);
    return row.addStyleClass("qelMMsgPopoverItem");
  }

  private _showDetails(item: MessagePopoverItem): void {
    // The message may have gone since its row was tapped.
    if (!this._oOwner.getItems().includes(item)) return;
    this._fillDetails(item);
    this.oRoot.to(this._oDetailsPage);
    this._oOwner.fireItemSelect({ item, messageTypeFilter: this._sFilter });
  }

  /**
   * Also called by `refresh` for details already on show, so it neither navigates nor fires an
   * event.
   */
  private _fillDetails(item: MessagePopoverItem): void {
    this._oDetailed = item;
    this._oIcon.setSrc(iconOf(item.getType())).setVisible(item.getType() !== "None");
    markType(this._oIcon, "qelMMsgPopoverDescIcon", item.getType());
    this._oTitle.setText(titleOf(item)).setTextDirection(item.getTextDirection());
    this._oDescription.setText(item.getDescription()).setTextDirection(item.getTextDirection());
  }

  private _showList(): void {
    // `refresh` calls this whenever there are no details to show. Without the check it would
    // navigate back from the list each time.
    if (!this._oDetailed) return;
    this._oDetailed = undefined;
    this.oRoot.back();
  }
}
