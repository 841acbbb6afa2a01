/*
 * Finds a Chromium or Chrome for Playwright to start, and tries to install one if the search comes
 * back empty. After that the search simply runs again, and the process ends with status 1 if it
 * still finds nothing.
 */
import { execSync } from "node:child_process";
import { existsSync } from "node:fs";
import path from "node:path";
import { chromium, type LaunchOptions } from "playwright";

const COMMANDS = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

function findBrowser(): string | undefined {
  const folders = process.env.PATH?.split(path.delimiter) ?? [];
  const onPath = COMMANDS.flatMap((command) => folders.map((folder) => path.join(folder, command)));
  // CHROME_BIN wins as it stands, and an empty one counts as unset. Otherwise "chromium" is looked
  // for in each PATH folder before "chromium-browser" is, and Playwright's own download comes
  // last.
  return process.env.CHROME_BIN || [...onPath, chromium.executablePath()].find((file) => existsSync(file));
}

function installBrowser(): string {
  // Windows has no getuid, so the optional call yields undefined there and Playwright's installer
  // is chosen.
  const command =
    process.getuid?.() === 0 && existsSync("/etc/debian_version")
      ? "apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -qq -y chromium"
      : "npx playwright install chromium";
  try {
    execSync(command, { stdio: "inherit" });
  } catch {
    // The line below says what to do.
  }
  const browser = findBrowser();
  if (browser) return browser;
  console.error("No browser found: install Chromium or Chrome, or set CHROME_BIN to one.");
  process.exit(1);
}

/** How to start the browser of this machine, which is installed first if there is none. */
export function launchOptions(): LaunchOptions {
  return { executablePath: findBrowser() ?? installBrowser(), args: ["--disable-gpu", "--disable-quic"] };
}
