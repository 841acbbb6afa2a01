import type { Optional } from "../../base/classes";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { getModulePath } from "../../kit/modulePaths";
import { requirePath } from "../../kit/modules";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import type * as BuiltIns from "./builtInIcons";
import type Icon from "./Icon";
import type * as MimeTypes from "./mimeTypes";
import { FONT_FAMILY, STARTER_ICONS } from "./starterIcons";

/** A registered icon. All callers share the one record. */
export interface IconInfo {
  readonly name: string;
  /** Missing for a built-in icon. */
  readonly collection?: string;
  readonly uri: string;
  readonly fontFamily: string;
  /** The glyph's character. */
  readonly content: string;
  /** Whether the glyph stays as it is on a right-to-left page. */
  readonly suppressMirroring: boolean;
  /** The older name of `suppressMirroring`. */
  readonly skipMirroring: boolean;
}

export interface IconDefinition {
  fontFamily: string;
  /** The code point in hexadecimal digits, at most "ffff". */
  content: string;
  /** Whether it may replace an icon of the same name. Built-in icons are never replaced. */
  overWrite?: boolean;
  suppressMirroring?: boolean;
}

/** Settings for an icon or an image, whichever `src` turns out to be. */
export interface ImageSettings {
  src?: string | null;
  [setting: string]: unknown;
}

