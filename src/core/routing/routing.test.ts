/*
 * Checks the way from a hash to a displayed view: the router matches routes, targets put views
 * into containers, the view cache supplies the views, and a UI component wires them all together.
 * The views come from fixture files and go into a rendered panel named `host`, or into a `slot`
 * inside another view. The hash changer is shared by all tests, so its hash is reset before each
 * one. Most checks compare recorded events or logged messages as whole lists, so an extra entry or
 * another order fails too.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { click, keys } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import { log } from "../../kit/log";
import { registerModulePath } from "../../kit/modulePaths";
import MobileTargets from "../../m/routing/Targets";
import Panel from "../../m/panel/Panel";
import Component from "../component/Component";
import type { RoutingSection } from "../component/routing";
import UIComponent from "../component/UIComponent";
import type View from "../mvc/View";
import HashChanger from "./HashChanger";
import type { Routes } from "./routeConfig";
import Router, { type RouterConfig } from "./Router";
import type { TargetOptions } from "./Target";
import Targets from "./Targets";
import Views from "./Views";

registerModulePath("demo.nav", "/files/src/core/routing/fixtures/nav");

/**
 * Defaults that place a view into the `content` of `host`. With this path, the short name `Note`
 * becomes `demo.nav.Note`; a test overrides single options, such as `controlId`.
 */
const CONFIG = { viewType: "XML", viewPath: "demo.nav", controlId: "host", controlAggregation: "content" } as const;
/**
 * The cache passes its options to the view factory, so they need the full view name, and `type`
 * where a target has `viewType`.
 */
const NOTE = { viewName: "demo.nav.Note", type: "XML" } as const;
const hashChanger = HashChanger.getInstance();

const namesIn = (panel: Panel) => panel.getContent().map((view) => (view as View).getViewName());
const createHost = () => render(new Panel("host"));

function createRouter(routes: Routes, config: RouterConfig = {}, targets?: Record<string, TargetOptions>) {
  const router = owned(new Router(routes, { ...CONFIG, ...config }, undefined, targets));
  owned(router.getViews());
  return router;
}

function createTargets(targets: Record<string, TargetOptions>, config: TargetOptions = {}) {
  // The views are handed to `owned` separately, because destroying the targets leaves them alive.
  return owned(new Targets({ views: owned(new Views()), config: { ...CONFIG, ...config }, targets }));
}

// The hash outlasts a test, and the next router would parse what is left of it on `initialize`.
beforeEach(() => hashChanger.replaceHash(""));

describe("a router", () => {
  it("displays a sub-route below its parent, and then tells of both", () => {
    const host = createHost();
    // A sub-route has its whole pattern, not just the part after `notes`. Its `slot` is looked for
    // in the parent's view.
    const note = { pattern: "notes/{id}", viewName: "Note", controlId: "slot" };
    const router = createRouter({
      frame: { pattern: "notes", viewName: "Frame", viewId: "frame", subroutes: { note } },
    });
    const events = recordEvents(router, "viewCreated", "routeMatched", "routePatternMatched");
    const own = recordEvents(router.getRoute("frame")!, "matched", "patternMatched");

    // The empty hash matches neither route, so `initialize` adds no event and the whole list stems
    // from `navTo`.
    router.initialize().navTo("note", { id: "a b" });
    expect(events.map(([event, { name, viewName }]) => `${event} ${name ?? viewName}`)).toEqual([
      "viewCreated demo.nav.Frame",
      "viewCreated demo.nav.Note",
      "routeMatched frame",
      "routeMatched note",
      "routePatternMatched note",
    ]);
    // The parent gets `matched` with the arguments of its child, but no `patternMatched`, since
    // its own pattern `notes` is not what the hash matched.
    expect(own).toMatchObject([["matched", { arguments: { id: "a b" } }]]);
    const frame = host.getContent()[0] as View;
    expect([frame.getId(), namesIn(frame.byId<Panel>("slot")!)]).toEqual(["frame", ["demo.nav.Note"]]);
  });

  it("displays the bypassed targets before it reports a hash without a route", () => {
    createHost();
    const targets = { a: { viewName: "Frame" }, b: { viewName: "Note" } };
    const router = createRouter({ home: { pattern: "" } }, { bypassed: { target: ["b", "a"] } }, targets).initialize();
    const displays = recordEvents(router.getTargets()!, "display");
    const heard: unknown[] = [];
    // Also notes how many displays have happened by now: 2 means that both targets were shown
    // before the event.
    router.attachBypassed((event) => heard.push(event.getParameter("hash"), displays.length));

    hashChanger.setHash("nowhere");
    expect(heard).toEqual(["nowhere", 2]);
    expect(displays.map(([, { name, data }]) => [name, data])).toEqual([
      ["b", { hash: "nowhere" }],
      ["a", { hash: "nowhere" }],
    ]);
  });

  it("parses once for each start, and not while it is stopped or destroyed", () => {
    const warnings = logged("warning");
    // The optional parameter lets this one route match the empty hash as well as `x`, so each
    // parse shows as one event.
    const router = createRouter([{ name: "any", pattern: "{word?}" }]).register("main");
    const events = recordEvents(router, "routeMatched");
    // The first `initialize` parses the empty hash; the second one and the second `stop` only
    // warn. `navTo` then changes the hash to `x` unheard, as the router is stopped.
    router.initialize().initialize().stop().stop().navTo("any", { word: "x" });
    expect(events).toHaveLength(1);
    // Starting again parses the current hash `x`, which gives the second event. After `destroy`,
    // parsing `y` gives a warning and no event.
    router.initialize().destroy().parse("y");

    expect(events.map(([, match]) => match.arguments)).toEqual([{}, { word: "x" }]);
    // Destroying a router does not take it out of the registry.
    expect(Router.getRouter("main")).toBe(router);
    expect(warnings).toEqual([
      "Router is already initialized.",
      "Router is not initialized. But it got stopped",
      expect.stringContaining("This router has been destroyed while the hash changed."),
    ]);
  });

  it("logs misuse and leaves the hash as it is", () => {
    const [errors, warnings] = [logged("error"), logged("warning")];
    hashChanger.replaceHash("stay");
    // Of the two routes named `item` the last one wins, so the pattern is `item/{id}`. The empty
    // configuration has no name and is logged.
    const router = createRouter([{ name: "item", pattern: "old" }, { name: "item", pattern: "item/{id}" }, {}]);
    // None of the three calls may touch the hash: the first comes before the start, `constructor`
    // must not be found as an inherited property, and the last lacks its `id`.
    router.navTo("item", { id: 1 }).initialize().navTo("constructor").navTo("item", {}, true);
    expect([hashChanger.getHash(), router.getURL("item", { id: 1 })]).toEqual(["stay", "item/1"]);

    expect(router.getURL("item", { id: "1/2" })).toBe("item/1/2");

    // A name that is taken is logged as an error, yet the new route replaces the old one.
    router.addRoute({ name: "item", pattern: "new" });
    expect(router.getURL("item")).toBe("new");
    expect(warnings).toEqual([
      "Route with name constructor does not exist",
      expect.stringMatching(/^Route with name item gets a slash in id: encode it/),
    ]);
    expect(errors).toEqual([
      "A name has to be specified for every route",
      expect.stringContaining("navTo of the router is called before the router is initialized."),
      "Route with name item needs a value for id",
      "Route with name item already exists",
    ]);
  });
});

