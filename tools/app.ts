import { readFileSync } from "node:fs";
import { build } from "esbuild";
import { inRoot, type Output, ROOT } from "./files.ts";

/** The page's plain scripts: where each is served, and its source. */
const SCRIPTS = {
  "js/index": "src/app/index.ts",
  "phone-bridge": "src/phone/main.ts",
  "plugins/morvane.tolvic.plugins.storage/www/TOLVIC-Storage": "src/app/storagePlugin.ts",
};

/** The start page and its scripts. */
export async function buildApp(minify: boolean): Promise<Output> {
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
  return {
    "index.html": readFileSync(inRoot("src/app/index.html")),
    ...Object.fromEntries(outputFiles.map((file) => [file.path.slice(inRoot("www/").length), file.contents])),
  };
}
