/*
 * Puts a control into a container that is given as an object, a DOM node or an id. The target is
 * first resolved to something with the three content methods, then the position picks which of
 * them run. An element that cannot hold controls, or an unknown position, leads to a warning and
 * changes no content.
 */
import { isA } from "../../base/classes";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import type Control from "../Control";
import Element from "../Element";
import type UIArea from "../UIArea";

/** A container control, a UI area or a DOM node, or the id of one. */
export type PlacementTarget = Element | UIArea | HTMLElement | string;
export type Placement = "first" | "last" | "only" | number;

interface Container {
  addContent(control: Control): unknown;
  insertContent(control: Control, index: number): unknown;
  removeAllContent(): unknown;
}

export function place(control: Control, target: PlacementTarget, position: Placement): void {
  const container = findContainer(target);
  if (!container) return;

  if (typeof position === "number") {
    container.insertContent(control, position);
  } else if (position === "first") {
    container.insertContent(control, 0);
  } else if (position === "last" || position === "only") {
    // The old content has to go first, or the new control would be removed with it.
    if (position === "only") container.removeAllContent();
    container.addContent(control);
  } else {
    log.warning(`Position ${String(position)} is not supported for function placeAt.`);
  }
}

function findContainer(target: PlacementTarget): Container | undefined {
  const core = getCore();
  // A control's id wins. A string that no control has stays a string and goes on to createUIArea.
  const found = (typeof target === "string" && core.byId(target)) || target;
  if (isA(found, "qel.ui.core.UIArea")) return found;
  if (!(found instanceof Element)) return core.createUIArea(found);
  if (holdsControls(found)) return found;

  log.warning(
    `placeAt cannot be processed because container ${found.toString()} does not have an aggregation 'content'.`,
  );
  return undefined;
}

function holdsControls(element: Element): element is Element & Container {
  const content = element.getMetadata().getAggregation("content");
  // A declared aggregation decides alone, so one for a single child is refused even if the methods
  // exist.
  if (content) return content.multiple && content.type === "qel.ui.core.Control";
  return ["addContent", "insertContent", "removeAllContent"].every((method) => method in element);
}
