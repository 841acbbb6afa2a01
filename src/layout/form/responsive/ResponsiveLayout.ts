import { declareClass, isA, published } from "../../../base/classes";
import type { ControlEvent } from "../../../kit/events";
import { dictionary } from "../../../kit/objects";
import ResponsiveFlowLayout from "../../flow/ResponsiveFlowLayout";
import type Form from "../Form";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import FormLayout from "../FormLayout";
import { needsPanel, visibleContainers } from "../structure";
import { _deletePanel, cellsOf, type Entries, fillWith, obsoleteIds } from "./entries";
import { type ContainerFlow, createContainerFlow, updateContainerFlow } from "./flows";
import ResponsiveLayoutPanel from "./ResponsiveLayoutPanel";

/**
 * Shows a form in nested flow layouts: the containers, and the label and fields of each element, stand side by side for
 * as long as they fit. `ResponsiveFlowLayoutData` on any of them gives its share and its breaks.
 */
@published
export default class ResponsiveLayout extends declareClass(FormLayout, "qel.ui.layout.form.ResponsiveLayout", {
  library: "qel.ui.layout",
}) {
  declare mContainers: Entries<ContainerFlow>;
  /** Arranges the containers, once there are several. */
  declare _mainRFLayout?: ResponsiveFlowLayout;

  override init(): void {
    this.mContainers = dictionary();
  }

  override exit(): void {
    for (const id of Object.keys(this.mContainers)) this._cleanContainer(id);
    this._mainRFLayout?.destroy();
    this._mainRFLayout = undefined;
  }

  override onBeforeRendering(): void {
    this._prepareRendering((form) => {
      for (const container of form.getFormContainers()) container._checkProperties();
      for (const id of obsoleteIds(form, this.mContainers)) this._cleanContainer(id);
      for (const container of visibleContainers(form)) this._updateContainer(container);
      this._updateMainFlow(form);
    });
  }

  /** Shows or hides the container's content. On expanding, arranges its lines, which had no width while hidden. */
  override toggleContainerExpanded(container: FormContainer): void {
    const [panel, flow] = this.mContainers[container.getId()] ?? [];
    panel?.refreshExpanded();
    if (!panel?.getDomRef() || !container.getExpanded()) return;
    flow.onThemeChanged();
    for (const elementFlow of flow.mElementFlows.values()) elementFlow.fit();
  }

  /** Passes the change to the flow layout in which the source is an item. */
  override onLayoutDataChange(event: ControlEvent): void {
    if (!this.getDomRef()) return;
    const source = event.srcControl;
    const parent = source.getParent();
    if (isA(parent, "qel.ui.layout.form.FormElement")) {
      this._flowAround(parent)?.mElementFlows.get(parent)?.root.onLayoutDataChange(event);
    } else if (isA(source, "qel.ui.layout.form.FormElement")) {
      this._flowAround(source)?.onLayoutDataChange(event);
    } else {
      this._mainRFLayout?.onLayoutDataChange(event);
    }
  }

  private _flowAround(element: FormElement): ContainerFlow | undefined {
    return this.mContainers[element.getParent()?.getId() ?? ""]?.[1];
  }

  private _updateContainer(container: FormContainer): void {
    const id = container.getId();
    // A binding replaces a container by another of the same id.
    if (id in this.mContainers && this.mContainers[id][1].oContainer !== container) this._cleanContainer(id);

    const [panel, flow] = this.mContainers[id] ?? [undefined, createContainerFlow(container)];
    if (needsPanel(container)) {
      this.mContainers[id] = [panel ?? new ResponsiveLayoutPanel({ container, layout: this, content: flow }), flow];
    } else {
      _deletePanel(panel);
      this.mContainers[id] = [undefined, flow];
    }
    updateContainerFlow(flow);
  }

  private _updateMainFlow(form: Form): void {
    const cells = cellsOf(form, this.mContainers);
    if (cells.length > 1) fillWith((this._mainRFLayout ??= new ResponsiveFlowLayout().setParent(this)), cells);
    else cells.at(0)?.setParent(this);
  }

  private _cleanContainer(id: string): void {
    const [panel, flow] = this.mContainers[id];
    flow.destroy();
    _deletePanel(panel);
    delete this.mContainers[id];
  }
}
