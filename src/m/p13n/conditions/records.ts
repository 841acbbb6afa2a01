export type ConditionValue = string | number | Date | null;

/** A condition, as it is handed to a condition panel and reported by it. */
export interface Condition {
  key?: string;
  /** The key of the key field that the condition is about. */
  keyField?: string;
  operation?: string;
  value1?: ConditionValue;
  /** The upper end of "BT". */
  value2?: ConditionValue;
  exclude?: boolean;
  showIfGrouped?: boolean;
  /** The condition as a short text, written by the panel. */
  value?: string;
}

/** A column that conditions may refer to. */
export interface KeyField {
  /** An entry without a key stands for "none": a row that selects it holds no condition. */
  key?: string;
  text?: string;
  tooltip?: string | null;
  /** "string", "numeric" and "date" choose the operations and the value fields. */
  type?: string;
  /** The most integer digits of a number. */
  precision?: string;
  /** The most fraction digits of a number. */
  scale?: string;
  maxLength?: string | number;
  /** Whether empty rows preselect it. */
  isDefault?: boolean;
  /** Offered in place of those of its type. */
  operations?: string[];
}

export type DataOperation = "add" | "update" | "remove";

const NO_LIMIT = 1000;

/** Parses a maximum that is given as a text. A text that is no number gives NaN, which admits nothing. */
export const limitOf = (max: string): number => (max === "-1" ? NO_LIMIT : parseInt(max, 10));

/** Writes a value as a text that is the same one in every language: "1.234" would be 1234 in German, but not "1.2340". */
export function plainText(value: ConditionValue | undefined): string | undefined {
  const text = value?.toString();
  return typeof value === "number" && /^-?\d{1,3}\.\d{3}$/.test(String(text)) ? `${text}0` : text;
}
