/*
 * Checks the files that a build has left in www/, so the build must run first.
 */
import { readdirSync } from "node:fs";
import { SourceMap } from "node:module";
import { expect, it } from "vitest";
import { inRoot, readText, walk } from "./files.ts";

it.each(["qel-ui-core.js", "qel/internal/kit/core.js"])("maps a position in %s to its TypeScript line", (name) => {
  // A string literal keeps its text through minifying, so it marks the same spot in the script and
  // in its source.
  const text = '"The core has not been created yet"';
  const lines = readText(`www/resources/${name}`).split("\n");
  const line = lines.findIndex((content) => content.includes(text));
  const map = new SourceMap(JSON.parse(readText(`www/resources/${name}.map`)) as SourceMap["payload"]);

  // findEntry counts lines and columns from zero, as findIndex and indexOf do, so nothing is added
  // or subtracted.
  expect(map.findEntry(line, lines[line].indexOf(text))).toMatchObject({
    originalSource: "/src/kit/core.ts",
    originalLine: readText("src/kit/core.ts")
      .split("\n")
      .findIndex((content) => content.includes(text)),
  });
});

it("names every package that ships in the notices", () => {
  const notices = readText("www/NOTICES.md");
  const shipped = readdirSync(inRoot("www/resources/qel/packages")).filter((name) => !name.endsWith(".map"));
  // "x.js" passes if the notices hold a bracket, a backtick and "x" in a row. Comparing lists
  // makes a failure show the missing names.
  expect(shipped.filter((name) => !notices.includes(`(\`${name.replace(/\.js$/, "")}`))).toEqual([]);
});

it("writes scripts and sheets that read the same in a page of any encoding", () => {
  const files = walk("www").filter((file) => /\.(js|css)$/.test(file));
  // Characters up to 0x7f have the same bytes in UTF-8 and the common older encodings, so only
  // others are reported.
  expect(files.filter((file) => /[^\0-\x7f]/.test(readText(file)))).toEqual([]);
});
