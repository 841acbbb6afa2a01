import { readFileSync } from "node:fs";
import { transform } from "lightningcss";
import rtlcss from "rtlcss";
import { inRoot, type Output, readText, shippedFiles } from "./files.ts";
import { gridStyles, gridStylesWithoutCalc } from "./gridStyles.ts";
import { LIBRARIES } from "./modules.ts";

const THEMES = ["base", "qel_frostline"];

const TOKENS = "src/theme/tokens.css";
const SELECTORS = "src/theme/selectors.css";
const TARGETS = { chrome: 110 << 16, firefox: 115 << 16, safari: (16 << 16) | (4 << 8) };

/** The rules that are computed rather than written, by library. */
const COMPUTED_RULES: Partial<Record<string, () => string>> = { "src/layout": gridStyles };

/** A glyph that a sheet draws, with all of its declaration. Its character means nothing to a screen reader. */
const GLYPH = /content:(?:"[\ue000-\uf8ff]"|attr\(data-qel-ui-icon-content\))/g;

/** Reads the groups of controls that the sheets name, each written out with the groups before it. */
function readSelectors(): Map<string, string> {
  const selectors = new Map<string, string>();
  for (const [, name, list] of readText(SELECTORS).matchAll(/@custom-selector (:--[\w-]+)([^;]+);/g)) {
    selectors.set(name, writeOut(list.trim(), selectors));
  }
  return selectors;
}

/** Writes the named selectors out: as a part of a list where they are one, and otherwise with `:is()`. */
function writeOut(css: string, selectors: Map<string, string>): string {
  return css
    .replace(/(?<=^|[(,]\s*):--[\w-]+(?=\s*[,)])/g, (name) => selectors.get(name)!)
    .replace(/:--[\w-]+/g, (name) => `:is(${selectors.get(name)})`);
}

function compileSheet(file: string, css: string): string {
  const code = Buffer.from(writeOut(css, readSelectors()));
  const { code: minified } = transform({ filename: file, code, minify: true, targets: TARGETS });
  // Browsers that do not know the alternative text keep to the first declaration.
  const sheet = minified.toString().replace(GLYPH, '$&;$&/""');
  // A page decides in which encoding it reads its sheets.
  return sheet.replace(/[^\0-\x7f]/gu, (character) => `\\${character.codePointAt(0)!.toString(16)} `);
}

/** Lists a theme's files. One with a theme's name in it, such as `flow.base.css`, belongs to that theme alone. */
function filesOf(folder: string, theme: string): string[] {
  const others = THEMES.filter((name) => name !== theme);
  return shippedFiles(folder).filter((file) => !others.some((name) => file.includes(`.${name}.`)));
}

/** Lists a theme's sheets: the library's own first, then those in `shared/`, then the families by name. */
function sheetsOf(folder: string, theme: string): string[] {
  const rank = (file: string) => (file.split("/").length === 3 ? 0 : file.includes("/shared/") ? 1 : 2);
  const sheets = filesOf(folder, theme).filter((file) => file.endsWith(".css") && !/\/(static|assets)\//.test(file));
  return [...(folder === "src/core" ? [TOKENS] : []), ...sheets.sort((a, b) => rank(a) - rank(b))];
}

export function readTokens(): Map<string, string> {
  const defaults = readText(TOKENS).split("}")[0];
  return new Map(Array.from(defaults.matchAll(/(--[\w-]+):\s*([^;]+);/g), ([, name, value]) => [name, value]));
}

/** Merges the parameters of a library's files, with each `var(--token)` replaced by the token's value. */
function parametersOf(folder: string, theme: string, tokens: Map<string, string>): string {
  const resolve = (value: string): string =>
    value.replace(/var\((--[\w-]+)\)/g, (_, name: string) => {
      const token = tokens.get(name);
      if (token === undefined) throw new Error(`A theme parameter in ${folder} names the unknown token ${name}`);
      return resolve(token);
    });
  const entries = filesOf(folder, theme)
    .filter((file) => /\/parameters(\.\w+)?\.json$/.test(file))
    .flatMap((file) => Object.entries(JSON.parse(readText(file)) as Record<string, string>));
  return JSON.stringify(Object.fromEntries(entries.map(([name, value]) => [name, resolve(value)])));
}

/** The rule through which the parameters can be read from the sheet's own link element, without a request. */
function inlineParameters(namespace: string, parameters: string): string {
  const linkId = `qel-ui-theme-${namespace.replaceAll("/", "\\.")}`;
  return `#${linkId}{background-image:url("data:text/plain;utf-8,${encodeURI(parameters)}")}`;
}

/** Builds a library's theme: both style sheets, the parameters, and the files of the library's `assets/` folders. */
function buildTheme(folder: string, theme: string, tokens: Map<string, string>): Output {
  const parameters = parametersOf(folder, theme, tokens);
  const sheet = (mirror: (css: string) => string) =>
    [
      ...sheetsOf(folder, theme).map((file) => compileSheet(file, mirror(readText(file)))),
      mirror(COMPUTED_RULES[folder]?.() ?? ""),
      inlineParameters(LIBRARIES[folder], parameters),
    ].join("");

  const files: Output = {
    "library.css": sheet((css) => css),
    "library-RTL.css": sheet((css) => rtlcss.process(css)),
    "library-parameters.json": parameters,
  };
  for (const file of shippedFiles(folder).filter((name) => name.includes("/assets/"))) {
    files[file.split("/assets/")[1]] = readFileSync(inRoot(file));
  }
  return files;
}

export function buildThemes(): Output {
  const output: Output = {};
  const tokens = readTokens();
  for (const [folder, namespace] of Object.entries(LIBRARIES)) {
    for (const theme of THEMES) {
      const files = buildTheme(folder, theme, tokens);
      for (const [name, content] of Object.entries(files)) output[`${namespace}/themes/${theme}/${name}`] = content;
    }
  }
  return output;
}

/** Sheets that belong to no library; the code that needs one links it. */
export function buildLooseSheets(): Output {
  const file = "src/platform/reelpick/reelpick-core.css";
  return {
    "qel/ui/thirdparty/reelpick/css/reelpick-core.css": compileSheet(file, readText(file)),
    "qel/ui/layout/gridWithoutCalc.css": gridStylesWithoutCalc(),
    "qel/ui/layout/gridWithoutCalc-RTL.css": rtlcss.process(gridStylesWithoutCalc()),
  };
}
