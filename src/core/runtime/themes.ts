/*
 * Works out where the style sheets of library themes lie, includes them as links, and redirects
 * those links when the theme or the text direction changes. Roots are kept on the core, under
 * "theme library" for one library or under the theme alone for all of them, and getThemePath reads
 * them back for every URL. A root must therefore be stored before the sheets that need it are
 * included or redirected.
 */
import { includeStyleSheet } from "../../kit/includes";
import { findLoaded } from "../../kit/load";
import { log } from "../../kit/log";
import { getModulePath, registerModulePath } from "../../kit/modulePaths";
import { dictionary } from "../../kit/objects";
import type Core from "../Core";
import { markTheme } from "./rootElement";
import { CONTINUATION_ATTRIBUTE, getThemeLinks, READY_ATTRIBUTE, THEME_LINK_PREFIX } from "./themeLinks";

const LIBRARIES_WITHOUT_SHEET = new Set(["qel.ui.legacy", "qel.ui.classic"]);

/** What follows the prefix in a link id: "qel.m", "qel.m:file", or either of them with "-[variant]". */
const LINK_NAME = /^(?<library>.+?)(?::.*?)?(?:-\[(?<variant>.*)\])?$/;

const directionSuffix = (core: Core) => (core.getConfiguration().getRTL() ? "-RTL" : "");

export function setThemeRoot(core: Core, theme: string, libraries: readonly string[] | undefined, root: string): void {
  const roots = (core._mThemeRoots ??= dictionary());
  // For the theme "blue" and the libraries ["qel.m"] the key is "blue qel.m"; without libraries it
  // is "blue".
  const keys = libraries?.map((library) => `${theme} ${library}`) ?? [theme];
  for (const key of keys) roots[key] = root.endsWith("/") ? root : `${root}/`;
}

export function setConfiguredThemeRoots(core: Core): void {
  const { theme: currentTheme, themeRoot, themeRoots } = core.getConfiguration();
  if (themeRoot) {
    themeRoots[currentTheme] = themeRoot;
    if (window["qel-ui-config"]) window["qel-ui-config"].themeroots ??= themeRoots;
  }
  for (const [theme, roots] of Object.entries(themeRoots)) {
    // A plain string counts as a root under the empty library name, which the next line turns into
    // undefined, so that it holds for the whole theme.
    for (const [library, root] of Object.entries(typeof roots === "string" ? { "": roots } : roots)) {
      setThemeRoot(core, theme, library ? [library] : undefined, root);
    }
  }
}

/** Returns the folder of a library's theme. A root becomes a module path too, so that the theme's images follow it. */
export function getThemePath(core: Core, library: string, theme: string): string {
  const themeModule = `${library}.themes.${theme}`;
  // The root of the single library wins over the one of the whole theme.
  const root = core._mThemeRoots?.[`${theme} ${library}`] ?? core._mThemeRoots?.[theme];
  if (!root) return getModulePath(themeModule, "/");

  const path = `${root}${library.replaceAll(".", "/")}/themes/${theme}/`;
  registerModulePath(themeModule, path);
  return path;
}

export function includeLibraryTheme(core: Core, name: string, variant: string, query: string): void {
  if (LIBRARIES_WITHOUT_SHEET.has(name)) return;
  // The capturing group keeps what follows the first colon: "qel.m:file" gives "qel.m" and "file",
  // while "qel.m" leaves ownFile undefined. A file of its own gets no "-RTL" suffix.
  const [library, ownFile] = name.split(/:(.*)/);
  const file = ownFile === undefined ? `library${variant}${directionSuffix(core)}` : ownFile + variant;
  const url = `${getThemePath(core, library, core.sTheme)}${file}.css${query}`;
  const linkId = THEME_LINK_PREFIX + name + (variant ? `-[${variant}]` : "");

  log.info(`Including ${url} -  qel.ui.core.Core.includeLibraryTheme()`);
  includeStyleSheet(url, linkId);
  findLoaded("qel/ui/core/theming/Parameters")?._addLibraryTheme(linkId, url);
}

export function applyTheme(core: Core, requestedTheme: string, root?: string): void {
  const configuration = core.getConfiguration();
  const theme = configuration._normalizeTheme(requestedTheme, root);
  // Has to come before updateThemeUrls, which finds the new root through getThemePath.
  if (root) setThemeRoot(core, theme, undefined, root);
  if (!theme || theme === core.sTheme) return;

  updateThemeUrls(core, theme);
  // Needs the old theme as well, so core.sTheme is overwritten only afterwards.
  markTheme(theme, core.sTheme);
  core.sTheme = theme;
  configuration._setTheme(theme);
  core.oThemeCheck?.fireThemeChangedEvent(false, true);
}

/** Points every theme link at the given theme and the current text direction. */
export function updateThemeUrls(core: Core, theme: string): void {
  for (const link of getThemeLinks()) {
    const name = LINK_NAME.exec(link.id.slice(THEME_LINK_PREFIX.length))?.groups;
    if (!name || link.hasAttribute(CONTINUATION_ATTRIBUTE)) {
      link.remove();
      continue;
    }
    const base = `library${name.variant ?? ""}`;
    const oldFile = link.href.slice(link.href.lastIndexOf("/") + 1);
    // Only the library's standard sheet follows the text direction: "library-RTL.css" becomes
    // "library.css" once the page runs from left to right. Other file names are kept.
    const isLibrarySheet = oldFile === `${base}.css` || oldFile === `${base}-RTL.css`;
    const file = isLibrarySheet ? `${base}${directionSuffix(core)}.css` : oldFile;
    // Made absolute because link.href reads as an absolute URL; a relative one would look changed
    // each time.
    const url = new URL(getThemePath(core, name.library, theme) + file, document.baseURI).href;
    if (url !== link.href) {
      link.href = url;
      // The new sheet has yet to load, so the mark of the old one must go. An unchanged link keeps
      // its mark.
      link.removeAttribute(READY_ATTRIBUTE);
    }
  }
}