describe("targets", () => {
  it("that name one view share it, with the text that was typed into it", async () => {
    const host = createHost();
    const [note, frame] = [{ viewName: "Note" }, { viewName: "Frame" }];
    // `write` and `read` lead to the same view name and so to one cached view. Clearing the
    // aggregation makes each display replace the view before it.
    const targets = createTargets({ write: note, away: frame, read: note }, { clearAggregation: true });
    targets.display("write");
    flush();
    await click(host.getDomRef()!.querySelector("input")!);
    await keys("milk");

    targets.display("away");
    flush();
    // Shows that the input really left the page, so the text found at the end was kept by the view
    // and not by a leftover element.
    expect(host.getDomRef()!.querySelector("input")).toBeNull();
    targets.display("read");
    flush();
    expect(namesIn(host)).toEqual(["demo.nav.Note"]);
    expect(host.getDomRef()!.querySelector("input")!.value).toBe("milk");
  });

  it("display their parents first, wherever those are declared", () => {
    const host = createHost();
    // `note` comes before its parent on purpose: parents are linked only after all targets have
    // been created.
    const targets = createTargets({
      note: { viewName: "Note", parent: "frame", controlId: "slot" },
      frame: { viewName: "Frame", viewId: "frame" },
    });
    const displays = recordEvents(targets, "display");
    targets.display("note", { id: 1 }).display("note");
    expect(displays.slice(0, 2).map(([, { name, control, data }]) => [name, String(control), data])).toEqual([
      ["frame", String(host), { id: 1 }],
      ["note", "Element qel.m.Panel#frame--slot", { id: 1 }],
    ]);
    // Two displays without clearing still leave one `Frame`, since adding the same view again does
    // not double it.
    expect(namesIn(host)).toEqual(["demo.nav.Frame"]);
  });

  // Each row spoils one option of the target `bad` and gives a part of the message expected for
  // it. A target that is its own parent is linked without complaint; the loop is noticed on
  // display.
  it.each<[TargetOptions, string]>([
    [{ viewName: undefined }, "Cannot display 'bad'. Error: viewName is missing."],
    [{ viewName: "Absent" }, "demo/nav/Absent.view.xml"],
    [{ controlId: "absent" }, "There is no control with the id 'absent'."],
    [{ controlAggregation: "pages" }, "Element qel.m.Panel#host has no aggregation 'pages'."],
    [{ parent: "bad" }, "Cannot display 'bad'. Its parents form a loop."],
  ])("log a display that fails (%j), and go on with the next", (options, message) => {
    // Joins all arguments of a call, because `placeView` logs the cause as an argument of its own,
    // after the text.
    const [host, error] = [createHost(), vi.spyOn(log, "error").mockReturnValue()];
    createTargets({ bad: { viewName: "Note", ...options }, good: { viewName: "Frame" } }).display(["bad", "good"]);
    expect(error.mock.calls.map((parts) => parts.join(" "))).toEqual([expect.stringContaining(message)]);
    expect(namesIn(host)).toEqual(["demo.nav.Frame"]);
  });

  it("log names that they do not know", () => {
    const errors = logged("error");
    // The missing parent is logged on creation already. `toString` must count as unknown although
    // ordinary objects inherit it.
    const targets = createTargets({ a: { parent: "b" } }).display("toString");
    // Asking for a single unknown name is silent. Asking with a list logs `c` and returns only
    // `a`.
    expect([targets.getTarget("c"), targets.getTarget(["c", "a"]).length]).toEqual([undefined, 1]);
    expect(errors).toEqual([
      "The target 'a has a parent 'b' defined, but it was not found in the other targets",
      'The target with the name "toString" does not exist!',
      'The target you tried to get "c" does not exist!',
    ]);
  });
});

