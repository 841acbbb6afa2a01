// What a popover does about content that is a single page or container, also one inside a view.

import { type EventOf, isA } from "../../base/classes";
import type Control from "../../core/Control";
import Popup from "../../core/popup/Popup";
import type NavContainer from "../navigation/NavContainer";
import type Page from "../page/Page";
import { singleContent } from "../shared/popups";
import type Popover from "./Popover";

const WITH_HEADER_CLASS = "qelMPopoverWithHeaderCont";

export interface SingleContentMethods {
  _getSingleNavContent(): NavContainer | null;
  _getSinglePageContent(): Page | null;
  _hasSingleNavContent(): boolean;
  _hasSinglePageContent(): boolean;
  _hasSingleScrollableContent(): boolean;
}

export const singleContentQueries: SingleContentMethods & ThisType<Popover> = {
  _getSingleNavContent() {
    const only = singleContent(this.getContent());
    return isA(only, "qel.m.NavContainer") ? only : null;
  },

  _getSinglePageContent() {
    const only = singleContent(this.getContent());
    return isA(only, "qel.m.Page") ? only : null;
  },

  _hasSingleNavContent() {
    return this._getSingleNavContent() !== null;
  },

  _hasSinglePageContent() {
    return this._getSinglePageContent() !== null;
  },

  // Holds for any type named in the popover's `_scrollContentList`, so it can be true where the
  // page and container checks above are both false.
  _hasSingleScrollableContent() {
    const only = singleContent(this.getContent());
    return this._scrollContentList.some((name) => isA(only, name));
  },
};

/** Follows a popover's only content, where that is a page or a navigation container. */
export class PageWatch {
  private _oContent: Control | null = null;

  constructor(private readonly _oPopover: Popover) {}

  /**
   * Compares by identity. `null` matches before the first `watch` and after a `release`.
   */
  isWatching(content: Control | null): boolean {
    return content === this._oContent;
  }

  /**
   * Letting go of the former content first keeps an old container from toggling the class later,
   * and keeps a repeated call with the same container from attaching the handlers twice.
   */
  watch(content: Control | null): void {
    this.release();
    this._oContent = content;
    const container = isA(content, "qel.m.NavContainer") ? content : null;
    container?.attachNavigate(this._markHeader, this).attachAfterNavigate(this._holdFocus, this);
    // A container is judged by its current page. Without one, the container itself is tested,
    // which is not a page, so the class goes.
    this._oPopover.toggleStyleClass(WITH_HEADER_CLASS, isA(container?.getCurrentPage() ?? content, "qel.m.Page"));
  }

  /**
   * Detaching needs the same handler and listener pair that `watch` attached. With nothing
   * watched, or with a plain page, only the field is cleared, so a second call does no harm.
   */
  release(): void {
    if (isA(this._oContent, "qel.m.NavContainer")) {
      this._oContent.detachNavigate(this._markHeader, this).detachAfterNavigate(this._holdFocus, this);
    }
    this._oContent = null;
  }

  /**
   * A target that is not a page leaves the class as it was.
   */
  private _markHeader(event: EventOf<"qel.m.NavContainer", "navigate">): void {
    const page = event.getParameter("to");
    if (isA(page, "qel.m.Page")) this._oPopover.toggleStyleClass(WITH_HEADER_CLASS, page.getShowHeader());
  }

  /** Focuses the popover after a navigation has hidden the focused page, since it would close without the focus. */
  private _holdFocus(): void {
    // A modal popover is left alone, and so is every popover where `Popup.touchEnabled` is set.
    if (!this._oPopover.getModal() && !Popup.touchEnabled) this._oPopover.focus();
  }
}
