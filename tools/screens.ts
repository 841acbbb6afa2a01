// Plays generated screens (test/screens/) and says what a user would complain about, sorted by what seems to be the cause.
// Arguments: how many screens, the number of the first one (random by default), and words that they all have in common:
// classes such as Dialog or Table, phone, tablet, desktop, a width, rtl or rare. A single screen is printed, and its picture written.
import { mkdirSync } from "node:fs";
import type { Page } from "playwright";
import { type Cause, findCauses, nameOf } from "../test/screens/causes.ts";
import { drawScreen } from "../test/screens/draw.ts";
import { classesOf, describe, type Screen } from "../test/screens/part.ts";
import { RARE_PLACES } from "../test/screens/rare.ts";
import { type Finding, markIn, playAll, playIn, sideBySide, withPage } from "../test/screens/run.ts";
import { arrange, type Picture, writeSheet } from "../test/screens/sheets.ts";
import { shorten } from "../test/screens/shorten.ts";
import { openSite } from "../test/support/site.ts";
import { inRoot } from "./files.ts";

const WORKERS = 6;
/** How many causes get an example that is made as short as possible, which may take longer than playing. */
const MOST_SHORTENED = 12;
/** How many screens are photographed. */
const [MOST_FAILED, MOST_PASSED] = [150, 200];
/** How far to look for screens that have something in common. */
const FARTHEST = 200_000;

const [count = "300", from = String(Math.floor(Math.random() * 1e6) * 1000), ...words] = process.argv.slice(2);

function drawScreens(): Screen[] {
  const screens: Screen[] = [];
  for (let seed = Number(from); seed < Number(from) + FARTHEST && screens.length < Number(count); seed++) {
    const screen = drawScreen(seed);
    const kinds = [...(screen.rtl ? ["rtl"] : []), ...(screen.place in RARE_PLACES ? ["rare"] : [])];
    const traits = new Set([...classesOf(screen), screen.device, `${screen.width}`, ...kinds]);
    if (words.every((word) => traits.has(word))) screens.push(screen);
  }
  return screens;
}

async function takePicture({ screen, faults: [fault] }: Finding, page: Page): Promise<Picture> {
  if (fault?.node) await markIn(page, fault.node);
  const image = await page.screenshot({ type: "jpeg", quality: 75 });
  const { width, height } = screen;
  const caption = [`${screen.seed}:`, ...(fault ? [nameOf(fault), fault.detail] : [`${width} px`])].join(" ");
  return { caption, isFailure: !!fault, image, width, height };
}

async function playOne(screen: Screen): Promise<number> {
  return withPage(site, screen, async (page) => {
    const faults = await playIn(page, screen);
    if (faults[0]?.node) await markIn(page, faults[0].node);
    const file = inRoot(`screenshots/screen-${screen.seed}.png`);
    await page.screenshot({ path: file });
    const reports = faults.map((fault) => `! ${nameOf(fault)}${fault.detail ? `: ${fault.detail}` : ""}`);
    console.log([describe(screen), ...reports, file].join("\n"));
    return faults.length;
  });
}

/** Makes the shortest of a cause's screens as short as it can be while it still fails. */
async function findExample({ name, findings }: Cause): Promise<string> {
  const [{ screen }] = findings;
  const hasFault = async (page: Page, shorter: Screen) => (await playIn(page, shorter)).some((f) => nameOf(f) === name);
  const short = await withPage(site, screen, (page) => shorten(screen, (shorter) => hasFault(page, shorter)));
  return `${name}\n  ${describe(short).replaceAll("\n", "\n  ")}`;
}

function describeCause({ name, findings }: Cause): string {
  findings.sort((one, other) => describe(one.screen).length - describe(other.screen).length);
  const detail = findings[0].faults.find((fault) => nameOf(fault) === name)?.detail;
  const seeds = findings.slice(0, 5).map(({ screen }) => screen.seed);
  return `${findings.length} × ${name}${detail ? `, ${detail}` : ""} (${seeds.join(", ")})`;
}

async function writeSheets(pictures: Picture[], name: string): Promise<void> {
  const sheets = arrange(pictures);
  for (const [index, sheet] of sheets.entries()) {
    await writeSheet(site.browser, inRoot(`screenshots/screens-${name}-${index + 1}.png`), sheet);
  }
  if (sheets.length > 0) console.log(`screenshots/screens-${name}-1.png to -${sheets.length}.png`);
}

async function playMany(screens: Screen[]): Promise<number> {
  const failures: Finding[] = [];
  const pictures: Picture[] = [];
  let played = 0;
  await playAll(site, screens, WORKERS, async (finding, page) => {
    if (++played % 100 === 0) console.error(`${played} played, ${failures.length} of them fail`);
    const isFailure = finding.faults.length > 0;
    if (isFailure) failures.push(finding);
    const isWanted = isFailure ? failures.length <= MOST_FAILED : Math.random() < MOST_PASSED / screens.length;
    if (isWanted) pictures.push(await takePicture(finding, page));
  });

  const causes = findCauses(failures);
  console.log(causes.map(describeCause).join("\n"));
  await writeSheets(
    pictures.filter(({ isFailure }) => isFailure),
    "failed",
  );
  await writeSheets(
    pictures.filter(({ isFailure }) => !isFailure),
    "passed",
  );
  console.log(`${failures.length} of ${screens.length} screens fail. To see one: npm run screens -- 1 <its number>`);
  await sideBySide(WORKERS, causes.slice(0, MOST_SHORTENED), async (cause) => console.log(await findExample(cause)));
  return failures.length;
}

mkdirSync(inRoot("screenshots"), { recursive: true });
const site = await openSite();
const screens = drawScreens();
const failed = screens.length === 1 ? await playOne(screens[0]) : await playMany(screens);
process.exitCode = failed > 0 ? 1 : 0;
await site.close();
