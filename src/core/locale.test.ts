/*
 * Checks how `Locale` takes a language tag apart, which tags it refuses and how it finds
 * private-use subtags.
 */
import { describe, expect, it } from "vitest";
import Locale from "./Locale";

describe("Locale", () => {
  // Each row holds the tag, then its normalized form, language, script and region.
  it.each([
    ["EN_us", "en-US", "en", null, "US"],
    ["zh-hant-tw", "zh-Hant-TW", "zh", "Hant", "TW"],
    ["es-419", "es-419", "es", null, "419"],
    ["de-1996-u-co-phonebk-x-own", "de-1996-u-co-phonebk-x-own", "de", null, null],
    ["X-own", "x-own", null, null, null],
  ])("reads %s", (tag, ...expected) => {
    const locale = new Locale(tag);
    expect([locale.toString(), locale.getLanguage(), locale.getScript(), locale.getRegion()]).toEqual(expected);
  });

  it.each(["", "e", "en-", "en US", "../de", "en-x", "-x-own"])("refuses '%s'", (tag) => {
    expect(() => new Locale(tag)).toThrow("BCP-47");
  });

  it("finds whole private-use subtags only", () => {
    // `fmt` is only the end of a subtag, `x` merely opens the private part and `de` stands before
    // it.
    const locale = new Locale("de-DE-x-own-qelufmt");
    expect(["qelufmt", "own", "fmt", "x", "de"].filter((tag) => locale.hasPrivateUseSubtag(tag))).toEqual([
      "qelufmt",
      "own",
    ]);
  });
});
