/*
 * End-to-end tests that drive a to-do app in a real browser and check what it shows, asks and
 * stores. One site and one browser are opened at load and shared, while isolation comes from
 * browser contexts made per test, usually with a prepared localStorage. A page is then opened with
 * a watch on its console, buttons are pressed, prompts are answered by a dialog listener, and
 * results are mostly polled because the app updates after the press. Later suites replace the
 * page's phoneBridge.exec, so that the test decides when and in what order requests are answered,
 * or open two pages in one context to act as two tabs.
 */
import type { BrowserContext, BrowserContextOptions, Locator, Page } from "playwright";
import { afterAll, describe, expect, it, onTestFinished } from "vitest";
import { STORAGE_KEY, type TodoItem } from "../../src/phone/storageService";
import { openSite, pauseBeforePresses, PHONE } from "../support/site";

const site = await openSite();
afterAll(() => site.close());

/**
 * The content follows from the title, so item("Tea") has the content "About Tea". Tests rely on
 * this to find an expanded row by its text.
 */
const item = (title: string): TodoItem => ({ title, content: `About ${title}` });

/**
 * A string is stored as it stands, which lets a test plant unreadable text such as "{broken". A
 * list is stored as JSON, and without an argument the stored value is "[]".
 */
async function newContext(options: BrowserContextOptions = {}, stored?: TodoItem[] | string): Promise<BrowserContext> {
  const value = typeof stored === "string" ? stored : JSON.stringify(stored ?? []);
  // Playwright assigns stored values by origin, so any path in the site's address has to be cut
  // off.
  const origins = [{ origin: new URL(site.address).origin, localStorage: [{ name: STORAGE_KEY, value }] }];
  // The storage is filled once, when the context is made. A later reload therefore shows what the
  // app itself has kept, not this start value again.
  const context = await site.browser.newContext({ ...options, storageState: { cookies: [], origins } });
  onTestFinished(() => context.close());
  await pauseBeforePresses(context);
  return context;
}

/** Opens the app; any error in its console fails the test. */
async function open(context: BrowserContext, address = ""): Promise<Page> {
  const page = await context.newPage();
  const errors: string[] = [];
  // Both listeners are attached before the navigation, so errors during loading count as well.
  page.on("pageerror", (error) => errors.push(String(error.stack)));
  // The address is added because the browser's message for a failed request does not say which
  // resource it was.
  page.on("console", (entry) => entry.type() === "error" && errors.push(`${entry.text()} ${entry.location().url}`));
  onTestFinished(() => expect(errors).toEqual([]));
  await page.goto(site.address + address);
  // The button shows that the app has rendered, not that the items have arrived. Tests that need
  // the items wait for them with expectTitles.
  await button(page, "New Todo Item").waitFor();
  return page;
}

/**
 * hasText matches any part of the text and ignores case. Passing a row instead of the page limits
 * the search to that row.
 */
const button = (page: Page | Locator, text: string) => page.locator("button", { hasText: text });
const arrows = (page: Page) => page.locator(".qelMPanelExpandableIcon");
/** All that the storage service keeps, as text. */
const stored = (page: Page) =>
  page.evaluate(() => {
    // Other keys, such as the ballast that fills the storage in some tests, are left out. An entry
    // becomes two lines, its key and then its value.
    const entries = Object.entries(localStorage).filter(([key]) => key.startsWith("TOLVICStorage"));
    return entries.flat().join("\n");
  });
/**
 * Asks the service inside the page instead of reading localStorage, so the result does not depend
 * on how the items are laid out there. A refusal rejects the promise and fails the test.
 */
const storedItems = (page: Page) =>
  page.evaluate(() => new Promise<TodoItem[]>((resolve, reject) => todo.get(resolve, reject)));
const elementCount = (page: Page) =>
  page.evaluate(
    () =>
      new Promise((resolve) => {
        // A plugin is handed the core object itself, and through it the table of live elements
        // that elementCount needs to find leaks.
        qel.ui.getCore().registerPlugin({ startPlugin: (core) => resolve(Object.keys(core.mElements).length) });
      }),
  );
const titlesOf = (page: Page) => page.locator(".qelMPanel .qelMText").allTextContents();
/**
 * Compares the whole list, so order and duplicates matter. It passes at the first match, so it
 * cannot prove that nothing changes afterwards; tests that need this wait a while first.
 */
const expectTitles = (page: Page, titles: string[]) => expect.poll(() => titlesOf(page)).toEqual(titles);

/** Answers the coming prompts in turn (null cancels) and lists what each asked and offered. */
function answer(page: Page, ...answers: (string | null)[]): string[] {
  const asked: string[] = [];
  // The listener stays on the page, so call this once per page: two listeners would both try to
  // answer the same dialog. The returned array keeps growing as dialogs arrive.
  page.on("dialog", (dialog) => {
    asked.push(`${dialog.message()}: ${dialog.defaultValue()}`);
    // An empty string is an answer and is accepted, while null cancels. When the answers have run
    // out, shift gives undefined, which cancels too.
    const text = answers.shift();
    void (typeof text === "string" ? dialog.accept(text) : dialog.dismiss());
  });
  return asked;
}

