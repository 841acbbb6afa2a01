import { declareClass, published } from "../../base/classes";
import Element from "../Element";

/** The base of the hints that a control carries for the layout that contains it. */
@published
export default class LayoutData extends declareClass(Element, "qel.ui.core.LayoutData", {
  library: "qel.ui.core",
}) {
  /** A change concerns the layout, not the control that carries the data: the layout gets `onLayoutDataChange`. */
  override invalidate(): void {
    const owner = this.getParent();
    if (owner instanceof LayoutData) owner.invalidate();
    else if (owner instanceof Element) owner._reportLayoutDataChange();
  }
}
