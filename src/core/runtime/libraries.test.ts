/*
 * Tests library loading in real frames, and the lazy stubs mostly in the window of the test
 * itself. The fixture libraries are served under the `demo` prefix, either through a URL passed to
 * `loadLibrary` or through `config`. Objects of a frame have to be looked up in that frame's
 * window, which is why `getObject` often gets a third argument.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { requestsOf } from "../../../test/support/requests";
import { isA } from "../../base/classes";
import BaseObject from "../../base/Object";
import { getCore } from "../../kit/core";
import { registerPreloadedModules } from "../../kit/modules";
import { getObject } from "../../kit/objects";
import type Control from "../Control";
import type Element from "../Element";
import { isLazyStub, lazyRequire } from "./lazyStubs";

const FIXTURES = "/files/src/core/runtime/fixtures";
/**
 * Maps the prefix `demo` to the fixture folder, so "demo.legacy" is found without a URL of its
 * own.
 */
const config = { resourceRoots: JSON.stringify({ demo: FIXTURES }) };

describe("libraries", () => {
  it("loads one from a URL, once: its sheet is linked, its control is fetched on first use", async () => {
    const { core, window, document } = await bootFrame();
    const added = vi.fn();
    core.attachLibraryChanged((event) => added(event.getParameter("name")));
    // A function rather than a value, because the requests are counted before and after the first
    // use of the control.
    const lampRequests = () => requestsOf(window).filter(({ path }) => path.endsWith("/Lamp.js"));

    const library = core.loadLibrary("demo.lights", `${FIXTURES}/lights`);
    // The second call needs no URL: it returns the very object of the first, and the event has
    // been fired only once.
    expect(core.loadLibrary("demo.lights")).toBe(library);
    expect(library).toMatchObject({ version: "2.0.0", controls: ["demo.lights.Lamp"], elements: [] });
    expect(added.mock.calls).toEqual([["demo.lights"]]);
    await expect.poll(() => getComputedStyle(document.body).getPropertyValue("--lights")).toBe("day");
    // The library already names its control, but the file of the control has not been requested
    // yet.
    expect(lampRequests()).toHaveLength(0);

    const Lamp = getObject<new (settings: object) => Control>("demo.lights.Lamp", undefined, window)!;
    // The constructor is a stub that loads the class synchronously, so the property can be read at
    // once. Only the record of the request is polled for.
    expect(new Lamp({ lit: true }).getProperty("lit")).toBe(true);
    await expect.poll(lampRequests).toHaveLength(1);
  });

  it("reads library.properties for a module that does not declare its library, and loads what that depends on", async () => {
    const { core, document } = await bootFrame({ config });
    expect(core.loadLibrary("demo.legacy")).toMatchObject({
      version: "0.9",
      controls: ["demo.legacy.Candle"],
      elements: ["demo.legacy.Wick"],
    });
    const linked = Array.from(document.querySelectorAll("link"), ({ id }) => id.replace("qel-ui-theme-", ""));
    // The sheet of "demo.lights" stands before that of "demo.legacy", which depends on it, so
    // rules of the dependent library come later in the cascade.
    expect(linked).toEqual(["qel.ui.core", "demo.lights", "demo.legacy"]);
  });

  it("loads none of several libraries when one preload bundle is missing", async () => {
    const { core } = await bootFrame({ config });
    // The promise is rejected without a value. "demo.lights" is then absent although it can be
    // loaded, as the call with that name alone shows.
    await expect(core.loadLibraries(["demo.lights", "demo.legacy"])).rejects.toBeUndefined();
    expect(core.getLoadedLibraries()).not.toHaveProperty(["demo.lights"]);
    await core.loadLibraries(["demo.lights"]);
    expect(core.getLoadedLibraries()).toHaveProperty(["demo.lights"]);
  });

  it("keeps one message bundle per library and locale", () => {
    const core = getCore();
    // Without arguments the method means the core library and the current locale, here "en-US".
    // `toBe` checks that both calls return one and the same bundle.
    expect(core.getLibraryResourceBundle()).toBe(core.getLibraryResourceBundle("qel.ui.core", "en-US"));
    const swiss = core.getLibraryResourceBundle(undefined, "de-CH");
    expect([swiss.getText("YES"), swiss.getText("FileSize.Kilobyte", [2])]).toEqual(["Ja", "2 KB"]);
  });
});

it("has the base classes themselves from the start, so that a page can add to them", async () => {
  const { window } = await bootFrame();
  const baseClass = <Class>(name: string) => getObject<Class>(`qel.ui.core.${name}`, undefined, window)!;
  Object.assign(baseClass<typeof Control>("Control").prototype, { hello: () => "Hello" });
  const icon = baseClass<typeof Element>("Element").create({ Type: "qel.ui.core.Icon" });
  expect(icon).toMatchObject({ hello: expect.any(Function) });
});

describe("lazy stubs", () => {
  // Registers `body` as the source of a module and puts a stub under its global name. The body
  // does not run before the stub is used.
  function stubFor(name: string, body: () => unknown): typeof BaseObject {
    registerPreloadedModules({ modules: { [`lazy/${name}.js`]: body } });
    lazyRequire(`lazy/${name}`, "new extend getMetadata");
    return getObject<typeof BaseObject>(`lazy.${name}`)!;
  }

  it("go on acting as the class for a caller that kept one", () => {
    const construct = vi.fn();
    const Kept = stubFor("Kept", () => BaseObject.extend("lazy.Kept", { constructor: construct }));
    // Type checks against a stub give false without loading the module, so the name still holds
    // the stub afterwards.
    expect(new BaseObject() instanceof Kept).toBe(false);
    expect(isA(new BaseObject(), "lazy.Kept")).toBe(false);
    expect(isLazyStub(getObject("lazy.Kept"))).toBe(true);

    // `extend` loads the module and gives the kept stub the prototype of the real class.
    const Derived = Kept.extend("lazy.Derived", {
      constructor: function (this: BaseObject) {
        // Here `this` is already an instance of the loaded class, so the stub applies the real
        // constructor to it instead of creating a second object. That is why `construct` has run
        // once, on `derived`.
        Reflect.apply(Kept, this, []);
      },
    });
    const derived = new Derived();
    expect(construct.mock.contexts).toHaveLength(1);
    expect(construct.mock.contexts[0]).toBe(derived);
    expect(derived instanceof Kept && new Kept() instanceof Kept).toBe(true);

    // Announcing a loaded class again must not cover it or its methods with stubs.
    lazyRequire("lazy.Kept", "new extend");
    expect(isLazyStub(getObject("lazy.Kept")) || isLazyStub(getObject("lazy.Kept.extend"))).toBe(false);
  });

  it("fail when the module does not replace them", () => {
    // The module runs but defines nothing, so the stub finds itself still in place and throws
    // instead of calling itself forever.
    const Hollow = stubFor("Hollow", () => {});
    expect(() => new Hollow()).toThrow("stub 'lazy.Hollow'has not been replaced by module 'lazy.Hollow'");
    expect(() => Hollow.getMetadata()).toThrow("stub 'lazy.Hollow.getMetadata' has not been replaced");
  });
});