// The same story runs with tap, click and Enter. The French and Swiss German locales are there
// with unchanged English labels, so a translated button would not be found.
describe.each([
  { device: "a phone", options: PHONE, press: (target: Locator) => target.tap() },
  { device: "a desktop with a mouse", options: { locale: "fr-FR" }, press: (target: Locator) => target.click() },
  { device: "a desktop with keys", options: { locale: "de-CH" }, press: (target: Locator) => target.press("Enter") },
])("on $device", ({ options, press }) => {
  it("adds, edits and removes items, and keeps them over a reload", async () => {
    const page = await open(await newContext(options));
    await page.getByText("Click 'New Todo Item' to start").waitFor();
    await press(button(page, "New Todo Item"));
    await press(button(page, "New Todo Item"));
    await expectTitles(page, ["NewTitle", "NewTitle"]);

    // The title is accepted and the content prompt cancelled. The new title must be kept all the
    // same, with the old "New Content", which is looked for at the end.
    const asked = answer(page, "Tea", null);
    await press(button(page, "Edit").nth(1));
    await expectTitles(page, ["NewTitle", "Tea"]);
    expect(asked).toEqual(["Enter title: NewTitle", "Enter content: New Content"]);

    await press(button(page, "Remove").first());
    await expectTitles(page, ["Tea"]);
    await page.reload();
    await expectTitles(page, ["Tea"]);
    await press(arrows(page));
    await page.getByText("New Content").waitFor();
  });
});

it("shows the focus ring for keys, and not for a finger", async () => {
  const page = await open(await newContext(PHONE, [item("Tea")]));
  const hasRing = () => arrows(page).evaluate((arrow) => getComputedStyle(arrow).outlineStyle !== "none");
  await arrows(page).tap();
  await page.getByText("About Tea").waitFor();
  expect(await hasRing()).toBe(false);

  // The tap has left the focus on the arrow, so Enter reaches the same element, and only the kind
  // of input differs.
  await page.keyboard.press("Enter");
  await expect.poll(hasRing).toBe(true);
});

it("restyles no row when a finger follows a key, the list gets the focus, or a class of the page changes", async () => {
  const page = await open(
    await newContext(
      PHONE,
      Array.from({ length: 200 }, () => item("Tea")),
    ),
  );
  await page.getByText("Tea").last().waitFor();
  await button(page, "New Todo Item").focus();
  // Shift makes the keyboard the last input used without triggering anything in the page, so the
  // tap that follows is the switch from key to finger.
  await page.keyboard.press("Shift");
  await site.browser.startTracing(page, { categories: ["devtools.timeline"] });
  await page.locator("header").tap();
  await page.evaluate(() => {
    document.querySelector<HTMLElement>(".qelMList")!.focus();
    document.documentElement.classList.toggle("anything");
    // Reading offsetHeight forces the pending style and layout work to happen now, while the trace
    // is still running.
    return document.body.offsetHeight;
  });
  const { traceEvents } = JSON.parse(String(await site.browser.stopTracing())) as {
    traceEvents: { name: string; args: { elementCount?: number } }[];
  };
  const restyled = traceEvents.flatMap(({ name, args }) =>
    name === "UpdateLayoutTree" ? (args.elementCount ?? 0) : [],
  );
  // Without this check, a trace that recorded no style updates would give the sum 0 and pass the
  // next line without proving anything.
  expect(restyled.length).toBeGreaterThan(0);
  // There are 200 rows, so restyling just one element in all of them would already reach the
  // limit.
  expect(restyled.reduce((sum, count) => sum + count, 0)).toBeLessThan(200);
});

it("removes one item when Enter is pressed twice, also if the next one has the same content", async () => {
  const items = ["Tea", "Milk", "Bread"].map((title) => ({ ...item(title), content: "New Content" }));
  const page = await open(await newContext({}, items));
  await button(page, "Remove").first().press("Enter");
  await expectTitles(page, ["Milk", "Bread"]);
  // This goes to whatever has the focus once the first row is gone. If that is the next row's
  // Remove button, Milk must still survive.
  await page.keyboard.press("Enter");
  // The list is already right at this point, so polling would succeed at once. The pause gives a
  // wrong second removal time to show.
  await page.waitForTimeout(300);
  await expectTitles(page, ["Milk", "Bread"]);
});

