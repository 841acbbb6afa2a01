import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import { load } from "../../../kit/load";
import { withDefaults } from "../../../kit/objects";

type Kind = "Integer" | "Float";

const MODEL_NOTATION = { maxIntegerDigits: Infinity, groupingEnabled: false, decimalSeparator: ".", minusSign: "-" };

/** Returns the format in which an OData type shows its numbers: grouped, unless the options say otherwise. */
export function createNumberFormat(
  kind: Kind,
  options: NumberFormatOptions | undefined,
  defaults?: NumberFormatOptions,
): NumberFormat {
  const merged = withDefaults(options, { groupingEnabled: true, ...defaults });
  return load("qel/ui/core/format/NumberFormat")[`get${kind}Instance`](merged);
}

/** Writes a number as the decimal text that a model holds. */
export function toModelText(kind: Kind, value: number): string {
  return String(createNumberFormat(kind, MODEL_NOTATION).format(value));
}
