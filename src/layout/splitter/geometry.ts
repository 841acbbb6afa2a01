import type Control from "../../core/Control";
import { findLayoutData } from "../shared/layoutData";
import type SplitterLayoutData from "./SplitterLayoutData";

/** The names that depend on a splitter's orientation. */
export interface Axis {
  /** The size that the areas share, and the one across it. */
  size: "width" | "height";
  crossSize: "width" | "height";
  /** Measures `size` with the padding and without the border. */
  innerSize: "innerWidth" | "innerHeight";
  coordinate: "pageX" | "pageY";
  /** The edge at which the first area lies. */
  edge: "left" | "right" | "top";
  crossEdge: "left" | "top";
}

const HORIZONTAL: Axis = {
  size: "width",
  crossSize: "height",
  innerSize: "innerWidth",
  coordinate: "pageX",
  edge: "left",
  crossEdge: "top",
};

const VERTICAL: Axis = {
  size: "height",
  crossSize: "width",
  innerSize: "innerHeight",
  coordinate: "pageY",
  edge: "top",
  crossEdge: "left",
};

export function axisFor(isHorizontal: boolean, isRTL: boolean): Axis {
  if (!isHorizontal) return VERTICAL;
  return isRTL ? { ...HORIZONTAL, edge: "right" } : HORIZONTAL;
}

/** Returns how far a child of the splitter's root lies from the edge. */
export function offsetFrom(edge: Axis["edge"], node: HTMLElement, root: HTMLElement): number {
  if (edge === "right") return root.clientWidth - node.offsetLeft - node.offsetWidth;
  return edge === "left" ? node.offsetLeft : node.offsetTop;
}

/**
 * Returns whether the root takes its size from its areas, as in a parent of automatic size. Finds out by shifting the
 * first area.
 */
export function followsContent(root: HTMLElement, { size, edge }: Axis): boolean {
  const style = (root.firstElementChild as HTMLElement | null)?.style;
  const before = root.getBoundingClientRect()[size];
  style?.setProperty(`margin-${edge}`, "1px");
  const after = root.getBoundingClientRect()[size];
  style?.removeProperty(`margin-${edge}`);
  return after !== before;
}

export function layoutDataOf(area: Control | undefined): SplitterLayoutData | undefined {
  return area && findLayoutData(area, "qel.ui.layout.SplitterLayoutData");
}
