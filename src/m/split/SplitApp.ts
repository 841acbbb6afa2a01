import { declareClass, published, typed } from "../../base/classes";
import { type HomeIcons, initMobile } from "../../kit/mobile";
import { fillWindow, preparePage } from "../shared/appRoot";
import SplitContainer from "./SplitContainer";

/** A split container as the root of an application: it fills the window and paints the background behind both areas. */
@published
export default class SplitApp extends declareClass(SplitContainer, "qel.m.SplitApp", {
  library: "qel.m",
  properties: {
    /** The icon for the home screen: one URL, or one per size. Only the first that a page sets takes effect. */
    homeIcon: { type: typed<string | HomeIcons | null>("any"), defaultValue: null },
  },
  events: {
    /** The app has adapted itself to a new orientation. In HideMode this is fired only on a phone. */
    orientationChange: { parameters: { landscape: { type: "boolean" } } },
  },
}) {
  override init(): void {
    super.init();
    this.addStyleClass("qelMSplitApp");
    preparePage(this);
  }

  override onBeforeRendering(): void {
    super.onBeforeRendering();
    initMobile({ homeIcon: this.getHomeIcon() });
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    fillWindow(this);
  }

  override _onOrientationChange(): void {
    this.fireOrientationChange({ landscape: this._oldIsLandscape });
  }
}
