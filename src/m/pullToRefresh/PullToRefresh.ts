import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import type ScrollEnablement from "../../core/delegate/ScrollEnablement";
import type { PullDown } from "../../core/delegate/ScrollEnablement";
import { expectScrollLoss } from "../../core/rendering/keptScroll";
import { whenShown } from "../../core/rendering/whenShown";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import type { ResourceBundle } from "../../kit/resources";
import BusyIndicator from "../busyIndicator/BusyIndicator";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { getScrollDelegate, getTransformScroller } from "../shared/scrolling";

const State = {
  Idle: 0,
  /** Pulled far enough for a release to refresh. */
  Pulled: 1,
  Loading: 2,
} as const;
type State = (typeof State)[keyof typeof State];

/** The area counts as wholly in view when at most this many pixels of it are not. */
const PULL_TOLERANCE = 1;

/**
 * Lets the user ask for fresh data. It belongs at the top of a scrolling container's content: hidden there until it is
 * pulled down on a touch device, a row to click elsewhere. After `refresh` it shows as loading until `hide` is called.
 */
@published
export default class PullToRefresh
  extends declareClass(Control, "qel.m.PullToRefresh", {
    library: "qel.m",
    properties: {
      /** A second text, such as the time of the last refresh. */
      description: { type: "string" },
      /** Whether `customIcon`, or without one the theme's logo, is shown. */
      showIcon: { type: "boolean", group: "Appearance", defaultValue: false },
      customIcon: { type: "qel.ui.core.URI", group: "Appearance" },
      /** Whether `customIcon` is asked for in the screen's pixel density. */
      iconDensityAware: { type: "boolean", group: "Appearance", defaultValue: true },
    },
    events: {
      /** The user has asked for a refresh. Call `hide` when it is done. */
      refresh: {},
    },
  })
  implements PullDown
{
  declare _bTouchMode: boolean;
  declare _iState: State;
  declare _oBusyIndicator: BusyIndicator;
  private _oCustomImage?: ImageControl;
  /** The scroll delegate with which the area is registered. */
  private _oScroller?: ScrollEnablement | null;

  override init(): void {
    this._bTouchMode = Device.support.touch;
    this._iState = State.Idle;
    this._oBusyIndicator = new BusyIndicator(`${this.getId()}-busy`, { size: "1.25rem" });
    this._oBusyIndicator.addAriaLabelledBy(`${this.getId()}-T`).setParent(this, null, true);
  }

  override exit(): void {
    this._registerWith(undefined);
    this._oBusyIndicator.destroy();
    this._oCustomImage?.destroy();
  }

  get oRb(): ResourceBundle {
    return getCore().getLibraryResourceBundle("qel.m");
  }

  override onAfterRendering(): void {
    // The browser would scroll along with the texts, which move as the state is shown.
    expectScrollLoss();
    this._showState();
    this._registerWith(getScrollDelegate(this));
    this._takePlace();
  }

  /** Ends the loading; on a touch device the area goes out of sight. */
  hide(): this {
    this._setState(State.Idle);
    this._takePlace();
    return this;
  }

  getCustomIconImage(): ImageControl | undefined {
    const properties = { src: this.getCustomIcon(), densityAware: this.getIconDensityAware() };
    if (!properties.src) return undefined;
    const id = `${this.getId()}-icon`;
    this._oCustomImage = ImageHelper.getImageControl(id, this._oCustomImage, this, properties, ["qelMPullDownCIImg"]);
    return this._oCustomImage;
  }

  /** Returns the main text for the current state. */
  _getText(): string {
    if (this._iState === State.Loading) return this.oRb.getText("PULL2REFRESH_LOADING");
    if (this._iState === State.Pulled) return this.oRb.getText("PULL2REFRESH_RELEASE");
    return this.oRb.getText(this._bTouchMode ? "PULL2REFRESH_PULLDOWN" : "PULL2REFRESH_REFRESH");
  }

  /** Follows a pull. `top` is the distance of the area's top edge from the top of the visible content. */
  doPull(top: number): void {
    if (!this._bTouchMode || this._iState === State.Loading) return;
    this._setState(top >= -PULL_TOLERANCE ? State.Pulled : State.Idle);
  }

  doScrollMove(): void {
    const engine = getTransformScroller(this);
    if (engine) this.doPull(engine.y);
  }

  doScrollEnd(): void {
    if (this._iState === State.Pulled) this._startRefresh();
  }

  /** Tells the transform engine whether its resting place lies above the area or below it. */
  doRefresh(): void {
    const engine = getTransformScroller(this);
    if (!engine || engine !== this._oScroller?._scroller) return;
    const hides = this._bTouchMode && this._iState === State.Idle;
    engine.setTopOffset((hides && this.getDomRef()?.offsetHeight) || 0);
  }

  onclick(event: ControlEvent): void {
    event.setMarked();
    this._startRefresh();
  }

  onqelselect(event: ControlEvent): void {
    event.setMarked();
    event.preventDefault();
    this._startRefresh();
  }

  private _startRefresh(): void {
    if (this._iState === State.Loading) return;
    this._setState(State.Loading);
    this._takePlace();
    this.fireRefresh();
  }

  /** Lets the scroll delegate move the area into view or out of it, for which it needs the area's height. */
  private _takePlace(): void {
    whenShown(this.getDomRef(), () => this._oScroller?.refresh());
  }

  private _setState(state: State): void {
    if (state === this._iState) return;
    this._iState = state;
    this._showState();
    this.doRefresh();
  }

  private _showState(): void {
    const isLoading = this._iState === State.Loading;
    this.$()
      .toggleClass("qelMFlip", this._iState === State.Pulled)
      .toggleClass("qelMLoading", isLoading);
    this.$("T").text(this._getText());
    this.$("I").text(this.getDescription() || (isLoading ? this.oRb.getText("PULL2REFRESH_LOADING_LONG") : ""));
    // An indicator that draws by script has stopped while the style sheet hid it.
    if (isLoading) this._oBusyIndicator.setVisible(true);
  }

  private _registerWith(scroller: Optional<ScrollEnablement>): void {
    if (this._oScroller?._oPullDown === this) this._oScroller.setPullDown(null);
    this._oScroller = scroller?.setPullDown(this);
  }
}
