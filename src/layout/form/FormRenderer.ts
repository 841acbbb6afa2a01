/*
 * Writes the `div` that surrounds a form, with its classes, width, tooltip and ARIA state, and
 * then has the layout rendered inside it; without a layout the `div` stays empty and a warning is
 * logged.
 */
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { log } from "../../kit/log";
import type Form from "./Form";
import { getFormHelper } from "./formHelper";
import { titleIdOf } from "./titles";

/** Writes the form's root. The layout renders everything inside it. */
const FormRenderer = {
  render(rm: RenderWriter, form: Form): void {
    rm.write("<div").writeControlData(form).writeAttribute("data-qel-ui-customfastnavgroup", "true");
    rm.addClass("qelUiForm").addClass(getFormHelper().addFormClass());
    if (form.getEditable()) rm.addClass("qelUiFormEdit").addClass("qelUiFormEdit-CTX");
    addWidth(rm, form.getWidth());
    writeTooltip(rm, form);
    // For a title given as plain text, this is the id that the layout's `renderTitle` writes, such
    // as `bare--title`.
    rm.writeAccessibilityState(form, { role: "form", labelledby: { value: titleIdOf(form), append: true } });
    rm.writeClasses().writeStyles().write(">");

    const layout = form.getLayout();
    if (layout) rm.renderControl(layout);
    else log.warning(`Form "${form.getId()}" - Layout missing!`, "Renderer", "Form");
    rm.write("</div>");
  },
};

export default FormRenderer;
