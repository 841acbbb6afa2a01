// The flow layouts that show a form's containers and elements. Labels and fields stay children of their elements.

import type Control from "../../../core/Control";
import type { ControlEvent } from "../../../kit/events";
import ResponsiveFlowLayout from "../../flow/ResponsiveFlowLayout";
import ResponsiveFlowLayoutData from "../../flow/ResponsiveFlowLayoutData";
import { type Hints, hintsOf } from "../../flow/wrapping";
import { flowDataOf } from "../../shared/layoutData";
import { leastWidth } from "../../shared/leastWidths";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import { CONTAINER_MIN_WIDTH, labelAndFields, needsPanel, visibleElements } from "../structure";
import { fillWith } from "./entries";

/** A label and its fields share a row by these weights, unless one of them has layout data. */
const [LABEL_WEIGHT, FIELDS_WEIGHT] = [3, 5];
/** A label that would get less, in pixels, stands above its fields. */
const LABEL_MIN_WIDTH = 192;

export interface ContainerFlow extends ResponsiveFlowLayout {
  oContainer: FormContainer;
  mElementFlows: Map<FormElement, ElementFlow>;
}

export function createContainerFlow(container: FormContainer): ContainerFlow {
  const defaultData = new ResponsiveFlowLayoutData({ minWidth: CONTAINER_MIN_WIDTH });
  return Object.assign(new ResponsiveFlowLayout({ layoutData: defaultData }), {
    oContainer: container,
    mElementFlows: new Map(),
    getLayoutData: () => flowDataOf(container) ?? defaultData,
    _getAccessibleRole: () => (needsPanel(container) ? null : "form"),
  });
}

/** Gives the flow one item for each visible element of its container. */
export function updateContainerFlow(flow: ContainerFlow): void {
  const former = flow.mElementFlows;
  const elements = visibleElements(flow.oContainer);
  const current = new Map(elements.map((element) => [element, former.get(element) ?? new ElementFlow(element)]));
  for (const [element, elementFlow] of former) if (!current.has(element)) elementFlow.root.destroy();
  for (const elementFlow of current.values()) elementFlow.update();

  flow.mElementFlows = current;
  const roots = Array.from(current.values(), ({ root }) => root);
  fillWith(flow, roots);
}

/** Fields share a line if each has room for its words, or as much as an application asks for. */
function fieldHints(field: Control): Hints {
  const hints = hintsOf(field);
  const isDefault = hints.minWidth === ResponsiveFlowLayoutData.MIN_WIDTH;
  return isDefault ? { ...hints, minWidth: Math.max(hints.minWidth, leastWidth(field)) } : hints;
}

/** Shows one element. Several fields beside a label get a flow of their own, so that they go below it together. */
class ElementFlow {
  readonly root: ResponsiveFlowLayout;
  private readonly _oElement: FormElement;
  private _oFields?: ResponsiveFlowLayout;

  constructor(element: FormElement) {
    const defaultData = new ResponsiveFlowLayoutData({ margin: false, linebreak: true });
    this._oElement = element;
    this.root = Object.assign(new ResponsiveFlowLayout({ layoutData: defaultData }), {
      getContent: () => this._getItems(),
      getLayoutData: () => flowDataOf(element) ?? defaultData,
      _getHints: (control: Control) => this._getHints(control),
    }).addStyleClass("qelUiRLElement");
  }

  update(): void {
    const hasLabel = !!this._oElement.getLabelControl();
    this.root.toggleStyleClass("qelUiRLElementWithLabel", hasLabel);
    if (hasLabel && this._oElement.getFields().length > 1) {
      this._oFields ??= this._createFieldsFlow();
      this._sizeFieldsFlow();
    } else {
      this._oFields?.destroy();
      this._oFields = undefined;
    }
  }

  /** Arranges the lines anew after the layout data of the label or of a field has changed. */
  rearrange(event: ControlEvent): void {
    this._sizeFieldsFlow();
    this.root.onLayoutDataChange(event);
  }

  /** Adapts the lines to the present width at once, rather than at the next size report. */
  fit(): void {
    this.root.onThemeChanged();
    this._oFields?.onThemeChanged();
  }

  private _getHints(control: Control): Hints {
    const hints = hintsOf(control);
    const label = this._oElement.getLabelControl();
    if (!label) return fieldHints(control);
    if (flowDataOf(label)) return hints;
    const labelHints = { ...hints, minWidth: LABEL_MIN_WIDTH };
    if (this._oElement.getFields().some(flowDataOf)) return control === label ? labelHints : hints;
    return control === label ? { ...labelHints, weight: LABEL_WEIGHT } : { ...hints, weight: FIELDS_WEIGHT };
  }

  private _getItems(): Control[] {
    const label = this._oElement.getLabelControl();
    return label && this._oFields ? [label, this._oFields] : labelAndFields(this._oElement);
  }

  private _createFieldsFlow(): ResponsiveFlowLayout {
    const flow = new ResponsiveFlowLayout({ layoutData: new ResponsiveFlowLayoutData() });
    flow.getContent = () => this._oElement.getFields();
    flow._getHints = fieldHints;
    flow.onLayoutDataChange = (event) => {
      ResponsiveFlowLayout.prototype.onLayoutDataChange.call(flow, event);
      this._sizeFieldsFlow();
      this.root.onLayoutDataChange(event);
    };
    this.root.addContent(flow.addStyleClass("qelUiRLElementFields"));
    return flow;
  }

  /** Gives the fields' flow the sum of their weights, with which it stands beside the label. */
  private _sizeFieldsFlow(): void {
    const group = this._oFields && flowDataOf(this._oFields);
    if (!group) return;
    const { WEIGHT, MIN_WIDTH } = ResponsiveFlowLayoutData;
    const fields = this._oElement
      .getFields()
      .filter((field) => field.getVisible())
      .map(flowDataOf);
    const weight = fields.reduce((sum, data) => sum + (data?.getWeight() ?? WEIGHT), 0);
    const minWidth = Math.max(0, ...fields.map((data) => data?.getMinWidth() ?? MIN_WIDTH));
    group.setProperty("weight", weight, true).setProperty("minWidth", minWidth, true);
    group.setProperty("linebreak", fields.at(0)?.getLinebreak(), true);
  }
}
