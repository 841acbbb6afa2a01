import { declareClass, published } from "../../base/classes";
import Element from "../Element";

/** One attribute of a `DOMElement`. */
@published
export default class DOMAttribute extends declareClass(Element, "qel.ui.core.tmpl.DOMAttribute", {
  library: "qel.ui.core",
  properties: {
    name: { type: "string", group: "Data", defaultValue: null },
    value: { type: "string", group: "Data", defaultValue: null },
  },
}) {}