it.each([
  { titles: ["Tea", "Tea", "Tea", "Milk"], added: [], left: ["Tea", "Tea", "Milk"], keys: true },
  { titles: ["Tea", "Tea", "Tea", "Milk"], added: [], left: ["Tea", "Tea", "Milk"], keys: false },
  { titles: ["Tea"], added: ["Tea", "Tea"], left: ["Tea", "Tea"], keys: true },
])(
  "removes one item on a double tap, although the next one is the same: $titles, $added from another tab, keys: $keys",
  async ({ titles, added, left, keys }) => {
    const context = await site.browser.newContext(PHONE);
    onTestFinished(() => context.close());
    // The clock has to be installed before the page loads, so that the app's timers and dates
    // follow it.
    await context.clock.install();
    const page = await open(context);
    const store = (items: TodoItem[]) =>
      page.evaluate(([key, value]) => localStorage.setItem(key, value), [STORAGE_KEY, JSON.stringify(items)]);
    await store(titles.map(item));
    await page.reload();
    await expectTitles(page, titles);
    if (!keys) await page.evaluate(forgetKeys);
    // The expected lists count on this write adding to the items loaded before, not replacing
    // them: 4 + 0 - 1 leaves 3, and 1 + 2 - 1 leaves 2.
    await store(added.map((title, index) => ({ ...item(title), key: `other-${index}` })));
    const remove = button(page, "Remove").first();
    // A trial does the waiting and scrolling of a tap without tapping, so the position measured
    // next is the one that holds for the real taps.
    await remove.tap({ trial: true });
    // Both taps go to a fixed point instead of a locator, because the second has to hit whatever
    // has moved to that place, as a finger would.
    const { x, y } = (await remove.boundingBox())!;
    // However busy the machine is, the second tap comes soon by the page's clock.
    await page.clock.pauseAt(Date.now() + 60_000);
    await page.touchscreen.tap(x + 10, y + 10);
    // Lets 20 ms of page time pass per attempt, until the first removal is visible. With the 50 ms
    // below, the second tap follows shortly after the row has gone.
    await expect.poll(() => page.clock.runFor(20).then(() => titlesOf(page))).toEqual(left);
    await page.clock.runFor(50);
    await page.touchscreen.tap(x + 10, y + 10);
    await page.clock.resume();
    await page.waitForTimeout(300);
    await expectTitles(page, left);
  },
);

/** Shows the items as a phone's own service gives them, from now on. */
function forgetKeys(): Promise<void> {
  // This function is sent to the page as text, so it may use the page's globals but nothing from
  // this module.
  const { exec } = phoneBridge;
  // structuredClone copies plain named properties only. Whatever is attached through a symbol, or
  // through the identity of the object, does not reach the app.
  phoneBridge.exec = (onSuccess, ...request) => exec((items) => onSuccess(structuredClone(items) as never), ...request);
  return new Promise((resolve, reject) => {
    const show = Reflect.get(window, "reloadItems") as (items: TodoItem[]) => void;
    // The rows on screen still come from the earlier answer, so the items are fetched again and
    // shown in their bare form.
    todo.get((items) => resolve(show(items)), reject);
  });
}

it("is reached by Tab alone", async () => {
  const page = await open(await newContext({}, [item("Tea")]), "index.html");
  await expectTitles(page, ["Tea"]);
  const reached = [];
  for (let step = 0; step < 6; step++) {
    await page.keyboard.press("Tab");
    reached.push(await page.evaluate(() => document.activeElement?.textContent));
  }
  // Other elements may be reached on the way, and the order is left open. What counts is that six
  // steps of Tab meet all three buttons.
  expect(reached).toEqual(expect.arrayContaining(["Edit", "Remove", "New Todo Item"]));
});

it.each([
  { piece: "Donaudampfschifffahrt", textSize: 100 },
  { piece: "Call the plumber ", textSize: 100 },
  { piece: "Call the plumber ", textSize: 125 },
  { piece: "Call the plumber ", textSize: 150 },
  { piece: "Donaudampfschifffahrt", textSize: 200 },
])("shows all of a long title, and its buttons: $piece at $textSize%", async ({ piece, textSize }) => {
  // Eight times "Donaudampfschifffahrt" is one word of 168 letters with no space to break at. The
  // other title has spaces and tests ordinary wrapping.
  const title = piece.repeat(8);
  const viewport = { width: 360, height: 640 };
  const page = await open(await newContext({ ...PHONE, viewport }, [item(title), item("Tea")]));
  await expectTitles(page, [title, "Tea"]);
  const cut = await page.evaluate((size) => {
    document.documentElement.style.fontSize = `${size}%`;
    const parts = [...document.querySelectorAll(".qelMText, .qelMTB, .qelMBtnContent")];
    // A part is cut if its content is larger than its box, or if it reaches past the right edge.
    // The 360 has to match the viewport width above.
    const isCut = (node: Element) =>
      node.scrollWidth > node.clientWidth ||
      node.scrollHeight > node.clientHeight ||
      node.getBoundingClientRect().right > 360;
    // Returning the markup instead of a count makes a failure name the parts that do not fit.
    return parts.filter(isCut).map((part) => part.outerHTML);
  }, textSize);
  expect(cut).toEqual([]);
});

it("shows a new item behind a hundred others", async () => {
  const titles = Array.from({ length: 100 }, (_, index) => `Item ${index}`);
  // With the new one there are 101 entries, so a list that stops at a hundred would fail here.
  const page = await open(await newContext({}, titles.map(item)), "?text=Hello");
  await expectTitles(page, [...titles, "NewTitle"]);
});

it("shows a new item below the fold, and one's content line by line", async () => {
  const items = Array.from({ length: 40 }, (_, index) => item(`Item ${index}`));
  const page = await open(await newContext(PHONE, items));
  await button(page, "New Todo Item").tap();
  await page.getByText("NewTitle").waitFor();
  const [row, footer] = [page.getByRole("option", { name: "NewTitle", exact: true }), page.locator("footer")];
  // Being in the DOM is not enough: the row has to lie above the footer, which requires the list
  // to have scrolled to it.
  expect((await row.boundingBox())!.y).toBeLessThan((await footer.boundingBox())!.y);

  answer(page, "Numbers", "One\nTwo");
  await button(row, "Edit").tap();
  await page.getByRole("option", { name: "Numbers", exact: true }).locator(".qelMPanelExpandableIcon").tap();
  // innerText reflects the rendering, so the line break appears only if the page really shows two
  // lines. textContent would contain it either way.
  expect(await page.getByText("One").evaluate((content: HTMLElement) => content.innerText)).toBe("One\nTwo");
});

