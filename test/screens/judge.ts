// Runs in the page: looks at a screen at rest, as a user would, and says what is wrong.

import type Control from "../../src/core/Control";
import type Element from "../../src/core/Element";
import {
  type Box,
  bringIntoSight,
  cuttingBoxes,
  heightOf,
  innerBox,
  intersect,
  linesOf,
  plainBox,
  scrolls,
  textsIn,
  visiblePart,
  widthOf,
  windowBox,
} from "./geometry.ts";
import type OverflowToolbar from "../../src/m/overflowToolbar/OverflowToolbar";
import type { Part } from "./part.ts";
import type { Built } from "./stage.ts";

export interface Fault {
  /** What is wrong: "is cut at its end". */
  kind: string;
  /** The control's class, and that of the one around it. */
  control: string;
  inside: string;
  detail?: string;
  /** The id of the node, for the picture. */
  node?: string;
}

const TOLERANCE = 2;
/** Four letters, and two letters with an ellipsis. */
const [LEAST_FIELD, LEAST_TEXT] = [34, 26];

/** What belongs to a control and has no place of its own. */
const PIECES = new Set(["ui.core.Item", "m.Token", "m.SegmentedButtonItem", "m.RadioButton", "ui.unified.MenuItem"]);
/** Texts that wait behind something: the other side of a switch, and tokens that are scrolled away. */
const WAITING_TEXTS = ".qelMSwtText[aria-hidden], .qelMTokenizer *";
/** What may keep some of its contents for later. */
const SHOWS_SOME = /\.(App|NavContainer|SplitApp|SplitContainer|IconTabBar|Carousel)$/;
/** What may scroll sideways on its own. */
const SCROLLS_SIDEWAYS =
  /\.(Table|List|Toolbar|Bar|IconTabBar|IconTabHeader|Carousel|ScrollContainer|Tokenizer|Splitter)$/;

const shortName = (element?: { getMetadata(): { getName(): string } } | null) =>
  element?.getMetadata().getName().split(".").at(-1) ?? "the page";

const controlAround = (node: globalThis.Element | null): Control | undefined => {
  const root = node?.closest("[data-qel-ui]");
  return root ? (qel.ui.getCore().byId(root.getAttribute("data-qel-ui")!) as Control | undefined) : undefined;
};

/** A carousel shows one page at a time. */
function isOnOtherPage(node: globalThis.Element): boolean {
  const page = node.closest(".qelMCrslItem");
  const frame = page?.closest(".qelMCrsl");
  return !!frame && widthOf(intersect(page!.getBoundingClientRect(), frame.getBoundingClientRect())) <= TOLERANCE;
}

const isShown = (node: globalThis.Element | null) =>
  !!node && node.checkVisibility({ visibilityProperty: true }) && node.getClientRects().length > 0;

const innerParts = (part: Part) =>
  Object.values(part)
    .flat()
    .filter((value): value is Part => typeof value === "object" && !PIECES.has(value.is));

const mayScrollSideways = (box: globalThis.Element) =>
  SCROLLS_SIDEWAYS.test(controlAround(box)?.getMetadata().getName() ?? "");

class Judge {
  readonly faults: Fault[] = [];

  constructor(
    private readonly built: Built,
    /** What the user looks at: the body, or the popup over it. */
    private readonly root: globalThis.Element,
  ) {}

  /** Names the control that the screen was made of, rather than what that has inside. */
  private ownerOf(element: Element | undefined): Element | undefined {
    let owner = element;
    while (owner && !this.built.has(owner)) owner = owner.getParent() as Element | undefined;
    return owner ?? element;
  }

  report(kind: string, element: Element | undefined, detail?: string): void {
    const owner = this.ownerOf(element);
    const control = shortName(owner);
    const inside = shortName(this.ownerOf(owner?.getParent() as Element | undefined));
    if (this.faults.some((fault) => fault.kind === kind && fault.control === control && fault.inside === inside))
      return;
    this.faults.push({ kind, control, inside, detail, node: owner?.getId() });
  }

  /** The controls without others in them. */
  leaves(): Control[] {
    return [...this.built]
      .filter(([element, part]) => {
        if (PIECES.has(part.is) || innerParts(part).length > 0) return false;
        return "placeAt" in element && !/Separator|Spacer/.test(part.is);
      })
      .map(([element]) => element as Control);
  }

