/*
 * Checks theme changes, style sheet links and theme parameters in a page that is booted in a frame
 * for each test. `bootThemed` starts the page and waits for its first theme; a test then applies a
 * theme or loads a library, and reads the outcome from computed custom properties, link addresses
 * and `Parameters`. Sheets load asynchronously, so tests that need the new rules await
 * `themeChanged` first.
 */
import { describe, expect, it, vi } from "vitest";
import { OLD_BROWSERS } from "../../../test/support/devices";
import { bootFrame } from "../../../test/support/frame";
import { requestsOf } from "../../../test/support/requests";

const FIXTURES = "/files/src/core/runtime/fixtures";
const THEME_ROOT = `${FIXTURES}/themes`;

/**
 * A test that passes its own `resourceRoots` replaces the default, and with it the place where
 * `demo` libraries are found.
 */
async function bootThemed(config: Record<string, string> = {}, userAgent?: string) {
  const frame = await bootFrame({
    userAgent,
    config: { resourceRoots: JSON.stringify({ demo: FIXTURES }), ...config },
  });
  const { core, document, load } = frame;
  // A busy machine must not make the check give up.
  load("qel/ui/Global")._maxThemeCheckCycles = 5000;
  await expect.poll(() => core.isThemeApplied()).toBe(true);
  return {
    ...frame,
    Parameters: load("qel/ui/core/theming/Parameters"),
    ruleOf: (name: string) => getComputedStyle(document.body).getPropertyValue(`--${name}`),
    links: () =>
      Object.fromEntries(Array.from(document.querySelectorAll("link"), (link) => [link.id, link.getAttribute("href")])),
    // Listens only from the call on. Calling it after `applyTheme` works because the event waits
    // for the new sheets; with the check switched off it would come too late.
    themeChanged: () => new Promise((resolve) => core.attachThemeChanged(resolve)),
  };
}

describe("applyTheme", () => {
  it("swaps all links, and tells elements and listeners once, when the new rules and parameters hold", async () => {
    const { core, document, load, Parameters, ruleOf, themeChanged } = await bootThemed({ libs: "demo.lights" });
    const seen: unknown[] = [];
    const look = () => seen.push([ruleOf("core"), ruleOf("lights"), Parameters.get("lampGlow")]);
    // One entry comes from this delegate and one from the core's listener, so two equal entries
    // mean that each was told once, after the new values held.
    new (load("qel/ui/core/Element"))().addDelegate({ onThemeChanged: look });
    core.attachThemeChanged(look);
    expect(Parameters.get("lampGlow")).toBe("yellow");

    core.applyTheme("night", THEME_ROOT);
    expect(core.isThemeApplied()).toBe(false);
    await themeChanged();
    // Applying the present theme again must not add a third entry.
    core.applyTheme("night");

    expect(seen).toEqual([
      ["night", "night", "blue"],
      ["night", "night", "blue"],
    ]);
    expect(document.documentElement.className.match(/qelUiTheme-\w+/g)).toEqual(["qelUiTheme-night"]);
    expect(core.getConfiguration().getTheme()).toBe("night");
  });

  it("does not take the old sheet's parameters for the new theme's while that is loading", async () => {
    const { core, Parameters } = await bootThemed();
    core.applyTheme("night", THEME_ROOT);
    expect(Parameters.get("qelBrandColor")).toBe("navy");
  });

  it("keeps variants, own files and the direction, and prefers a library's own root", async () => {
    // The empty key covers libraries without a root of their own, here the core's. One root ends
    // in a slash and the other does not, yet both must be joined with a single one.
    const themeRoots = JSON.stringify({ other: { "": "/all", "demo.lights": "/own/" } });
    const { core, links, themeChanged } = await bootThemed({ rtl: "true", themeRoots });
    core.includeLibraryTheme("demo.lights", "X");
    // The name after the colon stands for the file `print.css`, which gets no `-RTL`, whereas the
    // variant `X` above becomes part of `libraryX-RTL.css`.
    core.includeLibraryTheme("demo.lights:print");
    core.applyTheme("other");
    expect(links()).toEqual({
      "qel-ui-theme-qel.ui.core": `${location.origin}/all/qel/ui/core/themes/other/library-RTL.css`,
      "qel-ui-theme-demo.lights-[X]": `${location.origin}/own/demo/lights/themes/other/libraryX-RTL.css`,
      "qel-ui-theme-demo.lights:print": `${location.origin}/own/demo/lights/themes/other/print.css`,
    });
    // Sheets that fail to load end the check as well.
    await themeChanged();
  });

  it("waits for the custom sheet that a theme asks for, and removes it with the theme", async () => {
    const { core, links, ruleOf, themeChanged } = await bootThemed();
    core.applyTheme("branded", THEME_ROOT);
    await themeChanged();
    expect(ruleOf("core")).toBe("branded");

    core.applyTheme("night", THEME_ROOT);
    await themeChanged();
    expect(links()).not.toHaveProperty("qel-ui-core-customcss");
  });

  it("still fires, at once, while the check is switched off", async () => {
    const { core, load } = await bootThemed();
    const changed = vi.fn();
    core.attachThemeChanged(changed);
    load("qel/ui/Global")._maxThemeCheckCycles = 0;
    core.loadLibrary("demo.lights");
    expect(changed).not.toHaveBeenCalled();
    core.applyTheme("night", THEME_ROOT);
    expect(changed).toHaveBeenCalledOnce();
  });
});

