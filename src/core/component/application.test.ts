/*
 * Runs whole fixture applications and checks what a user would see, along with controller calls
 * and network requests. Some run in the test's own page through `start`, where they share one
 * customizing registry, so it matters which components are alive at each check. The others boot in
 * a frame with a configuration of its own, because settings such as disabled customizing or
 * preloading have to be in place before the framework loads there.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click } from "../../../test/support/input";
import { requestsOf } from "../../../test/support/requests";
import { flush, logged, owned, render, visibleText } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import { registerModulePath } from "../../kit/modulePaths";
import { getObject } from "../../kit/objects";
import JSONModel from "../../model/json/JSONModel";
import type Controller from "../mvc/Controller";
import type View from "../mvc/View";
import { createView } from "../mvc/viewFactory";
import ComponentContainer from "./ComponentContainer";
import type { component } from "./componentFactory";
import CustomizingConfiguration from "./CustomizingConfiguration";
import type UIComponent from "./UIComponent";

const FIXTURES = "/files/src/core/component/fixtures";
/**
 * A frame gets the module path as JSON text in its configuration, while the call below registers
 * it for the test's own page.
 */
const resourceRoots = JSON.stringify({ demo: FIXTURES });
registerModulePath("demo", FIXTURES);

/**
 * Creates a component, shows it in a container and returns its root view and controller with it.
 * The fixtures' controllers record their calls in `calls`. `text` reads the page anew each time,
 * so after a change it needs a rendering first.
 */
function start(name: string) {
  const instance = owned(getCore().createComponent(name) as UIComponent);
  const container = render(new ComponentContainer({ component: instance }));
  const view = instance.getAggregation<View>("rootControl")!;
  const controller = view.getController<Controller & { calls: string[] }>()!;
  return { instance, view, controller, text: () => visibleText(container.getDomRef()) };
}

