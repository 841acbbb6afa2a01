/*
 * Checks mobile routing at three levels: a whole application booted in a frame, a target handler
 * whose navigations are queued by hand, and targets or routers that place views in a container. In
 * the first, hashes and real clicks drive the application; elsewhere the tests create views and
 * containers themselves and read back the recorded moves, page stacks or calls. The handler tests
 * first collect requests with `addNavigation` and then carry them out with `navigate`, and much of
 * what they expect depends on that order. The level tests tie targets to their container through
 * the id "nav".
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click } from "../../../test/support/input";
import { logged, owned, render } from "../../../test/support/stage";
import type UIComponent from "../../core/component/UIComponent";
import type View from "../../core/mvc/View";
import XMLView from "../../core/mvc/XMLView";
import CoreRouter from "../../core/routing/Router";
import Views from "../../core/routing/Views";
import Device from "../../kit/Device";
import InstanceManager from "../instanceManager/InstanceManager";
import NavContainer from "../navigation/NavContainer";
import SplitContainer from "../split/SplitContainer";
import type { DirectionInfo } from "./navigationRequests";
import RouteMatchedHandler from "./RouteMatchedHandler";
import Router from "./Router";
import TargetHandler from "./TargetHandler";
import Targets from "./Targets";

const createView = (id: string) => owned(new XMLView(id, { viewContent: '<View xmlns="qel.ui.core.mvc"/>' }));

/** A container that is not rendered navigates at once. The list gets "<id" for a way back and ">id" for any other. */
function createContainer(...pages: View[]) {
  // The id must stay "nav": the level tests name it as `controlId`, and those for the routers
  // create this container without handing it to the router.
  const container = owned(new NavContainer("nav", { pages }));
  const moves: string[] = [];
  container.attachNavigate((event) =>
    moves.push((event.getParameter("isBack") ? "<" : ">") + event.getParameter("toId")),
  );
  return { container, moves };
}

describe("an application with the mobile router", () => {
  // `query` is appended to the frame's start, so a hash such as "#Product/7" opens the application
  // deep inside, while "" starts it at its first page.
  async function start(query: string) {
    const resourceRoots = JSON.stringify({ "demo.store": "/files/src/m/routing/fixtures/store" });
    const config = { resourceRoots, rootComponent: "demo.store", "xx-rootComponentNode": "content" };
    const frame = await bootFrame({ query, config });
    const root = (frame.core.getRootComponent() as UIComponent).getAggregation<View>("rootControl")!;
    return { frame, app: root.byId<NavContainer>("app")!, text: () => frame.document.body.innerText.trim() };
  }

  it("slides to a product on a tap, and back with the browser's button, which closes a dialog", async () => {
    const { frame, app, text } = await start("");
    const ended = recordEvents(app, "afterNavigate");
    // The spy goes on the class that the frame has loaded, because the application runs with the
    // frame's modules and not with those imported above.
    const slide = vi.spyOn(frame.load("qel/m/NavContainer").transitions.slide, "back");
    await click(frame.document.querySelector("button")!);
    await expect.poll(() => ended.length).toBe(1);
    expect([frame.window.location.hash, text()]).toEqual(["#Product/42", "Product 42"]);

    const dialog = new (frame.load("qel/m/Dialog"))({ title: "Order" });
    await new Promise((resolve) => dialog.attachAfterOpen(resolve).open());
    frame.window.history.back();
    // The second `afterNavigate` marks the end of the way back. Going on earlier could still find
    // the texts of both pages, or the slide unfinished.
    await expect.poll(() => ended.length).toBe(2);
    await expect.poll(text).toMatch(/^Store\s+Open$/);
    expect([slide.mock.calls.length, dialog.isOpen()]).toEqual([1, false]);
  });

  it.each([
    ["#Product/7", "Product 7"],
    ["#Products/%E0", "Not found"],
  ])("opens %s as %s", async (hash, title) => {
    // `text` is handed over as a function, so that the poll reads the page anew until the first
    // view has appeared.
    await expect.poll((await start(hash)).text).toBe(title);
  });
});

