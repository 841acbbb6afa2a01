/*
 * Writes the HTML frame that rows share and leaves their content to hooks. `render` goes through
 * fixed steps: the opening tag with its attributes and classes, the mode control if it belongs in
 * front, the content, the counter, the type icon, the mode control if it belongs at the end, and
 * the closing tag. The steps are called through `this`, so a renderer that extends this one can
 * replace one of them and keep the rest. The item supplies its state and inner controls, and
 * `ListBaseRenderer.ModeOrder` decides the side of the mode control.
 */
import type Control from "../../../core/Control";
import { writeTooltip } from "../../../core/rendering/attributes";
import type { AccessibilityProperties, RenderWriter } from "../../../core/rendering/RenderManager";
import RenderPrefixes from "../../../core/rendering/RenderPrefixes";
import { support } from "../../../kit/support";
import { ListMode, type ListType } from "../../enums";
import { spokenTextId } from "../../shared/spokenText";
import ListBaseRenderer from "../ListBaseRenderer";
import type ListItemBase from "./ListItemBase";

/**
 * A mode without an entry, such as SingleSelectMaster, yields undefined instead of a class name.
 */
const MODE_CLASSES: Partial<Record<ListMode | "", string>> = {
  Delete: "qelMLIBSelectD",
  MultiSelect: "qelMLIBSelectM",
  SingleSelect: "qelMLIBSelectS",
  SingleSelectLeft: "qelMLIBSelectSL",
};

/**
 * The keys stand in the order in which their texts are referenced. `getAriaAnnouncement` turns
 * "active" into the message key LIST_ITEM_ACTIVE.
 */
const TYPE_ANNOUNCEMENTS: Record<ListType, string[]> = {
  Inactive: [],
  Navigation: ["navigation"],
  Active: ["active"],
  Detail: ["detail"],
  DetailAndActive: ["active", "detail"],
};