  checkScrolling(): void {
    const boxes = [document.documentElement, document.body, ...this.root.querySelectorAll("*")];
    for (const box of boxes) {
      const owner = controlAround(box);
      if (box.scrollTop > TOLERANCE && !box.matches("input, textarea")) {
        this.report("has scrolled down by itself", owner, `${box.scrollTop} px`);
      }
      if (mayScrollSideways(box) || box.matches("input, textarea")) continue;
      if (Math.abs(box.scrollLeft) > TOLERANCE) this.report("has scrolled sideways by itself", owner);
      const isPage = box === document.documentElement;
      if (box.scrollWidth <= box.clientWidth + TOLERANCE || !(isPage || scrolls(getComputedStyle(box).overflowX)))
        continue;
      this.report("makes its surroundings scroll sideways", this.widest(box), `${shortName(owner)} scrolls`);
    }
  }

  /** The control that sticks out of a box the furthest. */
  private widest(box: globalThis.Element): Element | undefined {
    const frame = box.getBoundingClientRect();
    const excess = (control: Control) => {
      const area = control.getDomRef()?.getBoundingClientRect();
      return area && box.contains(control.getDomRef())
        ? Math.max(frame.left - area.left, area.right - frame.right)
        : -1;
    };
    return this.leaves().sort((one, other) => excess(other) - excess(one))[0];
  }

  /** Nothing is missing, cut off or covered. */
  checkReach(control: Control): void {
    const node = control.getDomRef();
    if (!node || !isShown(node)) return this.checkAbsence(control);
    if (isOnOtherPage(node)) return;
    bringIntoSight(node, mayScrollSideways);
    const area = plainBox(node.getBoundingClientRect());
    const seen = visiblePart(node, area);
    if (widthOf(area) < 1 || heightOf(area) < 1) return this.report("has no size", control);
    if (widthOf(seen) < 1 || heightOf(seen) < 1) return this.report("is out of sight", control);
    if (widthOf(seen) < widthOf(area) - TOLERANCE) {
      return this.report("is cut at a side", control, `${widthOf(seen)} of ${widthOf(area)} px`);
    }
    const room = Math.min(...cuttingBoxes(node).map((box) => box.clientHeight), innerHeight);
    if (heightOf(seen) < Math.min(heightOf(area), room) - TOLERANCE) {
      return this.report("is cut at the top or bottom", control, `${heightOf(seen)} of ${heightOf(area)} px`);
    }
    this.checkCover(control, node, seen);
  }

  private checkCover(control: Control, node: globalThis.Element, seen: Box): void {
    const middle = (seen.top + seen.bottom) / 2;
    for (const x of [(seen.left + seen.right) / 2, seen.left + 4, seen.right - 4]) {
      const hit = document.elementFromPoint(x, middle);
      if (!hit || hit.contains(node) || node.contains(hit)) continue;
      const coverer = controlAround(hit);
      if (this.ownerOf(coverer) === control) continue;
      return this.report("is covered", control, `by ${shortName(this.ownerOf(coverer))}`);
    }
  }

  private checkAbsence(control: Control): void {
    const part = this.built.get(control)!;
    const around = this.ownerOf(control.getParent() as Element | undefined);
    if ("text" in part && !part.text) return;
    for (let owner = around; owner; owner = this.ownerOf(owner.getParent() as Element | undefined)) {
      const name = owner.getMetadata().getName();
      if (SHOWS_SOME.test(name)) return;
      if (name.endsWith(".OverflowToolbar")) {
        const menu = (owner as OverflowToolbar)._getOverflowButton().getDomRef();
        if (menu && widthOf(visiblePart(menu, menu.getBoundingClientRect())) > LEAST_TEXT) return;
        return this.report("is neither in its toolbar nor in the menu", control);
      }
      if (name.endsWith(".Column") && "minScreenWidth" in this.built.get(owner)!) return;
    }
    this.report("is not shown", control);
  }

