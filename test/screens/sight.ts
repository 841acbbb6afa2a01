// What the checks share: the controls that a screen was made of, and the list of faults.

import type Control from "../../src/core/Control";
import type Element from "../../src/core/Element";
import { intersect, widthOf } from "./geometry.ts";
import type { Part } from "./part.ts";
import type { Built } from "./stage.ts";

export interface Fault {
  /** What is wrong: "is cut at a side". */
  kind: string;
  /** The control's class, and that of the one around it. */
  control: string;
  inside: string;
  detail?: string;
  /** The control's id, for the picture. */
  node?: string;
}

/** Pixels that rounding, shadows and the like may cost. */
export const TOLERANCE = 2;

/** The "…" of a toolbar, the arrow and the delete button of a table's row, and the arrows of a carousel. */
export const STAYS_WHILE_SCROLLING = ".qelMOverflowTBMore, .qelMListTblNavCol, .qelMListTblSelCol, .qelMCrslHud";

/** What belongs to a control and has no place of its own. */
const PIECES = new Set([
  ...["ui.core.Item", "m.Token", "m.SegmentedButtonItem", "m.RadioButton", "ui.unified.MenuItem"],
  ...["m.FacetFilterList", "m.FacetFilterItem"],
]);

export const classOf = (element?: { getMetadata(): { getName(): string } } | null) =>
  element?.getMetadata().getName().split(".").at(-1) ?? "the page";

export const parentOf = (element?: Element | null) => element?.getParent() as Element | null | undefined;

export const controlAround = (node: globalThis.Element | null): Control | undefined => {
  const root = node?.closest("[data-qel-ui]");
  return root ? (qel.ui.getCore().byId(root.getAttribute("data-qel-ui")!) as Control | undefined) : undefined;
};

export const isShown = (node: globalThis.Element | null): node is globalThis.Element =>
  !!node && node.checkVisibility({ visibilityProperty: true }) && node.getClientRects().length > 0;

/** A carousel and a container of tiles show one page at a time. */
export function isOnOtherPage(node: globalThis.Element): boolean {
  const page = node.closest(".qelMCrslItem, .qelMTile");
  const frame = page?.closest(".qelMCrsl, .qelMTC");
  return !!frame && widthOf(intersect(page!.getBoundingClientRect(), frame.getBoundingClientRect())) <= TOLERANCE;
}

const innerParts = (part: Part) =>
  Object.values(part)
    .flat()
    .filter((value): value is Part => typeof value === "object" && !PIECES.has(value.is));

export class Sight {
  readonly faults: Fault[] = [];
  /** The controls without others in them. */
  readonly leaves: Control[];

  constructor(
    readonly built: Built,
    /** What the user looks at: the body, or a popup. */
    readonly root: globalThis.Element,
    popup?: Control,
  ) {
    this.leaves = [...built].flatMap(([element, part]) => {
      const isLeaf = "placeAt" in element && element !== popup && !PIECES.has(part.is) && innerParts(part).length === 0;
      if (!isLeaf || /Separator|Spacer/.test(part.is)) return [];
      return !popup || this.isWithin(element, popup) ? [element as Control] : [];
    });
  }

  private isWithin(element: Element, popup: Control): boolean {
    for (let owner: Element | null | undefined = element; owner; owner = parentOf(owner)) {
      if (owner === popup) return true;
    }
    return false;
  }

  /** Of the controls that the screen was made of, the one that has made the given one for its own use. */
  ownerOf(element?: Element | null): Element | undefined {
    let owner = element;
    while (owner && !this.built.has(owner)) owner = parentOf(owner);
    return owner ?? element ?? undefined;
  }

  report(kind: string, element: Element | undefined, detail?: string): void {
    const owner = this.ownerOf(element);
    const fault = { kind, control: classOf(owner), inside: classOf(this.ownerOf(parentOf(owner))) };
    const isKnown = this.faults.some(
      ({ kind: known, control, inside }) => known === kind && control === fault.control && inside === fault.inside,
    );
    if (!isKnown) this.faults.push({ ...fault, detail, node: owner?.getId() });
  }
}