it("leaves what is being read where it is when an answer lacks an item above", async () => {
  const items = Array.from({ length: 40 }, (_, index) => item(`Item ${index}`));
  const page = await open(await newContext(PHONE, items));
  await page.getByText("Item 39").waitFor();
  const [before, after] = await page.locator(".qelMPage > section").evaluate(async (content, fresh) => {
    content.scrollTop = 1000;
    // Counting from the end finds the same item before and after: of 40 rows, the 20th from the
    // end is Item 20, and it still is when Item 0 is gone and 39 remain.
    const topOfItem20 = () => [...content.querySelectorAll(".qelMLIB")].at(-20)!.getBoundingClientRect().top;
    const top = topOfItem20();
    // The browser sends scroll events with the next frame, so this gives the app the chance to
    // notice the new position before the answer comes.
    await new Promise(requestAnimationFrame);
    (Reflect.get(window, "reloadItems") as (items: TodoItem[]) => void)(fresh);
    // Measured directly after the call, so the position has to be right at once and not after a
    // later correction.
    return [top, topOfItem20()];
  }, items.slice(1));
  expect(after).toBe(before);
});

it("keeps the rows of other items with each answer, but collapses them all", async () => {
  const page = await open(await newContext({}, ["a", "b", "c", "d"].map(item)));
  await expectTitles(page, ["a", "b", "c", "d"]);
  const rows = await page.locator(".qelMLIB").elementHandles();
  const isKept = () => Promise.all(rows.map((row) => row.evaluate((node) => node.isConnected)));
  await arrows(page).nth(2).click();
  await page.getByText("About c").waitFor();

  await button(page, "Remove").first().click();
  await expectTitles(page, ["b", "c", "d"]);
  // The row of a is gone with its item, and the expanded row of c has been replaced by a collapsed
  // one. The rows of b and d are still the same DOM nodes.
  expect(await isKept()).toEqual([false, true, false, true]);
  expect(await page.getByText("About").count()).toBe(0);
  expect(await page.locator("[aria-expanded=true]").count()).toBe(0);

  answer(page, "c!", null);
  await button(page, "Edit").nth(1).click();
  await expectTitles(page, ["b", "c!", "d"]);
  await button(page, "New Todo Item").click();
  await expectTitles(page, ["b", "c!", "d", "NewTitle"]);
  expect(await isKept()).toEqual([false, true, false, true]);
});

it("keeps the DOM of an expanded item through a rendering of the list", async () => {
  const page = await open(await newContext({}, [item("Tea")]));
  await arrows(page).click();
  const survives = await page.getByText("About Tea").evaluate((content) => {
    const list = content.closest(".qelMList")!;
    qel.ui.getCore().byId(list.id)!.rerender();
    // The old list node must have left the document, which proves that a rendering took place,
    // while the content node lives on in the new one.
    return !list.isConnected && content.checkVisibility();
  });
  expect(survives).toBe(true);
});

it("leaves no element behind from expansions and answers", async () => {
  const page = await open(await newContext({}, [item("Tea"), item("Jam")]));
  await expectTitles(page, ["Tea", "Jam"]);
  const before = await elementCount(page);
  // Opens, closes and opens again, so the edit below meets an expanded row that has already been
  // through a full cycle.
  for (const state of ["visible", "detached", "visible"] as const) {
    await arrows(page).first().click();
    await page.getByText("About Tea").waitFor({ state });
  }
  answer(page, "Milk", "");
  await button(page, "Edit").first().click();
  await expectTitles(page, ["Milk", "Jam"]);
  // The row in which the user has just been stays as it is until the next answer.
  await button(page, "New Todo Item").click();
  await expectTitles(page, ["Milk", "Jam", "NewTitle"]);
  await button(page, "Remove").last().click();
  await expectTitles(page, ["Milk", "Jam"]);
  // The list again has two items, as at the start, so any surplus is an element that was created
  // and not destroyed.
  expect(await elementCount(page)).toBe(before);
});

it("shows an item's content although the server has gone", async () => {
  const context = await newContext(PHONE, [item("Tea")]);
  const page = await open(context);
  await expectTitles(page, ["Tea"]);
  // Content that needed anything from the server would now fail to load, and the console error
  // would fail the test through open.
  await context.setOffline(true);
  await arrows(page).tap();
  await page.getByText("About Tea").waitFor();
});

it("tells that the stored items cannot be read, instead of merely showing none", async () => {
  const page = await open(await newContext({}, "{broken"));
  const told = answer(page);
  await page.reload();
  await button(page, "New Todo Item").click();
  // Loading the list again reports the failed get, and pressing the button reports the failed
  // create. Both have to be told, in this order.
  const reports = ["get", "create"].map((action) => expect.stringContaining(`TOLVICStorage.${action}: `));
  await expect.poll(() => told).toEqual(reports);
});

