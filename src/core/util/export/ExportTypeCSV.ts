import { declareClass, type Optional, published } from "../../../base/classes";
import type { Slices } from "../../../kit/slices";
import ExportType from "./ExportType";

const LINE_BREAK = "\r\n";
const FORMULA = /^[=+\-@\t\r]/;
/** May end with a percent sign, a currency or another short unit. */
const SIGNED_NUMBER = /^[+-][\d.,'’\s]*(?:e[+-]?\d+|\d\s?%|\d\s[\p{L}\p{Sc}]{1,4})?$/iu;
/** The characters at which spreadsheets split a line, unless they are told another. */
const USUAL_SEPARATORS = ",;|\t";

const defuseCell = (text: string) => (FORMULA.test(text) && !SIGNED_NUMBER.test(text) ? `'${text}` : text);

/**
 * Creates the function that puts an apostrophe before whatever a spreadsheet could take for a formula, and would run. A
 * reader that splits at another of the usual separators finds cells within a text, and its end in a later cell.
 */
function createDefuser(separator: string): (text: string) => string {
  const ends = `${USUAL_SEPARATORS.replace(separator, "")}\r\n`;
  const innerFormula = new RegExp(`(?<=[${ends}]"*)[=+\\-@][^${ends}"]*(?=([${ends}])?)`, "g");
  const defuseInner = (text: string, end?: string) => (end ? defuseCell(text) : `'${text}`);
  return (text) => defuseCell(text.replace(innerFormula, defuseInner));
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
    return [columnNames, ...rows].map(this._createLineWriter()).join(LINE_BREAK);
  }

  override async _generateInSlices(columnNames: string[], rows: string[][], slices: Slices): Promise<string> {
    // A subclass may write more than these lines.
    if (this.generate !== ExportTypeCSV.prototype.generate) return this.generate(columnNames, rows);

    const writeLine = this._createLineWriter();
    const lines = [writeLine(columnNames)];
    for (const cells of rows) {
      if (slices.isOver()) await slices.next();
      lines.push(writeLine(cells));
    }
    return lines.join(LINE_BREAK);
  }

  private _createLineWriter(): (cells: string[]) => string {
    const separator = this.getSeparatorChar();
    const defuse = createDefuser(separator);
    // A reader that splits at another separator is not to find the quotes of half a text.
    const quote = (text: string) =>
      /[",;\t\r\n]/.test(text) || text.includes(separator) ? `"${text.replaceAll('"', '""')}"` : text;
    return (cells) => cells.map(defuse).map(quote).join(separator);
  }
}
