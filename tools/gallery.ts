// Serves the gallery. Given page names, or "all", writes one picture per page into screenshots/ instead.
import path from "node:path";
import { parseArgs } from "node:util";
import { type Browser, chromium, type Page } from "playwright";
import { createServer } from "vite";
import { DEVICES } from "../test/support/devices.ts";
import { launchOptions } from "./browser.ts";
import { inRoot, ROOT, walk } from "./files.ts";
import { builtFramework } from "./testServer.ts";

/**
 * The phone view must stay first, because photograph reads scenes and links from pages[0]. The
 * sheet in compose has two columns, and its width of 1420 is 12 + 360 + 12 + 1024 + 12: margins,
 * pictures and gap.
 */
const VIEWS = [
  { viewport: { width: 360, height: 640 }, userAgent: DEVICES.phone.userAgent, hasTouch: true, isMobile: true },
  { viewport: { width: 1024, height: 640 } },
];
/**
 * Seven screens give three pictures, with 3, 3 and 1 rows.
 */
const SCREENS_PER_PICTURE = 3;
/** Long enough for any opening transition. */
const SETTLE_MS = 700;

const { values: options, positionals: names } = parseArgs({
  allowPositionals: true,
  options: {
    rtl: { type: "boolean" },
    /** Triples all texts. */
    long: { type: "boolean" },
    /** The size of the text in percent. */
    text: { type: "string" },
    "forced-colors": { type: "boolean" },
  },
});
const { rtl, long, text, "forced-colors": forcedColors } = options;
/**
 * Starts with an ampersand because photograph appends it to the page name: --rtl --text 150 gives
 * "&qel-ui-rtl=true&text=150". Forced colours are not part of it, since they are set on the
 * browser page.
 */
const query = `${rtl ? "&qel-ui-rtl=true" : ""}${long ? "&long" : ""}${text ? `&text=${text}` : ""}`;
/**
 * Keeps pictures taken with different options from overwriting one another. Unset options are
 * filtered out, so --rtl --text 150 gives "-rtl-text150".
 */
const suffix = [rtl && "-rtl", long && "-long", text && `-text${text}`, forcedColors && "-forced"]
  .filter(Boolean)
  .join("");

/**
 * Returns the picture as an image element with its bytes inline, so that compose can join such
 * strings without files in between. Rejects if the body is not marked as shown within 20 seconds.
 */
async function capture(page: Page, url: string): Promise<string> {
  await page.goto(url);
  await page.waitForSelector("body[data-shown]", { state: "attached", timeout: 20_000 });
  await page.waitForTimeout(SETTLE_MS);
  return `<img src="data:image/png;base64,${(await page.screenshot({ fullPage: true })).toString("base64")}">`;
}

/** Writes rows of pictures, phone and desktop side by side, as one file. */
async function compose(browser: Browser, name: string, rows: string[]): Promise<void> {
  const sheet = await browser.newPage({ viewport: { width: 1420, height: 100 } });
  const layout = "margin:12px;background:#667;display:grid;grid-template-columns:auto auto;gap:12px;align-items:start";
  await sheet.setContent(`<body style="${layout}">${rows.join("")}`);
  const file = inRoot(`screenshots/${name}${suffix}.png`);
  await sheet.screenshot({ path: file, fullPage: true });
  await sheet.close();
  console.log(file);
}

/**
 * Opens one browser page per view and reuses both for the overview and the screens, so rows have
 * to be taken one after another.
 */
async function photograph(browser: Browser, address: string, name: string): Promise<void> {
  const colours = { forcedColors: forcedColors ? "active" : "none" } as const;
  const pages = await Promise.all(VIEWS.map((view) => browser.newPage({ ...view, ...colours })));
  for (const page of pages) page.on("pageerror", (error) => console.error(`${name}: ${error.stack}`));
  const row = async (url: string) => (await Promise.all(pages.map((page) => capture(page, url)))).join("");

  const overview = await row(`${address}?page=${name}${query}`);
  if (await pages[0].locator(".galleryScene").count()) await compose(browser, name, [overview]);

  const links = pages[0].locator(".galleryHeading a");
  // Collected as plain strings before the loop, because the first screen's row takes these pages
  // away from the overview.
  const screens = await links.evaluateAll((nodes: HTMLAnchorElement[]) => nodes.map((link) => link.href));
  // splice takes the addresses out of the list, which ends the loop; without links it does not
  // start.
  for (let part = 1; screens.length > 0; part++) {
    const rows = [];
    for (const url of screens.splice(0, SCREENS_PER_PICTURE)) rows.push(await row(url));
    await compose(browser, `${name}-screens-${part}`, rows);
  }
  await Promise.all(pages.map((page) => page.close()));
}

const server = await createServer({
  root: ROOT,
  configFile: false,
  logLevel: "warn",
  plugins: [builtFramework()],
  server: { host: "127.0.0.1", hmr: false },
});
await server.listen();
/**
 * The server knows its addresses only once it listens, so this has to follow listen().
 */
const address = `${server.resolvedUrls!.local[0]}test/gallery/index.html`;

if (names.length === 0) {
  console.log(`The gallery is at ${address}`);
} else {
  const all = walk("test/gallery/pages").map((file) => path.basename(file, ".ts"));
  // Checked before the browser starts, so a mistyped name fails before a picture is written.
  const unknown = names.find((name) => name !== "all" && !all.includes(name));
  if (unknown) throw new Error(`The gallery has no page "${unknown}"`);
  const browser = await chromium.launch(launchOptions());
  for (const name of names.includes("all") ? all : names) await photograph(browser, address, name);
  await browser.close();
  await server.close();
}
