// The flow layouts that show a form's containers and elements. Labels and fields stay children of their elements.

import type Control from "../../../core/Control";
import ResponsiveFlowLayout from "../../flow/ResponsiveFlowLayout";
import ResponsiveFlowLayoutData from "../../flow/ResponsiveFlowLayoutData";
import { type Hints, hintsOf } from "../../flow/wrapping";
import { flowDataOf } from "../../shared/layoutData";
import { cellContents } from "../cellContents";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import { CONTAINER_MIN_WIDTH, leastWidth, needsPanel, scaled, visibleElements, withLabel } from "../structure";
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

/** Fields share a line if each can be used there, or has as much as an application asks for. */
function fieldHints(field: Control): Hints {
  const hints = hintsOf(field);
  const isDefault = hints.minWidth === ResponsiveFlowLayoutData.MIN_WIDTH;
  return isDefault ? { ...hints, minWidth: Math.max(hints.minWidth, leastWidth(field)) } : hints;
}

/** Returns whether an application wants more of a field than a share of the line. */
const isArranged = (field: Control) => {
  const { minWidth, linebreak } = hintsOf(field);
  return linebreak || minWidth !== ResponsiveFlowLayoutData.MIN_WIDTH;
};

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
    if (hasLabel && cellContents(this._oElement, isArranged).length > 1) {
      this._oFields ??= this._createFieldsFlow();
    } else {
      this._oFields?.destroy();
      this._oFields = undefined;
    }
  }

  /** Adapts the lines to the present width at once, rather than at the next size report. */
  fit(): void {
    this.root.onThemeChanged();
    this._oFields?.onThemeChanged();
  }

  private _getHints(control: Control): Hints {
    const fields = this._oElement.getFields();
    const label = this._oElement.getLabelControl();
    if (!label) return hintsOf(control);

    const hints = control === label || fields.includes(control) ? hintsOf(control) : groupHints(fields);
    const labelHints = { ...hints, minWidth: scaled(flowDataOf(label) ? hints.minWidth : LABEL_MIN_WIDTH) };
    if (flowDataOf(label)) return control === label ? labelHints : hints;
    if (fields.length === 1 && flowDataOf(fields[0])) return control === label ? labelHints : hints;
    return control === label ? { ...labelHints, weight: LABEL_WEIGHT } : { ...hints, weight: FIELDS_WEIGHT };
  }

  private _getItems(): Control[] {
    return withLabel(this._oElement, this._oFields ? [this._oFields] : cellContents(this._oElement, isArranged));
  }

  private _createFieldsFlow(): ResponsiveFlowLayout {
    const flow = new ResponsiveFlowLayout();
    flow.getContent = () => this._oElement.getFields();
    flow._getHints = fieldHints;
    // Only what is in the page tells its least width.
    flow.addDelegate({ onAfterRendering: () => flow.onThemeChanged() });
    this.root.addContent(flow.addStyleClass("qelUiRLElementFields"));
    return flow;
  }
}

/** Several fields stand beside their label with the sum of their weights. */
function groupHints(fields: Control[]): Hints {
  const hints = fields.filter((field) => field.getVisible()).map(hintsOf);
  return {
    weight: hints.reduce((sum, { weight }) => sum + weight, 0),
    minWidth: Math.max(0, ...hints.map(({ minWidth }) => minWidth)),
    linebreak: !!hints.at(0)?.linebreak,
    linebreakable: true,
    padding: true,
  };
}
