import { log } from "../../kit/log";
import Locale from "../Locale";

/** Work that the boot waits for; it reports its end, and whether it succeeded, through `done`. */
export type BootTask = (done: (success?: boolean) => void) => void;

/** By theme: one root for all libraries, or a root per library with "" standing for the rest. */
export type ThemeRoots = Record<string, string | Record<string, string>>;

declare global {
  interface Window {
    /** The page's own configuration, read once while the core is created. */
    "qel-ui-config"?: { themeroots?: ThemeRoots; [key: string]: unknown };
    /** Load every module from its own file instead of from preload bundles. */
    "qel-ui-debug"?: boolean | string;
    /** The running build ships preload bundles. */
    "qel-ui-optimized"?: boolean;
  }
}

/** Everything that a page can configure. Keys that begin with "xx-" are experimental. */
export interface Settings {
  theme: string;
  language: Locale | undefined;
  formatLocale: Locale | undefined;
  /** Follows the language unless it is set. */
  rtl: boolean | undefined;
  accessibility: boolean;
  autoAriaBodyRole: boolean;
  animation: boolean;
  handleValidation: boolean;
  originInfo: boolean;
  statistics: boolean;
  inspect: boolean;
  noDuplicateIds: boolean;
  disableCustomizing: boolean;
  supportedLanguages: string[];
  compatVersion: string;
  bindingSyntax: string;
  preload: string;
  componentPreload: string;
  "xx-designMode": boolean;
  "xx-loadAllMode": boolean;

  libs: string[];
  modules: string[];
  debug: boolean;
  preloadLibCss: string[];
  resourceRoots: Record<string, string>;
  themeRoot: string | undefined;
  themeRoots: ThemeRoots;
  areas: string[] | undefined;
  onInit: (() => void) | string | undefined;
  rootComponent: string | undefined;
  application: string | undefined;
  appCacheBuster: string[];
  frameOptions: string;
  frameOptionsConfig: Record<string, unknown> | undefined;
  whitelistService: string | undefined;
  weinreId: string;
  weinreServer: string;
  "xx-rootComponentNode": string | undefined;
  "xx-lesssupport": boolean;
  "xx-bootTask": BootTask | undefined;
}

/** Turns what a source holds into the setting's value, and throws when it does not fit. */
type Parser<T> = (raw: unknown) => T;

interface Setting<T> {
  parse: Parser<T>;
  initial: T;
  /** Whether a URL parameter may give it. A link must never choose code, addresses or who may frame the page. */
  fromUrl: boolean;
}

const pageOnly = <T>(parse: Parser<T>, initial: T): Setting<T> => ({ parse, initial, fromUrl: false });
const pageOrUrl = <T>(parse: Parser<T>, initial: T): Setting<T> => ({ parse, initial, fromUrl: true });

function text(raw: unknown): string {
  if (typeof raw !== "string") throw new Error("a text is expected");
  return raw;
}

const flag = (raw: unknown) => raw === true || /^(true|x)$/i.test(String(raw));
const locale = (raw: unknown) => new Locale(text(raw));

function plainId(raw: unknown): string {
  if (!/^\w[\w.-]*$/.test(text(raw))) throw new Error("a plain id is expected");
  return text(raw);
}

function list(raw: unknown): string[] {
  const entries = Array.isArray(raw) ? raw.map(text) : text(raw).split(",");
  return entries.map((entry) => entry.trim()).filter(Boolean);
}

/** Accepts a record, or its JSON text, without checking what it holds. */
function record<T extends object>(raw: unknown): T {
  const value: unknown = typeof raw === "string" ? JSON.parse(raw) : raw;
  if (typeof value !== "object" || !value) throw new Error("a record is expected");
  return value as T;
}

function callback<T>(raw: unknown): T {
  if (typeof raw !== "function") throw new Error("a function is expected");
  return raw as T;
}

const code = (raw: unknown) => (typeof raw === "string" ? raw : callback<() => void>(raw));