describe("the view cache", () => {
  it("creates a view once for each name, and destroys all that it holds", async () => {
    const views = new Views();
    const created = recordEvents(views, "created");
    const first = await views.getView({ ...NOTE, id: "first" });
    // The cache goes by the view name alone, so the other `id` is ignored and the first view comes
    // back.
    expect(await views.getView({ ...NOTE, id: "second" })).toBe(first);

    // The destroyed view is still in the cache, but the next request finds it unusable and creates
    // another under the same name.
    first.destroy();
    const second = views._getView({ ...NOTE });
    views.setView("alias", second);
    expect(await views.getView({ viewName: "alias" })).toBe(second);
    // The alias appears in no event, since `setView` only stores a view that exists.
    expect(created.map(([, { view }]) => view)).toEqual([first, second]);
    expect(views.destroy().bIsDestroyed && second.bIsDestroyed).toBe(true);
  });

  it("rejects what it cannot create", async () => {
    const errors = logged("error");
    const views = owned(new Views());
    // Without a name the cache logs an error but goes on, and it is the view factory that throws.
    // `getView` turns this into a rejection, while `_getView` throws directly.
    await expect(views.getView({})).rejects.toThrow("No view type specified.");
    expect(() => views._getView()).toThrow();
    expect(errors).toEqual(["A name for the view has to be defined", "the oOptions parameter of getView is mandatory"]);
  });
});

describe("a UI component", () => {
  const note = { viewName: "Note", viewId: "note" };
  const config = { ...CONFIG, controlId: "slot" };
  // Gives each component class a name of its own, such as `demo.nav0.Component`.
  let classCount = 0;

  function createComponent(routing: RoutingSection) {
    const rootView = { viewName: "demo.nav.Frame", type: "XML" };
    const Class = UIComponent.extend(`demo.nav${classCount++}.Component`, { metadata: { rootView, routing } });
    return owned(new Class("app"));
  }

  // The last column is the id of the view. A target's `viewId` is local to the component and
  // becomes `app---note`; a route that shows a view by itself uses `note` as a global id.
  it.each<[string, RoutingSection, string]>([
    ["a router", { config, routes: { home: { pattern: "", target: "note" } }, targets: { note } }, "app---note"],
    ["routes without targets", { config, routes: { home: { pattern: "", ...note } } }, "note"],
    ["targets only", { config, targets: { note } }, "app---note"],
    ["its own targets class", { config: { ...config, targetsClass: MobileTargets }, targets: { note } }, "app---note"],
  ])("with %s shows views in its root view, owns them and destroys them", (_, routing, viewId) => {
    const component = createComponent(routing);
    const [router, targets] = [component.getRouter(), component.getTargets()];
    // Starting the router is enough, because the empty hash matches the pattern of `home`.
    if (router) router.initialize();
    else targets!.display("note");

    const [view] = component.getAggregation<View>("rootControl")!.byId<Panel>("slot")!.getContent();
    expect(view.getId()).toBe(viewId);
    expect(Component.getOwnerComponentFor(view)).toBe(component);
    expect(UIComponent.getRouterFor(view as View)).toBe(router);
    expect(targets instanceof MobileTargets).toBe(Boolean(routing.config?.targetsClass));

    component.destroy();
    // Lists whatever outlived the component. A router or targets object that the case does not
    // have is left out.
    expect([view, router, targets].filter((each) => each && !each.bIsDestroyed)).toEqual([]);
  });

  it("fails for a router class that does not exist", () => {
    logged("error");
    // The class is looked up while the component is being constructed, so creating it throws.
    expect(() => createComponent({ routes: {}, config: { routerClass: "no.Router" } })).toThrow(
      "The specified class for router or targets 'no.Router' is undefined.",
    );
  });
});
