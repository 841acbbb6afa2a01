// Measures a tile container, and arranges what lies around its tiles: pager, scroll buttons, blind and edge markers.

import type Control from "../../core/Control";
import Device from "../../kit/Device";
import { $ } from "../../platform/dom";
import type { Room, Size } from "./grid";
import type TileContainer from "./TileContainer";

type Side = "left" | "right";

/** The pixels that a scroll button takes, with its distance from the side. */
const SCROLL_BUTTON_ROOM = 64;

/** Measures a tile with its margins. Returns nothing while no tile takes any room. */
export function measureCell(container: TileContainer): Size | undefined {
  const node = container
    ._peekTiles()
    .find((tile) => tile.getDomRef()?.offsetWidth)
    ?.$();
  return node && { width: Math.round(node.outerWidth(true) ?? 0), height: Math.round(node.outerHeight(true) ?? 0) };
}

export function measureRoom(container: TileContainer): Room {
  const { outerwidth: width, outerheight: height } = container._getContentDimension();
  return { width, height, margin: Device.system.desktop ? SCROLL_BUTTON_ROOM : 0 };
}

/** Ends the transitions of tiles. Those placed for the first time would otherwise fly in from the corner. */
export function skipSlides(tiles: (Control | undefined)[]): void {
  const animations = tiles.flatMap((tile) => tile?.getDomRef()?.getAnimations() ?? []);
  for (const animation of animations) if (animation instanceof CSSTransition) animation.finish();
}

export function applyDimension(container: TileContainer): void {
  if (!container.getDomRef()) return;
  const { outerwidth, outerheight } = container._getContainerDimension();
  const height = outerheight - (container.$("pager").outerHeight() ?? 0);
  const area = container.$("scrl").css({ width: outerwidth, height });

  const inset = getInset();
  const areaAt = area.position();
  const rootAt = container.$().position();
  const edge = { top: rootAt.top + inset, height: height - inset };
  const blind = { top: areaAt.top + inset, left: areaAt.left + inset, right: "auto" };
  container.$("blind").css({ ...blind, width: outerwidth - inset, height: height - inset });
  container.$("rightedge").css({ ...edge, right: inset, left: "auto" });
  container.$("leftedge").css({ ...edge, left: rootAt.left + inset, right: "auto" });
}

function getInset(): number {
  if (Device.system.desktop) return 0;
  return Device.system.phone ? 2 : 10;
}

export function updatePager(container: TileContainer): void {
  const { _iPages: pages, _iCurrentPage: page, _bRtl: rtl } = container;
  const pager = container.$("pager").empty();
  if (pages <= 1) {
    showScrollButton(container, "left", false);
    showScrollButton(container, "right", false);
    return;
  }

  const dots = Array.from({ length: pages }, (_, index) => $("<span>").toggleClass("qelMTCActive", index === page));
  pager.append(dots).css("display", "block");
  if (!Device.system.desktop) return;
  if (rtl) {
    container.$("rightscroller").css("left", "auto");
    container.$("leftscroller").css("right", "auto");
  }
  showScrollButton(container, rtl ? "right" : "left", page > 0);
  showScrollButton(container, rtl ? "left" : "right", page < pages - 1);
}

function showScrollButton(container: TileContainer, side: Side, shown: boolean): void {
  container.$(`${side}scroller`).css({ [side]: shown ? "1rem" : "-100px", display: shown ? "block" : "none" });
}
