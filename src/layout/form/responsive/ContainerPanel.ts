import { declareClass, published } from "../../../base/classes";
import Control from "../../../core/Control";
import type LayoutData from "../../../core/items/LayoutData";
import { getCore } from "../../../kit/core";
import type FormContainer from "../FormContainer";
import { isCollapsed } from "../structure";

/** Stands for a form container in a responsive layout: its title, and below it the content that can be collapsed. */
@published
export default abstract class ContainerPanel extends declareClass(Control, "qel.ui.layout.form.ContainerPanel", {
  library: "qel.ui.layout",
  abstract: true,
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: false },
  },
  associations: {
    container: { type: "qel.ui.layout.form.FormContainer", multiple: false },
    layout: { type: "qel.ui.layout.form.FormLayout", multiple: false },
  },
}) {
  /** Returns the root's class. The suffix "Coll" marks a collapsed panel, and "Cont" the content's node. @internal */
  abstract _getMainClass(): string;

  /** Returns the container's layout data of the class that the layout understands. @internal */
  protected abstract _findContainerData(container: FormContainer): LayoutData | undefined;

  /** @internal */
  _getFormContainer(): FormContainer | undefined {
    return getCore().byId<FormContainer>(this.getContainer());
  }

  /** Returns the container's own layout data if it has any, and otherwise what the layout has set on the panel. */
  override getLayoutData(): LayoutData | null {
    const container = this._getFormContainer();
    return (container && this._findContainerData(container)) ?? super.getLayoutData();
  }

  /** Shows or hides the content without rendering it. */
  refreshExpanded(): void {
    const container = this._getFormContainer();
    if (container) this.$().toggleClass(`${this._getMainClass()}Coll`, isCollapsed(container));
  }
}
