// How a change of a simple form's flat content changes the containers and elements of its inner form.

import { isA } from "../../../base/classes";
import type Control from "../../../core/Control";
import type Element from "../../../core/Element";
import type Title from "../../../core/items/Title";
import FormContainer from "../FormContainer";
import FormElement from "../FormElement";
import type SimpleForm from "./SimpleForm";

const isTitle = (item: Element): item is Title => isA(item, "qel.ui.core.Title");

export const isLabel = (item: Element): boolean => item.getMetadata().isInstanceOf("qel.ui.core.Label");

/** Treats an item as a control. The element's aggregations refuse a label or field that is none. */
const asControl = (item: Element) => item as Control;

/**
 * Only for labels and fields. The parent of a title is the container itself, so callers deal with
 * titles first.
 */
const elementOf = (labelOrField: Element) => labelOrField.getParent<FormElement>()!;

/**
 * The field and those after it in the same element: for F2 in [L1 F1 F2 F3] this gives F2 and F3.
 */
const fieldsFrom = (field: Element) => {
  const element = elementOf(field);
  return element.getFields().slice(element.indexOfField(asControl(field)));
};

function containerOf(item: Element): FormContainer {
  const parent = item.getParent<Element>()!;
  return parent instanceof FormContainer ? parent : containerOf(parent);
}

const positionOf = (element: FormElement) => containerOf(element).indexOfFormElement(element);

/**
 * Stays within the container: for its first element the index is -1, which gives undefined and not
 * the last element of the container before.
 */
const elementBefore = (element: FormElement): FormElement | undefined =>
  containerOf(element).getFormElements()[positionOf(element) - 1];

const opensUnlabelledElement = (field: Element) =>
  !elementOf(field).getLabel() && elementOf(field).getFields()[0] === field;

/** Places an item after `last`, the end of the content so far. */
export function appendItem(form: SimpleForm, item: Element, last: Element | undefined): void {
  if (isTitle(item)) {
    appendContainer(form, item);
    return;
  }

  const control = asControl(item);
  // An empty form, or a last item that has no parent any more, gets a new container without a
  // title.
  const container = last?.getParent() ? containerOf(last) : appendContainer(form);
  if (isLabel(control)) {
    form._addFormElement(container, control);
  } else {
    // After a title the parent is a container, not an element, so the field starts an element
    // without a label. After a label or a field it joins that element, unless its own layout data
    // asks for a line break.
    const current = last?.getParent();
    const continues = current instanceof FormElement && !asksForNewRow(form, control);
    const element = continues ? current : form._addFormElement(container);
    form._mark(element.addField(control));
    form._equipField(control);
  }
}

function asksForNewRow(form: SimpleForm, field: Control): boolean {
  const data = form._getFieldLayoutData(field);
  return isA(data, "qel.ui.layout.ResponsiveFlowLayoutData") && !form._isMyLayoutData(data) && data.getLinebreak();
}

/** Places an item right before `old`. */
export function insertItem(form: SimpleForm, item: Element, old: Element, isFirst: boolean): void {
  if (isTitle(item)) {
    // Content that starts without a title already has a container, which only needs the title: T0
    // before [L1 F1] gives T0 [L1 F1], with no second container.
    if (isFirst && !isTitle(old)) containerOf(old).setTitle(item);
    else insertTitle(form, item, old);
  } else if (isLabel(item)) {
    form._mark(insertLabel(form, asControl(item), old));
  } else {
    form._mark(insertField(form, asControl(item), old));
    form._equipField(asControl(item));
  }
}

/** Inserts a title, and moves everything from `old` to the end of its container under it. */
function insertTitle(form: SimpleForm, title: Title, old: Element): void {
  const source = containerOf(old);
  const index = form._getForm().indexOfFormContainer(source);
  // What follows stays under the old title, so the new one gets an empty container in front.
  if (isTitle(old)) {
    insertContainer(form, index, title);
    return;
  }

  const target = insertContainer(form, index + 1, title);
  // Must be read before the fields move, because afterwards the parent of `old` is the new element
  // in the target.
  const element = elementOf(old);
  const splits = !isLabel(old) && !opensUnlabelledElement(old);
  if (splits) {
    moveFields(form, fieldsFrom(old), form._addFormElement(target));
    form._mark(element);
  }
  // A split element stays behind with its first fields, so the move starts after it. T0 before F2
  // in [L1 F1 F2] [L2] leaves [L1 F1] and gives T0 [F2] [L2]. Without a split the element of `old`
  // moves too.
  moveElements(source.getFormElements().slice(positionOf(element) + Number(splits)), target);
}

