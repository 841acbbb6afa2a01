// How long the todo app takes from the navigation until three rows are painted.
import { STORAGE_KEY } from "../src/phone/storageService";
import { PHONE, type Site } from "../test/support/site";

export interface Conditions {
  name: string;
  /** Milliseconds that each request waits. */
  latency: number;
  /** How many times slower the page's thread runs. */
  slowdown: number;
}

export const CONDITIONS: Conditions[] = [
  { name: "local", latency: 0, slowdown: 1 },
  { name: "4 times slower", latency: 0, slowdown: 4 },
  { name: "50 ms latency", latency: 50, slowdown: 1 },
];

const ITEMS = ["Tea", "Milk", "Bread"].map((title) => ({ title, content: "" }));

/** Runs in the page before its own scripts. */
const WATCH = `
  localStorage["${STORAGE_KEY}"] = '${JSON.stringify(ITEMS)}';
  window.rowsPainted = new Promise((resolve) => {
    new MutationObserver((_, observer) => {
      if (document.querySelectorAll(".qelMLIB").length < ${ITEMS.length}) return;
      observer.disconnect();
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now())));
    }).observe(document, { childList: true, subtree: true });
  });`;

/** The milliseconds of one start with an empty cache. */
export async function timeStart(site: Site, { latency, slowdown }: Conditions): Promise<number> {
  const page = await site.browser.newPage(PHONE);
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
  await session.send("Network.enable");
  await session.send("Network.emulateNetworkConditions", {
    offline: false,
    latency,
    downloadThroughput: -1,
    uploadThroughput: -1,
  });
  await page.addInitScript(WATCH);
  await page.goto(site.address, { waitUntil: "commit" });
  const time = await page.evaluate<number>("rowsPainted");
  await page.close();
  return time;
}
