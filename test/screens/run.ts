// Runs in Node: plays screens in real browser pages, several side by side.

import { build } from "esbuild";
import type { Browser, Page } from "playwright";
import { inRoot } from "../../tools/files.ts";
import { DEVICES } from "../support/devices.ts";
import type { Fault } from "./sight.ts";
import type { Screen } from "./part.ts";

export interface Finding {
  screen: Screen;
  faults: Fault[];
}

interface Stage {
  address: string;
  browser: Browser;
}

/** After this many screens a page is replaced, so that a fault of one cannot spoil all that follow. */
const SCREENS_PER_PAGE = 50;

/** Opening a page takes long on a busy machine. */
const OPENING_MS = 180_000;

const LIBRARIES = "qel.m,qel.ui.layout,qel.ui.unified";

const bundle = build({
  entryPoints: [inRoot("test/screens/stage.ts")],
  bundle: true,
  write: false,
  format: "iife",
}).then(({ outputFiles }) => outputFiles[0].text);

const html = (rtl: boolean) => `<!doctype html>
<html lang="de">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <link rel="icon" href="data:,">
    <script id="qel-ui-bootstrap" src="/resources/qel-ui-core.js" data-qel-ui-theme="qel_frostline"
      data-qel-ui-language="de" data-qel-ui-rtl="${rtl}" data-qel-ui-libs="${LIBRARIES}"></script>
  </head>
  <body class="qelUiBody"></body>
</html>`;

/** Opens an empty page for screens of one kind. */
async function openPage({ address, browser }: Stage, { device, width, height, rtl }: Screen): Promise<Page> {
  const context = await browser.newContext({
    viewport: { width, height },
    reducedMotion: "reduce",
    ...(device === "desktop" ? {} : { userAgent: DEVICES[device].userAgent, hasTouch: true, isMobile: true }),
  });
  context.setDefaultNavigationTimeout(OPENING_MS);
  const page = await context.newPage();
  await page.route("**/screens.html", (route) => route.fulfill({ contentType: "text/html", body: html(rtl) }));
  await page.goto(`${address}screens.html`);
  await page.evaluate(() => new Promise<void>((resolve) => qel.ui.getCore().attachInit(() => resolve())));
  await page.addScriptTag({ content: await bundle });
  return page;
}

/** Plays a screen in a page of its kind. An error is a fault, too. */
export async function playIn(page: Page, screen: Screen): Promise<Fault[]> {
  const errors: Error[] = [];
  const note = (error: Error) => errors.push(error);
  page.on("pageerror", note);
  await page.setViewportSize(screen);
  try {
    const faults = await page.evaluate(
      (drawn) => (Reflect.get(window, "play") as (drawn: Screen) => Promise<Fault[]>)(drawn),
      screen,
    );
    return [...faults, ...errors.map(asFault)];
  } catch (error) {
    return [asFault(error as Error)];
  } finally {
    page.off("pageerror", note);
  }
}

const asFault = ({ message }: Error): Fault => ({
  kind: `throws ${message.split("\n")[0].slice(0, 100)}`,
  control: "The page",
  inside: "",
});

/** Frames a control, for a picture. */
export const markIn = (page: Page, id: string) =>
  page.evaluate((control) => (Reflect.get(window, "mark") as (control: string) => void)(control), id);

/** Runs some work with an empty page for a screen like the given one. */
export async function withPage<Result>(
  stage: Stage,
  screen: Screen,
  work: (page: Page) => Promise<Result>,
): Promise<Result> {
  const page = await openPage(stage, screen);
  try {
    return await work(page);
  } finally {
    await page.context().close();
  }
}

/** Does some work for each item, with `workers` at a time. */
export async function sideBySide<Item>(workers: number, items: Item[], work: (item: Item) => Promise<void>) {
  const waiting = items.values();
  const workThrough = async () => {
    for (const item of waiting) await work(item);
  };
  await Promise.all(Array.from({ length: workers }, workThrough));
}

/** Plays screens, `workers` at a time. `onPlayed` may look at the page before the next one comes. */
export async function playAll(
  stage: Stage,
  screens: Screen[],
  workers: number,
  onPlayed: (finding: Finding, page: Page) => Promise<void> | void,
): Promise<void> {
  const kinds = new Map<string, Screen[]>();
  for (const screen of screens) {
    const kind = `${screen.device} ${screen.rtl}`;
    kinds.set(kind, [...(kinds.get(kind) ?? []), screen]);
  }
  const batches = [...kinds.values()].flatMap((alike) =>
    Array.from({ length: Math.ceil(alike.length / SCREENS_PER_PAGE) }, (_, index) =>
      alike.slice(index * SCREENS_PER_PAGE, (index + 1) * SCREENS_PER_PAGE),
    ),
  );
  await sideBySide(workers, batches, (batch) =>
    withPage(stage, batch[0], async (page) => {
      for (const screen of batch) await onPlayed({ screen, faults: await playIn(page, screen) }, page);
    }),
  );
}