const describeSettings = (): { [Key in keyof Settings]: Setting<Settings[Key]> } => ({
  theme: pageOrUrl(plainId, "qel_frostline"),
  language: pageOrUrl(locale, undefined),
  formatLocale: pageOrUrl(locale, undefined),
  rtl: pageOrUrl(flag, undefined),
  accessibility: pageOrUrl(flag, true),
  autoAriaBodyRole: pageOrUrl(flag, true),
  animation: pageOrUrl(flag, true),
  handleValidation: pageOrUrl(flag, false),
  originInfo: pageOrUrl(flag, false),
  statistics: pageOrUrl(flag, false),
  inspect: pageOrUrl(flag, false),
  noDuplicateIds: pageOrUrl(flag, true),
  disableCustomizing: pageOrUrl(flag, false),
  supportedLanguages: pageOrUrl(list, []),
  compatVersion: pageOrUrl(text, ""),
  bindingSyntax: pageOrUrl(text, "simple"),
  preload: pageOrUrl(text, "auto"),
  componentPreload: pageOrUrl(text, ""),
  "xx-designMode": pageOrUrl(flag, false),
  "xx-loadAllMode": pageOrUrl(flag, false),

  libs: pageOnly(list, []),
  modules: pageOnly(list, []),
  debug: pageOnly(flag, false),
  preloadLibCss: pageOnly(list, []),
  resourceRoots: pageOnly(record<Record<string, string>>, {}),
  themeRoot: pageOnly(text, undefined),
  themeRoots: pageOnly(record<ThemeRoots>, {}),
  areas: pageOnly(list, undefined),
  onInit: pageOnly(code, undefined),
  rootComponent: pageOnly(text, undefined),
  application: pageOnly(text, undefined),
  appCacheBuster: pageOnly(list, []),
  frameOptions: pageOnly(text, "allow"),
  frameOptionsConfig: pageOnly(record<Record<string, unknown>>, undefined),
  whitelistService: pageOnly(text, undefined),
  weinreId: pageOnly(text, ""),
  weinreServer: pageOnly(text, ""),
  "xx-rootComponentNode": pageOnly(text, undefined),
  "xx-lesssupport": pageOnly(flag, false),
  "xx-bootTask": pageOnly(callback<BootTask>, undefined),
});

/** Raw values by key. Keys are compared in lower case, as HTML has it, and without their "xx-". */
export type Source = Map<string, unknown>;

export interface Sources {
  /** The global configuration object, overridden by the attributes of the bootstrap script. */
  page: Source;
  url: Source;
}

export const sourceKey = (key: string) => key.toLowerCase().replace(/^xx-/, "");

function toSource(prefix: string, entries: [string, unknown][]): Source {
  const given = entries.filter(([name, value]) => name.startsWith(prefix) && value != null);
  return new Map(given.map(([name, value]) => [sourceKey(name.slice(prefix.length)), value]));
}

export function readSources(): Sources {
  const attributes = [...(document.getElementById("qel-ui-bootstrap")?.attributes ?? [])];
  const fromGlobal = toSource("", Object.entries(window["qel-ui-config"] ?? {}));
  const fromScript = toSource(
    "data-qel-ui-",
    attributes.map(({ name, value }) => [name, value]),
  );
  return {
    page: new Map([...fromGlobal, ...fromScript]),
    url: toSource("qel-ui-", [...new URLSearchParams(location.search)]),
  };
}

/**
 * Reads all settings. The URL wins over the page where it may; a value that does not fit is reported and passed over.
 */
export function parseSettings({ page, url }: Sources): Settings {
  const valueOf = (key: string, { parse, initial, fromUrl }: Setting<unknown>) => {
    for (const source of fromUrl ? [url, page] : [page]) {
      if (!source.has(sourceKey(key))) continue;
      try {
        return parse(source.get(sourceKey(key)));
      } catch (error) {
        log.error(`The setting '${key}' is ignored`, String(error), "qel.ui.core.Configuration");
      }
    }
    return initial;
  };
  const values = Object.entries(describeSettings()).map(([key, setting]) => [key, valueOf(key, setting)]);
  return Object.fromEntries(values) as Settings;
}
