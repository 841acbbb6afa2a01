import { declareClass, type Optional, published, typed } from "../../base/classes";
import { closePicker, openPicker } from "../../base/managed/atWork";
import type { PropertyBindingInfo } from "../../base/ManagedObject";
import DateFormat from "../../core/format/DateFormat";
import { isLost, watchAnchor } from "../../core/popup/anchoring";
import { scrollIntoSight } from "../../core/popup/sight";
import { getNextZIndex } from "../../core/popup/stacking";
import Device from "../../kit/Device";
import { containsOrEquals, firstFocusable, focus, lastFocusable } from "../../kit/dom";
import { encodeHTML } from "../../kit/encoders";
import { type ControlEvent, hasModifier } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { log } from "../../kit/log";
import { equal } from "../../kit/objects";
import type PropertyBinding from "../../model/PropertyBinding";
import { $, type DomEvent, type ElementSet } from "../../platform/dom";
import Reelpick, { type Settings } from "../../platform/reelpick/Reelpick";
import {
  boundDateType,
  dateInModel,
  formatsFirst,
  storeTextOf,
  type Origin,
  showAlike,
  takeFromModel,
} from "../datePicker/formats";
import type { DateTimeInputType } from "../enums";
import InputBase from "../input/InputBase";
import InstanceManager from "../instanceManager/InstanceManager";
import { isDate } from "../shared/dates";
import { joinEnclosingPopup } from "./enclosingPopup";
import { convertDatePattern, convertTimePattern, needsRewriting, toLongDatePattern, withoutLiterals } from "./patterns";
import { BASE_SETTINGS, DEFAULT_PATTERNS, SCROLLER_DEFAULTS, THEME_CLASS } from "./scrollerSetup";

const RESIZE = `resize.${THEME_CLASS}`;
const SCROLLER_KEYS = "keydown.reel";
/** How many pixels of the window's width the dialog leaves free. */
const WINDOW_MARGIN = 22;
/** In a window with a side below this many pixels, date and time together get only the fewest rows. */
const SMALL_WINDOW = 360;
const FEWEST_ROWS = 3;

const formatOf = (pattern: string) => DateFormat.getDateInstance({ pattern });

