/*
 * Turns a form into nested HTML: a root `div`, a `section` for each visible container, and in it a
 * `div` for each visible element with its controls. Control passes from `render` down to
 * `renderElement`, and the steps call each other through `this`, so a renderer that replaces one
 * step still gets the others. Classes, styles and attributes have to be written while their tag is
 * still open, that is, before the `>`. Titles of the form and of its containers share one method.
 */
import type Control from "../../core/Control";
import type Title from "../../core/items/Title";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Form from "./Form";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";
import type FormLayout from "./FormLayout";
import { withLabel, visibleContainers, visibleElements } from "./structure";
import { CONTAINER_TITLE_LEVEL, type FormTitle, formTitleLevel, titleIdOf, titleLevel } from "./titles";

/** Writes a form as nested blocks. The renderers of the other form layouts replace some of its steps. */
const FormLayoutRenderer = {
  render(rm: RenderWriter, layout: FormLayout): void {
    // A layout outside a form writes nothing, so it has no node in the page.
    const form = layout._getForm();
    if (form) this.renderForm(rm, layout, form);
  },

  renderForm(rm: RenderWriter, layout: FormLayout, form: Form): void {
    rm.write("<div").writeControlData(layout).addClass(this.getMainClass()).writeClasses().write(">");
    // Passes the form's id, not the layout's, because the form's root names itself by the title's
    // id.
    this.renderTitle(rm, form.getTitle(), undefined, false, formTitleLevel(), form.getId());
    this.renderContainers(rm, layout, form);
    rm.write("</div>");
  },

  getMainClass(): string {
    return "qelUiFormLayout";
  },

  renderContainers(rm: RenderWriter, layout: FormLayout, form: Form): void {
    for (const container of visibleContainers(form)) this.renderContainer(rm, layout, container);
  },

  renderContainer(rm: RenderWriter, layout: FormLayout, container: FormContainer): void {
    const id = container.getId();
    const expandable = container.getExpandable();
    rm.write("<section").writeElementData(container).addClass("qelUiFormContainer").writeClasses();
    writeTooltip(rm, container);
    this.writeAccessibilityStateContainer(rm, container);
    rm.write(">");
    this.renderTitle(rm, container.getTitle(), container._oExpandButton, expandable, CONTAINER_TITLE_LEVEL, id);

    if (expandable) {
      // `toggleContainerExpanded` finds this node by the suffix `content` and switches its
      // `display`. The elements are therefore written even while collapsed, and expanding needs no
      // rendering.
      rm.write("<div").writeAttribute("id", `${id}-content`);
      if (!container.getExpanded()) rm.addStyle("display", "none");
      rm.writeStyles().write(">");
    }
    for (const element of visibleElements(container)) this.renderElement(rm, layout, element);
    if (expandable) rm.write("</div>");
    rm.write("</section>");
  },

  renderElement(rm: RenderWriter, _layout: FormLayout, element: FormElement): void {
    rm.write("<div").writeElementData(element).addClass("qelUiFormElement").writeClasses().write(">");
    for (const control of withLabel(element)) rm.renderControl(control);
    rm.write("</div>");
  },

  /**
   * Writes a title, if there is one. A plain text's node derives its id from `contentId`, the id of the form or
   * container.
   */
  renderTitle(
    rm: RenderWriter,
    title: FormTitle,
    expander: Control | undefined,
    showExpander: boolean,
    defaultLevel: string | false | undefined,
    contentId: string,
  ): void {
    // The expander stands inside the heading, so an expandable container without a title shows no
    // expander either.
    if (!title) return;
    const level = titleLevel(title, defaultLevel);
    // The level serves as tag name and class suffix: `H2` opens `<H2` with the class
    // `qelUiFormTitleH2`.
    rm.write(`<${level}`).addClass("qelUiFormTitle").addClass(`qelUiFormTitle${level}`);
    if (typeof title === "string") rm.writeAttribute("id", `${contentId}--title`);
    else writeTitleAttributes(rm, title);
    rm.writeClasses().write(">");

    if (showExpander) rm.renderControl(expander);
    if (typeof title !== "string" && title.getIcon()) rm.writeIcon(title.getIcon(), [], { id: `${title.getId()}-ico` });
    // The second argument turns line breaks into `br` nodes, so "a\nb" stays on two lines.
    rm.writeEscaped(typeof title === "string" ? title : title.getText(), true).write(`</${level}>`);
  },

  writeAccessibilityStateContainer(rm: RenderWriter, container: FormContainer): void {
    rm.writeAccessibilityState(container, { role: "form", labelledby: titleIdOf(container) });
  },
};

function writeTitleAttributes(rm: RenderWriter, title: Title): void {
  rm.writeElementData(title).addClass(title.getEmphasized() && "qelUiFormTitleEmph");
  writeTooltip(rm, title);
}

export default FormLayoutRenderer;
