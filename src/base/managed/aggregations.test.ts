/*
 * Pins down how children enter, move within and leave an aggregation, and what destroying an
 * object does to its children, parent and model. The tests work on real Box objects, with "items"
 * as the multiple aggregation and "lid" as the single one. Where a detour matters, such as the
 * former parent's own accessor, a spy records the calls; log entries are collected and compared as
 * text.
 */
import { describe, expect, it, vi } from "vitest";
import { logged } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import ManagedObject from "../ManagedObject";
import Box from "./fixtures/Box";

/**
 * Gives each child its text as its id too, so tests can remove a child by "b" and read ids and
 * texts alike.
 */
function boxWith(...texts: string[]): Box {
  return new Box({ items: texts.map((text) => new Box(text, { text })) });
}

describe("aggregations", () => {
  // The first two rows pass a Box that would be fine by type, so it is the cardinality alone that
  // is refused.
  it.each([
    [(box: Box) => box.addAggregation("lid", new Box()), "used with wrong cardinality (declared as 0..1)"],
    [(box: Box) => box.setAggregation("items", new Box()), "used with wrong cardinality (declared as 0..n)"],
    [(box: Box) => box.setAggregation("lid", "text"), '"text" is not valid for aggregation "lid"'],
    [(box: Box) => box.setAggregation("label", 5), '"5" is not valid for aggregation "label"'],
    [(box: Box) => box.addAggregation("items", new ManagedObject()), 'is not valid for aggregation "items"'],
    [(box: Box) => box.addAggregation("spares", new Box()), 'Aggregation "spares" does not exist'],
  ])("refuse misuse %#", (misuse, message) => {
    expect(() => misuse(new Box())).toThrow(message);
  });

  it("need not be declared in an application's own library", () => {
    const errors = logged("error");
    // The library "shop" is not a strict one, so the "spares" that a plain Box refuses above are
    // stored here and merely logged.
    const Own = Box.extend("test.managed.Own", { metadata: { library: "shop" } });
    expect(new Own().addAggregation("spares", new Box()).getAggregation("spares")).toHaveLength(1);
    expect(errors[0]).toContain("'test.managed.Own.spares' can be declared");
  });

  it("clamp an insert position, and warn of a bad one", () => {
    const warnings = logged("warning");
    // Starting from a, position -3 becomes 0 and gives b, a. The list then has two entries, so 99
    // becomes 2 and c goes last.
    const box = boxWith("a")
      .insertItem(new Box({ text: "b" }), -3)
      .insertItem(new Box({ text: "c" }), 99);
    // An unknown id gives null silently, a bad index gives null with a warning. That is why three
    // warnings are expected and not four.
    expect([box.removeItem("z"), box.removeItem(5)]).toEqual([null, null]);
    expect(box.itemTexts()).toEqual(["b", "a", "c"]);
    expect(warnings).toEqual([
      "ManagedObject.insertAggregation: index '-3' out of range [0,1], forced to 0",
      "ManagedObject.insertAggregation: index '99' out of range [0,2], forced to 2",
      "ManagedObject.removeAggregation called with invalid index: items, 5",
    ]);
  });

  // The target position counts the child at its old place. Inserting a at 2 gives a, b, a, c for a
  // moment, and the first a is then cut out, leaving b, a, c. Inserting c at 0 gives c, a, b, c,
  // where the first c goes too, so the order stays a, b, c.
  it.each([
    [2, 0, "abc"],
    [0, 2, "bac"],
    [0, 3, "bca"],
  ])("move the child at %i, inserted at %i, to give %s", (from, to, order) => {
    const box = boxWith("a", "b", "c");
    const child = box.getItems()[from];
    expect(box.insertItem(child, to).itemTexts().join("")).toBe(order);
    expect(child.getParent()).toBe(box);
  });

  it("release removed and replaced children alive, without the parent's models", () => {
    const box = boxWith("a", "b", "c").setModel(new JSONModel({}));
    const lid = new Box();
    box.setLid(lid).setLid(new Box());

    // Once b has gone, index 0 means a, and c is left for removeAllItems. The replaced lid comes
    // first, with an empty text.
    const released = [lid, box.removeItem("b")!, box.removeItem(0)!, ...box.removeAllItems()];
    expect(released.map((child) => child.getText())).toEqual(["", "b", "a", "c"]);
    expect(released.filter((child) => child.getParent() || child.hasModel() || child.bIsDestroyed)).toEqual([]);
  });

  it("take a child from its former parent through that parent's accessor", () => {
    const former = boxWith("a", "b").setLid(new Box());
    // A spy calls through by default, so the children really leave while the arguments are
    // recorded: index 1 for the list, null for the single child.
    const [removeItem, setLid] = [vi.spyOn(former, "removeItem"), vi.spyOn(former, "setLid")];
    new Box({ items: [former.getItems()[1], former.getLid()] });

    expect([removeItem.mock.calls, setLid.mock.calls]).toEqual([[[1]], [[null]]]);
    expect([former.itemTexts(), former.getLid()]).toEqual([["a"], null]);
  });

  it("invalidate up the tree, unless an ancestor suppresses it", () => {
    const child = new Box();
    const root = new Box().setAggregation("_lining", child, true);
    expect(root.invalidations).toBe(0);

    // The child changes while the root is still inside its suppressed setProperty, so the
    // invalidation that climbs from the child must end at the root uncounted.
    root.attachEventOnce("_change", () => child.addItem(new Box()));
    root.setProperty("count", 2, true);
    expect(root.invalidations).toBe(0);

    child.setText("x");
    expect(root.invalidations).toBe(1);
  });

  it("can answer to a second name", () => {
    const Crate = Box.extend("test.managed.Crate", {
      metadata: { aggregations: { things: { type: "test.managed.Box", multiple: true, singularName: "thing" } } },
    });
    ManagedObject._mapAggregation(Crate.prototype, "things", "items");
    expect(new Crate().applySettings({ things: [{ text: "a" }] }).itemTexts()).toEqual(["a"]);
  });
});

