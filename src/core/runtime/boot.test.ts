/*
 * Boots the framework in frames, with a page body, settings, query or user agent chosen by the
 * test, and then checks what the page shows, what it requested and in which order things ran. The
 * last group uses the core of the page that runs the tests instead, so what it registers there is
 * taken off again. A frame has globals and classes of its own, so they are looked up in the
 * frame's window and not in that of the test.
 */
import { describe, expect, it, vi } from "vitest";
import { bootstrapScript, frameworkOf } from "../../../test/support/boot";
import { bootFrame } from "../../../test/support/frame";
import { requestsOf } from "../../../test/support/requests";
import { getCore } from "../../kit/core";
import { getObject } from "../../kit/objects";
import Core from "../Core";
import { PUBLIC_METHODS } from "./coreInterface";
import Global from "./Global";

const FIXTURES = "/files/src/core/runtime/fixtures";
/**
 * The setting is passed as JSON text. It maps the prefix "demo", so the library "demo.lights" is
 * found among the fixtures instead of below the resource root.
 */
const resourceRoots = JSON.stringify({ demo: FIXTURES });

describe("a plain page", () => {
  // The script runs while the page is parsed, hence before the core is initialised. Each rendering
  // raises a counter on the window, and the focus info carries the caret position across the
  // exchange of the input element.
  const body = `<div id="content"></div><script>
    qel.ui.core.Control.extend("demo.Field", {
      metadata: { properties: { label: "string" } },
      renderer: function (rm, field) {
        window.renderings = (window.renderings || 0) + 1;
        rm.write("<input value='some text'");
        rm.writeControlData(field);
        rm.writeAttributeEscaped("title", field.getLabel());
        rm.write(">");
      },
      getFocusInfo: function () { return { id: this.getId(), caret: this.getDomRef().selectionStart }; },
      applyFocusInfo: function (info) { this.focus(); this.getDomRef().setSelectionRange(info.caret, info.caret); },
      onclick: function () { for (var i = 1; i <= 10; i++) this.setLabel("change " + i); },
    });
    window.wasInitialized = qel.ui.getCore().isInitialized();
    new demo.Field("field").placeAt("content");
  </script>`;

  it("renders its own control, placed before the initialisation, once for ten changes and with the caret kept", async () => {
    const { window, document } = await bootFrame({ body });
    const field = () => document.querySelector("input")!;
    expect(window).toMatchObject({ wasInitialized: false, renderings: 1 });

    field().focus();
    // Position 4 lies inside the nine characters of "some text", so a new input with its caret at
    // either end would not pass.
    field().setSelectionRange(4, 4);
    field().click();
    // The rendering follows the click later, so the title is polled. The counter then stands at 2:
    // one initial rendering and one for all ten labels.
    await expect.poll(() => field().title).toBe("change 10");
    expect(getObject("renderings", undefined, window)).toBe(2);
    expect(document.activeElement).toBe(field());
    expect(field().selectionStart).toBe(4);
  });

  it("needs the script, one style sheet and one message bundle", async () => {
    // A text is read before the requests are compared, so the bundle is in the list even if the
    // start alone does not load it. The comparison covers the whole list, so one request more or a
    // different order fails.
    const { window, core } = await bootFrame({ body });
    expect(core.getLibraryResourceBundle().getText("BUSY_TEXT")).toBe("Please wait");
    await expect
      .poll(() => requestsOf(window))
      .toEqual([
        { path: "/www/resources/qel-ui-core.js", status: 200 },
        { path: "/www/resources/qel/ui/core/themes/qel_frostline/library.css", status: 200 },
        { path: "/www/resources/qel/ui/core/messagebundle.properties", status: 200 },
      ]);
  });

  it("has its root element and its body marked", async () => {
    // The string also names AppleWebKit and Safari, but the expected result is Chrome 33, as
    // "cr33", on "Android4.4".
    const userAgent = "Mozilla/5.0 (Linux; Android 4.4; Phone) AppleWebKit/537.36 Chrome/33.0.0.0 Mobile Safari/537.36";
    const { document } = await bootFrame({ userAgent, config: { rtl: "true" } });
    const root = document.documentElement;
    expect([...root.classList]).toEqual(expect.arrayContaining(["qelUiTheme-qel_frostline", "qel-android"]));
    expect([root.dataset.qelUiBrowser, root.dataset.qelUiOs]).toEqual(["cr33", "Android4.4"]);
    expect([root.lang, root.dir, document.body.role]).toEqual(["en-US", "rtl", "application"]);
  });
});

