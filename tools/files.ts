import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { fileURLToPath } from "node:url";

export const ROOT = fileURLToPath(new URL("..", import.meta.url));
export const WWW = path.join(ROOT, "www");

/** What a build step yields: file contents by path. */
export type Output = Record<string, string | Uint8Array>;

export const inRoot = (file: string) => path.join(ROOT, file);

export const readText = (file: string) => readFileSync(inRoot(file), "utf8");

/** The files below a folder of the project, as sorted slash paths from the project's root. */
export function walk(folder: string): string[] {
  return readdirSync(inRoot(folder), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.relative(ROOT, path.join(entry.parentPath, entry.name)).replaceAll(path.sep, "/"))
    .sort();
}

/** Tests and their fixtures lie beside the code but do not ship. */
export const isTestFile = (file: string) => /\.test\.ts$|\/fixtures\//.test(file);

export const shippedFiles = (folder: string) => walk(folder).filter((file) => !isTestFile(file));

/** JSON for a script: a page decides in which encoding it reads that. */
export const asciiJson = (value: unknown, indent?: number) =>
  JSON.stringify(value, null, indent).replace(
    /[^\0-\x7f]/g,
    (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, "0")}`,
  );

export function writeAll(folder: string, output: Output): void {
  for (const [name, content] of Object.entries(output)) {
    const file = path.join(folder, name);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, content);
  }
}
