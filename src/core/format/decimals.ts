/** Arithmetic on the decimal digits of a number, free of the errors of binary floating point. */

export interface Digits {
  sign: "" | "-";
  integer: string;
  fraction: string;
}

const DECIMAL_TEXT = /^(?:(-)|\+)?(?=\.?\d)(\d*)(?:\.(\d*))?(?:e([+-]?\d+))?$/i;

/** Far beyond any double. A larger exponent would only make a short text expand without bounds. */
const MAX_EXPONENT = 1000;

/** Returns the digits of a decimal text with its point moved `step` places to the right; nothing for any other text. */
export function toDigits(text: string, step = 0): Digits | undefined {
  const match = DECIMAL_TEXT.exec(text);
  if (!match) return undefined;
  const [, minus, integer, fraction = "", exponent = "0"] = match;
  if (Math.abs(Number(exponent)) > MAX_EXPONENT) return undefined;

  const point = integer.length + Number(exponent) + step;
  const split = Math.max(point, 0);
  const digits = ("0".repeat(split - point) + integer + fraction).padEnd(split, "0");
  return {
    sign: minus ? "-" : "",
    integer: digits.slice(0, split).replace(/^0+/, "") || "0",
    fraction: digits.slice(split),
  };
}

/** Returns the value without an exponent: 1.5e-7 becomes "0.00000015". */
export function toPlainText(value: number | string): string {
  const text = String(value);
  const digits = /e/i.test(text) && toDigits(text);
  return digits ? joinDigits(digits) : text;
}

/** Multiplies by a power of ten exactly: 1.005 shifted by 2 is 100.5. */
export function shiftNumber(value: number, step: number): number {
  if (!Number.isFinite(value)) return value;
  const [mantissa, exponent = "0"] = String(value).split("e");
  return Number(`${mantissa}e${Number(exponent) + step}`);
}

/** Multiplies a decimal text by a power of ten and keeps all its digits; null for any other text. */
export function shiftText(text: string, step: number): string | null {
  // Zero keeps its decimal places.
  const digits = toDigits(text, /[1-9]/.test(text) ? step : Math.min(step, 0));
  return digits ? joinDigits(digits) : null;
}

function joinDigits({ sign, integer, fraction }: Digits): string {
  return sign + integer + (fraction && `.${fraction}`);
}
