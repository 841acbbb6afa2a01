/*
 * Checks page navigation against real DOM: which page is visible, what the page stack holds, which
 * events fire in what order, and where focus and scroll position end up. `create` builds a
 * container of three pages whose events all go into one record, and `show` also renders it and
 * empties that record, so a test begins with page a settled on screen. The default transition
 * "show" finishes inside the call to `to` or `back`, so such tests assert right away. Animated
 * transitions end later and need either fake timers or a wait for `afterNavigate`. The App tests
 * run in a frame whose size they control.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { keys } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Button from "../button/Button";
import Dialog from "../dialog/Dialog";
import CustomListItem from "../list/items/CustomListItem";
import List from "../list/List";
import Page from "../page/Page";
import Panel from "../panel/Panel";
import NavContainer, { type NavContainerChild, type PageShowEvent } from "./NavContainer";
import { fade, slide } from "./scriptedTransitions";
import JSONModel from "../../model/json/JSONModel";
import { idle, openShop } from "../../model/odata/v2/fixtures/shop";
import Input from "../input/Input";

/**
 * Stored without the "on" prefix, which `create` adds for the delegate's method names, so that a
 * recorded entry reads "b BeforeShow".
 */
const PAGE_EVENTS = ["BeforeFirstShow", "BeforeShow", "AfterShow", "BeforeHide", "AfterHide"];

/** A container with the pages a, b and c. `heard` takes the events since its last call. */
function create(defaultTransitionName = "show") {
  const events: string[] = [];
  const [a, b, c] = ["a", "b", "c"].map((id) => new Page(id));
  const nav = owned(new NavContainer({ defaultTransitionName, pages: [a, b, c] }));
  for (const page of [a, b, c]) {
    const record = (type: string) => () => events.push(`${page.getId()} ${type}`);
    page.addEventDelegate(Object.fromEntries(PAGE_EVENTS.map((type) => [`on${type}`, record(type)])));
  }
  // Navigation events join the page events in the same array, which gives one chronology: "to b"
  // marks the announcement, "left a" the completed change.
  nav.attachNavigate((event) => events.push(`to ${event.getParameter("toId")}`));
  nav.attachAfterNavigate((event) => events.push(`left ${event.getParameter("fromId")}`));
  // `splice(0)` returns the entries and empties the array in place. The listeners hold on to that
  // same array, so it must not be replaced by a new one.
  return { nav, a, b, c, heard: () => events.splice(0) };
}

function show(defaultTransitionName?: string) {
  const made = create(defaultTransitionName);
  render(made.nav, "width: 300px; height: 200px");
  // The first rendering has already sent page a its show events; dropping them here keeps them out
  // of every later expectation.
  made.heard();
  return made;
}

/**
 * A page that has no DOM yet counts as not shown. `checkVisibility()` without options ignores
 * opacity, so a page that is merely transparent still counts as shown.
 */
const isShown = (page: Control) => page.getDomRef()?.checkVisibility() ?? false;
const shownIds = (nav: NavContainer) => nav.getPages().flatMap((page) => (isShown(page) ? page.getId() : []));
/**
 * Joins the one-letter ids from the bottom of the stack to the top: "aba" means that a is current,
 * b lies below it and a was the start.
 */
const stackOf = (nav: NavContainer) => nav._pageStack.map(({ id }) => id).join("");
/**
 * Strips the common prefix from each class and runs the rest together. The base class itself
 * becomes an empty string, so "" means a page at rest and "Hidden" one that is put away.
 */
const statesOf = (page: Control) => page.aCustomStyleClasses!.map((name) => name.replace("qelMNavItem", "")).join("");
/**
 * In `ended(nav.to(...))` the navigation starts before the wait does. That works for transitions
 * that end later; with "show" the event would already be over and the wait would not see it.
 */
const ended = (nav: NavContainer) => next(nav, "afterNavigate");