describe("destroy", () => {
  it("runs exit while the children exist, then destroys them from the last to the first", () => {
    // The label is a plain text in an aggregation, which destroy has to pass over, as it is no
    // object.
    const box = boxWith("a", "b").setAggregation("_lining", new Box("lining")).setLabel("text");
    const exits: string[] = [];
    box.exit = () => exits.push(box.itemTexts().join("+"));
    for (const child of box.findAggregatedObjects()) child.exit = () => exits.push(child.getId());

    box.destroy();
    expect(exits).toEqual(["a+b", "b", "a", "lining"]);
    expect(box.findAggregatedObjects()).toEqual([]);
  });

  it("leaves the parent through its accessor and the model without a listener", () => {
    const model = new JSONModel({ a: { list: [{}] } });
    // Sets up an object binding, a text of two parts and a list with a template, so that the
    // destroyed child has listeners of several kinds to give up.
    const child = new Box({
      objectBindings: "/a",
      text: "{x} {y}",
      items: { path: "list", template: new Box({ text: "{x}" }) },
    });
    const parent = new Box({ models: model, items: child });
    const removeItem = vi.spyOn(parent, "removeItem");

    child.destroy();
    expect(removeItem).toHaveBeenCalledOnce();
    expect(model.aBindings).toEqual([]);
  });

  it("happens once, also when exit destroys the object's container", () => {
    const child = new Box();
    const container = new Box({ lid: child });
    // Destroying the container comes back to the child while its own destroy is still running. The
    // child's exit must not run a second time.
    const exit = (child.exit = vi.fn(() => container.destroy()));
    child.destroy();
    child.destroy();
    expect(exit).toHaveBeenCalledOnce();
    expect([child.bIsDestroyed, container.bIsDestroyed]).toEqual([true, true]);
  });

  it("bars the object from every aggregation, before anything is changed", () => {
    const [dead, lid] = [new Box("dead"), new Box()];
    const box = new Box({ lid });
    dead.destroy();

    for (const adopt of [() => box.addItem(dead), () => box.insertItem(dead, 0), () => box.setLid(dead)]) {
      expect(adopt).toThrow("The object with ID dead was destroyed and cannot be used anymore.");
    }
    // The old lid is still there, so setLid refused the dead object before releasing the previous
    // one.
    expect(box.findAggregatedObjects()).toEqual([lid]);
    expect(lid.getParent()).toBe(box);
  });
});