/** Inserts a label before `old`, and returns the element that holds it. */
function insertLabel(form: SimpleForm, label: Control, old: Element): FormElement {
  if (isTitle(old)) return form._addFormElement(containerBefore(form, containerOf(old)), label);

  const element = elementOf(old);
  if (isLabel(old)) return form._insertFormElement(containerOf(old), label, positionOf(element));
  if (opensUnlabelledElement(old)) {
    element.setLabel(label);
    form._equipLabel(label);
    return element;
  }

  // `old` stands in the middle of a row, so the label takes over the rest of it: L0 before F2
  // turns [L1 F1 F2] into [L1 F1] [L0 F2].
  const target = form._insertFormElement(containerOf(old), label, positionOf(element) + 1);
  form._mark(element);
  moveFields(form, fieldsFrom(old), target);
  return target;
}

/** Inserts a field before `old`, and returns the element that holds it. */
function insertField(form: SimpleForm, field: Control, old: Element): FormElement {
  if (isTitle(old)) {
    const container = containerBefore(form, containerOf(old));
    return (container.getFormElements().at(-1) ?? form._addFormElement(container)).addField(field);
  }

  const element = elementOf(old);
  if (!isLabel(old)) return element.insertField(field, element.indexOfField(asControl(old)));
  // A field before a label belongs to the row above: F0 before L2 in [L1] [L2] gives [L1 F0] [L2].
  // At the start of a container there is no such row, so an element without a label is made.
  return (elementBefore(element) ?? form._insertFormElement(containerOf(old), null, 0)).addField(field);
}

/** Takes an item out. The content under a removed title, or after a removed label, joins what comes before it. */
export function removeItem(form: SimpleForm, item: Element, isFirst: boolean): void {
  if (isTitle(item)) {
    const container = containerOf(item).setTitle(null);
    if (!isFirst) dissolveContainer(form, container);
    return;
  }

  const element = elementOf(item);
  if (isLabel(item)) {
    element.setLabel(null);
    // The first element of a container has none before it. Its fields then stay where they are,
    // without a label.
    const previous = elementBefore(element);
    if (previous) moveFields(form, element.getFields(), previous);
  } else {
    element.removeField(asControl(item));
  }
  if (element.getLabel() || element.getFields().length > 0) form._mark(element);
  else form._destroyFormElement(element);
}

/**
 * Joins a container to the one before it. A leading element without a label continues the last row
 * there: T1 [L1 F1] and [F2] [L3 F3] become T1 [L1 F1 F2] [L3 F3]. If the target has no row yet,
 * that element moves as a whole. The container is destroyed last, when its elements have left it.
 */
function dissolveContainer(form: SimpleForm, container: FormContainer): void {
  const target = containerBefore(form, container);
  const first = container.getFormElements().at(0);
  const last = target.getFormElements().at(-1);
  if (first && last && !first.getLabel()) {
    moveFields(form, first.getFields(), last);
    form._destroyFormElement(first);
  }
  moveElements(container.getFormElements(), target);
  container.destroy();
}

function appendContainer(form: SimpleForm, title?: Title): FormContainer {
  return insertContainer(form, form._getForm().getFormContainers().length, title);
}

function insertContainer(form: SimpleForm, index: number, title?: Title): FormContainer {
  const container = form._createFormContainer(title);
  form._getForm().insertFormContainer(container, index);
  return container;
}

/** Returns the container before the given one. Makes one if the given one is the first. */
function containerBefore(form: SimpleForm, container: FormContainer): FormContainer {
  const containers = form._getForm().getFormContainers();
  return containers[containers.indexOf(container) - 1] ?? insertContainer(form, 0);
}

function moveFields(form: SimpleForm, fields: Control[], target: FormElement): void {
  for (const field of fields) target.addField(field);
  form._mark(target);
}

function moveElements(elements: FormElement[], target: FormContainer): void {
  for (const element of elements) target.addFormElement(element);
}
