import { declareClass, isA, published } from "../../base/classes";
import Control from "../../core/Control";
import Popup from "../../core/popup/Popup";
import { getCore } from "../../kit/core";
import { containsOrEquals, firstFocusable, focus, lastFocusable } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import library from "../library";
import { transitionTime } from "../shared/animation";
import type ShellLayout from "./ShellLayout";

const fadeTime = () => transitionTime("qelUiUfdShellOvrlyAnimDuration");

/** A modal layer over the whole window, with a search field where the shell has its own. */
@published
export default class ShellOverlay extends declareClass(Control, "qel.ui.unified.ShellOverlay", {
  library: "qel.ui.unified",
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", singularName: "content" },
    search: { type: "qel.ui.core.Control", multiple: false },
  },
  associations: {
    /** The shell that keeps its header in view while the overlay is open. */
    shell: { type: "qel.ui.unified.ShellLayout" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: { closed: {} },
}) {
  /** Set from `open` until the closing is complete. @internal */
  _bOpen?: boolean;
  private _oPopup?: Popup;
  /** Set if `open` was called while the overlay was fading out. */
  private _bReopens?: boolean;

  override exit(): void {
    this._bReopens = false;
    this._oPopup?.destroy();
    this._noteOpen(false);
  }

  /** Opens the overlay. One that is fading out opens again once it has closed. */
  open(): void {
    this._bReopens = this._oPopup?.getOpenState() === "CLOSING";
    if (this._bOpen) return;
    this._noteOpen(true);
    this._oPopup ??= new Popup(this, true, false).attachClosed(this._onClosed, this);
    this._oPopup.open(fadeTime(), "begin top", "begin top", window, "0 0", "none");
  }

  close(): void {
    this._bReopens = false;
    this._oPopup?.close(fadeTime());
  }

  override onAfterRendering(): void {
    this._matchSearchWidth();
  }

  onclick(event: ControlEvent): void {
    if (containsOrEquals(this.getDomRef("close"), event.target)) this.close();
  }

  onqelescape(event: ControlEvent): void {
    if (event.isMarked()) return;
    event.stopPropagation();
    this.close();
  }

  /** From its last element the Tab key leads to the first, and back, since the focus stays in the overlay. */
  onqeltabnext(event: ControlEvent): void {
    if (event.target !== lastFocusable(this.getDomRef())) return;
    event.preventDefault();
    focus(firstFocusable(this.getDomRef()));
  }

  onqeltabprevious(event: ControlEvent): void {
    if (event.target !== firstFocusable(this.getDomRef())) return;
    event.preventDefault();
    focus(lastFocusable(this.getDomRef()));
  }

  private _onClosed(): void {
    this._noteOpen(false);
    this.fireClosed();
    if (this._bReopens) this.open();
  }

  private _getShell(): ShellLayout | undefined {
    const shell = getCore().byId(this.getShell());
    return isA(shell, "qel.ui.unified.ShellLayout") ? shell : undefined;
  }

  private _noteOpen(open: boolean): void {
    if (open === Boolean(this._bOpen)) return;
    this._bOpen = open;
    library._iNumberOfOpenedShellOverlays += open ? 1 : -1;
    this.$().toggleClass("qelUiUfdShellOvrlyOpen", open);
    this._getShell()?._doShowHeader(true);
    this._matchSearchWidth();
  }

  private _matchSearchWidth(): void {
    const width = this._getShell()?._getSearchWidth() ?? -1;
    this.$("search").css("min-width", width > 0 ? `${width}px` : "");
  }
}
