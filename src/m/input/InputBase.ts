import { declareClass, type Optional, published } from "../../base/classes";
import { FieldText } from "../../base/managed/fieldText";
import { isSetByModel, reapplyModelValue } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import type { EventDelegate, FocusInfo } from "../../core/Element";
import EnabledPropagator from "../../core/EnabledPropagator";
import { ValueState } from "../../core/enums";
import IconPool from "../../core/icon/IconPool";
import type Message from "../../model/message/Message";
import type Popup from "../../core/popup/Popup";
import ValueStateSupport from "../../core/ValueStateSupport";
import { adoptAttributes } from "../../kit/dom";
import { getCaret, hasCaret, replaceText, selectText } from "../../kit/caret";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { createEvent, type DomEvent, type ElementSet } from "../../platform/dom";
import { lacksInputEventOnRemoval, lacksUsablePlaceholder } from "./oldBrowsers";
import { OutsideTaps } from "./outsideTaps";
import {
  announceMessage,
  createMessagePopup,
  describeState,
  hasMessage,
  innerStateClasses,
  outerStateClasses,
  showMessage,
} from "./valueState";

export type TextField = HTMLInputElement | HTMLTextAreaElement;

export interface TextFocusInfo extends FocusInfo {
  cursorPos: number;
  selectionStart: number;
  selectionEnd: number;
}

/** Returns what a field keeps of a text: a single line has no breaks, and a number field nothing but a number. */
function textAsShown(text: string, field: TextField): string {
  return Object.assign(field.cloneNode() as TextField, { value: text }).value;
}

export default interface InputBase {
  /** Whether a label stands in for the browser's placeholder. */
  _bShowLabelAsPlaceholder: boolean;
  /** How many milliseconds the value state message takes to fade in. */
  iOpenMessagePopupDuration: number;
  /** If a subclass has this accessor, every text is cut to that length. 0 means no limit. */
  getMaxLength?(): number;
}

/**
 * The base of all text fields. Typing changes only the field; Enter or leaving commits the text to `value` and fires
 * `change`, and Escape returns to the last committed text.
 */
