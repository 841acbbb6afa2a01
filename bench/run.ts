// Measures the build and prints medians beside their targets. Arguments choose among the measurements.
// With `--against <folder>`, the start is compared with that of another build, such as a copy of an earlier www/.
import { parseArgs } from "node:util";
import { build } from "esbuild";
import type { Page } from "playwright";
import { STORAGE_KEY } from "../src/phone/storageService";
import { openSite, PHONE } from "../test/support/site";
import { inRoot } from "../tools/files";
import type { work } from "./inPage";
import { JOURNEYS, travel } from "./journeys";
import { CONDITIONS, timeStart } from "./start";

/**
 * Only the type is imported. The code itself reaches the page as a bundle, yet the names and
 * figures used here are still checked against it.
 */
type Work = typeof work;
type Figures<Name extends keyof Work> = Awaited<ReturnType<Work[Name]>>;

/**
 * Matches the end of a module's name, as in qel.m.MessagePopover, or an odata part anywhere within
 * it.
 */
const RARE_MODULE = /(Dialog|Popup|Popover|Format|View)$|\.odata\./;

const { values: options, positionals: wanted } = parseArgs({
  options: { against: { type: "string" } },
  allowPositionals: true,
});

const site = await openSite();
/**
 * Bundles the measured work into a script held in memory, whose exports the page reaches as
 * bench.work.
 */
const { outputFiles } = await build({
  entryPoints: [inRoot("bench/inPage.ts")],
  bundle: true,
  globalName: "bench",
  write: false,
});

/**
 * For an even count this is the upper of the two middle figures; for none it is undefined.
 */
const median = (figures: number[]) => figures.toSorted((a, b) => a - b)[figures.length >> 1];
/**
 * Short times keep one decimal: 16.42 gives "16.4 ms", while 35.6 gives "36 ms".
 */
const ms = (time: number) => `${time.toFixed(time < 20 ? 1 : 0)} ms`;

/**
 * The result only chooses the word at the start of the line; a miss does not stop the measurements
 * that follow.
 */
function report(what: string, figure: string, target: string, met: boolean): void {
  console.log(`${met ? "ok  " : "MISS"} ${what.padEnd(34)} ${figure.padEnd(50)} ${target}`);
}

async function openApp(): Promise<Page> {
  const page = await site.browser.newPage(PHONE);
  // Stored before the app's own scripts run, so the app starts with one entry, whose text is
  // awaited below.
  await page.addInitScript(`localStorage["${STORAGE_KEY}"] = '[{"title":"Tea","content":""}]'`);
  await page.goto(site.address, { waitUntil: "networkidle" });
  await page.getByText("Tea").waitFor();
  await page.evaluate(() => document.fonts.ready.then(() => {}));
  // Comes last, because the bundle asks for the framework's core as soon as it runs.
  await page.addScriptTag({ content: outputFiles[0].text });
  return page;
}

/**
 * Forces a collection through the browser's debugging protocol, then returns the bytes of heap
 * still in use. medians wants only the collection, reloads also the number.
 */
async function collectGarbage(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send("HeapProfiler.collectGarbage");
  return (await session.send("Runtime.getHeapUsage")).usedSize;
}

/**
 * The call is sent as text, such as bench.work.paint(1000). The page awaits its promise, and the
 * figures come back as plain data.
 */
const run = <Name extends keyof Work>(page: Page, name: Name, size: number) =>
  page.evaluate<Figures<Name>>(`bench.work.${name}(${size})`);

/**
 * The median of each figure over several runs in a fresh page, after one run to warm up. Collecting the garbage before each
 * also drops the compiled code, so it is no start for a comparison with the browser's own work.
 */
async function medians<Name extends keyof Work>(
  name: Name,
  size: number,
  runs: number,
  collects = true,
): Promise<Figures<Name>> {
  const page = await openApp();
  const samples: Record<string, number>[] = [];
  // Counts up to and including runs, so 7 runs take 8 rounds. The first sample is the warm-up that
  // slice(1) drops below.
  for (let round = 0; round <= runs; round++) {
    if (collects) await collectGarbage(page);
    samples.push(await run(page, name, size));
  }
  await page.close();
  const medianOf = (key: string) => median(samples.slice(1).map((sample) => sample[key]));
  // Each figure gets a median of its own, so two figures of one result may stem from different
  // rounds.
  return Object.fromEntries(Object.keys(samples[0]).map((key) => [key, medianOf(key)])) as Figures<Name>;
}

async function loading(): Promise<void> {
  for (const journey of JOURNEYS) {
    for (const { screen, requests } of await travel(site, journey)) {
      const size = requests.reduce((sum, request) => sum + request.kB, 0);
      // A screen without a size limit is judged by its number of requests alone.
      const met = requests.length <= screen.requests && size <= (screen.kB ?? Infinity);
      const figure = `${requests.length} requests, ${size.toFixed(1)} kB gzipped`;
      const target = `${screen.requests} requests${screen.kB ? `, ${screen.kB} kB` : ""}`;
      report(`${journey.name}: ${screen.name}`, figure, target, met);
      // On a miss, lists each response with its size, to show what pushed the screen over its
      // limit.
      if (!met) console.log(requests.map(({ url, kB }) => `${kB} kB ${url}`));
    }
  }
}

