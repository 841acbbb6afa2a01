/*
 * Supplies what the shared panel needs to frame a grid: the base of its class names and the lookup
 * of grid data.
 */
import { declareClass, published } from "../../../base/classes";
import type LayoutData from "../../../core/items/LayoutData";
import { gridDataOf } from "../../shared/layoutData";
import type FormContainer from "../FormContainer";
import ContainerPanel from "./ContainerPanel";

/** Frames the grid of a container that has a title or is expandable. */
@published
export default class ResponsiveGridLayoutPanel extends declareClass(
  ContainerPanel,
  "qel.ui.layout.form.ResponsiveGridLayoutPanel",
  {
    library: "qel.ui.layout",
    renderer: "qel.ui.layout.form.ContainerPanelRenderer",
  },
) {
  /**
   * A collapsed panel thus also carries qelUiRGLContainerColl.
   */
  override _getMainClass(): string {
    return "qelUiRGLContainer";
  }

  protected override _findContainerData(container: FormContainer): LayoutData | undefined {
    // If the container has no grid data, getLayoutData falls back to the data set on the panel.
    return gridDataOf(container);
  }
}
