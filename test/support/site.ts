// Runs in Node: the built site and a browser to visit it, for end-to-end tests and the benchmark.
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { type Browser, type BrowserContext, chromium, type Page } from "playwright";
import type * as SecondTap from "../../src/platform/gestures/secondTap";
import { launchOptions } from "../../tools/browser";
import { serveSite } from "../../tools/site";
import { DEVICES } from "./devices";

const { userAgent, ...viewport } = DEVICES.phone;

export const PHONE = { userAgent, viewport, hasTouch: true, isMobile: true };

export interface Site {
  address: string;
  browser: Browser;
  close(): Promise<void>;
}

/**
 * Makes each press one of its own, as if the user had paused before it. Tests press so fast that any two in one place look
 * like a double tap. Call it before the page is opened.
 */
export function pauseBeforePresses(target: Page | BrowserContext): Promise<unknown> {
  return target.addInitScript(() => {
    const guard = "qel/internal/platform/gestures/secondTap";
    const forget = () => (qel.kit._requirePath(guard) as typeof SecondTap).forgetFirstTap();
    window.addEventListener("pointerdown", forget, true);
  });
}

/** Serves what `npm start` serves, or the build in another folder. */
export async function openSite(build?: string): Promise<Site> {
  const server = createServer(serveSite(build)).listen(0, "127.0.0.1");
  await once(server, "listening");
  const browser = await chromium.launch(launchOptions());
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    browser,
    async close() {
      await browser.close();
      server.close();
    },
  };
}
