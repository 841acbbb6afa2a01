// Things stand where they belong: apart from each other, level with their labels, and in their own size.

import type Control from "../../src/core/Control";
import type Element from "../../src/core/Element";
import {
  type Box,
  boxesAround,
  contentBox,
  cuttingBoxes,
  heightOf,
  innerBox,
  intersect,
  linesOf,
  plainBox,
  scrolls,
  scrollsSideways,
  textsIn,
  visiblePart,
  widthOf,
} from "./geometry.ts";
import { type Part, partsIn } from "./part.ts";
import {
  classOf,
  controlAround,
  isOnOtherPage,
  isShown,
  parentOf,
  type Sight,
  STAYS_WHILE_SCROLLING,
  TOLERANCE,
} from "./sight.ts";

/** How far a value's first line may be from that of its label. */
const LEVEL_TOLERANCE = 5;
const [NEAREST_VALUE, FARTHEST_VALUE] = [4, 60];
const LEAST_MARGIN = 3;
/** Above a label */
const LEAST_SPACE = 8;
/** The height of a field. */
const ONE_LINE = 50;
/** What lines of text may have in common, since their boxes are higher than the letters. */
const [COMMON_WIDTH, COMMON_HEIGHT] = [3, 6];

/** Meant to be there, as are the numbers beside the icons of tabs and the arrows at the ends of their row. */
const LIES_OVER_OTHERS = `.qelMITBCount, .qelMITBArrowScroll, ${STAYS_WHILE_SCROLLING}`;

const SOLID = "input:not([type=file]), textarea, img, .qelUiIcon";

/** What can be seen of a control: a line of text, a picture or a field. */
interface Sign {
  node: globalThis.Element;
  /** What it scrolls with. */
  scroller?: globalThis.Element;
  /** Where it is, and what is to be seen of that at the moment. */
  area: Box;
  seen: Box;
}

/** Where a box cuts its contents off. An ellipsis stands before the padding. */
const frameOf = (box: HTMLElement) =>
  getComputedStyle(box).textOverflow === "ellipsis" ? contentBox(box) : innerBox(box);

function signsIn(root: globalThis.Element): Sign[] {
  const sign = (node: globalThis.Element, boxes: HTMLElement[], whole: Box): Sign => {
    const cut = (area: Box, cutters: HTMLElement[]) => cutters.map(frameOf).reduce(intersect, area);
    const inner = boxes.findIndex((box) => scrollsSideways(box) || scrolls(getComputedStyle(box).overflowY));
    return {
      node,
      scroller: boxes[inner],
      area: cut(whole, inner < 0 ? boxes : boxes.slice(0, inner)),
      seen: cut(whole, boxes),
    };
  };
  const texts = textsIn(root).flatMap((text) =>
    linesOf(text).map((line) => sign(text.parentElement!, boxesAround(text), plainBox(line))),
  );
  const solids = [...root.querySelectorAll<HTMLElement>(SOLID)].filter(isShown).map((node) => {
    const isField = node.matches("input, textarea");
    return sign(node, cuttingBoxes(node), isField ? contentBox(node) : plainBox(node.getBoundingClientRect()));
  });
  return [...texts, ...solids].filter(
    ({ node, area }) =>
      widthOf(area) > TOLERANCE &&
      heightOf(area) > TOLERANCE &&
      !isOnOtherPage(node) &&
      !node.closest(LIES_OVER_OTHERS),
  );
}

/** No two things that can be seen lie over each other. */
export function checkOverlaps(sight: Sight): void {
  const signs = signsIn(sight.root);
  for (const [index, one] of signs.entries()) {
    for (const other of signs.slice(index + 1)) {
      if (one.node.contains(other.node) || other.node.contains(one.node)) continue;
      const common =
        one.scroller === other.scroller ? intersect(one.area, other.area) : intersect(one.seen, other.seen);
      if (widthOf(common) <= COMMON_WIDTH || heightOf(common) <= COMMON_HEIGHT) continue;
      const [lower, upper] = [one, other].map(({ node }) => sight.ownerOf(controlAround(node)));
      const nameOf = ({ node }: Sign) => node.textContent.trim().slice(0, 20) || node.localName;
      const kind = lower === upper ? "has things that lie over each other" : "lies over another control";
      sight.report(kind, upper, `"${nameOf(other)}" over "${nameOf(one)}" in ${classOf(lower)}`);
    }
  }
}

