/*
 * Checks the DOM helpers and the operations they add to element sets against real markup in the
 * page. `showMarkup` puts a snippet in and returns its root as a set, which the tests then style,
 * search, scroll or fill with controls. Results are compared as joined ids or small arrays, so one
 * expectation covers several cases.
 */
import { expect, it, vi } from "vitest";
import { click } from "../../test/support/input";
import { flush, logged, owned, showMarkup } from "../../test/support/stage";
import Element from "../core/Element";
import "../m/button/Button";
import { $ } from "../platform/dom";
import { byId, containsOrEquals, denormalizeScrollBeginRTL, domById, focus } from "./dom";

const idsOf = (set: Iterable<HTMLElement>) => Array.from(set, ({ id }) => id).join("");

it("finds an id literally, whatever it holds", () => {
  const root = showMarkup(`<i id="a.b:c"></i><i id="x, body"></i>`);
  expect(idsOf([...byId("a.b:c", root), ...byId("x, body")])).toBe("a.b:cx, body");
  // An empty id is answered before any lookup: `byId` gives an empty set, `domById` null.
  expect([byId("").length, byId("a.b:c", document.head).length, domById("")]).toEqual([0, 0, null]);
  const { body } = document;
  // The container counts as inside itself. The window has no `nodeType`, so it fails the node
  // check just as null does.
  expect([body, root[0], document, window, null].map((node) => containsOrEquals(body, node)).join()).toBe(
    "true,true,false,false,false",
  );
});

it("reports a failure to focus", () => {
  const warnings = logged("warning");
  // The parse error thrown here must come back as false and a warning with the id, whereas a null
  // target gives undefined.
  const broken = { id: "x", focus: () => JSON.parse("") };
  expect([focus(null), focus(broken)]).toEqual([undefined, false]);
  expect(warnings[0]).toMatch(/^Error when trying to focus a DOM element \(ID: 'x'\): ./);
});

it("tells what can take the focus", () => {
  const root = showMarkup(`<p hidden><input></p><input style="visibility: hidden"><button disabled>x</button><a>x</a>
    <span tabindex="0"></span><b id="a" tabindex="-1">x</b><div id="b" tabindex="0"><input id="c"></div><label>x</label>
    <p style="display: contents"><button id="d">x</button></p>`);
  root.find("span").css("display", "inline-block");
  expect(idsOf(root.find(":qelFocusable"))).toBe("abcd");
  expect(idsOf(root.find(":qelTabbable"))).toBe("bcd");
  // Nodes without an id leave no trace in the joined strings, so the ends are checked as well: the
  // empty span would come before `b` if its tabindex were enough.
  expect([root.firstFocusableDomRef()?.id, root.lastFocusableDomRef()?.id]).toEqual(["b", "d"]);
  expect(root.css("visibility", "hidden").firstFocusableDomRef()).toBeNull();
});

it("reads and sets the caret and the selection of text fields only", () => {
  const root = showMarkup(`<input value="abcdef"><input type="email">`);
  const [text, email] = [root.children().first(), root.children().last()];
  expect(text.cursorPos(2).cursorPos()).toBe(2);
  expect(text.selectText(1, 4).getSelectedText()).toBe("bcd");
  // A field without caret access gives back its own set instead of a number.
  expect(email.cursorPos()).toBe(email);
  expect(email.selectText(0, 1).getSelectedText() + $().getSelectedText()).toBe("");
});

it("measures right-to-left scrolling from either end", () => {
  const box = showMarkup(`<div style="width: 500px; height: 9px"></div>`).attr("dir", "rtl");
  box.css({ width: 200, overflow: "hidden" });
  // 500 px of content in a 200 px box leave 300 px to scroll, and a right-to-left box starts at
  // its right end.
  expect([box.scrollLeftRTL(), box.scrollRightRTL()]).toEqual([300, 0]);
  box.scrollLeftRTL(100);
  expect([box.scrollLeftRTL(), box.scrollRightRTL()]).toEqual([100, 200]);
  expect(denormalizeScrollBeginRTL(200, box[0])).toBe(box[0].scrollLeft);
});

it("measures in document coordinates", () => {
  const box = showMarkup("").css({ position: "absolute", left: 10, top: 3000, width: 20, height: 30 });
  // Once the page has scrolled, viewport and document coordinates differ, so `rect` has to add the
  // scroll offset.
  box[0].scrollIntoView();
  expect(box.rect()).toEqual({ left: 10, top: 3000, width: 20, height: 30 });
  // The border counts: 10 + 20 = 30 is still inside, 31 is not.
  expect([box.rectContains(30, 3030), box.rectContains(31, 3030), $().rectContains(0, 0)]).toEqual([
    true,
    false,
    false,
  ]);
});

it("leads from nodes to their controls", () => {
  const root = showMarkup(`<i></i><p id="known" data-qel-ui><i></i></p><p id="gone" data-qel-ui><i></i></p>`);
  const control = owned(new Element("known"));
  // The first `i` has no UI root around it and the third has one whose id belongs to no control,
  // so neither adds an entry.
  expect(root.find("i").control()).toHaveLength(1);
  expect(root.find("i").control(0)).toBe(control);
  expect($(document).control(0)).toBeUndefined();
});

it("creates a control in each node, whose press handler gets that node", async () => {
  const press = vi.fn();
  // A class that isn't found creates nothing but still returns the set, so the chain goes on to
  // the button.
  const nodes = showMarkup("<p></p><p></p>")
    .children()
    .qelui("Unknown")
    .qelui("qel.m.Button", undefined, { text: "Go", press });
  flush();
  const buttons = nodes.find("button");
  buttons.control().forEach(owned);
  await click(buttons[1]);
  expect(press.mock.contexts).toEqual([nodes[1]]);
});
