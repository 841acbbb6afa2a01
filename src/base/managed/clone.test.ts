/*
 * Exercises `clone` on a `Box` fixture: ids and associations, literal values, listeners, bindings,
 * options and row templates. Where the clone has to be independent, the source is changed or
 * destroyed after cloning, and the clone is checked afterwards.
 */
import { describe, expect, it, vi } from "vitest";
import JSONModel from "../../model/json/JSONModel";
import Box from "./fixtures/Box";

describe("clone", () => {
  it("suffixes every id and redirects the associations that stay inside the subtree", () => {
    const source = new Box("box", {
      lid: new Box("lid", { partner: "item", friends: ["item", "stranger"] }),
      items: new Box("item"),
    }).setAggregation("_lining", new Box("lining"));
    const clone = source.clone("0");

    // `lining` sits in `_lining` and is expected to have no copy. The order is that of a
    // depth-first walk.
    expect([clone, ...clone.findAggregatedObjects()].map((box) => box.getId())).toEqual(["box-0", "lid-0", "item-0"]);
    expect([clone.getLid()?.getPartner(), clone.getLid()?.getFriends()]).toEqual(["item-0", ["item-0", "stranger"]]);
    expect(source.clone().getId()).not.toBe(source.clone().getId());
  });

  it.each(["{x}", "a {b", "back\\slash"])("copies the text %s and records as literals", (text) => {
    // Unescaped, "{x}" would be read as a binding, and so would a payload with a `path` if it were
    // not marked as literal.
    const clone = new Box().setText(text).setLabel(text).setPayload({ path: text }).clone();
    expect([clone.getText(), clone.getLabel(), clone.getPayload()]).toEqual([text, text, { path: text }]);
    expect(Object.keys(clone.mBindingInfos)).toEqual([]);
  });

  it("calls the same handlers on the clone, from a list of its own", () => {
    const handler = vi.fn();
    const source = new Box({ open: handler });
    const clone = source.clone();
    source.detachOpen(handler);
    clone.fireOpen();
    // One entry proves a single call, and its value that `this` was the clone.
    expect(handler.mock.contexts).toEqual([clone]);
  });

  it("binds anew, independently of the source", () => {
    const model = new JSONModel({ a: { name: "A" }, b: { name: "B" } });
    const source = new Box({ objectBindings: "/a", text: "<{name}>" });
    const clone = source.clone();
    // Both boxes get their model from the new parent, after the cloning.
    new Box({ models: model, items: [source, clone] });

    source.bindObject("/b").destroy();
    model.setProperty("/a/name", "new");
    expect(clone.getText()).toBe("<new>");
  });

  it("copies only what the options name", () => {
    const source = new Box({ models: new JSONModel({ name: "A" }), text: "{/name}", lid: new Box(), partner: "x" });
    const summary = (box: Box) => [box.getText(), box.isBound("text"), !!box.getLid(), box.getPartner()];

    // The text arrives although children are left out, because models are copied whatever the
    // options say.
    expect(summary(source.clone("a", undefined, { cloneBindings: true }))).toEqual(["A", true, false, null]);
    expect(summary(source.clone("b", undefined, { cloneChildren: true }))).toEqual(["A", false, true, "x"]);
  });

  it.each([
    [undefined, "row-list-0-0"],
    [false, "row-0-list-0-0"],
  ])("with templateShareable %s makes the row %s", (templateShareable, id) => {
    // A shared template gives "row" + "list-0" + index 0. An unshared one is first cloned to
    // "row-0", which gives "row-0-list-0-0", and dies with its source.
    const template = new Box("row");
    const source = new Box("list", { models: new JSONModel([1]), items: { path: "/", template, templateShareable } });
    const clone = source.clone("0");
    source.destroy();

    expect(clone.getItems().map((row) => row.getId())).toEqual([id]);
    expect(template.bIsDestroyed ?? false).toBe(templateShareable === false);
  });
});
