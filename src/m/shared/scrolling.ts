import { isA } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import type ScrollEnablement from "../../core/delegate/ScrollEnablement";
import { getObject } from "../../kit/objects";
import type { TransformScroller } from "../../platform/scroller/transformScroller";

/** A container that scrolls its content. */
interface ScrollHost {
  getScrollDelegate(): ScrollEnablement | null | undefined;
}

function isScrollHost(object: ManagedObject): object is ManagedObject & ScrollHost {
  return "getScrollDelegate" in object && typeof object.getScrollDelegate === "function";
}

/** Returns the scrolling ancestors of a control, the nearest first. */
function scrollHostsOf(control: unknown): ScrollHost[] {
  const hosts: ScrollHost[] = [];
  if (!isA(control, "qel.ui.core.Control")) return hosts;
  for (let ancestor = control.getParent(); ancestor; ancestor = ancestor.getParent()) {
    if (isScrollHost(ancestor)) hosts.push(ancestor);
  }
  return hosts;
}

/** Returns the scroll delegate of the nearest scrolling ancestor. If that has none, no other ancestor is asked. */
export function getScrollDelegate(control: unknown): ScrollEnablement | null | undefined {
  return scrollHostsOf(control).at(0)?.getScrollDelegate();
}

/** Returns the engine of the nearest ancestor that scrolls by transforms. */
export function getTransformScroller(control: unknown): TransformScroller | undefined {
  const Engine = getObject("TransformScroller");
  if (typeof Engine !== "function") return undefined;
  return scrollHostsOf(control)
    .map((host) => host.getScrollDelegate()?._scroller)
    .find((scroller): scroller is TransformScroller => scroller instanceof Engine);
}
