import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import type { TextAlign, TextDirection } from "../../core/enums";
import IconPool from "../../core/icon/IconPool";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import Label from "../text/Label";

type LabelProperty = "text" | "width" | "textDirection" | "textAlign";

/** A box with a check mark and a text beside it. A tap, Space or Enter toggles it. */
@published
export default class CheckBox extends declareClass(Control, "qel.m.CheckBox", {
  library: "qel.m",
  properties: {
    selected: { type: "boolean", group: "Data", defaultValue: false },
    /** A disabled check box is dimmed and has no tab stop. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The name under which a form submits the check box. */
    name: { type: "string", group: "Misc", defaultValue: null },
    text: { type: "string", group: "Appearance", defaultValue: null },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
    /** The width of the text. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** Whether the box looks pressed while it is touched. */
    activeHandling: { type: "boolean", group: "Misc", defaultValue: true },
    /** A read-only check box takes the focus but cannot be toggled. */
    editable: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user toggled the check box. */
    select: { parameters: { selected: { type: "boolean" } } },
  },
}) {
  /** The label that shows the text. It is made when the first of its properties is set. */
  _oLabel?: Label;
  private _iTabIndex?: number;

  override init(): void {
    this.addActiveState(this);
    // The style sheet draws the check mark with the icon font.
    IconPool.insertFontFaceStyle();
  }

  override onAfterRendering(): void {
    const root = this.$();
    if (!this.getText() && !root.attr("aria-labelledby")) root.attr("aria-label", " ");
  }

  override exit(): void {
    this._iTabIndex = undefined;
    this._oLabel?.destroy();
    this._oLabel = undefined;
  }

  /** Ticks or clears the box in place, and fires no event. */
  override setSelected(value: unknown): this {
    const selected = Boolean(value);
    if (selected === this.getSelected()) return this;
    this.$("CbBg").toggleClass("qelMCbMarkChecked", selected);
    this.$().attr("aria-checked", String(selected));
    this.$("CB").attr("checked", selected ? "checked" : null);
    return this.setProperty("selected", selected, true);
  }

  override setText(text: Optional<string>): this {
    return this._setLabelProperty("text", text, true);
  }

  override setWidth(width: Optional<string>): this {
    return this._setLabelProperty("width", width, true);
  }

  override setTextDirection(direction: Optional<TextDirection>): this {
    return this._setLabelProperty("textDirection", direction);
  }

  override setTextAlign(align: Optional<TextAlign>): this {
    return this._setLabelProperty("textAlign", align);
  }

  /** Sets a property here and on the label. With `labelOnly`, the box itself is rendered again only if it had no label. */
  _setLabelProperty(name: LabelProperty, value: unknown, labelOnly = false): this {
    this.setProperty(name, value, labelOnly && Boolean(this._oLabel));
    this._oLabel ??= new Label(`${this.getId()}-label`)
      .setLabelFor(this)
      .addStyleClass("qelMCbLabel")
      .setParent(this, null, true);
    this._oLabel.prop(name, this.getProperty(name));
    return this;
  }

  getTabIndex(): number {
    return this._iTabIndex ?? (this.getEnabled() ? 0 : -1);
  }

  /** Sets the tab index; -1 takes the check box out of the tab sequence. */
  setTabIndex(tabIndex: number): this {
    this._iTabIndex = tabIndex;
    if (this.getEnabled()) this.$().attr("tabindex", tabIndex);
    return this;
  }

  /** Gives a control the class "qelMActive" while it is touched, where the style sheet cannot tell by itself. */
  addActiveState(control: Control): void {
    if (!lacksActivePseudoClass()) return;
    const release = () => control.$().removeClass("qelMActive");
    control.addDelegate({
      ontouchstart: () => control.$().addClass("qelMActive"),
      ontouchend: release,
      ontouchcancel: release,
    });
  }

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
  }

  ontap(): void {
    if (!this.getEnabled() || !this.getEditable()) return;
    const selected = !this.getSelected();
    this.setSelected(selected).fireSelect({ selected });
  }

  onqelspace(event: ControlEvent): void {
    this.ontap();
    event.preventDefault();
    event.stopPropagation();
  }

  onqelenter(): void {
    this.ontap();
  }
}

EnabledPropagator.call(CheckBox.prototype);

function lacksActivePseudoClass(): boolean {
  const { blackberry, android, versionStr = "" } = Device.os;
  return Boolean(blackberry || (android && /[23]\./.test(versionStr)));
}
