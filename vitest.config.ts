// Vite wants file extensions in every import that this file leads to, which is why those in tools/ have them.
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { inputCommands } from "./test/support/commands.ts";
import { DEVICES } from "./test/support/devices.ts";
import { launchOptions } from "./tools/browser.ts";
import { builtFramework } from "./tools/testServer.ts";

const viewport = { width: 1024, height: 768 };
/** Gallery scenes are made by the test page's own framework, so the page itself has to be a phone's. */
function phone(name: "phone" | "iphone", ...files: string[]) {
  const { userAgent, ...size } = DEVICES[name];
  const contextOptions = { viewport: size, userAgent, hasTouch: true };
  const provider = playwright({ launchOptions: launchOptions(), contextOptions });
  return {
    browser: "chromium" as const,
    name,
    include: files.map((file) => `test/${file}.test.ts`),
    viewport: size,
    provider,
  };
}

/** Takes long, and finds on one phone what it finds on the other. */
const doubleTapsAgain = process.env.VITE_PLACES ? ["sweeps/doubleTaps"] : [];

export default defineConfig({
  test: {
    silent: "passed-only",
    // The tests in Node may keep all cores busy meanwhile. In a project, the setting would have no effect.
    browser: { connectTimeout: 600_000 },
    projects: [
      {
        plugins: [builtFramework()],
        test: {
          name: "browser",
          include: ["src/**/*.test.ts", "test/{examples,robot,sweeps}/*.test.ts"],
          setupFiles: ["test/support/setup.ts"],
          testTimeout: 30_000,
          expect: { poll: { timeout: 5000, interval: 20 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: launchOptions(), contextOptions: { viewport } }),
            instances: [
              {
                browser: "chromium",
                exclude: ["test/sweeps/{fingers,doubleTaps}.test.ts", "test/robot/phone.test.ts"],
              },
              phone("phone", "sweeps/{keptPlace,sameLook,fingers,doubleTaps}", "robot/phone"),
              phone("iphone", "sweeps/fingers", ...doubleTapsAgain),
            ],
            viewport,
            commands: inputCommands,
          },
        },
      },
      {
        test: {
          name: "node",
          include: ["tools/**/*.test.ts", "test/{e2e,screens}/*.test.ts"],
          testTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } },
        },
      },
    ],
  },
});
