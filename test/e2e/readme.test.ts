// Follows the README word for word, in a copy of the project.
import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdtempSync, readdirSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { createInterface } from "node:readline";
import { promisify } from "node:util";
import { chromium, type Page } from "playwright";
import { afterAll, beforeAll, expect, it, onTestFinished } from "vitest";
import { launchOptions } from "../../tools/browser";
import { inRoot, ROOT, writeAll } from "../../tools/files";
import { examplesUnder, FIRST_PAGE, ODATA_LIST, pageWith } from "../support/readme";
import { PHONE } from "../support/site";

/** Without the lock file, `npm start` leaves the linked packages as they are. */
const NOT_COPIED = [".cache", ".git", "node_modules", "package-lock.json", "screenshots", "www"];
/**
 * In milliseconds, for the two steps that run npm scripts on the copied project.
 */
const BUILD_TIMEOUT = 400_000;

/**
 * The examples are taken by their position under the heading, so reordering them in the README
 * changes what is tested here.
 */
const [LAMP, LAMP_USE, PLAIN_LAMP] = examplesUnder("A control of your own");
const [ROUTE] = examplesUnder("A view with a route");
const [TEXTS] = examplesUnder("Texts in several languages");
const [DIALOG] = examplesUnder("A dialog and a typed field");

/**
 * A folder of its own lets the tests add pages and sources without touching the real project.
 */
const project = mkdtempSync(path.join(tmpdir(), "qel-readme-"));
const browser = await chromium.launch(launchOptions());
let stopServer: (() => void) | undefined;
let address: string;

/**
 * Rejects when the command exits with a failure. The error then carries `stdout` and `stderr`,
 * which two tests below read.
 */
const run = (command: string, args: string[], env = {}) =>
  promisify(execFile)(command, args, { cwd: project, env: { ...process.env, ...env } });

/** Runs `npm start` and returns the address that it prints. */
async function start(): Promise<string> {
  // Port 0 lets the system choose a free port, so the address is known only from the output.
  const env = { ...process.env, PORT: "0" };
  // Detached, npm leads a process group of its own. The negative process id below then stops the
  // server that npm has started too, and not just npm.
  const server = spawn("npm", ["start"], { cwd: project, env, detached: true, stdio: ["ignore", "pipe", "inherit"] });
  await once(server, "spawn");
  stopServer = () => server.exitCode === null && process.kill(-server.pid!);
  for await (const line of createInterface(server.stdout)) {
    const printed = /http:\S+/.exec(line);
    if (printed) return printed[0];
  }
  // Reached when the output ends before an address was printed, for instance because the build
  // failed.
  throw new Error("npm start ended without an address");
}

beforeAll(async () => {
  for (const entry of readdirSync(ROOT).filter((name) => !NOT_COPIED.includes(name))) {
    cpSync(inRoot(entry), path.join(project, entry), { recursive: true });
  }
  // A link to the installed packages spares the copy an installation.
  symlinkSync(inRoot("node_modules"), path.join(project, "node_modules"));
  // Both files have to exist before the start, so that the build takes them in.
  writeAll(project, { "pages/teas.html": FIRST_PAGE, "src/m/lamp/Lamp.ts": LAMP });
  address = await start();
}, BUILD_TIMEOUT);

afterAll(async () => {
  // The server is stopped before its folder is removed. Nothing is set here if the start failed
  // early.
  stopServer?.();
  await browser.close();
  rmSync(project, { recursive: true });
});

/** Opens the first page on a phone, or a page like it with another script. */
async function open(script?: string, query = ""): Promise<{ page: Page; printed: string[] }> {
  // The tests with a script overwrite the same page, so they rely on running one after another.
  if (script) writeAll(project, { "pages/other.html": pageWith(script) });
  const page = await browser.newPage(PHONE);
  onTestFinished(() => page.close());
  const printed: string[] = [];
  // Listening begins before the page loads, so that messages from its start are included.
  page.on("console", (entry) => printed.push(entry.text()));
  await page.goto(`${address}pages/${script ? "other" : "teas"}.html${query}`);
  return { page, printed };
}

const expectText = (page: Page, text: RegExp) => expect.poll(() => page.innerText("body")).toMatch(text);

