import { readFileSync } from "node:fs";
import path from "node:path";
import { BUILD_INFO, VERSION } from "../src/core/runtime/version.ts";
import { inRoot, type Output, readText, shippedFiles } from "./files.ts";
import { LIBRARIES } from "./modules.ts";

/** Files that are served outside every library's folder, and their sources. */
const LOOSE_FILES = {
  "qel/ui/debug/images/delete.gif": "src/core/support/images/delete.gif",
  "qel/ui/thirdparty/readme.html": "src/core/util/libraryInfo/readme.html",
};

function versionFile(): string {
  const libraries = Object.values(LIBRARIES).map((folder) => ({ name: folder.replaceAll("/", "."), version: VERSION }));
  const { buildtime: buildTimestamp, lastchange: scmRevision } = BUILD_INFO;
  return JSON.stringify({ version: VERSION, buildTimestamp, scmRevision, libraries });
}

/** Message bundles leave their notes for translators behind. */
export const readMessageBundle = (file: string) => readText(file).replace(/^(#.*)?\n/gm, "");

const contentOf = (file: string) =>
  /\/messagebundle\w*\.properties$/.test(file) ? readMessageBundle(file) : readFileSync(inRoot(file));

/** The version file, each library's message bundles, and the files of its `static/` folders as they are. */
export function buildResources(): Output {
  const output: Output = { "qel-ui-version.json": versionFile() };
  for (const [name, file] of Object.entries(LOOSE_FILES)) output[name] = readFileSync(inRoot(file));
  for (const [folder, namespace] of Object.entries(LIBRARIES)) {
    for (const file of shippedFiles(folder)) {
      const name = file.split("/static/")[1] ?? (file.endsWith(".properties") && path.posix.basename(file));
      if (name) output[`${namespace}/${name}`] = contentOf(file);
      // The raw texts are English, and a page that names its languages never asks for the raw file.
      if (name === "messagebundle.properties") {
        output[`${namespace}/messagebundle_en.properties`] ??= output[`${namespace}/${name}`];
      }
    }
  }
  return output;
}
