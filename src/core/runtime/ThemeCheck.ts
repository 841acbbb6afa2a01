import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import { includeStyleSheet } from "../../kit/includes";
import { log } from "../../kit/log";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { dictionary } from "../../kit/objects";
import type Core from "../Core";
import Global from "./Global";
import {
  CONTINUATION_ATTRIBUTE,
  currentRules,
  findLink,
  isApplied,
  READY_ATTRIBUTE,
  THEME_LINK_PREFIX,
} from "./themeLinks";

const POLL_INTERVAL = 2;
const OLD_EXPLORER_RULE_LIMIT = 4095;

// Pages may change the limit at any time; 0 switches the check off.
Global._maxThemeCheckCycles = 100;
const maxCycles = () => Number(Global._maxThemeCheckCycles);

/** Polls the style sheets of the loaded libraries and lets the core fire `ThemeChanged` once all are in force. */
@published
export default class ThemeCheck extends declareClass(BaseObject, "qel.ui.core.ThemeCheck") {
  /** True once a check has found the sheets applied, or has given up. */
  static themeLoaded = false;

  static checkStyle = isApplied;

  private readonly _oCore: Core;
  /** The selector by which a library's sheet asks for the custom sheet, and the id of that sheet's link. */
  private readonly _CUSTOMCSSCHECK = /\.qelUiThemeDesignerCustomCss/i;
  private readonly _CUSTOMID = "qel-ui-core-customcss";
  private _iCount = 0;
  private _sThemeCheckId: TimerId | undefined;
  private _customCSSAdded = false;
  /** The theme for which it is settled whether there is a custom sheet. */
  private _themeCheckedForCustom: string | undefined;
  /** The library that each added continuation sheet belongs to. */
  private _mAdditionalLibCss = dictionary<{ name: string }>();

  constructor(core: Core) {
    super();
    this._oCore = core;
  }

  override getInterface(): this {
    return this;
  }

  /**
   * Starts a check, in place of a running one. With `onlyIfPending` no event is fired when the sheets are applied
   * already, unless the replaced check still owed one; `force` checks even while the check is switched off.
   */
  fireThemeChangedEvent(onlyIfPending = false, force = false): void {
    const isEventOwed = !onlyIfPending || this._sThemeCheckId !== undefined;
    this.clear();
    if (maxCycles() > 0 || force) this.delayedCheckTheme(isEventOwed);
    else this.finish(isEventOwed);
  }

  private clear(): void {
    ThemeCheck.themeLoaded = false;
    clearDelayedCall(this._sThemeCheckId);
    this._sThemeCheckId = undefined;
    this._iCount = 0;
    this._mAdditionalLibCss = dictionary();
  }

  private delayedCheckTheme(isEventOwed: boolean): void {
    const isLastCycle = ++this._iCount > maxCycles();
    if (!this.checkTheme() && !isLastCycle) {
      this._sThemeCheckId = delayedCall(POLL_INTERVAL, this, () => this.delayedCheckTheme(true));
      return;
    }
    if (isLastCycle && this._iCount > 1) log.warning("ThemeCheck: max. check cycles reached.");
    this.finish(isEventOwed);
  }

  private finish(isEventOwed: boolean): void {
    this.clear();
    ThemeCheck.themeLoaded = true;
    if (isEventOwed) this._oCore.fireThemeChanged({ theme: this._oCore.getConfiguration().getTheme() });
  }

  private checkTheme(): boolean {
    const theme = this._oCore.getConfiguration().getTheme();
    const awaitsCustomSheet = this._customCSSAdded && this._themeCheckedForCustom === theme;
    const areApplied = (sheets: object) => Object.keys(sheets).every((name) => this.checkSheet(name, theme));
    const isComplete =
      (!awaitsCustomSheet || isApplied(this._CUSTOMID, true)) &&
      areApplied(this._oCore.getLoadedLibraries()) &&
      areApplied(this._mAdditionalLibCss);

    if (isComplete) this._themeCheckedForCustom = theme;
    else log.debug("ThemeCheck: Theme not yet applied.");
    return isComplete;
  }

  /** Returns whether a library's sheet is applied, and calls for no further one. */
  private checkSheet(name: string, theme: string): boolean {
    if (!isApplied(THEME_LINK_PREFIX + name, true)) return false;
    if (isExplorerBefore(10)) this.continueSheetOnOldExplorer(name);
    if (this._themeCheckedForCustom === theme) return true;

    if (!this.checkCustom(name)) {
      this.removeCustomSheet();
      return true;
    }
    includeStyleSheet(`${this._oCore._getThemePath("qel.ui.core", theme)}custom.css`, this._CUSTOMID);
    this._customCSSAdded = true;
    this._themeCheckedForCustom = theme;
    log.warning("ThemeCheck delivered custom CSS needs to be loaded, Theme not yet applied");
    return false;
  }

  /**
   * Returns whether the theme asks for "custom.css", by a marker in one of the first two rules of a library's sheet.
   */
  private checkCustom(library: string): boolean {
    const rules = currentRules(findLink(THEME_LINK_PREFIX + library));
    if (rules.length === 0) log.warning(`Custom check: Failed retrieving a CSS rule from stylesheet ${library}`);
    const isMarker = (rule?: CSSRule) => rule instanceof CSSStyleRule && this._CUSTOMCSSCHECK.test(rule.selectorText);
    return isMarker(rules[0]) || isMarker(rules[1]);
  }

  private removeCustomSheet(): void {
    const link = findLink(this._CUSTOMID);
    link?.remove();
    if (link) log.debug("Custom CSS removed");
    this._customCSSAdded = false;
  }

  /** Links the file with the remaining rules, if a sheet is exactly as long as the browser allows. */
  private continueSheetOnOldExplorer(name: string): void {
    const link = findLink(THEME_LINK_PREFIX + name);
    if (!link || currentRules(link).length !== OLD_EXPLORER_RULE_LIMIT) return;

    const library = this._mAdditionalLibCss[name]?.name ?? name;
    const number = Number(link.getAttribute(CONTINUATION_ATTRIBUTE)) + 1;
    const nextName = `${library}-ie9_${number}`;
    if (nextName in this._mAdditionalLibCss || findLink(THEME_LINK_PREFIX + nextName)) return;

    this._mAdditionalLibCss[nextName] = { name: library };
    const next = document.createElement("link");
    next.rel = "stylesheet";
    next.id = THEME_LINK_PREFIX + nextName;
    next.href = (findLink(THEME_LINK_PREFIX + library) ?? link).href.replace(/\.css(?=\?|$)/, `_ie9_${number}.css`);
    next.setAttribute(CONTINUATION_ATTRIBUTE, String(number));
    next.onload = next.onerror = () => next.setAttribute(READY_ATTRIBUTE, String(currentRules(next).length > 0));
    link.after(next);
  }
}
