import type SimpleType from "../../model/SimpleType";
import type { InputType } from "../enums";

/** The format options under which a type writes and reads what a native field holds, whatever the user's language. */
const NOTATIONS: Partial<Record<InputType, object>> = {
  Number: {
    style: "standard",
    groupingEnabled: false,
    groupingSeparator: ",",
    decimalSeparator: ".",
    minusSign: "-",
    plusSign: "+",
    // The field has no room for a currency, which then stays as it is.
    showMeasure: false,
  },
  Date: { pattern: "yyyy-MM-dd", relative: false, strictParsing: true },
  Month: { pattern: "yyyy-MM", relative: false, strictParsing: true },
  Time: { pattern: "HH:mm:ss", strictParsing: true },
};

/** A native time has no seconds unless they are set. */
const TIME_WITHOUT_SECONDS = /^\d\d:\d\d$/;

const originals = new WeakMap<SimpleType, SimpleType>();

/** Returns the type as it serves a field of the given kind: in a native one, it follows that field's notation. */
export function typeForField(type: SimpleType, kind: InputType): SimpleType {
  const original = originals.get(type) ?? type;
  const notation = NOTATIONS[kind];
  if (!notation) return original;

  const variant = Object.assign(Object.create(original) as SimpleType, {
    oFormatOptions: { ...original.oFormatOptions, ...notation },
    parseValue: (value: unknown, ...types: [string]) => {
      const isShort = kind === "Time" && TIME_WITHOUT_SECONDS.test(String(value));
      return Reflect.apply(original.parseValue, variant, [
        isShort ? `${String(value)}:00` : value,
        ...types,
      ]) as unknown;
    },
    // Its messages show limits to the user.
    validateValue: (value: unknown) => original.validateValue(value),
  });
  variant._handleLocalizationChange();
  originals.set(variant, original);
  return variant;
}
