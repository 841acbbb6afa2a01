import { declareClass, published } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import type { ControlEvent } from "../../kit/events";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";

/** Says which labels and fields belong together, and in which order. Where they stand is up to its `layout`. */
@published
export default class Form extends declareClass(Control, "qel.ui.layout.form.Form", {
  library: "qel.ui.layout",
  properties: {
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** Whether the form is for editing. It does not change the fields themselves. */
    editable: { type: "boolean", group: "Misc" },
  },
  defaultAggregation: "formContainers",
  aggregations: {
    formContainers: { type: "qel.ui.layout.form.FormContainer", multiple: true, singularName: "formContainer" },
    title: { type: "qel.ui.core.Title", altTypes: ["string"], multiple: false },
    /** Renders the title and the containers. A form without one stays empty. */
    layout: { type: "qel.ui.layout.form.FormLayout", multiple: false },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
}) {
  /** While set, changes do not invalidate the form. */
  declare _bNoInvalidate: boolean;

  override init(): void {
    this._bNoInvalidate = false;
  }

  override invalidate(origin?: ManagedObject): void {
    if (!this._bNoInvalidate) super.invalidate(origin);
  }

  /**
   * Runs `change` without invalidating the form. For changes that the rendering under way will show anyway.
   * @internal
   */
  _withoutInvalidation(change: () => void): void {
    const before = this._bNoInvalidate;
    this._bNoInvalidate = true;
    try {
      change();
    } finally {
      this._bNoInvalidate = before;
    }
  }

  toggleContainerExpanded(container: FormContainer): void {
    this.getLayout()?.toggleContainerExpanded(container);
  }

  contentOnAfterRendering(element: FormElement, control: Control): void {
    this.getLayout()?.contentOnAfterRendering(element, control);
  }

  onLayoutDataChange(event: ControlEvent): void {
    if (!this._bNoInvalidate && !this._bIsBeingDestroyed) this.getLayout()?.onLayoutDataChange(event);
  }
}