it("keeps the first page through the build, and shows it at the phone's width", async () => {
  const { page } = await open();
  await expectText(page, /Teas\s+Sencha\s+Assam/);
  // The page has this width and encoding only if the build has kept what its head says about them.
  expect(await page.evaluate(() => [innerWidth, document.characterSet])).toEqual([PHONE.viewport.width, "UTF-8"]);
});

it("prints nothing in debug mode while nothing is wrong, also where texts have one file for all languages", async () => {
  // The file name has no language suffix although the page asks for `en_US`. Looking for more
  // specific files must not print anything.
  writeAll(project, { "pages/texts.properties": "order = Order tea" });
  const { page, printed } = await open(TEXTS, "?qel-ui-debug=true&qel-ui-language=en_US");
  await expectText(page, /Order tea/);
  expect(printed).toEqual([]);
});

it("switches the typed lamp and the plain one", async () => {
  const { page, printed } = await open(LAMP_USE + PLAIN_LAMP);
  // The typed lamp comes first in the combined script and the plain one second.
  for (const lamp of [0, 1]) await page.getByRole("button").nth(lamp).tap();
  await expectText(page, /On\s*On/);
  expect(printed).toContain("Lit: true");
});

it(
  "checks the types of the lamp and of the scripts",
  async () => {
    // `[^]` also matches line breaks, which a dot would not.
    const scripts = [
      /<script>([^]*)<\/script>/.exec(FIRST_PAGE)![1],
      LAMP_USE,
      DIALOG,
      ROUTE,
      TEXTS,
      ODATA_LIST,
      `qel.ui.controller("my.Tea", { onInit() { this.getView()?.setBusy(true); } });`,
    ];
    // `lit` is a boolean, so the number has to be rejected. This shows that the check really
    // covers the scripts.
    const mistake = `qel.ui.require(["qel/m/Lamp"], (Lamp) => new Lamp({ lit: 1 }));`;
    writeAll(project, { "src/app/scripts.ts": scripts.join("\n"), "src/app/mistake.ts": mistake });
    // The check is expected to fail because of the mistake, so the error is turned into a result
    // that has the output.
    const { stdout } = await run("npm", ["run", "check"]).catch((failure: { stdout: string }) => failure);
    // Takes the path from lines such as `src/app/mistake.ts(1,60): error`. Just one match may
    // remain, so an error in the README's own scripts fails the test, and the full output is
    // shown.
    expect(stdout.match(/^\S+(?=\(\d+,\d+\): error)/gm), stdout).toEqual(["src/app/mistake.ts"]);
  },
  BUILD_TIMEOUT,
);

it("routes to the view", async () => {
  const { page } = await open(ROUTE);
  await expectText(page, /Oolong\s+Steep/);
  expect(page.url()).toContain("tea/Oolong");
});

it("types the price, and asks in a dialog", async () => {
  const { page } = await open(DIALOG);
  const field = page.getByRole("textbox");
  const enter = async (text: string) => {
    await field.fill(text);
    await field.press("Enter");
  };
  await expectText(page, /Order for 4.50 EUR/);
  await enter("dear");
  // A refused entry must leave the last valid price in place, while the field is marked as wrong.
  await expectText(page, /Order for 4.50 EUR/);
  await expect.poll(() => page.locator(".qelMInputBaseError").count()).toBe(1);
  await enter("5");
  await page.getByRole("button", { name: "Order for 5.00 EUR" }).tap();
  await expectText(page, /for yourself/);
});

it("prints a failure to route once", async () => {
  // The misspelt id names no control, so the router has no place to show the view.
  const { printed } = await open(ROUTE.replace('controlId: "shop"', 'controlId: "shpo"'));
  // Two matches are expected over the whole output, such as one of each phrase. A message printed
  // again would add to them.
  await expect.poll(() => printed.join().match(/Cannot display|no control with the id/g)).toHaveLength(2);
});

it("lists a service's entries", async () => {
  await expectText((await open(ODATA_LIST)).page, /Assam\s+Darjeeling/);
});

it("says in one line that a port is taken", async () => {
  const { port } = new URL(address);
  // The port is the one that the server of these tests holds. The pattern spans the whole error
  // output and its dot stops at a line break, so a stack trace would not match.
  await expect(run("npx", ["tsx", "tools/serve.ts"], { PORT: port })).rejects.toMatchObject({
    code: 1,
    stderr: expect.stringMatching(new RegExp(`^Port ${port} is taken.*\n$`)),
  });
});
