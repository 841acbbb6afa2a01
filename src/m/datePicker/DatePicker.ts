import { declareClass, type Optional, published, typed } from "../../base/classes";
import { isSetByModel } from "../../base/managed/valueFlow";
import type ManagedObject from "../../base/ManagedObject";
import type { PropertyBindingInfo } from "../../base/ManagedObject";
import type DateFormat from "../../core/format/DateFormat";
import type Popup from "../../core/popup/Popup";
import { assert } from "../../kit/assert";
import { replaceText } from "../../kit/caret";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { equal } from "../../kit/objects";
import { checkDateObject, isDateObject, localDate } from "../../platform/dates";
import type { DomEvent } from "../../platform/dom";
import { clamp } from "../../platform/numbers";
import type Calendar from "../../unified/dates/Calendar";
import type DateRange from "../../unified/dates/DateRange";
import InputBase, { type TextField, type TextFocusInfo } from "../input/InputBase";
import * as calendarPopup from "./calendarPopup";
import {
  boundDateType,
  createFormatter,
  dateInModel,
  DATE_HOLDERS,
  formatsFirst,
  isOtherInModel,
  type Origin,
  showAlike,
  storeTextOf,
  takeFromModel,
} from "./formats";
import { type DateUnit, stepDate } from "./steps";

export type MaybeDate = Date | null | undefined;
export type DatePair = [first?: MaybeDate, second?: MaybeDate];

/**
 * A field for a date, which is typed or picked from a calendar. It keeps three forms in step: `dateValue`, `value` in
 * the value format, and the field's text in the display format. `change` also tells whether the entry was `valid`.
 */
