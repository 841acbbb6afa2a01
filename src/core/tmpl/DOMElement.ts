import { declareClass, published } from "../../base/classes";
import Control from "../Control";

/** An HTML element as a control, so that its text and attributes can be bound. */
@published
export default class DOMElement extends declareClass(Control, "qel.ui.core.tmpl.DOMElement", {
  library: "qel.ui.core",
  properties: {
    /** The text before the child elements. */
    text: { type: "string", group: "Appearance", defaultValue: null },
    tag: { type: "string", group: "Behavior", defaultValue: "span" },
  },
  defaultAggregation: "elements",
  aggregations: {
    attributes: { type: "qel.ui.core.tmpl.DOMAttribute", multiple: true, singularName: "attribute" },
    elements: { type: "qel.ui.core.tmpl.DOMElement", multiple: true, singularName: "element" },
  },
}) {}
