import type Control from "../../core/Control";
import type { ControlEvent } from "../../kit/events";
import { createEvent } from "../../platform/dom";

/** What a page is told about the way it was reached. */
export interface Arrival {
  /** The data of the forward navigation that led to the page. */
  data: object;
  /** The data of the back navigation that returns to the page. */
  backData: object;
}

export type PageShowEvent = ControlEvent & Arrival;

/**
 * The handlers that a page, or its delegate, may have to hear of navigations. The events' `srcControl` is the
 * container.
 */
export interface NavContainerChild {
  /** Called once, before the page's first `onBeforeShow`. */
  onBeforeFirstShow?(event: PageShowEvent): void;
  onBeforeShow?(event: PageShowEvent): void;
  /** Called when the transition to the page has ended. */
  onAfterShow?(event: PageShowEvent): void;
  onBeforeHide?(event: ControlEvent): void;
  onAfterHide?(event: ControlEvent): void;
}

type EventTypeOf<Handler> = Handler extends `on${infer Type}` ? Type : never;

/** Tells the pages of one container when they come and go, through their own and their delegates' handlers. */
export class PageEvents {
  private readonly _oShownBefore = new WeakSet<Control>();

  constructor(private readonly _oContainer: Control) {}

  beforeShow(page: Control, arrival: Arrival): void {
    if (!this._oShownBefore.has(page)) {
      this._oShownBefore.add(page);
      this._send(page, "BeforeFirstShow", arrival);
    }
    this._send(page, "BeforeShow", arrival);
  }

  afterShow(page: Control, arrival: Arrival): void {
    this._send(page, "AfterShow", arrival);
  }

  beforeHide(page: Control): void {
    this._send(page, "BeforeHide");
  }

  afterHide(page: Control): void {
    this._send(page, "AfterHide");
  }

  private _send(page: Control, type: EventTypeOf<keyof NavContainerChild>, arrival?: Arrival): void {
    if (!page.bIsDestroyed) page._handleEvent(createEvent(type, { srcControl: this._oContainer, ...arrival }));
  }
}
