// Which page belongs to which area of a split container.

import type { Reference } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type NavContainer from "../navigation/NavContainer";
import type SplitContainer from "./SplitContainer";

export type AreaName = "masterPages" | "detailPages";

export type Operation =
  `${"validate" | "set" | "get" | "indexOf" | "insert" | "add" | "remove" | "removeAll" | "destroy"}Aggregation`;

export const isArea = (name: string): name is AreaName => name === "masterPages" || name === "detailPages";

/**
 * Tells whether `name` is a page aggregation that shares its navigation container with the other one, as on a phone.
 */
export const isShared = (split: SplitContainer, name: string): boolean =>
  isArea(name) && split._oMasterNav === split._oDetailNav;

/** Returns the area's list of pages itself, not a copy. */
export function pagesOf(split: SplitContainer, name: string): Control[] {
  return (name === "masterPages" ? split._aMasterPages : split._aDetailPages) ?? [];
}

export function containerOf(split: SplitContainer, name: AreaName): NavContainer {
  return name === "masterPages" ? split._oMasterNav : split._oDetailNav;
}

export function findPage(split: SplitContainer, name: string, reference: Reference): Control | undefined {
  const pages = pagesOf(split, name);
  if (typeof reference === "number") return pages[reference];
  return pages.find((page) => page === reference || page.getId() === reference);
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
