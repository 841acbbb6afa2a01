import ValidateException from "../ValidateException";
import { coreText } from "./failures";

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

/** Converts to a number. No value gives NaN rather than 0, so that it is neither below nor above anything. */
export function toNumber(value: unknown): number {
  return Number(value ?? NaN);
}
