// What applications fetch, screen by screen, and how much each screen may fetch.
import { gzipSync } from "node:zlib";
import type { Page, Response } from "playwright";
import { STORAGE_KEY } from "../src/phone/storageService";
import { ODATA_LIST, pageWith } from "../test/support/readme";
import { PHONE, type Site } from "../test/support/site";
import { readText } from "../tools/files";

export interface Screen {
  name: string;
  /** The limits; the size is in gzipped kilobytes. */
  requests: number;
  kB?: number;
  /** Leads from the screen before to this one, and waits for it. */
  reach(page: Page): Promise<unknown>;
}

export interface Journey {
  name: string;
  address: string;
  /** The page at that address, unless the site has it. */
  html?: string;
  /** Whether the application's own files count too, besides those below `resources/`. */
  countsAll?: boolean;
  screens: Screen[];
}

const see = (page: Page, text: string) => page.getByText(text).filter({ visible: true }).first().waitFor();
const tap = (page: Page, name: string) => page.getByRole("button", { name }).tap();

const DOUBLE_TAP_MS = 700;

const FIRST_LIST: Screen = { name: "first list", requests: 25, kB: 480, reach: (page) => see(page, "Darjeeling") };

const DETAIL: Screen = {
  name: "detail",
  requests: 8,
  async reach(page) {
    await page.getByText("Darjeeling").tap();
    await see(page, "Harbour Inn");
  },
};

const FORM: Screen = {
  name: "form",
  requests: 8,
  async reach(page) {
    await tap(page, "Edit");
    await page.getByLabel("Price").fill("a lot");
    await page.getByLabel("Price").blur();
    // The button stands near the one before, so a press at once would be the second of a double tap.
    await page.waitForTimeout(DOUBLE_TAP_MS);
    await page.getByTitle("Messages").tap();
    await page.getByRole("dialog").waitFor();
  },
};

const stockroom = (list: string): Journey => ({
  name: `Stockroom, ${list}`,
  address: `pages/stockroom.html?list=${list}&qel-ui-xx-bindingSyntax=complex`,
  html: pageWith(readText("bench/stockroom.js")),
  screens: [FIRST_LIST, DETAIL, FORM],
});

export const JOURNEYS: Journey[] = [
  {
    name: "Todo app",
    address: "",
    countsAll: true,
    screens: [{ name: "first list", requests: 12, kB: 210, reach: (page) => see(page, "Tea") }],
  },
  { name: "Tea shop", address: "pages/teashop/", screens: [FIRST_LIST, DETAIL, FORM] },
  stockroom("plain"),
  stockroom("rich"),
  {
    name: "README",
    address: "pages/list.html",
    html: pageWith(ODATA_LIST),
    screens: [{ name: "OData list", requests: 16, reach: FIRST_LIST.reach }],
  },
];

const weigh = async (response: Response) => ({
  url: response.url(),
  kB: gzipSync(await response.body()).length / 1000,
});

/** Visits a journey's screens on a phone, and returns what each of them fetched. */
export async function travel(site: Site, { address, html, countsAll, screens }: Journey) {
  const page = await site.browser.newPage(PHONE);
  const responses: Response[] = [];
  page.on("response", (response) => (countsAll || response.url().includes("/resources/")) && responses.push(response));
  if (html)
    await page.route(site.address + address, (route) => route.fulfill({ contentType: "text/html", body: html }));
  await page.addInitScript(`localStorage["${STORAGE_KEY}"] = '[{"title":"Tea","content":""}]'`);
  await page.goto(site.address + address);

  const visits = [];
  for (const screen of screens) {
    await screen.reach(page);
    await page.evaluate(() => document.fonts.ready.then(() => {}));
    visits.push({ screen, requests: await Promise.all(responses.splice(0).map(weigh)) });
  }
  await page.close();
  return visits;
}
