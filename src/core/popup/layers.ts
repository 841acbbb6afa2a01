import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import ObjectPool from "../../base/ObjectPool";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { log } from "../../kit/log";
import { uid } from "../../kit/uid";
import { $, type ElementSet } from "../../platform/dom";
import ResizeHandler from "../ResizeHandler";

/** An element that has the shape of another and lies directly below or above it. Layers are kept in pools. */
@published
export class Layer extends declareClass(BaseObject, "qel.ui.core.Popup.Layer") {
  /** @internal */
  readonly _$Ref: ElementSet;

  constructor() {
    super();
    this._$Ref = $(this.getDomString()).appendTo(getCore().getStaticAreaRef());
  }

  init(reference: ElementSet, zIndex: number): void {
    this._$Ref.css({ visibility: "visible", zIndex });
    this.update(reference, zIndex);
    this._$Ref.insertAfter(reference).show();
  }

  update(reference: ElementSet, zIndex?: number): void {
    const rect = reference.rect();
    if (!rect) return;
    this._$Ref.css({ left: rect.left, top: rect.top });
    this._stretch("right", reference.css("right"), "width", rect.width);
    this._stretch("bottom", reference.css("bottom"), "height", rect.height);
    if (typeof zIndex === "number") this._$Ref.css({ zIndex });
  }

  /** Stretches the layer as far as the reference: to the same edge if that has one, else to the same size. */
  private _stretch(edge: string, distance: string, dimension: string, size: number): void {
    const hasEdge = distance !== "auto" && distance !== "inherit";
    this._$Ref.css({ [edge]: hasEdge ? distance : "auto", [dimension]: hasEdge ? "auto" : size });
  }

  reset(): void {
    this._$Ref.hide().css("visibility", "hidden").appendTo(getCore().getStaticAreaRef());
  }

  getDomString(): string {
    log.error("qel.ui.core.Popup.Layer: getDomString function must be overwritten!");
    return "";
  }
}

/** A frame below a popup. In Internet Explorer, embedded objects shine through anything else. */
@published
export class BlindLayer extends declareClass(Layer, "qel.ui.core.Popup.BlindLayer") {
  override getDomString(): string {
    const frame = '<iframe scrolling="no" tabindex="-1" src="about:blank"></iframe>';
    return `<div class="qelUiBliLy" id="qel-ui-blindlayer-${uid()}">${frame}</div>`;
  }
}

/** Takes the presses that are meant for another element. Popups need none: a double tap is guarded for the whole page. */
@published
export class ShieldLayer extends declareClass(Layer, "qel.ui.core.Popup.ShieldLayer") {
  override getDomString(): string {
    return `<div class="qelUiPopupShield" id="qel-ui-shieldlayer-${uid()}"></div>`;
  }
}

export const blindLayerPool = new ObjectPool(BlindLayer);
export const shieldLayerPool = new ObjectPool(ShieldLayer);

/** Borrows and returns the blind layer of one popup. Does nothing in browsers that need none. */
export class Blind {
  private _oLayer?: BlindLayer;
  private _sResizeListenerId: string | null = null;

  constructor(private readonly _fnOnResize: () => void) {}

  borrowOnInternetExplorer(root: ElementSet, zIndex: number): void {
    if (!Device.browser.internet_explorer || Device.os.windows_phone) return;
    this._oLayer = blindLayerPool.borrowObject(root, zIndex);
  }

  update(root: ElementSet, zIndex?: number): void {
    this._oLayer?.update(root, zIndex);
  }

  watch(root: ElementSet): void {
    this.unwatch();
    if (this._oLayer) this._sResizeListenerId = ResizeHandler.register(root.get(0), this._fnOnResize);
  }

  unwatch(): void {
    if (this._sResizeListenerId) ResizeHandler.deregister(this._sResizeListenerId);
    this._sResizeListenerId = null;
  }

  giveBack(): void {
    if (this._oLayer) blindLayerPool.returnObject(this._oLayer);
    this._oLayer = undefined;
  }
}