it("yields to the page's own values for its tokens, although its sheet comes later", async () => {
  const { document, ruleOf } = await bootThemed();
  const style = document.createElement("style");
  style.textContent = ":root { --qel-accent: green }";
  // Placed ahead of the library's link, this rule would lose to a later one of equal weight, so
  // its winning shows that the library's tokens weigh less.
  document.head.prepend(style);
  expect(ruleOf("qel-accent")).toBe("green");
  expect(ruleOf("qel-text")).toMatch(/^#/);
});

it("continues a sheet that reaches an old browser's rule limit, and waits for the continuation", async () => {
  const userAgent = OLD_BROWSERS.explorer9;
  const { core, document, links } = await bootThemed({}, userAgent);
  const sheet = document.querySelector("link")!.sheet!;
  while (sheet.cssRules.length < 4095) sheet.insertRule("a {}", sheet.cssRules.length);

  // No library is named, so the call only has the style sheets checked again, which is when the
  // full sheet gets its continuation.
  void core.loadLibraries([], { async: false });
  expect(links()["qel-ui-theme-qel.ui.core-ie9_1"]).toMatch(/\/library_ie9_1\.css$/);
  expect(core.isThemeApplied()).toBe(false);
});

describe("theme parameters", () => {
  it("come from the style sheet itself, without a request", async () => {
    const { window, Parameters } = await bootThemed();
    expect(Parameters.get("qel.ui.core.Any:qelUiGlobalLogo")).toBe("none");
    expect(Parameters.get("toString")).toBeUndefined();
    // The change must stay in the returned object and not show in the next lookup.
    Parameters.get().qelUiGlobalLogo = "changed";
    expect(Parameters._getThemeImage()).toBeUndefined();
    expect(Parameters._getThemeImage(null, true)).toBe("/www/resources/qel/ui/core/themes/base/img/1x1.gif");
    expect(requestsOf(window).filter(({ path }) => path.endsWith(".json"))).toEqual([]);
  });

  it("of a later library are merged in from its file, with relative URLs resolved", async () => {
    const { core, Parameters } = await bootThemed();
    expect(Parameters.get("lampGlow")).toBeUndefined();
    core.loadLibrary("demo.lights");
    expect(Parameters._getThemeImage("lampImage")).toBe(`${FIXTURES}/lights/themes/img/lamp.png`);
    // An address that begins with a slash stays as it is, while the relative one above is resolved
    // to the library's `themes` folder.
    expect(Parameters.get("lampLogo")).toBe("url('/logo.png')");

    Parameters._setOrLoadParameters({ "demo.lights": { lampGlow: "green" } });
    // With `true`, values set by hand outlast the reset, so `lampGlow` stays green; the plain
    // reset below drops them and yellow returns.
    Parameters.reset(true);
    expect(Parameters.get()).toMatchObject({ lampGlow: "green", qelUiGlobalLogo: "none" });
    Parameters.reset();
    expect(Parameters.get("lampGlow")).toBe("yellow");
  });
});
