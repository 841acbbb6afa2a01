import { declareClass, type Optional, published } from "../../../base/classes";
import ExportType from "./ExportType";

const FORMULA = /^[=+\-@\t\r]/;
const SIGNED_NUMBER = /^[+-][\d.,\s]*(?:e[+-]?\d+)?$/i;

/** Puts an apostrophe before a text that begins like a formula, which a spreadsheet would otherwise run. */
function defuse(text: string): string {
  return FORMULA.test(text) && !SIGNED_NUMBER.test(text) ? `'${text}` : text;
}

/** Comma-separated values as in RFC 4180, with the column names in the first line. */
@published
export default class ExportTypeCSV extends declareClass(ExportType, "qel.ui.core.util.ExportTypeCSV", {
  properties: {
    /** The character between values. It may be neither a double quote nor a line break. */
    separatorChar: { type: "string", defaultValue: "," },
  },
}) {
  override init(): void {
    this.setFileExtension("csv").setMimeType("text/csv").setCharset("utf-8");
  }

  override setSeparatorChar(separator: Optional<string>): this {
    if (separator != null && !/^[^"\r\n]$/.test(separator)) {
      throw new Error(`${JSON.stringify(separator)} cannot separate the values of ${this.toString()}`);
    }
    return super.setSeparatorChar(separator);
  }

  override generate(columnNames: string[], rows: string[][]): string {
    const separator = this.getSeparatorChar();
    // The reader may split at another of the usual separators, and so start a cell in the middle of a text.
    const quote = (text: string) =>
      /[",;\t\r\n]/.test(text) || text.includes(separator) ? `"${text.replaceAll('"', '""')}"` : text;
    return [columnNames, ...rows].map((cells) => cells.map(defuse).map(quote).join(separator)).join("\r\n");
  }
}