describe("start-up", () => {
  it("waits for a boot task, even a failing one, and then goes through its steps in order", async () => {
    // The listener is attached before the plugin is registered, yet the plugin is expected to run
    // first, so the order comes from the start-up and not from the registration. Passing false to
    // finishTask reports the boot task as failed.
    const body = `<div id="side"></div><script>
      var core = qel.ui.getCore();
      steps.push("script, libraries: " + Object.keys(core.getLoadedLibraries()));
      try { core.getCurrentFocusedControlId(); } catch (error) { steps.push(error.message); }
      core.attachInit(function () { steps.push("listener, locked: " + core.isLocked()); });
      core.registerPlugin({ startPlugin: function (_, duringInit) { steps.push("plugin " + duringInit); } });
      addEventListener("DOMContentLoaded", function () { finishTask(false); });
    </script>`;
    const steps: string[] = [];
    const { core } = await bootFrame({
      body,
      config: { areas: "side", onInit: "steps.push('hook, area: ' + core.getUIArea('side').getId())" },
      prepare(view) {
        // The array itself is shared with the frame, so the page's script, the hook and the test
        // all append to one list.
        Object.assign(view, { steps });
        // The boot task only stores its callback on the window. The start-up therefore stays
        // pending until the page calls it on DOMContentLoaded.
        view["qel-ui-config"] = { "xx-bootTask": (finishTask: unknown) => Object.assign(view, { finishTask }) };
      },
    });
    // After the start attachInitEvent no longer calls its handler, so "too late" must be absent
    // below, while attachInit calls its own at once.
    core.attachInitEvent(() => steps.push("too late"));
    core.attachInit(() => steps.push(`at once, locked: ${core.isLocked()}`));
    expect(steps).toEqual([
      "script, libraries: ",
      "Core must be initialized",
      "plugin true",
      "hook, area: side",
      "listener, locked: true",
      "at once, locked: false",
    ]);
  });

  it("starts the page's cache buster and remote inspector", async () => {
    const { window, document } = await bootFrame({
      config: {
        appCacheBuster: "./",
        resourceRoots: JSON.stringify({ "qel.ui.core.AppCacheBuster": `${FIXTURES}/AppCacheBuster` }),
        weinreServer: FIXTURES,
        weinreId: "my phone",
      },
    });
    expect(window).toHaveProperty("cacheBusterBooted", true);
    expect(document.querySelector("script[src$='/target/target-script-min.js#my%20phone']")).not.toBeNull();
  });

  it("stays in force when the page loads a second copy, and leaves the page's own module loader alone", async () => {
    // A define function with an amd property is how scripts recognise an AMD loader. The mock
    // counts calls, and none may come from the framework.
    const define = Object.assign(vi.fn(), { amd: {} });
    const frame = await bootFrame({ prepare: (view) => void Object.assign(view, { define }) });
    // The spy sits on the frame's own console and only after the first start, so the single
    // warning expected belongs to what follows.
    const warn = vi.spyOn(frame.window.console, "warn").mockReturnValue();
    const second = bootstrapScript({ libs: "qel.m" });
    await new Promise((resolve) => {
      second.addEventListener("load", resolve);
      frame.document.body.append(second);
    });
    expect(new (frame.load("qel/m/Slider"))().getUIArea()).toBeNull();
    expect(frame.core).toBe(frameworkOf(frame.window).ui.getCore());
    expect([warn.mock.calls.length, define.mock.calls.length]).toEqual([1, 0]);
  });

  it("shows warnings and fresh sources in debug mode, and at any time what it ignores", async () => {
    const frame = await bootFrame({
      config: { resourceRoots: "{demo: 1}", "xx-componentPreload": "sync" },
      query: "?qel-ui-debug=true",
    });
    expect(frame.core.getConfiguration().getComponentPreload()).toBe("");
    expect(frame.kit.log.getLevel()).toBe(frame.kit.log.Level.WARNING);
    expect(frame.kit.log.getLogEntries()).toContainEqual(
      expect.objectContaining({ level: 1, message: "The setting 'resourceRoots' is ignored" }),
    );
  });

  it("constructs the configured application class", async () => {
    const body = `<script>
      qel.kit.declare("demo.Application");
      qel.ui.base.Object.extend("demo.Application");
    </script>`;
    const { core, window } = await bootFrame({ body, config: { application: "demo.Application" } });
    expect(core.getApplication()).toBeInstanceOf(getObject("demo.Application", undefined, window));
  });

  it.each([
    { config: { preload: "auto" }, query: "", preloads: 1 },
    { config: { preload: "async" }, query: "", preloads: 1 },
    { config: { preload: "sync" }, query: "?qel-ui-debug=true", preloads: 0 },
  ])("loads the core library first, with $config and '$query'", async ({ config, query, preloads }) => {
    const { core, window } = await bootFrame({ query, config: { ...config, resourceRoots, libs: "demo.lights" } });
    // Object.keys keeps the order of insertion for such names, so this proves that the core
    // library came first although only "demo.lights" is configured.
    expect(Object.keys(core.getLoadedLibraries())).toEqual(["qel.ui.core", "demo.lights"]);
    expect(requestsOf(window).filter(({ path }) => path.endsWith("-preload.js"))).toHaveLength(preloads);
  });

  it("fetches whole libraries in the load-all mode, and no module after them", async () => {
    const { window, load } = await bootFrame({ config: { "xx-loadAllMode": "true", libs: "qel.m" } });
    load("qel/m/Dialog");
    load("qel/ui/model/odata/v2/ODataModel");
    load("qel/ui/model/type/Float");
    // The pattern asks for a directory "qel", which leaves out the boot script "qel-ui-core.js".
    // The three modules loaded above must add no request.
    const scripts = requestsOf(window).filter(({ path }) => /\/qel\/.*\.js$/.test(path));
    expect(scripts.map(({ path }) => path.split("/resources/")[1])).toEqual([
      "qel/ui/core/library-all.js",
      "qel/m/library-all.js",
    ]);
  });

  it.each([
    ["*,x", ["qel-ui-merged/themes/qel_frostline/library.css?l=demo.lights,qel.ui.core,x"]],
    ["!*", []],
  ])("links only the merged style sheet for preloadLibCss %s", async (preloadLibCss, sheets) => {
    const { document } = await bootFrame({ config: { preloadLibCss, resourceRoots, libs: "demo.lights" } });
    expect(Array.from(document.querySelectorAll("link"), ({ href }) => href.split("/resources/")[1])).toEqual(sheets);
  });
});

