import { isA, type Optional } from "../../base/classes";
import { domById, type Rect } from "../../kit/dom";
import { log } from "../../kit/log";
import { $, type ElementSet, isElementSet } from "../../platform/dom";
import { isPagePoint, type PositionAnchor } from "../../platform/position";
import { CSSSize } from "../dataTypes";
import type Element from "../Element";

/** "left" and "right" keep their side in right-to-left mode; "begin" and "end" follow the text direction. */
export const Dock = {
  BeginTop: "begin top",
  BeginCenter: "begin center",
  BeginBottom: "begin bottom",
  LeftTop: "left top",
  LeftCenter: "left center",
  LeftBottom: "left bottom",
  CenterTop: "center top",
  CenterCenter: "center center",
  CenterBottom: "center bottom",
  RightTop: "right top",
  RightCenter: "right center",
  RightBottom: "right bottom",
  EndTop: "end top",
  EndCenter: "end center",
  EndBottom: "end bottom",
} as const;

export type Anchor = PositionAnchor | Element;

/** `top` with `left` or `right`, as CSS sizes; `left` and `top` may also be numbers of pixels. */
export interface Coordinates {
  top: string | number;
  left?: string | number;
  right?: string;
}

export interface PopupPosition {
  /** The dock point of the popup. Each word may carry an offset: "begin+10 top-5". */
  my: string;
  /** The dock point of the anchor, or a place on the page. */
  at: string | Coordinates;
  of?: Anchor | null;
  /** Pixels, horizontal and vertical: "10 -5". */
  offset?: string | null;
  collision?: string | null;
}

export type PositionArguments = [
  my?: string | null,
  at?: string | Coordinates | null,
  of?: Anchor | null,
  offset?: string | null,
  collision?: string | null,
];

export const NO_OFFSET = "0 0";

const SIGN = /[+-]/;
const FOLLOWS_TEXT_DIRECTION = /begin|end/;

const isShift = (offset: Optional<string>): offset is string => Boolean(offset) && offset !== NO_OFFSET;

/** Lays the given values over the defaults. Null counts as given, except for the dock points. */
export function createPosition(defaults: PopupPosition, given: PositionArguments): PopupPosition {
  const [my, at, of = defaults.of, offset = defaults.offset, collision = defaults.collision] = given;
  const position = { my: String(my || defaults.my), at: at || defaults.at, of, offset, collision };
  if (!SIGN.test(position.my)) return withOffsetInMy(position);

  if (isShift(offset)) {
    const warning = "offset used in my and in offset, the offset value will be ignored";
    log.warning(warning, "setPosition", "qel.ui.core.Popup");
  }
  return { ...position, offset: null };
}

/** Moves the offset into the popup's dock point, the only place where the positioning utility takes it. */
export function withOffsetInMy(position: PopupPosition): PopupPosition {
  if (!isShift(position.offset) || SIGN.test(position.my)) return position;
  const shifts = String(position.offset).trim().split(/\s+/);
  const words = position.my.split(" ").map((word, axis) => word + signed(shifts[axis]));
  return { ...position, my: words.join(" "), offset: null };
}

function signed(shift = "0"): string {
  return SIGN.test(shift.charAt(0)) ? shift : `+${shift}`;
}

export function offsetsOf({ my, offset }: PopupPosition): string[] {
  if (SIGN.test(my)) return my.split(" ").map((word) => /[+-].*/.exec(word)?.[0] ?? "");
  return offset ? offset.split(" ") : [];
}

/** Returns a copy of the position in which "begin" and "end" have become "left" and "right". */
export function resolveDirection(position: PopupPosition, rtl: boolean): PopupPosition {
  const [begin, end] = rtl ? ["right", "left"] : ["left", "right"];
  const toSides = (dock: string) => dock.replace("begin", begin).replace("end", end);
  const { at } = position;
  if (typeof at !== "string") return { ...position, my: toSides(position.my) };

  const mirrors = rtl && FOLLOWS_TEXT_DIRECTION.test(position.my) && FOLLOWS_TEXT_DIRECTION.test(at);
  const shifted = mirrors ? withMirroredOffset(position) : position;
  return { ...shifted, my: toSides(shifted.my), at: toSides(at) };
}

function withMirroredOffset(position: PopupPosition): PopupPosition {
  const { my, offset } = position;
  if (!SIGN.test(my)) return offset ? { ...position, offset: mirrorOffset(offset) } : position;
  const words = my.split(" ");
  return words.length === 2 ? { ...position, my: words.map(mirrorWord).join(" ") } : position;
}

function mirrorWord(word: string): string {
  return FOLLOWS_TEXT_DIRECTION.test(word) ? word.replace(SIGN, (sign) => (sign === "+" ? "-" : "+")) : word;
}

export function mirrorOffset(offset: string): string {
  const values = offset.trim().split(/\s+/);
  return `${-parseInt(values[0], 10)} ${values.at(-1)}`;
}

/** Tells whether a popup docked at this point should keep its right edge when its size changes. */
export function growsToTheLeft(my: string, rtl: boolean): boolean {
  return /right|end/.test(my) || (rtl && /begin|center/.test(my));
}

/** Positions the node by its right edge in place of its left, without moving it. */
export function pinToRightEdge(root: ElementSet): void {
  const right = document.documentElement.clientWidth - (root.outerWidth() ?? 0) - (root.offset()?.left ?? 0);
  root.css({ right: `${right}px`, left: "" });
}

function isCssSize(value: unknown): value is string {
  return typeof value === "string" && CSSSize.isValid(value);
}

export function placeAtCoordinates(root: ElementSet, { left, right, top }: Coordinates): void {
  if (isCssSize(left) && isCssSize(top)) {
    root.css({ left, top });
  } else if (isCssSize(right) && isCssSize(top)) {
    root.css({ right, top });
  } else if (typeof left === "number" && typeof top === "number") {
    const isPinned = Boolean(root.get(0)?.style.right);
    const fromRight = () => document.documentElement.clientWidth - (left + (root.outerWidth() ?? 0));
    root.css(isPinned ? { right: `${fromRight()}px`, top: `${top}px` } : { left: `${left}px`, top: `${top}px` });
  }
}

export function resolveElement(anchor: Optional<Anchor>): PositionAnchor | null | undefined {
  return isA(anchor, "qel.ui.core.Element") ? anchor.getDomRef() : anchor;
}

export type AnchorNode = globalThis.Element | Window | Document;

/** Returns the anchor's node, or null for a point on the page, such as that of an event. */
export function nodeOfAnchor(anchor: Optional<Anchor>): AnchorNode | null {
  const target = resolveElement(anchor);
  if (typeof target === "string") return domById(target);
  if (!target || isPagePoint(target)) return null;
  return isElementSet(target) ? (target.get(0) ?? null) : target;
}

export function rectOfNode(node: AnchorNode | null): Rect | null {
  return node && $(node).rect();
}