/** The frame of every row. The renderer of a kind of item fills at least `renderLIAttributes` and `renderLIContent`. */
const ListItemBaseRenderer = {
  render(rm: RenderWriter, item: ListItemBase): void {
    // Returning here also means that the mode and type controls, which are made on first request,
    // are not requested for an invisible row.
    if (!item.getVisible()) return this.renderInvisible(rm, item);

    this.openItemTag(rm, item);
    rm.writeControlData(item);
    addFrameClasses(rm, item);
    rm.addClass(this.handleNoFlex() && "qelMLIBNoFlex");
    this.renderTooltip(rm, item);
    this.renderTabIndex(rm, item);
    rm.writeAccessibilityState(item, this.getAccessibilityState(item));
    // Has to run while the tag is open and before `writeClasses`, so that a hook can write
    // attributes and its classes still reach the tag.
    this.renderLIAttributes(rm, item);
    rm.writeClasses().writeStyles().write(">");

    // Of the two `renderMode` calls at most one writes the control, since a mode has a single
    // order value.
    this.renderMode(rm, item, -1);
    this.renderLIContentWrapper(rm, item);
    this.renderCounter(rm, item);
    this.renderType(rm, item);
    this.renderMode(rm, item, 1);
    this.closeItemTag(rm, item);
  },

  renderInvisible(rm: RenderWriter, item: ListItemBase): void {
    // Uses the same tag hooks as a visible row, so a renderer that writes a table row also gets a
    // table row as its placeholder.
    this.openItemTag(rm, item);
    this.writeInvisiblePlaceholderData(rm, item);
    rm.write(">");
    this.closeItemTag(rm, item);
  },

  writeInvisiblePlaceholderData(rm: RenderWriter, item: ListItemBase): void {
    const id = RenderPrefixes.Invisible + item.getId();
    rm.write(
      ` id="${id}" class="qelUiHiddenPlaceholder" data-qel-ui="${id}" style="display: none;" aria-hidden="true"`,
    );
  },

  openItemTag(rm: RenderWriter, _item: ListItemBase): void {
    rm.write("<li");
  },

  closeItemTag(rm: RenderWriter, _item: ListItemBase): void {
    rm.write("</li>");
  },

  renderTooltip(rm: RenderWriter, item: ListItemBase): void {
    writeTooltip(rm, item);
  },

  renderTabIndex(rm: RenderWriter, _item: ListItemBase): void {
    // With -1 the row can take the focus from a script or a click, but the Tab key does not stop
    // at it.
    rm.writeAttribute("tabindex", -1);
  },

  /** Hook: writes the classes, styles and attributes of the kind of item. */
  renderLIAttributes(_rm: RenderWriter, _item: ListItemBase): void {},

  /** Hook: writes the content of the kind of item. */
  renderLIContent(_rm: RenderWriter, _item: ListItemBase): void {},

  getAccessibilityState(item: ListItemBase): AccessibilityProperties {
    return {
      role: this.getAriaRole(item),
      labelledby: { value: this.getAriaLabelledBy(item), append: true },
      describedby: { value: this.getAriaDescribedBy(item), append: true },
    };
  },

  getAriaRole(_item: ListItemBase): string {
    return "option";
  },

  getAriaLabelledBy(_item: ListItemBase): string | undefined {
    return undefined;
  },

  getAriaDescribedBy(item: ListItemBase): string {
    // Copied because `unshift` would otherwise change the shared array for all later rows. An
    // unread row of the type DetailAndActive in the mode Delete ends up with unread, deletable,
    // active, detail.
    const keys = [...TYPE_ANNOUNCEMENTS[item.getType()]];
    if (item.getMode() === ListMode.Delete) keys.unshift("deletable");
    if (item._showsUnread()) keys.unshift("unread");
    return keys.map((key) => this.getAriaAnnouncement(key)).join(" ");
  },

  /** Returns the id of a hidden text for screen readers. */
  getAriaAnnouncement(key: string, messageKey?: string): string {
    // A given `messageKey` replaces the built one; without it "group_header" becomes
    // LIST_ITEM_GROUP_HEADER.
    return spokenTextId(messageKey || `LIST_ITEM_${key.toUpperCase()}`);
  },

  /** Writes the mode control if the mode puts it on that side: before the content (-1) or at the end (1). */
  renderMode(rm: RenderWriter, item: ListItemBase, order: -1 | 1): void {
    // The side is checked first, because `getModeControl` creates the control if it does not exist
    // yet.
    const control = this.isModeMatched(item.getMode(), order) && item.getModeControl();
    if (control) this.renderModeContent(rm, item, control);
  },

  isModeMatched(mode: ListMode | "", order: number): boolean {
    // A row in no list has the mode "", which matches neither side.
    return mode !== "" && ListBaseRenderer.ModeOrder[mode] === order;
  },

  renderModeContent(rm: RenderWriter, item: ListItemBase, control: Control): void {
    rm.write(`<div id="${item.getId()}-mode"`).addClass(MODE_CLASSES[item.getMode()]);
    this.decorateMode(rm, item);
    rm.writeClasses().writeStyles().write(">");
    rm.renderControl(control);
    rm.write("</div>");
  },

  /** Makes the mode control slide in, if the mode has changed since the last rendering. */
  decorateMode(rm: RenderWriter, item: ListItemBase): void {
    const list = item.getList();
    // Falsy without a list, with the animation off or with no last mode, and then nothing slides.
    // A change from Delete to MultiSelect adds the class; rendering again in the same mode does
    // not.
    const lastMode = list?.getModeAnimationOn() && list.getLastMode();
    if (lastMode && lastMode !== item.getMode()) rm.addClass("qelMLIBSelectAnimation");
  },

  renderLIContentWrapper(rm: RenderWriter, item: ListItemBase): void {
    // Asked once, so that the inner div is opened and closed on the same answer.
    const noFlex = this.handleNoFlex();
    rm.write(`<div id="${item.getId()}-content" class="qelMLIBContent">`);
    if (noFlex) rm.write('<div class="qelMLIBContentNF">');
    this.renderLIContent(rm, item);
    rm.write(noFlex ? "</div></div>" : "</div>");
  },

  /** Whether the row has to be laid out without flexible boxes. */
  handleNoFlex(): boolean {
    return !support.hasFlexBoxSupport;
  },

  renderCounter(rm: RenderWriter, item: ListItemBase): void {
    const counter = item.getCounter();
    // The default null is skipped in the same way as 0.
    if (counter) this.renderCounterContent(rm, item, counter);
  },

  renderCounterContent(rm: RenderWriter, item: ListItemBase, counter: number): void {
    rm.write(`<div id="${item.getId()}-counter" class="qelMLIBCounter">`).writeEscaped(counter).write("</div>");
  },

  renderType(rm: RenderWriter, item: ListItemBase): void {
    // Undefined for the types Inactive and Active, whose rows therefore end without an icon.
    const control = item.getTypeControl();
    if (control) this.renderTypeContent(rm, item, control);
  },

  /** Writes the type's icon. The detail icon gets a pointer cursor even on a row that cannot be pressed. */
  renderTypeContent(rm: RenderWriter, item: ListItemBase, control: Control): void {
    const isDetail = item.hasDetailType();
    if (isDetail) rm.write('<div class="qelMLIBCursor">');
    rm.renderControl(control);
    if (isDetail) rm.write("</div>");
  },
};

/**
 * Collects the classes for the row's state, which reach the tag only when `render` calls
 * `writeClasses`. A selected row of the type Navigation gets qelMLIBTypeNavigation, qelMLIBCursor
 * and qelMLIBSelected besides the three fixed ones.
 */
function addFrameClasses(rm: RenderWriter, item: ListItemBase): void {
  rm.addClass("qelMLIB").addClass("qelMLIB-CTX").addClass("qelMLIBShowSeparator");
  rm.addClass(`qelMLIBType${item.getType()}`);
  rm.addClass(item.isClickable() && "qelMLIBCursor");
  rm.addClass(item.getSelected() && "qelMLIBSelected");
  rm.addClass(item._showsUnread() && "qelMLIBUnread");
}

export default ListItemBaseRenderer;
