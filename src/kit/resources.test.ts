import { describe, expect, it, vi } from "vitest";
import { getCore } from "./core";
import { sjax, syncGetJSON } from "./http";
import { includeStyleSheet } from "./includes";
import { loadResource } from "./loadResource";
import { registerModulePath } from "./modulePaths";
import { registerPreloadedModules } from "./modules";
import { parseProperties, properties } from "./properties";
import { resources } from "./resources";

const FOLDER = "/files/src/kit/fixtures/texts/";
const url = `${FOLDER}app.properties`;

/** Each call of the result gives the files requested since the call before. */
function watchRequests(): () => string[] {
  const open = vi.spyOn(XMLHttpRequest.prototype, "open");
  return () => open.mock.calls.splice(0).map(([, address]) => String(address).replace(FOLDER, ""));
}

describe("loading", () => {
  registerModulePath("texts", FOLDER);

  it("parses by extension and prefers what a bundle brought", async () => {
    registerPreloadedModules({ modules: { "texts/Main.view.xml": "<View/>" } });
    expect(loadResource("texts/data.json")).toEqual({ answer: 42 });
    expect(await loadResource({ url: `${FOLDER}data.json?v=1`, async: true })).toEqual({ answer: 42 });
    expect(loadResource<Document>("texts/Main.view.xml").documentElement.tagName).toBe("View");
  });

  it.each([
    ["texts/missing.json", "404"],
    ["texts/broken.xml", "SyntaxError"],
  ])("reports the failure of %s", async (name, cause) => {
    const message = new RegExp(`${name}.*${cause}`);
    expect(() => loadResource(name)).toThrow(message);
    expect(loadResource(name, { failOnError: false })).toBeNull();
    await expect(loadResource(name, { async: true })).rejects.toThrow(message);
  });

  it("reads a properties file as plain text, whatever type the server names", () => {
    const override = vi.spyOn(XMLHttpRequest.prototype, "overrideMimeType");
    properties({ url });
    expect(override).toHaveBeenCalledWith("text/plain");
  });

  it("answers a failed synchronous request without throwing", () => {
    expect(syncGetJSON(`${FOLDER}data.json`)).toEqual({ success: true, data: { answer: 42 } });
    expect([syncGetJSON(url).success, sjax({ url: "http://127.0.0.1:1/" }).success]).toEqual([false, false]);
  });

  it("keeps one style sheet per id and marks how its loading ended", async () => {
    const readiness = () => [...document.querySelectorAll("#sheet")].map((link) => link.getAttribute("qel-ui-ready"));
    includeStyleSheet("data:text/css,", "sheet");
    await expect.poll(readiness).toEqual(["true"]);
    includeStyleSheet(`${FOLDER}missing.css`, "sheet");
    await expect.poll(readiness).toEqual(["false"]);
  });
});

describe("properties files", () => {
  it.each([
    ["a=b\rc : d\r\ne\tf\n  g", { a: "b", c: "d", e: "f", g: "" }],
    ["a:=b\nc = d = e ", { a: "=b", c: "d = e " }],
    ["   # note \\\n! note\n \t\na=1", { a: "1" }],
    [String.raw`k\:e\ y = \u00e4\n\\\#`, { "k:e y": "ä\n\\#" }],
    ["a = x\\\n   #y\\\\\nb=z\\", { a: "x#y\\", b: "z" }],
  ])("reads %j", (text, expected) => {
    expect(parseProperties(text).mProperties).toEqual(expected);
  });

  it("refuses an incomplete escape", () => {
    expect(() => parseProperties(String.raw`a=\u00e`)).toThrow(String.raw`Incomplete Unicode Escape '\u00e'`);
  });

  it("lists each key once and treats every name alike", () => {
    const bag = parseProperties("a=1\n__proto__=p\na=2").clone();
    expect(bag.getKeys()).toEqual(["a", "__proto__"]);
    expect(["a", "__proto__", "toString"].map((key) => bag.getProperty(key))).toEqual(["2", "p", null]);
  });

  it("takes a missing file for empty only when synchronous", async () => {
    expect(properties({ url: `${FOLDER}missing.properties` }).getKeys()).toEqual([]);
    await expect(properties({ url: `${FOLDER}missing.properties`, async: true })).rejects.toThrow("404");
  });
});

