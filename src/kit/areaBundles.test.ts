/*
 * Boots the framework in a frame and checks which files the page requests when classes are loaded,
 * to pin down when an area's bundle is used and when a module comes from its own file. Most tests
 * load classes inside a helper that returns just the scripts requested meanwhile. Each test boots
 * a fresh frame, since bundles that have arrived stay registered in it.
 */
import { expect, it, vi } from "vitest";
import { bootFrame, type Frame, type FrameOptions } from "../../test/support/frame";
import { requestsOf } from "../../test/support/requests";

/**
 * The config is merged separately, so a test that passes its own config still gets the mobile
 * library unless it sets "libs" itself.
 */
const boot = (options: FrameOptions = {}) => bootFrame({ ...options, config: { libs: "qel.m", ...options.config } });

/** The scripts that `use` makes the page fetch, by their paths below the resource root. */
function fetchedBy({ window }: Frame, use: () => unknown): string[] {
  // The count covers requests of every kind, so the list must be cut at it before it is filtered
  // down to scripts.
  const before = requestsOf(window).length;
  use();
  const paths = requestsOf(window).map(({ path }) => path.replace("/www/resources/", ""));
  return paths.slice(before).filter((path) => path.endsWith(".js"));
}

it("fetches an area at the first use of one of its classes, and runs only what is required", async () => {
  const frame = await boot();
  expect(fetchedBy(frame, () => [frame.load("qel/m/Page"), frame.load("qel/m/List")])).toEqual([
    "qel/areas/everyday.js",
  ]);
  expect(fetchedBy(frame, () => frame.load("qel/m/Link"))).toEqual(["qel/areas/controls.js"]);
  // Label's script has arrived with the controls area, as the empty fetch below shows, but it has
  // not run yet.
  expect(frame.kit.isDeclared("qel.m.Label")).toBe(false);

  // Asking for the renderer as well shows that it needs no request of its own either.
  const useLabel = () => new (frame.load("qel/m/Label"))().getMetadata().getRenderer();
  expect(fetchedBy(frame, useLabel)).toEqual([]);
});

it("brings along the text field that a phone's select makes for its picker", async () => {
  const frame = await boot({ device: "phone" });
  const useSelect = () => new (frame.load("qel/m/Select"))().getPicker()?.getCustomHeader();
  expect(fetchedBy(frame, useSelect)).not.toContain("qel/areas/input.js");
  // InputBase is declared although the input area was not fetched for it, so it came along with
  // other code.
  expect(frame.kit.isDeclared("qel.m.InputBase")).toBe(true);
});

it.each([
  { query: "", fetched: [] },
  { query: "?qel-ui-debug=true", fetched: ["library.js", "messagebundle.properties"] },
])("has the mobile library and its English texts after fetching $fetched with '$query'", async ({ query, fetched }) => {
  const { core, window } = await boot({ query });
  expect(core.getLibraryResourceBundle("qel.m", "en").getText("PAGE_NAVBUTTON_TEXT")).toBe("Back");
  // Paths that do not match yield an empty array, which flatMap drops.
  const files = requestsOf(window).flatMap(({ path }) => /qel\/m\/((?:library|messagebundle).*)/.exec(path)?.[1] ?? []);
  expect(files).toEqual(fetched);
});

it("brings a class's library along with it", async () => {
  const frame = await boot();
  expect(fetchedBy(frame, () => frame.load("qel/ui/layout/VerticalLayout"))).toEqual(["qel/areas/layout-stack.js"]);
  expect(frame.core.getLoadedLibraries()).toHaveProperty(["qel.ui.layout"]);
});

it.each([{ query: "?qel-ui-debug=true" }, { query: "?qel-ui-preload=" }])(
  "fetches single files with %j",
  async (options) => {
    const frame = await boot(options);
    expect(fetchedBy(frame, () => frame.load("qel/m/Label"))).toEqual(["qel/m/Label.js"]);
  },
);

it("takes a module from the path that is registered for it, although its area has arrived", async () => {
  const frame = await boot();
  frame.kit.registerModulePath("qel.m.Label", "/files/src/kit/fixtures/shop/prices");
  // Link brings the controls area, which also holds Label. The registered path must still win over
  // that script.
  frame.load("qel/m/Link");
  expect(frame.load("qel/m/Label")).toEqual({ tea: 3 });
});

it.each([
  ["missing", "/www/none.js"],
  ["answered by a start page", "/www/index.html"],
])("asks once for a bundle that is %s, and goes on with single files", async (_, substitute) => {
  const frame = await boot();
  // Button loads before requests are diverted, so its own bundle can still arrive.
  frame.load("qel/m/Button");
  const { prototype } = frame.window.XMLHttpRequest;
  const { open } = prototype;
  vi.spyOn(prototype, "open").mockImplementation(function (this: XMLHttpRequest, method, url, async) {
    open.call(this, method, String(url).includes("/areas/") ? substitute : url, async);
  });
  const fetched = fetchedBy(frame, () => [frame.load("qel/m/Label"), frame.load("qel/m/ToggleButton")]);
  // The missing script ends in ".js" and would show up here, while the start page is already
  // filtered out by its ending.
  expect(fetched.filter((path) => path !== substitute)).toEqual(["qel/m/Label.js", "qel/m/ToggleButton.js"]);
  // Two modules are loaded but the bundle is requested once, because an area counts as fetched
  // even when its request fails.
  expect(requestsOf(frame.window).filter(({ path }) => path === substitute)).toHaveLength(1);
});