describe("what applications see", () => {
  it("is one facade with exactly the public methods", () => {
    const facade = getCore().getInterface();
    expect(Object.keys(facade)).toEqual(PUBLIC_METHODS);
    expect(getObject<() => object>("qel.ui.getCore")?.()).toBe(facade);
    // A constructor that returns an object replaces the new instance, so even "new Core()" can
    // yield the one facade.
    expect(new Core()).toBe(facade);
    expect(Core.M_EVENTS.UIUpdated).toBe("UIUpdated");
  });

  it("tells the version and finds resources", async () => {
    expect(Global.getVersionInfo("qel.ui.core")?.version).toBe(Global.version);
    expect(Global.resource("", "a.json")).toBe("/www/resources/a.json");
    expect((await fetch(Global.resource("qel.ui.core", "themes/base/img/1x1.gif"))).ok).toBe(true);
  });

  it("starts a late plugin at once and stops it when it leaves", () => {
    const plugin = { startPlugin: vi.fn(), stopPlugin: vi.fn() };
    getCore().registerPlugin(plugin);
    // The second registration of the same plugin must have no effect: one start and one stop are
    // expected in the end.
    getCore().registerPlugin(plugin);
    getCore().unregisterPlugin(plugin);
    expect([plugin.startPlugin.mock.calls.length, plugin.stopPlugin.mock.calls.length]).toEqual([1, 1]);
  });
});