  /** A text that is cut ends in an ellipsis and leaves something to read. */
  checkText(text: Text): void {
    const parent = text.parentElement!;
    if (parent.closest(WAITING_TEXTS) || isOnOtherPage(parent)) return;
    const boxes = cuttingBoxes(parent);
    if (getComputedStyle(parent).overflow !== "visible") boxes.unshift(parent);
    const hiding = boxes.filter((box) => !scrolls(getComputedStyle(box).overflowX));
    // For screen readers only.
    if (hiding.some((box) => box.clientWidth <= 1 || box.clientHeight <= 1)) return;
    const owner = controlAround(parent);
    const report = (kind: string) => this.report(kind, owner, `"${text.data.trim().slice(0, 40)}"`);
    const lines = linesOf(text);
    for (const line of lines) {
      const cutter = hiding.find((box) => {
        const frame = innerBox(box);
        return line.left < frame.left - TOLERANCE || line.right > frame.right + TOLERANCE;
      });
      if (!cutter) continue;
      const around = boxes.slice(0, boxes.indexOf(cutter) + 1);
      if (!around.some((box) => getComputedStyle(box).textOverflow === "ellipsis"))
        return report("has a text cut without an ellipsis");
      const shown = widthOf(intersect(line, innerBox(cutter)));
      if (shown < Math.min(widthOf(line), LEAST_TEXT)) return report("shows nothing of its text");
    }
    this.checkWords(text, lines, report);
  }

  private checkWords(text: Text, lines: Box[], report: (kind: string) => void): void {
    if (new Set(lines.map(({ top }) => Math.round(top))).size < 2) return;
    const range = document.createRange();
    for (const { index, 0: word } of text.data.matchAll(/(?<![\p{L}\d])[\p{L}\d]{2,14}(?![\p{L}\d])/gu)) {
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      const tops = new Set(Array.from(range.getClientRects(), ({ top }) => Math.round(top)));
      if (tops.size > 1) return report("breaks a short word");
    }
  }

  checkField(input: HTMLElement): void {
    const { paddingLeft, paddingRight } = getComputedStyle(input);
    const room = input.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight);
    if (room < LEAST_FIELD) this.report("has no room for four letters", controlAround(input), `${Math.round(room)} px`);
  }
}

export function judge(built: Built, popup?: Control, opener?: Control): Fault[] {
  const popups = [...document.querySelectorAll("[data-qel-ui-popup]")].filter(isShown);
  const root = popup ? popups[0] : document.body;
  const judgement = new Judge(built, root ?? document.body);
  if (popups.length > (popup ? 1 : 0)) judgement.report("opens by itself", controlAround(popups.at(-1)!));
  if (!root) {
    judgement.report("is not open", popup);
    return judgement.faults;
  }
  if (popup) checkPopup(judgement, popup, root, opener);
  judgement.checkScrolling();
  for (const text of textsIn(root)) judgement.checkText(text);
  for (const input of root.querySelectorAll<HTMLElement>(
    "input:not([type=file], [type=checkbox], [type=radio]), textarea",
  )) {
    if (isShown(input)) judgement.checkField(input);
  }
  for (const control of judgement.leaves()) {
    if (!popup || isWithin(control, popup)) judgement.checkReach(control);
  }
  return judgement.faults;
}

function isWithin(control: Element, popup: Control): boolean {
  for (let owner: Element | null = control; owner; owner = owner.getParent() as Element | null) {
    if (owner === popup) return true;
  }
  return false;
}

function checkPopup(judgement: Judge, popup: Control, root: globalThis.Element, opener?: Control): void {
  const area = plainBox(root.getBoundingClientRect());
  const seen = intersect(area, windowBox());
  const missing = Math.max(widthOf(area) - widthOf(seen), heightOf(area) - heightOf(seen));
  if (missing > TOLERANCE) judgement.report("is partly outside the window", popup, `${Math.round(missing)} px`);
  if (heightOf(seen) < 40 || widthOf(seen) < 80) judgement.report("has no size", popup);
  const anchor = opener?.getDomRef()?.getBoundingClientRect();
  if (!anchor || /Dialog/.test(root.className)) return;
  const common = intersect(area, anchor);
  const isTooLong = heightOf(area) > Math.max(anchor.top, innerHeight - anchor.bottom);
  if (isTooLong && popup.getMetadata().getName().endsWith(".Menu")) return;
  if (widthOf(common) > 4 && heightOf(common) > 4) judgement.report("covers its opener", popup);
  const gap = Math.max(
    area.left - anchor.right,
    anchor.left - area.right,
    area.top - anchor.bottom,
    anchor.top - area.bottom,
  );
  if (gap > 40) judgement.report("is away from its opener", popup, `${Math.round(gap)} px`);
}
