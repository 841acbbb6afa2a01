import { type Part, partsIn, type Screen } from "./part.ts";

/** Tries without each of a part's settings and inner parts, and leaves out what the fault does not need. */
async function shortenPart(part: Part, fails: () => Promise<boolean>): Promise<void> {
  for (const [name, value] of Object.entries(part)) {
    if (name === "is" || name === "id") continue;
    delete part[name];
    if (await fails()) continue;
    part[name] = value;
    if (Array.isArray(value)) {
      for (let index = value.length - 1; index >= 0 && value.length > 1; index--) {
        const [removed] = value.splice(index, 1);
        if (!(await fails())) (value as unknown[]).splice(index, 0, removed);
      }
    }
    for (const inner of partsIn(value)) await shortenPart(inner, fails);
  }
}

/** Returns what is left of a failing screen when everything that the fault does not need is gone. */
export async function shorten(screen: Screen, fails: (shorter: Screen) => Promise<boolean>): Promise<Screen> {
  const shorter = structuredClone(screen);
  for (const part of [shorter.root, shorter.popup]) {
    if (part) await shortenPart(part, () => fails(shorter));
  }
  return shorter;
}
