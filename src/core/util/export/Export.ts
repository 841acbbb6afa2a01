import { declareClass, published } from "../../../base/classes";
import type { AggregationBindingInfo } from "../../../base/managed/bindingInfo";
import ManagedObject from "../../../base/ManagedObject";
import { Slices } from "../../../kit/slices";
import type Context from "../../../model/Context";
import type { Sorters } from "../../../model/Sorter";
import File from "../File";
import ExportCell from "./ExportCell";
import "./ExportColumn";
import ExportRow from "./ExportRow";
import type ExportType from "./ExportType";
import { readList } from "./listReading";

/**
 * Writes a list of a model into a file.
 *
 * ```ts
 * new Export({
 *   exportType: new ExportTypeCSV(),
 *   rows: { path: "/Orders", filters, sorter },
 *   columns: [{ name: "Note", template: { content: "{Note}" } }],
 * }).setModel(model).saveFile("orders");
 * ```
 */
@published
export default class Export extends declareClass(ManagedObject, "qel.ui.core.util.Export", {
  publicMethods: ["generate", "saveFile"],
  aggregations: {
    /** The file format. */
    exportType: { type: "qel.ui.core.util.ExportType", multiple: false },
    columns: { type: "qel.ui.core.util.ExportColumn", bindable: true },
    /** The rows. Bind this, without a template, to the list that is to be exported. */
    rows: { type: "qel.ui.core.util.ExportRow", bindable: true, _doesNotRequireFactory: true },
  },
}) {
  /** Leaves `rows` without a live binding, which would read and sort the list long before `generate` does. */
  override _bindAggregation(name: string, info: AggregationBindingInfo): void {
    if (name !== "rows") super._bindAggregation(name, info);
  }

  /**
   * Generates the content of the file, with every entry of the list. The page can be used meanwhile. Rejects when the
   * list cannot be read to its end.
   */
  async generate(): Promise<string> {
    const type = this._requireType();
    const slices = new Slices();
    const rows = (await this._readRows(slices)) ?? (await this._readRows());
    const names = this.getColumns().map((column) => column.getName());
    return type._generateInSlices(names, rows!, slices);
  }

  /**
   * Returns the cell texts of all entries. With `slices`, it pauses now and then, and returns undefined when the
   * entries of an in-memory model have moved meanwhile, so that some would be missing and others be there twice.
   */
  private async _readRows(slices?: Slices): Promise<string[][] | undefined> {
    const info = this.getBindingInfo<AggregationBindingInfo>("rows");
    const model = info && this.getModel(info.model);
    if (!model) throw new Error(`The rows of ${this.toString()} are not bound to a model`);

    const bind = (sorters?: Sorters) =>
      model.bindList(info.path, this.getBindingContext(info.model), sorters, info.filters, info.parameters);
    const { contexts, entries } = await readList(model, bind, info.sorter, info.startIndex, info.length, slices);
    const rows: string[][] = [];
    for (const [index, context] of contexts.entries()) {
      if (slices?.isOver()) await slices.next();
      if (this.bIsDestroyed) throw new Error(`${this.toString()} was destroyed while it was reading`);
      if (entries && context.getObject() !== entries[index]) return undefined;
      rows.push(this._readRow(context, info.model));
    }
    return rows;
  }

  /** Generates the file and hands it to the user. The name comes without an extension. */
  async saveFile(name = "data"): Promise<void> {
    const type = this._requireType();
    File.save(await this.generate(), name, type.getFileExtension(), type.getMimeType(), type.getCharset());
  }

  private _requireType(): ExportType {
    const type = this.getExportType();
    if (!type) throw new Error(`${this.toString()} has no export type`);
    return type;
  }

  /** Returns the cell texts of one entry, through a row that is destroyed again at once. */
  private _readRow(context: Context, modelName: string | undefined): string[] {
    const cells = this.getColumns().map((column) => column.getTemplate()?.clone() ?? new ExportCell());
    const row = new ExportRow({ cells }).setBindingContext(context, modelName);
    try {
      this.addRow(row);
      return cells.map((cell) => cell.getContent());
    } finally {
      row.destroy();
    }
  }
}
