// Which page belongs to which area of a split container.

import type { ChildOperation } from "../../base/managed/forwarding";
import Control from "../../core/Control";
import type NavContainer from "../navigation/NavContainer";
import type SplitContainer from "./SplitContainer";

export type AreaName = "masterPages" | "detailPages";

export const isArea = (name: string): name is AreaName => name === "masterPages" || name === "detailPages";

/** Returns the area's list of pages itself, not a copy. */
export function pagesOf(split: SplitContainer, name: string): Control[] {
  return (name === "masterPages" ? split._aMasterPages : split._aDetailPages) ?? [];
}

export function containerOf(split: SplitContainer, name: AreaName): NavContainer {
  return name === "masterPages" ? split._oMasterNav : split._oDetailNav;
}

function findPage(pages: Control[], reference: unknown): Control | undefined {
  if (typeof reference === "number") return pages[reference];
  return pages.find((page) => page === reference || page.getId() === reference);
}

/** Runs a generic operation on the area's navigation container, and keeps the area's own list in step. */
export function operate(split: SplitContainer, operation: ChildOperation, name: AreaName, args: unknown[]): unknown {
  const pages = pagesOf(split, name);
  const inContainer = (...all: unknown[]) => split._callNavContainerMethod(operation, containerOf(split, name), all);
  // On a phone the container also holds the other area's pages.
  const isShared = split._oMasterNav === split._oDetailNav;

  switch (operation) {
    case "indexOfAggregation":
      return name === "masterPages" ? split._indexOfMasterPage(args[0]) : split._indexOfDetailPage(args[0]);
    case "addAggregation":
    case "insertAggregation":
      inContainer(...args);
      return enlist(split, name, args[0], operation === "addAggregation" ? Infinity : Number(args[1] ?? 0));
    case "removeAggregation": {
      const removed = inContainer(findPage(pages, args[0]), args[1]);
      split._removePageFromArray(pages, removed);
      return removed;
    }
    case "removeAllAggregation":
      if (isShared) return [...pages].map((page) => split.removeAggregation(name, page, Boolean(args[0])));
      pages.length = 0;
      return inContainer(...args);
    case "destroyAggregation": {
      // Bound pages that are in use have left the container, and are about to return.
      const present = pages.splice(0).filter((page) => page.getParent());
      if (!isShared) return inContainer(...args);
      for (const page of present.toReversed()) page.destroy(Boolean(args[0]));
      return undefined;
    }
    default:
      return inContainer(...args);
  }
}

/** Enters a page into its area's list, and takes it out of the other area's list. */
export function enlist(split: SplitContainer, name: AreaName, page: unknown, index: number): void {
  const pages = pagesOf(split, name);
  if (!(page instanceof Control) || pages.includes(page)) return;
  split._removePageFromArray(pagesOf(split, name === "masterPages" ? "detailPages" : "masterPages"), page);
  pages.splice(Math.max(index, 0), 0, page);
}

/**
 * Keeps an area's list up to date when a page is destroyed or moved, which only its navigation container is told of.
 */
export function followRemovals(split: SplitContainer, name: AreaName): void {
  const container = containerOf(split, name);
  const removeChild = container._removeChild.bind(container);
  container._removeChild = (child, aggregation, suppressInvalidate) => {
    removeChild(child, aggregation, suppressInvalidate);
    if (aggregation === "pages") split._removePageFromArray(pagesOf(split, name), child);
  };
}
