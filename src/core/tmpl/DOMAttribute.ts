import { declareClass, published } from "../../base/classes";
import type PropertyBinding from "../../model/PropertyBinding";
import Element from "../Element";

/** One attribute of a `DOMElement`. */
@published
export default class DOMAttribute extends declareClass(Element, "qel.ui.core.tmpl.DOMAttribute", {
  library: "qel.ui.core",
  properties: {
    name: { type: "string", group: "Data", defaultValue: null },
    value: { type: "string", group: "Data", defaultValue: null },
  },
}) {
  /**
   * Set when a template has taken the value from its context.
   * @internal
   */
  declare _bFromContext?: boolean;

  /**
   * Tells whether the name or the value comes from data, as opposed to being written out by the application.
   * @internal
   */
  _holdsData(): boolean {
    return !!this._bFromContext || this.isBound("value") || this.isBound("name");
  }

  /**
   * Returns the text that data has put into the value, as the model or the context holds it.
   * @internal
   */
  _getData(): string {
    if (this._bFromContext) return this.getValue();
    return [this.getBinding<PropertyBinding>("value")?.getValue()].flat().join("");
  }
}
