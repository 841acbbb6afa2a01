import { declareClass, getAccessorHost, type Optional, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { BackgroundDesign } from "../enums";
import ListBase from "./ListBase";

/** A list of items of any kind. */
@published
export default class List extends declareClass(ListBase, "qel.m.List", {
  library: "qel.m",
  properties: {
    backgroundDesign: { type: "qel.m.BackgroundDesign", group: "Appearance", defaultValue: "Solid" },
  },
  aggregations: {
    /** @deprecated Use `qel.m.Table`. Columns turn a list into a table only below compatibility version 1.16. */
    columns: { type: "qel.m.Column", multiple: true, singularName: "column", deprecated: true },
  },
}) {
  private _bBackgroundChosen?: boolean;

  override setBackgroundDesign(design: Optional<BackgroundDesign>): this {
    ListBase.prototype.setBackgroundDesign.call(this, design);
    this._bBackgroundChosen = true;
    return this;
  }

  override onBeforeRendering(): void {
    super.onBeforeRendering();
    if (this.getColumns().length > 0 && !this._isColumnsIncompatible()) this._becomeTable();
  }

  _isColumnsIncompatible(): boolean {
    return getCore().getConfiguration().getCompatibilityVersion("qelMListAsTable").compareTo("1.16") >= 0;
  }

  /** Turns this list into a table by copying the table class's members, metadata and property defaults onto it. */
  private _becomeTable(): void {
    const Table = load("qel/m/Table");
    const design = this._bBackgroundChosen ? this.getBackgroundDesign() : BackgroundDesign.Translucent;
    Object.assign(this, getAccessorHost(Table), Table.prototype);
    this.mProperties = Object.assign(Table.getMetadata().createPropertyBag(), this.mProperties);
    this.setBackgroundDesign(design);
  }
}