/** A field for a date, a time or both, which the user changes in a dialog of wheels. */
@published
export default class DateTimeInput extends declareClass(InputBase, "qel.m.DateTimeInput", {
  library: "qel.m",
  properties: {
    type: { type: "qel.m.DateTimeInputType", group: "Data", defaultValue: "Date" },
    /** The pattern of the field's text; by default the locale's for the type. */
    displayFormat: { type: "string", group: "Appearance" },
    /** The pattern of `value`; by default the locale's short one for the type. */
    valueFormat: { type: "string", group: "Data" },
    dateValue: { type: typed<Date>("object"), group: "Data" },
  },
  events: {
    /** The user has picked another value. It is also passed as `newValue` and `newDateValue`. */
    change: { parameters: { value: { type: "string" }, dateValue: { type: typed<Date | null>("object") } } },
  },
}) {
  private _origin!: Origin;
  /** Whether the scroller's text has to be rewritten for the dialog's header. */
  private _reformat?: boolean;
  /** What is to be undone when the open dialog closes. */
  private _aDialogCleanups!: (() => unknown)[];

  override init(): void {
    super.init();
    this._origin = "value";
    this._aDialogCleanups = [];
  }

  override applySettings(settings?: object | null, scope?: object): this {
    return super.applySettings(formatsFirst(settings), scope);
  }

  override exit(): void {
    this._destroyCustomPicker();
    super.exit();
  }

  override onBeforeRendering(): void {
    // Open wheels stay, and are handed to the scroller of the new field.
    const keepsWheels = InstanceManager.isDialogOpen(this) && this.getVisible();
    if (!keepsWheels) this._destroyCustomPicker();
    super.onBeforeRendering();
  }

  override onAfterRendering(): void {
    const former = this._$input?.reelpick("getInst");
    super.onAfterRendering();
    this._$input?.reelpick(this._getScrollerConfig());
    this._showValue();
    if (former) this._$input?.reelpick("succeed", former);
  }

  override setWidth(width: Optional<string>): this {
    return super.setWidth(width || "100%");
  }

  override getWidth(): string {
    return super.getWidth() || "100%";
  }

  // The value

  /** Sets the date from a text in the value format. "now", in upper or lower case, sets the current date and time. */
  override setValue(value: Optional<string | number>): this {
    const text = String(this.validateProperty("value", value));
    if (text.toLowerCase() === "now") return this.setDateValue(new Date());
    if (text === this.getValue()) return this;
    this._origin = "value";
    this.setProperty("value", text);
    return this._followOrigin();
  }

  /** Sets the date, and `value` with it. Ignores null: set an empty `value` to clear the field. */
  override setDateValue(date: Optional<Date>): this {
    if (!date || date === this.getDateValue()) return this;
    this._isDate(date);
    return this._storeDate(date);
  }

  /** Takes a value from the model. Unlike `setDateValue`, it clears the field if there is no date. */
  override updateProperty(name: string): void {
    takeFromModel(this, () => {
      super.updateProperty(name);
      const binding = name === "dateValue" && this.getBinding<PropertyBinding>(name);
      if (binding && !binding.getExternalValue() && this._origin === "dateValue") this._storeDate(null);
      const modelDate = name === "value" ? dateInModel(this) : undefined;
      if (modelDate && !equal(modelDate, super.getDateValue())) this._storeDate(modelDate);
    });
  }

  private _storeDate(date: Date | null): this {
    this._origin = "dateValue";
    this.setProperty("dateValue", date);
    return this._followOrigin();
  }

  /** Derives the other of `value` and `dateValue` from the one that was set last. */
  private _followOrigin(): this {
    const date = this.getDateValue();
    if (this._origin === "dateValue") storeTextOf(this, date, this._formatForValue(date));
    else if (date || !this.getValue()) this.setProperty("dateValue", date, true);
    return this;
  }

  override setType(type: Optional<DateTimeInputType>): this {
    return super.setType(type)._followOrigin();
  }

  override setValueFormat(format: Optional<string>): this {
    return super.setValueFormat(format)._followOrigin();
  }

  /** Binds a property. A date type in the binding of `value` changes the patterns, so the wheels are set up again. */
  override _bindProperty(name: string, info: PropertyBindingInfo): void {
    super._bindProperty(name, info);
    if (name === "value" && this._getFormatFromBinding()) this.invalidate();
  }

  override getDateValue(): Date | null {
    if (this._origin === "dateValue") return super.getDateValue();
    return dateInModel(this) ?? formatOf(this.getValueFormat()).parse(this.getValue());
  }

  override getDisplayFormat(): string {
    return this._getFormatFromBinding() || super.getDisplayFormat() || DEFAULT_PATTERNS[this.getType()].display;
  }

  override getValueFormat(): string {
    return this._getFormatFromBinding() || super.getValueFormat() || DEFAULT_PATTERNS[this.getType()].value;
  }

  private _isDate(value: unknown): void {
    if (isDate(value)) return;
    throw new Error(`Type Error: Expected a date object for property dateValue of ${this.toString()}`);
  }

  private _getFormatFromBinding(): string | undefined {
    return boundDateType(this)?.getOutputPattern();
  }

  private _formatForValue(date: Date | null): string {
    return date ? String(formatOf(this.getValueFormat()).format(date)) : "";
  }

  private _formatForDisplay(date: Date): string {
    return String(formatOf(this.getDisplayFormat()).format(date));
  }

  private _showValue(): void {
    const date = this.getDateValue();
    if (date) {
      this._isDate(date);
      this._$input?.reelpick("setDate", date, false);
    } else if (this.getValue()) {
      const mismatch = `${this.getValue()} does not match with valueFormat ${this.getValueFormat()}`;
      log.error(`Format Error: value property ${mismatch} of ${this.toString()}`);
      // A model keeps its text, which a format that is yet to come may read.
      if (!this.isBound("value")) this.setProperty("value", "", true);
    }
    this._setInputValue(date ? this._formatForDisplay(date) : "");
  }

  private _setInputValue(text: string): void {
    this._$input?.val(text);
    this._lastValue = text;
    this._setLabelVisibility();
  }

  /** Commits the field if its text has changed. A value that is set but not yet rendered thus stays. */
  override onChange(event?: Partial<DomEvent>): void {
    if (this.getDomRef() && this._getInputValue() !== this._lastValue) this._commit(event);
  }

  /** Stores the scroller's date, or none if the field is empty. Fires `change` if there is an event. */
  private _commit(event?: Partial<DomEvent>): void {
    const date = this._getInputValue() ? this._getScrollerDate() : null;
    this._setInputValue(date ? this._formatForDisplay(date) : "");

    const value = this._formatForValue(date);
    const isSameDate = showAlike(date, this.getDateValue(), (each) => this._formatForDisplay(each));
    if (value === this.getValue() && isSameDate) return;
    this._origin = "dateValue";
    this.setProperty("dateValue", date, true);
    storeTextOf(this, date, value);
    if (event && event.type !== "focus") this.fireChangeEvent(value, { dateValue: date, newDateValue: date });
  }

  private _getScrollerDate(): Date | null {
    const date = this._$input?.reelpick("getDate");
    if (this.getType() === "Date") date?.setHours(0, 0, 0, 0);
    return isDate(date) ? date : null;
  }

  // The field

  override onfocusin(): void {
    this.$().addClass("qelMFocus");
    this._setLabelVisibility();
    this.openValueStateMessage();
  }

  onqelshow(event: ControlEvent): void {
    this._$input?.reelpick("show");
    event.preventDefault();
    event.setMarked();
  }

  onqelhide(event: ControlEvent): void {
    this.onqelshow(event);
  }

  /** On touch devices, the field keeps the focus while the dialog is open. */
  override onqelescape(event: ControlEvent): void {
    if (!InstanceManager.isDialogOpen(this)) return super.onqelescape(event);
    event.preventDefault();
    event.setMarked();
    this.close();
  }

  /** Closes the dialog without taking over what its wheels show. */
  close(): void {
    this._$input?.reelpick("hide");
  }

  private _destroyCustomPicker(): void {
    this.close();
    this._$input?.reelpick("destroy");
  }

  // The scroller's settings

  _getScrollerConfig(): Partial<Settings> {
    const settings: Partial<Settings> = {
      ...BASE_SETTINGS,
      ...this._getPatternSettings(),
      preset: this.getType().toLowerCase(),
      showOnFocus: false,
      showOnTap: true,
      disabled: !this.getEnabled() || !this.getEditable(),
      onMarkupReady: (root) => this._prepareDialog(root),
      onShow: (root) => this._attendDialog(root),
      onClose: () => this._releaseDialog(),
      onSelect: () => this._commit({}),
    };
    this._reformat = needsRewriting(settings.dateFormat ?? settings.timeFormat ?? "");
    if (this._reformat && BASE_SETTINGS.headerText !== false) {
      settings.headerText = (text) => this._setScrollerHeader(text);
    }
    return settings;
  }

  private _getPatternSettings(): Partial<Settings> {
    if (this.getType() === "Time") {
      const timeFormat = this._convertTimePattern();
      return { dateOrder: "", timeFormat, timeWheels: withoutLiterals(timeFormat).replace(/[^hisa]/gi, "") };
    }
    const hasTime = this.getType() === "DateTime";
    const dateFormat = this._convertDatePattern(hasTime ? this._convertTimePattern() : undefined);
    const dateOrder = this._getLongDatePattern(withoutLiterals(dateFormat)).replace(/[^ymd ]/gi, "");
    if (!hasTime) return { dateFormat, dateOrder, timeWheels: "" };
    // One pattern holds both, in the locale's order.
    return {
      dateFormat,
      dateOrder,
      timeWheels: dateFormat,
      timeFormat: "",
      separator: "",
      rows: this._getRowForDateTime(),
    };
  }

  _convertDatePattern(pattern?: string): string {
    return convertDatePattern(pattern || this.getDisplayFormat());
  }

  _convertTimePattern(pattern?: string): string {
    return convertTimePattern(pattern || this.getDisplayFormat());
  }

  _getLongDatePattern(pattern?: string): string {
    return toLongDatePattern(pattern || this.getDisplayFormat());
  }

  _getRowForDateTime(): number {
    const rows = BASE_SETTINGS.rows || SCROLLER_DEFAULTS?.rows || FEWEST_ROWS;
    return Math.min(innerWidth, innerHeight) < SMALL_WINDOW ? FEWEST_ROWS : Math.max(rows, FEWEST_ROWS);
  }

  /** Returns the header's markup: the scroller's text in the display pattern, or unchanged if it cannot be read. */
  _setScrollerHeader(valueText: string): string {
    const settings = this._$input?.reelpick("getInst")?.settings;
    const pattern = this.getType() === "Time" ? settings?.timeFormat : settings?.dateFormat;
    try {
      return encodeHTML(this._formatForDisplay(Reelpick.parseDate(pattern ?? "", valueText, settings)));
    } catch {
      return $("<div>").text(valueText).html();
    }
  }

  // The open dialog

  private _prepareDialog(root: ElementSet): void {
    this._restrictMaxWidth(root);
    root.addClass(THEME_CLASS + this.getType()).css("zIndex", getNextZIndex());
    if (BASE_SETTINGS.headerText !== false) root.addClass(`${THEME_CLASS}Hdr`);
    this._aDialogCleanups.push(joinEnclosingPopup(this.$(), root[0], () => this.close()));
  }

  _restrictMaxWidth(root: ElementSet): void {
    root.find(".reelBody").css("maxWidth", `${document.documentElement.clientWidth - WINDOW_MARGIN}px`);
  }

  _handleResize(): void {
    this._restrictMaxWidth($(`.${THEME_CLASS}`));
    const field = this.getDomRef();
    if (field) scrollIntoSight(field);
  }

  private _attendDialog(root: ElementSet): void {
    // Internet Explorer reports the focus twice.
    if (Device.browser.msie && InstanceManager.isDialogOpen(this)) return;
    openPicker(this, this);
    InstanceManager.addDialogInstance(this);
    $(window).on(RESIZE, () => this._handleResize());
    $(window).off(SCROLLER_KEYS);
    root.on(SCROLLER_KEYS, (event: DomEvent) => this._handleBtnKeyDown(event));
    this._aDialogCleanups.push(watchAnchor(() => this._followField()));
    if (BASE_SETTINGS.display === "bubble") this._watchOutsidePresses();
    if (Device.system.desktop) this._addKeyboardSupport(root);
  }

  /** Removes the listeners outside the closed dialog. Those on the dialog went with its nodes. */
  private _releaseDialog(): void {
    closePicker(this);
    InstanceManager.removeDialogInstance(this);
    $(window).off(RESIZE);
    for (const cleanUp of this._aDialogCleanups.splice(0)) cleanUp();
  }

  /** Keeps the dialog at the field, or closes it if a parent has hidden or removed the field. */
  private _followField(): void {
    if (isLost(this.getDomRef())) this.close();
    else this._$input?.reelpick("position");
  }

  private _watchOutsidePresses(): void {
    const type = Device.support.touch ? "touchstart" : "mousedown";
    const listener = (event: Event) => this._autoClose(event);
    document.addEventListener(type, listener, { capture: true, passive: false });
    this._aDialogCleanups.push(() => document.removeEventListener(type, listener, true));
  }

  /** Closes the dialog on a press outside it. Swallows a press on the field, which would open it again at once. */
  _autoClose(event: Event): void {
    const body = document.querySelector(`.${THEME_CLASS} .reelBody`);
    if (containsOrEquals(this.getDomRef(), event.target)) {
      event.stopPropagation();
      event.preventDefault();
    } else if (body && !containsOrEquals(body, event.target)) {
      this.close();
    }
  }

  _handleBtnKeyDown(event: DomEvent): void {
    const { keyCode, target } = event;
    if (keyCode !== KeyCodes.ENTER && keyCode !== KeyCodes.ESCAPE && keyCode !== KeyCodes.F4) return;
    const isOnCancel = keyCode === KeyCodes.ENTER && $(target).closest(".reelCancel").length > 0;
    // The rest of the keystroke would reach the field, which gets the focus.
    event.preventDefault();
    this._$input?.reelpick(isOnCancel || keyCode === KeyCodes.ESCAPE ? "cancel" : "select");
  }

  /** Focuses the first wheel, lets the arrow keys move between wheels, and keeps Tab inside the dialog. */
  private _addKeyboardSupport(root: ElementSet): void {
    const container = root.find(".reelWheels");
    const buttons = root.find(".reelButtons");
    const catcher = (className: string) => $(`<span class="${className}" tabindex="0"></span>`);
    container.before(catcher("qelMFirstFE").on("focusin", this._getFocusInHandler(buttons, false)));
    buttons.after(catcher("qelMLastFE").on("focusin", this._getFocusInHandler(container, true)));

    focus(firstFocusable(container[0]));
    root.on("click", ({ target }: DomEvent) => void focus(target.closest<HTMLElement>(".reelWheel")));
    root.on("keydown", this._getKeyDownHandler(container.find(".reelWheel")));
  }

  _getFocusInHandler(container: ElementSet, first: boolean): () => void {
    return () => void focus((first ? firstFocusable : lastFocusable)(container[0]));
  }

  _getKeyDownHandler(wheels: ElementSet): (event: DomEvent) => void {
    return (event) => {
      const { keyCode, altKey, shiftKey, ctrlKey } = event;
      const isVertical = keyCode === KeyCodes.ARROW_UP || keyCode === KeyCodes.ARROW_DOWN;
      if (isVertical && altKey && !shiftKey && !ctrlKey) this._$input?.reelpick("select");
      else if (!hasModifier(event)) focus(wheelForKey(wheels.get(), keyCode));
    };
  }
}

function wheelForKey(wheels: HTMLElement[], keyCode: number): HTMLElement | undefined {
  const focused = wheels.findIndex((wheel) => wheel === document.activeElement);
  const index = {
    [KeyCodes.ARROW_RIGHT]: focused + 1,
    [KeyCodes.ARROW_LEFT]: focused - 1,
    [KeyCodes.HOME]: 0,
    [KeyCodes.END]: -1,
  }[keyCode];
  return index === undefined ? undefined : wheels.at(index % wheels.length);
}