function useFakeTimers(): void {
  vi.useFakeTimers();
  // Registered with the test instead of called at its end, so the real clock also returns when an
  // expectation fails.
  onTestFinished(() => void vi.useRealTimers());
}

describe("pages", () => {
  it("renders the initial page only, and tells it so once", () => {
    const { nav, a, heard } = create();
    a.invalidate();
    render(nav.setInitialPage("b")).rerender();
    expect(
      nav
        .$()
        .children()
        .toArray()
        .map(({ id }) => id),
    ).toEqual(["b"]);
    // One set of events for two renderings: the Navigator remembers the page it last announced and
    // stays silent while the current page is the same. Page a gets none, although it was
    // invalidated.
    expect(heard()).toEqual(["b BeforeFirstShow", "b BeforeShow", "b AfterShow"]);
  });

  it("shows the first page of a rendered container at once, and is not disturbed by unseen ones", () => {
    const [first, second] = [new Page(), new Page()];
    const nav = render(new NavContainer()).insertPage(first, 0);
    expect(first.getDomRef()).toHaveClass("qelMNavItem");

    // Kept to compare by identity after the flush: an exchanged root element would mean that the
    // container was rendered again for pages nobody sees.
    const root = nav.getDomRef();
    nav.addPage(second).addPage(first);
    second.invalidate();
    flush();
    expect(nav.getDomRef()).toBe(root);
    // Adding a page that is already there leaves it at its place; moved to the end, it would have
    // index 1.
    expect(nav.indexOfPage(first)).toBe(0);
  });

  it("falls back to the page below a removed one, which leaves the stack everywhere", () => {
    const { nav, b, heard } = show();
    // The stack is now "abcb". Removing b takes out both of its entries, which leaves "ac" with c
    // on top.
    nav.to("b").to("c").to("b");
    heard();
    owned(nav.removePage("b")!);
    expect([b.getDomRef(), b.aCustomStyleClasses, stackOf(nav)]).toEqual([null, [], "ac"]);
    flush();
    expect(shownIds(nav)).toEqual(["c"]);
    // There is no hide event for b, because the container forgets its shown page on removal, and
    // no BeforeFirstShow for c, which has been on screen before.
    expect(heard()).toEqual(["c BeforeShow", "c AfterShow"]);
  });

  it.each<[string, (nav: NavContainer) => unknown]>([
    ["removed", (nav) => nav.removeAllPages().map(owned)],
    ["destroyed", (nav) => nav.destroyPages()],
  ])("starts afresh once all pages are %s", (_, clear) => {
    const { nav } = show();
    clear(nav);
    expect(shownIds(nav.addPage(new Page("d")))).toEqual(["d"]);
    // "d" and not "ad": entries of the former pages must not survive, or `back` would look for a
    // page that is gone.
    expect(stackOf(nav)).toBe("d");
  });
});

