// What people write for a value, by the language of the page. Languages without a locale file have the English notation.

/** Each notation with its value; null for one that no reader of the language could be sure of. */
export interface Notations {
  /**
   * In each list, null expects that the entry leaves the stored value alone.
   */
  numbers: [text: string, value: number | null][];
  /** As ISO dates. */
  dates: [text: string, value: string | null][];
  /** As "HH:mm". */
  times: [text: string, value: string | null][];
  /** As "7.25 EUR". */
  amounts: [text: string, value: string | null][];
}

/**
 * As 31 cannot be a month, reading day and month the wrong way round fails instead of yielding
 * another day. Entries such as "5-6-26", where both orders are possible, show which one the
 * language prefers.
 */
const DAY = "2026-12-31";

/**
 * With both separators present, the last one starts the fraction, so even "1.234,5" is 1234.5. A
 * lone comma before three digits groups them, "12,345" being 12345, but before two digits it is a
 * decimal comma, as in "7,25". In "9876,543" the three digits suggest a group while the four
 * before them rule it out, so it has no sure value.
 */
const POINT_NUMBERS: Notations["numbers"] = [
  ["1234.5", 1234.5],
  ["1,234.5", 1234.5],
  ["1.234,5", 1234.5],
  ["7,25", 7.25],
  ["-0.5", -0.5],
  ["1,234,567", 1234567],
  ["12.345", 12.345],
  ["12,345", 12345],
  ["9876,543", null],
  ["1.2.3", null],
  ["1,234,50", null],
  ["12 345 678.5", 12345678.5],
  ["12 50", null],
  ["3, 4", null],
];
/**
 * Here a lone comma starts the fraction even before three digits: "12,345" is 12.345. The list
 * leaves out "12.345", on which its users differ: German and Portuguese add it as 12345, French as
 * unreadable.
 */
const COMMA_NUMBERS: Notations["numbers"] = [
  ["1234,5", 1234.5],
  ["1.234,5", 1234.5],
  ["1,234.5", 1234.5],
  ["3.25", 3.25],
  ["-0,5", -0.5],
  ["1.234.567", 1234567],
  ["12,345", 12.345],
  ["9876.543", null],
  ["1,2,3", null],
  ["31.12.2026", null],
  ["12 345 678,5", 12345678.5],
  ["12 50", null],
  ["3, 4", null],
];
/**
 * Without a separator the last two digits are the minutes: "730" is 07:30 and "1930" is 19:30.
 * Minutes need both digits, so "7:3" and "73" are unreadable, as are hours or minutes out of
 * range.
 */
const TIMES: Notations["times"] = [
  ["7:30", "07:30"],
  ["07:30", "07:30"],
  ["730", "07:30"],
  ["0730", "07:30"],
  ["19:30", "19:30"],
  ["1930", "19:30"],
  ["7.30", "07:30"],
  ["25:00", null],
  ["7:75", null],
  ["7:3", null],
  ["73", null],
];
/** Whatever the language, a word that is no currency's code or symbol is none. */
const AMOUNTS: Notations["amounts"] = [
  ["EUR 7.25", "7.25 EUR"],
  ["7,25 €", "7.25 EUR"],
  ["7.25 usd", "7.25 USD"],
  ["-£7", "-7 GBP"],
  ["7 Euro", null],
  ["7 €€", null],
  ["7.2555 €", null],
  ["50%", null],
];
/**
 * The month comes first: "5-6-26" is 6 May, and "31/12/2026" is not turned round to fit. "12312"
 * could be 1/23/12 or 12/3/12, so it is null. The first date needs a value, because the test joins
 * it with the times to make date-times; this holds for each language.
 */
const ENGLISH: Notations = {
  numbers: POINT_NUMBERS,
  dates: [
    ["Dec 31, 2026", DAY],
    ["December 31 2026", DAY],
    ["31 Dec 2026", DAY],
    ["12/31/2026", DAY],
    ["12/31/26", DAY],
    ["12-31-26", DAY],
    ["12.31.2026", DAY],
    ["2026-12-31", DAY],
    ["12312026", DAY],
    ["5-6-26", "2026-05-06"],
    ["31/12/2026", null],
    ["12312", null],
    ["2/30/2026", null],
    ["12/31/202", null],
  ],
  times: [
    ...TIMES,
    ["7:30 pm", "19:30"],
    ["7:30PM", "19:30"],
    ["7 AM", "07:00"],
    ["7:30 p.m.", "19:30"],
    ["7:30\u202fPM", "19:30"],
    ["7:30\u00a0PM", "19:30"],
  ],
  amounts: [...AMOUNTS, ["$1,234.50", "1234.5 USD"], ["¥7", "7 JPY"]],
};
/**
 * The day comes first: "5-6-26" is 5 June. "21126" could be 2.11.26 or 21.1.26, so it stays
 * unread, while the six digits of "311226" split in one way.
 */