function isPainted(node: globalThis.Element): boolean {
  const { backgroundColor, borderStyle } = getComputedStyle(node);
  return !/, 0\)|transparent/.test(backgroundColor) || borderStyle !== "none";
}

/** How far what is to be seen of a value begins from the end of its label, if anything is. */
function gapBetween(label: globalThis.Element, value: globalThis.Element): number | undefined {
  const labelSigns = signsIn(label).map(({ seen }) => seen);
  const painted = [value, ...value.querySelectorAll("*")].filter((node) => isShown(node) && isPainted(node));
  const signs = [
    ...signsIn(value).map(({ seen }) => seen),
    ...painted.map((node) => visiblePart(node, node.getBoundingClientRect())),
  ];
  if (labelSigns.length === 0 || signs.length === 0) return undefined;
  const start = Math.min(...signs.map(({ left }) => left));
  const end = Math.max(...signs.map(({ right }) => right));
  return Math.round(Math.min(...labelSigns.map(({ left, right }) => Math.max(start - right, left - end))));
}

/** The middle of the first line, or of a thing without texts that is no higher than a line with its padding. */
function levelOf(node: globalThis.Element): number | undefined {
  const middle = ({ top, bottom }: Box) => (top + bottom) / 2;
  const input = node.matches("input")
    ? node
    : node.querySelector("input:not([type=file], [type=checkbox], [type=radio])");
  if (input) return middle(input.getBoundingClientRect());
  const area = node.querySelector("textarea");
  if (area) {
    const { paddingTop, borderTopWidth, lineHeight, fontSize } = getComputedStyle(area);
    const line = parseFloat(lineHeight) || parseFloat(fontSize) * 1.2;
    return area.getBoundingClientRect().top + parseFloat(borderTopWidth) + parseFloat(paddingTop) + line / 2;
  }
  const [first] = textsIn(node)
    .flatMap(linesOf)
    .filter((line) => widthOf(visiblePart(node, line)) > 1);
  if (first) return middle(first);
  const box = node.getBoundingClientRect();
  return heightOf(box) <= ONE_LINE ? middle(box) : undefined;
}

function checkLevel(sight: Sight, label: Control, value: Control): void {
  const [labelNode, node] = [label.getDomRef(), value.getDomRef()];
  if (!isShown(labelNode) || !isShown(node)) return;
  const [labelBox, box] = [labelNode.getBoundingClientRect(), node.getBoundingClientRect()];
  const isBeside = Math.min(labelBox.right, box.right) - Math.max(labelBox.left, box.left) < TOLERANCE;
  const [expected, level] = [levelOf(labelNode), levelOf(node)];
  if (!isBeside || expected === undefined || level === undefined) return;
  const distance = Math.round(level - expected);
  if (Math.abs(distance) > LEVEL_TOLERANCE) sight.report("is not level with its label", value, `${distance} px`);
  const gap = gapBetween(labelNode, node);
  if (gap === undefined) return;
  if (gap > FARTHEST_VALUE) sight.report("stands far from its label", value, `${gap} px`);
  if (gap < NEAREST_VALUE && gap > -NEAREST_VALUE) sight.report("touches its label", value, `${gap} px`);
}

/** A label above a value belongs to that, not to what is above the label. */
function checkNearness(sight: Sight, label: Control, value: Control, above: Control): void {
  const nodes = [above, label, value].map((control) => control.getDomRef());
  if (!nodes.every(isShown)) return;
  const [before, own, after] = nodes.map((node) => node!.getBoundingClientRect());
  const isBelow = (upper: DOMRect, lower: DOMRect) =>
    upper.bottom < lower.top + TOLERANCE && upper.left < lower.right && lower.left < upper.right;
  if (!isBelow(before, own) || !isBelow(own, after)) return;
  const gaps = [own.top - before.bottom, after.top - own.bottom].map(Math.round);
  if (gaps[0] <= gaps[1] && gaps[0] < LEAST_SPACE)
    sight.report("is as near to what is above it as to its value", label, `${gaps.join(", ")} px`);
}