@published
export default class DatePicker extends declareClass(InputBase, "qel.m.DatePicker", {
  library: "qel.m",
  properties: {
    /** "short", "medium" (the default), "long" or a pattern. A date type in the binding of `value` takes precedence. */
    displayFormat: { type: "string", group: "Appearance" },
    /** "short" (the default), "medium", "long" or a pattern. A date type in the binding of `value` takes precedence. */
    valueFormat: { type: "string", group: "Data" },
    /** A local date of the years 1 to 9999. A rejected text leaves it as it was. */
    dateValue: { type: typed<Date>("object"), group: "Data" },
  },
}) {
  _bIntervalSelection!: boolean;
  _bMobile!: boolean;
  _oPopup?: Popup;
  _oCalendar?: Calendar;
  /** The calendar's one selected date. */
  _oDateRange?: DateRange;
  /** The next focus-in must not open the calendar. */
  _bFocusNoPopup?: boolean;
  /** How many days the calendar had when the popup was last placed. */
  _renderedDays?: number;

  /** Whether the last value, date or entry gave an allowed date. */
  protected _bValid!: boolean;
  /** What the field shows while `_bValid` is false. */
  private _sRejectedText!: string;
  protected _origin!: Origin;
  protected _curpos?: number;
  private _oMinDate!: Date;
  private _oMaxDate!: Date;
  private _inputProxy!: () => void;
  private _sUsedDisplayPattern?: string;
  private _sDisplayFormat?: DateFormat;
  private _sUsedValuePattern?: string;
  private _sValueFormat?: DateFormat;
  /** The bound type's formatter at the last update of `value`. */
  private _oTypeFormat?: DateFormat;

  override init(): void {
    super.init();
    this._inputProxy = () => this._setLabelVisibility();
    this._bIntervalSelection = false;
    this._bValid = true;
    this._sRejectedText = "";
    this._origin = "value";
    this._oMinDate = localDate(1, 0, 1);
    this._oMaxDate = localDate(9999, 11, 31);
    this._bMobile = !Device.system.desktop;
  }

  override applySettings(settings?: object | null, scope?: object): this {
    return super.applySettings(formatsFirst(settings), scope);
  }

  override exit(): void {
    super.exit();
    this._oPopup?.destroy();
    this._oCalendar?.destroy();
    this._oPopup = this._oCalendar = this._oDateRange = undefined;
    this._dropFormatters();
  }

  override onBeforeRendering(): void {
    if (!this._isChangeable() || !this.getVisible()) calendarPopup._cancel(this);
    super.onBeforeRendering();
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    this.bindToInputEvent(this._inputProxy);
  }

  /** Ignores changes in the calendar, which the popup renders. */
  override invalidate(origin?: ManagedObject): void {
    if (!origin || origin !== this._oCalendar) super.invalidate(origin);
  }

  override setWidth(width: Optional<string>): this {
    return super.setWidth(width || "100%");
  }

  override getWidth(): string {
    return super.getWidth() || "100%";
  }

  /** @internal */
  _isChangeable(): boolean {
    return this.getEditable() && this.getEnabled();
  }

  // The value

  /** Sets the date from a text in the value format. A text that is rejected is shown, and leaves `dateValue` alone. */
  override setValue(value: Optional<string | number>): this {
    const text = String(this.validateProperty("value", value));
    if (text === this.getValue()) return this;
    this._storeValue(text);
    this._origin = "value";
    return this._followValue();
  }

  /** Sets the date, and `value` with it. Null clears the field. Throws for anything but a date object. */
  override setDateValue(date: MaybeDate): this {
    if (equal(date, this.getDateValue())) return this;
    this._storeDate("dateValue", date);
    this._storeValue(this._formatValue(date, true), date);
    this._showText(this._formatValue(date));
    calendarPopup.showPickersDates(this);
    return this;
  }

  /** Reads `value` again. If `value` was made from a date, writes that date in the new format instead. */
  override setValueFormat(format: Optional<string>): this {
    const former = this.getValueFormat();
    this.setProperty("valueFormat", format, true);
    if (this.getValueFormat() === former || !this.getValue()) return this;
    if (this._origin === "value") return this._followValue();
    this._storeValue(this._formatValue(this.getDateValue(), true), this.getDateValue());
    return this;
  }

  override setDisplayFormat(format: Optional<string>): this {
    const former = this.getDisplayFormat();
    this.setProperty("displayFormat", format, true);
    if (this.getDisplayFormat() !== former) this._showFormat();
    return this;
  }

  /** Takes a value from the model. It replaces a rejected or half-typed entry, even if the date is the same. */
  override updateProperty(name: string): void {
    if (name === "value") this._followBoundType();
    takeFromModel(this, () => {
      if (!this._bValid && DATE_HOLDERS.includes(name) && !this.isBound("value")) this._returnToDates();
      const formerValue = this.getValue();
      super.updateProperty(name);
      if (name === "value" && !this._bValid && this.getValue() !== formerValue) this._dropUnboundDates();
      if (name === "value" && isOtherInModel(this, this.getDateValue())) this._followValue();
      if (name === "value" || DATE_HOLDERS.includes(name)) this._writeField(this._getCommittedText());
    });
  }

  /** Clears the dates when the model brings an unreadable text, since they belong to the former record. */
  private _dropUnboundDates(): void {
    if (DATE_HOLDERS.some((name) => this.isBound(name))) return;
    this.setProperty("dateValue", null, true);
    if (this._bIntervalSelection) this.setProperty("secondDateValue", null, true);
  }

  protected override _getOtherValues(): readonly string[] {
    return DATE_HOLDERS;
  }

  /** Binds a property. A date type in the binding of `value` also changes the field's format. */
  override _bindProperty(name: string, info: PropertyBindingInfo): void {
    super._bindProperty(name, info);
    if (name === "value" && this._getBoundType()) takeFromModel(this, () => this._showFormat());
  }

  /** Stores a text as the value. `origin` is the date that the text was made from. @internal */
  protected _storeValue(text: string, origin?: MaybeDate): void {
    if (text !== this.getValue()) this._lastValue = text;
    storeTextOf(this, origin ?? null, text);
  }

  /** @internal */
  protected _storeDate(property: string, date: MaybeDate): void {
    if (date != null) checkDateObject(date, this);
    this._bValid = !date || this._isAllowed(date);
    assert(this._bValid, "Date must be in valid range");
    this._origin = this._bValid ? "dateValue" : "value";
    if (this._bValid) this.setProperty(property, date, true);
  }

  /** Takes `dateValue` and the field's text from `value`. @internal */
  protected _followValue(): this {
    const text = this.getValue();
    const inModel = dateInModel(this);
    const date = inModel ?? this._parseDate(text, false);
    // "Until 31 December 9999" may have a time in the model.
    const day = inModel ? new Date(new Date(inModel).setHours(0, 0, 0, 0)) : date;
    this._bValid = !text || (day !== null && this._isAllowed(day));
    if (this._bValid) this.setProperty("dateValue", date, true);
    else log.warning("Value can not be converted to a valid date", this.toString());
    this._showText(date ? this._formatValue(date) : text);
    calendarPopup.showPickersDates(this);
    return this;
  }

  /** @internal */
  protected _isAllowed(date: Date): boolean {
    return date >= this._oMinDate && date <= this._oMaxDate;
  }

  // Formats

  /**
   * Hook: parses a text in the value format, or with `inDisplayFormat` in the display format. There, the present date
   * tells the century of a year with two digits.
   */
  _parseValue(text: string, inDisplayFormat?: boolean): Date | DatePair | null {
    if (!inDisplayFormat) return this._getFormatter(false).parse(text);
    return this._getFormatter(true)._parseEntry(text, undefined, undefined, this.getDateValue() ?? undefined);
  }

  /** Hook: formats a date in the display format, or with `inValueFormat` in the value format. */
  _formatValue(date: MaybeDate, inValueFormat?: boolean | MaybeDate): string {
    return date ? String(this._getFormatter(!inValueFormat).format(date)) : "";
  }

  private _parseDate(text: string, inDisplayFormat: boolean): Date | null {
    const parsed = text && this._parseValue(text, inDisplayFormat);
    return isDateObject(parsed) ? parsed : null;
  }

  /** Formats the control's date, or dates, for the field. @internal */
  protected _formatDates(): string {
    return this._formatValue(this.getDateValue());
  }

  /** Formats the control's date, or dates, for `value`. @internal */
  protected _formatDatesAsValue(): string {
    return this._formatValue(this.getDateValue(), true);
  }

  /** Rewrites a text in the exact display format. Returns "" if it does not parse. @internal */
  protected _normalize(text: string): string {
    return this._formatValue(this._parseDate(text, true));
  }

  /** @internal */
  protected _getBoundType() {
    return boundDateType(this);
  }

  private _getFormat(forDisplay: boolean): string {
    const ownFormat = forDisplay ? this.getDisplayFormat() || "medium" : this.getValueFormat() || "short";
    return this._getBoundType()?.getOutputPattern() || ownFormat;
  }

  protected _getFormatter(forDisplay: boolean): DateFormat {
    const format = this._getFormat(forDisplay);
    const [usedFormat, cached] = forDisplay
      ? [this._sUsedDisplayPattern, this._sDisplayFormat]
      : [this._sUsedValuePattern, this._sValueFormat];
    if (cached && format === usedFormat) return cached;

    const formatter = createFormatter(format, Boolean(this._getBoundType()?.oOutputFormat.oFormatOptions.relative));
    if (forDisplay) [this._sUsedDisplayPattern, this._sDisplayFormat] = [format, formatter];
    else [this._sUsedValuePattern, this._sValueFormat] = [format, formatter];
    return formatter;
  }

  /** Drops the formatters when the bound type has replaced its own, as it does for another language. */
  private _followBoundType(): void {
    const typeFormat = this._getBoundType()?.oOutputFormat;
    if (typeFormat !== this._oTypeFormat) this._dropFormatters();
    this._oTypeFormat = typeFormat;
  }

  /**
   * Shows the date and the next calendar in the new language. `value` stays in the language in which models have had it so far,
   * or a text such as 03/04/2026 would become another date.
   * @internal
   */
  _handleLocalizationChange(): void {
    const hasNewText = this._hasNewText();
    this._sDisplayFormat = undefined;
    if (!hasNewText) this._showFormat();
    if (calendarPopup.isOpen(this)) return;
    this._oCalendar?.destroy();
    this._oCalendar = undefined;
  }

  private _dropFormatters(): void {
    this._sUsedDisplayPattern = this._sDisplayFormat = this._sUsedValuePattern = this._sValueFormat = undefined;
  }

  /** Returns the placeholder, or else the display pattern as a hint of what to type. */
  override _getPlaceholder(): string {
    return this.getPlaceholder() || this._getFormatter(true).oFormatOptions.pattern;
  }

  // The field

  /** @internal */
  _getFieldText(): string {
    return this._getField()?.value ?? "";
  }

  protected override _getTypedText(): string {
    return this._getFieldText();
  }

  override _hasNewText(): boolean {
    return this._getFieldText() !== this._getCommittedText();
  }

  protected override _isUpdatedWhileTyping(): boolean {
    return this._oText.isTyped() && ["value", ...DATE_HOLDERS].some((name) => isSetByModel(this, name));
  }

  /** Returns the text that the field shows when nothing has been typed since the last commit. @internal */
  _getCommittedText(): string {
    return this._bValid ? this._formatDates() : this._sRejectedText;
  }

  /** Converts a text, by default the field's, to the value format. Returns "" if it does not parse. */
  override _getInputValue(text?: string | number | null): string {
    return this._formatValue(this._parseDate(String(text ?? this._getFieldText()), true), true);
  }

  /** Shows the normal form of a text in the display format, and leaves the properties alone. */
  override updateDomValue(text?: string): this {
    this._writeField(this._normalize(text ?? this._getFieldText()), true);
    this._noteShownText();
    return this;
  }

  /** Writes a text into the field. A rejected text is remembered, so that a rendering shows it again. @internal */
  protected _showText(text: string): void {
    if (!this._bValid) this._sRejectedText = text;
    this._writeField(text);
  }

  /** Shows what the user has committed. @internal */
  protected _showEntry(text: string): void {
    this._showText(text);
    this._holdRejectedEntry();
  }

  /** Keeps a rejected entry for as long as the bound record stays. Call it again once that is stored in `value`. @internal */
  protected _holdRejectedEntry(): void {
    if (!this._bValid) this._oText.open();
  }

  /** Brings the field's text and its placeholder into the display format. */
  private _showFormat(): void {
    this._writeField(this._getCommittedText());
    if (this._bShowLabelAsPlaceholder) this.$("placeholder").text(this._getPlaceholder());
    else this.$("inner").attr("placeholder", this._getPlaceholder());
  }

  private _writeField(text: string, keepCaret = false): void {
    if (this._isUpdatedWhileTyping()) return;
    const field = this.getDomRef<TextField>("inner");
    if (field && field.value !== text) {
      const caret = field.selectionStart ?? 0;
      replaceText(field, text);
      if (keepCaret && field.selectionStart === field.selectionEnd) this.selectText(caret, caret);
      this._curpos = field.selectionStart ?? 0;
    }
    this._setLabelVisibility();
  }

  /** @internal */
  protected _moveCaretToEnd(): void {
    this._curpos = this._getFieldText().length;
    this.selectText(this._curpos, this._curpos);
  }

  /** Commits the field's text. A rejected one becomes `value` as it is. */
  override onChange(_event?: DomEvent): void {
    if (this._dropStrayText()) return;
    const typed = this._getFieldText();
    if (!this._isChangeable() || !this.getDomRef() || (this._bValid && typed === this._formatDates())) return;

    const parsed = this._parseDate(typed, true);
    const date = parsed && this._isAllowed(parsed) ? parsed : null;
    const valid = (this._bValid = !typed || date !== null);
    this._showEntry(date ? this._formatValue(date) : typed);

    const value = date ? this._formatValue(date, true) : typed;
    const isSameDate = !valid || showAlike(date, this.getDateValue(), (each) => this._formatValue(each));
    if (value === this._lastValue && isSameDate) return;
    this._origin = valid ? "dateValue" : "value";
    if (valid) this.setProperty("dateValue", date, true);
    storeTextOf(this, date, value);
    this._holdRejectedEntry();
    this._lastValue = value;
    this.fireChangeEvent(value, { valid });
    if (calendarPopup.isOpen(this)) this._showInCalendar(date);
  }

  // Keys

  /** Closes the calendar, or else drops what has been typed. With neither to do, the key is left to a popup around. */
  override onqelescape(event: ControlEvent): void {
    const hasTyped = this._getFieldText() !== this._getCommittedText();
    if (!hasTyped && !calendarPopup.isOpen(this)) return;
    event.setMarked();
    event.preventDefault();
    this._oPopup?.close();
    if (!hasTyped) return;
    this._writeField(this._getCommittedText(), true);
    this.onValueRevertedByEscape(this._lastValue);
  }

  onkeypress(event: ControlEvent): void {
    if (event.charCode && !this._isInEntries(String.fromCharCode(event.charCode))) event.preventDefault();
  }

  /** Tells whether a character can be part of what the field takes. @internal */
  protected _isInEntries(character: string): boolean {
    const formatter = this._getFormatter(true);
    return !formatter.sAllowedCharacters || formatter._isInEntries(character);
  }

  onqelpageup(event: ControlEvent): void {
    this._increaseDate(1, "day", event);
  }

  onqelpageupmodifiers(event: ControlEvent): void {
    this._increaseDate(1, unitOfModifiers(event), event);
  }

  onqelpagedown(event: ControlEvent): void {
    this._increaseDate(-1, "day", event);
  }

  onqelpagedownmodifiers(event: ControlEvent): void {
    this._increaseDate(-1, unitOfModifiers(event), event);
  }

  /** Steps the date, which may just have been typed. A rejected entry stays. */
  protected _increaseDate(amount: 1 | -1, unit: DateUnit, key: ControlEvent): void {
    key.preventDefault();
    this.onChange(key);
    const date = this.getDateValue();
    if (!date || !this._bValid || !this._isChangeable()) return;

    const caret = this.getFocusInfo().cursorPos;
    const time = stepDate(date, amount, unit).getTime();
    this.setDateValue(new Date(clamp(time, this._oMinDate.getTime(), this._oMaxDate.getTime())));
    this._curpos = caret;
    this.selectText(caret, caret);
    this.fireChangeEvent(this.getValue(), { valid: true });
  }

  // The calendar

  onqelshow(event: ControlEvent): void {
    calendarPopup._toggleOpen(this);
    event.preventDefault();
  }

  onqelhide(event: ControlEvent): void {
    this.onqelshow(event);
  }

  onclick(event: ControlEvent): void {
    if (isOnIcon(event)) calendarPopup._toggleOpen(this);
    else if (this._bMobile) calendarPopup._open(this);
  }

  override onfocusin(event: ControlEvent): void {
    super.onfocusin(event);
    if (this._bMobile && !isOnIcon(event) && !this._bFocusNoPopup) calendarPopup._open(this);
    this._bFocusNoPopup = undefined;
  }

  override applyFocusInfo(info: Partial<TextFocusInfo>): this {
    this._bFocusNoPopup = true;
    return super.applyFocusInfo(info);
  }

  /** Places the popup again: at the first opening the calendar's style sheet arrives late and changes its size. */
  onThemeChanged(): void {
    calendarPopup.reposition(this);
  }

  _fillDateRange(): void {
    this._showInCalendar(this.getDateValue());
  }

  private _showInCalendar(date: Date | null): void {
    this._oCalendar?.focusDate(date);
    this._oDateRange?.setStartDate(date && new Date(date));
  }

  /** Takes over the user's pick. */
  _selectDate(): void {
    const date = this._oCalendar?.getSelectedDates().at(0)?.getStartDate() ?? null;
    const former = this.getDateValue();
    calendarPopup.returnToField(this);
    if (!this._isChangeable()) return;

    // The same day again keeps its time.
    if (date?.toDateString() !== former?.toDateString()) {
      this.setDateValue(date && new Date(date));
      this.fireChangeEvent(this.getValue(), { valid: true });
      this._moveCaretToEnd();
    } else if (this._dropRejectedText()) {
      this.fireChangeEvent(this._formatDates(), { valid: true });
    }
  }

  /**
   * Replaces a rejected entry after the user has picked the date that the control holds. Tells whether there was one.
   * @internal
   */
  protected _dropRejectedText(): boolean {
    if (this._bValid || this._formatDates() === this._getFieldText()) return false;
    this._returnToDates();
    return true;
  }

  /** Replaces a rejected text, in `value` and in the field, by the dates that the control still holds. */
  private _returnToDates(): void {
    this._bValid = true;
    this._origin = "dateValue";
    this._storeValue(this._formatDatesAsValue(), this.getDateValue());
    this._showText(this._formatDates());
  }
}

function unitOfModifiers({ shiftKey, ctrlKey }: DomEvent): DateUnit {
  return shiftKey && !ctrlKey ? "month" : "year";
}

function isOnIcon({ target }: DomEvent): boolean {
  return target.classList.contains("qelUiIcon");
}
