/*
 * Checks how settings from different sources are combined and how later changes are announced.
 * Most tests build a `Configuration` directly from two maps, one for the page and one for the URL,
 * with a mock in place of the core. Two tests boot a real frame instead, because they need script
 * attributes, the query string or a rendered document.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import Configuration from "./Configuration";
import { sourceKey } from "./settings";

type Values = Record<string, unknown>;

/**
 * Keys pass through `sourceKey`, so tests can write them in their usual spelling. `announce`
 * records what the configuration would tell the core.
 */
function configure(page: Values, url: Values = {}) {
  const toSource = (values: Values) => new Map(Object.entries(values).map(([key, value]) => [sourceKey(key), value]));
  const announce = vi.fn();
  const sources = { page: toSource(page), url: toSource(url) };
  return { configuration: new Configuration({ fireLocalizationChanged: announce }, sources), announce };
}

describe("sources", () => {
  // `originInfo` comes from the global object alone. `animation` is true there but "false" in the
  // attributes, which win. `language` is set in all three places, and the URL's "de_ch" wins and
  // is normalised to "de-CH".
  it("lets attributes override the global object and the URL both, whatever the case of a key", async () => {
    const { core } = await bootFrame({
      prepare: (view) => (view["qel-ui-config"] = { originInfo: true, animation: true, language: "fr" }),
      config: { animation: "false", language: "pt" },
      query: "?qel-ui-language=de_ch",
    });
    const configuration = core.getConfiguration();
    expect(configuration.getOriginInfo()).toBe(true);
    expect(configuration.getAnimation()).toBe(false);
    expect(configuration.getLanguage()).toBe("de-CH");
    expect(configuration.bindingSyntax).toBe("complex");
  });

  it.each(
    Object.entries({
      libs: "evil",
      modules: "evil",
      debug: "true",
      rootComponent: "evil",
      application: "evil",
      onInit: "evil()",
      themeRoot: "//evil/",
      themeRoots: '{"a":"//evil/"}',
      resourceRoots: '{"":"//evil/"}',
      frameOptions: "allow",
      whitelistService: "//evil/",
      weinreId: "evil",
      weinreServer: "//evil",
      theme: "../../evil",
      language: "../evil",
    }),
  )("does not let a link set %s to %s", (key, value) => {
    // The page sets "deny" so that a link asking for "allow" would make a visible difference.
    const page = { frameOptions: "deny" };
    const read = (url: Values): unknown => Reflect.get(configure(page, url).configuration, key);
    // Compares with a configuration that has no URL values, so the test does not depend on what
    // the default of each setting is.
    expect(read({ [key]: value })).toEqual(read({}));
  });

  // The feature with its own entry gets 1.20 although the general version is 1.14. The other
  // feature has no entry and falls back to 1.14, or to 1.28.5 when the page sets nothing.
  it("takes a feature's compatibility version, else the general one, else the current one", () => {
    const { configuration } = configure({ compatVersion: "1.14", "compatVersion-qelMListAsTable": "1.20" });
    expect(configuration.getCompatibilityVersion("qelMListAsTable").compareTo("1.20")).toBe(0);
    expect(configuration.getCompatibilityVersion("flexBoxPolyfill").compareTo("1.14")).toBe(0);
    expect(configure({}).configuration.getCompatibilityVersion("flexBoxPolyfill").compareTo("1.28.5")).toBe(0);
  });
});

describe("localization", () => {
  it("announces what a change altered, derived values included", () => {
    const { configuration, announce } = configure({ language: "en", formatLocale: "de" });
    // "EN" equals the current language and announces nothing. "he" also turns `rtl` on, as no
    // direction was set. Without its own value the format locale follows the language, so `null`
    // changes it from "de" to "he". That leaves three announcements for four calls.
    configuration.setLanguage("EN").setLanguage("he").setFormatLocale(null).setRTL(false);
    expect(announce.mock.calls).toEqual([[{ language: "he", rtl: true }], [{ formatLocale: "he" }], [{ rtl: false }]]);
    expect(() => configuration.setLanguage("no tag")).toThrow("BCP-47");
    // The invalid tag is refused before anything is stored, so the earlier language survives.
    expect(configuration.getLanguage()).toBe("he");
  });

  it("marks the format locale while formats are overridden", () => {
    const { configuration, announce } = configure({ language: "de-DE" });
    const formats = configuration.getFormatSettings().setDatePattern("short", "yyyy-MM-dd");
    expect(formats.getFormatLocale().toString()).toBe("de-DE-x-qelufmt");
    expect(formats.getCustomLocaleData()).toEqual({ "dateFormat-short": "yyyy-MM-dd" });
    // Leaving out the pattern removes the override, and with the last override the private suffix
    // of the locale goes too. Setting and removing are announced once each.
    expect(formats.setDatePattern("short").getFormatLocale().toString()).toBe("de-DE");
    expect(announce).toHaveBeenCalledTimes(2);
  });

  it("switches the running page: root element, style sheets and bound texts", async () => {
    const { core, document, load } = await bootFrame();
    const ResourceModel = load("qel/ui/model/resource/ResourceModel");
    core.setModel(new ResourceModel({ bundleName: "qel.ui.core.messagebundle" }), "texts");
    const item = new (load("qel/ui/core/Item"))({ text: "{texts>BUSY_TEXT}" });
    item.setParent(core.createUIArea("content"));
    const seen: unknown[] = [];
    // Reads the page inside the listener, which proves that the root element and the bound text
    // are already up to date when the event is fired.
    core.attachLocalizationChanged(() => seen.push([document.documentElement.lang, item.getText()]));

    core.getConfiguration().setLanguage("de").setLanguage("he");
    expect(seen).toEqual([
      ["de", "Bitte warten"],
      ["he", "Please wait"],
    ]);
    expect(document.dir).toBe("rtl");
    expect(document.querySelector("link")?.href).toMatch(/library-RTL\.css$/);
  });
});
