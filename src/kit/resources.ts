import { findCore } from "./core";
import { fallbackChain, isSupportedLocale, SERVICE_LANGUAGE_CODES, toLanguageTag, toLocaleId } from "./localeIds";
import { log } from "./log";
import { properties, PropertyBag } from "./properties";
import { formatMessage } from "./strings";

const BUNDLE_TYPES = [".properties", ".zuvtextbundle"];
const BUNDLE_URL = /^([^?#]*)(\.[^./?#]+)(?:\?([^#]*))?(?:#(.*))?$/;

interface UrlInfo {
  url: string;
  /** Everything before the extension. */
  prefix: string;
  ext: string;
  query?: string;
  hash: string;
  /** The extension with the query and the fragment. */
  suffix: string;
}

/** Where a text came from. With `includeInfo`, texts are String objects that carry it as `originInfo`. */
export interface OriginInfo {
  source: string;
  url: string;
  locale: string;
  key: string;
}

export interface BundleSettings {
  url?: string;
  /** A language tag; by default the configured language. */
  locale?: string;
  includeInfo?: boolean;
  /** The locales that have a file, if that is known; no other is requested. "" is the file without a locale. */
  supportedLocales?: readonly string[];
  async?: boolean;
}

/** The texts of one language. Each file of its fallback chain is loaded once, when a missing key first leads to it. */
export class ResourceBundle {
  readonly sLocale: string;
  readonly oUrlInfo: UrlInfo;
  readonly bIncludeInfo: boolean;
  readonly aCustomBundles: ResourceBundle[] = [];
  /** The files loaded so far, and in parallel their locale ids. */
  readonly aPropertyFiles: PropertyBag[] = [];
  readonly aLocales: string[] = [];
  private readonly aMissingKeys: string[] = [];
  private readonly aSupportedLocales?: readonly string[];
  /** The locale whose file could not be loaded or read asynchronously. It is not recorded, nor asked for again. */
  private sFailedLocale?: string;

  constructor(url: string, locale?: string, includeInfo = false, supportedLocales?: readonly string[]) {
    this.aSupportedLocales = supportedLocales;
    this.oUrlInfo = splitUrl(url);
    this.sLocale = toLocaleId(String(locale ?? findCore()?.getConfiguration().getLanguage() ?? navigator.language));
    this.bIncludeInfo = includeInfo;
  }

  /**
   * Returns the text for a key, or the key itself when no file has it (with `custom`, null). `args` is the list of
   * values for the placeholders, or a single one; without it the text comes back exactly as stored.
   */
  getText(key: string, args?: unknown, custom?: false): string;
  getText(key: string, args: unknown, custom: boolean): string | null;
  getText(key: string, args?: unknown, custom = false): string | null {
    for (const bundle of this.aCustomBundles.toReversed()) {
      const customText = bundle.getText(key, args, true);
      if (customText !== null) return customText;
    }

    const found = this._lookUp(key);
    if (found == null && !custom) this._reportMissing(key);
    const stored = found ?? (custom ? null : key);
    if (typeof stored !== "string") return stored;
    const text = args === undefined || args === null ? stored : formatMessage(stored, args);
    return this.bIncludeInfo ? this._withOrigin(text, key) : text;
  }

  private _reportMissing(key: string): void {
    if (this.aMissingKeys.includes(key)) return;
    this.aMissingKeys.push(key);
    log.warning(`There is no text for "${key}" in ${this.oUrlInfo.url}`);
  }

  /** Adds a bundle whose texts win over this one's and over those of the bundles added before. */
  _enhance(bundle: ResourceBundle): void {
    if (bundle instanceof ResourceBundle) this.aCustomBundles.push(bundle);
    else log.error("The custom resource bundle is not a qel.kit.util.ResourceBundle and is ignored");
  }

  /** Returns the file of a locale, loaded now unless it was before. @internal */
  _load(localeId: string): PropertyBag {
    const index = this.aLocales.indexOf(localeId);
    return index < 0 ? this._record(localeId, properties(this._requestFor(localeId))) : this.aPropertyFiles[index];
  }

  /**
   * Loads the file of a locale. It never rejects: after a failure, lookups begin with the next file of the chain.
   * @internal
   */
  async _loadAsync(localeId: string): Promise<void> {
    try {
      this._record(localeId, await properties({ ...this._requestFor(localeId), async: true }));
    } catch (error) {
      this.sFailedLocale = localeId;
      log.debug(`No texts for locale '${localeId}' in ${this.oUrlInfo.url}`, error);
    }
  }

  private _lookUp(key: string): string | null {
    for (const localeId of fallbackChain(this.sLocale)) {
      if (localeId === this.sFailedLocale) continue;
      const text = this._load(localeId).getProperty(key);
      if (text !== null) return text;
    }
    return null;
  }

  private _record(localeId: string, file: PropertyBag): PropertyBag {
    this.aLocales.push(localeId);
    this.aPropertyFiles.push(file);
    return file;
  }

  /** Returns the request for a locale's file. An unsupported language gets no URL, and so an empty file. */
  private _requestFor(localeId: string): { url?: string; headers?: Record<string, string> } {
    if (!this._isSupported(localeId)) return {};

    const { prefix, ext, suffix } = this.oUrlInfo;
    if (ext === ".properties") return { url: localeId ? `${prefix}_${localeId}${suffix}` : prefix + suffix };
    return { url: serviceUrl(this.oUrlInfo, localeId), headers: { "Accept-Language": toLanguageTag(localeId) } };
  }

  private _isSupported(localeId: string): boolean {
    const isWanted = isSupportedLocale(localeId, findCore()?.getConfiguration().getSupportedLanguages());
    if (!this.aSupportedLocales) return isWanted;
    // Where the files are known, the one without a locale is the last resort for every application.
    return this.aSupportedLocales.includes(localeId) && (isWanted || localeId === "");
  }

  private _withOrigin(text: string, key: string): string {
    const originInfo: OriginInfo = { source: "Resource Bundle", url: this.oUrlInfo.url, locale: this.sLocale, key };
    return Object.assign(text, { originInfo });
  }
}

function splitUrl(url: string): UrlInfo {
  const [, prefix = "", ext = "", query, hash = ""] = BUNDLE_URL.exec(url) ?? [];
  if (!BUNDLE_TYPES.includes(ext)) {
    throw new Error(`resource URL '${url}' has unknown type (should be one of ${BUNDLE_TYPES.join(",")})`);
  }
  return { url, prefix, ext, query, hash, suffix: url.slice(prefix.length) };
}

function serviceUrl({ url, prefix, ext, query, hash }: UrlInfo, localeId: string): string {
  const code = SERVICE_LANGUAGE_CODES[localeId];
  return code ? `${prefix}${ext}?${query ? `${query}&` : ""}qel-language=${code}${hash && `#${hash}`}` : url;
}

/** Creates a resource bundle and loads the file of its own locale. An unknown file type throws, also with `async`. */
export function resources(settings: BundleSettings & { async: true }): Promise<ResourceBundle>;
export function resources(settings?: BundleSettings & { async?: false }): ResourceBundle;
export function resources(settings: BundleSettings): ResourceBundle | Promise<ResourceBundle>;
export function resources(settings: BundleSettings = {}): ResourceBundle | Promise<ResourceBundle> {
  const bundle = new ResourceBundle(
    settings.url ?? "",
    settings.locale,
    settings.includeInfo,
    settings.supportedLocales,
  );
  if (settings.async) return bundle._loadAsync(bundle.sLocale).then(() => bundle);
  bundle._load(bundle.sLocale);
  return bundle;
}

resources._getFallbackLocales = (locale: string, supported?: readonly string[]): string[] =>
  fallbackChain(toLocaleId(locale)).filter((localeId) => isSupportedLocale(localeId, supported));
