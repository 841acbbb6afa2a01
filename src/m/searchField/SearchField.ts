import { declareClass, type Optional, published } from "../../base/classes";
import { FieldText } from "../../base/managed/fieldText";
import { isSetByModel } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import { findPressed } from "../../core/control/currentPress";
import EnabledPropagator from "../../core/EnabledPropagator";
import IconPool from "../../core/icon/IconPool";
import InvisibleText from "../../core/invisibleText/InvisibleText";
import Device from "../../kit/Device";
import { replaceText } from "../../kit/caret";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { delayedCall } from "../../kit/timers";
import { $, type DomEvent } from "../../platform/dom";
import { releasedOver } from "../../platform/gestures/press";
import { NO_PRESS } from "../../platform/marks";
import { lacksInputEventOnRemoval } from "../input/oldBrowsers";
import { libraryText } from "../shared/texts";

/** The namespace of the listeners that a rendering binds. */
const LISTENERS = ".qelMSF";
const RIGHT_BUTTON = 2;
const BLUR_DELAY_MS = 13;

const isSearchKey = ({ which }: ControlEvent) => which === KeyCodes.F5 || which === KeyCodes.ENTER;

const isKeyboardOpen = () => document.activeElement?.matches("input, textarea") ?? false;

export default interface SearchField {
  /** The id of the hidden text that tells screen readers that F5 refreshes. */
  _sAriaF5LabelId: string;
  /** Whether the browser knows the placeholder attribute. */
  _hasPlacehoder: boolean;
}

