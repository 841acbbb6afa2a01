/*
 * Drives the diagnostics window together with the app that it inspects. `visit` opens the app in a
 * browser context of its own and collects problems from its windows, which fail the test at the
 * end. `openDiagnostics` waits for the app, presses the key combination and returns the second
 * window. The tests then act in one window and look for the effect in the other.
 */
import type { BrowserContextOptions, Locator, Page } from "playwright";
import { afterAll, expect, it, onTestFinished } from "vitest";
import { STORAGE_KEY } from "../../src/phone/storageService";
import { openSite } from "../support/site";

/**
 * Were a window to insert this as HTML, the image would fail to load and open a prompt, which
 * `visit` records as a problem. The tests expect to read it as plain text.
 */
const HOSTILE = "<img src=x onerror=alert(1)>";

const site = await openSite();
afterAll(() => site.close());

/** An uncaught error, a missing file or a prompt, in any window, fails the test. */
async function visit(address: string, options?: BrowserContextOptions): Promise<Page> {
  // Fills the storage before the app starts, so its list begins with one entry that has the markup
  // as its title.
  const localStorage = [{ name: STORAGE_KEY, value: JSON.stringify([{ title: HOSTILE, content: "" }]) }];
  const origins = [{ origin: new URL(site.address).origin, localStorage }];
  const context = await site.browser.newContext({ ...options, storageState: { cookies: [], origins } });
  const problems: string[] = [];
  // The listeners sit on the context rather than on a page, so they also hear the diagnostics
  // window.
  context.on("weberror", (error) => problems.push(String(error.error().stack)));
  context.on("response", (response) => response.status() >= 400 && problems.push(response.url()));
  context.on("dialog", (dialog) => {
    problems.push(dialog.message());
    // With a listener in place, an open dialog blocks its page until it is answered.
    void dialog.dismiss();
  });
  onTestFinished(async () => {
    // Closing comes first, so that problems reported up to then are still counted.
    await context.close();
    expect(problems).toEqual([]);
  });

  const page = await context.newPage();
  await page.goto(site.address + address);
  return page;
}

const shows = (locator: Locator, text: string) => expect.poll(() => locator.innerText()).toContain(text);
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
/**
 * The trace is read as the value of a field, which `innerText` would not return.
 */
const output = (tool: Page) => tool.locator("#qelUiSupportTechInfo-outputE2ETrace").inputValue();

async function openDiagnostics(app: Page): Promise<Page> {
  await app.locator(".qelMPanel").waitFor();
  // Waiting starts before the keys are pressed, or the event of the new window could be missed.
  const [tool] = await Promise.all([app.context().waitForEvent("page"), app.keyboard.press("Shift+Alt+Control+S")]);
  await shows(tool.locator("#qelUiSupportTechInfo"), "Loaded Modules");
  return tool;
}

async function pick(app: Page, target: Locator): Promise<void> {
  await target.click({ modifiers: ["Shift", "Alt", "Control"] });
  // The state `hidden` is also met when the element has been removed.
  await app.locator("[id^=qelUiSupportSelector-]").waitFor({ state: "hidden" });
}