describe("an edit", () => {
  // Browsers offer only the beginning of a long text, and some of them in one line.
  it.each([
    { typed: "", title: "Tea", lineBreak: " " },
    { typed: "More ", title: "More Tea", lineBreak: "\n" },
    { typed: "More ", title: "More Tea", lineBreak: "" },
  ])("that types '$typed' keeps what the prompt cannot show: $lineBreak", async ({ typed, title, lineBreak }) => {
    // The emoji takes two code units, so 4 + 1994 + 2 makes exactly 2000. The prompt replaced
    // below thus shows the text up to the emoji and hides the 1000 letters behind it.
    const content = `One\n${"x".repeat(1994)}😀${"y".repeat(1000)}`;
    const page = await open(await newContext({}, [{ title: "Tea", content }]));
    await page.evaluate(
      ([start, shown]) => {
        // Plays a browser that shortens the offer and changes its line break, with a user who
        // types at the front. The app has to recognise the shown part and put the original text
        // back behind what was typed.
        window.prompt = (_question, offer) => start + offer!.slice(0, 2000).replace("\n", shown);
      },
      [typed, lineBreak],
    );
    await button(page, "Edit").click();
    await expect.poll(() => storedItems(page)).toEqual([{ title, content: typed + content }]);
  });

  it("of a long text may go on behind what the prompt shows", async () => {
    const content = "x".repeat(3000);
    const page = await open(await newContext({}, [{ title: "Tea", content }]));
    await page.evaluate(() => {
      window.prompt = (_question, offer) => `${offer} and more`;
    });
    await button(page, "Edit").click();
    await expect.poll(async () => (await storedItems(page))[0].content).toBe(`${content} and more`);
  });

  it("that cannot be stored is reported", async () => {
    const page = await open(await newContext({}, [item("Tea")]));
    // Chromium's localStorage holds about 5.24 million characters, so some 43,000 remain, too few
    // for the title of 50,000 below.
    await page.evaluate(() => localStorage.setItem("ballast", "x".repeat(5_200_000)));
    // The first answer is the title, the second cancels the content, and the third closes the
    // message about the failure, which is why asked[2] is checked.
    const asked = answer(page, "x".repeat(50_000), null, null);
    await button(page, "Edit").click();
    await expect.poll(() => asked[2]).toContain("TOLVICStorage.edit: ");
    await expectTitles(page, ["Tea"]);
  });
});

describe("a shared text", () => {
  it("becomes one item, shown literally, also after a reload", async () => {
    // Tags and braces would disappear or change if the app treated the text as markup or as a
    // template.
    const [subject, text] = ["<b>{title}</b>", '<img src=x onerror="alert(1)"> a {b'];
    const page = await open(await newContext(PHONE), `?${new URLSearchParams({ subject, text })}`);
    await expectTitles(page, [subject]);
    await page.reload();
    // An app that left the query in the address and took it up at each load would show the item
    // twice here.
    await expectTitles(page, [subject]);
    await arrows(page).tap();
    await page.getByText(text, { exact: true }).waitFor();
  });

  it("that cannot be stored is reported, and the list is shown", async () => {
    const context = await newContext({}, [item("Tea")]);
    const page = await open(context);
    // Fewer than 900 characters remain, so the shared text of 5000 does not fit.
    await page.evaluate(() => localStorage.setItem("ballast", "x".repeat(5_242_000)));
    const told = answer(page);
    await page.goto(`${site.address}?text=${"x".repeat(5000)}`);
    await expectTitles(page, ["Tea"]);
    expect(told).toEqual([expect.stringContaining("TOLVICStorage.create: ")]);
  });

  it.each([
    ["?text=Hello", ["Tea", "NewTitle"]],
    ["?subject=Hello", ["Tea"]],
  ])("with %s gives %j", async (query, titles) => {
    await expectTitles(await open(await newContext({}, [item("Tea")]), query), titles);
  });
});

/** A request that has reached a phone's own service, which has no keys. It is answered when the test says so. */
interface HeldRequest {
  /** Such as "delete Tea", by what the service has at that position. */
  name: string;
  answer(): void;
}

/**
 * These variables live in the window of the page, not in the test process. The declaration lets
 * functions passed to evaluate use them with types.
 */
declare global {
  var requests: HeldRequest[];
  var isFull: boolean;
  var serviceTitles: () => string[];
}

/** Puts a service behind the app that has the items a, b, c and d, numbers new ones, and answers on demand. */
async function onSlowPhone(): Promise<Page> {
  const page = await open(await newContext(PHONE));
  // An answer of the browser's own service would replace these items.
  await page.waitForFunction(() => app?.getModel());
  await page.evaluate(() => {
    let items = ["a", "b", "c", "d"].map((title) => ({ title, content: "" }));
    let created = 0;
    type Items = typeof items;
    const actions: Record<string, (args: unknown[]) => string> = {
      // Has no item to name, so the request's name is trimmed to "get".
      get: () => "",
      create(args) {
        items = [...items, { ...(args[0] as Items[0]), title: `new ${++created}` }];
        return items.at(-1)!.title;
      },
      delete([position]) {
        const { title } = items[position as number];
        items = items.toSpliced(position as number, 1);
        return title;
      },
      edit([position, item]) {
        const { title } = items[position as number];
        items = items.with(position as number, item as Items[0]);
        return title;
      },
    };
    window.requests = [];
    window.isFull = false;
    window.serviceTitles = () => items.map(({ title }) => title);
    phoneBridge.exec = (onSuccess, onError, _service, action, args) => {
      // A refused request leaves the items alone, and its answer is the error callback.
      if (isFull) return void requests.push({ name: `refuse to ${action}`, answer: () => onError("Full") });
      // Building the name carries out the action, so the service changes when the request arrives.
      // Only the answer is held back.
      const name = `${action} ${actions[action](args)}`.trim();
      // Actions replace the array instead of changing it, so this keeps the state right after this
      // request. An answer given late, or given twice, still shows that old state.
      const list = items;
      requests.push({ name, answer: () => onSuccess(structuredClone(list) as never) });
    };
    (Reflect.get(window, "reloadItems") as (items: Items) => void)(structuredClone(items));
  });
  return page;
}