const SCHEME = "qel-icon://";
/** The host, and the path without its leading slash. Unlike `URL` it leaves the characters of both as they are. */
const ICON_URI = /^qel-icon:\/\/([^/?#]+)\/?([^?#]*)/;

/** The icons by collection and name. The built-in collection has no name. */
const registry = new Map<string | undefined, Map<string, IconInfo>>();
/** Whether the built-in collection has more than the starter icons. */
let isComplete = false;
let isFontFaceInserted = false;

/** The registry of font icons: the built-in ones, and those that an application adds in collections of its own. */
export default class IconPool {
  private constructor() {
    throw new Error();
  }

  /** Registers an icon in a collection. Returns undefined if the name is taken and may not be replaced. */
  static addIcon(name: string, collection: Optional<string>, definition: IconDefinition): IconInfo | undefined;
  static addIcon(
    name: string,
    collection: Optional<string>,
    fontFamily: string,
    content: string,
    overWrite?: boolean,
    suppressMirroring?: boolean,
  ): IconInfo | undefined;
  static addIcon(
    name: string,
    collection: Optional<string>,
    definition: IconDefinition | string,
    content = "",
    overWrite?: boolean,
    suppressMirroring?: boolean,
  ): IconInfo | undefined {
    return register(
      name,
      collection ?? undefined,
      typeof definition === "string"
        ? { fontFamily: definition, content, overWrite: Boolean(overWrite), suppressMirroring }
        : definition,
    );
  }

  static getIconURI(name: string, collection?: Optional<string>): string | undefined {
    return find(name, collection)?.uri;
  }

  /** Looks up an icon by its URI, or by name and collection. Also makes sure that the page knows the built-in font. */
  static getIconInfo(nameOrUri?: Optional<string>, collection?: Optional<string>): IconInfo | undefined {
    IconPool.insertFontFaceStyle();
    const uri = ICON_URI.exec(nameOrUri ?? "");
    if (!uri) return find(nameOrUri ?? "", collection);
    const [, host, path] = uri;
    return path ? find(path, host) : find(host);
  }

  /** Returns whether a text has the form of an icon URI, registered or not. */
  static isIconURI(uri: Optional<string>): boolean {
    return ICON_URI.test(uri ?? "");
  }

  /** Returns the names of all collections. The built-in one is listed as `undefined`. */
  static getIconCollectionNames(): (string | undefined)[] {
    return [...registry.keys()];
  }

  static getIconNames(collection?: Optional<string>): string[] {
    return [...(getIcons(collection)?.keys() ?? [])];
  }

  /**
   * Creates an icon for an icon URI, and an instance of `ImageClass` for any other source. The icon takes `tap` as
   * `press` and ignores the settings that it does not know.
   */
  static createControlByURI<Image = never>(
    source: ImageSettings | Optional<string>,
    ImageClass?: new (settings: never) => Image,
  ): Icon | Image | undefined {
    const settings = typeof source === "string" ? { src: source } : source;
    if (!settings?.src) return undefined;
    if (IconPool.isIconURI(settings.src)) return createIcon(settings);
    return ImageClass ? Reflect.construct(ImageClass, [settings]) : undefined;
  }

  /**
   * Declares the built-in font in the page, for controls whose style sheets use it. Only the first call has an effect.
   */
  static insertFontFaceStyle(): void {
    if (isFontFaceInserted) return;
    const folder = absoluteInOldExplorerFrame(`${getModulePath("qel.ui.core", "/")}themes/base/fonts/`);
    const style = document.createElement("style");
    style.setAttribute("type", "text/css");
    style.textContent = fontFaceRule(folder + FONT_FAMILY);
    document.head.append(style);
    isFontFaceInserted = true;
  }

  static getIconForMimeType(mimeType: Optional<string>): string {
    const { ICON_BY_MIME_TYPE } = requirePath("qel/internal/core/icon/mimeTypes") as typeof MimeTypes;
    return SCHEME + (ICON_BY_MIME_TYPE.get(mimeType ?? "") ?? "document");
  }

  static _calcAbsPath(relativePath: string, base: string): string {
    const url = new URL(relativePath, base);
    url.search = url.hash = "";
    return url.href;
  }

  static _isMirroringSkipped(name: string): boolean {
    return loadBuiltIns().UNMIRRORED_ICONS.has(name);
  }
}

const loadBuiltIns = () => requirePath("qel/internal/core/icon/builtInIcons") as typeof BuiltIns;

function find(name: string, collection?: Optional<string>): IconInfo | undefined {
  return registry.get(collection ?? undefined)?.get(name) ?? (name ? getIcons(collection)?.get(name) : undefined);
}

/** Returns all icons of a collection. Most pages need no more than the starter icons of the built-in one. */
function getIcons(collection: Optional<string>): Map<string, IconInfo> | undefined {
  if (collection == null && !isComplete) {
    const { BUILT_IN_ICONS, UNMIRRORED_ICONS } = loadBuiltIns();
    const starters = registry.get(undefined);
    const icons = BUILT_IN_ICONS.map(({ name, codePoint }) => {
      const icon = starters?.get(name) ?? describeBuiltIn(name, codePoint, UNMIRRORED_ICONS.has(name));
      return [name, icon] as const;
    });
    registry.set(undefined, new Map(icons));
    isComplete = true;
  }
  return registry.get(collection ?? undefined);
}

function describeBuiltIn(name: string, codePoint: number, suppressMirroring = false): IconInfo {
  return describe(name, undefined, { fontFamily: FONT_FAMILY, content: codePoint.toString(16), suppressMirroring });
}

function register(name: string, collection: string | undefined, definition: IconDefinition): IconInfo | undefined {
  const icons = getIcons(collection) ?? new Map<string, IconInfo>();
  registry.set(collection, icons);
  if (icons.has(name) && (collection === undefined || !definition.overWrite)) {
    log.warning(
      "icon with the same iconName in the collection already exists, specify the last parameter to true in order to overwrite",
    );
    return undefined;
  }

  const icon = describe(name, collection, definition);
  icons.set(name, icon);
  return icon;
}

function describe(name: string, collection: string | undefined, definition: IconDefinition): IconInfo {
  const suppressMirroring = Boolean(definition.suppressMirroring);
  return {
    name,
    collection,
    uri: SCHEME + (collection ? `${collection}/${name}` : name),
    fontFamily: definition.fontFamily,
    content: String.fromCharCode(parseInt(definition.content, 16)),
    suppressMirroring,
    skipMirroring: suppressMirroring,
  };
}

function createIcon(settings: ImageSettings): Icon {
  const IconClass = load("qel/ui/core/Icon");
  if (settings.tap) settings.press = settings.tap;
  delete settings.tap;
  return new IconClass(IconClass.getMetadata().removeUnknownSettings(settings));
}

/**
 * Makes a path absolute in a frame of Internet Explorer before version 10, which resolves font addresses against the
 * top window.
 */
function absoluteInOldExplorerFrame(path: string): string {
  const isAffected = isExplorerBefore(10) && window !== window.top;
  return isAffected ? IconPool._calcAbsPath(path, location.href) : path;
}

/**
 * Returns the rules for the whole font and for its small starter file, which wins for its range. That range includes
 * the blank, from which a line takes its metrics.
 */
function fontFaceRule(file: string): string {
  return `@font-face {
    font-family: '${FONT_FAMILY}';
    src: url('${file}.eot');
    src: url('${file}.eot?#iefix') format('embedded-opentype'), url('${file}.ttf') format('truetype');
    font-weight: normal;
    font-style: normal;
  }
  @font-face {
    font-family: '${FONT_FAMILY}';
    src: url('${file}-starter.ttf') format('truetype');
    unicode-range: U+20, ${STARTER_ICONS.map(({ codePoint }) => `U+${codePoint.toString(16)}`).join(", ")};
  }`;
}

registry.set(undefined, new Map(STARTER_ICONS.map(({ name, codePoint }) => [name, describeBuiltIn(name, codePoint)])));
