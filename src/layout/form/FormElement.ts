import { declareClass, isA, type Optional, published } from "../../base/classes";
import type Control from "../../core/Control";
import Element, { type EventDelegate } from "../../core/Element";
import type { AccessibilityState } from "../../core/rendering/RenderManager";
import type { ControlEvent } from "../../kit/events";
import type FieldLine from "./FieldLine";
import { type FormLabel, getFormHelper } from "./formHelper";
import { ownerOf } from "./structure";

/** A control that serves as a label. It need not have the label methods. */
type LabelControl = Control & { isRequired?: () => boolean; setAlternativeLabelFor?(field?: Control | null): unknown };

/** A row of a form: one label and the fields that it names. The form's layout renders it. */
@published
export default class FormElement extends declareClass(Element, "qel.ui.layout.form.FormElement", {
  library: "qel.ui.layout",
  properties: {
    visible: { type: "boolean", group: "Misc", defaultValue: true },
  },
  defaultAggregation: "fields",
  aggregations: {
    /** A label control, or a text for which the element makes one. */
    label: { type: "qel.ui.core.Label", altTypes: ["string"], multiple: false },
    fields: { type: "qel.ui.core.Control", multiple: true, singularName: "field" },
  },
}) {
  /** Shows a label that was given as a text. */
  declare _oLabel?: FormLabel;
  /** Shows the fields where they stand in one cell. @internal */
  declare _oLine?: FieldLine;
  /** The `isRequired` that the label control had before it came here. */
  declare private _fnOwnRequiredTest?: () => boolean;
  declare private _oFieldDelegate: EventDelegate;

  override init(): void {
    this._oFieldDelegate = {
      oElement: this,
      onAfterRendering: (event: ControlEvent<Event> & { srcControl: Control }) =>
        ownerOf(this)?.contentOnAfterRendering?.(this, event.srcControl),
    };
  }

  override exit(): void {
    this._destroyInternalLabel();
    this._oLine?.destroy();
  }

  /** Returns the control that shows the label, also if the label was given as a text. */
  getLabelControl(): LabelControl | null {
    return this._oLabel ?? this._getGivenLabel();
  }

  override setLabel(label: Optional<Control | string>): this {
    this.validateAggregation("label", label, false);
    this._releaseGivenLabel();
    super.setLabel(label);

    if (typeof label === "string") {
      this._showLabelText(label);
    } else {
      this._destroyInternalLabel();
      this._adoptGivenLabel();
    }
    this._updateLabelFor();
    return this;
  }

  override destroyLabel(): this {
    this._destroyInternalLabel();
    return super.destroyLabel();
  }

  override addField(field: Optional<Control>): this {
    super.addField(field);
    this._adoptFields([field]);
    return this;
  }

  override insertField(field: Optional<Control>, index: number): this {
    super.insertField(field, index);
    this._adoptFields([field]);
    return this;
  }

  override removeField(field: Control | string | number): Control | null {
    const removed = super.removeField(field);
    this._releaseFields(removed ? [removed] : []);
    return removed;
  }

  override removeAllFields(): Control[] {
    const removed = super.removeAllFields();
    this._releaseFields(removed);
    return removed;
  }

  override destroyFields(): this {
    const fields = this.getFields();
    super.destroyFields();
    this._releaseFields(fields);
    return this;
  }

  /** Rebuilds the fields from their binding, and points the label at the first. */
  updateFields(): this {
    this._releaseFields(this.getFields());
    this.updateAggregation("fields");
    this._adoptFields(this.getFields());
    return this;
  }

  /** Adds the label to the ARIA labels of every field, since the label itself points only at the first. */
  enhanceAccessibilityState(child: Element, state: AccessibilityState): AccessibilityState {
    const label = this.getLabelControl();
    if (!label || label === child) return state;

    const ids = state.labelledby ? String(state.labelledby).split(" ") : [];
    if (!ids.includes(label.getId())) state.labelledby = [label.getId(), ...ids].join(" ");
    return state;
  }

  onLayoutDataChange(event: ControlEvent): void {
    ownerOf(this)?.onLayoutDataChange?.(event);
  }

  private _getGivenLabel(): LabelControl | null {
    const label = this.getLabel();
    return isA(label, "qel.ui.core.Control") ? label : null;
  }

  private _showLabelText(text: string): void {
    if (this._oLabel) {
      this._oLabel.setText(text);
    } else {
      this._oLabel = getFormHelper().createLabel(text).setParent(this);
      this._oLabel.isRequired = hasRequiredField;
    }
  }

  private _destroyInternalLabel(): void {
    this._oLabel?.destroy();
    this._oLabel = undefined;
  }

  private _adoptGivenLabel(): void {
    const label = this._getGivenLabel();
    if (!label?.isRequired || label.isRequired === hasRequiredField) return;
    this._fnOwnRequiredTest = label.isRequired;
    label.isRequired = hasRequiredField;
  }

  private _releaseGivenLabel(): void {
    const label = this._getGivenLabel();
    if (label?.isRequired === hasRequiredField) label.isRequired = this._fnOwnRequiredTest;
    label?.setAlternativeLabelFor?.(null);
  }

  private _adoptFields(fields: (Control | null | undefined)[]): void {
    // A simple form that notices a new field may already have moved it on.
    for (const field of fields) if (field?.getParent() === this) field.addDelegate(this._oFieldDelegate);
    this._updateLabelFor();
  }

  private _releaseFields(fields: Control[]): void {
    for (const field of fields) field.removeDelegate(this._oFieldDelegate);
    this._updateLabelFor();
  }

  private _updateLabelFor(): void {
    this.getLabelControl()?.setAlternativeLabelFor?.(this.getFields().at(0));
  }
}

/**
 * Returns whether a field beside the label is required. Replaces a label's `isRequired` while it is in a form element.
 */
function hasRequiredField(this: Control): boolean {
  const element = this.getParent();
  if (!(element instanceof FormElement)) return false;
  return element.getFields().some((field: Control & { getRequired?(): unknown }) => field.getRequired?.() === true);
}
