// On a phone every action can be reached and every title can be read, with all texts three times as long, and where the
// text is half as large again.

import { expect, it } from "vitest";
import type * as LongTexts from "../gallery/longTexts";
import { PAGES } from "../gallery/scenes";
import type * as Scenes from "../gallery/scenes";
import { bootFrame, type Frame } from "../support/frame";
import { MAY_BE_OUT_OF_VIEW } from "./exceptions";

const LIBRARIES = "qel.m,qel.ui.layout,qel.ui.unified,qel.ui.suite";
const ACTIONS = "button, a, input, textarea, .qelUiIconPointer, .qelMSlt, .qelMCb, .qelMRb, .qelMSwt, .qelMSegBBtn";
const TITLES = ".qelMTitle, [role=heading], h1, h2, h3, h4, h5, h6";
/** Pixels: what rounding may cost, and the room for two letters and an ellipsis. */
const [TOLERANCE, LEAST_TITLE] = [1, 32];

/** Runs a gallery module in the frame, where it gets the frame's framework. */
function importInto<Module>({ window }: Frame, file: string): Promise<Module> {
  Object.assign(window, { __vitest_browser_runner__: { wrapDynamicImport: (load: () => unknown) => load() } });
  return window.eval(["import", `("/test/gallery/${file}")`].join("")) as Promise<Module>;
}

const styleOf = (node: Element) => node.ownerDocument.defaultView!.getComputedStyle(node);

/** The boxes around a node that hide what sticks out of them, up to the popup or the first that the user can scroll. */
function clippingBoxes(node: Element, overflow: "overflowX" | "overflowY"): Element[] {
  const box = node.parentElement;
  if (!box || box.id === "qel-ui-static" || /auto|scroll/.test(styleOf(box)[overflow])) return [];
  return [...(styleOf(box)[overflow] === "visible" ? [] : [box]), ...clippingBoxes(box, overflow)];
}

function isCutOff(action: Element): boolean {
  const { left, right, top, height } = action.getBoundingClientRect();
  const middle = top + height / 2;
  const sides = clippingBoxes(action, "overflowX").map((box) => box.getBoundingClientRect());
  const ends = clippingBoxes(action, "overflowY").map((box) => box.getBoundingClientRect());
  return (
    sides.some((box) => left < box.left - TOLERANCE || right > box.right + TOLERANCE) ||
    ends.some((box) => middle < box.top || middle > box.bottom)
  );
}

/** A title that sticks out of a line with an ellipsis is dropped whole, unless it is the first thing there. */
function isUnreadable(title: Element): boolean {
  const { left, right, width } = title.getBoundingClientRect();
  if (width < Math.min(LEAST_TITLE, title.scrollWidth - TOLERANCE)) return true;
  return clippingBoxes(title, "overflowX").some((box) => {
    const edges = box.getBoundingClientRect();
    const isDropped = styleOf(box).textOverflow === "ellipsis" && title.previousElementSibling;
    const shown = Math.min(right, edges.right) - Math.max(left, edges.left);
    return shown < (isDropped ? width : Math.min(width, LEAST_TITLE)) - TOLERANCE;
  });
}

function findFaults({ document, window }: Frame): string[] {
  const shown = (selector: string) =>
    [...document.querySelectorAll(selector)].filter(
      (node) =>
        node.checkVisibility({ visibilityProperty: true }) &&
        !MAY_BE_OUT_OF_VIEW.some(({ selector: excepted }) => node.closest(excepted)),
    );
  const isOutsideWindow = (popup: Element) => {
    const { left, right, top, bottom } = popup.getBoundingClientRect();
    return Math.max(-left, -top, right - window.innerWidth, bottom - window.innerHeight) > TOLERANCE;
  };
  const scrollsSideways = (node: Element) => node.scrollWidth > node.clientWidth + TOLERANCE;
  const report = (fault: string, nodes: Element[]) => nodes.map((node) => `${fault}: ${node.id} .${node.className}`);
  return [
    ...report("cut off", shown(ACTIONS).filter(isCutOff)),
    ...report("unreadable", shown(TITLES).filter(isUnreadable)),
    ...report("outside the window", shown("[data-qel-ui-popup], .reelBody").filter(isOutsideWindow)),
    ...report(
      "scrolls sideways",
      shown("html, body, .qelMPage > section, .qelMDialogSection, .qelMPopoverCont").filter(scrollsSideways),
    ),
  ];
}

const CASES = [...PAGES.keys()].flatMap((name) => ["100%", "150%"].map((size) => [name, size]));

it.each(CASES)("gallery/%s at %s", { timeout: 120_000 }, async (name, size) => {
  const frame = await bootFrame({ device: "phone", config: { libs: LIBRARIES }, body: "" });
  await importInto(frame, "gallery.css");
  frame.document.documentElement.style.fontSize = size;
  (await importInto<typeof LongTexts>(frame, "longTexts.ts")).lengthenTexts();
  const gallery = await importInto<typeof Scenes>(frame, "scenes.ts");

  for (const [title, scene] of Object.entries(await gallery.PAGES.get(name)!())) {
    const box = frame.document.body.appendChild(frame.document.createElement("div"));
    const controls = await gallery.showScene(scene, box);
    await frame.document.fonts.ready;
    await expect.poll(() => findFaults(frame), { message: title }).toEqual([]);
    for (const control of controls) control.destroy();
    box.remove();
  }
});
