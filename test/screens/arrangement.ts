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

/** Compares each label in a form with what follows it. */
export function checkLevels(sight: Sight): void {
  const elementOf = new Map([...sight.built].map(([element, part]) => [part, element]));
  for (const part of sight.built.values()) {
    if (!part.is.startsWith("ui.layout.form.")) continue;
    const inner = Object.values(part).flatMap(partsIn);
    for (const [index, label] of inner.entries()) {
      const value = inner[index + 1];
      if (label.is !== "m.Label" || !value || value.is === "m.Label") continue;
      const [labelControl, control, above] = [label, value, inner[index - 1]].map(
        (each) => elementOf.get(each) as Control,
      );
      if (above && "getDomRef" in above) checkNearness(sight, labelControl, control, above);
      checkLevel(sight, labelControl, control);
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

/** Where the framework keeps things off each other and off the sides. Elsewhere the application does. */
const ARRANGED = /^(Page|Dialog|.*Popover|Panel|IconTabFilter|HBox|Bar|.*Toolbar|Form.*|Column.*)$/;
const isArranged = (control?: Control) => ARRANGED.test(classOf(parentOf(control)));

/** What keeps off that which follows it */
const APART = new Set(["Text", "Link", "Label", "Button", "CheckBox"]);

export function checkRows(sight: Sight): void {
  for (const [index, control] of sight.leaves.slice(1).entries()) {
    const before = sight.leaves[index];
    const nodes = [before.getDomRef(), control.getDomRef()];
    if (parentOf(before) !== parentOf(control) || !isArranged(control) || !nodes.every(isShown)) continue;
    const [one, other] = nodes.map((node) => node!.getBoundingClientRect());
    const gap = Math.max(one.left, other.left) - Math.min(one.right, other.right);
    const isBeside = gap > -TOLERANCE && heightOf(intersect(one, other)) > TOLERANCE;
    if (isBeside && gap < TOLERANCE && APART.has(classOf(before))) sight.report("touches what is beside it", control);
  }
}

/** What has an edge of its own, which keeps its text off others */
const FRAMED = ".qelMBtnInner, .qelMSlt, .qelMInputBase:has(> .qelMInputBaseInner)";

/** There, texts, buttons and fields keep clear of the edges of the window, or of their popup. */
export function checkMargins(sight: Sight): void {
  const frame = sight.root.getBoundingClientRect();
  const framed = [...sight.root.querySelectorAll(FRAMED)].filter((node) => isShown(node) && !isOnOtherPage(node));
  const signs = [...signsIn(sight.root), ...framed.map((node) => ({ node, area: node.getBoundingClientRect() }))];
  for (const { node, area } of signs) {
    const control = controlAround(node);
    const distance = Math.min(area.left - frame.left, frame.right - area.right);
    if (distance >= LEAST_MARGIN || !isArranged(control) || node.matches(".qelUiIcon, img")) continue;
    if (cuttingBoxes(node).some(scrollsSideways)) continue;
    const detail = `"${node.textContent.trim().slice(0, 20) || node.localName}", ${Math.round(distance)} px`;
    sight.report("touches the edge of what it is in", control, detail);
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
