/*
 * Keeps the bar's texts, labels and arrow states as properties and turns clicks on its four
 * buttons into events. Each setter stores its value without a new rendering and then patches the
 * button, which it finds by the id suffix "prev", "next", "B1" or "B2". The renderer writes the
 * same suffixes, so both sides have to change together.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";

/** The bar above a calendar's days: two arrows, and between them two buttons. All setters change it in place. */
@published
export default class Header extends declareClass(Control, "qel.ui.unified.calendar.Header", {
  library: "qel.ui.unified",
  properties: {
    textButton1: { type: "string", group: "Misc" },
    ariaLabelButton1: { type: "string", group: "Misc" },
    textButton2: { type: "string", group: "Misc" },
    ariaLabelButton2: { type: "string", group: "Misc" },
    enabledPrevious: { type: "boolean", group: "Misc", defaultValue: true },
    enabledNext: { type: "boolean", group: "Misc", defaultValue: true },
  },
  events: { pressPrevious: {}, pressNext: {}, pressButton1: {}, pressButton2: {} },
}) {
  override setTextButton1(text: Optional<string>): this {
    return this._setText("textButton1", "B1", text);
  }

  override setTextButton2(text: Optional<string>): this {
    return this._setText("textButton2", "B2", text);
  }

  override setAriaLabelButton1(label: Optional<string>): this {
    return this._setLabel("ariaLabelButton1", "B1", label);
  }

  override setAriaLabelButton2(label: Optional<string>): this {
    return this._setLabel("ariaLabelButton2", "B2", label);
  }

  override setEnabledPrevious(enabled: Optional<boolean>): this {
    return this._setEnabled("enabledPrevious", "prev", enabled);
  }

  override setEnabledNext(enabled: Optional<boolean>): this {
    return this._setEnabled("enabledNext", "next", enabled);
  }

  /**
   * Before the first rendering there is no button to patch, and the stored property alone carries
   * the text until the renderer reads it.
   */
  private _setText(property: string, button: string, text: Optional<string>): this {
    this.setProperty(property, text, true);
    // Uses the stored value rather than the argument, which may be undefined.
    this.$(button).text(this.getProperty<string>(property));
    return this;
  }

  private _setLabel(property: string, button: string, label: Optional<string>): this {
    this.setProperty(property, label, true);
    // An empty label becomes null, which removes the attribute, just as the renderer leaves it
    // out. An empty string would stay behind as an attribute.
    this.$(button).attr("aria-label", this.getProperty<string>(property) || null);
    return this;
  }

  /**
   * Sets the class and the attribute together, as the renderer does, so that an arrow looks the
   * same whether it was patched or rendered anew.
   */
  private _setEnabled(property: string, arrow: string, enabled: Optional<boolean>): this {
    this.setProperty(property, enabled, true);
    const isDisabled = !this.getProperty(property);
    this.$(arrow).toggleClass("qelUiCalDsbl", isDisabled);
    this.$(arrow).attr("disabled", isDisabled ? "disabled" : null);
    return this;
  }

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
  }

  /**
   * Finds the pressed button by its DOM node and fires at most one event. A click on a disabled
   * arrow matches none of the later buttons either, so it fires nothing.
   */
  onclick(event: ControlEvent): void {
    if (event.isMarked("delayedMouseEvent")) return;
    // The target may be the icon inside an arrow, so a node within the button counts as well.
    const isOn = (button: string) => containsOrEquals(this.getDomRef(button), event.target);
    if (isOn("prev") && this.getEnabledPrevious()) this.firePressPrevious();
    else if (isOn("next") && this.getEnabledNext()) this.firePressNext();
    else if (isOn("B1")) this.firePressButton1();
    else if (isOn("B2")) this.firePressButton2();
  }

  /** Keeps the page from scrolling. */
  onqelnext(event: ControlEvent): void {
    event.preventDefault();
  }
}
