import { AREA_ATTRIBUTE } from "./preserveArea";

/** The attribute of a control that fills its parent, such as a page. */
export const FILLS_PARENT = "data-qel-ui-fills-parent";

/** Gives a node the height of its parent. */
const FILLED_CLASS = "qelUiFilled";

/** Notes at a node, and at the components and views in it, whether they hold a control that fills its parent. */
function note(node: Element): boolean {
  const fills = (child: Element) =>
    child.hasAttribute(FILLS_PARENT) || (child.matches(".qelUiComponentContainer, .qelUiView") && note(child));
  return node.classList.toggle(FILLED_CLASS, Array.from(node.children, fills).includes(true));
}

/** Gives the height of the window to the nodes around a control that fills its parent. */
export function noteFilledNodes(area: Element): void {
  note(area);
  const isFilled = document.querySelector(`[${AREA_ATTRIBUTE}].${FILLED_CLASS}`) !== null;
  for (const node of [document.body, document.documentElement]) node.classList.toggle(FILLED_CLASS, isFilled);
}