describe("navigation", () => {
  it("fires its events in order, and brings data forward and back", () => {
    const { nav, b, heard } = show();
    const arrivals: object[] = [];
    b.addEventDelegate({ onBeforeShow: ({ data, backData }: PageShowEvent) => arrivals.push({ data, backData }) });

    nav.to("b", "", { order: 1 });
    // `navigate` comes first because a listener may still cancel. The before-events precede the
    // transition, the after-events follow it, and `afterNavigate` closes the sequence.
    expect(heard()).toEqual([
      "to b",
      "a BeforeHide",
      "b BeforeFirstShow",
      "b BeforeShow",
      "a AfterHide",
      "b AfterShow",
      "left a",
    ]);
    nav.to("c").back({ saved: true });
    // The stack entry of b keeps the data it was reached with, so returning from c delivers
    // `order` again, now together with the data handed to `back`.
    expect(arrivals).toEqual([
      { data: { order: 1 }, backData: {} },
      { data: { order: 1 }, backData: { saved: true } },
    ]);
    expect(heard()).not.toContain("b BeforeFirstShow");
  });

  it("returns to earlier and to inserted pages", () => {
    const { nav, a } = show();
    // The stack grows to "abacb". `backToPage` searches the entries below the top from the end,
    // finds the second a at index 2 and cuts the stack after it, giving "aba".
    expect(stackOf(nav.to("b").to("a").to("c").to("b").backToPage("a"))).toBe("aba");
    // The new entry goes directly below the current one, so "aba" becomes "abca" and the next
    // `back` arrives at c.
    expect(nav.insertPreviousPage("c").getPreviousPage()?.getId()).toBe("c");
    expect(shownIds(nav.back())).toEqual(["c"]);
    // Two steps lead from "abc" down to "a". The third finds no entry below the top and does
    // nothing.
    expect(nav.back().back().back().getCurrentPage()).toBe(a);
  });

  it("stays where it is when the target is wrong or a listener objects", () => {
    const warnings = logged("warning");
    const { nav, heard } = show();
    nav.to("missing").to("a").backToPage("c").back();
    // Four calls but three warnings: an unknown page, the page already current and a page that is
    // not among the previous ones. A plain `back` on a stack of one entry is silently ignored.
    expect(warnings).toHaveLength(3);
    nav.attachNavigate((event) => event.preventDefault()).to("b");
    // "to b" is the sole event, so none of the four failed requests got as far as firing
    // `navigate`, and the cancelled one changed neither stack nor screen.
    expect([heard(), stackOf(nav), shownIds(nav)]).toEqual([["to b"], "a", ["a"]]);
  });

  it("navigates before its first rendering, and from the first page's show event", () => {
    const { nav, b, c, heard } = create("slide");
    const arrive = vi.fn(({ data }: PageShowEvent) => data);
    // Navigates while the container is in the middle of rendering b. The Navigator then checks the
    // current page again before going on, so c is what gets rendered, with the data given here.
    b.addEventDelegate({ onBeforeShow: () => nav.to("c", "fade", { reason: "login" }) });
    c.addEventDelegate({ onAfterShow: arrive });
    nav.to("b");
    // Without DOM there is nothing to animate or show: the stack changes at once and the page
    // events wait for the rendering.
    expect(heard()).toEqual(["to b", "left a"]);
    expect(shownIds(render(nav))).toEqual(["c"]);
    expect(arrive).toHaveReturnedWith({ reason: "login" });
  });

  it("works off requests that come during a transition, in order", () => {
    useFakeTimers();
    const { nav, heard } = show("slide");
    nav.to("b").to("c").insertPreviousPage("a").back();
    // Just the first request has run. The insertion waits its turn like the navigations, otherwise
    // it would land below b instead of below c.
    expect(stackOf(nav)).toBe("ab");
    // Long enough for three slides in a row, each ending after 460 ms at the latest. The stack
    // passes through "abc" and "abac" to "aba".
    vi.advanceTimersByTime(2000);
    expect(heard().filter((event) => event.startsWith("left"))).toEqual(["left a", "left b", "left c"]);
    expect([stackOf(nav), shownIds(nav)]).toEqual(["aba", ["a"]]);
  });

  it("goes on navigating after a listener has thrown", () => {
    const { nav } = show();
    // Invalid JSON serves as an expression that throws. The queue must be released in spite of the
    // error, or the request for c would wait forever.
    nav.attachEventOnce("afterNavigate", () => JSON.parse("{"));
    expect(() => nav.to("b")).toThrow();
    expect(shownIds(nav.to("c"))).toEqual(["c"]);
  });

  // Each row names the page whose handler throws, the handler, the navigation, and the stack
  // expected once a second attempt succeeds. Every case starts from "ab" with b on screen.
  it.each([
    ["c", "onBeforeShow", (nav: NavContainer) => nav.to("c"), "abc"],
    ["b", "onBeforeHide", (nav: NavContainer) => nav.to("c"), "abc"],
    ["a", "onBeforeShow", (nav: NavContainer) => nav.back(), "a"],
  ])("stays on its page when %s throws in %s, and can try again", (id, handler, navigate, stack) => {
    const { nav } = show();
    const page = nav.to("b").getPage(id)!;
    page.addEventDelegate({ [handler]: vi.fn().mockImplementationOnce(() => JSON.parse("{")) });
    expect(() => navigate(nav)).toThrow();
    // The stack has already changed when the handlers run, to "abc" or to "a", so this shows that
    // it is put back after the error.
    expect([stackOf(nav), shownIds(nav)]).toEqual(["ab", ["b"]]);
    navigate(nav);
    expect([stackOf(nav), shownIds(nav)]).toEqual([stack, [stack.at(-1)]]);
  });

  it("shows its first page although that threw in onBeforeShow", async () => {
    const { nav, a } = create();
    a.addEventDelegate({ onBeforeShow: () => JSON.parse("{") });
    expect(() => render(nav)).toThrow();
    // The error ends the first rendering, and another is requested in a microtask, hence the
    // polling. The handler would throw every time, but a already counts as announced and is not
    // told again.
    await expect.poll(() => shownIds(nav)).toEqual(["a"]);
  });

  it("changes the pages at once when their transition throws", () => {
    const { nav } = show("slide");
    vi.spyOn(NavContainer.transitions.slide, "to").mockImplementationOnce(() => JSON.parse("{"));
    expect(() => nav.to("b")).toThrow();
    // Unlike an error in a before-event, this one does not undo the navigation: the pages change
    // without animation and the error is still passed on.
    expect([stackOf(nav), shownIds(nav)]).toEqual(["ab", ["b"]]);
  });

  it.each<[string, (nav: NavContainer) => unknown, string[]]>([
    ["rendered again", (nav) => nav.invalidate(), ["b"]],
    ["robbed of the target", (nav) => nav.getPage("b")!.destroy(), ["a"]],
    ["destroyed", (nav) => nav.destroy(), []],
  ])("survives being %s during a transition", (_, disturb, shown) => {
    useFakeTimers();
    const { nav } = show("slide");
    nav.to("b");
    // 100 ms is well inside the slide. The 1000 ms that follow let its fallback timer at 460 ms
    // fire into the altered situation.
    vi.advanceTimersByTime(100);
    disturb(nav);
    flush();
    vi.advanceTimersByTime(1000);
    expect(shownIds(nav)).toEqual(shown);
  });

  it("takes the focus along, and back to where it was", async () => {
    const { nav, a, b } = show();
    const next = new Button({ text: "Next", press: () => nav.to("b") });
    // "Other" stands first, so putting the focus on the page's first button instead of the former
    // one would not pass.
    a.addContent(new Button({ text: "Other" })).addContent(next);
    b.setShowNavButton(true).attachNavButtonPress(() => nav.back());
    flush();
    next.focus();
    await keys("{Enter}");
    expect(shownIds(nav)).toEqual(["b"]);
    // Nothing has focused the button of b explicitly. This key press gets back to a only if the
    // navigation has moved the focus there.
    await keys("{Enter}");
    expect(next.getDomRef()).toHaveFocus();
  });

  it("gives the focus back to the same entry of a list that has changed meanwhile", () => {
    const { nav, a, b } = show();
    b.setShowNavButton(true);
    const data = ["Milk", "Tea", "Jam"].map((name, id) => ({ id, name }));
    const inner = new Button({ text: "{name}" });
    const template = new CustomListItem({ type: "Active", content: new Panel({ content: inner }) });
    a.addContent(new List("list", { items: { path: "/", template } })).setModel(new JSONModel(data));
    flush();
    for (const selector of ["li", "button"]) {
      // Searches afresh on each call, because the row may be represented by another element after
      // the model has changed.
      const find = () =>
        [...a.getDomRef()!.querySelectorAll<HTMLElement>(selector)].find((row) => row.innerText === "Tea");
      find()!.focus();
      nav.to("b");
      data.push({ id: data.length, name: "Salt" });
      // Reversing moves the entry: Tea goes from index 1 to 2 in the first round and from 2 to 3
      // in the second, with Jam taking its old place. The clone rules out recognition by object
      // identity as well.
      a.setModel(new JSONModel(structuredClone(data.toReversed())));
      flush();
      nav.back();
      expect(document.activeElement).toBe(find());
    }
  });

  it("takes the focus along from a dialog, and into the page if its last place is hidden", async () => {
    const { nav, a, b } = show();
    const [opener, other] = [new Button({ text: "Open" }), new Button({ text: "Other" })];
    a.addContent(other).addContent(opener);
    b.setShowNavButton(true).attachNavButtonPress(() => nav.back());
    const dialog = owned(new Dialog({ content: new Button({ text: "Next" }) }));
    flush();
    opener.focus();
    dialog.open();
    await next(dialog, "afterOpen");
    // The wait begins before the dialog closes and the navigation starts, so the event cannot be
    // missed.
    const arrival = ended(nav);
    dialog.close();
    // Follows the closing without a pause, so the dialog may still hand the focus back to its
    // opener on the page being left. The focus must end up in b nevertheless.
    nav.to("b", "slide");
    await arrival;
    await expect.poll(() => b.getDomRef()?.contains(document.activeElement)).toBe(true);

    // The control remembered for a can no longer take the focus, so returning has to settle on
    // something else in the page.
    opener.setVisible(false);
    flush();
    await keys("{Enter}");
    await expect.poll(() => document.activeElement).toBe(other.getDomRef());
  });
});

