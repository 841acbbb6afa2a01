import { getCore } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import { type Axis, itemDataOf } from "./boxes";

export type Packing = "start" | "center" | "end" | "justify";
export type Alignment = "start" | "center" | "end" | "stretch";

export interface FallbackSettings {
  target: HTMLElement | null;
  orientation: Axis;
  direction: "normal" | "reverse";
  /** How the items are aligned across the direction; stretched by default. */
  alignment?: Alignment;
  /** How the items are spread along the direction; at the start by default. */
  packing?: Packing;
  /** The grow factors and the orders of the items that carry flex item data. */
  flexMatrix: number[] | null;
  ordinalMatrix: number[] | null;
  /** Whether the layout follows changes of size, for as long as the target is in the page. */
  dynamic: boolean;
}

const HORIZONTAL = { start: "left", end: "right", size: "width", minSize: "minWidth" } as const;
const VERTICAL = { start: "top", end: "bottom", size: "height", minSize: "minHeight" } as const;
type Dimension = typeof HORIZONTAL | typeof VERTICAL;

/** A stretch of the window along one dimension, in pixels. */
interface Span {
  start: number;
  size: number;
}

/** The share of the free space that lies before the items. */
const LEAD = { start: 0, center: 0.5, end: 1, justify: 0, stretch: 0 };

/**
 * Lays out the children of a node like a flexible box, for browsers that have none. The items stay in the flow, which
 * gives the node its size; they grow by a minimal size and reach their places by relative offsets.
 */
export default class FlexBoxFallback {
  readonly oSettings: FallbackSettings;
  private _sSizes = "";

  constructor(settings: FallbackSettings) {
    this.oSettings = settings;
    this.update();
    if (settings.dynamic) getCore().attachIntervalTimer(this._poll, this);
  }

  update(): void {
    const { target, orientation, alignment = "stretch" } = this.oSettings;
    if (!target) return;
    const isRow = orientation === "horizontal";
    const items = itemsOf(target);

    if (isRow) target.style.whiteSpace = "nowrap";
    const display = isRow ? "inline-block" : alignment === "stretch" ? "block" : "table";
    for (const item of items) reset(item, display);

    const [main, cross] = isRow ? [HORIZONTAL, VERTICAL] : [VERTICAL, HORIZONTAL];
    place(items, main, this._spansAlong(target, items, main));
    place(items, cross, this._spansAcross(target, items, cross));
    this._sSizes = sizesOf(target);
  }

  /** Stops following changes. */
  destroy(): void {
    getCore().detachIntervalTimer(this._poll, this);
  }

  private _poll(): void {
    const { target } = this.oSettings;
    if (!target?.isConnected) this.destroy();
    else if (sizesOf(target) !== this._sSizes) this.update();
  }

  private _spansAlong(target: HTMLElement, items: HTMLElement[], main: Dimension): Span[] {
    const { packing = "start", direction, flexMatrix, ordinalMatrix } = this.oSettings;
    const room = contentSpan(target, main);
    const [factors, orders] = [perItem(items, flexMatrix), perItem(items, ordinalMatrix)];
    const spans = items.map((item) => marginSpan(item, main));

    const free = Math.max(room.size - sum(spans.map(({ size }) => size)), 0);
    const totalFactor = sum(factors);
    if (totalFactor > 0) spans.forEach((span, index) => (span.size += (free * factors[index]) / totalFactor));

    const rest = totalFactor > 0 ? 0 : free;
    const gap = packing === "justify" ? rest / Math.max(items.length - 1, 1) : 0;
    const isMirrored = (direction === "reverse") !== runsBackwards(target, main);
    let offset = rest * LEAD[packing];
    for (const index of [...items.keys()].sort((a, b) => orders[a] - orders[b])) {
      spans[index] = spanAt(room, offset, spans[index].size, isMirrored);
      offset += spans[index].size + gap;
    }
    return spans;
  }

  private _spansAcross(target: HTMLElement, items: HTMLElement[], cross: Dimension): Span[] {
    const { alignment = "stretch" } = this.oSettings;
    const room = contentSpan(target, cross);
    const isMirrored = runsBackwards(target, cross);
    return items.map((item) => {
      const size = alignment === "stretch" ? room.size : marginSpan(item, cross).size;
      return spanAt(room, (room.size - size) * LEAD[alignment], size, isMirrored);
    });
  }
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

const itemsOf = (target: HTMLElement) => [
  ...target.querySelectorAll<HTMLElement>(":scope > :not(.qelUiHiddenPlaceholder)"),
];

/** Spreads a list over the items that carry flex item data; the others get 0. */
function perItem(items: HTMLElement[], values: number[] | null): number[] {
  if (values?.length === items.length) return values;
  const remaining = [...(values ?? [])];
  return items.map((item) => {
    const root = item.hasAttribute("data-qel-ui") ? item : item.firstElementChild;
    return (itemDataOf(owningControl(root)) && remaining.shift()) ?? 0;
  });
}

function reset({ style }: HTMLElement, display: string): void {
  Object.assign(style, { display, position: "relative", boxSizing: "border-box", verticalAlign: "top" });
  Object.assign(style, { left: "", top: "", minWidth: "", minHeight: "" });
  // An item that is a row itself must go on without wrapping.
  style.whiteSpace ||= "normal";
}

function place(items: HTMLElement[], dimension: Dimension, spans: Span[]): void {
  const minSizes = items.map(
    (item, index) => spans[index].size - sum(edgesOf(item, dimension, (side) => `margin-${side}`)),
  );
  items.forEach((item, index) => (item.style[dimension.minSize] = `${minSizes[index]}px`));
  const shifts = items.map((item, index) => spans[index].start - marginSpan(item, dimension).start);
  items.forEach((item, index) => (item.style[dimension.start] = `${shifts[index]}px`));
}

function spanAt(room: Span, offset: number, size: number, fromTheEnd: boolean): Span {
  return { start: room.start + (fromTheEnd ? room.size - offset - size : offset), size };
}

function runsBackwards(target: HTMLElement, dimension: Dimension): boolean {
  return dimension === HORIZONTAL && getComputedStyle(target).direction === "rtl";
}

/** Returns the values of a property at both ends of a dimension. */
function edgesOf(node: HTMLElement, { start, end }: Dimension, property: (side: string) => string): number[] {
  const style = getComputedStyle(node);
  return [start, end].map((side) => parseFloat(style.getPropertyValue(property(side))) || 0);
}

function marginSpan(node: HTMLElement, dimension: Dimension): Span {
  const box = node.getBoundingClientRect();
  const margins = edgesOf(node, dimension, (side) => `margin-${side}`);
  return { start: box[dimension.start] - margins[0], size: box[dimension.size] + sum(margins) };
}

function contentSpan(node: HTMLElement, dimension: Dimension): Span {
  const box = node.getBoundingClientRect();
  const paddings = edgesOf(node, dimension, (side) => `padding-${side}`);
  const borders = edgesOf(node, dimension, (side) => `border-${side}-width`);
  return {
    start: box[dimension.start] + borders[0] + paddings[0],
    size: box[dimension.size] - sum(borders) - sum(paddings),
  };
}

/** Returns a text that changes whenever the box, an item or an item's control changes its size. */
function sizesOf(target: HTMLElement): string {
  const nodes = [target, ...target.querySelectorAll<HTMLElement>(":scope > *, :scope > * > *")];
  return nodes.map((node) => `${node.offsetWidth}x${node.offsetHeight}`).join();
}