describe("an application", () => {
  it("boots from the page's configuration, with its libraries, scripts and style sheets", async () => {
    const frame = await bootFrame({
      config: { resourceRoots, rootComponent: "demo.shop", "xx-rootComponentNode": "content" },
    });
    const content = frame.document.getElementById("content");
    expect(visibleText(content)).toMatch(/^Tea shop Tea: 4 EUR Cups: 12 EUR No offers ?Since 1990 ?Order Help$/);
    expect(frame.core.getRootComponent()!.getMetadata().getVersion()).toBe("1.2.0");
    expect(frame.document.getElementById("shopStyles")).not.toBeNull();
    const root = content!.querySelector(".qelUiComponentContainer > .shopMain")!;
    // The padding comes from a style sheet, which may take effect later than the text appears,
    // hence the polling.
    await expect.poll(() => frame.window.getComputedStyle(root).paddingTop).toBe("16px");
    expect(getObject("qel.ui.core.CustomizingConfiguration", undefined, frame.window)).toBeUndefined();
  });

  it("is customized by a component that extends it, for as long as that has an instance", async () => {
    // Collecting starts before the components are created, because the warning about `text` is
    // logged while their views are built.
    const warnings = logged("warning");
    const [first, second] = [start("demo.outlet"), start("demo.outlet")];
    // Ends with Order: the customizing hides Help, whereas its custom `text` is only warned about.
    expect(first.text()).toMatch(/Half price ?Outlet store ?Order$/);
    expect(warnings).toContainEqual(expect.stringContaining("property 'text' of control 'help'"));
    expect(first.controller.getOwnerComponent()).toBe(first.instance);

    // The component's style sheet moves the button when it arrives.
    await expect.poll(() => getComputedStyle(first.view.getDomRef()!).paddingTop).toBe("16px");
    await click(first.view.byId("order")!.getDomRef()!);
    first.instance.destroy();
    // The extended controller is initialized before the extending one and left after it. The
    // second instance's calls are not in this list.
    expect(first.controller.calls).toEqual(["shop init", "outlet init", "outlet order", "outlet exit", "shop exit"]);
    // The second instance keeps the customizing active, so a lookup without an owner finds it. The
    // destroyed instance's id no longer leads to a component, so a lookup for that id finds
    // nothing.
    expect(CustomizingConfiguration.getViewReplacement("demo.shop.About")).toBeDefined();
    expect(CustomizingConfiguration.getViewReplacement("demo.shop.About", first.instance.getId())).toBeUndefined();

    second.instance.destroy();
    // With no outlet left, the same view shows its own offers and Help again, and the outlet's
    // controller is not involved.
    const original = start("demo.shop");
    flush();
    expect(original.text()).toMatch(/No offers ?Since 1990 ?Order Help$/);
    expect(original.controller.calls).toEqual(["shop init"]);
  });

  it.each([
    ["demo.outlet", /^a ?Half price ?Note ?b ?Half price ?Note$/],
    ["demo.shop", /^a ?Secret ?No offers ?Note ?b ?Secret ?No offers ?Note$/],
  ])("%s decides about the HTML in its rows, where the ids of fragments are each row's own", (name, expected) => {
    logged("warning");
    // Both components run in either case, so the outlet's customizing is active even while the
    // shop's rows are built. Only the owner can then make the difference.
    const owners = { "demo.outlet": start("demo.outlet"), "demo.shop": start("demo.shop") };
    const { instance } = owners[name as keyof typeof owners];
    // Creating the view as the component's owner scope is what ties it, and the rows made from it,
    // to that component's customizing.
    const view = instance.runAsOwner(() => createView({ id: "rows", type: "XML", viewName: "demo.shop.Rows" }));
    render(view.setModel(new JSONModel(["a", "b"])));

    expect(visibleText(view.getDomRef())).toMatch(expected);
    const ids = Array.from(view.getDomRef()!.querySelectorAll("[id]"), ({ id }) => id);
    // The set drops repeated ids, so the lists differ as soon as two rows share one.
    expect(ids).toEqual([...new Set(ids)]);
    const labels = Array.from(view.getDomRef()!.querySelectorAll("label"));
    // Each label has to point to the element of its own row: the first leads to "a", the second to
    // "b".
    expect(labels.map(({ htmlFor }) => document.getElementById(htmlFor)!.textContent)).toEqual(["a", "b"]);
  });

  it("is not customized on a page that switches customizing off", async () => {
    // Needs a fresh frame, since the switch is read once, when the customizing module loads.
    const frame = await bootFrame({
      config: {
        resourceRoots,
        rootComponent: "demo.outlet",
        "xx-rootComponentNode": "content",
        disableCustomizing: "true",
      },
    });
    // The outlet falls back to the shop's own text, where its customizing would show "Half price".
    expect(visibleText(frame.document.body)).toContain("No offers");
  });

  it.each([true, false])("comes from its preload bundle in one request (async: %s)", async (async) => {
    const frame = await bootFrame({ config: { componentPreload: "async" } });
    const create = getObject<typeof component>("qel.ui.component", undefined, frame.window)!;
    const config = { name: "demo.classic", url: "/services/bundled/classic", settings: { greeting: "Hi" } };
    // With `async` the factory returns a promise, without it the instance itself.
    const instance = async ? await create({ ...config, async, asyncHints: { libs: ["qel.m"] } }) : create(config);

    const Container = frame.load("qel/ui/core/ComponentContainer");
    new Container({ component: instance.getId() }).placeAt("content");
    await expect.poll(() => visibleText(frame.document.body)).toBe("Tea shop: 7 in Bonn");
    expect(instance.getProperty("greeting")).toBe("Hi");
    // Compares the full list of requests below `/services/`, so a module fetched from there on its
    // own would fail the test.
    expect(requestsOf(frame.window).filter(({ path }) => path.startsWith("/services/"))).toEqual([
      { path: "/services/bundled/classic/Component-preload.js", status: 200 },
    ]);
  });

  it("fetches the bundles of the components that its hints name", async () => {
    // The longer entry sends `demo.classic` to the bundled service, although `demo` alone would
    // lead to the fixtures.
    const roots = JSON.stringify({ demo: FIXTURES, "demo.classic": "/services/bundled/classic" });
    const frame = await bootFrame({ config: { resourceRoots: roots, componentPreload: "async" } });
    const create = getObject<typeof component>("qel.ui.component", undefined, frame.window)!;
    // Loads the class of `demo.shop` only; the hint alone must cause the request for the other
    // component's bundle.
    await create.load({ name: "demo.shop", async: true, asyncHints: { components: ["demo.classic"] } });
    expect(requestsOf(frame.window)).toContainEqual({
      path: "/services/bundled/classic/Component-preload.js",
      status: 200,
    });
  });

  it("loads file by file when its bundle is missing", async () => {
    const frame = await bootFrame({ config: { resourceRoots, componentPreload: "sync" } });
    // Covers both ways to call: positional arguments, with the id in third place, return an
    // instance at once, and a configuration object with `async` returns a promise.
    expect(frame.core.createComponent("demo.classic", undefined, "one").getId()).toBe("one");
    expect((await frame.core.createComponent({ name: "demo.shop", id: "two", async: true })).getId()).toBe("two");
  });
});
