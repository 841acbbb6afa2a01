// Takes the README's pictures. They are kept in the repository: build, and run this after changing how things look.
import { writeFile } from "node:fs/promises";
import type { BrowserContextOptions, Page } from "playwright";
import { STORAGE_KEY } from "../src/phone/storageService.ts";
import { openSite, pauseBeforePresses, PHONE } from "../test/support/site.ts";
import { inRoot } from "./files.ts";

const TODOS = {
  "Buy tea": "Sencha, loose, 100 g",
  "Water the plants": "",
  "Ask Ada about the tickets for the concert on Friday": "",
  "Book the train": "",
};
/** Long enough for any transition. */
const SETTLE_MS = 1000;

const site = await openSite();

/**
 * Each picture gets a context of its own, so nothing stored for one page shows up in another.
 * `act` has to resolve once the page is where the picture wants it; the wait for transitions comes
 * after it.
 */
async function photograph(address: string, act: (page: Page) => Promise<unknown>, options?: BrowserContextOptions) {
  // The options come last so that they win over the phone's: the to-do picture sets its own
  // viewport this way.
  const context = await site.browser.newContext({ ...PHONE, locale: "en-US", deviceScaleFactor: 2, ...options });
  const page = await context.newPage();
  await pauseBeforePresses(page);
  await page.goto(site.address + address);
  await act(page);
  await page.waitForTimeout(SETTLE_MS);
  const picture = await page.screenshot();
  await context.close();
  return picture;
}

async function showTodos(): Promise<void> {
  const value = JSON.stringify(Object.entries(TODOS).map(([title, content]) => ({ title, content })));
  // Storage is filled before the page opens, so the application finds the entries when it starts.
  // The browser keeps storage by origin, hence the address without its path.
  const origins = [{ origin: new URL(site.address).origin, localStorage: [{ name: STORAGE_KEY, value }] }];
  const expand = (page: Page) => page.locator(".qelMPanelExpandableIcon").first().tap();
  const options = { viewport: { width: 360, height: 480 }, storageState: { cookies: [], origins } };
  await writeFile(inRoot("docs/todo.png"), await photograph("", expand, options));
}

async function showTeaShop(): Promise<void> {
  const pictures = [
    await photograph("pages/teashop", (page) => page.getByText("Silver Needle").waitFor()),
    await photograph("pages/teashop#/teas/2", (page) => page.getByText("Harbour Inn").waitFor()),
    await photograph("pages/teashop#/teas/2/edit", async (page) => {
      // The label may match more than the field, so only an input that has it counts.
      const price = page.locator("input").and(page.getByLabel("Price"));
      await price.tap();
      await price.fill("a lot");
      await page.keyboard.press("Enter");
    }),
  ];
  // Three pictures of 360 pixels with a border on both sides take 3 × 362 = 1086, which leaves two
  // gaps of 27. The height hardly matters, as `fullPage` takes in whatever is below it.
  const sheet = await site.browser.newPage({ viewport: { width: 1140, height: 100 }, deviceScaleFactor: 1.5 });
  const frames = pictures.map((png) => `<img width="360" src="data:image/png;base64,${png.toString("base64")}">`);
  const frame = "img { border: 1px solid #c3ccd8; border-radius: 12px }";
  const row = "margin: 0; display: flex; align-items: start; justify-content: space-between";
  await sheet.setContent(`<style>${frame}</style><body style="${row}">${frames.join("")}`);
  await sheet.screenshot({ path: inRoot("docs/teashop.png"), fullPage: true });
}

await showTodos();
await showTeaShop();
await site.close();
