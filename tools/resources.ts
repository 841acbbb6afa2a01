import { readFileSync } from "node:fs";
import path from "node:path";
import { inRoot, type Output, shippedFiles } from "./files";
import { LIBRARIES } from "./modules";

/** Each library's message bundles, and the files of its `static/` folders as they are. */
export function buildResources(): Output {
  const output: Output = {};
  for (const [folder, namespace] of Object.entries(LIBRARIES)) {
    for (const file of shippedFiles(folder)) {
      const name = file.split("/static/")[1] ?? (file.endsWith(".properties") && path.posix.basename(file));
      if (name) output[`${namespace}/${name}`] = readFileSync(inRoot(file));
      // The raw texts are English, and a page that names its languages never asks for the raw file.
      if (name === "messagebundle.properties") {
        output[`${namespace}/messagebundle_en.properties`] ??= output[`${namespace}/${name}`];
      }
    }
  }
  return output;
}
