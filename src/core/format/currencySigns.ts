import type Locale from "../Locale";
import type LocaleData from "../LocaleData";

/** Per language, the codes by the symbols that its readers know: "$" is USD in English, and TWD in Taiwan. */
const codesBySymbol = new Map<string, Map<string, string>>();

/**
 * Returns the code of the currency that a typed code, in any case, or a symbol stands for; undefined if there is none.
 * `present` is the currency that the amount has so far. Its own signs, such as the "$" of several countries, mean it.
 */
export function findCurrency(sign: string, locale: Locale, data: LocaleData, present?: string): string | undefined {
  const code = sign.toUpperCase();
  const tags = [browserTagOf(locale), "en"];
  if (present && (code === present.toUpperCase() || symbolsOf(present, tags[0]).includes(sign))) return present;
  if (isKnownCode(code, data)) return code;
  return data.getCurrencyCodeBySymbol(sign) ?? tags.map((tag) => symbolTable(tag).get(sign)).find(Boolean);
}

/** Returns the locale's tag, or that of English for one that browsers refuse, such as "zh-cmn-CN". */
function browserTagOf(locale: Locale): string {
  try {
    return Intl.getCanonicalLocales(locale.toString())[0];
  } catch {
    return "en";
  }
}

function isKnownCode(code: string, data: LocaleData): boolean {
  const listed = [data._get("currencyDigits"), data._get("currencySymbols")];
  return (
    listed.some((codes) => codes && Object.hasOwn(codes, code)) || Intl.supportedValuesOf("currency").includes(code)
  );
}

function symbolTable(tag: string): Map<string, string> {
  let table = codesBySymbol.get(tag);
  if (!table) {
    const codes = Intl.supportedValuesOf("currency");
    table = new Map(codes.map((code) => [symbolsOf(code, tag, ["symbol"])[0], code]));
    codesBySymbol.set(tag, table);
  }
  return table;
}

function symbolsOf(
  currency: string,
  tag: string,
  displays: ("symbol" | "narrowSymbol")[] = ["symbol", "narrowSymbol"],
): string[] {
  if (!/^[a-z]{3}$/i.test(currency)) return [];
  return displays.map((currencyDisplay) => {
    const parts = new Intl.NumberFormat(tag, { style: "currency", currency, currencyDisplay }).formatToParts(0);
    return parts.find(({ type }) => type === "currency")?.value.replace(/\s/g, "") ?? "";
  });
}