/** Compares each label with what follows it, in forms and in rows that are centred. */
export function checkLevels(sight: Sight): void {
  const elementOf = new Map([...sight.built].map(([element, part]) => [part, element]));
  for (const part of sight.built.values()) {
    const isRow = part.is === "m.HBox";
    if (isRow && part.alignItems !== "Center") continue;
    const inner = Object.values(part).flatMap(partsIn);
    for (const [index, label] of inner.entries()) {
      const value = inner[index + 1];
      if (label.is !== "m.Label" || !value || value.is === "m.Label") continue;
      const [labelControl, control, above] = [label, value, inner[index - 1]].map(
        (each) => elementOf.get(each) as Control,
      );
      if (above && "getDomRef" in above) checkNearness(sight, labelControl, control, above);
      const isHigh = (control.getDomRef()?.clientHeight ?? 0) > ONE_LINE;
      if (!isRow || !isHigh) checkLevel(sight, labelControl, control);
    }
  }
}

/** What goes below the row of a table is level with the colon behind its column's title, or below that. */
export function checkPopins(sight: Sight): void {
  for (const row of sight.root.querySelectorAll(".qelMListTblSubCntRow")) {
    const [colon, value] = ["Spr", "Val"].map((part) => row.querySelector(`:scope > .qelMListTblSubCnt${part}`));
    if (!colon || !isShown(value)) continue;
    if (value.getBoundingClientRect().top > colon.getBoundingClientRect().bottom - TOLERANCE) continue;
    const distance = Math.round((levelOf(value) ?? 0) - (levelOf(colon) ?? 0));
    if (levelOf(value) && Math.abs(distance) >= LEVEL_TOLERANCE) {
      const control = controlAround(value.querySelector("[data-qel-ui]"));
      sight.report("is not level with its column's title", control, `${distance} px`);
    }
  }
}

/** In a column, a picture keeps off other things, and what a sender writes off the picture that it stands below. */
export function checkFigures(sight: Sight): void {
  for (const control of sight.leaves) {
    const [node, column] = [control.getDomRef(), parentOf(control) as Control];
    if (classOf(control) !== "Image" || !/^(VBox|VerticalLayout)$/.test(classOf(column)) || !isShown(node)) continue;
    const box = node.getBoundingClientRect();
    const gaps = signsIn(column.getDomRef()!)
      .filter(({ node: other, area }) => other !== node && area.left < box.right)
      .map(({ area }) => Math.max(box.top - area.bottom, area.top - box.bottom));
    const gap = Math.round(Math.min(...gaps));
    if (gap < LEAST_MARGIN) sight.report("touches what is above or below it", control, `${gap} px`);
  }
  for (const figure of sight.root.querySelectorAll("figure")) {
    const box = figure.getBoundingClientRect();
    const gaps = textsIn(figure.parentElement!)
      .flatMap(linesOf)
      .filter((line) => line.left < box.right && box.left < line.right)
      .map((line) => line.top - box.bottom);
    const gap = Math.round(Math.min(...gaps));
    if (gap < LEAST_MARGIN) sight.report("has a text that touches its picture", controlAround(figure), `${gap} px`);
  }
}

/** Two things in a row begin on one level, unless the application aligns them, or one is a picture. */
function checkNeighbours(sight: Sight, neighbours: Control[]): void {
  const isAligned = "alignItems" in (sight.built.get(parentOf(neighbours[0])!) ?? {});
  if (isAligned || neighbours.some((control) => classOf(control) === "Image")) return;
  const [one, other] = neighbours.map((control) => levelOf(control.getDomRef()!));
  const distance = Math.round((other ?? 0) - (one ?? 0));
  if (one === undefined || other === undefined || Math.abs(distance) <= LEVEL_TOLERANCE) return;
  sight.report("is not level with what is beside it", neighbours[1], `${distance} px from ${classOf(neighbours[0])}`);
}

const ROWS = new Set(["HBox", "HorizontalLayout"]);

