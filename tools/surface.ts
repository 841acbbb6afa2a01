// Renews the list of what applications may rely on. With --check it only reports what the list lacks or has too much.
import { writeFileSync } from "node:fs";
import { inRoot, readText } from "./files.ts";
import { listModules } from "./modules.ts";
import { collectDeclarations } from "./types/collect.ts";
import { Project } from "./types/source.ts";
import { listSurface } from "./types/surface.ts";

const LIST = "docs/surface.txt";

const project = new Project();
const modules = listModules();
const declarations = collectDeclarations(
  project,
  modules.map(({ file }) => file),
);
const present = listSurface(project, declarations, modules);

// Checking writes nothing; a difference in either direction ends it with exit code 1.
if (process.argv.includes("--check")) {
  // Trimming drops the final line break that writing adds, which would otherwise count as an empty
  // line that is missing from the present surface.
  const listed = readText(LIST).trim().split("\n");
  // Compares as sets, so order and repeats do not count: with a, b listed and b, c present, the
  // report is "- a" and "+ c".
  const without = (lines: string[], others: string[]) => {
    const known = new Set(others);
    return lines.filter((line) => !known.has(line));
  };
  const changes = [
    ...without(listed, present).map((line) => `- ${line}`),
    ...without(present, listed).map((line) => `+ ${line}`),
  ];
  if (changes.length > 0) {
    console.error(`${changes.join("\n")}
This is not yet in ${LIST}. If applications can live with it, run "npm run surface" and commit the list.`);
    process.exitCode = 1;
  }
} else {
  writeFileSync(inRoot(LIST), `${present.join("\n")}\n`);
}