describe("transitions", () => {
  it.each(["slide", "fade", "flip", "door"])("%s is ended by the style sheet, in both directions", async (name) => {
    const { nav, a, b } = show();
    // Without its fallback timer a transition depends on the end events alone. Those come only for a page that the
    // browser has seen in its starting state, for which a busy machine may find no frame.
    const afterLayout = (run: TimerHandler) => () => {
      // Reading the geometry forces a layout before each timer callback, so the starting state is
      // computed even if no frame was painted.
      document.body.getBoundingClientRect();
      if (typeof run === "function") run();
    };
    // Taken before the spy is installed; calling `window.setTimeout` inside the mock would call
    // the mock again.
    const { setTimeout } = window;
    // Timers with one of these delays are dropped, with 0 in place of their id. If the style sheet
    // then produced no end event, the wait for `afterNavigate` would run into the test's timeout.
    vi.spyOn(window as Window, "setTimeout").mockImplementation((run, delay = 0) =>
      [400, 600, 1000].includes(delay) ? 0 : setTimeout(afterLayout(run), delay),
    );

    await ended(nav.to("b", name));
    expect([statesOf(a), statesOf(b)]).toEqual(["Hidden", ""]);
    await ended(nav.back());
    // Checks the container's class too: a class left over from the transition would affect the
    // next one.
    expect([statesOf(a), statesOf(b), nav.getDomRef()!.className]).toEqual(["", "Hidden", "qelMNav"]);
  });

  it("lead over three pages and back, each with its data and its scroll position", async () => {
    const { nav, a, b, c } = show();
    const arrivals: object[] = [];
    const listener: NavContainerChild = {
      onAfterShow: ({ data, backData }) => arrivals.push({ ...data, ...backData }),
    };
    for (const page of [a, b, c]) page.addEventDelegate(listener);
    a.addContent(new Panel({ height: "1000px" }));
    flush();
    // Needs the flush before it: only with the tall panel in the DOM is there something to scroll
    // in a container 200px high.
    a.getScrollDelegate()!.scrollTo(0, 300);

    // All four requests are queued at once. Going back uses the transition by which the page was
    // reached, so c is left with "flip" and b with "slide".
    nav.to("b", "slide", { order: 1 }).to("c", "flip", { item: 2 }).back({ saved: true }).back({ sent: true });
    await expect.poll(() => arrivals.length, { timeout: 10_000 }).toBe(4);
    expect(arrivals).toEqual([{ order: 1 }, { item: 2 }, { order: 1, saved: true }, { sent: true }]);
    expect([shownIds(nav), a.getDomRef("cont")!.scrollTop]).toEqual([["a"], 300]);
  });

  it.each([
    ["slide", 460, "SlidingLeft", "SlidingCenter"],
    ["fade", 610, "", "FadingOpaque"],
    ["flip", 660, "FlippingFlipPrevious", "Flipping"],
    ["door", 1060, "DooringDoorInPrevious", "DoorInNextDooring"],
  ])("%s ends once, after %i ms, if no end event comes in time", (name, time, leaving, entering) => {
    useFakeTimers();
    const { nav, a, b, heard } = show(name);
    nav.to("b");
    // Stops one millisecond short, for "slide" at 459, where both pages must still carry their
    // transition classes.
    vi.advanceTimersByTime(time - 1);
    expect([statesOf(a), statesOf(b)]).toEqual([leaving, entering]);
    // Also empties the record, so the last expectation sees nothing but what happens from the
    // final millisecond on.
    expect(heard()).not.toContain("left a");

    vi.advanceTimersByTime(1);
    // End events that arrive after the fallback must have no effect; a second conclusion would
    // repeat the three entries below.
    for (const page of [a, b]) page.$().trigger("transitionend").trigger("animationend");
    expect(heard()).toEqual(["a AfterHide", "b AfterShow", "left a"]);
  });

  it.each(Object.entries({ slide, fade }))("%s is animated by script where CSS cannot", async (name, { to, back }) => {
    const { nav, a, b } = show();
    nav.addCustomTransition(`c_${name}`, to, back);
    await ended(nav.to("b", `c_${name}`));
    expect(shownIds(nav)).toEqual(["b"]);
    await ended(nav.back());
    expect(shownIds(nav)).toEqual(["a"]);
    expect(a.getDomRef()!.offsetLeft).toBe(0);
    // Position and opacity must be back to normal after the animation, or the page would appear
    // displaced or transparent when next shown.
    expect(b.getDomRef()).toHaveStyle({ left: "0px", opacity: "1" });
  });

  it("runs a custom transition with the pages, the parameters and the container", () => {
    const warnings = logged("warning");
    const { nav, a, b } = show();
    // The spies wrap the working "show" functions, because a navigation concludes only when its
    // transition calls the end callback.
    const [to, back] = [vi.fn(NavContainer.transitions.show.to), vi.fn(NavContainer.transitions.show.back)];
    // Registered with the two directions swapped. The second registration has to replace it,
    // otherwise `to` would run on the way back and receive the pages in the wrong order.
    NavContainer.addCustomTransition("c_test", back, to);
    nav.addCustomTransition("c_test", to, back).to("b", "c_test", null, { speed: 2 }).back();

    expect(warnings).toEqual([expect.stringContaining(`c_test already exists in ${nav.toString()}. It is now being`)]);
    expect(to.mock.contexts[0]).toBe(nav);
    expect(to).toHaveBeenCalledExactlyOnceWith(a, b, expect.any(Function), { speed: 2 });
    expect(back).toHaveBeenCalledOnce();
  });
});

