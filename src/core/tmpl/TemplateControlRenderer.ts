import type { RenderWriter } from "../rendering/RenderManager";
import type { default as TemplateControl, TemplateRenderer } from "./TemplateControl";

/** What the renderer of a class that is declared from a template adds. */
interface Declared {
  renderTemplate?: TemplateRenderer;
  hasControlData?: boolean;
}

const TemplateControlRenderer = {
  /** Writes an element around the template's output, unless the page or the template supplies the root. */
  render(this: Declared, rm: RenderWriter, control: TemplateControl): void {
    const renderTemplate = this.renderTemplate ?? control.getTemplateRenderer();
    const needsRoot = !control.isInline() && !(this.hasControlData ?? renderTemplate?.hasControlData);

    if (needsRoot) rm.write("<div").writeControlData(control).writeStyles().writeClasses().write(">");
    renderTemplate?.(rm, control);
    if (needsRoot) rm.write("</div>");
  },
};

export default TemplateControlRenderer;