@published
export default class InputBase extends declareClass(Control, "qel.m.InputBase", {
  library: "qel.m",
  properties: {
    value: { type: "string", group: "Data", bindable: true },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** A field is also disabled while a control around it is. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    valueState: { type: "qel.ui.core.ValueState", group: "Appearance", defaultValue: "None" },
    /** The name under which a form submits the value. */
    name: { type: "string" },
    /** Shown while the field is empty. */
    placeholder: { type: "string" },
    editable: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The message for a warning or an error. Without one, the state's standard text is shown. */
    valueStateText: { type: "string" },
    /** Whether a warning or an error is explained next to the field while it has the focus. */
    showValueStateMessage: { type: "boolean", defaultValue: true },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Initial" },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has committed a new text. It is also passed as `newValue`. */
    change: { parameters: { value: { type: "string" } } },
  },
}) {
  static readonly _bShowLabelAsPlaceholder = lacksUsablePlaceholder();
  static readonly iOpenMessagePopupDuration = 200;

  /** What is stored, what is shown in its place, and for which record. @internal */
  protected _oText!: FieldText;
  /** `onChange`, bound to the control. */
  _changeProxy!: (event?: DomEvent) => boolean | void;
  /** The field and its emulated placeholder, as of the last rendering. */
  _$input?: ElementSet | null;
  _$label?: ElementSet | null;
  protected _bRendering?: boolean;
  private _popup?: Popup | null;
  private _iReportTimer?: TimerId;
  private _oInputEventDelegate?: EventDelegate;
  private _oOutsideTaps?: OutsideTaps;

  override init(): void {
    const values = ["value", ...this._getOtherValues()];
    this._oText = new FieldText(this, values, this._getTargets(), () => this._dropStrayText());
    this._changeProxy = (event) => this.onChange(event);
  }

  /** Hook: names the properties that the text also stands for, such as the key of a chosen item. @internal */
  protected _getOtherValues(): readonly string[] {
    return [];
  }

  /** Hook: names the bound members to which the text is about to be added, such as tokens. @internal */
  protected _getTargets(): readonly string[] {
    return [];
  }

  /** The text that was last committed or set from outside. */
  get _lastValue(): string {
    return this._oText.stored;
  }

  set _lastValue(text: string) {
    this._oText.stored = text;
  }

  /** Whether the field may hold a text that `value` does not. */
  get _bCheckDomValue(): boolean {
    return this._oText.shown !== undefined;
  }

  set _bCheckDomValue(check: boolean) {
    this._oText.shown = check ? this._getTypedText() : undefined;
  }

  override exit(): void {
    this._oText.close();
    clearDelayedCall(this._iReportTimer);
    this._$input = this._$label = null;
    this._oOutsideTaps?.destroy();
    this._popup?.destroy();
    this._popup = null;
    this.$("message").remove();
  }

  override onBeforeRendering(): void {
    this._bRendering = true;
    if (this._bCheckDomValue && this._getField()) this._oText.shown = this._getTypedText();
  }

  override onAfterRendering(): void {
    this._keepFieldWithHiddenCaret();
    this._$input = this.$("inner");
    this._restoreShownText();
    describeState(this, this._getValueStateMessage());
    if (this._bShowLabelAsPlaceholder) {
      this._$label = this.$("placeholder");
      this._setLabelVisibility();
    }
    this._bRendering = false;
  }

  /**
   * Returns the native field. While the control is out of the page, that is the last rendered one, with its typed text.
   * @internal
   */
  protected _getField(): TextField | undefined {
    return this.getDomRef<TextField>("inner") ?? (this._$input?.get(0) as TextField | undefined);
  }

  /**
   * Puts the former field in place of the new one if it is of a type, such as Number or Email, that tells scripts
   * neither its caret nor a half-typed text ("-").
   */
  private _keepFieldWithHiddenCaret(): void {
    const former = this._$input?.get(0) as TextField | undefined;
    const field = this.getDomRef<TextField>("inner");
    if (!field || former === field || former?.selectionStart !== null || former.type !== field.type) return;
    const isEntry = this._bCheckDomValue || this._oText.isOpen();
    if (!isEntry && former.value !== field.value) return;
    // Another `value` attribute would tidy up a half-typed "1.".
    field.setAttribute("value", former.getAttribute("value") ?? "");
    adoptAttributes(former, field);
    field.replaceWith(former);
  }

  private _restoreShownText(): void {
    const text = this._oText.shown;
    if (text === undefined) return;
    if (text !== this._getTypedText()) this.$("inner").val(text);
    if (!this._oText.isOpen() && text === this.getProperty("value")) this._oText.shown = undefined;
  }

  /** @internal */
  _acceptsInput(): boolean {
    return this.getEnabled() && this.getEditable();
  }

  // The value

  /** Shows the value at once and fires nothing. Escape returns to it. */
  override setValue(value: Optional<string | number>): this {
    const text = this._getInputValue(String(this.validateProperty("value", value)));
    const isTyping = this._isUpdatedWhileTyping();
    if (text !== this.getProperty("value")) this._lastValue = text;
    if (!isTyping) this.updateDomValue(text);
    this.setProperty("value", text, true);
    return this;
  }

  /** Tells whether a model's value arrives that must not take the place of what the user is typing. @internal */
  protected _isUpdatedWhileTyping(): boolean {
    return this._oText.isTyped() && isSetByModel(this, "value");
  }

  /**
   * Writes the text to `value` in the middle of typing. The field shows a bound type's format only after the commit, or
   * typing "1.05" would lose its point.
   * @internal
   */
  protected _storeTypedText(text: string): void {
    this._oText.storeTyped(text, () => super.setProperty("value", text, true));
  }

  /** Gives `value` and its model back what they had before the typing. @internal */
  protected _withdrawTypedText(): void {
    this._oText.withdrawUnfinished();
    if (this.isBound("value")) this.updateProperty("value");
    else super.setProperty("value", this._lastValue, true);
  }

  /** Fits a bound value to a new `maxLength`, since the model may deliver it before that. */
  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    if (name === "value" && !this._isUpdatedWhileTyping()) this._oText.close();
    const isNewLimit = name === "maxLength" && value !== this.getMaxLength?.();
    super.setProperty(name, value, suppressInvalidate);
    if (isNewLimit) reapplyModelValue(this, "value");
    return this;
  }

  /**
   * Changes the field's text, but not `value`. An equal text is not written again, so that the caret stays.
   */
  updateDomValue(value?: string): this {
    const text = this._getInputValue(value);
    const field = this._getField();
    if (field && (field.value !== text || this._getInputValue() !== text)) replaceText(field, text);
    this._noteShownText();
    return this;
  }

  /** Notes that the field shows a text in place of `value`. It belongs to the present record. @internal */
  protected _noteShownText(): void {
    if (!this._getField()) return;
    this._oText.shown = this._getTypedText();
    if (this._hasNewText()) this._oText.open();
    else this._oText.settle();
    this._setLabelVisibility();
  }

  /** Hook: returns the given text, by default the field's, as it would be committed. */
  _getInputValue(value?: string | number | null): string {
    const text = String(value ?? this._getField()?.value ?? "");
    const maxLength = this.getMaxLength?.() ?? 0;
    return maxLength > 0 ? text.slice(0, maxLength) : text;
  }

  /** Hook: returns the field's text as the user sees it, for a subclass that commits it in another form. @internal */
  protected _getTypedText(): string {
    return this._getInputValue();
  }

  /**
   * Cuts what has been typed, since browsers do not keep every kind of field to its `maxlength`. Returns what is left.
   * @internal
   */
  protected _enforceMaxLength(): string {
    const field = this.getDomRef<TextField>("inner");
    const text = this._getInputValue();
    if (field && field.value !== text && field.value.startsWith(text)) field.value = text;
    return text;
  }

  /**
   * Commits the field's text if it is new, fires `change` and returns true. Does nothing while the field is out of the
   * page.
   */
  onChange(_event?: DomEvent): boolean | void {
    if (!this._acceptsInput() || !this.isActive() || this._dropStrayText()) return;
    if (!this._hasNewText()) return;

    const text = this._getInputValue();
    if (this._refuses(text)) return;
    this._oText.commit(() => this.setValue(text));
    // The type of a binding may have formatted it.
    this._lastValue = this.getValue();
    this._oText.keepForTargets(this._lastValue);
    this.fireChangeEvent(this._lastValue);
    return true;
  }

  /** Hook: refuses an entry that cannot even become the value, and tells whether it did. @internal */
  protected _refuses(_text: string): boolean {
    return false;
  }

  /**
   * Tells whether the user has changed the text. What the browser itself has dropped from a value is no change.
   * @internal
   */
  _hasNewText(): boolean {
    const [text, field] = [this._getInputValue(), this._getField()];
    return text !== this._lastValue && (!field || text !== textAsShown(this._lastValue, field));
  }

  fireChangeEvent(value: string, parameters?: object): void {
    const all = { value, newValue: value, ...parameters };
    this.fireChange(all);
  }

  /** Hook: runs after Escape has put the last committed text back. */
  onValueRevertedByEscape(value: string): void {
    this._fireLiveChange(value);
  }

  /** Fires `liveChange`, which only subclasses declare. @internal */
  _fireLiveChange(value: string): void {
    this.fireEvent("liveChange", { value, newValue: value });
  }

  // Typing

  onqelenter(event: ControlEvent): void {
    this.onChange(event);
  }

  /** Restores the last committed text. If the text is unchanged, the key is left to a popup around the field. */
  onqelescape(event: ControlEvent): void {
    if (!this._hasNewText()) return;
    event.setMarked();
    event.preventDefault();
    this.updateDomValue(this._lastValue);
    this.onValueRevertedByEscape(this._lastValue);
  }

  oninput(_event?: ControlEvent): void {
    if (this._dropStrayText()) return;
    this._noteShownText();
    if (!this._hasNewText()) this._oText.offerRefused();
  }

  /**
   * Puts the committed value in place of a text that was typed for a record which another has replaced. Tells whether it
   * did.
   * @internal
   */
  protected _dropStrayText(): boolean {
    if (!this._oText.isStray()) return false;
    this._oText.close();
    if (this.isBound("value")) this.updateProperty("value");
    else if (this._getTargets().length > 0) this.setValue("");
    else this.updateDomValue(this._lastValue);
    for (const name of this._getOtherValues()) if (this.isBound(name)) this.updateProperty(name);
    return true;
  }

  /** Shows the uncommitted text of a field that this one replaces. Fires nothing. @internal */
  _resumeTyping(text: string): void {
    this.$("inner").val(text);
    InputBase.prototype.oninput.call(this);
  }

  onkeydown(event: ControlEvent): void {
    const removesText = event.which === KeyCodes.DELETE || event.which === KeyCodes.BACKSPACE;
    if (removesText && lacksInputEventOnRemoval()) this._triggerInputEvent();
  }

  oncut(_event?: ControlEvent): void {
    if (lacksInputEventOnRemoval()) this._triggerInputEvent();
  }

  /** Sends an input event of the control's own making, after the event that is being handled. */
  _triggerInputEvent(parameters: object = {}): void {
    const event = Object.assign(createEvent("input", parameters), { originalEvent: parameters });
    event.setMark("synthetic", true);
    delayedCall(0, this, () => this.$("inner").trigger(event));
  }

  /**
   * Calls `handler` after `oninput`, in place of the handler given before.
   * @deprecated Override `oninput`.
   */
  bindToInputEvent(handler: (event: ControlEvent) => void): this {
    if (this._oInputEventDelegate) this.removeEventDelegate(this._oInputEventDelegate);
    this._oInputEventDelegate = { oninput: handler };
    // Not for clones: the handler belongs to this instance.
    return this.addDelegate(this._oInputEventDelegate);
  }

  // The placeholder

  /** Hook: returns the text that an empty field shows. */
  _getPlaceholder(): string {
    return this.getPlaceholder();
  }

  _setLabelVisibility(): void {
    if (!this._bShowLabelAsPlaceholder || !this.isActive()) return;
    this._$label?.css("display", this._getTypedText() ? "none" : "inline");
  }

  // Focus and selection

  override getFocusDomRef(): HTMLElement | null {
    return this.getDomRef("inner");
  }

  _hasFocus(): boolean {
    return document.activeElement === this.getFocusDomRef();
  }

  override getIdForLabel(): string {
    return `${this.getId()}-inner`;
  }

  selectText(start: number, end: number): this {
    selectText(this.getFocusDomRef() ?? undefined, start, end);
    return this;
  }

  override getFocusInfo(): TextFocusInfo {
    const field = this.getDomRef<TextField>("inner") ?? undefined;
    return {
      ...super.getFocusInfo(),
      cursorPos: hasCaret(field) ? getCaret(field) : 0,
      selectionStart: field?.selectionStart ?? 0,
      selectionEnd: field?.selectionEnd ?? 0,
    };
  }

  override applyFocusInfo(info: Partial<TextFocusInfo>): this {
    super.applyFocusInfo(info);
    const { cursorPos = 0, selectionStart = cursorPos, selectionEnd = cursorPos } = info;
    this.$("inner").cursorPos(cursorPos);
    return this.selectText(selectionStart, selectionEnd);
  }

  /** Keeps a list item around the field from taking the touch for itself. */
  ontouchstart(event: ControlEvent): void {
    event.setMarked();
  }

  /** Hook: tells whether the node counts as part of the field, so that a tap on it commits nothing. @internal */
  _isPartOfField(node: Element): boolean {
    return node === this.getDomRef("inner");
  }

  onfocusin(_event?: ControlEvent): void {
    this.$().addClass("qelMFocus");
    this._watchOutsideTaps();
    this.openValueStateMessage();
  }

  /** Commits the text as soon as a finger taps anything else, which may take the field away. @internal */
  protected _watchOutsideTaps(): void {
    (this._oOutsideTaps ??= new OutsideTaps(this)).watch();
  }

  onfocusout(event?: DomEvent): void {
    this.$().removeClass("qelMFocus");
    this._oOutsideTaps?.unwatch();
    if (this._bRendering) return;
    this.closeValueStateMessage();
    this.onChange(event);
  }

  // The value state

  /** Sets the value state, and updates a rendered field and its message in place. */
  override setValueState(state: Optional<ValueState>): this {
    const before = this.getValueState();
    const after = this.validateProperty("valueState", state);
    if (after === before) return this;
    if (!this.isActive()) return this.setProperty("valueState", after);

    this.setProperty("valueState", after, true);
    this.$().removeClass(outerStateClasses(before)).addClass(outerStateClasses(after));
    this.$("inner").removeClass(innerStateClasses(before)).addClass(innerStateClasses(after));
    this.$().attr("title", ValueStateSupport.enrichTooltip(this, this.getTooltip_AsString()) ?? "");
    this._reportState();

    if (!this._hasFocus()) return this;
    if (hasMessage(after)) this.openValueStateMessage();
    else this.closeValueStateMessage();
    return this;
  }

  /** Sets the text of the value state message, and updates an open message in place. */
  override setValueStateText(text: Optional<string>): this {
    this.setProperty("valueStateText", text, true);
    this.$("message-text").text(this._getValueStateMessage());
    this._reportState();
    return this;
  }

  /** Has screen readers take up a new state or message. One that comes in two steps is read aloud once. */
  private _reportState(): void {
    if (!describeState(this, this._getValueStateMessage())) return;
    clearDelayedCall(this._iReportTimer);
    this._iReportTimer = delayedCall(0, this, () =>
      announceMessage(this.getFocusDomRef(), this._getValueStateMessage()),
    );
  }

  /** Shows the first of the model's messages as the value state. A message of type Information sets the state None. */
  override updateMessages(_property: string, messages: Message[]): void {
    const first = messages.at(0);
    this.setValueState(Object.values(ValueState).find((state) => state === first?.type));
    this.setValueStateText(first?.message);
  }

  openValueStateMessage(): void {
    const isWanted = this.getShowValueStateMessage() && hasMessage(this.getValueState());
    const text = isWanted && this._acceptsInput() && this._getValueStateMessage();
    if (text) showMessage((this._popup ??= createMessagePopup(this)), this, text);
  }

  closeValueStateMessage(): void {
    this._popup?.close();
  }

  /** Hook: returns the node at which the value state message docks. */
  getDomRefForValueStateMessage(): HTMLElement | null {
    return this.getFocusDomRef();
  }

  private _getValueStateMessage(): string {
    return this.getValueStateText() || (ValueStateSupport.getAdditionalText(this) ?? "");
  }
}

const { _bShowLabelAsPlaceholder, iOpenMessagePopupDuration } = InputBase;
Object.assign(InputBase.prototype, { _bShowLabelAsPlaceholder, iOpenMessagePopupDuration });
EnabledPropagator.call(InputBase.prototype);
IconPool.insertFontFaceStyle();