/** Buttons side by side are of one height. They keep apart, as does whatever stands in a row, where all begin on one level. */
export function checkRows(sight: Sight): void {
  const isButton = (control: Control) => classOf(control) === "Button";
  const rows = new Map<Element | null | undefined, Control[]>();
  for (const control of sight.leaves) {
    const isInRow = isButton(control) || ROWS.has(classOf(parentOf(control)));
    if (!isInRow || !isShown(control.getDomRef())) continue;
    rows.set(parentOf(control), [...(rows.get(parentOf(control)) ?? []), control]);
  }
  for (const row of rows.values()) {
    for (const [index, control] of row.slice(1).entries()) {
      const neighbours = [row[index], control];
      const [one, other] = neighbours.map((each) => each.getDomRef()!.getBoundingClientRect());
      const gap = Math.max(one.left, other.left) - Math.min(one.right, other.right);
      if (gap <= -TOLERANCE || heightOf(intersect(one, other)) <= TOLERANCE) continue;
      if (neighbours.every(isButton) && Math.abs(one.height - other.height) > TOLERANCE) {
        sight.report("is not as high as the button beside it", control, `${Math.round(other.height)} px`);
      }
      if (gap < TOLERANCE) sight.report("touches what is beside it", control);
      checkNeighbours(sight, neighbours);
    }
  }
}

/** What has an edge of its own, which keeps its text off others */
const FRAMED = ".qelMBtnInner, .qelMSlt, .qelMInputBase:has(> .qelMInputBaseInner)";

/** Texts, buttons and fields keep clear of the edges of the window, or of their popup. */
export function checkMargins(sight: Sight): void {
  const frame = sight.root.getBoundingClientRect();
  const framed = [...sight.root.querySelectorAll(FRAMED)].filter((node) => isShown(node) && !isOnOtherPage(node));
  const signs = [...signsIn(sight.root), ...framed.map((node) => ({ node, area: node.getBoundingClientRect() }))];
  for (const { node, area } of signs) {
    const distance = Math.min(area.left - frame.left, frame.right - area.right);
    if (distance >= LEAST_MARGIN || node.matches(".qelUiIcon, img") || cuttingBoxes(node).some(scrollsSideways))
      continue;
    const detail = `"${node.textContent.trim().slice(0, 20) || node.localName}", ${Math.round(distance)} px`;
    sight.report("touches the edge of what it is in", controlAround(node), detail);
  }
}

/** What has a size of its own, wherever it stands. */
const SIZED = new Set(["m.Switch", "m.RatingIndicator", "m.Image", "ui.core.Icon"]);

type Size = Pick<DOMRect, "width" | "height">;
const ownSizes = new Map<string, Size>();

/** Measures the parts that have a size of their own while nothing else is around them. */
export async function measureOwnSizes(part: Part, build: (part: Part) => Element): Promise<void> {
  for (const inner of Object.values(part).flatMap(partsIn)) await measureOwnSizes(inner, build);
  const key = JSON.stringify(part);
  if (!SIZED.has(part.is) || ownSizes.has(key)) return;
  const box = document.body.appendChild(document.createElement("div"));
  box.style.cssText = "position:absolute;width:max-content";
  const control = build(part) as Control;
  control.placeAt(box);
  qel.ui.getCore().applyChanges();
  await document.fonts.ready;
  ownSizes.set(key, control.getDomRef()!.getBoundingClientRect());
  control.destroy();
  box.remove();
}

export function checkOwnSize(sight: Sight, control: Control): void {
  const own = ownSizes.get(JSON.stringify(sight.built.get(control)));
  const node = control.getDomRef();
  if (!own || !isShown(node) || isOnOtherPage(node)) return;
  const { width, height } = node.getBoundingClientRect();
  // An icon is as large as the text around it.
  const tolerance = classOf(control) === "Icon" ? own.width / 2 : TOLERANCE;
  if (Math.abs(width - own.width) <= tolerance && Math.abs(height - own.height) <= tolerance) return;
  const text = (size: Size) => `${Math.round(size.width)} × ${Math.round(size.height)}`;
  sight.report("has not its own size", control, `${text({ width, height })} instead of ${text(own)}`);
}
