import { declareClass, published } from "../../base/classes";
import Element from "../../core/Element";

/** A form field or request header that goes with a file uploader's uploads. */
@published
export default class FileUploaderParameter extends declareClass(Element, "qel.ui.unified.FileUploaderParameter", {
  library: "qel.ui.unified",
  properties: {
    name: { type: "string", group: "Data" },
    value: { type: "string", group: "Data" },
  },
}) {}