describe("the target handler", () => {
  // Rows give the first navigation, the second and the expected move to "c". A lower level than
  // before goes back (1, then 0), while an equal level or one missing on either side goes forward.
  // A given direction outweighs the levels: 1, then 2 with "Backwards", still goes back.
  it.each<[DirectionInfo, DirectionInfo, string]>([
    [{ viewLevel: 1 }, { viewLevel: 0 }, "<c"],
    [{ viewLevel: 1 }, { viewLevel: 1 }, ">c"],
    [{ viewLevel: 1 }, {}, ">c"],
    [{}, { viewLevel: -1 }, ">c"],
    [{ viewLevel: 1 }, { viewLevel: 2, direction: "Backwards" }, "<c"],
  ])("after %j goes for %j the way %s, and only to the last view asked for", (first, second, move) => {
    const [a, b, c] = ["a", "b", "c"].map(createView);
    const { container: targetControl, moves } = createContainer(a, b, c);
    const handler = new TargetHandler();
    handler.addNavigation({ targetControl, view: b });
    handler.navigate(first);
    // Nothing is queued here, so this call must neither move nor be remembered. If -5 replaced the
    // level 1, the first row's second level 0 would count as higher and give ">c" instead of "<c".
    handler.navigate({ viewLevel: -5 });
    // Three requests for one container end in a single move: "a" is overtaken by "c", and the
    // entry without a view does not displace "c".
    for (const view of [a, c, undefined]) handler.addNavigation({ targetControl, view });
    handler.navigate(second);
    expect(moves).toEqual([">b", move]);
  });

  // Starting from "a", the stack must end as if the slides had run one after another: ">b >c <b"
  // grows to "abc" and drops "c" again, leaving "ab". In the last row "b" is left and then entered
  // anew, so it stands in the stack once.
  it.each([
    [">b >c <b", "ab"],
    [">b >c <b >c", "abc"],
    [">b >c <b <a", "a"],
    [">b <a >b", "ab"],
  ])("follows %s, all asked for during the first slide", (way, stack) => {
    const { container: targetControl } = createContainer(...["a", "b", "c"].map(createView));
    // A rendered container animates, which makes the later requests arrive while the first slide
    // is still running. Unrendered, it would finish each move at once and the test would prove
    // nothing.
    render(targetControl);
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const handler = new TargetHandler();
    // Destructuring the string takes its first two characters, so the page ids here must be one
    // letter long.
    for (const [arrow, id] of way.split(" ")) {
      handler.addNavigation({ targetControl, view: targetControl.getPage(id) as View });
      handler.navigate({ direction: arrow === "<" ? "Backwards" : undefined });
    }
    // Far longer than the few slides need, so that the waiting requests have all been worked off.
    vi.advanceTimersByTime(5000);
    expect(targetControl._pageStack.map(({ id }) => id).join("")).toBe(stack);
  });

  it("closes popovers and then dialogs, unless told not to", () => {
    const closed: string[] = [];
    const [dialog, popover] = ["dialog", "popover"].map((name) => ({ close: () => closed.push(name) }));
    InstanceManager.addDialogInstance(dialog).addPopoverInstance(popover);
    // The fakes merely record `close` and stay registered in the shared manager, so they have to
    // be taken out even when the test fails.
    onTestFinished(() => {
      InstanceManager.removeDialogInstance(dialog);
      InstanceManager.removePopoverInstance(popover);
    });
    // This handler must leave both open. Had it closed them too, the list below would hold four
    // names instead of two.
    new TargetHandler(false).navigate({});
    new TargetHandler().navigate({});
    expect(closed).toEqual(["popover", "dialog"]);
  });

  // Views whose ids begin with "m" are master pages; "!" asks to preserve the page.
  it.each([
    ["m1 d1 m2", false, "d1 m2"],
    ["m1 d1", true, "d1"],
    ["m1 m2! d1", false, "m1 d1"],
    ["m1! d1!", false, "d1"],
    ["m1 m2! x", true, "m2"],
  ])("in a split container turns %s (phone: %s) into %s", (requests, phone, expected) => {
    vi.spyOn(Device.system, "phone", "get").mockReturnValue(phone);
    const targetControl = owned(new SplitContainer({ masterPages: createView("m0"), detailPages: createView("d0") }));
    const to = vi.spyOn(targetControl, "to");

    const handler = new TargetHandler();
    const names = requests.split(" ").map((request) => request.replace("!", ""));
    // "x" gets no view and serves just as the identifier given to `navigate`, for a target that
    // matches none of the queued requests.
    for (const name of names.filter((each) => each !== "x")) {
      const preservePageInSplitContainer = requests.includes(`${name}!`);
      const view = createView(name);
      targetControl.addAggregation(name.startsWith("m") ? "masterPages" : "detailPages", view);
      handler.addNavigation({ targetControl, view, navigationIdentifier: name, preservePageInSplitContainer });
    }
    // Requests carrying the last name's identifier go ahead even with "!": in "m1! d1!" the page
    // d1 is opened and m1 is held back. Without a phone, the last permitted request for each area
    // wins, so "m1 m2! d1" falls back to m1. On a phone, where one area shows at a time, just the
    // last request counts.
    handler.navigate({ navigationIdentifier: names.at(-1) });
    expect(to.mock.calls.map(([id]) => id).join(" ")).toBe(expected);
  });
});

