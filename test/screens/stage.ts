// Runs in the page: builds a screen, waits until it is at rest, and has it judged.

import type Control from "../../src/core/Control";
import type Element from "../../src/core/Element";
import { measureOwnSizes } from "./arrangement.ts";
import { bringIntoSight } from "./geometry.ts";
import { judge } from "./judge.ts";
import type { Fault } from "./sight.ts";
import type { Part, Screen, Setting } from "./part.ts";

type Popup = Control & { open?(...settings: unknown[]): void; openBy?(opener: Control): void; isOpen?(): boolean };

/** What was built for each part, in the order of the parts. */
export type Built = Map<Element, Part>;

/** How long nothing may have moved. Sizes are polled every 200 ms. */
const QUIET_MS = 250;
const LONGEST_MS = 5000;

let controls: Control[] = [];

export function build(part: Part, built: Built): Element {
  const buildIn = (value: Setting): unknown => {
    if (Array.isArray(value)) return value.map((entry) => (typeof entry === "object" ? build(entry, built) : entry));
    return typeof value === "object" ? build(value, built) : value;
  };
  const { is, class: styleClass, ...settings } = part;
  const Class = qel.kit._requirePath(`qel/${is.replaceAll(".", "/")}`) as new (settings: object) => Element;
  const object = new Class(Object.fromEntries(Object.entries(settings).map(([name, value]) => [name, buildIn(value)])));
  if (styleClass) (object as Control).addStyleClass(styleClass as string);
  built.set(object, part);
  return object;
}

function openPopup(popup: Popup): void {
  const opener = qel.ui.getCore().byId("opener") as Control | undefined;
  // People press what they see. The focus may be there from the screen before, and then brings nothing into sight.
  opener?.getDomRef()?.scrollIntoView({ block: "nearest" });
  opener?.focus();
  if (popup.openBy) popup.openBy(opener!);
  else if (opener) popup.open!(false, opener, "begin top", "begin bottom", opener);
  else popup.open!();
}

/** Where everything is, as one text. */
function positions(): string {
  return Array.from(document.querySelectorAll("[data-qel-ui]"), (node) => {
    const { x, y, width, height } = node.getBoundingClientRect();
    return [x, y, width, height].map(Math.round).join();
  }).join(" ");
}

const isMoving = () =>
  document
    .getAnimations()
    .some(({ playState, effect }) => playState === "running" && effect?.getComputedTiming().endTime !== Infinity);

async function settle(quiet = QUIET_MS): Promise<void> {
  await document.fonts.ready;
  const start = performance.now();
  let [before, since] = ["", start];
  while (performance.now() - since < quiet && performance.now() - start < LONGEST_MS) {
    await new Promise((resolve) => setTimeout(resolve, 50));
    const now = positions();
    if (now !== before || isMoving()) since = performance.now();
    before = now;
  }
}

/** Shows a screen and returns what a user would complain about. */
export async function play(screen: Screen): Promise<Fault[]> {
  clear();
  qel.kit.act.refresh();
  for (const part of [screen.root, screen.popup]) {
    if (part) await measureOwnSizes(part, (inner) => build(inner, new Map()));
  }
  const built: Built = new Map();
  const root = build(screen.root, built) as Control;
  controls = [root];
  root.placeAt(document.body);
  qel.ui.getCore().applyChanges();
  const popup = screen.popup && (build(screen.popup, built) as Popup);
  if (popup) {
    controls.push(popup);
    openPopup(popup);
  }
  const look = () => judge(built, popup, qel.ui.getCore().byId("opener") as Control | undefined);
  await settle();
  if (look().length === 0) return [];
  // On a busy machine something may still have been on its way.
  await settle(4 * QUIET_MS);
  return look();
}

export function clear(): void {
  for (const control of controls.reverse()) control.destroy();
  controls = [];
  document.querySelector(".mark")?.remove();
  qel.ui.getCore().applyChanges();
  window.scrollTo(0, 0);
}

/** Brings a control into sight and frames it, for a picture. */
export function mark(id: string): void {
  const node = qel.ui.getCore().byId(id)?.getDomRef();
  if (!node) return;
  bringIntoSight(node, () => false);
  const { left, top, width, height } = node.getBoundingClientRect();
  const frame = document.body.appendChild(document.createElement("div"));
  frame.className = "mark";
  frame.style.cssText = `position:fixed;left:${left}px;top:${top}px;width:${width}px;height:${height}px;
    box-sizing:border-box;outline:2px solid red;outline-offset:1px;pointer-events:none;z-index:99999`;
}

Object.assign(window, { play, mark });
