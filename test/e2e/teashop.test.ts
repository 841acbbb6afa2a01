/*
 * Plays through the example tea shop, mostly by tapping on a phone. `open` loads the application
 * at a hash and lets an uncaught error fail the test when it ends, while the small helpers find
 * what a user would see by its text or label. The button "Offline" switches the failing of the
 * service on and off, so tests that need the service again tap it a second time. Pages are opened
 * one by one, so edits and searches of one test do not show in the next one's fields.
 */
import type { BrowserContextOptions, Page } from "playwright";
import { afterAll, expect, it, onTestFinished } from "vitest";
import { DEVICES } from "../support/devices";
import { openSite, pauseBeforePresses, PHONE } from "../support/site";

const site = await openSite();
afterAll(() => site.close());

/** Opens the example application; an uncaught error fails the test. */
async function open(hash = "", options: BrowserContextOptions = PHONE): Promise<Page> {
  // A fixed language and time zone keep dates and prices the same on any machine. The options come
  // last and can override them.
  const page = await site.browser.newPage({ locale: "en-US", timezoneId: "America/Los_Angeles", ...options });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error.stack)));
  onTestFinished(async () => {
    // The page is closed first, so that errors up to then are counted.
    await page.close();
    expect(errors).toEqual([]);
  });
  await pauseBeforePresses(page);
  await page.goto(`${site.address}pages/teashop${hash}`);
  return page;
}

/**
 * The filter drops hidden matches, such as texts on a page that has been left but is still in the
 * document.
 */
const text = (page: Page, content: string) => page.getByText(content, { exact: true }).filter({ visible: true });
/**
 * Requires both an input and the label, since other elements may carry the same label.
 */
const field = (page: Page, label: string) => page.locator("input").and(page.getByLabel(label));
const tap = (page: Page, name: string) => page.getByRole("button", { name }).tap();
const back = (page: Page) => page.getByTitle("Back").filter({ visible: true }).tap();
const expectText = (page: Page, pattern: RegExp) => expect.poll(() => page.innerText("body")).toMatch(pattern);

async function type(page: Page, label: string, value: string): Promise<void> {
  await field(page, label).tap();
  await field(page, label).fill(value);
}

/** Opens a tea's form by its address, and waits for its values. */
async function openForm(): Promise<Page> {
  const page = await open("#/teas/2/edit");
  // The form is there before its data. Typing earlier could be undone by the values that arrive.
  await expect.poll(() => field(page, "Price").inputValue()).toBe("12.50");
  return page;
}

it("leads from a search to a tea and its form, and back with what was saved", async () => {
  const page = await open();
  // `[^]*` matches any text including line breaks, so such patterns check the order of what is
  // shown.
  await expectText(page, /Assam[^]*Silver Needle/);
  await page.getByPlaceholder("Search").fill("black");
  await page.keyboard.press("Enter");
  // Only once this green tea is gone has the search taken effect, and the list is steady enough to
  // tap.
  await text(page, "Sencha").waitFor({ state: "hidden" });
  await text(page, "Darjeeling").tap();
  await expectText(page, /Harvest:\s*Mar 24, 2025[^]*Harbour Inn\s+Nov 4, 2025\s+6/);
  await text(page, "Notes").tap();
  await expectText(page, /note of muscat/);

  await tap(page, "Edit");
  await page.locator(".qelMSlt").tap();
  await page.getByRole("option", { name: "Oolong" }).tap();
  await page.locator(".qelMDP .qelUiIcon").tap();
  // The calendar opens at the harvest date, March 24, so day 20 means March 20.
  await page.locator(".qelUiCal").getByText("20", { exact: true }).tap();
  // Typed with one decimal, the price has to appear as 13.40 after saving.
  await type(page, "Price", "13.4");
  await tap(page, "Save");
  await text(page, "Saved").waitFor();
  await expectText(page, /13\.40[^]*Oolong, India[^]*Harvest:\s*Mar 20, 2025/);

  await page.goBack();
  // Emptying the search brings back the teas that are not black, and the list must show the new
  // price without a reload.
  await page.getByPlaceholder("Search").fill("");
  await page.keyboard.press("Enter");
  await expectText(page, /Assam[^]*13\.40\s+EUR\s+Darjeeling[^]*Dragon Well/);
});

it("refuses wrong entries, lists them, and forgets them and all edits on Cancel", async () => {
  const page = await openForm();
  await type(page, "Name", "");
  await tap(page, "Save");
  await text(page, "Not saved: Enter a text").waitFor();
  // The name is valid again, so the next attempt to save should complain about the price first.
  await type(page, "Name", "Mistake");
  await type(page, "Price", "a lot");
  // Above the limit of 255, which the message in the dialog has to name.
  await type(page, "In stock", "300");
  await tap(page, "Save");
  await text(page, "Not saved: Enter a number").waitFor();
  // After the refusal, the first wrong field has to have the focus.
  await expect.poll(() => field(page, "Price").evaluate((input) => input.matches(":focus"))).toBe(true);
  await page.getByTitle("Messages").tap();
  await expect.poll(() => page.getByRole("dialog").innerText()).toMatch(/Price: Enter a number\s+In stock: .*255/);
  await page.getByRole("dialog").getByTitle("Close").tap();

  await tap(page, "Cancel");
  await expectText(page, /Darjeeling\s+12\.50/);
  await tap(page, "Edit");
  // Reads the three fields together, so one comparison shows that none of them kept an edit.
  const values = () => Promise.all(["Name", "Price", "In stock"].map((label) => field(page, label).inputValue()));
  await expect.poll(values).toEqual(["Darjeeling", "12.50", "8"]);
  // Neither a mark on a field nor the button for the messages may outlive Cancel.
  expect(await page.locator("[aria-invalid=true], [title=Messages]").count()).toBe(0);
});

