import { getCore } from "../../kit/core";
import { withDefaults } from "../../kit/objects";
import type Locale from "../Locale";
import { shiftNumber } from "./decimals";
import { factoryArguments } from "./formatSettings";
import NumberFormat, { type NumberFormatOptions } from "./NumberFormat";

export interface FileSizeFormatOptions extends NumberFormatOptions {
  /** Writes KiB, MiB and so on, powers of 1024, instead of KB and MB, powers of 1000. */
  binaryFilesize?: boolean;
}

interface Unit {
  /** The key of its text in the message bundle, after "FileSize.". */
  name: string;
  base: 1000 | 1024;
  power: number;
}

const BYTE: Unit = { name: "Byte", base: 1000, power: 0 };
const BYTES: Unit = { name: "Bytes", base: 1000, power: 0 };
const DECIMAL_UNITS = unitsOf(1000, ["Kilo", "Mega", "Giga", "Tera", "Peta", "Exa", "Zetta", "Yotta"]);
const BINARY_UNITS = unitsOf(1024, ["Kibi", "Mebi", "Gibi", "Tebi", "Pebi", "Exbi", "Zebi", "Yobi"]);

/** Writes a number of bytes in the largest unit that it fills, and reads sizes in any unit back. */
export default class FileSizeFormat {
  readonly oLocale: Locale;
  readonly oFormatOptions: FileSizeFormatOptions;
  private readonly _oNumberFormat: NumberFormat;

  private constructor(options: FileSizeFormatOptions | undefined, locale: Locale) {
    this.oLocale = locale;
    this.oFormatOptions = withDefaults(options, { binaryFilesize: false });
    this._oNumberFormat = NumberFormat.getFloatInstance(this.oFormatOptions, locale);
  }

  /** Takes the options of a float format, which writes the number in front of the unit. */
  static getInstance(options?: FileSizeFormatOptions | Locale, locale?: Locale): FileSizeFormat {
    return new FileSizeFormat(...factoryArguments(options, locale));
  }

  /** Writes a size. Without `showMeasure` it has no unit, and is the number of bytes. */
  format(bytes: number): string {
    if (!Number.isFinite(bytes)) return String(bytes);
    if (this.oFormatOptions.showMeasure === false) return this._oNumberFormat.format(bytes);
    const units = this.oFormatOptions.binaryFilesize ? BINARY_UNITS : DECIMAL_UNITS;
    const size = Math.abs(bytes);
    const unit = units.findLast((candidate) => size >= scale(1, candidate, 1)) ?? (size === 1 ? BYTE : BYTES);
    return this._textOf(unit).replace("{0}", () => this._oNumberFormat.format(scale(bytes, unit, -1)));
  }

  /**
   * Reads a size as a number of bytes, or gives NaN. The case of the unit does not matter, and a bare number counts
   * bytes.
   */
  parse(text: string): number {
    const value = normalize(text);
    for (const unit of [BYTES, BYTE, ...DECIMAL_UNITS, ...BINARY_UNITS]) {
      const [before, after] = normalize(this._textOf(unit)).split("{0}");
      if (value.startsWith(before) && value.endsWith(after)) {
        return scale(this._readNumber(value.slice(before.length, value.length - after.length)), unit, 1);
      }
    }
    return this._readNumber(value);
  }

  private _readNumber(text: string): number {
    return Number(this._oNumberFormat.parse(text));
  }

  private _textOf(unit: Unit): string {
    return getCore().getLibraryResourceBundle("qel.ui.core", this.oLocale.toString()).getText(`FileSize.${unit.name}`);
  }
}

function unitsOf(base: Unit["base"], prefixes: string[]): Unit[] {
  return prefixes.map((prefix, index) => ({ name: `${prefix}byte`, base, power: index + 1 }));
}

/** Multiplies (1) or divides (-1) by a unit, exactly. */
function scale(value: number, { base, power }: Unit, direction: 1 | -1): number {
  return base === 1000 ? shiftNumber(value, 3 * power * direction) : value * base ** (power * direction);
}

/** Drops blanks, save those before digits, which the number format judges. */
function normalize(text: string): string {
  return text.replace(/\s+(?!\s*\d)/g, "").toLowerCase();
}