const GERMAN: Notations = {
  numbers: [...COMMA_NUMBERS, ["12.345", 12345]],
  dates: [
    ["31.12.2026", DAY],
    ["31.12.26", DAY],
    ["31. 12. 2026", DAY],
    ["31/12/26", DAY],
    ["31-12-2026", DAY],
    ["31. Dezember 2026", DAY],
    ["31. Dez 2026", DAY],
    ["31.\u00a0Dezember\u00a02026", DAY],
    ["2026-12-31", DAY],
    ["311226", DAY],
    ["21/1/26", "2026-01-21"],
    ["5-6-26", "2026-06-05"],
    ["21126", null],
    ["12/31/2026", null],
    ["30.2.2026", null],
    ["31.12.202", null],
  ],
  times: TIMES,
  amounts: [
    ...AMOUNTS,
    ["1.234,50 €", "1234.5 EUR"],
    ["$7", "7 USD"],
    ["7 CHF", "7 CHF"],
    ["£1,234", null],
    ["£2,000", null],
  ],
};
/**
 * The year comes first, also with two digits, as in "26/12/31". "2026115" could be 15 January or 5
 * November. The sign "¥" means CNY here but JPY in the English list, which is why it is not among
 * the shared amounts.
 */
const CHINESE: Notations = {
  numbers: POINT_NUMBERS,
  dates: [
    ["2026年12月31日", DAY],
    ["2026/12/31", DAY],
    ["26/12/31", DAY],
    ["2026-12-31", DAY],
    ["2026.12.31", DAY],
    ["20261231", DAY],
    ["2026/1/15", "2026-01-15"],
    ["12/31/2026", null],
    ["2026115", null],
    ["1/3/26", null],
  ],
  times: [...TIMES, ["下午7:30", "19:30"], ["上午7:30", "07:30"]],
  amounts: [...AMOUNTS, ["¥7", "7 CNY"], ["US$7", "7 USD"]],
};

/**
 * The keys are passed to `inLanguage`, and each gets its own group of tests. Where an entry
 * spreads another language, the property after the spread replaces the whole list: "de-CH" has
 * none of the German numbers, and "zh-TW" reads "$7" as TWD.
 */
export const NOTATIONS: Record<string, Notations> = {
  en: ENGLISH,
  de: GERMAN,
  fr: {
    numbers: [...COMMA_NUMBERS, ["1 234,5", 1234.5], ["1\u202f234", 1234], ["12.345", null]],
    dates: [
      ["31/12/2026", DAY],
      ["31/12/26", DAY],
      ["31.12.2026", DAY],
      ["31 déc. 2026", DAY],
      ["31 décembre 2026", DAY],
      ["2026-12-31", DAY],
      ["5-6-26", "2026-06-05"],
      ["12/31/2026", null],
    ],
    times: [...TIMES, ["19h30", "19:30"]],
    amounts: [...AMOUNTS, ["1 234,50 €", "1234.5 EUR"], ["7 $US", "7 USD"]],
  },
  he: {
    numbers: POINT_NUMBERS,
    dates: [
      ["31.12.2026", DAY],
      ["31/12/26", DAY],
      ["31 בדצמ׳ 2026", DAY],
      ["31 בדצמבר 2026", DAY],
      ["2026-12-31", DAY],
      ["12.31.2026", null],
    ],
    times: TIMES,
    amounts: [...AMOUNTS, ["7 ₪", "7 ILS"]],
  },
  pt: {
    numbers: [...COMMA_NUMBERS, ["12.345", 12345]],
    dates: [
      ["31/12/2026", DAY],
      ["31-12-26", DAY],
      ["31 de dez. de 2026", DAY],
      ["31 dez 2026", DAY],
      ["31 de dezembro de 2026", DAY],
      ["2026-12-31", DAY],
      ["12/31/2026", null],
    ],
    times: TIMES,
    amounts: [...AMOUNTS, ["R$ 1.234,50", "1234.5 BRL"]],
  },
  "zh-CN": CHINESE,
  "zh-TW": { ...CHINESE, amounts: [...AMOUNTS, ["$7", "7 TWD"], ["NT$7", "7 TWD"]] },
  es: ENGLISH,
  "de-CH": {
    ...GERMAN,
    numbers: [
      ["1'234.50", 1234.5],
      ["1’234", 1234],
      ["9876.25", 9876.25],
      ["1234,5", 1234.5],
      ["9876.543", null],
    ],
  },
  "en-GB": ENGLISH,
};
