// The sideways scrolling of a strip that is wider than its room.

import Icon from "../../core/icon/Icon";
import IconPool from "../../core/icon/IconPool";
import { isPageRTL } from "../../kit/core";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { scrollRightRTL } from "../../kit/rtlScroll";
import type { DomEvent } from "../../platform/dom";
import { followPress } from "../../platform/gestures/press";
import { libraryText } from "../shared/texts";
import type FacetFilter from "./FacetFilter";

/** An arrow's side as on a left-to-right page, where the left arrow leads back. */
export type ArrowSide = "left" | "right";

const ARROWS = {
  left: { tooltip: "FACETFILTER_PREVIOUS", styleClass: "qelMFFArrowScrollLeft", direction: -1 },
  right: { tooltip: "FACETFILTER_NEXT", styleClass: "qelMFFArrowScrollRight", direction: 1 },
};

/** A released strip glides as far as the finger would have got in this time. */
const GLIDE_MS = 250;
/** A finger that has rested this long leaves the strip where it is. */
const REST_MS = 100;

export function createArrow(filter: FacetFilter, side: ArrowSide, step: number): Icon {
  const { tooltip, styleClass, direction } = ARROWS[side];
  const arrow = new Icon({
    src: IconPool.getIconURI(`slim-arrow-${side}`),
    decorative: false,
    press: () => glide(filter.getDomRef("head"), step * (isPageRTL() ? -direction : direction)),
  });
  // Keys scroll the strip by moving the focus, so the arrows are no tab stops.
  arrow.addDelegate({ onAfterRendering: () => arrow.$().attr("tabindex", -1) });
  return arrow.setTooltip(libraryText(tooltip)).addStyleClass("qelMFFArrowScroll").addStyleClass(styleClass);
}

/** Whether anything is hidden before and after the visible part. Fractions of a pixel do not count. */
export function measureOverflow(head: HTMLElement): { back: boolean; forward: boolean } {
  const position = isPageRTL() ? scrollRightRTL(head) : head.scrollLeft;
  return { back: position >= 1, forward: head.scrollWidth - head.clientWidth - position >= 1 };
}

function glide(head: HTMLElement | null, distance: number): void {
  head?.scrollBy({ left: distance, behavior: "smooth" });
}

/** A delegate that lets a finger drag and fling the strip. */
export class TouchScrolling {
  /** Where and when the finger was last seen, and its speed in pixels per millisecond. */
  private _oDrag?: { x: number; time: number; speed: number };

  constructor(private readonly _oFilter: FacetFilter) {}

  ontouchstart(event: ControlEvent): void {
    const touch = event.targetTouches?.[0];
    const isOnStrip = touch && containsOrEquals(this._oFilter.getDomRef("head"), event.target);
    if (!isOnStrip) return;
    this._oDrag = { x: touch.clientX, time: performance.now(), speed: 0 };
    followPress({ axis: "x", move: (move) => this._drag(move), end: () => this._release() });
  }

  private _drag(event: DomEvent): void {
    const touch = event.targetTouches?.[0];
    if (!this._oDrag || !touch) return;
    const distance = this._oDrag.x - touch.clientX;
    const time = performance.now();
    this._oFilter.getDomRef("head")?.scrollBy(distance, 0);
    this._oDrag = { x: touch.clientX, time, speed: distance / Math.max(time - this._oDrag.time, 1) };
  }

  private _release(): void {
    const drag = this._oDrag;
    this._oDrag = undefined;
    if (drag?.speed && performance.now() - drag.time < REST_MS) {
      glide(this._oFilter.getDomRef("head"), drag.speed * GLIDE_MS);
    }
  }
}