/** The builds take turns, so that both meet the same load on the machine. The first round warms the browsers up. */
async function start(): Promise<void> {
  const other = options.against ? await openSite(options.against) : undefined;
  for (const conditions of CONDITIONS) {
    const [ours, theirs]: number[][] = [[], []];
    for (let round = 0; round <= 11; round++) {
      ours.push(await timeStart(site, conditions));
      if (other) theirs.push(await timeStart(other, conditions));
    }
    // Eleven of the twelve rounds count. Without another build the second median is undefined, and
    // only the branch that has one reads it.
    const [time, otherTime] = [median(ours.slice(1)), median(theirs.slice(1))];
    const what = `Three rows painted, ${conditions.name}`;
    if (other) {
      const figure = `${ms(time)} against ${ms(otherTime)}: ${(time / otherTime).toFixed(2)} times`;
      // Allows 5 percent for noise: 105 ms against 100 ms still passes.
      report(what, figure, "no slower", time <= otherTime * 1.05);
    } else {
      report(what, ms(time), "none without --against", true);
    }
  }
  await other?.close();
}

async function rareModules(): Promise<void> {
  const page = await openApp();
  const rare = (await page.evaluate(() => qel.kit.getAllDeclaredModules())).filter((name) => RARE_MODULE.test(name));
  report("Rare modules in the todo app", rare.join(", ") || "none", "none", rare.length === 0);
  await page.close();
}

async function paint(): Promise<void> {
  const { framework, plain } = await medians("paint", 1000, 7, false);
  const figure = `${ms(framework)} against ${ms(plain)} for innerHTML: ${(framework / plain).toFixed(1)} times`;
  report("1,000 rows, painted", figure, "2 times", framework <= 2 * plain);
}

/**
 * Ten times the rows may take up to 13 times as long, so 20 ms for 1,000 rows allows 260 ms for
 * 10,000. Work that grows with the square of the rows would take about 100 times as long.
 */
async function scaling(name: "life" | "select"): Promise<void> {
  const few: Record<string, number> = await medians(name, 1000, 7);
  const many: Record<string, number> = await medians(name, 10_000, 3);
  for (const step of Object.keys(few)) {
    const figure = `${ms(many[step])} against ${ms(few[step])}: ${(many[step] / few[step]).toFixed(1)} times`;
    report(`10,000 rows to 1,000: ${step}`, figure, "13 times", many[step] <= 13 * few[step]);
  }
}

async function changeTitle(): Promise<void> {
  const { time, otherChanges } = await medians("changeTitle", 1000, 7);
  const figure = `${ms(time)}, ${otherChanges} changes outside that text`;
  report("One title among 1,000 rows", figure, "16 ms, none", time <= 16 && otherChanges === 0);
}

/** These take many times as long if a style rule has the browser look through the page at each change. */
async function againstBare(name: "nextField" | "newText" | "icons", size: number, what: string, limit: number) {
  const { framework, bare } = await medians(name, size, 7, false);
  const figure = `${ms(framework)} against ${ms(bare)} in bare markup: ${(framework / bare).toFixed(1)} times`;
  report(what, figure, `${limit} times`, framework <= limit * bare);
}

async function refresh(): Promise<void> {
  for (const rows of [1000, 5000, 30_000]) {
    const { idle, typing } = await medians("refresh", rows, 7);
    const figure = `${ms(typing)} against ${ms(idle)} while nobody types: ${(typing / idle).toFixed(1)} times`;
    report(`${rows} new copies amid a word`, figure, "4 times", typing <= 4 * idle);
  }
}

async function reloads(): Promise<void> {
  const page = await openApp();
  // The reloads run before the heap is measured, since the members are evaluated in order.
  const measure = async (times: number) => ({
    ...(await run(page, "reload", times)),
    heap: await collectGarbage(page),
  });
  // Both measurements share one page and end with 100 rows shown. The first 20 reloads set the
  // baseline, so any growth comes from the 200 after them.
  const [before, after] = [await measure(20), await measure(200)];
  const [elements, nodes] = [after.elements - before.elements, after.nodes - before.nodes];
  const growth = (after.heap / before.heap - 1) * 100;
  const figure = `${elements} more elements, ${nodes} more nodes, heap ${growth.toFixed(1)}% larger`;
  report("200 reloads of 100 rows", figure, "none, none, 10%", elements === 0 && nodes === 0 && growth <= 10);
  await page.close();
}

/**
 * The keys are the names that the command line accepts, and their order is the order of the
 * measurements.
 */
const MEASUREMENTS = {
  loading,
  start,
  rareModules,
  paint,
  life: () => scaling("life"),
  select: () => scaling("select"),
  changeTitle,
  nextField: () => againstBare("nextField", 300, "Ten fields on in 300 table rows", 15),
  newText: () => againstBare("newText", 200, "Ten new texts in 200 HBox rows", 4),
  icons: () => againstBare("icons", 500, "500 icons", 20),
  refresh,
  reloads,
};
for (const [name, measure] of Object.entries(MEASUREMENTS)) {
  // Each measurement is awaited before the next starts, so that they do not compete for the
  // machine.
  if (wanted.length === 0 || wanted.includes(name)) await measure();
}
await site.close();
