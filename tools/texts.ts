import path from "node:path";
import { readText, shippedFiles } from "./files.ts";
import { LIBRARIES } from "./modules.ts";

const keysIn = (file: string) => [...readText(file).matchAll(/^([\w.]+) *=/gm)].map(([, key]) => key);

/** Names each text of a library that one of its languages lacks, and each translation of a text that is gone. */
export function findMissingTexts(): string[] {
  return Object.keys(LIBRARIES).flatMap((folder) => {
    const [base, ...translations] = shippedFiles(folder)
      .filter((file) => /\/messagebundle\w*\.properties$/.test(file))
      .sort((a, b) => path.basename(a).length - path.basename(b).length);
    const keys = base ? keysIn(base) : [];
    return translations.flatMap((file) => {
      const translated = keysIn(file);
      return [
        ...keys.filter((key) => !translated.includes(key)).map((key) => `${file} lacks the text ${key}`),
        ...translated.filter((key) => !keys.includes(key)).map((key) => `${file} has ${key}, which ${base} lacks`),
      ];
    });
  });
}
