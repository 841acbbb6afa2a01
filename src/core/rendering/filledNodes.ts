import { delayedCall } from "../../kit/timers";
import { AREA_ATTRIBUTE } from "./preserveArea";
import { isShown, whenShown } from "./whenShown";

/**
 * The attribute of a control that fills its parent, such as a page. What only fills the body has the value "body", or "alone" if it
 * does so only where nothing else has a height.
 */
export const FILLS_PARENT = "data-qel-ui-fills-parent";

/** Gives a node the height of its parent. */
const FILLED_CLASS = "qelUiFilled";

const isFilled = (node: Element) => node.classList.contains(FILLED_CLASS);

/** Tells whether a node of the body takes up room there, or will once it is loaded. */
const hasRoom = (node: Element) =>
  !["absolute", "fixed"].includes(getComputedStyle(node).position) &&
  (node.getBoundingClientRect().height > 0 || (node.matches("img") && isShown(node)));

const isAlone = (node: Element) =>
  !Array.from(document.body.children).some((other) => other !== node && hasRoom(other));

function fills(node: Element): boolean {
  const mode = node.getAttribute(FILLS_PARENT);
  const fillsBody = mode === "body" || (mode === "alone" && isAlone(node));
  return isFilled(node) || mode === "true" || (node.parentElement === document.body && fillsBody);
}

const isToBeFilled = (node: Element) => Array.from(node.children).some(fills);

/** Has the views and components around a rendered node pass on the height of their parent if the node fills them. */
export function noteFilledNodes(node: Element | null): void {
  const parent = node?.parentElement;
  if (!parent || fills(node) === isFilled(parent)) return;
  if (parent.hasAttribute(AREA_ATTRIBUTE)) noteFilledArea(parent);
  else if (parent.matches(".qelUiComponentContainer, .qelUiView")) {
    parent.classList.toggle(FILLED_CLASS, isToBeFilled(parent));
    noteFilledNodes(parent);
  }
}

/** Gives an area the height of the window if it is to be filled, unless its page has sized it. */
export function noteFilledArea(area: Element): void {
  const { body } = document;
  if (!isToBeFilled(area)) area.classList.remove(FILLED_CLASS);
  else if (!isFilled(area)) {
    area.classList.add(FILLED_CLASS);
    if (isShown(area)) fillArea(area);
    else whenShown(area, () => afterRound(() => fillArea(area)));
  }
  if (!document.querySelector(`[${AREA_ATTRIBUTE}].${FILLED_CLASS}`)) body.classList.remove(FILLED_CLASS);
}

function fillArea(area: Element): void {
  area.classList.remove(FILLED_CLASS);
  if (!isToBeFilled(area) || hasHeight(area)) return;
  const { body } = document;
  const parent = area.parentElement ?? body;
  area.classList.add(FILLED_CLASS);
  if (parent === body || !hasHeight(parent)) body.classList.add(FILLED_CLASS);
}

/** Whether a node has a height of which its children can take a share. */
function hasHeight(node: Element): boolean {
  const child = document.createElement("div");
  child.style.cssText = "all: initial; display: block; flex: none; grid-area: 1 / 1; align-self: start; height: 100%";
  node.append(child);
  const { offsetHeight } = child;
  child.remove();
  return offsetHeight > 0;
}

/** Carries out what an observer has found. Within its round, what changes in turn would be reported as an error. */
const afterRound = (work: () => void) => delayedCall(0, null, work);

/** Looks at areas again when their size changes, since they may have lost the height that their page had given them. */
export const areaSizes = new ResizeObserver((entries) => {
  const areas = entries.map(({ target }) => target).filter((area) => !isFilled(area));
  afterRound(() => areas.forEach(noteFilledArea));
});