it.each([
  { pressed: 0, asked: ["Enter title: a", "Enter content: About a"] },
  { pressed: 2, asked: ["Enter title: c", "Enter content: About c"] },
])("takes a tap on item $pressed for that item if the page was busy removing b", async ({ pressed, asked }) => {
  const page = await open(await newContext(PHONE, ["a", "b", "c", "d"].map(item)));
  await expectTitles(page, ["a", "b", "c", "d"]);
  const dialogs = answer(page);
  const { x, y, width, height } = (await button(page, "Edit").nth(pressed).boundingBox())!;
  // The wait begins before the page is made busy, as the message could otherwise pass unnoticed.
  const busy = page.waitForEvent("console", (entry) => entry.text() === "busy");
  await page.evaluate(() => {
    const showLater = (items: TodoItem[]) => {
      console.log("busy");
      const start = performance.now();
      // Blocks the page for half a second, so the tap waits in the queue and is handled after the
      // rows have moved. A tap aimed at c, third in the list, then finds d third and must still
      // ask about c.
      while (performance.now() - start < 500);
      (Reflect.get(window, "reloadItems") as (items: TodoItem[]) => void)(items);
    };
    // If the removal fails, console.error makes the test fail through the listener in open.
    todo.delete([1], showLater, console.error);
  });
  await busy;
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  await expectTitles(page, ["a", "c", "d"]);
  await page.waitForTimeout(100);
  expect(dialogs).toEqual(asked);

  await button(page, "Edit").nth(1).tap();
  await expect.poll(() => dialogs.slice(asked.length)).toEqual(["Enter title: c", "Enter content: About c"]);
});

describe("on a phone that takes its time", () => {
  const names = (page: Page) => page.evaluate(() => requests.map(({ name }) => name));

  it.each(["Remove", "Edit"])(
    "%s does nothing while a change is under way, and then acts on its own row",
    async (text) => {
      const page = await onSlowPhone();
      const asked = answer(page, "c!", null);
      await button(page, "Remove").first().tap();
      await button(page, text).nth(2).tap();
      // The second tap has sent nothing, because the removal of a is still unanswered.
      expect(await names(page)).toEqual(["delete a"]);

      await page.evaluate(() => requests[0].answer());
      // With a gone, c has moved from position 2 to 1, so this is the same row that was tapped in
      // vain before.
      await button(page, text).nth(1).tap();
      await page.evaluate(() => requests[1].answer());
      if (text === "Edit") await page.evaluate(() => requests[2].answer());
      expect(asked[0]).toBe(text === "Edit" ? "Enter title: c" : undefined);
      expect(await titlesOf(page)).toEqual(text === "Edit" ? ["b", "c!", "d"] : ["b", "d"]);
    },
  );

  it.each(["Remove", "Edit"])("%s tells why it does nothing when a change has long been under way", async (text) => {
    const page = await onSlowPhone();
    const told = answer(page);
    await button(page, "Remove").first().tap();
    await button(page, text).nth(2).tap();
    expect(told).toEqual([]);

    await page.evaluate(() => {
      // Moves the page's date five seconds ahead, so the open change looks old without a real
      // wait.
      const now = Date.now;
      Date.now = () => now() + 5000;
    });
    await button(page, text).nth(2).tap();
    expect(told).toEqual([expect.stringContaining("has not been saved")]);
    expect(await names(page)).toEqual(["delete a"]);
  });

  it("adds items although a change is never answered, and shows them all whatever the order of the answers", async () => {
    const page = await onSlowPhone();
    await button(page, "Remove").first().tap();
    await button(page, "New Todo Item").tap();
    await button(page, "New Todo Item").tap();
    // The last request is answered first, and its list already has both new items.
    await page.evaluate(() => requests[2].answer());
    expect(await titlesOf(page)).toEqual(["b", "c", "d", "new 1", "new 2"]);
    // This answer dates from before "new 2" existed. Showing it would lose that item, so the app
    // asks for the current list instead.
    await page.evaluate(() => requests[1].answer());
    expect(await names(page)).toEqual(["delete a", "create new 1", "create new 2", "get"]);
    expect(await titlesOf(page)).toEqual(["b", "c", "d", "new 1", "new 2"]);
  });

  it("changes only what was pressed, whenever, however often and with whatever the service answers", async () => {
    const page = await onSlowPhone();
    const mistakes = await page.evaluate(() => {
      const found: string[] = [];
      let seed = 1;
      // A generator with a fixed seed, so a failure comes back with the same steps. The first
      // value is 48271, and with four rows 48271 % 4 picks row 3. Adding or moving a call changes
      // the rest of the sequence.
      const below = (limit: number) => (seed = (seed * 48271) % 2147483647) % limit;
      const shown = () => [...document.querySelectorAll(".qelMPanel .qelMText")].map((node) => node.textContent);
      const press = (text: string, index = 0) => {
        const node = [...document.querySelectorAll(".qelMBtn")].filter((each) => each.textContent === text)[index];
        (qel.ui.getCore().byId(node.id) as InstanceType<typeof qel.m.Button>).firePress();
      };
      const edited = new Map<HeldRequest, string>();
      let current: HeldRequest;
      window.prompt = (question, offer) => {
        // Compares the offered title with that of the row whose Edit button led to the request now
        // being answered.
        const title = edited.get(current);
        if (question === "Enter title" && offer !== title) found.push(`${title} was pressed, and ${offer} asked for`);
        return null;
      };
      window.alert = () => {};

      const answer = (request: HeldRequest) => {
        // Has to be set first, because a prompt opened during the answer looks up this request.
        current = request;
        request.answer();
      };

      const answered: HeldRequest[] = [];
      for (let step = 0; step < 200; step++) {
        const titles = shown();
        // An empty list would give % 0 and so NaN, hence the 1.
        const index = below(titles.length || 1);
        const choice = below(10);
        window.isFull = below(8) === 0;
        // Of ten choices, 0 and 1 add, 2 and 3 remove, 4 edits, 5 repeats an earlier answer, and
        // the others answer an open request. With four requests open, 0 and 1 fall through to a
        // removal if there are rows.
        if (choice < 2 && requests.length < 4) {
          press("New Todo Item");
        } else if (choice < 5 && titles.length > 0) {
          const before = requests.length;
          press(choice < 4 ? "Remove" : "Edit", index);
          // The press appends its request at this index. It is undefined when the app has ignored
          // the press.
          const request = requests.at(before);
          if (request) edited.set(request, titles[index]);
          // The service names the item it actually removed, so a difference means that the wrong
          // item was hit.
          if (request?.name.startsWith("delete") && request.name !== `delete ${titles[index]}`)
            found.push(request.name);
        } else if (choice === 5 && answered.length > 0) {
          answer(answered[below(answered.length)]);
        } else if (requests.length > 0) {
          const [request] = requests.splice(below(requests.length), 1);
          answer(request);
          answered.push(request);
        }
      }
      window.isFull = false;
      // Answers can cause new requests, so this runs until none is left. After that, the screen
      // and the service have to agree.
      while (requests.length > 0) answer(requests.shift()!);
      if (shown().join() !== serviceTitles().join()) found.push(`${shown()} is shown, ${serviceTitles()} stored`);
      return found;
    });
    expect(mistakes).toEqual([]);
  });
});

