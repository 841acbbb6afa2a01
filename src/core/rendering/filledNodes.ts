import { AREA_ATTRIBUTE } from "./preserveArea";
import { whenShown } from "./whenShown";

/** The attribute of a control that fills its parent, such as a page. What only fills the body has the value "body". */
export const FILLS_PARENT = "data-qel-ui-fills-parent";

/** Gives a node the height of its parent. */
const FILLED_CLASS = "qelUiFilled";

/** Whether a node is as high as its parent. In the body, that is so for each control that was given a share of the height. */
function fills(node: Element): boolean {
  if (node.matches(`[${FILLS_PARENT}="true"], .${FILLED_CLASS}`)) return true;
  if (node.parentElement !== document.body || !node.hasAttribute("data-qel-ui")) return false;
  return node.hasAttribute(FILLS_PARENT) || (node as HTMLElement).style.height.endsWith("%");
}

/** Whether a node has a height of which its children can take a share. */
function hasHeight(node: Element): boolean {
  const child = document.createElement("div");
  child.style.cssText = "all: initial; display: block; align-self: start; height: 100%";
  node.append(child);
  const { offsetHeight } = child;
  child.remove();
  return offsetHeight > 0;
}

/** Notes at a node, and at the views, the components and the area around it, whether they pass on their parent's height. */
export function noteFilledNodes(node: Element | null | undefined): void {
  if (!node?.matches(`.qelUiComponentContainer, .qelUiView, [${AREA_ATTRIBUTE}]`)) return;

  const isFilled = Array.from(node.children).some(fills);
  if (isFilled === node.classList.contains(FILLED_CLASS)) return;
  const isArea = node.hasAttribute(AREA_ATTRIBUTE);
  if (isFilled && isArea) return whenShown(node, () => fillArea(node));

  node.classList.toggle(FILLED_CLASS, isFilled);
  if (!isArea) noteFilledNodes(node.parentElement);
  else if (!document.querySelector(`[${AREA_ATTRIBUTE}].${FILLED_CLASS}`)) document.body.classList.remove(FILLED_CLASS);
}

/** Gives an area the height of the window, unless its page has given it one. */
function fillArea(area: Element): void {
  if (hasHeight(area)) return;
  const { body } = document;
  const parent = area.parentElement ?? body;
  area.classList.add(FILLED_CLASS);
  if (parent === body || !hasHeight(parent)) body.classList.add(FILLED_CLASS);
}
