// Writes a component's Component-preload.js: npm run bundle-component -- <its name> <its folder>
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { fileURLToPath } from "node:url";
import { asciiJson } from "./files.ts";

const BUNDLE = "Component-preload.js";

/** What the framework asks for by resource name. Style sheets and message bundles are fetched by URL. */
const BUNDLED = /\.js$|(^|\/)(manifest|component)\.json$|\.(view|fragment)\.(xml|json|html)$/;
const LEFT_OUT = /(^|\/)(node_modules\/|\.|Component-preload\.js$)/;

/** A script that hands the loader the texts of a component's modules, descriptor, views and fragments. */
export function buildComponentPreload(componentName: string, folder: string): string {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.relative(folder, path.join(entry.parentPath, entry.name)).replaceAll(path.sep, "/"))
    .filter((file) => BUNDLED.test(file) && !LEFT_OUT.test(file))
    .sort();
  if (!files.includes("Component.js")) throw new Error(`${folder} holds no Component.js`);

  const prefix = componentName.replaceAll(".", "/");
  // A response loses its byte order mark when it is decoded; a bundled text must be just as clean.
  const textOf = (file: string) => readFileSync(path.join(folder, file), "utf8").replace(/^\uFEFF/, "");
  const modules = Object.fromEntries(files.map((file) => [`${prefix}/${file}`, textOf(file)]));
  const bundle = { name: `${componentName}.Component-preload`, modules };
  return `qel.kit.registerPreloadedModules(${asciiJson(bundle, 1)});\n`;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const [componentName, folder] = process.argv.slice(2);
  if (componentName && folder) {
    writeFileSync(path.join(folder, BUNDLE), buildComponentPreload(componentName, folder));
    console.log(`Wrote ${path.join(folder, BUNDLE)}`);
  } else {
    console.error("Usage: npm run bundle-component -- <component name> <folder>");
    process.exitCode = 1;
  }
}