describe("two tabs", () => {
  it("keep all items that they add at the same moment, and those of an earlier version's list", async () => {
    const old = Array.from({ length: 50 }, (_, index) => item(`Old ${index}`));
    const context = await newContext({}, old);
    const tabs = await Promise.all([open(context), open(context)]);
    const add = (page: Page) =>
      page.evaluate(() =>
        Promise.all(
          Array.from({ length: 50 }, (_, index) => {
            const item = { title: `New ${index}`, content: "" };
            return new Promise((resolve, reject) => todo.create([item], resolve, reject));
          }),
        ),
      );
    await Promise.all(tabs.map(add));
    // 50 old items and 50 from either tab. A lost write, or an old list taken over twice, would
    // change the sum.
    await expect.poll(() => storedItems(tabs[0])).toHaveLength(150);
    const items = await storedItems(tabs[0]);
    expect(items.slice(0, 50)).toEqual(old);
    await expect.poll(() => storedItems(tabs[1])).toEqual(items);
  });

  it("keep each other's new items", async () => {
    const context = await newContext({}, [item("Tea")]);
    const [one, other] = [await open(context), await open(context)];
    await button(one, "New Todo Item").click();
    // Waits until the second tab sees the write, as changes to localStorage may reach another page
    // with a delay.
    await expect.poll(() => stored(other)).toContain("NewTitle");
    await button(other, "New Todo Item").click();
    await expectTitles(other, ["Tea", "NewTitle", "NewTitle"]);
  });

  // Both tabs show a, b, c. The first acts on one row, and then the other, which has not heard of it.
  it.each([
    ["Remove a", "Remove b", "c"],
    ["Remove b", "Remove b", "a c"],
    ["Edit b", "Remove b", "a c"],
    ["Remove a", "Edit b", "b! c"],
    ["Remove a", "Edit c", "b c!"],
    ["Remove b", "Edit b", "a c"],
    ["Edit b", "Edit b", "a b!! c"],
  ])("%s, then %s, leaves %s", async (first, second, left) => {
    const context = await newContext({}, ["a", "b", "c"].map(item));
    const [one, other] = [await open(context), await open(context)];
    const act = (page: Page, action: string) => {
      // Title, content and messages are all accepted with a "!" added. Two edits of b thus give
      // "b!!", which shows that the second prompt offered the first tab's result.
      page.on("dialog", (dialog) => void dialog.accept(`${dialog.defaultValue()}!`));
      const [text, title] = action.split(" ");
      return button(page, text).nth("abc".indexOf(title)).click();
    };
    await expectTitles(other, ["a", "b", "c"]);
    const before = await stored(other);
    await act(one, first);
    await expect.poll(() => stored(other)).not.toBe(before);
    await act(other, second);
    await expectTitles(other, left.split(" "));
  });

  it.each([
    { meanwhile: "Edit b", answers: ["c!", null], left: "a b! c!", told: 0 },
    { meanwhile: "Edit c", answers: [null, null], left: "a b c!", told: 0 },
    { meanwhile: "New Todo Item", answers: ["c!", null], left: "a b c! NewTitle", told: 0 },
    { meanwhile: "Remove c", answers: [null, null], left: "a b", told: 0 },
    { meanwhile: "Remove c", answers: ["c!", null], left: "a b", told: 1 },
  ])(
    "keep $meanwhile in one while the other asks for c, answered $answers",
    async ({ meanwhile, answers, left, told }) => {
      const context = await newContext({}, ["a", "b", "c"].map(item));
      const [one, other] = [await open(context), await open(context)];
      await expectTitles(other, ["a", "b", "c"]);
      const asked: string[] = [];
      other.on("dialog", async (dialog) => {
        asked.push(dialog.message());
        // The change in the first tab is completed while the prompt of the other is still open, so
        // what that prompt offers is out of date when it is answered.
        if (asked.length === 1) await changeInOne();
        const text = answers.shift();
        await (typeof text === "string" ? dialog.accept(text) : dialog.dismiss());
      });
      async function changeInOne() {
        const [text, title] = meanwhile.split(" ");
        const before = await stored(one);
        answer(one, `${title}!`, null);
        await button(one, text)
          .nth(Math.max(0, "abc".indexOf(title)))
          .click();
        await expect.poll(() => stored(one)).not.toBe(before);
      }
      await button(other, "Edit").nth(2).click();
      // There are two prompts in any case, and a third dialog when a new title was given for an
      // item that is gone.
      await expect.poll(() => asked.length).toBe(2 + told);
      await expectTitles(other, left.split(" "));
      await other.reload();
      await expectTitles(other, left.split(" "));
    },
  );

  it("do not take a new item for the removed one in whose place it stands", async () => {
    const context = await newContext({}, [item("Tea")]);
    const [one, other] = [await open(context), await open(context)];
    await expectTitles(other, ["Tea"]);
    await button(one, "Remove").click();
    await button(one, "New Todo Item").click();
    await expect.poll(() => stored(other)).toContain("NewTitle");
    const asked = answer(other);
    await button(other, "Edit").click();
    await expectTitles(other, ["NewTitle"]);
    // The new item stands at the position of the removed one, so going by position alone would
    // have asked for its title.
    expect(asked).toEqual([]);
  });
});

