import BindingParser from "../../../base/BindingParser";
import { log } from "../../../kit/log";
import { getOwn } from "../../../kit/objects";
import { memberOf } from "../../paths";

const SINGLE_QUOTED: Record<string, string> = { '"': "'", "'": "\\'", '\\"': '"' };

/** Returns the binding string that stands for the text of a value. */
export function escapedString(value: unknown): string {
  return BindingParser.complexParser.escape(String(value));
}

/** Writes JSON in single quotes, which reads well inside an XML attribute. Throws for a value that has no JSON text. */
export function stringify(value: unknown): string {
  const json: string | undefined = JSON.stringify(value);
  if (json === undefined) throw new TypeError(`${String(value)} cannot be written into a binding string`);
  return json.replace(/\\.|["']/g, (token) => getOwn(SINGLE_QUOTED, token) ?? token);
}

/** Shows a value that cannot be formatted, so that it is not dropped unnoticed. The text is not escaped. */
export function unsupported(value: unknown): string {
  try {
    return typeof value === "object" ? `Unsupported: ${stringify(value)}` : String(value);
  } catch {
    return String(value);
  }
}

export function illegalValue(rawValue: unknown, name: string): string {
  const value = memberOf(rawValue, name);
  log.warning(`Illegal value for ${name}: ${String(value)}`, undefined, "qel.ui.model.odata.AnnotationHelper");
  return escapedString(value);
}
