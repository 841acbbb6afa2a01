import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import type Control from "../../core/Control";
import type { RenderFacade } from "../../core/rendering/RenderManager";
import { getCore } from "../../kit/core";
import { domById } from "../../kit/dom";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";

/** The name of one of the owner's aggregations, or a function that writes the markup. */
type Content = string | ((rm: RenderFacade) => void);

/** Renders one area of a control anew and leaves the rest of its DOM alone. */
@published
export class ContentRenderer extends declareClass(BaseObject, "qel.ui.unified._ContentRenderer") {
  private _id?: string;
  private _cntnt?: Content;
  private _ctrl?: Control;
  private _rm?: RenderFacade;
  private _cb?: (rendered: boolean) => void;
  private _rerenderTimer?: TimerId;

  /** `afterRendering` is called after each rendering, with whether the container was in the page. */
  constructor(owner: Control, containerId: string, content: Content, afterRendering?: (rendered: boolean) => void) {
    super();
    this._id = containerId;
    this._cntnt = content;
    this._ctrl = owner;
    this._rm = getCore().createRenderManager();
    this._cb = afterRendering ?? (() => {});
  }

  /** Schedules a rendering of the area. Several calls in a row lead to a single one. */
  render(): void {
    const rm = this._rm;
    if (!rm) return;
    clearDelayedCall(this._rerenderTimer);
    this._rerenderTimer = delayedCall(0, this, () => this._renderNow(rm));
  }

  override destroy(): void {
    this._rm?.destroy();
    clearDelayedCall(this._rerenderTimer);
    this._rm = this._id = this._cntnt = this._cb = this._ctrl = this._rerenderTimer = undefined;
    super.destroy();
  }

  private _renderNow(rm: RenderFacade): void {
    this._rerenderTimer = undefined;
    const container = domById(this._id);
    if (container) {
      this._writeContent(rm);
      rm.flush(container);
    }
    this._cb?.(container !== null);
  }

  private _writeContent(rm: RenderFacade): void {
    const content = this._cntnt;
    if (typeof content !== "string") return content?.(rm);
    const children = this._ctrl?.getAggregation<Control | Control[]>(content) ?? [];
    for (const child of [children].flat()) rm.renderControl(child);
  }
}
