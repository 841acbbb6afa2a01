import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { isSafeUrl } from "../../kit/urlSafety";
import { libraryText } from "../shared/texts";
import { descriptionMarkup, EMPHASIZED, type Look, SUBTLE } from "./looks";

/** Keeps the anchor a link for the browser, with its focus and its Enter key, without leading anywhere. */
const NO_DESTINATION = "javascript:;";

const IS_PRESSED_BY_TAP = Device.support.touch;

/** A text that leads to a URI, triggers an action, or both. Its setters change a rendered link in place. */
@published
export default class Link extends declareClass(Control, "qel.m.Link", {
  library: "qel.m",
  interfaces: ["qel.ui.core.IShrinkable"],
  properties: {
    text: { type: "string", group: "Data", defaultValue: "" },
    /** A link is also disabled while a control around it is. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The window or frame in which `href` opens, such as "_blank". */
    target: { type: "string", group: "Behavior" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** Where the link leads. A URI that could run script counts as none. */
    href: { type: "qel.ui.core.URI", group: "Data" },
    /** Whether the text wraps. If not, it is one line that ends in an ellipsis. */
    wrapping: { type: "boolean", group: "Appearance", defaultValue: false },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Initial" },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    /** Looks almost like plain text. */
    subtle: { type: "boolean", group: "Appearance", defaultValue: false },
    emphasized: { type: "boolean", group: "Appearance", defaultValue: false },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has pressed the link. Preventing the default keeps the browser from following `href`. */
    press: { allowPreventDefault: true },
  },
}) {
  override setText(text: Optional<string>): this {
    this.setProperty("text", text, true);
    const node = this.getDomRef();
    node?.replaceChildren(this.getText(), ...node.children);
    return this;
  }

  override setHref(uri: Optional<string>): this {
    this.setProperty("href", uri, true);
    this.$().attr("href", uri == null ? null : this._getRenderedHref());
    this.$().filter("[aria-haspopup]").attr("aria-haspopup", String(!this._hasDestination()));
    return this;
  }

  override setTarget(target: Optional<string>): this {
    this.setProperty("target", target, true);
    this.$().attr("target", this.getTarget() || null);
    return this;
  }

  override setEnabled(enabled: Optional<boolean>): this {
    if (enabled === this.getProperty("enabled")) return this;
    this.setProperty("enabled", enabled, true);
    const disabled = !this.getEnabled();
    this.$()
      .toggleClass("qelMLnkDsbl", disabled)
      .attr({
        href: this._getRenderedHref(),
        tabindex: disabled ? -1 : 0,
        disabled: disabled ? "true" : null,
        "aria-disabled": disabled ? "true" : null,
      });
    return this;
  }

  override setWidth(width: Optional<string>): this {
    this.setProperty("width", width, true);
    this.$().toggleClass("qelMLnkMaxWidth", !this.getWidth()).css("width", this.getWidth());
    return this;
  }

  override setWrapping(wrapping: Optional<boolean>): this {
    this.setProperty("wrapping", wrapping, true);
    this.$().toggleClass("qelMLnkWrapping", this.getWrapping());
    return this;
  }

  override setSubtle(subtle: Optional<boolean>): this {
    this.setProperty("subtle", subtle, true);
    return this._showLook(SUBTLE, this.getSubtle());
  }

  override setEmphasized(emphasized: Optional<boolean>): this {
    this.setProperty("emphasized", emphasized, true);
    return this._showLook(EMPHASIZED, this.getEmphasized());
  }

  ontouchstart(event: ControlEvent): void {
    if (this.getEnabled()) event.setMarked();
  }

  /** Presses the link where the browser's own click on Enter does not: on touch devices, and without an `href`. */
  onqelenter(event: ControlEvent): void {
    if (IS_PRESSED_BY_TAP || !event.target.hasAttribute("href")) this._handlePress(event);
  }

  /**
   * Presses the link and follows it, which browsers do not do on Space. The click does not bubble, so it is no second
   * press.
   */
  onqelspace(event: ControlEvent): void {
    this._handlePress(event);
    const follows = this._hasDestination() && !event.isDefaultPrevented();
    event.preventDefault();
    if (!follows) return;
    event.setMarked();
    this.getDomRef()?.dispatchEvent(new MouseEvent("click", { bubbles: false, cancelable: true }));
  }

  _handlePress(event: ControlEvent): void {
    if (!this.getEnabled()) return event.preventDefault();
    event.setMarked();
    const proceeds = this.firePress();
    const wouldOpenEmptyWindow = this.getTarget() !== "" && !this._hasDestination();
    if (!proceeds || wouldOpenEmptyWindow) event.preventDefault();
  }

  /** @internal */
  _hasDestination(): boolean {
    return this.getHref() !== "" && isSafeUrl(this.getHref());
  }

  /** @internal */
  _getRenderedHref(): string {
    return this.getEnabled() && this._hasDestination() ? this.getHref() : NO_DESTINATION;
  }

  _getLinkDescription(key: string): string {
    return libraryText(key);
  }

  private _showLook(look: Look, shown: boolean): this {
    const link = this.$().toggleClass(look.styleClass, shown);
    if (!shown) this.$(look.suffix).remove();
    else if (!this.getDomRef(look.suffix)) link.append(descriptionMarkup(this, look));
    return this;
  }
}

Object.assign(Link.prototype, { [IS_PRESSED_BY_TAP ? "ontap" : "onclick"]: Link.prototype._handlePress });
EnabledPropagator.call(Link.prototype);
