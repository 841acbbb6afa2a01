import { declareClass, published } from "../../../base/classes";
import type LayoutData from "../../../core/items/LayoutData";
import ContainerPanel from "./ContainerPanel";

/** Frames the flow layout of a container that has a title or is expandable. */
@published
export default class ResponsiveLayoutPanel extends declareClass(
  ContainerPanel,
  "qel.ui.layout.form.ResponsiveLayoutPanel",
  {
    library: "qel.ui.layout",
    renderer: "qel.ui.layout.form.ContainerPanelRenderer",
  },
) {
  override _getMainClass(): string {
    return "qelUiRLContainer";
  }

  /** The framed flow answers for its container. */
  protected override _findContainerData(): LayoutData | undefined {
    return this.getContent()?.getLayoutData() ?? undefined;
  }
}
