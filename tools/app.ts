/*
 * Bundles the page's scripts in memory and returns them with the start page, keyed by their paths
 * below www/. The main script is split into code and source map, so that the everyday area can be
 * joined in front of it with positions that still fit.
 */
import { readFileSync } from "node:fs";
import { build } from "esbuild";
import { withEverydayArea } from "./bundles.ts";
import type { CompiledModule, SourceMap } from "./compile.ts";
import { inRoot, type Output, ROOT } from "./files.ts";

const APP = "js/index.js";

/** The page's plain scripts: where each is served, and its source. */
const SCRIPTS = {
  "js/index": "src/app/index.ts",
  "phone-bridge": "src/phone/main.ts",
  "plugins/morvane.tolvic.plugins.storage/www/TOLVIC-Storage": "src/app/storagePlugin.ts",
};

/** The start page and its scripts. */
export async function buildApp(modules: Map<string, CompiledModule>, minify: boolean): Promise<Output> {
  const { outputFiles } = await build({
    entryPoints: SCRIPTS,
    absWorkingDir: ROOT,
    outdir: "www",
    bundle: true,
    format: "iife",
    minify,
    sourcemap: true,
    write: false,
  });
  // An output path loses the root and "www/", which leaves keys such as "js/index.js" and
  // "js/index.js.map".
  const files = Object.fromEntries(outputFiles.map(({ path, text }) => [path.slice(inRoot("www/").length), text]));
  // The joined script ends with a map reference of its own, so esbuild's is cut.
  const app = {
    factory: files[APP].replace(/\/\/# sourceMappingURL.*/, ""),
    map: JSON.parse(files[`${APP}.map`]) as SourceMap,
  };
  // The order counts: the joined script and its map replace the plain ones under the same two
  // keys.
  return { "index.html": readFileSync(inRoot("src/app/index.html")), ...files, ...withEverydayArea(APP, app, modules) };
}
