/*
 * Supplies the message texts and exceptions that the types share. The functions return an
 * exception instead of throwing it, so the `throw` stands in the caller, where the compiler sees
 * that the path ends. Conversion failures have fixed English messages, while `coreText` gives
 * translated ones.
 */
import { getCore } from "../../kit/core";
import FormatException from "../FormatException";
import ParseException from "../ParseException";

/** Returns a text of the core library's message bundle, in the current language. */
export function coreText(key: string, ...values: unknown[]): string {
  // The bundle is fetched on each call, so that a change of language takes effect at once.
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
