// One of two thousand rows changes. Rendering the list anew would take seconds on a phone, so the others keep their nodes.

import { renderControlsInto } from "../../core/rendering/inPlace";
import { findOldNode } from "../../core/rendering/markup";
import type ListItemBase from "./items/ListItemBase";
import type ListBase from "./ListBase";

/**
 * Runs a change of the items. If their binding keeps them, only the new ones are rendered then. Returns false if the whole list
 * still has to be.
 */
export function showChange(list: ListBase, change: () => void): boolean {
  const info = list.getBindingInfo("items");
  const area = list.getUIArea();
  const keepsRows = info && "keepsChild" in info && !area?._isInvalidated(list);
  change();
  const container = keepsRows && list.getItemsContainerDomRef();
  if (!container || !renderNewRows(container, list.getItems())) return false;
  area?._onControlRendered(list);
  list.close();
  list._endRendering();
  return true;
}

/** Returns false if there are only new rows, or the others have changed their order. */
function renderNewRows(container: HTMLElement, rows: readonly ListItemBase[]): boolean {
  const nodes = rows.map(findOldNode);
  const kept = nodes.filter((node) => node !== null);
  const present = Array.from(container.children);
  if (kept.length === 0 || kept.length !== present.length) return false;
  if (kept.some((node, index) => node !== present[index])) return false;

  let run: ListItemBase[] = [];
  [...nodes, true as const].forEach((next, index) => {
    if (next && run.length > 0) renderControlsInto(container, run, next);
    run = next ? [] : [...run, rows[index]];
  });
  return true;
}
