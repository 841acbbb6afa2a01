/*
 * Marks one element of the application with a translucent green box, shown in a popup. It works on
 * the application's side only, and its constructor throws on the tool's side. A highlight event
 * and a mouse press with Shift, Alt and Ctrl held both end in _highlight, which lays the one
 * shared popup over the element and closes it after a second. init has to run first, since it
 * creates the popup's content and attaches the handlers that exit removes again.
 */
import { declareClass, published } from "../../../base/classes";
import type Event from "../../../base/Event";
import { getCore } from "../../../kit/core";
import { byId } from "../../../kit/dom";
import { delayedCall } from "../../../kit/timers";
import { uid } from "../../../kit/uid";
import { $ } from "../../../platform/dom";
import { NO_TAP, setMark } from "../../../platform/marks";
import Popup from "../../popup/Popup";
import { tag } from "../markup";
import Plugin from "../Plugin";
import Support from "../Support";

const ID = "qelUiSupportSelector";
const HIGHLIGHT_MS = 1000;
const HIGHLIGHT_STYLE =
  "display: none; box-sizing: border-box; border: 2px solid rgb(0, 128, 0); background-color: rgba(0, 128, 0, 0.55)";

/**
 * Returns the id of the innermost element under the mouse. A disabled control lets the press through to what is around
 * it, so it is found by its place.
 */
function idAt({ target, clientX, clientY }: JQuery.MouseDownEvent): string | undefined {
  const hit = $(target as HTMLElement).closest("[data-qel-ui]");
  // The right and bottom edges are excluded, so of two controls that meet at x = 100 only the
  // right one matches a press at 100.
  const isUnderMouse = (node: Element) => {
    const { left, right, top, bottom } = node.getBoundingClientRect();
    return left <= clientX && clientX < right && top <= clientY && clientY < bottom;
  };
  // An element with pointer-events "none" is never the target of a mouse event, so it is searched
  // for below the hit. Descendants follow their ancestors in document order, which makes the last
  // match the innermost of a nested chain.
  const passive = hit
    .find("[data-qel-ui]")
    .toArray()
    .findLast((node) => isUnderMouse(node) && getComputedStyle(node).pointerEvents === "none");
  return (passive ?? hit[0])?.id;
}

/** Highlights an element for a moment: at the diagnostics window's request, or when it is pressed with Shift+Alt+Ctrl. */
@published
export default class Selector extends declareClass(Plugin, "qel.ui.core.support.plugins.Selector") {
  private readonly _oPopup: Popup;
  private _sPopupId?: string;
  private _fSelectHandler?: (event: JQuery.MouseDownEvent) => void;
  private _fCloseHandler?: () => void;

  constructor(stub: Support) {
    super(ID, "", stub);
    if (this.isToolPlugin()) throw new Error();
    this._listenFor("Highlight");
    this._oPopup = new Popup();
  }

  override init(stub: Support): void {
    super.init(stub);
    // The box is created once and is used again when the plugin is started after an exit.
    if (!this._sPopupId) this._createHighlight();

    // Both handlers are kept in fields because exit must pass the same functions to off.
    this._fCloseHandler = () => this._oPopup.close(0);
    this._fSelectHandler = (event) => this._pick(event);
    byId(this._sPopupId).on("click", this._fCloseHandler);
    $(document).on("mousedown", this._fSelectHandler);
  }

  override exit(stub: Support): void {
    this._oPopup.close(0);
    if (this._fCloseHandler) byId(this._sPopupId).off("click", this._fCloseHandler);
    if (this._fSelectHandler) $(document).off("mousedown", this._fSelectHandler);
    this._fCloseHandler = this._fSelectHandler = undefined;
    super.exit(stub);
  }

  onqelUiSupportSelectorHighlight(event: Event<{ id?: string; sendInfo?: boolean }>): void {
    this._highlight(event.getParameter("id"), event.getParameter("sendInfo"));
  }

  private _createHighlight(): void {
    this._sPopupId = `${ID}-${uid()}`;
    const node = tag("div", { id: this._sPopupId, style: HIGHLIGHT_STYLE });
    getCore().getStaticAreaRef().append(node);
    this._oPopup.setContent(node);
  }

  private _pick(event: JQuery.MouseDownEvent): void {
    if (!event.shiftKey || !event.altKey || !event.ctrlKey) return;
    // A press that highlights nothing goes on to the application unchanged.
    if (!this._highlight(idAt(event), true)) return;
    event.stopPropagation();
    event.preventDefault();
    if (event.originalEvent) setMark(event.originalEvent, NO_TAP);
  }

  /** Highlights an element. Returns false if there is nothing to highlight. */
  private _highlight(id: string | undefined, sendInfo?: boolean): boolean {
    const root = getCore().byId(id)?.$();
    if (!root?.is(":visible")) return false;

    // A popup that is still open would stay where it is.
    this._oPopup.close(0);
    // The box has border-box sizing, so its 2px border lies within these sizes: a control of 100
    // by 30 gets a box of exactly 100 by 30.
    byId(this._sPopupId).css({ width: root.outerWidth()!, height: root.outerHeight()! });
    this._oPopup.open(0, Popup.Dock.BeginTop, Popup.Dock.BeginTop, root[0], "0 0", "none");
    // The id is reported for a press in the application. The control tree's own requests pass
    // sendInfo as false, as an answer would make it fetch everything again.
    if (sendInfo) Support.getStub().sendEvent(`${ID}Select`, { id });
    delayedCall(HIGHLIGHT_MS, this, () => this._oPopup.close(0));
    return true;
  }
}
