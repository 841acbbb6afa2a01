import { getCore } from "../../kit/core";
import { byId } from "../../kit/dom";
import { $, type ElementSet } from "../../platform/dom";
import { STATIC_AREA_ID } from "../rendering/preserveArea";
import type Popup from "./Popup";

/** Leaves room for the layers that go with a popup. */
const Z_INDEX_STEP = 10;
const BLOCK_LAYER_ID = "qel-ui-blocklayer-popup";
const PAGE_BLOCKED_CLASS = "qelUiBLyBack";

/** The z-index of each layer, relative to its popup. */
export const LayerOffset = { Blind: -1, Block: -2 } as const;

let lastZIndex = 0;

/** The popups that are opening or open. */
export const shownPopups = new Set<Popup>();

/** The block layer's z-index for each modal popup that needs it, in the order in which they asked. */
export const blockStack: number[] = [];

export function getLastZIndex(): number {
  return lastZIndex;
}

export function getNextZIndex(): number {
  return (lastZIndex += Z_INDEX_STEP);
}

export function isTopmost(popup: Popup): boolean {
  return Array.from(shownPopups).every((other) => other._iZIndex <= popup._iZIndex);
}

/** Tells whether a node lies in front of a popup: in another one, or in something else that was stacked with them. */
export function isInFront(node: Element | null, { _iZIndex }: Popup): boolean {
  const layer = node?.closest<HTMLElement>(`body > *, #${STATIC_AREA_ID} > *`);
  return Number(layer?.style.zIndex) > _iZIndex;
}

export function showBlockLayer(zIndex: number, modalClass?: string): void {
  blockStack.push(zIndex);
  ensureBlockLayer().attr("class", modalClass ? `qelUiBLy ${modalClass}` : "qelUiBLy");
  updateBlockLayer();
}

/** Takes back one `showBlockLayer`. The layer then serves the modal popup that showed it before, if there is one. */
export function hideBlockLayer(zIndex: number | undefined): void {
  const entry = blockStack.findLastIndex((other) => other === zIndex);
  if (entry >= 0) blockStack.splice(entry, 1);
  updateBlockLayer();
}

/** Returns the block layer. The set is empty until the first modal popup has opened. */
export function getBlockLayer(): ElementSet {
  return byId(BLOCK_LAYER_ID);
}

function ensureBlockLayer(): ElementSet {
  const layer = getBlockLayer();
  if (layer.length > 0) return layer;
  return $(`<div id="${BLOCK_LAYER_ID}" tabindex="0"></div>`).appendTo(getCore().getStaticAreaRef());
}

function updateBlockLayer(): void {
  const zIndex = blockStack.at(-1);
  const layer = getBlockLayer();
  if (zIndex === undefined) layer.css({ visibility: "hidden", display: "none" });
  else layer.css({ zIndex, visibility: "visible", display: "block" });
  document.documentElement.classList.toggle(PAGE_BLOCKED_CLASS, zIndex !== undefined);
}