it("shows the running app: its setting, a picked control, measurements, and breakpoints", async () => {
  // The markup is encoded to arrive as one parameter, and the tool has to show it as text.
  const app = await visit(`?note=${encodeURIComponent(HOSTILE)}`);
  const tool = await openDiagnostics(app);
  const details = tool.locator("#qelUiSupportControlPropertiesArea");
  expect(await tool.title()).toBe("QELVantel Diagnostics - Mobile App with data-bound List");
  await shows(tool.locator("#qelUiSupportTechInfo"), HOSTILE);
  await tool.click("#qelUiSupportTechInfo-tggleStatistics");
  await shows(tool.locator("tr", { hasText: "QEL-statistics" }), "ON");

  await pick(app, app.locator("button", { hasText: "New Todo Item" }));
  await shows(tool.locator(".qelUiSupportControlTreeSelected"), "Button");
  // Still the one stored entry: the click that picked the button did not also press it.
  expect(await app.locator(".qelMPanel").count()).toBe(1);
  await press(tool, "Performance");
  await tool.check("#qelUiSupportPerf-active");
  await details.locator("[data-name=type]").selectOption("Reject");
  // The type chosen in the tool has to reach the app, where the button takes on a matching class.
  await app.locator("[class*=Reject]", { hasText: "New Todo Item" }).first().waitFor();
  await tool.click("#qelUiSupportPerf-refresh");
  await shows(tool.locator("#qelUiSupportPerf-tabBody"), "renderPendingUIUpdates");
  // This is no CSS size, so the tool has to refuse it and name the value in an alert.
  await details.locator("[data-name=width]").fill("wide");
  await tool.keyboard.press("Enter");
  await shows(details.getByRole("alert"), "wide");

  await pick(app, app.locator(".qelMPanel .qelMText"));
  await expect.poll(() => details.locator("[data-name=text]").inputValue()).toBe(HOSTILE);
  await details.getByLabel("Break on setText", { exact: true }).check();
  await shows(tool.locator(".qelUiSupportControlTreeSelected .qelUiSupportControlTreeBreakpointCount"), "1");
  await press(tool, "Debugging");
  // The line break acts as the Enter key. The unfinished name is enough to select `qel.m.Button`,
  // as the class list shows below.
  await tool.locator("#qelUiSupportDebuggingClassInput").pressSequentially("qel.m.Butt\n");
  await tool.selectOption("#qelUiSupportDebuggingMethodSelect", "firePress");
  await press(tool, "Add breakpoint");
  await shows(tool.locator("#qelUiSupportDebuggingBreakpointList"), "firePress");
  // The text of an entry runs the class name and its count together, as in `qel.m.Button1 / 20`.
  // The last number may be anything.
  expect(await tool.locator("#qelUiSupportDebuggingClassList li").allTextContents()).toEqual([
    expect.stringMatching(/^qel.m.Button1 \/ \d+$/),
    expect.stringMatching(/^qel.m.Text1 \/ \d+$/),
  ]);
  await press(tool, "Binding Infos");
  await shows(details, "/0/title");

  await tool.close();
  // After the tool has closed, the prototype must be left without a `firePress` of its own. The
  // tool then has to open a second time.
  await app.waitForFunction("!Object.hasOwn(qel.m.Button.prototype, 'firePress')");
  await openDiagnostics(app);
});

it("traces the app's requests, and follows its log", async () => {
  const app = await visit("");
  const tool = await openDiagnostics(app);
  await press(tool, "Start");
  // The trace module may not be loaded yet, hence the optional access while polling.
  await app.waitForFunction("qel.ui.core.support.trace?.E2eTraceLib.isStarted()");
  // The wait is set up before the call that sends the request. Playwright gives header names in
  // lower case.
  const [request] = await Promise.all([app.waitForRequest(/version/), app.evaluate("qel.ui.getVersionInfo()")]);
  expect(Object.keys(request.headers())).toEqual(expect.arrayContaining(["qel-trellis", "x-correlationid"]));
  await expect.poll(() => output(tool)).toContain("qel-ui-version.json");

  await press(tool, "Trace");
  await app.evaluate(`qel.kit.log.error("${HOSTILE}")`);
  await shows(tool.locator("#qelUiSupportTrace"), HOSTILE);
});

it("finishes a trace that the address has started, also through the frame bridge", async () => {
  // With this user agent the windows talk through a frame, which the test expects exactly once.
  const userAgent = "Mozilla/5.0 (compatible; MSIE 10.0; Windows NT 6.1; Trident/6.0)";
  const app = await visit("?qel-ui-xx-e2e-trace=true", { userAgent });
  // Sends a request before the tool is open, which the finished trace must contain. `void` keeps
  // the bundle from being returned, as the result of `evaluate` has to be serialised.
  await app.evaluate(() => void qel.ui.getCore().getLibraryResourceBundle("qel.m", "de"));
  const tool = await openDiagnostics(app);
  expect(await app.locator("iframe[src*=msiebridge]").count()).toBe(1);
  await shows(tool.locator("#qelUiSupportTechInfo-startE2ETrace"), "Running...");
  await press(tool, "Trace");
  await press(tool, "Finish E2E Trace");
  await expect.poll(() => output(tool)).toContain("messagebundle_de.properties");

  await press(tool, "Message Test");
  await tool.getByLabel("Message:").pressSequentially("hello\n");
  await shows(tool.locator("#qelUiSupportMessageTest"), '"hello" came back');
  await tool.close();
  // Closing the tool has to remove the frame from the app as well.
  await app.locator("iframe[src*=msiebridge]").waitFor({ state: "detached" });
});

it("lists the open-source software with its licences", async () => {
  const page = await visit("resources/qel/ui/thirdparty/readme.html");
  await shows(page.locator("#thirdparty"), "'jQuery' has been licensed by QEL under MIT:");
  // The licence text is in a frame of its own, which locators of the outer page do not search.
  await shows(page.frameLocator("iframe[title*=CLDR]").locator("body"), "UNICODE LICENSE");
});
