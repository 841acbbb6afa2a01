/*
 * Lays out twelve month cells as a grid and lets the user pick one with a press or the select key.
 * Both routes store the month through `_selectMonth`, which changes the existing cells without a
 * rendering, and then fire `select`. After a rendering the keyboard delegate receives the new
 * cells, and the wide names are measured unless that has been done already. The renderer reads the
 * outcome from `_bLongMonth` and `_bNamesLengthChecked`, so later renderings start with names that
 * fit.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import { isSetByModel } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import type ItemNavigation from "../../core/delegate/ItemNavigation";
import type { NavigationParameters } from "../../core/delegate/ItemNavigation";
import type LocaleData from "../../core/LocaleData";
import type { NameWidth } from "../../core/LocaleData";
import { focusReturnsTo } from "../../core/rendering/keptFocus";
import type { ControlEvent } from "../../kit/events";
import { addGridNavigation, cellsOf, isPress, isTooNarrow, keepPopupOpen } from "./grid";
import { InheritedLocale } from "./locale";

/** The twelve months, which a calendar lays over its days. */
@published
export default class MonthPicker extends declareClass(Control, "qel.ui.unified.calendar.MonthPicker", {
  library: "qel.ui.unified",
  properties: {
    /** The selected month, from 0 for January to 11. */
    month: { type: "int", group: "Misc", defaultValue: 0, returnsNothing: true },
  },
  events: {
    /** The user has picked a month. */
    select: {},
  },
}) {
  /**
   * Both the markup's rows and the keyboard delegate's columns are taken from this number, so the
   * arrow keys follow what is on screen.
   */
  _iColumns!: number;
  _bNamesLengthChecked?: boolean;
  /** Whether the wide month names fit. */
  _bLongMonth?: boolean;
  /** Set by a calendar that handles theme changes for the picker. */
  _bNoThemeChange?: boolean;
  private _oLocale!: InheritedLocale;
  private _oItemNavigation?: ItemNavigation;

  override init(): void {
    this._iColumns = 3;
    this._oLocale = new InheritedLocale(this);
  }

  override exit(): void {
    this._oItemNavigation?.destroy();
  }

  override onAfterRendering(): void {
    this._initItemNavigation();
    this._checkNamesLength();
  }

  /** Selects the month's cell in place, and focuses it. A month that comes from a model leaves the focus alone. */
  override setMonth(value: Optional<number>): void {
    const month = this.validateProperty("month", value);
    if (month < 0 || month > 11) throw new Error(`Property month must be between 0 and 11; ${this.toString()}`);
    // This path returns before `focusItem`, and it does not suppress the rendering that the
    // property change may cause.
    if (isSetByModel(this, "month")) return void this.setProperty("month", month);
    this._selectMonth(month);
    this._oItemNavigation?.focusItem(month);
  }

  override getFocusDomRef(): HTMLElement | null {
    return this._oItemNavigation?.getFocusedDomRef() ?? null;
  }

  _getLocale(): string {
    return this._oLocale.getTag();
  }

  _getLocaleData(): LocaleData {
    return this._oLocale.getData();
  }

  /**
   * The arrow keys move the focus without changing the month, so the focused cell decides here.
   * The property is set before the event, which lets a listener read the new month.
   */
  onqelselect(event: ControlEvent): void {
    event.preventDefault();
    this._selectMonth(this._oItemNavigation?.getFocusedIndex() ?? this.getMonth());
    this.fireSelect();
  }

  onThemeChanged(): void {
    if (this._bNoThemeChange || !this._oItemNavigation) return;
    // Clearing the flag makes `_checkNamesLength` measure again. The wide names must be back in
    // the cells by then, since abbreviated ones could fit where wide ones do not.
    this._bNamesLengthChecked = undefined;
    this._bLongMonth = false;
    this._showNames("wide");
    this._checkNamesLength();
  }

  private _getCells(): HTMLElement[] {
    return cellsOf(this, "qelUiCalMonth");
  }

  private _initItemNavigation(): void {
    const cells = this._getCells();
    // Read before the delegate gets its new cells and index. If the focus is not coming back to
    // the picker, the selected month's cell is used instead.
    const focused = focusReturnsTo(this.getDomRef()) ? this._oItemNavigation?.getFocusedIndex() : undefined;
    const pick = (report: NavigationParameters) => this._pickOnPress(report);
    // The delegate is created once and kept over renderings, so the listeners are not attached
    // twice.
    this._oItemNavigation ??= addGridNavigation(this, { AfterFocus: pick, FocusAgain: pick });
    this._oItemNavigation
      .setRootDomRef(this.getDomRef())
      .setItemDomRefs(cells)
      .setCycling(true)
      .setColumns(this._iColumns, false)
      .setFocusedIndex(focused ?? this.getMonth())
      .setPageSize(cells.length);
  }

  /**
   * Focus reports also come from keys, and `isPress` lets only the main mouse button through.
   * Listening to `FocusAgain` as well covers a press on the cell that already has the focus.
   */
  private _pickOnPress({ index, event }: NavigationParameters): void {
    if (!isPress(event)) return;
    this._selectMonth(index);
    this.fireSelect();
    keepPopupOpen(event);
  }

  private _selectMonth(month: number): void {
    this._getCells().forEach((cell, index) => cell.classList.toggle("qelUiCalMonthSel", index === month));
    this.setProperty("month", month, true);
  }

  private _checkNamesLength(): void {
    if (this._bNamesLengthChecked) return;
    const cells = this._getCells();
    // One name that is too wide shortens all twelve, so the grid does not mix both forms.
    this._bLongMonth = !cells.some(isTooNarrow);
    this._bNamesLengthChecked = true;
    if (this._bLongMonth) return;

    // The label has to be taken while the cell still holds the wide name, because the next step
    // overwrites the text.
    for (const cell of cells) cell.setAttribute("aria-label", cell.textContent);
    this._showNames("abbreviated");
  }

  private _showNames(width: NameWidth): void {
    const names = this._getLocaleData().getMonthsStandAlone(width);
    this._getCells().forEach((cell, month) => (cell.textContent = names[month]));
  }
}
