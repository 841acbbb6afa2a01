import { declareClass, published } from "../../../base/classes";
import ManagedObject from "../../../base/ManagedObject";
import type { Slices } from "../../../kit/slices";

/** The base of the file formats that an export can write. */
@published
export default abstract class ExportType extends declareClass(ManagedObject, "qel.ui.core.util.ExportType", {
  abstract: true,
  properties: {
    /** The file's extension, without its dot. */
    fileExtension: { type: "string" },
    mimeType: { type: "string" },
    charset: { type: "string" },
  },
}) {
  /** Returns the content of the file. Each row has one text per column. */
  abstract generate(columnNames: string[], rows: string[][]): string;

  /**
   * Returns what `generate` does. A format that can be written piece by piece lets the page react in between.
   * @internal
   */
  async _generateInSlices(columnNames: string[], rows: string[][], _slices: Slices): Promise<string> {
    return this.generate(columnNames, rows);
  }
}
