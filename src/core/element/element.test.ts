/*
 * Checks how elements pass events to delegates, keep custom data, report layout data changes, are
 * created from records and leave the document. Events are handed straight to an element where no
 * node is needed; the other tests render boxes and count renderings or DOM changes. Where a
 * rendering must not happen, `flush` comes before the count, so that a pending one would show.
 */
import { describe, expect, it, vi } from "vitest";
import { flush, logged, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import { createEvent } from "../../platform/dom";
import Control from "../Control";
import Element from "../Element";
import { Box } from "../fixtures/controls";
import Item from "../items/Item";
import LayoutData from "../items/LayoutData";
import VariantLayoutData from "../items/VariantLayoutData";

const click = (element: Element) => element._handleEvent(createEvent("click", { srcControl: element }));

describe("delegates", () => {
  it("run around the element's own handler, each once, until one stops all handlers", () => {
    const calls: string[] = [];
    const recorder = (name: string) => ({ onclick: () => calls.push(name) });
    const item = Object.assign(owned(new Item()), recorder("own"));
    const moved = recorder("moved");
    // Adding `moved` again takes it out of the before-delegates and puts it behind "after", so it
    // is called once, in its new place.
    item.addDelegate(moved, true).addDelegate(recorder("after")).addDelegate(moved);
    // The list of after-delegates is read only once the element's own handler has run, so "late"
    // still joins the click that adds it.
    item.addDelegate({ onclick: () => item.addDelegate(recorder("late")) }, true);
    click(item);
    expect(calls.splice(0)).toEqual(["own", "after", "moved", "late"]);

    // The before-delegates run in the order of their adding, so this one stops "second before" as
    // well as the item's own handler and all after-delegates.
    item.addDelegate({ onclick: (event) => event.stopImmediatePropagation(true) }, true);
    click(item.addDelegate(recorder("second before"), true));
    expect(calls).toEqual([]);
  });

  it("reach clones only with the clone flag, and then run on the clone", () => {
    const item = owned(new Item("source"));
    const receivers: string[] = [];
    item.addDelegate({ onclick: () => receivers.push("stays") });
    // The item itself is given as receiver, yet on the clone `this` is the clone, whose id joins
    // "source" and "copy".
    item.addEventDelegate(
      {
        onclick() {
          receivers.push(this.getId());
        },
      },
      item,
    );
    click(owned(item.clone("copy")));
    expect(receivers).toEqual(["source-copy"]);
  });

  it("include a rich tooltip for as long as it is set", () => {
    const onclick = vi.fn();
    const Tooltip = Control.extend("fixture.control.Tooltip", {
      metadata: { interfaces: ["qel.ui.core.TooltipBase"] },
      getText: () => "rich",
      onclick,
    });
    const item = owned(new Item()).setTooltip(owned(new Tooltip()));
    click(item);
    expect([item.getTooltip_Text(), item.getTooltip_AsString()]).toEqual(["rich", undefined]);
    // Replacing the rich tooltip also ends its part in the item's events, so of the two clicks
    // only the first reaches `onclick`.
    click(item.setTooltip("plain"));
    expect([item.getTooltip_Text(), item.getTooltip_AsString()]).toEqual(["plain", "plain"]);
    expect(onclick).toHaveBeenCalledOnce();
  });
});

describe("custom data", () => {
  it("is read, bound and removed without a rendering", () => {
    const box = render(new Box({ models: new JSONModel({ n: 7 }) }));
    box.data({ a: 1, b: false }).data("a", 2).data("bound", "{/n}").data("__proto__", "x");
    // The computed key makes `__proto__` an own property, where the plain literal form would set
    // the prototype. Comparing entries also checks the order of the keys.
    expect(Object.entries(box.data())).toEqual(Object.entries({ a: 2, b: false, bound: 7, ["__proto__"]: "x" }));
    expect(box.data("a", null).data("a")).toBeNull();
    expect(box.data(null).data()).toEqual({});
    expect(box.data("only", 1).data("only", null).getAggregation("customData")).toBeNull();
    flush();
    expect(box.iRenderings).toBe(1);
  });

  it("is written escaped, and never under a key that could forge an attribute", () => {
    const errors = logged("error");
    const box = new Box().data("note", '"><b>', true).data('x onclick="', "1", true).data("qel-ui-area", "1", true);
    // Of the three keys only `note` reaches the node, its quote and tag intact as text; the other
    // two are left out with one logged error each.
    expect(render(box).$().data()).toEqual({ qelUi: box.getId(), note: '"><b>' });
    expect(errors).toHaveLength(2);
  });

  it.each([
    [[1], "must be a string, an object or null, but is number:1 (on UI Element with ID 'item')"],
    [[1, 2, 3, 4], "data() may only be called with 0-3 arguments"],
  ])("refuses the arguments %j", (args, message) => {
    // `Reflect.apply` passes argument lists that the declared signature of `data` need not accept.
    const item = owned(new Item("item"));
    expect(() => Reflect.apply(item.data, item, args)).toThrow(message);
  });
});

it("tells the layout of every change of a child's layout data, instead of rendering", () => {
  const Span = LayoutData.extend("fixture.control.Span", { metadata: { properties: { size: "int" } } });
  const child = new Box();
  const layout = render(new Box({ content: child }));
  const sources: Element[] = [];
  layout.addDelegate({ onLayoutDataChange: (event) => sources.push(event.srcControl) });

  const span = new Span();
  child.setLayoutData(new VariantLayoutData({ multipleLayoutData: span }));
  span.prop("size", 2);
  flush();
  // The child is the source both times: once for receiving the layout data, once for the change of
  // `size` two levels below it.
  expect(sources).toEqual([child, child]);
  expect([layout.iRenderings, child.iRenderings]).toEqual([1, 1]);
});

it("makes elements from settings records", () => {
  expect(owned(Element.create<Item>({ text: "a" }, { type: "qel.ui.core.Item" })).getText()).toBe("a");
  logged("fatal");
  expect(() => Element.create({})).toThrow("Don't know how to create an Element from [object Object] (object)");
});

it("takes its node out once, with those of all that it owns", () => {
  const box = render(new Box({ content: new Box({ content: [new Box(), new Box()] }) }));
  const place = box.getDomRef()!.parentElement!;
  const changes = new MutationObserver(() => undefined);
  changes.observe(place, { subtree: true, childList: true });
  box.destroy();
  // Four boxes go, but only the outermost node may be detached; removing nested nodes singly would
  // add records. `takeRecords` hands over the queued records at once, without waiting for the
  // callback.
  expect(changes.takeRecords()).toHaveLength(1);
  expect(place.childElementCount).toBe(0);
});

it("leaves the node of a successor with the same id alone when destroyed twice", () => {
  const first = render(new Box("reused"));
  first.destroy();
  const second = render(new Box("reused"));
  // The id now belongs to the second box's node, so a repeated destroy that looked its node up by
  // id would remove the wrong one.
  first.destroy();
  expect(second.isActive()).toBe(true);
});
