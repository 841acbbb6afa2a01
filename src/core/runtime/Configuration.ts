import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import { statistics } from "../../kit/debug";
import { Version } from "../../kit/version";
import Locale from "../Locale";
import FormatSettings from "./FormatSettings";
import { parseSettings, readSources, sourceKey, type Settings, type Sources } from "./settings";
import { VERSION } from "./version";

/** The new values of the settings that one change touched: `language`, `formatLocale`, `rtl` or a locale data key. */
export type LocalizationChanges = Record<string, unknown>;

/** Who is told when the language, the text direction or a format changes: the core. */
export interface LocalizationObserver {
  fireLocalizationChanged(changes: LocalizationChanges): void;
}

const RTL_LANGUAGES = new Set(["ar", "fa", "he", "iw", "ur", "yi"]);

/* oxlint-disable typescript/no-unsafe-declaration-merging -- the constructor assigns every setting */
/** Each setting is also a field of the configuration, under its key. */
export default interface Configuration extends Settings {}

/**
 * The settings of the page. They come from `window["qel-ui-config"]`, the `data-qel-ui-*` attributes of the bootstrap
 * script and the `qel-ui-*` URL parameters, each overriding the one before; `settings.ts` lists them.
 */
@published
export default class Configuration extends declareClass(BaseObject, "qel.ui.core.Configuration") {
  private readonly _oCore: LocalizationObserver | undefined;
  private readonly _oSources: Sources;
  private readonly _oBrowserLocale: Locale;
  private readonly _oFormatSettings: FormatSettings;

  constructor(core?: LocalizationObserver, sources: Sources = readSources()) {
    super();
    this._oCore = core;
    this._oSources = sources;
    this._oBrowserLocale = detectBrowserLocale();
    this._oFormatSettings = new FormatSettings(
      () => this.formatLocale ?? this.getLocale(),
      (changes) => core?.fireLocalizationChanged(changes),
    );
    Object.assign(this, parseSettings(sources));
    this.modules = [...new Set([...this.libs.map((library) => `${library}.library`), ...this.modules])];
  }

  getVersion(): Version {
    return Version(VERSION);
  }

  /**
   * Returns the version whose behaviour a feature shall keep: `compatVersion-<feature>`, else `compatVersion`, else the
   * current one.
   */
  getCompatibilityVersion(feature?: string): Version {
    const key = sourceKey(`compatVersion-${feature}`);
    const own = this._oSources.url.get(key) ?? this._oSources.page.get(key);
    const version = typeof own === "string" ? own : this.compatVersion;
    return /^\d/.test(version) ? Version(version) : this.getVersion();
  }

  getTheme(): string {
    return this.theme;
  }

  /** Records the theme without switching it, which `applyTheme` of the core does. */
  _setTheme(theme: string): this {
    this.theme = theme;
    return this;
  }

  /** Returns the id under which a requested theme is looked up. No theme has an alias. */
  _normalizeTheme(theme: string, _root?: string): string {
    return theme?.trim() ?? "";
  }

  /** Returns the language of the texts, as a tag. Without a setting it is the browser's. */
  getLanguage(): string {
    return this.getLocale().toString();
  }

  getLocale(): Locale {
    return this.language ?? this._oBrowserLocale;
  }

  /** Switches the language of the running page. Throws for a text that is no language tag. */
  setLanguage(language: string): this {
    return this._changeLocalization(() => (this.language = new Locale(language)));
  }

  /** Returns the tag of the locale that formats dates and numbers. Without a setting it is the language. */
  getFormatLocale(): string {
    return (this.formatLocale ?? this.getLocale()).toString();
  }

  setFormatLocale(formatLocale?: string | null): this {
    return this._changeLocalization(() => (this.formatLocale = formatLocale ? new Locale(formatLocale) : undefined));
  }

  getFormatSettings(): FormatSettings {
    return this._oFormatSettings;
  }

  getRTL(): boolean {
    return this.rtl ?? RTL_LANGUAGES.has(this.getLocale().getLanguage() ?? "");
  }

  /** Sets the text direction of the page. Without a value, the direction follows the language again. */
  setRTL(rtl?: boolean | null): this {
    return this._changeLocalization(() => (this.rtl = rtl ?? undefined));
  }

  /** Returns the languages for which message bundles exist; empty means all. */
  getSupportedLanguages(): string[] {
    return this.supportedLanguages;
  }

  getAccessibility(): boolean {
    return this.accessibility;
  }

  /** Returns whether a body without a role gets the role "application". */
  getAutoAriaBodyRole(): boolean {
    return this.autoAriaBodyRole;
  }

  getAnimation(): boolean {
    return this.animation;
  }

  /** Returns whether validation events of all controls become messages. */
  getHandleValidation(): boolean {
    return this.handleValidation;
  }

  /** Returns whether texts carry a record of the bundle or format they came from. */
  getOriginInfo(): boolean {
    return this.originInfo;
  }

  /** Returns whether data services are asked for their timings. */
  getStatistics(): boolean {
    return this.statistics || statistics();
  }

  getDebug(): boolean {
    return this.debug;
  }

  getInspect(): boolean {
    return this.inspect;
  }

  /** Returns whether a second object with an id that is in use is refused, or takes over with a warning. */
  getNoDuplicateIds(): boolean {
    return this.noDuplicateIds;
  }

  /** Returns whether views are shown without running their controllers, as design tools need. */
  getControllerCodeDeactivated(): boolean {
    return this["xx-designMode"];
  }

  getDisableCustomizing(): boolean {
    return this.disableCustomizing;
  }

  /**
   * Returns "sync" or "async" when components are loaded from preload bundles. In debug mode they never are, since a
   * bundle would hide what has been edited.
   */
  getComponentPreload(): string {
    return window["qel-ui-debug"] ? "" : this.componentPreload;
  }

  getRootComponent(): string | undefined {
    return this.rootComponent;
  }

  getApplication(): string | undefined {
    return this.application;
  }

  getAppCacheBuster(): string[] {
    return this.appCacheBuster;
  }

  getWeinreId(): string {
    return this.weinreId;
  }

  getWeinreServer(): string {
    return this.weinreServer;
  }

  /** Runs a change and announces what it altered, derived values included. */
  private _changeLocalization(change: () => unknown): this {
    const read = (): LocalizationChanges => ({
      language: this.getLanguage(),
      formatLocale: this.getFormatLocale(),
      rtl: this.getRTL(),
    });
    const before = read();
    change();
    const changes = Object.entries(read()).filter(([key, value]) => value !== before[key]);
    if (changes.length > 0) this._oCore?.fireLocalizationChanged(Object.fromEntries(changes));
    return this;
  }
}

function detectBrowserLocale(): Locale {
  try {
    // Some systems append an encoding or a modifier, as in "en-US@posix".
    return new Locale(navigator.language.replace(/[.@].*/, ""));
  } catch {
    return new Locale("en");
  }
}