describe("App", () => {
  async function boot(body: string) {
    const frame = await bootFrame({ width: 400, height: 500, config: { libs: "qel.m" }, body });
    // Takes the classes from the frame instead of this module's imports, so that App works on the
    // frame's document and window.
    const app = new (frame.load("qel/m/App"))().addPage(new (frame.load("qel/m/Page"))()).placeAt("content");
    frame.core.applyChanges();
    return { frame, app };
  }

  it("fills the window, but leaves a given height alone", async () => {
    const { frame, app } = await boot('<div style="height: 80%"><div id="content"></div></div>');
    // The frame is 500 high and the outer element takes 80% of it, so 400 shows that this height
    // was kept while the page still fills it.
    await expect.poll(() => app.getCurrentPage()!.$().height()).toBe(400);
    expect(frame.document.querySelector("meta[name=viewport]")).not.toBeNull();
  });

  it("installs its first home icon only", async () => {
    const { frame, app } = await boot('<div id="content"></div>');
    for (const icon of ["data:,first", "data:,second"]) app.setHomeIcon(icon).rerender();
    const icons = frame.document.querySelectorAll<HTMLLinkElement>("link[rel=apple-touch-icon]");
    // Compared as a set because several links may carry the same icon; what matters is that the
    // second address appears in none.
    expect(new Set(Array.from(icons, ({ href }) => href))).toEqual(new Set(["data:,first"]));
  });

  it("reports the first orientation and each change", async () => {
    const { frame, app } = await boot('<div id="content"></div>');
    const reports: boolean[] = [];
    app.attachOrientationChange((event) => reports.push(event.getParameter("landscape")));
    // The frame stays 500 high, so 450 is still portrait and 500 is square, which does not count
    // as landscape. Only 600 brings a new report.
    for (const width of [450, 500, 600]) {
      const resized = new Promise((resolve) => frame.window.addEventListener("resize", resolve));
      frame.element.style.width = `${width}px`;
      await resized;
    }
    expect(reports).toEqual([false, true]);
  });
});

