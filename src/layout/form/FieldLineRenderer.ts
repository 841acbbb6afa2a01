/*
 * Writes each field of the parent form element into a wrapper of its own, marking those that are
 * not narrow.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { isNarrow } from "../shared/stretching";
import type FieldLine from "./FieldLine";
import type FormElement from "./FormElement";

const FieldLineRenderer = {
  render(rm: RenderWriter, line: FieldLine): void {
    rm.write("<div").writeControlData(line).addClass("qelUiFormLine").writeClasses().write(">");
    // The line holds no fields itself, so it can only be rendered while it has a parent.
    for (const field of line.getParent<FormElement>()!.getFields()) {
      rm.write("<div")
        .addClass(!isNarrow(field) && "qelUiFormLineWide")
        .writeClasses();
      rm.write(">").renderControl(field);
      rm.write("</div>");
    }
    rm.write("</div>");
  },
};

export default FieldLineRenderer;
