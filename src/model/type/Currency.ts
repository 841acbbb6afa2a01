import { declareClass, published } from "../../base/classes";
import type { CurrencyFormat, Money, NumberFormatOptions } from "../../core/format/NumberFormat";
import { load } from "../../kit/load";
import CompositeType from "../CompositeType";
import ParseException from "../ParseException";
import { coreText, unsupportedSource, unsupportedTarget, wrongFormat } from "./failures";
import { refuseDecimalsBeyond, sourceOptions, type WithSource } from "./numeric";
import { checkRange, type RangeConstraints, toNumber } from "./range";

type Options = WithSource<NumberFormatOptions>;
type ModelValue = [amount: number | string | null | undefined, currency?: string] | string | null | undefined;

/**
 * An amount with its currency, from the two parts of a composite binding or, with the format option `source`, from one
 * text in that format. A composite binding does not validate, so the constraints act only in `validateValue`.
 */
@published
export default class Currency extends declareClass(CompositeType, "qel.ui.model.type.Currency") {
  declare oFormatOptions: Options;
  oOutputFormat!: CurrencyFormat;
  oInputFormat?: CurrencyFormat;

  constructor(formatOptions?: Options, constraints?: RangeConstraints<number | string>) {
    super(formatOptions, constraints);
    this.sName = "Currency";
    this.bUseRawValues = true;
    this.bParseWithValues = true;
  }

  override formatValue(value: ModelValue, internalType: string): string | null {
    if (value == null) return null;
    const money = this._read(value);
    if (!Array.isArray(money)) throw wrongFormat("currency", value);

    const [amount, currency] = money;
    if (amount == null) return null;
    if (this.getPrimitiveType(internalType) !== "string") throw unsupportedTarget("currency", internalType);
    return this.oOutputFormat.format(amount, currency);
  }

  /** Reads an amount. A currency sign that several countries share stands for the present currency, if it is one of them. */
  override parseValue(text: string, internalType: string, [, currency]: readonly unknown[] = []): Money | string {
    if (this.getPrimitiveType(internalType) !== "string") throw unsupportedSource("Currency", internalType);
    const present = typeof currency === "string" ? currency : undefined;
    const money = this.oOutputFormat.parse(text, present);
    if (!money) throw new ParseException(coreText("Currency.Invalid", text));
    refuseDecimalsBeyond(this.oOutputFormat._findExceededDecimals(text, present));
    return this.oInputFormat ? String(this.oInputFormat.format(money)) : money;
  }

  override validateValue(value: ModelValue): void {
    const money = this._read(value);
    if (Array.isArray(money)) checkRange(this.sName, toNumber(money[0]), this.oConstraints);
  }

  protected override _createFormats(): void {
    const formats = load("qel/ui/core/format/NumberFormat");
    const { source } = this.oFormatOptions;
    this.oOutputFormat = formats.getCurrencyInstance(this.oFormatOptions);
    this.oInputFormat = source && formats.getCurrencyInstance(sourceOptions(source));
  }

  private _read(value: ModelValue): ModelValue {
    return this.oInputFormat && typeof value === "string" ? this.oInputFormat.parse(value) : value;
  }
}
