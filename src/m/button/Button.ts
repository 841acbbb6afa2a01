import { declareClass, isA, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import type { FocusInfo } from "../../core/Element";
import EnabledPropagator from "../../core/EnabledPropagator";
import IconPool from "../../core/icon/IconPool";
import InvisibleText from "../../core/invisibleText/InvisibleText";
import Device from "../../kit/Device";
import { type ControlEvent, isPressKey } from "../../kit/events";
import type { ButtonType } from "../enums";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { libraryText } from "../shared/texts";
import { hasBackArrow, ICON_PLACES, iconPlace, showsIconPair, TEXT_MARGINS, textMargins } from "./spacing";

const createDescription = (key: string) => new InvisibleText().setText(libraryText(key)).toStatic();

/** A push button with a text, an icon or both. A tap, Space or Enter presses it. */
@published
export default class Button extends declareClass(Control, "qel.m.Button", {
  library: "qel.m",
  properties: {
    text: { type: "string", defaultValue: "" },
    /** The look. Assistive technology also announces `Accept`, `Reject` and `Emphasized`. */
    type: { type: "qel.m.ButtonType", group: "Appearance", defaultValue: "Default" },
    /** The width. Without one, the button is as wide as its content. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** A button is also disabled while a control around it is. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** An icon URI or the URL of an image. */
    icon: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: "" },
    /** Whether the icon stands before the text or after it. */
    iconFirst: { type: "boolean", group: "Appearance", defaultValue: true },
    /** Replaces an image, but not a glyph, while the button is held down. */
    activeIcon: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: "" },
    /** Whether an image is asked for in the screen's pixel density. */
    iconDensityAware: { type: "boolean", defaultValue: true },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** @deprecated Use `press`, which keys fire too. */
    tap: { deprecated: true },
    press: {},
  },
}) {
  /** The hidden texts that describe the types. All buttons of the page share them. */
  static _oStaticAcceptText?: InvisibleText;
  static _oStaticRejectText?: InvisibleText;
  static _oStaticEmphasizedText?: InvisibleText;

  /**
   * The overflow button, while this one is in a toolbar's sheet. Popups dock to it and return the focus to it.
   * @internal
   */
  declare _oStandIn?: Button;

  private _oImage?: ImageControl;
  private _oBackArrow?: ImageControl;
  /** The node on which the last touch began. */
  private _oPressTarget?: HTMLElement;
  /** Whether a key has gone down on the button, and the focus has not gone elsewhere since. */
  private _bKeyDown?: boolean;

  override exit(): void {
    this._oImage?.destroy();
    this._oBackArrow?.destroy();
  }

  override setType(type: Optional<ButtonType>): this {
    super.setType(type);
    this._getTypeDescription();
    return this;
  }

  /** Changes a rendered text in place. */
  override setText(text: Optional<string>): this {
    if ((text ?? "") === this.getText()) return this;
    const content = this.getDomRef("content");
    this.setProperty("text", text ?? "", content !== null);
    if (!content) return this;

    content.textContent = this.getText();
    this.$().attr("aria-label", this._getNameOfIcon());
    if (this.getIcon()) {
      this._updateSpacing();
      this.$().toggleClass("qelMBtnBack", showsIconPair(this) && !this._isUnstyled());
    }
    return this;
  }

  /** Returns what screen readers call a button without a text, which would else have its glyph's name. @internal */
  _getNameOfIcon(): string | null {
    if (this._getText()) return null;
    return this.getTooltip_AsString() ?? (hasBackArrow(this) ? libraryText("PAGE_NAVBUTTON_TEXT") : null);
  }

  /** Changes a rendered icon in place, as long as a glyph stays a glyph and an image an image. */
  override setIcon(icon: Optional<string>): this {
    const source = icon ?? "";
    if (source === this.getIcon()) return this;
    const isSameKind = source !== "" && IconPool.isIconURI(source) === IconPool.isIconURI(this.getIcon());
    const inPlace = isSameKind && this.getDomRef("img") !== null;
    this.setProperty("icon", source, inPlace);
    if (inPlace) this._oImage?.setSrc(source);
    return this;
  }

  /** Moves a rendered icon in place. */
  override setIconFirst(iconFirst: Optional<boolean>): this {
    if (iconFirst === this.getIconFirst()) return this;
    const inPlace = this.getDomRef("img") !== null;
    this.setProperty("iconFirst", iconFirst, inPlace);
    if (!inPlace) return this;

    for (const name of ICON_PLACES) this._oImage?.toggleStyleClass(name, iconPlace(this).includes(name));
    this.$("content").removeClass(TEXT_MARGINS);
    this._updateSpacing();
    return this;
  }

  /** Returns the node at which popups dock: the visible face, not the larger touch area around it. */
  getPopupAnchorDomRef(): HTMLElement | null {
    return (this._oStandIn ?? this).getDomRef("inner");
  }

  override applyFocusInfo(info: FocusInfo): this {
    if (!this._oStandIn || this.$().is(":visible")) return super.applyFocusInfo(info);
    this._oStandIn.focus();
    return this;
  }

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
    if (event.targetTouches?.length !== 1) return;
    this._activeButton();
    this._oPressTarget = event.target;
  }

  ontouchend(): void {
    this._inactiveButton();
  }

  ontouchcancel(): void {
    this._inactiveButton();
  }

  ontap(event: ControlEvent): void {
    event.setMarked();
    const counts = this.getEnabled() && this._endsWhereItBegan(event);
    this._oPressTarget = undefined;
    if (!counts) return;
    this.fireTap();
    this._press();
  }

  onkeydown(event: ControlEvent): void {
    if (!isPressKey(event)) return;
    event.setMarked();
    this._activeButton();
    this._bKeyDown = true;
  }

  /** Presses the button, unless the key went down elsewhere, like the Enter that opened this button's dialog. */
  onkeyup(event: ControlEvent): void {
    if (!this._bKeyDown) return;
    this._bKeyDown = false;
    if (!isPressKey(event)) return;
    event.setMarked();
    this._inactiveButton();
    if (this.getEnabled()) this._press();
  }

  onfocusout(event?: ControlEvent): void {
    this._inactiveButton();
    if (event?.relatedTarget) this._bKeyDown = false;
  }

  /** Hook: carries out a press by tap, Space or Enter. @internal */
  protected _press(): void {
    this.firePress();
  }

  /** Hook: returns the text that is shown. Whether there is one decides the layout. */
  _getText(): string {
    return this.getText();
  }

  /** Returns the control that shows the icon, with the classes that place it. */
  _getImage(id: Optional<string>, src: string, activeSrc = "", densityAware = true): ImageControl | undefined {
    const properties = { src, activeSrc, densityAware };
    const classes = ["qelMBtnCustomIcon", "qelMBtnIcon", ...iconPlace(this)];
    this._oImage = ImageHelper.getImageControl(id, this._oImage, this, properties, classes, ICON_PLACES);
    return this._oImage;
  }

  /** Returns the control that shows the back arrow. */
  _getInternalIconBtn(id: string, src: string): ImageControl | undefined {
    const classes = this._getText() ? ["qelMBtnIcon", "qelMBtnIconLeft"] : ["qelMBtnIcon"];
    this._oBackArrow = ImageHelper.getImageControl(id, this._oBackArrow?.setSrc(src), this, { src }, classes);
    return this._oBackArrow;
  }

  /**
   * Returns the hidden text that describes the type, made when the first button needs it. Most types have none.
   * @internal
   */
  _getTypeDescription(): InvisibleText | undefined {
    switch (this.getType()) {
      case "Accept":
        return (Button._oStaticAcceptText ??= createDescription("BUTTON_ARIA_TYPE_ACCEPT"));
      case "Reject":
        return (Button._oStaticRejectText ??= createDescription("BUTTON_ARIA_TYPE_REJECT"));
      case "Emphasized":
        return (Button._oStaticEmphasizedText ??= createDescription("BUTTON_ARIA_TYPE_EMPHASIZED"));
      default:
        return undefined;
    }
  }

  _isUnstyled(): boolean {
    return this.getType() === "Unstyled";
  }

  _isHoverable(): boolean {
    return this.getEnabled() && Device.system.desktop;
  }

  _activeButton(): void {
    this._showActive(true);
  }

  _inactiveButton(): void {
    this._showActive(false);
  }

  /** Pads the rendered face of a button that has an icon on the given side. */
  _addTextPadding(iconFirst: boolean): void {
    if (iconFirst) this.$("inner").addClass("qelMBtnPaddingRight");
    else if (!hasBackArrow(this)) this.$("inner").addClass("qelMBtnPaddingLeft");
    if (this._getText()) this.$("content").addClass(textMargins(this));
  }

  _removeTextPadding(): void {
    const face = this.$("inner");
    face.removeClass(face.hasClass("qelMBtnPaddingLeft") ? "qelMBtnPaddingLeft" : "qelMBtnPaddingRight");
    if (!this._getText()) this.$("content").removeClass(TEXT_MARGINS);
  }

  private _updateSpacing(): void {
    this._removeTextPadding();
    if (this._getText()) this._addTextPadding(this.getIconFirst());
  }

  private _showActive(active: boolean): void {
    if (!this._isUnstyled()) this.$("inner").toggleClass("qelMBtnActive", active);
    this._showActiveIcon(active);
  }

  /** @internal */
  _showActiveIcon(active: boolean): void {
    if (this.getEnabled() && this.getIcon() && this.getActiveIcon() && isA(this._oImage, "qel.m.Image")) {
      this._oImage.setSrc(active ? this.getActiveIcon() : this.getIcon());
    }
  }

  /** Tells whether the tap ends on the node where it began. A node that a rendering has replaced is matched by its id. */
  private _endsWhereItBegan({ target }: ControlEvent): boolean {
    const start = this._oPressTarget ?? target;
    return start === target || (!start.isConnected && start.id === target.id);
  }
}

EnabledPropagator.call(Button.prototype);
