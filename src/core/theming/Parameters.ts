import { getCore } from "../../kit/core";
import { sjax } from "../../kit/http";
import { log } from "../../kit/log";
import { resourceUrl } from "../runtime/resourceUrl";
import { findLink, getThemeLinks, hasCurrentSheet, THEME_LINK_PREFIX } from "../runtime/themeLinks";

type ParameterRecord = Record<string, string>;

const INLINE_BLOCK = /\(["']data:text\/plain;utf-8,(.*)["']\)$/i;
const LIBRARY_SHEET = /\/library[^/.]*\.(?:css|less)(?=$|[?#])/;
const RELATIVE_CSS_URL = /^url\((["'])(?![a-z][a-z\d+.-]*:|\/)(.*)\1\)$/i;

let loaded: { theme: string; values: Map<string, string> } | undefined;

/** Returns the value of a parameter. In "qel.m.Page:qelUiPageBG" the part up to the colon is optional context. */
function get(name: string): string | undefined;
/** Returns a copy of all parameters. */
function get(): ParameterRecord;
function get(...names: string[]): string | ParameterRecord | undefined {
  if (names.length > 1) return undefined;
  const values = loaded?.values ?? loadAll();
  if (names.length === 0) return Object.fromEntries(values);
  const name = String(names[0]);
  return values.get(name) ?? values.get(name.slice(name.indexOf(":") + 1));
}

/** The colours, sizes and images that the current theme names. They are read on first use, and then kept. */
const Parameters = {
  get,

  /** Forgets the values; with `true` only if they belong to another theme than the current one. */
  reset(onlyIfThemeChanged?: boolean): void {
    if (onlyIfThemeChanged !== true || loaded?.theme !== getCore().getConfiguration().getTheme()) loaded = undefined;
  },

  /**
   * Takes note of a library's style sheet, to read its parameters too. The core calls this for each sheet that it adds.
   */
  _addLibraryTheme(linkId: string, sheetUrl: string): void {
    if (loaded) merge(loaded.values, readParameters(linkId, sheetUrl));
  },

  /** Loads anew, taking the parameters of some libraries from the caller. */
  _setOrLoadParameters(byLibrary: Record<string, ParameterRecord>): void {
    loadAll(byLibrary);
  },

  /** Returns the URL of the image that a parameter names. With `force` a transparent pixel stands in for no image. */
  _getThemeImage(name?: string | null, force = false): string | undefined {
    const value = get(name || "qelUiGlobalLogo");
    const image = /url\s*\(\s*(["']?)(.*?)\1\s*\)/.exec(value ?? "")?.[2] ?? value;
    if (image && image !== "''" && image !== "none") return image;
    return force ? resourceUrl("qel.ui.core", "themes/base/img/1x1.gif") : undefined;
  },
};

export default Parameters;

function loadAll(given: Record<string, ParameterRecord | undefined> = {}): Map<string, string> {
  const values = new Map<string, string>();
  loaded = { theme: getCore().getConfiguration().getTheme(), values };
  for (const { id, href } of getThemeLinks()) {
    merge(values, given[id.slice(THEME_LINK_PREFIX.length)] ?? readParameters(id, href));
  }
  return values;
}

function merge(values: Map<string, string>, parameters: ParameterRecord | undefined): void {
  for (const [name, value] of Object.entries(parameters ?? {})) values.set(name, value);
}

function readParameters(linkId: string, sheetUrl: string): ParameterRecord | undefined {
  return readInlineBlock(linkId, sheetUrl) ?? readParameterFile(sheetUrl);
}

/** Reads the parameters that a sheet carries as the background image of its own link, which saves a request. */
function readInlineBlock(linkId: string, sheetUrl: string): ParameterRecord | undefined {
  const link = findLink(linkId);
  let data = link && hasCurrentSheet(link) && INLINE_BLOCK.exec(getComputedStyle(link).backgroundImage)?.[1];
  if (!data) return undefined;

  try {
    if (!data.startsWith("{") && !data.endsWith("}")) data = decodeURIComponent(data);
  } catch {
    log.warning(`Could not decode theme parameters URI from ${sheetUrl}`);
  }
  try {
    return JSON.parse(data);
  } catch {
    log.warning(
      `Could not parse theme parameters from ${sheetUrl}. Loading library-parameters.json as fallback solution.`,
    );
    return undefined;
  }
}

/** Fetches the parameter file beside a sheet. That of a merged sheet holds a list, with one record for each library. */
function readParameterFile(sheetUrl: string): ParameterRecord | undefined {
  if (!LIBRARY_SHEET.test(sheetUrl)) return undefined;
  const url = sheetUrl.replace(LIBRARY_SHEET, "/library-parameters.json");
  const { success, data } = sjax<ParameterRecord | ParameterRecord[]>({ url, dataType: "json" });
  if (!success || !data) {
    log.warning(`Could not load theme parameters from: ${url}`);
    return undefined;
  }
  const entries = [data].flat().flatMap((record) => Object.entries(record));
  return Object.fromEntries(entries.map(([name, value]) => [name, resolveCssUrl(value, url)]));
}

function resolveCssUrl(value: string, fileUrl: string): string {
  const path = RELATIVE_CSS_URL.exec(value)?.[2];
  return path ? `url('${new URL(path, new URL(fileUrl, document.baseURI)).pathname}')` : value;
}
