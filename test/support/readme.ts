// Runs in Node: the README's examples, for the test that follows it and for the benchmark.
import { readText } from "../../tools/files";

/** Returns the code blocks under a heading of the README. */
export function examplesUnder(heading: string): string[] {
  const section = readText("README.md").split(`\n## ${heading}\n`)[1].split("\n## ")[0];
  return Array.from(section.matchAll(/```\w+\n([^]*?)```/g), ([, code]) => code);
}

export const [FIRST_PAGE] = examplesUnder("A first page");

/** Returns the first page with another script in place of its own. */
export const pageWith = (script: string) =>
  FIRST_PAGE.replace(/<script>[^]*<\/script>/, () => `<script>${script}</script>`);

export const [ODATA_LIST] = examplesUnder("A list from an OData service");
