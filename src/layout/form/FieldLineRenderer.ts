import type { RenderWriter } from "../../core/rendering/RenderManager";
import { leastWidth } from "../shared/leastWidths";
import { isNarrow } from "../shared/stretching";
import type FieldLine from "./FieldLine";
import type FormElement from "./FormElement";

const FieldLineRenderer = {
  render(rm: RenderWriter, line: FieldLine): void {
    rm.write("<div").writeControlData(line).addClass("qelUiFormLine").writeClasses().write(">");
    for (const field of line.getParent<FormElement>()!.getFields()) {
      rm.write("<div");
      if (!isNarrow(field, line._bIgnoresWidths)) rm.addStyle("flex", `1 1 ${leastWidth(field)}px`);
      rm.writeStyles().write(">").renderControl(field);
      rm.write("</div>");
    }
    rm.write("</div>");
  },
};

export default FieldLineRenderer;
