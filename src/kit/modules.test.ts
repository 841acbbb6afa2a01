/*
 * Runs the module loader on fixture scripts below the `shop` prefix and checks paths, single runs,
 * failures, cycles and bundles. The loader's records and the globals outlive a test, so a script
 * that has run in one test does not run again in a later one. The syntax error test boots a frame
 * and works with that frame's loader instead.
 */
import { beforeAll, describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../test/support/frame";
import { logged } from "../../test/support/stage";
import { getModulePath, registerModulePath } from "./modulePaths";
import {
  declare,
  getAllDeclaredModules,
  isDeclared,
  loadJSResourceAsync,
  preloadModules,
  requireAsync,
  requireModule,
  requirePath,
} from "./modules";
import { getObject, setObject } from "./objects";

beforeAll(() => registerModulePath("shop", "/files/src/kit/fixtures/shop"));

describe("module paths", () => {
  it.each([
    ["paths.a.B", ".js", "/one/a/B.js"],
    ["paths.deep.B", ".properties", "/two/B.properties"],
    ["paths.deeper", "/", "/one/deeper/"],
    ["paths.deep", "/css/", "/two/css/"],
  ])("maps %s with %s by the longest prefix of whole segments", (name, suffix, url) => {
    // `paths.deep.B` takes the longer prefix and leaves `B`, hence `/two/B.properties`.
    // `paths.deeper` shares letters with `paths.deep` but not a whole segment, so it falls back to
    // `/one`.
    registerModulePath("paths", "/one");
    registerModulePath("paths.deep", "/two/");
    expect(getModulePath(name, suffix)).toBe(url);
  });
});

describe("the loader", () => {
  it("runs an application's modules and plain scripts once, and publishes on request", () => {
    requireModule("shop.cart.Cart", "shop.plain");
    expect(getObject("shop.cart.Cart")).toMatchObject({ prices: { tea: 3 }, kit: getObject("qel.kit") });
    // The script ran in the call above, so this only looks its value up and `runs` stays 1.
    expect(requirePath("shop/plain")).toEqual({ runs: 1 });
    expect(getAllDeclaredModules()).toContain("shop.cart.Cart");
  });

  it("names a missing or failing module, keeps the cause, and tries again later", () => {
    expect(() => requireModule({ modName: "shop.Gone", type: "view" })).toThrow(/shop\/Gone\.view\.js.*404/);
    expect(() => requireModule("shop.moody")).toThrow(
      expect.objectContaining({ message: expect.stringContaining("shop/moody.js"), cause: new Error("closed") }),
    );
    // A failed run drops the module's record, so the next request runs the script afresh, now with
    // `shop.open` set.
    expect(isDeclared("shop.moody")).toBe(false);
    setObject("shop.open", true);
    expect(requirePath("shop/moody")).toBe("welcome");
  });

  it("names modules that require each other", () => {
    const errors = logged("error");
    // `shop/left` is recorded before its script runs, so `shop/right` finds that record and gets
    // undefined instead of loading it again.
    expect(requirePath("shop/left")).toEqual({ right: { left: undefined } });
    expect(errors).toEqual([expect.stringContaining("shop/left > shop/right > shop/left")]);
  });

  it("has the browser name the line of a syntax error, once", async () => {
    const reported = vi.spyOn(window, "reportError").mockImplementation(() => undefined);
    const { kit, window: view } = await bootFrame({
      config: { resourceRoots: '{"shop": "/files/src/kit/fixtures/shop"}' },
    });
    const places: unknown[] = [];
    view.addEventListener("error", ({ filename, lineno }) => places.push([filename.split("/").at(-1), lineno]));
    // A failed module is forgotten, so the second attempt fails anew, yet the place may be
    // reported only once.
    for (let attempt = 0; attempt < 2; attempt++) expect(() => kit.require("shop.typo")).toThrow("shop/typo.js");
    expect(() => kit.require("shop.moody")).toThrow("closed");
    await expect.poll(() => places).toEqual([["typo.js", 2]]);
    expect(reported).toHaveBeenCalledOnce();
  });

  it("follows a path that is registered for one module", () => {
    // The prefix is the whole name, so the folder's closing slash is cut off and `.js` follows
    // `prices`.
    registerModulePath("tariff", "/files/src/kit/fixtures/shop/prices");
    expect(requirePath("tariff")).toEqual({ tea: 3 });
  });

  it("loads nothing for a declared name", () => {
    declare({ modName: "shop.Inline", type: "view" }, false);
    expect(() => requireModule({ modName: "shop.Inline", type: "view" })).not.toThrow();
  });

  it("calls back later in the asynchronous form", async () => {
    const onLoaded = vi.fn();
    // Loading waits for a timeout even when the module has run already, so the callback cannot
    // have come by the next line.
    requireAsync(["shop/plain"], onLoaded);
    expect(onLoaded).not.toHaveBeenCalled();
    await expect.poll(() => onLoaded.mock.calls).toEqual([[{ runs: 1 }]]);
  });

  it("keeps a bundle's modules until they are required, and fails the task of a missing bundle", () => {
    // The task id 0 counts as a task, because the loader compares it with undefined before it
    // reports the finish.
    const tasks = { startTask: () => 0, finishTask: vi.fn() };
    preloadModules("shop.library-preload", false, tasks);
    preloadModules("shop.none-preload", false, tasks);
    expect(tasks.finishTask.mock.calls.map(([, success]) => success)).toEqual([true, false]);
    expect([isDeclared("shop.Till"), isDeclared("shop.Till", true)]).toEqual([false, true]);
    expect(requirePath("shop/Till")).toBe("till");
  });

  it("rejects for a missing script unless errors are to be ignored", async () => {
    await expect(loadJSResourceAsync("shop/none.js")).rejects.toThrow("shop/none.js");
    await expect(loadJSResourceAsync("shop/none.js", true)).resolves.toBeUndefined();
  });
});
