/*
 * Writes a simple form as one outer div with its classes, width and tooltip, and leaves what
 * stands inside to the inner form's own rendering.
 */
import { addWidth, writeTooltip } from "../../../core/rendering/attributes";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type SimpleForm from "./SimpleForm";

const SimpleFormRenderer = {
  render(rm: RenderWriter, form: SimpleForm): void {
    rm.write("<div").writeControlData(form).addClass("qelUiSimpleForm");
    addWidth(rm, form.getWidth());
    writeTooltip(rm, form);
    rm.writeClasses().writeStyles().write(">").renderControl(form._getForm());
    rm.write("</div>");
  },
};

export default SimpleFormRenderer;
