import { declareClass, type Optional, published, typed } from "../../base/classes";
import Control from "../../core/Control";
import type { ControlEvent } from "../../kit/events";
import { type HomeIcons, initMobile } from "../../kit/mobile";

/** A frame around an application on large screens. Its texts change in place, so the application is not rendered again. */
@published
export default class Shell extends declareClass(Control, "qel.m.Shell", {
  library: "qel.m",
  properties: {
    title: { type: "string" },
    /** The URL of the logo in the header; by default the theme's logo. */
    logo: { type: "qel.ui.core.URI", group: "Appearance" },
    showLogout: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The text before the logout link, typically the user's name. */
    headerRightText: { type: "string" },
    /** Whether the application is kept to a centred column in wide desktop windows. */
    appWidthLimited: { type: "boolean", group: "Appearance", defaultValue: true },
    /** The background colour, in place of the theme's background. */
    backgroundColor: { type: "qel.ui.core.CSSColor", group: "Appearance" },
    /** The URL of an image that is drawn over the background colour. */
    backgroundImage: { type: "qel.ui.core.URI", group: "Appearance" },
    /** Whether the image is tiled, rather than stretched to cover the shell. */
    backgroundRepeat: { type: "boolean", group: "Appearance", defaultValue: false },
    /** The opacity of the image, from 0 to 1. */
    backgroundOpacity: { type: "float", group: "Appearance", defaultValue: 1 },
    /** The icon for the home screen, in its sizes. Only the first that a page sets takes effect. */
    homeIcon: { type: typed<HomeIcons>("object") },
  },
  defaultAggregation: "app",
  aggregations: {
    app: { type: "qel.ui.core.Control", multiple: false },
  },
  events: {
    /** The user has asked to log out. */
    logout: {},
  },
}) {
  override onBeforeRendering(): void {
    const homeIcon = this.getHomeIcon();
    if (homeIcon) initMobile({ homeIcon });
  }

  ontap(event: ControlEvent): void {
    if (event.target !== this.getDomRef("logout")) return;
    event.setMarked();
    event.preventDefault();
    this.fireLogout();
  }

  onqelselect(event: ControlEvent): void {
    this.ontap(event);
  }

  override setTitle(title: Optional<string>): this {
    this.setProperty("title", title, true);
    this.$("hdrTxt").text(this.getTitle());
    return this;
  }

  override setHeaderRightText(text: Optional<string>): this {
    this.setProperty("headerRightText", text, true);
    const shown = this.getHeaderRightText();
    this.$("hdrRightTxt")
      .text(shown)
      .css("display", shown ? "" : "none");
    return this;
  }

  /** Sets the background image's opacity in place. A value above 1 counts as 1. */
  override setBackgroundOpacity(opacity: Optional<number>): this {
    this.setProperty("backgroundOpacity", opacity, true);
    this.$("BG").css("opacity", Math.min(this.getBackgroundOpacity(), 1));
    return this;
  }
}
