import { readFileSync } from "node:fs";
import { transform } from "lightningcss";
import rtlcss from "rtlcss";
import { inRoot, type Output, shippedFiles } from "./files";
import { LIBRARIES } from "./modules";

export const THEMES = ["base", "qel_frostline"];

const TOKENS = "src/theme/tokens.css";
const TARGETS = { chrome: 110 << 16, firefox: 115 << 16, safari: (16 << 16) | (4 << 8) };

const read = (file: string) => readFileSync(inRoot(file), "utf8");

function compileSheet(file: string, css: string): string {
  return transform({ filename: file, code: Buffer.from(css), minify: true, targets: TARGETS }).code.toString();
}

/** The library's own sheets come first, then those in `shared/`, then the families in alphabetical order. */
function sheetsOf(folder: string): string[] {
  const rank = (file: string) => (file.split("/").length === 3 ? 0 : file.includes("/shared/") ? 1 : 2);
  const sheets = shippedFiles(folder).filter((file) => file.endsWith(".css") && !/\/(static|assets)\//.test(file));
  return [...(folder === "src/core" ? [TOKENS] : []), ...sheets.sort((a, b) => rank(a) - rank(b))];
}

export function readTokens(): Map<string, string> {
  const defaults = read(TOKENS).split("}")[0];
  return new Map(Array.from(defaults.matchAll(/(--[\w-]+):\s*([^;]+);/g), ([, name, value]) => [name, value]));
}

/** Merges the `parameters.json` files below a library, with each `var(--token)` replaced by the token's value. */
function parametersOf(folder: string, tokens: Map<string, string>): string {
  const resolve = (value: string): string =>
    value.replace(/var\((--[\w-]+)\)/g, (_, name: string) => {
      const token = tokens.get(name);
      if (token === undefined) throw new Error(`A theme parameter in ${folder} names the unknown token ${name}`);
      return resolve(token);
    });
  const entries = shippedFiles(folder)
    .filter((file) => file.endsWith("/parameters.json"))
    .flatMap((file) => Object.entries(JSON.parse(read(file)) as Record<string, string>));
  return JSON.stringify(Object.fromEntries(entries.map(([name, value]) => [name, resolve(value)])));
}

/** The rule through which the parameters can be read from the sheet's own link element, without a request. */
function inlineParameters(namespace: string, parameters: string): string {
  const linkId = `qel-ui-theme-${namespace.replaceAll("/", "\\.")}`;
  return `#${linkId}{background-image:url("data:text/plain;utf-8,${encodeURI(parameters)}")}`;
}

/** Per library and theme: both style sheets, the parameters, and the files of its `assets/` folders. */
export function buildThemes(): Output {
  const output: Output = {};
  const tokens = readTokens();
  for (const [folder, namespace] of Object.entries(LIBRARIES)) {
    const parameters = parametersOf(folder, tokens);
    const sheet = (mirror: (css: string) => string) =>
      sheetsOf(folder)
        .map((file) => compileSheet(file, mirror(read(file))))
        .join("") + inlineParameters(namespace, parameters);

    const files: Output = {
      "library.css": sheet((css) => css),
      "library-RTL.css": sheet((css) => rtlcss.process(css)),
      "library-parameters.json": parameters,
    };
    for (const file of shippedFiles(folder).filter((name) => name.includes("/assets/"))) {
      files[file.split("/assets/")[1]] = readFileSync(inRoot(file));
    }
    for (const theme of THEMES) {
      for (const [name, content] of Object.entries(files)) output[`${namespace}/themes/${theme}/${name}`] = content;
    }
  }
  return output;
}
