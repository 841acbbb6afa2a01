import { isA } from "../../base/classes";
import type Element from "../../core/Element";
import { isTabbable } from "../../kit/focusable";
import type Form from "./Form";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";

/** A field's focus node, if a search found one. */
export type Found = HTMLElement | undefined;

/** The nearest part of a form above some control, and that part's child on the way there. */
export interface Locator {
  rootControl: Element;
  element: FormElement | FormContainer | Form | undefined;
}

/** Where a move of the focus starts. */
export interface Place {
  control: Element;
  /** The row that holds the control. Missing if the control is a container's expander. */
  element?: FormElement;
  container: FormContainer;
  form: Form;
  /** The control's position among the row's fields, or -1 for what is no field, such as the label. */
  fieldIndex: number;
  /** The row's position in the container, or -1 without a row. */
  elementIndex: number;
  /** The container's position in the form. */
  index: number;
}

function isFormPart(object: unknown): object is FormElement | FormContainer | Form {
  return ["FormElement", "FormContainer", "Form"].some((name) => isA(object, `qel.ui.layout.form.${name}`));
}

export function locate(control: Element): Locator {
  const parent = control.getParent<Element>();
  return !parent || isFormPart(parent) ? { rootControl: control, element: parent } : locate(parent);
}

/** Returns where a located control stands in its form, or undefined if it lies in no container of a form. */
export function placeOf({ rootControl: control, element: part }: Locator): Place | undefined {
  const element = isA(part, "qel.ui.layout.form.FormElement") ? part : undefined;
  const container = element ? element.getParent() : part;
  const form = container?.getParent();
  if (!isA(container, "qel.ui.layout.form.FormContainer") || !isA(form, "qel.ui.layout.form.Form")) return undefined;

  const fieldIndex = element?.indexOfAggregation("fields", control) ?? -1;
  const elementIndex = element ? container.indexOfFormElement(element) : -1;
  return { control, element, container, form, fieldIndex, elementIndex, index: form.indexOfFormContainer(container) };
}

/** Finds the tab stops before and after the focus within one field, which may hold several controls. */
export function tabStopsAround(field: Element): { previous?: Found; next?: Found } {
  const root = field.getDomRef();
  if (!root?.contains(document.activeElement)) return {};
  const nodes = [...root.querySelectorAll<HTMLElement>("*")];
  const index = nodes.findIndex((node) => node === document.activeElement);
  return { previous: backFrom(nodes, index - 1).find(isTabbable), next: onFrom(nodes, index + 1).find(isTabbable) };
}

/** Returns the items from the index to the last. */
export const onFrom = <Item>(items: Item[], index: number): Item[] => items.slice(Math.max(index, 0));

/** Returns the items from the index back to the first. */
export const backFrom = <Item>(items: Item[], index: number): Item[] =>
  items.slice(0, Math.max(index + 1, 0)).reverse();

export function firstFound<Item>(items: Item[], search: (item: Item) => Found): Found {
  for (const item of items) {
    const found = search(item);
    if (found) return found;
  }
  return undefined;
}
