import { declareClass, type Optional, published, typed } from "../../base/classes";
import { updateModelProperty } from "../../base/managed/valueFlow";
import Device from "../../kit/Device";
import { log } from "../../kit/log";
import { equal, getOwn } from "../../kit/objects";
import { isOpen, returnToField, showPickersDates } from "./calendarPopup";
import DatePicker, { type DatePair, type MaybeDate } from "./DatePicker";
import { formatLocaleData, showAlike } from "./formats";
import { delimiterOf, isInDelimiter, joinRange, splitRange } from "./rangeText";

const DEPRECATED_NAMES: Record<string, string> = { dateValue: "from", secondDateValue: "to" };

/**
 * A date picker for a period, from `dateValue` to `secondDateValue`; a single date is accepted too. `value` is the
 * field's text: there is no value format, and the type of a binding plays no part.
 */
@published
export default class DateRangeSelection extends declareClass(DatePicker, "qel.m.DateRangeSelection", {
  library: "qel.m",
  properties: {
    /** Stands between the two dates. If it is empty, the locale's delimiter does. */
    delimiter: { type: "string", group: "Misc", defaultValue: "-" },
    secondDateValue: { type: typed<Date>("object"), group: "Data" },
    /** @deprecated Use `dateValue`. */
    from: { type: typed<Date>("object"), group: "Misc", deprecated: true },
    /** @deprecated Use `secondDateValue`. */
    to: { type: typed<Date>("object"), group: "Misc", deprecated: true },
  },
  events: {
    /**
     * Fired for a new range, with `value`, `newValue` and `valid` too. After a rejected entry the dates are those from
     * before it.
     */
    change: { parameters: { from: { type: typed<Date>("object") }, to: { type: typed<Date>("object") } } },
  },
}) {
  private _sLocaleDelimiter?: string;

  override init(): void {
    super.init();
    this._bIntervalSelection = true;
  }

  // The value

  /** Sets both dates from a text in the display format. A text that is rejected stays in `value`, and empties the field. */
  override setValue(value: Optional<string | number>): this {
    if (value === this.getValue()) return this;
    this._storeValue(String(value ?? ""));
    this._origin = "value";
    return this._followValue();
  }

  protected override _followValue(): this {
    const dates = this._checkRange(this.getValue(), this._parseValue(this.getValue()));
    if (this._bValid) this._storeDates(dates);
    else log.warning("Value can not be converted to a valid dates", this.toString());
    this._showText(this._formatValue(...dates));
    this._showInOpenCalendar();
    return this;
  }

  override setDateValue(date: MaybeDate): this {
    if (equal(date, this.getDateValue())) return this;
    this._storeDate("dateValue", date);
    return this._showRange(date, this.getSecondDateValue());
  }

  override setSecondDateValue(date: MaybeDate): this {
    if (equal(date, this.getSecondDateValue())) return this;
    this._storeDate("secondDateValue", date);
    return this._showRange(this.getDateValue(), date);
  }

  /** Stores a property. A new date also goes to the model of `from` or `to`, which are never stored themselves. */
  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    const alias = getOwn(DEPRECATED_NAMES, name);
    const former = alias && this.getProperty(name);
    super.setProperty(name, value, suppressInvalidate);
    if (alias && !equal(this.getProperty(name), former))
      updateModelProperty(this, alias, this.getProperty(name), former);
    return this;
  }

  override setFrom(date: MaybeDate): this {
    return this.setDateValue(date);
  }

  override getFrom(): Date | null {
    return this.getDateValue();
  }

  override setTo(date: MaybeDate): this {
    return this.setSecondDateValue(date);
  }

  override getTo(): Date | null {
    return this.getSecondDateValue();
  }

  /** Stores the format, which has no effect: a range's `value` is in the display format. */
  override setValueFormat(format: Optional<string>): this {
    return this.setProperty("valueFormat", format, true);
  }

  override setDisplayFormat(format: Optional<string>): this {
    return this._changeNotation(() => super.setDisplayFormat(format));
  }

  override setDelimiter(delimiter: Optional<string>): this {
    return this._changeNotation(() => super.setDelimiter(delimiter));
  }

  /**
   * Changes the format or the delimiter and keeps the dates. A `value` that was set in the new notation is parsed
   * again.
   */
  private _changeNotation(change: () => void): this {
    if (this._bValid && this.getValue() === this._formatDates()) this._origin = "dateValue";
    change();
    return this._origin === "value" && this._parseValue(this.getValue())[0] ? this._followValue() : this;
  }

  private _showRange(first: MaybeDate, second: MaybeDate): this {
    const text = this._formatValue(first, second);
    this._storeValue(text);
    this._showText(text);
    this._showInOpenCalendar();
    return this;
  }

  private _storeDates([first, second]: DatePair): void {
    this.setProperty("dateValue", first, true);
    this.setProperty("secondDateValue", second, true);
  }

  /** Puts the dates of a text in order, or drops them if one is not allowed. Sets `_bValid`. */
  private _checkRange(text: string, parsed: DatePair): DatePair {
    const dates = this._dateRangeValidityCheck(...parsed);
    this._bValid = !text || Boolean(dates[0]);
    return dates;
  }

  private _dateRangeValidityCheck(first?: MaybeDate, second?: MaybeDate): DatePair {
    if ([first, second].some((date) => date && !this._isAllowed(date))) return [];
    return first && second && first > second ? [second, first] : [first, second];
  }

  // The text

  private _getDelimiter(): string {
    return this.getDelimiter() || (this._sLocaleDelimiter ??= delimiterOf(formatLocaleData().getIntervalPattern()));
  }

  protected override _getBoundType(): undefined {
    return undefined;
  }

  /**
   * Parses a range's text. Returns no dates if either does not parse. In an entry, the present dates tell the century of
   * years with two digits.
   */
  override _parseValue(text: string, isEntry = false): DatePair {
    const formatter = this._getFormatter(true);
    const known = [this.getDateValue(), this.getSecondDateValue()];
    const dates = splitRange(text, this._getDelimiter()).map((piece, index) =>
      isEntry
        ? formatter._parseEntry(piece, undefined, undefined, known.at(index) ?? undefined)
        : formatter.parse(piece),
    );
    return dates.length <= 2 && dates.every(Boolean) ? [dates[0], dates[1]] : [undefined, undefined];
  }

  /** Parses an entry. A date whose text the user has left alone stays as it is, with its century and time. */
  private _parseEntry(text: string): DatePair {
    const pieces = splitRange(text, this._getDelimiter());
    const [first, second] = this._parseValue(text, true);
    const unlessEdited = (held: MaybeDate, parsed: MaybeDate, piece: string) =>
      parsed && piece === this._formatValue(held) ? held : parsed;
    return [
      unlessEdited(this.getDateValue(), first, pieces[0]),
      unlessEdited(this.getSecondDateValue(), second, pieces[1]),
    ];
  }

  override _formatValue(first?: MaybeDate, second?: MaybeDate): string {
    return joinRange(super._formatValue(first), super._formatValue(second), this._getDelimiter());
  }

  protected override _formatDates(): string {
    return this._formatValue(this.getDateValue(), this.getSecondDateValue());
  }

  protected override _formatDatesAsValue(): string {
    return this._formatDates();
  }

  protected override _normalize(text: string): string {
    return this._formatValue(...this._parseValue(text));
  }

  override _getInputValue(text?: string | number | null): string {
    return this._normalize(String(text ?? this._getFieldText()));
  }

  override _getPlaceholder(): string {
    const single = super._getPlaceholder();
    return this.getPlaceholder() || joinRange(single, single, this._getDelimiter());
  }

  protected override _isInEntries(character: string): boolean {
    return super._isInEntries(character) || isInDelimiter(character, this._getDelimiter());
  }

  /** Takes up the new language, unless a model has `value`, which is the field's text, in the former one. @internal */
  override _handleLocalizationChange(): void {
    if (this.isBound("value")) return;
    super._handleLocalizationChange();
    if (this._bValid) this._storeValue(this._formatDates());
  }

  /** Does nothing: a range leaves the paging keys to the browser. */
  protected override _increaseDate(): void {}

  override onChange(): void {
    if (this._dropStrayText()) return;
    const typed = this._getFieldText();
    if (!this._isChangeable() || !this.getDomRef() || typed === this._getCommittedText()) return;
    const dates = this._checkRange(typed, this._parseEntry(typed));
    const text = this._bValid ? this._formatValue(...dates) : typed;
    this._showEntry(text);
    const isHeld = (held: Date | null, index: number) =>
      showAlike(dates[index] ?? null, held, (date) => this._formatValue(date));
    const areSameDates = !this._bValid || [this.getDateValue(), this.getSecondDateValue()].every(isHeld);
    if (text === this._lastValue && areSameDates) return;

    this._origin = this._bValid ? "dateValue" : "value";
    this.setProperty("value", text, true);
    if (this._bValid) this._storeDates(dates);
    else this._holdRejectedEntry();
    this._lastValue = text;
    if (isOpen(this)) this._followInCalendar();
    this._fireChange(this._bValid);
  }

  private _fireChange(valid: boolean): void {
    this.fireChangeEvent(this.getValue(), { from: this.getDateValue(), to: this.getSecondDateValue(), valid });
  }

  // The calendar

  override _fillDateRange(): void {
    super._fillDateRange();
    const end = this.getSecondDateValue();
    this._oDateRange?.setEndDate(end && new Date(end));
  }

  /** Shows dates that were set from outside, unless the user has picked the first day of a range and is about to end it. */
  private _showInOpenCalendar(): void {
    const isBegun = this._oDateRange?.getStartDate() && !this._oDateRange.getEndDate();
    if (!isBegun) showPickersDates(this);
  }

  /** Updates the open calendar, and turns it to whichever date has changed. */
  private _followInCalendar(): void {
    const [start, end] = [this.getDateValue(), this.getSecondDateValue()];
    if (!equal(start, this._oDateRange?.getStartDate())) this._oCalendar?.focusDate(start);
    if (!equal(end, this._oDateRange?.getEndDate())) this._oCalendar?.focusDate(end);
    this._oDateRange?.setStartDate(start && new Date(start)).setEndDate(end && new Date(end));
  }

  /** Takes over the picked range once it has both dates. */
  override _selectDate(): void {
    const range = this._oCalendar?.getSelectedDates().at(0);
    const [start, end] = [range?.getStartDate(), range?.getEndDate()];
    if (!start || !end) return;
    const isNew = !equal([start, end], [this.getDateValue(), this.getSecondDateValue()]);
    returnToField(this);
    if (!this._isChangeable()) return;

    if (isNew) {
      this._bValid = true;
      this._storeDates([new Date(start), new Date(end)]);
      this._showRange(start, end)._fireChange(true);
      this._moveCaretToEnd();
    } else if (this._dropRejectedText()) {
      this._fireChange(true);
    }
    if (Device.browser.mobile) blurToKeepKeyboardAway();
  }
}

function blurToKeepKeyboardAway(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