describe("resource bundles", () => {
  it("requests each fallback file once, and only when a key leads to it", () => {
    const requested = watchRequests();
    const bundle = resources({ url, locale: "de-CH" });
    expect(requested()).toEqual(["app_de_CH.properties"]);
    expect([bundle.getText("GREETING"), requested()]).toEqual(["Grüezi", ["app_de.properties"]]);
    expect([bundle.getText("RAW"), requested()]).toEqual(["Raw", ["app_en.properties", "app.properties"]]);
    expect([bundle.getText("Hello {0}", ["x"]), requested()]).toEqual(["Hello x", []]);
  });

  it("formats only when given values", () => {
    const bundle = resources({ url, locale: "" });
    const texts = [undefined, [], ["x"], 0].map((args) => bundle.getText("OWNER", args));
    expect(texts).toEqual(["It''s {0}", "It's {0}", "It's x", "It's 0"]);
  });

  it("lets the custom bundle added last win, and says where a text came from", () => {
    const bundle = resources({ url, locale: "en" });
    const custom = `${FOLDER}custom.properties`;
    bundle._enhance(resources({ url, locale: "de" }));
    bundle._enhance(resources({ url: custom, locale: "en", includeInfo: true }));
    const text = bundle.getText("GREETING");
    expect([`${text}!`, bundle.getText("RAW")]).toEqual(["Custom!", "Raw"]);
    expect(text).toHaveProperty("originInfo", {
      source: "Resource Bundle",
      url: custom,
      locale: "en",
      key: "GREETING",
    });
  });

  it.each([
    ["missing", "de-AT"],
    ["malformed", "de-LI"],
  ])("is created asynchronously even when its own file is %s, and then passes that over", async (_, locale) => {
    const bundle = await resources({ url, locale, async: true });
    const requested = watchRequests();
    expect([bundle.getText("GREETING"), requested()]).toEqual(["Grüezi", ["app_de.properties"]]);
  });

  it("refuses an unknown file type at once, also when asynchronous", () => {
    expect(() => resources({ url: "texts.xml", async: true })).toThrow("(should be one of .properties,.zuvtextbundle)");
  });

  it("requests only supported languages", () => {
    vi.spyOn(getCore().getConfiguration(), "getSupportedLanguages").mockReturnValue(["zh-TW", "en"]);
    const requested = watchRequests();
    resources({ url: `${url}?v=3`, locale: "zh-HK" }).getText("RAW");
    expect(requested()).toEqual(["app_zh_TW.properties?v=3", "app_en.properties?v=3"]);
  });

  it("tells a text service the language", () => {
    const requested = watchRequests();
    const header = vi.spyOn(XMLHttpRequest.prototype, "setRequestHeader");
    resources({ url: `${FOLDER}app.zuvtextbundle?a=1#top`, locale: "zh-Hant" });
    expect(requested()).toEqual(["app.zuvtextbundle?a=1&qel-language=ZT#top"]);
    expect(header).toHaveBeenCalledWith("Accept-Language", "zh-TW");
  });

  it.each([
    ["zh-HK", ["zh_HK", "zh_TW", "zh", "en", ""]],
    ["zh-Hans", ["zh_CN", "zh", "en", ""]],
    ["he-IL", ["iw_IL", "iw", "en", ""]],
    ["sr-Latn", ["sh", "en", ""]],
    ["nb", ["no", "en", ""]],
    ["en-US-x-qelpsd", ["en_US_qelpsd", "en_US", "en", ""]],
    ["../secret", ["en", ""]],
  ])("falls back from %s", (locale, chain) => {
    expect(resources._getFallbackLocales(locale)).toEqual(chain);
  });
});