describe("the storage service", () => {
  /** Which callback ran, and "early" if it did so inside the call. */
  const outcome = (page: Page, action: string, args: unknown) =>
    page.evaluate(
      (call) =>
        new Promise((resolve) => {
          let timing = "early ";
          const report = (result: string) => () => resolve(timing + result);
          phoneBridge.exec(report("success"), report("error"), "TOLVICStorage", call.action, call.args as unknown[]);
          // Runs as soon as exec returns. A callback within the call still finds "early ", a later
          // one finds nothing to add.
          timing = "";
        }),
      { action, args },
    );

  it("refuses malformed calls later, and changes nothing", async () => {
    const page = await open(await newContext({}, [item("Tea")]));
    // Position 1 is just past the single item. toString is a name that plain objects inherit, so a
    // careless lookup of the action by name would find a function.
    const calls = {
      create: [[], [{ title: 1 }], null],
      delete: [[1], [-1], ["0"], [0.5]],
      edit: [[0]],
      toString: [[]],
    };
    for (const [action, cases] of Object.entries(calls)) {
      for (const args of cases) expect(await outcome(page, action, args), `${action} ${args}`).toBe("error");
    }
    expect(await outcome(page, "get", [])).toBe("success");
    expect(await storedItems(page)).toEqual([item("Tea")]);
  });

  it("removes one item when the same position is sent twice before the answer", async () => {
    const page = await open(await newContext({}, [item("Tea"), item("Tea")]));
    await expectTitles(page, ["Tea", "Tea"]);
    // Both calls name position 0 of two equal items. Carrying out both would empty the list, so
    // both answers have to show one item left.
    const answers = await page.evaluate(() =>
      Promise.all([0, 0].map((position) => new Promise((resolve, reject) => todo.delete([position], resolve, reject)))),
    );
    expect(answers).toEqual([[item("Tea")], [item("Tea")]]);
  });

  it("reports a full store", async () => {
    const page = await open(await newContext());
    await page.evaluate(() => localStorage.setItem("ballast", "x".repeat(5_200_000)));
    expect(await outcome(page, "create", [item("x".repeat(50_000))])).toBe("error");
    expect(await storedItems(page)).toEqual([]);
  });

  // The three texts fail in different ways: one is not JSON, one is not a list, and one is a list
  // whose item has a number as its title.
  it.each(["{broken", '{"a":1}', '[{"title":1}]'])("never overwrites the unreadable %s", async (text) => {
    const page = await open(await newContext({}, text));
    expect(await outcome(page, "create", [item("Tea")])).toBe("error");
    // Compares all entries of the service, so the text must be untouched and nothing may have been
    // stored beside it.
    expect(await stored(page)).toBe(`${STORAGE_KEY}\n${text}`);
  });
});
