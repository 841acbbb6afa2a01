import type { RenderWriter } from "../rendering/RenderManager";
import type View from "./View";

const ViewRenderer = {
  /** The style class that marks the kind of view. */
  kindClass: "",

  render(rm: RenderWriter, view: View): void {
    this.writeRootStart(rm, view);
    rm.write(">");
    this.renderContent(rm, view);
    rm.write("</div>");
  },

  /** Writes the root's start tag, and leaves it open for further attributes. */
  writeRootStart(rm: RenderWriter, view: View): void {
    rm.write("<div").writeControlData(view).addClass("qelUiView").addClass(this.kindClass);
    ViewRenderer.addDisplayClass(rm, view);
    if (view.getWidth()) rm.addStyle("width", view.getWidth());
    if (view.getHeight()) rm.addStyle("height", view.getHeight());
    rm.writeStyles().writeClasses();
  },

  addDisplayClass(rm: RenderWriter, view: View): void {
    if (view.getDisplayBlock()) rm.addClass("qelUiViewDisplayBlock");
  },

  renderContent(rm: RenderWriter, view: View): void {
    for (const control of view.getContent()) rm.renderControl(control);
  },
};

export default ViewRenderer;
