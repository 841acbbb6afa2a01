import { getCore } from "../../kit/core";
import FormatException from "../FormatException";
import ParseException from "../ParseException";
import ValidateException from "../ValidateException";

/** The constraints `minimum` and `maximum`, in the representation of the model. Both are inclusive. */
export interface RangeConstraints<Value> {
  minimum?: Value;
  maximum?: Value;
}

interface Limit {
  value: number;
  /** What the message shows. */
  shown: unknown;
}

/** A text of the core library's message bundle, in the current language. */
export function coreText(key: string, ...values: unknown[]): string {
  return String(
    getCore()
      .getLibraryResourceBundle()
      .getText(key, values.length > 0 ? values : undefined),
  );
}

export function unsupportedTarget(typeName: string, targetType: string): FormatException {
  return new FormatException(`Don't know how to format ${typeName} to ${targetType}`);
}

export function unsupportedSource(typeName: string, sourceType: string): ParseException {
  return new ParseException(`Don't know how to parse ${typeName} from ${sourceType}`);
}

export function wrongFormat(kind: string, value: unknown): FormatException {
  return new FormatException(`Cannot format ${kind}: ${value} has the wrong format`);
}

/** Throws for the limits that a value violates, with the type's messages in the order of the constraints. */
export function checkRange(
  typeName: string,
  value: number,
  constraints: object | undefined,
  readLimit: (constraint: unknown, name: string) => Limit = (shown) => ({ value: toNumber(shown), shown }),
): void {
  const violated: string[] = [];
  const messages: string[] = [];
  for (const [name, constraint] of Object.entries(constraints ?? {})) {
    if (name !== "minimum" && name !== "maximum") continue;
    const limit = readLimit(constraint, name);
    if (name === "minimum" ? value < limit.value : value > limit.value) {
      violated.push(name);
      messages.push(coreText(`${typeName}.${name === "minimum" ? "Minimum" : "Maximum"}`, limit.shown));
    }
  }
  if (violated.length > 0) throw new ValidateException(messages.join(" "), violated);
}

/** No value gives NaN rather than 0, so that it is neither below nor above anything. */
export function toNumber(value: unknown): number {
  return Number(value ?? NaN);
}
