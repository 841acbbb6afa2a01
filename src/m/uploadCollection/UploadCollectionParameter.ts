import { declareClass, published } from "../../base/classes";
import Element from "../../core/Element";

/** A form field or request header that goes with an upload collection's uploads. */
@published
export default class UploadCollectionParameter extends declareClass(Element, "qel.m.UploadCollectionParameter", {
  library: "qel.m",
  properties: {
    name: { type: "string", group: "Data" },
    value: { type: "string", group: "Data" },
  },
}) {}
