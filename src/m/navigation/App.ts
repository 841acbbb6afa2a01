import { declareClass, type Optional, published, typed } from "../../base/classes";
import { type HomeIcons, initMobile } from "../../kit/mobile";
import { $ } from "../../platform/dom";
import { fillWindow, preparePage } from "../shared/appRoot";
import { changeBackgroundOpacity } from "../shared/backgroundOpacity";
import NavContainer from "./NavContainer";

/** The root of a mobile application: a navigation container that fills the window and prepares the page for phones. */
@published
export default class App extends declareClass(NavContainer, "qel.m.App", {
  library: "qel.m",
  properties: {
    /** The icon for the home screen: one URL, or one per size. Only the first that a page sets takes effect. */
    homeIcon: { type: typed<string | HomeIcons | null>("any"), defaultValue: null },
    /** The background colour, in place of the theme's background. */
    backgroundColor: { type: "string", group: "Appearance", defaultValue: null },
    /** The URL of an image that is drawn over the background colour. */
    backgroundImage: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: null },
    /** Whether the image is tiled, rather than stretched to cover the app. */
    backgroundRepeat: { type: "boolean", group: "Appearance", defaultValue: false },
    /** The opacity of the image, from 0 to 1. */
    backgroundOpacity: { type: "float", group: "Appearance", defaultValue: 1 },
  },
  events: {
    /** @deprecated Use the orientation events of `qel.ui.Device`. */
    orientationChange: { deprecated: true, parameters: { landscape: { type: "boolean" } } },
  },
}) {
  /** The orientation last reported. */
  declare private _oldIsLandscape?: boolean;
  declare private _fnOnResize: () => void;

  override init(): void {
    super.init();
    this.addStyleClass("qelMApp");
    preparePage(this);

    this._fnOnResize = () => this._handleOrientationChange();
    $(window).on("resize", this._fnOnResize);
  }

  override onBeforeRendering(): void {
    super.onBeforeRendering();
    initMobile({ homeIcon: this.getHomeIcon() });
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    fillWindow(this);
  }

  override exit(): void {
    $(window).off("resize", this._fnOnResize);
    super.exit();
  }

  /** Sets the background image's opacity without rendering. A value outside 0 to 1 is ignored with a warning. */
  override setBackgroundOpacity(opacity: Optional<number>): this {
    changeBackgroundOpacity(this, "App", opacity);
    return this;
  }

  _handleOrientationChange(): void {
    const landscape = window.innerWidth > window.innerHeight;
    if (landscape === this._oldIsLandscape) return;
    this._oldIsLandscape = landscape;
    this.fireOrientationChange({ landscape });
  }
}
