import { type EventOf, isA } from "../../base/classes";
import type Control from "../../core/Control";
import Popup from "../../core/popup/Popup";
import type Popover from "./Popover";

const WITH_HEADER_CLASS = "qelMPopoverWithHeaderCont";

/** Follows a popover's only content, where that is a page or a navigation container. */
export class PageWatch {
  private _oContent: Control | null = null;

  constructor(private readonly _oPopover: Popover) {}

  isWatching(content: Control | null): boolean {
    return content === this._oContent;
  }

  watch(content: Control | null): void {
    this.release();
    this._oContent = content;
    const container = isA(content, "qel.m.NavContainer") ? content : null;
    container?.attachNavigate(this._markHeader, this).attachAfterNavigate(this._holdFocus, this);
    this._oPopover.toggleStyleClass(WITH_HEADER_CLASS, isA(container?.getCurrentPage() ?? content, "qel.m.Page"));
  }

  release(): void {
    if (isA(this._oContent, "qel.m.NavContainer")) {
      this._oContent.detachNavigate(this._markHeader, this).detachAfterNavigate(this._holdFocus, this);
    }
    this._oContent = null;
  }

  private _markHeader(event: EventOf<"qel.m.NavContainer", "navigate">): void {
    const page = event.getParameter("to");
    if (isA(page, "qel.m.Page")) this._oPopover.toggleStyleClass(WITH_HEADER_CLASS, page.getShowHeader());
  }

  /** The page that had the focus is hidden now, and a popover that loses the focus closes. */
  private _holdFocus(): void {
    if (!this._oPopover.getModal() && !Popup.touchEnabled) this._oPopover.focus();
  }
}
