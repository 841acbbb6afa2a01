import { log } from "../../../kit/log";

/** Constraints as they are given. Service metadata and templates supply every value as a text. */
export interface ODataConstraints {
  nullable?: boolean | string;
}

export interface StringConstraints extends ODataConstraints {
  maxLength?: number | string;
}

export interface DecimalConstraints extends ODataConstraints {
  /** The number of digits in all. */
  precision?: number | string;
  /** The number of fraction digits, or "variable". */
  scale?: number | string;
}

export interface DisplayConstraints extends ODataConstraints {
  /** "Date" when only the date counts. */
  displayFormat?: string;
}

/** Constraints as a type keeps them: only those that differ from their defaults. */
export interface StoredConstraints {
  nullable?: false;
  maxLength?: number;
  precision?: number;
  scale?: number;
  isDateOnly?: true;
}

export function warnIllegal(typeName: string, constraint: string, value: unknown): void {
  log.warning(`Illegal ${constraint}: ${value}`, undefined, typeName);
}

export function readNullable(typeName: string, value: unknown): false | undefined {
  if (value === false || value === "false") return false;
  if (value !== undefined && value !== true && value !== "true") warnIllegal(typeName, "nullable", value);
  return undefined;
}

/** Reads a constraint as a count of at least `minimum`; undefined if it is missing or illegal. */
export function readCount(typeName: string, constraint: string, value: unknown, minimum: number): number | undefined {
  if (value === undefined) return undefined;
  const count = typeof value === "string" ? Number.parseInt(value, 10) : value;
  if (typeof count === "number" && count >= minimum) return count;
  warnIllegal(typeName, constraint, value);
  return undefined;
}
