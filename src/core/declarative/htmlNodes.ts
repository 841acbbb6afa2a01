import type ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import type { ParsedContent } from "../mvc/contentLayout";

/** The attribute that declares a control. Its value is the dotted name of the class. */
export const TYPE_ATTRIBUTE = "data-qel-ui-type";
/** The attribute by which an element, directly inside a control's, stands for the aggregation of that name. */
export const AGGREGATION_ATTRIBUTE = "data-qel-ui-aggregation";
/** An attribute that begins like this is an entry of custom data; the rest of its name is the hyphenated key. */
export const CUSTOM_DATA_PREFIX = "data-custom-data:";

const CONTROL_MARK = /<!--control (\S+)-->/;

/**
 * Parses an HTML definition. Returns an element around its markup, and the attributes of its first `template`, if it
 * has one.
 */
export function parseMarkup(markup: string | ArrayLike<Node>): { root: HTMLElement; attributes: Attr[] } {
  const holder = document.createElement("div");
  if (typeof markup === "string") holder.innerHTML = markup;
  else holder.append(...Array.from(markup));

  const template = holder.querySelector("template");
  if (!template) return { root: holder, attributes: [] };
  const root = document.createElement("div");
  root.append(...Array.from((template.content ?? template).childNodes));
  return { root, attributes: Array.from(template.attributes) };
}

/** Finds the outermost elements below `root` that declare a control. */
export function findDeclarations(root: Element): Element[] {
  return Array.from(root.children).flatMap((child) =>
    child.hasAttribute(TYPE_ATTRIBUTE) ? [child] : findDeclarations(child),
  );
}

/** Creates the comment that stands in a view's compiled markup where the control was declared. */
export function createControlMark(control: ManagedObject): Comment {
  return document.createComment(`control ${control.getId()}`);
}

/** Splits a view's compiled markup into texts, with the living controls in place of their marks. */
export function splitAtControls(root: Element): ParsedContent {
  return root.innerHTML
    .split(CONTROL_MARK)
    .flatMap<ParsedContent[number]>((piece, index) => (index % 2 === 0 ? piece : (getCore().byId(piece) ?? [])));
}
