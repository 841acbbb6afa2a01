import { declareClass, isA, published } from "../../../base/classes";
import type { Linked, MaybeParent } from "../../../base/ManagedObject";
import type Control from "../../../core/Control";
import type { ControlEvent } from "../../../kit/events";
import GridData from "../../grid/GridData";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import FormLayout from "../FormLayout";
import type { ContainerGrid } from "./containerGrid";
import { createEntries, type Entries } from "./entries";
import { GRID_PROPERTIES } from "./gridProperties";
import { _cleanContainer, _createMainGrid, _createPanels, type MainGrid } from "./mainGrid";

/**
 * Shows a form on twelve-column grids: one for the containers, and one inside each. The form's own width decides
 * between the ranges L, M and S. `GridData` on a container, label or field wins over the properties.
 */
@published
export default class ResponsiveGridLayout extends declareClass(FormLayout, "qel.ui.layout.form.ResponsiveGridLayout", {
  library: "qel.ui.layout",
  properties: GRID_PROPERTIES,
}) {
  declare mContainers: Entries<ContainerGrid>;
  declare _mainGrid?: MainGrid;
  /** Describes each label and field without grid data in turn. Having no parent, it reports its changes to nobody. */
  declare oDummyLayoutData: GridData;

  override init(): void {
    this.mContainers = createEntries();
    this.oDummyLayoutData = new GridData(`${this.getId()}--Dummy`);
  }

  override exit(): void {
    this._destroyGrids();
    this.oDummyLayoutData.destroy();
  }

  /** The grids' ids come from the form and its containers, so the form's next layout needs them. */
  override setParent<To extends MaybeParent>(
    parent: To,
    aggregation?: string | null,
    suppress?: boolean,
  ): Linked<this, To> {
    if (parent !== this.getParent()) this._destroyGrids();
    return super.setParent(parent, aggregation, suppress);
  }

  override onBeforeRendering(): void {
    this._prepareRendering((form) => {
      _createPanels(this, form);
      _createMainGrid(this, form);
    });
  }

  /** The main grid hands its range on, so the others need not watch their sizes. */
  override onAfterRendering(): void {
    if (!this._mainGrid?._bInUse) return;
    for (const [, grid] of Object.values(this.mContainers)) grid._cleanup();
  }

  /** A field without a width of its own fills its cell. */
  override contentOnAfterRendering(element: FormElement, control: Control): void {
    super.contentOnAfterRendering(element, control);
    if (!control.getMetadata().hasProperty("width") || isA(control, "qel.ui.brallow.Image")) return;
    const width = control.prop("width");
    if (!width || width === "auto") control.$().css("width", "100%");
  }

  /** A grid that was hidden has missed the changes of the range. */
  override toggleContainerExpanded(container: FormContainer): void {
    const [panel, grid] = this.mContainers[container.getId()] ?? [];
    if (!panel) return;
    panel.refreshExpanded();
    grid._onParentResize();
  }

  /** Goes to the grid in which the source has a cell. A form element has none. */
  override onLayoutDataChange({ srcControl }: ControlEvent): void {
    const parent = srcControl.getParent();
    if (isA(srcControl, "qel.ui.layout.form.FormContainer")) {
      this._mainGrid?.onLayoutDataChange();
    } else if (isA(parent, "qel.ui.layout.form.FormElement")) {
      this.mContainers[parent.getParent()?.getId() ?? ""]?.[1].onLayoutDataChange();
    }
  }

  /** Which field stands above another depends on the range, so the vertical keys follow the order of the fields. */
  override onqelup(event: ControlEvent): void {
    this.onqelleft(event);
  }

  override onqeldown(event: ControlEvent): void {
    this.onqelright(event);
  }

  private _destroyGrids(): void {
    for (const id of Object.keys(this.mContainers)) _cleanContainer(this, id);
    this._mainGrid?.destroy();
    this._mainGrid = undefined;
  }
}