describe("the current page", () => {
  it("stays, with the way back, when bound pages are made anew", () => {
    const model = new JSONModel([{ name: "a" }, { name: "b" }]);
    const pages = { path: "/", template: owned(new Page({ title: "{name}" })) };
    const nav = render(new NavContainer({ defaultTransitionName: "show", pages }).setModel(model));
    nav.to(nav.getPages()[1]);
    model.setProperty("/2", { name: "c" });
    flush();
    // Looks at positions and not at page objects, since the pages may be new ones after the model
    // change.
    expect(nav.getPages().map((page) => page.isActive())).toEqual([false, true, false]);
    expect(nav.getPreviousPage()).toBe(nav.getPages()[0]);
  });

  it("stays while a service's entities are loaded again", async () => {
    const { model } = await openShop();
    const pages = { path: "/Categories", template: owned(new Page({ title: "{Name}" })) };
    const nav = render(new NavContainer({ defaultTransitionName: "show", pages }).setModel(model));
    await idle(model);
    nav.to(nav.getPages()[1]);
    model.refresh(true);
    await idle(model);
    // Identifies the page by its title, because reloading may have replaced the page object that
    // was navigated to.
    expect(nav.getCurrentPage()?.getProperty("title")).toBe("Tools");
  });

  it("stays when it is moved among the pages", () => {
    const { nav, a, b, c, heard } = show();
    nav.to(b);
    heard();
    nav.insertPage(c, 0).insertPage(b, 3);
    flush();
    // b moves to the end yet stays current with a below it, and no event fires because the page on
    // screen is still the same.
    expect([nav.getPages(), nav.getCurrentPage(), nav.getPreviousPage(), heard()]).toEqual([[a, c, b], b, a, []]);
    expect(b.getDomRef()).not.toBeNull();
  });

  it("commits its typed text when a script leaves it and renders at once", async () => {
    const { nav, a, b } = show("slide");
    const input = new Input();
    a.addContent(input);
    flush();
    input.focus();
    await keys("milk");
    // Rendering right after the request could replace the field while the text exists only in the
    // DOM. The Navigator therefore commits typed text before it starts to leave the page.
    nav.to(b).rerender();
    await next(nav, "afterNavigate");
    expect(input.getProperty("value")).toBe("milk");
  });
});
