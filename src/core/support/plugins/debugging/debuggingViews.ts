/*
 * Builds the markup for the class list and the method list of the debugging page, from its
 * arguments alone and without any state. The ids, data attributes and the order of neighbouring
 * elements are what the handlers in `Debugging` search by, so a change here has to be matched
 * there.
 */
import { button, type Content, label, tag } from "../../markup";
import type { BreakpointCount, MethodRecord } from "./breakpoints";

export type AddedClasses = Record<string, { bpCount?: BreakpointCount }>;

const ID = "qelUiSupportDebugging";

/** A text field over a selection list, which together work as one field with suggestions. */
function chooser(subject: "Class" | "Method", options: HTMLOptionElement[], add: HTMLElement): Content {
  const fieldId = `${ID}${subject}Input`;
  const listAttributes = { id: `${ID}${subject}Select`, class: "qelUiSupportAutocomplete", "aria-label": subject };
  // The list, field and button must stay direct neighbours in this order, since `Debugging` steps
  // from one to the next. The empty first option stands for no choice.
  return [
    label(`${subject}:`, fieldId),
    tag("select", listAttributes, tag("option"), options),
    tag("input", { id: fieldId, type: "text", class: "qelUiSupportAutocomplete", autocomplete: "off" }),
    add,
    tag("hr", { class: "no-border" }),
  ];
}

function deleteImage(className: string, alt: string): HTMLElement {
  return tag("img", { class: className, src: "../../debug/images/delete.gif", alt, role: "button", tabindex: "0" });
}

/**
 * The count reads like "2 / 14", active before all, and stays empty until the methods of the class
 * have been received.
 */
function classItem(name: string, count: BreakpointCount | undefined, selected: boolean): HTMLElement {
  return tag(
    "li",
    { "data-class-name": name, class: selected && "selected" },
    tag(
      "div",
      { role: "button", tabindex: "0" },
      tag("span", { class: "className" }, name),
      tag("span", { class: "breakpoints" }, count && `${count.active} / ${count.all}`),
    ),
    deleteImage("remove-class", "X"),
  );
}

export function classView(classes: string[], added: AddedClasses, selected: string): Content {
  // A class is either a suggestion or an item of the list, never both.
  const isAdded = (name: string) => Object.hasOwn(added, name);
  const options = classes.filter((name) => !isAdded(name)).map((name) => tag("option", {}, name));
  const items = classes.filter(isAdded).map((name) => classItem(name, added[name].bpCount, name === selected));
  return [
    chooser("Class", options, button(`${ID}AddClass`, "Add")),
    tag("ul", { id: `${ID}ClassList`, class: "qelUiSupportList" }, items),
  ];
}

export function methodView(methods?: MethodRecord[]): Content {
  // No argument means that no class is selected. An empty array still draws the chooser and an
  // empty list.
  if (!methods) return tag("p", {}, "Please add a class to the list on the left side");

  // The type travels with the element because the name alone does not say whether a method is
  // static.
  const toOption = ({ name, type }: MethodRecord) => tag("option", { "data-method-type": type }, name);
  const toItem = ({ name, type }: MethodRecord) =>
    tag("li", { "data-method-type": type }, tag("span", {}, name), deleteImage("remove-breakpoint", "Remove"));
  const options = methods.filter(({ active }) => !active).map(toOption);
  const items = methods.filter(({ active }) => active).map(toItem);
  return [
    chooser("Method", options, button(`${ID}AddBreakpoint`, "Add breakpoint")),
    tag("ul", { id: `${ID}BreakpointList`, class: "qelUiSupportList qelUiSupportBreakpointList" }, items),
  ];
}
