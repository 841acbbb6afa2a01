/*
 * Checks which data `LocaleData` finds for a locale, how often a file is requested, and what it
 * answers where an entry or the whole file is missing. Loaded files stay cached across these
 * tests, so the one that counts requests needs locales that no earlier test has used.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { getCore } from "../../kit/core";
import Locale from "../Locale";
import LocaleData from "../LocaleData";

const dataOf = (tag: string) => LocaleData.getInstance(new Locale(tag));

describe("locale data", () => {
  // `pt-PT` and `pt-BR` both fall back to `pt`, which is loaded once. Spanish is not among the
  // shipped ids, so it gets the default data without a request.
  it("requests a file once, and none for a locale that has none", () => {
    const open = vi.spyOn(XMLHttpRequest.prototype, "open");
    ["pt-PT", "pt-BR", "pt", "es", "es-MX"].forEach(dataOf);
    expect(open.mock.calls.map(([, url]) => String(url).split("/").at(-1))).toEqual(["pt.json"]);
  });

  // `iw` is read as `he`, and `zh-Hans` implies the region CN, whereas a plain `zh` implies none.
  // The undefined rows end at the default data, which has no relative texts.
  it.each([
    ["de-AT", "Gestern"],
    ["iw-IL", "אתמול"],
    ["zh-Hans", "昨天"],
    ["zh", undefined],
    ["zh-HK", undefined],
    ["no", undefined],
    ["x-own", undefined],
  ])("finds the data of %s", (tag, yesterday) => {
    expect(dataOf(tag).getRelativeDay(-1)).toBe(yesterday);
  });

  it("ships the same keys in the same order for every locale", async () => {
    const files = Locale._cldrLocales.map((id) => fetch(`/www/resources/qel/ui/core/cldr/${id}.json`));
    const [first, ...others] = await Promise.all(files.map(async (file) => Object.keys(await (await file).json())));
    // The loop compares the files only with one another; the fixed count also notices a key that
    // is gone from all of them.
    expect(first).toHaveLength(131);
    for (const keys of others) expect(keys).toEqual(first);
  });

  it("answers from the file, with the fallbacks within it", () => {
    const [en, de, he] = ["en", "de", "he"].map(dataOf);
    // `constructor` is inherited by plain objects, so it shows that only own entries count. The 0
    // of JPY must not be taken for a missing entry, which gives 2.
    expect(["JPY", "BHD", "EUR", "constructor"].map((code) => en.getCurrencyDigits(code))).toEqual([0, 3, 2, 2]);
    expect(["USD", "CHF"].map((code) => en.getCurrencySymbol(code))).toEqual(["US$", "CHF"]);
    expect(["€", "?"].map((symbol) => en.getCurrencyCodeBySymbol(symbol))).toEqual(["EUR", null]);
    expect(de.getCurrencyPattern("accounting")).toBe("#,##0.00\u00a0¤");
    expect([en.getIntervalPattern("yMMMd-d"), en.getIntervalPattern("x")]).toEqual(["MMM d – d, y", "{0} – {1}"]);
    expect(dataOf("zh-Hant").getIntervalPattern()).toBe("{0}至{1}");
    expect(dataOf("zh-CN").getDecimalFormat("short", "1000", "one")).toBe("0千");
    expect([he.getOrientation(), he.getWeekendStart(), he.getWeekendEnd()]).toEqual(["right-to-left", 5, 6]);
  });

  it("lays custom values over the file, but none that is empty or 0", () => {
    const settings = getCore().getConfiguration().getFormatSettings();
    // The settings belong to the one core, so the pattern is reset even if an expectation fails.
    onTestFinished(() => void settings.setDatePattern("short"));
    settings.setDatePattern("short", "yyyy-MM-dd");
    expect(LocaleData.getInstance(settings.getFormatLocale()).getDatePattern("short")).toBe("yyyy-MM-dd");

    vi.spyOn(settings, "getCustomLocaleData").mockReturnValue({ "weekData-firstDay": 0, "dateFormat-short": "" });
    const custom = dataOf("de-x-qelufmt");
    expect([custom.getFirstDayOfWeek(), custom.getDatePattern("short")]).toEqual([1, "dd.MM.yy"]);
  });
});
