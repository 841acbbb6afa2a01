import type NumberFormat from "../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../core/format/NumberFormat";
import { isEmptyObject, withDefaults } from "../../kit/objects";
import ParseException from "../ParseException";
import type SimpleType from "../SimpleType";
import { coreText, unsupportedSource, unsupportedTarget } from "./failures";

/** The options of the format for the control and, in `source`, of the format in which the model holds texts. */
export type WithSource<Options> = Options & { source?: Options };

interface NumericType extends SimpleType {
  oOutputFormat: {
    format(value: number): string;
    parse(text: string): number | string;
    _findExceededDecimals?: NumberFormat["_findExceededDecimals"];
  };
  oInputFormat?: { format(value: number): string };
}

const TECHNICAL_NOTATION = { groupingEnabled: false, groupingSeparator: ",", decimalSeparator: "." };
/** Some locales add an invisible mark to their signs, which has no place in a model. */
export const PLAIN_SIGNS = { minusSign: "-", plusSign: "+" };

/** Returns the options of the source format. An empty `source` stands for the notation 1234.5, whatever the locale. */
export function sourceOptions(source: NumberFormatOptions): NumberFormatOptions {
  return withDefaults(isEmptyObject(source) ? TECHNICAL_NOTATION : source, PLAIN_SIGNS);
}

/** Converts a number for a control property of the given type. */
export function formatNumber(type: NumericType, value: number, internalType: string): string | number {
  switch (type.getPrimitiveType(internalType)) {
    case "string":
      return type.oOutputFormat.format(value);
    case "int":
      return Math.floor(value);
    case "float":
    case "any":
      return value;
    default:
      throw unsupportedTarget(type.sName, internalType);
  }
}

/** Converts a control's value for the model: to a number, or to a text in the source format. */
export function parseNumber(type: NumericType, value: string | number, internalType: string): string | number {
  const number = readNumber(type, value, internalType);
  return type.oInputFormat ? String(type.oInputFormat.format(Number(number))) : number;
}

function readNumber(type: NumericType, value: string | number, internalType: string): string | number {
  switch (type.getPrimitiveType(internalType)) {
    case "string": {
      const number = type.oOutputFormat.parse(String(value));
      if (Number.isNaN(number) || isHiddenPercentage(type, value, number)) {
        throw new ParseException(coreText(`${type.sName}.Invalid`));
      }
      refuseDecimalsBeyond(type.oOutputFormat._findExceededDecimals?.(String(value)));
      return number;
    }
    case "int":
    case "float":
      return value;
    default:
      throw unsupportedSource(type.sName, internalType);
  }
}

/** Tells whether a percentage was typed into a field that shows none. Where a rate is 7.5, "8 %" must not become 0.08. */
function isHiddenPercentage(type: NumericType, entry: string | number, number: string | number): boolean {
  return String(entry).includes("%") && !type.oOutputFormat.format(Number(number)).includes("%");
}

/** Refuses a typed number with more decimal places than its field shows, which would round it to another value. */
export function refuseDecimalsBeyond(exceededLimit: number | undefined): void {
  if (exceededLimit !== undefined) throw new ParseException(coreText("EnterNumberFraction", exceededLimit));
}
