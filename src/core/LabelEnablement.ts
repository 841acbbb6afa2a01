import { isA, type Optional } from "../base/classes";
import { getCore } from "../kit/core";
import type Control from "./Control";
import type Element from "./Element";
import type { RenderWriter } from "./rendering/RenderManager";

/** What `enrich` adds to a label class. */
export interface LabelMethods {
  /** Returns the id of the labelled control: `labelFor`, or else the alternative. Empty when there is neither. */
  getLabelForRendering(): string;
  /** Lets a form name the control to label, for labels that have no `labelFor`. */
  setAlternativeLabelFor(control: Optional<Element | string>): this;
  /** Returns whether the label is shown as required. */
  isRequired(): boolean;
}

export type Label = Control & LabelMethods;

/** A class with the single association `labelFor`. */
type Labelling = Control & { getLabelFor(): string | null | undefined };
type Enriched = Labelling & LabelMethods & { _sAlternativeId?: string; _sLabelledId?: string };

/** The ids of the labels that point to a control, by the control's id. */
const labelsByTarget = new Map<string, Set<string>>();

/** Records which control a label points to, and invalidates the controls that gain or lose it. */
function pointAt(label: Enriched, targetId: string): void {
  const formerId = label._sLabelledId ?? "";
  if (targetId === formerId) return;
  label._sLabelledId = targetId;

  const formerLabels = labelsByTarget.get(formerId);
  if (formerLabels?.delete(label.getId()) && formerLabels.size === 0) labelsByTarget.delete(formerId);
  if (targetId) labelsByTarget.set(targetId, (labelsByTarget.get(targetId) ?? new Set<string>()).add(label.getId()));

  for (const id of [formerId, targetId]) {
    const control = getCore().byId(id);
    if (control?.getDomRef()) control.invalidate();
  }
}

const methods = {
  getLabelForRendering(this: Enriched): string {
    return this.getLabelFor() || this._sAlternativeId || "";
  },

  setAlternativeLabelFor(this: Enriched, control: Optional<Element | string>): Enriched {
    const formerTarget = this.getLabelForRendering();
    this._sAlternativeId = typeof control === "string" ? control : control?.getId();
    pointAt(this, this.getLabelForRendering());
    if (this.getLabelForRendering() !== formerTarget && this.bOutput) this.invalidate();
    return this;
  },

  isRequired(this: Enriched): boolean {
    return [this, getCore().byId(this.getLabelForRendering())].some((element) => element?.prop("required") === true);
  },
};

/** Connects labels with the controls that they label. */
const LabelEnablement = {
  /** Mixin that gives a label class the `LabelMethods`: `LabelEnablement.enrich(Class.prototype)`. */
  enrich(labelClass: Labelling | { prototype: Labelling }): void {
    const prototype = "prototype" in labelClass ? labelClass.prototype : labelClass;
    const { setAssociation, destroy } = prototype;

    Object.assign(prototype, methods, {
      setAssociation(this: Enriched, ...args: Parameters<Control["setAssociation"]>) {
        setAssociation.apply(this, args);
        pointAt(this, this.getLabelForRendering());
        return this;
      },

      destroy(this: Enriched, suppressInvalidate?: boolean) {
        pointAt(this, "");
        destroy.call(this, suppressInvalidate);
      },
    });
  },

  /** Writes `for` with the id by which the labelled control wants to be named; nothing if the label has no target. */
  writeLabelForAttribute(rm: RenderWriter, label: Label): void {
    const id = label.getLabelForRendering();
    if (!id) return;
    const target = getCore().byId(id);
    rm.writeAttributeEscaped("for", isA(target, "qel.ui.core.Control") ? target.getIdForLabel() : id);
  },

  /** Returns the ids of the labels that point to the element. */
  getReferencingLabels(element: Optional<Element>): string[] {
    return Array.from((element && labelsByTarget.get(element.getId())) ?? []);
  },
};

export default LabelEnablement;
