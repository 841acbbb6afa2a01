import { declareClass, published } from "../../base/classes";
import Element from "../Element";

/** The base of the hints that a control carries for the layout that contains it. */
@published
export default class LayoutData extends declareClass(Element, "qel.ui.core.LayoutData", {
  library: "qel.ui.core",
}) {
  /** Tells the layout through `onLayoutDataChange`, and leaves the control that carries the data as it is. */
  override invalidate(): void {
    const owner = this.getParent();
    if (owner instanceof LayoutData) owner.invalidate();
    else if (owner instanceof Element) owner._reportLayoutDataChange();
  }
}
