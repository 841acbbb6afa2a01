// Plays generated screens (test/screens/) and says what a user would complain about, sorted by what seems to be the cause.
// Arguments: how many screens, the number of the first one (random by default), and words that they all have in common:
// classes such as Dialog or Table, phone, tablet, desktop or rtl. A single screen is printed, and its picture written.
import { mkdirSync, writeFileSync } from "node:fs";
import type { Page } from "playwright";
import { type Cause, findCauses, nameOf } from "../test/screens/causes.ts";
import { drawScreen } from "../test/screens/draw.ts";
import { classesOf, describe, type Screen } from "../test/screens/part.ts";
import { type Finding, markIn, playAll, playIn, sideBySide, withPage } from "../test/screens/run.ts";
import { type Picture, writeSheet } from "../test/screens/sheets.ts";
import { shorten } from "../test/screens/shorten.ts";
import { openSite } from "../test/support/site.ts";
import { inRoot } from "./files.ts";

const WORKERS = 6;
/** How many causes get an example that is made as short as possible, which takes longer than playing. */
const MOST_SHORTENED = 12;
const PICTURES_PER_SHEET = 24;
/** Sheets of failures, and the share of passing screens that are photographed. */
const [MOST_FAILURES, PASSING] = [96, 48];

const [count = "300", from = String(Math.floor(Math.random() * 1e6) * 1000), ...words] = process.argv.slice(2);

function hasWords(screen: Screen): boolean {
  const traits = new Set([...classesOf(screen), screen.device, screen.rtl ? "rtl" : "ltr"]);
  return words.every((word) => traits.has(word));
}

function drawScreens(): Screen[] {
  const screens: Screen[] = [];
  for (let seed = Number(from); screens.length < Number(count); seed++) {
    const screen = drawScreen(seed);
    if (hasWords(screen)) screens.push(screen);
    if (seed - Number(from) > 200_000) throw new Error(`Too few screens have all of: ${words.join(", ")}`);
  }
  return screens;
}

const photograph = (page: Page) => page.screenshot({ type: "jpeg", quality: 70 });

async function takePicture({ screen, faults }: Finding, page: Page): Promise<Picture> {
  const [fault] = faults;
  if (fault?.node) await markIn(page, fault.node);
  const caption = [`${screen.seed} ${screen.width}px`, ...(fault ? [nameOf(fault), fault.detail] : [])].join(" ");
  return { caption, isFailure: !!fault, image: await photograph(page), width: screen.width };
}

async function describeCause({ name, findings }: Cause, isShortened: boolean): Promise<string> {
  const [first] = findings.sort((one, other) => describe(one.screen).length - describe(other.screen).length);
  const seeds = findings.map(({ screen }) => screen.seed);
  const head = `${findings.length} × ${name} (${seeds.slice(0, 5).join(", ")})`;
  if (!isShortened) return head;
  const short = await withPage(site, first.screen, (page) =>
    shorten(first.screen, async (screen) => (await playIn(page, screen)).some((fault) => nameOf(fault) === name)),
  );
  const detail = first.faults.find((fault) => nameOf(fault) === name)?.detail;
  return `${head}${detail ? `: ${detail}` : ""}\n  ${describe(short).replaceAll("\n", "\n  ")}`;
}

const site = await openSite();
const screens = drawScreens();
const failures: Finding[] = [];
const pictures: Picture[] = [];
mkdirSync(inRoot("screenshots"), { recursive: true });

await playAll(site, screens, WORKERS, async (finding, page) => {
  const { screen, faults } = finding;
  if (screens.length === 1) {
    const file = inRoot(`screenshots/screen-${screen.seed}.png`);
    if (faults[0]?.node) await markIn(page, faults[0].node);
    writeFileSync(file, await page.screenshot());
    console.log(
      [describe(screen), ...faults.map((fault) => `! ${nameOf(fault)}: ${fault.detail ?? ""}`), file].join("\n"),
    );
  }
  if (faults.length > 0) failures.push(finding);
  const isWanted = faults.length > 0 ? failures.length <= MOST_FAILURES : Math.random() < PASSING / screens.length;
  if (isWanted && screens.length > 1) pictures.push(await takePicture(finding, page));
});

const causes = findCauses(failures);
const lines: string[] = [];
await sideBySide(WORKERS, [...causes.entries()], async ([index, cause]) => {
  lines[index] = await describeCause(cause, index < MOST_SHORTENED);
});
console.log(lines.join("\n"));

for (const [name, isFailure] of [
  ["failed", true],
  ["passed", false],
] as const) {
  const chosen = pictures.filter((picture) => picture.isFailure === isFailure);
  for (let sheet = 1; chosen.length > 0; sheet++) {
    const file = inRoot(`screenshots/screens-${name}-${sheet}.png`);
    await writeSheet(site.browser, file, chosen.splice(0, PICTURES_PER_SHEET));
    console.log(file);
  }
}
console.log(
  `${failures.length} of ${screens.length} screens fail. Look at one with: npm run screens -- 1 <its number>`,
);
process.exitCode = failures.length > 0 ? 1 : 0;
await site.close();