/** A field for a search text, with buttons that clear it and that search or refresh. */
@published
export default class SearchField extends declareClass(Control, "qel.m.SearchField", {
  library: "qel.m",
  properties: {
    /** The search text. It follows every keystroke. */
    value: { type: "string", group: "Data", bindable: true },
    /** The width. Without one, the field is as wide as its container. */
    width: { type: "qel.ui.core.CSSSize", group: "Appearance" },
    /** A field is also disabled while a control around it is. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
    /** 0 means no limit. */
    maxLength: { type: "int", group: "Behavior", defaultValue: 0 },
    /** "Search", in the user's language, until another is set. */
    placeholder: { type: "string" },
    /** @deprecated Use `showSearchButton`. */
    showMagnifier: { type: "boolean", defaultValue: true, deprecated: true },
    /** Makes the search button a refresh button while the field does not have the focus, and F5 a refresh. */
    showRefreshButton: { type: "boolean", group: "Behavior", defaultValue: false },
    refreshButtonTooltip: { type: "string" },
    /** Whether the search button is shown. False hides the refresh button too. */
    showSearchButton: { type: "boolean", group: "Behavior", defaultValue: true },
    /** With false, the caret goes to the end of the text when the field gets the focus. */
    selectOnFocus: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has started a search or a refresh, or has cleared the field. */
    search: { parameters: { query: { type: "string" }, refreshButtonPressed: { type: "boolean" } } },
    /** The user has changed the text. */
    liveChange: { parameters: { newValue: { type: "string" } } },
  },
}) {
  static readonly _sAriaF5LabelId = new InvisibleText().setText(libraryText("SEARCHFIELD_ARIA_F5")).toStatic().getId();
  static readonly _hasPlacehoder = "placeholder" in document.createElement("input");

  /** The browser event that reports typing. */
  private _inputEvent!: "input" | "keyup";
  private _inputElement?: HTMLInputElement | null;
  private _oText!: FieldText;

  override init(): void {
    this._oText = new FieldText(this, ["value"]);
    this._inputEvent = lacksInputEventOnRemoval() ? "keyup" : "input";
    this.setProperty("placeholder", libraryText("FACETFILTER_SEARCH"), true);
  }

  override exit(): void {
    this._oText.close();
    this._unbindListeners();
  }

  override onBeforeRendering(): void {
    this._unbindListeners();
  }

  override onAfterRendering(): void {
    this._inputElement = this.getDomRef<HTMLInputElement>("I");
    if (this._oText.shown !== undefined) this._showText(this._oText.shown);
    this.$("I")
      .on(this._inputEvent + LISTENERS, () => this.onInput())
      .on(`search${LISTENERS}`, () => this.onSearch())
      .on(`change${LISTENERS}`, () => this.onChange())
      .on(`focus${LISTENERS}`, () => this.onFocus())
      .on(`blur${LISTENERS}`, () => this.onBlur());
    this.$().on(`submit${LISTENERS}`, (event: DomEvent) => event.preventDefault());

    if (!Device.system.desktop && !Device.system.combi) return;
    this.$().on(`touchstart${LISTENERS} mousedown${LISTENERS}`, (event: DomEvent) => this.onButtonPress(event));
    if (Device.browser.firefox) this._releaseButtonsOnFirefox();
  }

  private _unbindListeners(): void {
    this.$().find("input, .qelMSFB").addBack().off(LISTENERS);
    this._inputElement = null;
  }

  override getWidth(): string {
    return super.getWidth() || "100%";
  }

  override getFocusDomRef(): HTMLElement | null {
    return this._inputElement ?? null;
  }

  override getIdForLabel(): string {
    return `${this.getId()}-I`;
  }

  /** Sets the search text, in place if the field is rendered, and fires no event. */
  override setValue(value: Optional<string>): this {
    const text = String(this.validateProperty("value", value ?? ""));
    if (!(this._oText.isTyped() && isSetByModel(this, "value"))) {
      this._oText.close();
      this._showText(text);
    }
    this._oText.stored = text;
    return this.setProperty("value", text, true);
  }

  private _showText(text: string): void {
    if (!this._inputElement) return;
    if (this._inputElement.value !== text) replaceText(this._inputElement, text);
    this.$().toggleClass("qelMSFVal", text !== "");
  }

  /** Does what the reset button does: empties a rendered field, and fires `liveChange` and `search`. */
  clear(): void {
    if (!this._inputElement || !this.getValue()) return;
    this.setValue("");
    this.fireLiveChange({ newValue: "" });
    this.fireSearch({ query: "" });
  }

  /** Stores the typed text and fires `liveChange`. Ignores the input events that some browsers send for the placeholder. */
  onInput(): void {
    if (this._dropStrayText()) return;
    const newValue = this._getText();
    if (newValue === (this._oText.shown ?? this.getValue())) return;
    this._oText.shown = newValue;
    this._oText.open();
    this._showText(newValue);
    this._oText.storeTyped(newValue, () => this.setProperty("value", newValue, true));
    this.fireLiveChange({ newValue });
  }

  onChange(): void {
    if (this._dropStrayText()) return;
    this._oText.commit(() => this.setValue(this._getText()));
  }

  /** Puts the model's value in place of a text that was typed for a record which another has replaced. */
  private _dropStrayText(): boolean {
    if (!this._oText.isStray()) return false;
    this.updateProperty("value");
    return true;
  }

  onSearch(): void {
    this.onChange();
    this.fireSearch({ query: this._getText() });
    if (!Device.system.desktop) this._blur();
  }

  /** Closes the soft keyboard. */
  private _blur(): void {
    delayedCall(BLUR_DELAY_MS, this, () => this._inputElement?.blur());
  }

  onFocus(): void {
    this.$().addClass("qelMFocus");
    if (this.getShowRefreshButton()) this.$("search").removeAttr("title");
    const { length } = this._getText();
    if (length > 0 && !this.getSelectOnFocus()) this._inputElement?.setSelectionRange(length, length);
  }

  onBlur(): void {
    if (this._oText.isTyped()) this.onChange();
    this.$().removeClass("qelMFocus");
    const tooltip = this.getShowRefreshButton() && this.getRefreshButtonTooltip();
    if (tooltip) this.$("search").attr("title", tooltip);
  }

  /** Shows the search button as pressed for F5 and Enter, and keeps them from reloading the page or submitting the form. */
  onkeydown(event: ControlEvent): void {
    if (!isSearchKey(event)) return;
    this.$("search").addClass("qelMSFBA");
    event.stopPropagation();
    event.preventDefault();
  }

  onkeyup(event: ControlEvent): void {
    if (!isSearchKey(event)) return;
    this.$("search").removeClass("qelMSFBA");
    this.onChange();
    const refreshButtonPressed = event.which === KeyCodes.F5 && this.getShowRefreshButton();
    this.fireSearch({ query: this.getValue(), refreshButtonPressed });
  }

  /** Keeps the focus in the field while a button is pressed. Firefox then needs a class to show the button as active. */
  onButtonPress(event: DomEvent): void {
    if (event.button === RIGHT_BUTTON || !this._hasFocus() || event.target === this._inputElement) return;
    event.preventDefault();
    if (Device.browser.firefox) $(event.target).filter(".qelMSFB").addClass("qelMSFBA");
  }

  private _releaseButtonsOnFirefox(): void {
    const release = (event: DomEvent) => void $(event.target).removeClass("qelMSFBA");
    this.$().find(".qelMSFB").on(`mouseup${LISTENERS} mouseout${LISTENERS}`, release);
  }

  /** Keeps a list item around the field from taking the touch for itself. */
  ontouchstart(event: ControlEvent): void {
    event.setMarked();
  }

  ontouchend(event: ControlEvent): void {
    if (event.button === RIGHT_BUTTON || !this.getEnabled() || event.isMarked(NO_PRESS)) return;
    const pressed = releasedOver(event) === event.target ? event.target.id : undefined;
    if (pressed === `${this.getId()}-reset`) this._onResetButton(event);
    else if (pressed === `${this.getId()}-search`) this._onSearchButton();
    else this.onmouseup(event);
  }

  onmouseup(event: ControlEvent): void {
    // The mouse may have been pressed in another field, from which a selection was dragged or which has moved away.
    if ((findPressed() ?? this) !== this) return;
    if (event.button !== RIGHT_BUTTON && this.getEnabled() && event.target.tagName === "FORM") this.focus();
  }

  /** Clears the text and focuses the field, unless that would call up a closed soft keyboard for a mere clearing. */
  private _onResetButton(event: ControlEvent): void {
    const wasEmpty = !this.getValue();
    this.clear();
    if (!Device.system.desktop && !wasEmpty && !isKeyboardOpen()) return;
    this.focus();
    // The tap that follows would take the focus away again.
    event.preventDefault();
  }

  private _onSearchButton(): void {
    if (Device.system.desktop && !this.getShowRefreshButton()) this.focus();
    this.onChange();
    const refreshButtonPressed = this.getShowRefreshButton() && !this.$().hasClass("qelMFocus");
    this.fireSearch({ query: this.getValue(), refreshButtonPressed });
  }

  private _getText(): string {
    return this._inputElement?.value ?? "";
  }

  private _hasFocus(): boolean {
    return document.activeElement === this._inputElement;
  }
}

const { _sAriaF5LabelId, _hasPlacehoder } = SearchField;
Object.assign(SearchField.prototype, { _sAriaF5LabelId, _hasPlacehoder });
EnabledPropagator.call(SearchField.prototype);
IconPool.insertFontFaceStyle();
