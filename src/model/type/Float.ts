/*
 * Converts between numbers and a control's value, with an optional second format for models that
 * hold texts. Formatting turns the source text into a number and leaves the target type to
 * `formatNumber`; parsing takes the opposite way through `parseNumber`. Validation works on the
 * model's representation, so it reads texts with the source format before comparing.
 */
import { declareClass, published } from "../../base/classes";
import type NumberFormat from "../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../core/format/NumberFormat";
import { load } from "../../kit/load";
import SimpleType from "../SimpleType";
import { wrongFormat } from "./failures";
import { formatNumber, parseNumber, sourceOptions, type WithSource } from "./numeric";
import { checkRange, type RangeConstraints, toNumber } from "./range";

type Options = WithSource<NumberFormatOptions>;

/** Decimal numbers. The model holds a number or, with the format option `source`, a text in that format. */
@published
export default class Float extends declareClass(SimpleType, "qel.ui.model.type.Float") {
  declare oFormatOptions: Options;
  oOutputFormat!: NumberFormat;
  oInputFormat?: NumberFormat;

  constructor(formatOptions?: Options, constraints?: RangeConstraints<number | string>) {
    super(formatOptions, constraints);
    this.sName = "Float";
  }

  override formatValue(value: number | string | null | undefined, internalType: string): string | number | null {
    if (value == null) return null;
    // With no source format the value is passed on without conversion. `formatNumber` rounds down
    // for an "int" target, so -1.5 becomes -2.
    if (!this.oInputFormat) return formatNumber(this, value as number, internalType);

    // `String` lets a model value that is already a number go through the same parser as a text.
    const number = Number(this.oInputFormat.parse(String(value)));
    if (Number.isNaN(number)) throw wrongFormat("float", value);
    return formatNumber(this, number, internalType);
  }

  override parseValue(value: string | number, internalType: string): string | number {
    return parseNumber(this, value, internalType);
  }

  override validateValue(value: number | string | null): void {
    // Only texts need the source format: where the comma is the decimal separator, "1,5" is
    // compared as 1.5. Null stays null and becomes NaN in `toNumber`, which passes both limits.
    const number = this.oInputFormat && typeof value === "string" ? this.oInputFormat.parse(value) : value;
    checkRange(this.sName, toNumber(number), this.oConstraints);
  }

  protected override _createFormats(): void {
    const formats = load("qel/ui/core/format/NumberFormat");
    const { source } = this.oFormatOptions;
    this.oOutputFormat = formats.getFloatInstance(this.oFormatOptions);
    // `sourceOptions` replaces an empty `source` by a notation that does not depend on the locale,
    // so stored texts stay readable after a change of language.
    this.oInputFormat = source && formats.getFloatInstance(sourceOptions(source));
  }
}