describe("navigating by levels", () => {
  const config = { controlId: "nav", controlAggregation: "pages" };
  const levels = { a: { viewName: "a", viewLevel: 0 }, b: { viewName: "b", viewLevel: 1 } };
  const routes = () => Object.entries(levels).map(([name, options]) => ({ name, pattern: name, ...options }));

  // Registers finished views under the names that the targets use, so that none has to be loaded.
  // A view's id equals its name, which is why the moves can be read as names.
  function fill(views: Views): Views {
    for (const name of Object.keys(levels)) views.setView(name, createView(name));
    return views;
  }

  it("mobile targets navigate once for a display, with the options of the last target that exists", () => {
    logged("error");
    const { container, moves } = createContainer();
    const to = vi.spyOn(container, "to");
    const b = { ...levels.b, transition: "fade", transitionParameters: { speed: 2 } };
    const targets = new Targets({ views: fill(new Views()), config, targets: { ...levels, b } });

    // `display` places a and b but calls `to` once, for b, since "absent" does not exist.
    // `_display` places a view without navigating, so the call count stays at one.
    targets.display(["a", "b", "absent"], { id: 1 })._display("a");
    expect(to.mock.calls).toEqual([["b", "fade", { id: 1 }, { speed: 2 }]]);
    targets.display("a");
    expect(moves).toEqual([">b", "<a"]);
    expect(targets.destroy().destroy().getTargetHandler()).toBeUndefined();
  });

  // Route "b" fills the master area with the list and the detail area with b. Route "a" names no
  // master target, so the list must stay. Going from level 1 to 0 counts as back, although a was
  // never in the detail area's history.
  it("the router fills both areas of a split container, and goes back in one to a page that it never showed", () => {
    const split = owned(new SplitContainer("nav"));
    const moves = recordEvents(split, "masterNavigate", "detailNavigate");
    const targets = { ...levels, list: { viewName: "list", controlAggregation: "masterPages" } };
    const splitRoutes = [
      { name: "a", pattern: "a", target: "a" },
      { name: "b", pattern: "b", target: ["list", "b"] },
    ];
    const router = owned(new Router(splitRoutes, { ...config, controlAggregation: "detailPages" }, undefined, targets));
    fill(router.getViews()).setView("list", createView("list"));

    for (const hash of ["b", "a"]) router.parse(hash);
    expect(moves).toMatchObject([["detailNavigate", { fromId: "b", toId: "a", isBack: true }]]);
    expect(split.getCurrentMasterPage()?.getId()).toBe("list");
  });

  it.each([
    ["the mobile router", () => new Router(routes(), config)],
    ["a core router with a handler", () => new CoreRouter(routes(), config)],
  ])("%s navigates for routes with views of their own", (_, createRouter) => {
    const { moves } = createContainer();
    const router = owned(createRouter());
    // The core router does not navigate a mobile container by itself; the handler attached here
    // does it. The mobile router needs none.
    if (!(router instanceof Router)) owned(new RouteMatchedHandler(router));
    fill(router.getViews());
    // The first "a" fills the empty container without a move, and the repeated "b" leads to the
    // page already shown. That leaves two moves out of four hashes.
    for (const hash of ["a", "b", "b", "a"]) router.parse(hash);
    expect(moves).toEqual([">b", "<a"]);
  });
});
