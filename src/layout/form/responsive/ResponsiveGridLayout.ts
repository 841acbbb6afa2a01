import { declareClass, isA, published } from "../../../base/classes";
import type { Linked, MaybeParent } from "../../../base/ManagedObject";
import type Control from "../../../core/Control";
import type { ControlEvent } from "../../../kit/events";
import { dictionary } from "../../../kit/objects";
import GridData from "../../grid/GridData";
import { stretch } from "../../shared/stretching";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import FormLayout from "../FormLayout";
import type { ContainerGrid } from "./containerGrid";
import { type Entries } from "./entries";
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
  /**
   * Scratch grid data, filled in turn for each label and field that has none. It has no parent, so its changes cause no
   * rendering.
   */
  declare oDummyLayoutData: GridData;

  override init(): void {
    this.mContainers = dictionary();
    this.oDummyLayoutData = new GridData(`${this.getId()}--Dummy`);
  }

  override exit(): void {
    this._destroyGrids();
    this.oDummyLayoutData.destroy();
  }

  /** Destroys the grids when the layout leaves its form, since the form's next layout needs their ids. */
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

  /** Stops the containers' grids from watching their sizes while the main grid hands its range on to them. */
  override onAfterRendering(): void {
    if (!this._mainGrid?._bInUse) return;
    for (const [, grid] of Object.values(this.mContainers)) grid._cleanup();
  }

  /** Stretches a field without a width of its own across its cell. */
  override contentOnAfterRendering(element: FormElement, control: Control): void {
    super.contentOnAfterRendering(element, control);
    stretch(control);
  }

  /** Shows or hides the container's content, and updates the range of its grid, which misses changes while hidden. */
  override toggleContainerExpanded(container: FormContainer): void {
    const [panel, grid] = this.mContainers[container.getId()] ?? [];
    if (!panel) return;
    panel.refreshExpanded();
    grid._onParentResize();
  }

  /** Passes the change to the grid in which the source has a cell. A form element has no cell. */
  override onLayoutDataChange({ srcControl }: ControlEvent): void {
    const parent = srcControl.getParent();
    if (isA(srcControl, "qel.ui.layout.form.FormContainer")) {
      this._mainGrid?.onLayoutDataChange();
    } else if (isA(parent, "qel.ui.layout.form.FormElement")) {
      this.mContainers[parent.getParent()?.getId() ?? ""]?.[1].onLayoutDataChange();
    }
  }

  /** Moves in the order of the fields, since the range decides which field stands above another. */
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
