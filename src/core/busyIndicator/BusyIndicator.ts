/*
 * Shows one shared waiting animation in a modal popup and announces its opening and closing as
 * events. A call of show only records a request and starts a delay; when that has passed,
 * _showNowIfRequested opens the popup if the request still stands. The popup and its element are
 * built at the first showing and reused afterwards. hide withdraws the request as well as closing
 * the popup, so it works before, during and after the delay.
 */
import type Event from "../../base/Event";
import EventProvider, { type EventHandler } from "../../base/EventProvider";
import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import { domById, focus } from "../../kit/dom";
import { log } from "../../kit/log";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import { delayedCall } from "../../kit/timers";
import { $, type ElementSet } from "../../platform/dom";
import Popup from "../popup/Popup";
import { SteppedBand } from "./steppedBand";

interface BusyParameters {
  /** The indicator's element. */
  $Busy: ElementSet;
}

type BusyHandler = EventHandler<Event<BusyParameters>>;

const NAME = "qel.ui.core.BusyIndicator";
const RETRY_MS = 100;

/** The page's one waiting animation, which blocks all input. It appears after a delay, so that short waits don't flicker. */
class PageBusyIndicator extends EventProvider {
  readonly M_EVENTS = { Open: "Open", Close: "Close" } as const;
  readonly sDOM_ID = "qelUiBusyIndicator";
  /**
   * Read at each call of show, so a changed value applies to later calls only.
   */
  iDEFAULT_DELAY_MS = 1000;

  oPopup: Popup | null = null;
  oDomRef: HTMLElement | null = null;
  /** Whether a call of `show` is still waiting for its delay to pass. */
  bOpenRequested = false;
  private _oSteppedBand?: SteppedBand;

  /** Shows the indicator after that many milliseconds, unless `hide` comes first. With 0 it shows at once. */
  show(delay?: number | null): void {
    log.debug(`${NAME}.show (delay: ${delay}) at ${Date.now()}`);
    assert(delay == null || Number.isInteger(delay), "iDelay must be empty or an integer");

    this.bOpenRequested = true;
    // Only exactly 0 skips the timer. 30 waits 30 ms, while undefined, null, 0.5 and -5 all fall
    // back to the default of 1000 ms.
    if (delay === 0) this._showNowIfRequested();
    else delayedCall(delay && delay >= 1 ? delay : this.iDEFAULT_DELAY_MS, this, "_showNowIfRequested");
  }

  /** Removes the indicator, or keeps it from appearing. Can be handed on as a plain callback. */
  readonly hide = (): void => {
    log.debug(`${NAME}.hide at ${Date.now()}`);
    this.bOpenRequested = false;
    if (this.oPopup) {
      document.body.removeAttribute("aria-busy");
      // Close is fired before the popup is closed, and not at all while no popup has been built.
      this.fireClose({ $Busy: this.oPopup._$() });
      this.oPopup.close(0);
    }
    this._oSteppedBand?.release();
  };

  attachOpen(handler: BusyHandler, listener?: object): this {
    return this.attachEvent(this.M_EVENTS.Open, handler, listener);
  }

  detachOpen(handler: BusyHandler, listener?: object): this {
    return this.detachEvent(this.M_EVENTS.Open, handler, listener);
  }

  fireOpen(parameters: BusyParameters): this {
    return this.fireEvent(this.M_EVENTS.Open, parameters);
  }

  attachClose(handler: BusyHandler, listener?: object): this {
    return this.attachEvent(this.M_EVENTS.Close, handler, listener);
  }

  detachClose(handler: BusyHandler, listener?: object): this {
    return this.detachEvent(this.M_EVENTS.Close, handler, listener);
  }

  fireClose(parameters: BusyParameters): this {
    return this.fireEvent(this.M_EVENTS.Close, parameters);
  }

  _showNowIfRequested(): void {
    log.debug(`${NAME}._showNowIfRequested (bOpenRequested: ${this.bOpenRequested}) at ${Date.now()}`);
    if (!this.bOpenRequested) return;
    // The request stays set while the page is not ready, so hide can still cancel it between two
    // attempts.
    if (!document.body || !getCore().isInitialized()) {
      delayedCall(RETRY_MS, this, "_showNowIfRequested");
      return;
    }

    // Clearing the request first makes the timers of other pending show calls end without opening
    // the popup a second time.
    this.bOpenRequested = false;
    const popup = this.oPopup ?? this._init();
    popup.open(0, Popup.Dock.CenterCenter, Popup.Dock.CenterCenter, document);
    this.fireOpen({ $Busy: popup._$() });
    // A listener may have hidden it again.
    if (!popup.isOpen()) return;
    focus(domById(this.sDOM_ID));
    document.body.setAttribute("aria-busy", "true");
  }

  _init(): Popup {
    const title = getCore().getLibraryResourceBundle("qel.ui.core").getText("BUSY_TEXT");
    const attributes = { id: this.sDOM_ID, class: "qelUiBusy", tabindex: 0, role: "progressbar", alt: "", title };
    this.oDomRef = $("<div>").attr(attributes).appendTo(getCore().getStaticAreaRef())[0];
    this.oPopup = new Popup(this.oDomRef).setModal(true, "qelUiBlyBusy").setShadow(false);

    // This runs before the first Open event is fired, so the handler attached here already moves
    // the band at the first showing. Each later Open event starts it again after hide has released
    // it.
    if (isExplorerBefore(10)) {
      this._oSteppedBand = new SteppedBand();
      this.attachOpen(this._IEAnimation, this);
    }
    return this.oPopup;
  }

  _IEAnimation(event?: Event<BusyParameters>): void {
    this._oSteppedBand?.step(event?.getParameter("$Busy"));
  }
}

export default new PageBusyIndicator();
