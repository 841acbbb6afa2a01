import { describe, expect, it, onTestFinished } from "vitest";
import { $, createEvent } from "./dom";
import { type Placement, position, registerCollisionStrategy } from "./position";

function box(css: string): HTMLElement {
  const node = document.body.appendChild(document.createElement("div"));
  node.style.cssText = `position: absolute; ${css}`;
  onTestFinished(() => node.remove());
  return node;
}

/** Where a box of 60 × 40 ends up in the window. */
function placed(placement: Placement, css = ""): number[] {
  const node = box(`width: 60px; height: 40px; ${css}`);
  position(node, placement);
  const { left, top } = node.getBoundingClientRect();
  return [left, top];
}

describe("position", () => {
  it.each([
    ["left top", "left bottom", [100, 120]],
    ["right bottom", "right top", [120, 60]],
    ["center center", "center center", [110, 90]],
    ["left+10 top-4", "right bottom-2", [190, 114]],
    ["top", "bottom", [110, 120]],
  ])("docks %s at %s, whatever the margins", (my, at, expected) => {
    const of = box("left: 100px; top: 100px; width: 80px; height: 20px");
    expect(placed({ my, at, of }, "margin: 7px; right: 0")).toEqual(expected);
  });

  it("takes every kind of anchor, and a text only as an id", () => {
    const node = Object.assign(box("left: 100px; top: 50px"), { id: "a.b" });
    const at = (of: Placement["of"]) => placed({ my: "left top", at: "left top", of });
    for (const anchor of [node, $(node), "a.b", createEvent("click", { pageX: 100, pageY: 50 })]) {
      expect(at(anchor)).toEqual([100, 50]);
    }
    for (const anchor of [window, document, "div", null]) expect(at(anchor)).toEqual([0, 0]);
  });

  it.each([
    [undefined, [35, 35]],
    ["none", [-45, -35]],
    ["fit", [0, 0]],
    ["FIT flip", [0, 35]],
    ["flipfit none", [35, -35]],
    ["seven flip", [7, 35]],
  ])("evades the edge of a scrolled window with the collision %s", (collision, expected) => {
    registerCollisionStrategy("seven", ({ view }) => view.start + 7);
    box("top: 0; width: 4000px; height: 4000px");
    scrollTo(500, 500);
    const of = box("left: 520px; top: 510px; width: 10px; height: 20px");
    expect(placed({ my: "right-5 bottom-5", at: "left top", of, collision })).toEqual(expected);
  });
});