it("tells of a failing service, keeps the edits, and saves them later", async () => {
  const page = await openForm();
  await type(page, "Price", "15");
  await tap(page, "Offline");
  await tap(page, "Save");
  await expectText(page, /could not carry out the request/);
  await tap(page, "OK");
  // The failure must leave the edit in the form: 15 was typed and is shown as 15.00.
  expect(await field(page, "Price").inputValue()).toBe("15.00");

  await tap(page, "Offline");
  await tap(page, "Save");
  await text(page, "Saved").waitFor();
  await expectText(page, /Darjeeling\s+15\.00/);
});

it("reads what it has missed once the service is back", async () => {
  const page = await open();
  await text(page, "Sencha").waitFor();
  await tap(page, "Offline");
  // This search is made while the service fails. Its result has to appear once the service is
  // back, without searching again.
  await page.getByPlaceholder("Search").fill("green");
  await page.keyboard.press("Enter");
  await tap(page, "OK");
  await text(page, "Loading failed").waitFor();
  await tap(page, "Offline");
  await expectText(page, /Dragon Well[^]*Sencha/);

  // Now the same with a tea's own page: it fails to load, and opening it later has to show its
  // orders.
  await tap(page, "Offline");
  await text(page, "Sencha").tap();
  await tap(page, "OK");
  await back(page);
  // Waits until the tea's page has gone, so that the next tap reaches the list.
  await text(page, "Orders").waitFor({ state: "hidden" });
  await tap(page, "Offline");
  await text(page, "Sencha").tap();
  await text(page, "Harbour Inn").waitFor();
});

it("leads back to the list from a page or a tea that does not exist", async () => {
  const page = await open("#/nowhere");
  await text(page, "There is no such page").waitFor();
  await back(page);
  await text(page, "There is no such page").waitFor({ state: "hidden" });
  await text(page, "Sencha").waitFor();

  await page.goto(`${site.address}pages/teashop/#/teas/99`);
  await text(page, "There is no such page").waitFor();
  // A tea that does not exist must not offer its page for editing.
  await text(page, "Edit").waitFor({ state: "hidden" });
  await back(page);
  // Two taps switch the failing on and off again. The form of another tea then has to fill, with
  // no message left over from the missing one.
  await tap(page, "Offline");
  await tap(page, "Offline");
  await text(page, "Sencha").tap();
  await tap(page, "Edit");
  await expect.poll(() => field(page, "Price").inputValue()).toBe("9.80");
  expect(await page.getByTitle("Messages").count()).toBe(0);
});

it("offers the list above each page of an upright tablet", async () => {
  // Keeps the phone's touch input but takes a tablet's user agent and an upright size, where the
  // list opens from the button "Teas".
  const page = await open("", {
    ...PHONE,
    userAgent: DEVICES.tablet.userAgent,
    viewport: { width: 768, height: 1024 },
  });
  await tap(page, "Teas");
  await text(page, "Sencha").tap();
  await text(page, "Harbour Inn").waitFor();
});

it("shows list and tea side by side on a desktop, where another tea ends the edits", async () => {
  // These options replace the phone's, so there is no touch input and the test clicks instead of
  // tapping.
  const page = await open("#/teas/2/edit", { viewport: { width: 1024, height: 768 } });
  await expect.poll(() => field(page, "Name").inputValue()).toBe("Darjeeling");
  // List and form are visible together here, yet the button must appear only once.
  expect(await page.getByRole("button", { name: "Offline" }).count()).toBe(1);
  await field(page, "Name").fill("Mistake");
  await text(page, "Sencha").click();
  // The list still says Darjeeling, so the unsaved name was dropped when the other tea opened.
  await expectText(page, /Darjeeling[^]*Harvest:\s*May 5, 2025/);
  await page.getByRole("option", { name: "Sencha", selected: true }).waitFor();
});

it("fills the form that is opened again while it still slides away", async () => {
  const page = await openForm();
  // The promise settles in the page once the form's view has been hidden, and the test waits for
  // that below.
  const hidden = field(page, "Price").evaluate(
    (input) =>
      new Promise((onAfterHide) => {
        const view = qel.ui.getCore().byId(input.closest(".qelUiView")!.id)!;
        // Setting the address back during `onBeforeHide` asks for the form again before it has
        // finished hiding. The 0 stands in for the event, since the result has to be serialised.
        view.addDelegate({ onBeforeHide: () => (location.hash = "#/teas/2/edit"), onAfterHide: () => onAfterHide(0) });
        location.hash = "#/teas/2";
      }),
  );
  await hidden;
  await field(page, "Price").waitFor();
  // The end of the first hiding comes after the form was asked for again, and must not leave it
  // empty.
  await expect.poll(() => field(page, "Price").inputValue()).toBe("12.50");
});
