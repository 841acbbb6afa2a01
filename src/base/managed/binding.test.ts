/*
 * Drives data bindings of managed objects from outside: a model goes onto an object, values travel
 * to bound properties and children, and setters send entries back. Models and contexts pass from
 * parent to child, so many tests put the model on a root and look at a box further down. Price
 * supplies a type that can fail in formatting, parsing and validating, and Password a setter that
 * changes a second property. The currency on Price, the core's message manager and the record of
 * open entries outlive a single test, so tests that touch them restore them or compare with an
 * earlier state.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { logged } from "../../../test/support/stage";
import CustomData from "../../core/CustomData";
import { getCore } from "../../kit/core";
import FormatException from "../../model/FormatException";
import JSONModel from "../../model/json/JSONModel";
import type ListBinding from "../../model/ListBinding";
import ParseException from "../../model/ParseException";
import SimpleType from "../../model/SimpleType";
import Sorter from "../../model/Sorter";
import ValidateException from "../../model/ValidateException";
import { declareClass, published } from "../classes";
import ManagedObject, { type Group } from "../ManagedObject";
import Box from "./fixtures/Box";
import { objectsWithOpenEntries } from "./openEntries";

/**
 * Formatting and parsing are not mirror images: 1.5 is shown as "$1.5", while parsing expects the
 * bare number and throws on "$1.5". Each method throws its own exception class, which decides how
 * the binding reports the failure.
 */
@published
class Price extends declareClass(SimpleType, "test.managed.Price") {
  /**
   * Shared by all instances and read on each formatting, so a change shows only once a binding
   * formats again.
   */
  static currency = "$";

  formatValue(value: unknown): string {
    if (typeof value !== "number") throw new FormatException("no price");
    return Price.currency + value;
  }

  parseValue(value: unknown): number {
    // Trailing zeros vanish here, so "1.50" becomes 1.5, and text without a leading number, such
    // as "lots", becomes NaN.
    const price = parseFloat(String(value));
    if (Number.isNaN(price)) throw new ParseException("no number");
    return price;
  }

  validateValue(value: unknown): void {
    // Zero passes; "-1" has been parsed to -1 by then and is refused.
    if (Number(value) < 0) throw new ValidateException("negative");
  }
}

/**
 * people("Ann", "Bob") puts Bob's name at /people/1/name. Without names the list is empty, which
 * will do where only the presence of a model matters.
 */
const people = (...names: string[]) => new JSONModel({ people: names.map((name) => ({ name })) });

/**
 * One arriving text sets two properties, so a binding of strength can be written to while the
 * binding of text is still delivering its value.
 */
@published
class Password extends declareClass(Box, "test.managed.Password", {
  properties: { strength: { type: "int" } },
}) {
  override setText(text: string): this {
    // The inherited setter runs before the argument is evaluated, so the length is that of the
    // text as stored.
    return super.setText(text).setStrength(this.getText().length);
  }
}

describe("models and contexts", () => {
  it("bind a waiting property when they arrive, move it when replaced, and leave its value when removed", () => {
    const leaf = new Box({ text: "kept" }).bindText("m>/people/0/name");
    // The default model must not satisfy a binding that names "m", so the leaf keeps its text for
    // now.
    const root = new Box({ models: people("default"), lid: new Box({ items: leaf }) });
    expect(leaf.getText()).toBe("kept");

    const [first, second] = [people("Ann"), people("Bob")];
    root.setModel(first, "m");
    expect(leaf.getText()).toBe("Ann");
    root.setModel(second, "m").setModel(null, "m");
    // Removing the model ends the live binding but not the binding info, so the property still
    // counts as bound and could take up a later model.
    expect([leaf.getText(), leaf.getBinding("text"), leaf.isBound("text")]).toEqual(["Bob", undefined, true]);
    // A binding left on a former model would go on delivering its changes to the leaf.
    expect([first.aBindings, second.aBindings]).toEqual([[], []]);
  });

  it("are handed down in one shared record, except into skipped aggregations", () => {
    const root = new Box({ lid: new Box() });
    // Set before the model, because setModel hands the models down at once.
    root.mSkipPropagation.lid = true;
    root
      .setModel(people())
      .addItem(new Box({ lid: new Box() }))
      .addItem(new Box());

    // The lid was filled first and so comes first; the others are the two items and the lid inside
    // the first item.
    const [skipped, ...others] = root.findAggregatedObjects(true);
    expect(skipped.hasModel()).toBe(false);
    // Compares identity: three boxes, one record.
    expect(new Set(others.map((box) => box.oPropagatedProperties)).size).toBe(1);
  });

  it("keep a parent's context from a child with another model", () => {
    const model = people("Ann");
    // The stranger's own default model hides the parent's, and a context of the parent's model
    // would point into the wrong data.
    const [heir, stranger] = [new Box(), new Box({ models: people("Bob") })];
    new Box({ models: model, items: [heir, stranger] }).setBindingContext(model.getContext("/people/0"));
    expect([heir.getBindingContext()?.getPath(), stranger.getBindingContext()]).toEqual(["/people/0", undefined]);
  });

  it("treat the names of inherited members like any other", () => {
    const box = new Box({ text: "{constructor>/a}{__proto__>/a}" });
    // A plain object would find its inherited constructor function under this name.
    expect(box.getModel("constructor")).toBeUndefined();
    // On an ordinary object, assigning to "__proto__" would swap the prototype and add no key. The
    // text needs both models, and joins 1 and 2 to "12".
    box.setModel(new JSONModel({ a: 1 }), "constructor").setModel(new JSONModel({ a: 2 }), "__proto__");
    expect(box.getText()).toBe("12");
  });
});

describe("property bindings", () => {
  it("write back, unless one-way by mode or formatter", () => {
    const model = new JSONModel({ name: "Ann" });
    const bound = (text: object) => new Box({ models: model, text: { path: "/name", ...text } });
    // Not an arrow function, since the formatter runs with the bound box as its this.
    const formatter = function (this: Box, name: string) {
      return `${name}/${this.getCount()}`;
    };
    const [twoWay, oneWay, oneTime, formatted] = [{}, { mode: "OneWay" }, { mode: "OneTime" }, { formatter }].map(
      bound,
    );

    oneWay.setText("x");
    formatted.setText("x");
    expect(model.getProperty("/name")).toBe("Ann");
    // Only this box reaches the model. The refresh then replaces the "x" in the one-way and the
    // formatted box, while the one-time box stays with its first value.
    twoWay.setText("Bob");
    model.refresh();
    expect([oneWay, oneTime, formatted].map((box) => box.getText())).toEqual(["Bob", "Ann", "Bob/1"]);
  });

  it("let several objects use one record", () => {
    const model = people("Ann", "Bob");
    const text = { path: "name", origin: "form" };
    // The relative path in the shared record resolves against each box's own object binding, so
    // neither box may leave its state in that record.
    const boxes = [0, 1].map((index) => new Box({ models: model, objectBindings: `/people/${index}`, text }));
    model.refresh(true);
    expect(boxes.map((box) => box.getText())).toEqual(["Ann", "Bob"]);
    expect(boxes.map((box) => Reflect.get(box.getBindingInfo("text")!, "origin"))).toEqual(["form", "form"]);

    // A part given as a string is completed to a record, and a part given as a record keeps
    // members that the binding itself does not know.
    const info = boxes[0].bindProperty("text", { parts: [text, "age"], formatter: String }).getBindingInfo("text");
    expect(info).toMatchObject({ parts: [{ path: "name", origin: "form" }, { path: "age" }] });
  });

  it("move only the parts on the model whose context changed", () => {
    const model = people("Ann", "Bob");
    // The key "undefined" stands for the default model. Both names lead to the same model, so only
    // the name can tell the parts apart.
    const box = new Box({ models: { undefined: model, m: model }, label: "{name}+{m>name}" });
    // The second call must leave the first part alone, or the label would be "Bob+Bob".
    box.setBindingContext(model.getContext("/people/0")).setBindingContext(model.getContext("/people/1"), "m");
    expect(box.getLabel()).toBe("Ann+Bob");
  });

  it("compute a value from what the model has now, after new data and on another record", () => {
    const model = new JSONModel<object>({ new: {} });
    const box = new Box({ text: "{= ${loans} ? ${loans}.length : 'none'}", models: model }).bindObject("/new");
    model.setData({ new: { loans: [1, 2] }, old: {} });
    expect(box.getText()).toBe("2");
    // Each text is read straight after its move, so a result kept from the former record would
    // show.
    expect(["/old", "/new"].map((path) => box.bindObject(path).getText())).toEqual(["none", "2"]);
  });

  it("write what a setter derives from an arriving value to that record, and never to the former one", () => {
    const accounts = [4, 6].map((length) => ({ word: "x".repeat(length), strength: 0 }));
    const model = new JSONModel(accounts);
    const place = (box: Password, index: number) => box.setBindingContext(model.getContext(`/${index}`));
    // Strength is bound first and so moves first: when the longer word arrives, the derived 6 goes
    // to record 1 and record 0 keeps its 4.
    const box = place(new Password({ models: model }).bindProperty("strength", "strength").bindText("word"), 0);
    place(box, 1);
    expect(accounts.map(({ strength }) => strength)).toEqual([4, 6]);

    // Now the word is bound first. The 6 derived from it must neither reach record 0 nor replace
    // the 9 that record 1 brings along.
    const late = place(new Password({ models: model }).bindText("word").bindProperty("strength", "strength"), 0);
    accounts[1].strength = 9;
    expect([place(late, 1).getStrength(), accounts.map(({ strength }) => strength)]).toEqual([9, [4, 9]]);
  });

  it("tell the setter of an equal value nothing, or it would undo what came since", () => {
    const box = new Password({ text: "{/people/0/name}", models: people("Ann") }).setStrength(9);
    // Forces an update although the name is the same. Passing "Ann" to setText again would put the
    // strength back to 3.
    box.getModel<JSONModel>()!.updateBindings(true);
    expect(box.getStrength()).toBe(9);
    expect(box.setModel(people("Ann")).getStrength()).toBe(9);
    // A different value does go through the setter, which derives 2 from "Bo".
    expect(box.setModel(people("Bo")).getStrength()).toBe(2);
  });

  it("reset the property when unbound, and leave the model alone", () => {
    const model = new JSONModel({ count: 5 });
    const box = new Box({ models: model, count: "{/count}" });
    // With true as second argument the reset is left out, so the clone keeps the model's 5.
    expect(box.clone().unbindProperty("count", true).getCount()).toBe(5);
    // The property returns to its default of 1, and that reset must not be written to the model as
    // if it were an entry.
    expect([box.unbindProperty("count").getCount(), model.getProperty("/count")]).toEqual([1, 5]);
    expect(() => box.bindProperty("lid", "/x")).toThrow('Property "lid" does not exist');
  });

  it.each([
    ["1.50", "validationSuccess", "$1.5", 1.5],
    ["lots", "parseError", "lots", 3],
    ["-1", "validationError", "-1", 3],
  ])("answer the entry %s with a bubbling %s", (entry, eventId, shown, stored) => {
    const model = new JSONModel({ price: 3 });
    const box = new Box({ text: { path: "/price", type: "test.managed.Price" } });
    const events: unknown[] = [];
    // The parent brings both the model and the listener, so the box shows "$3" before the entry
    // and the event has to bubble to be seen.
    new Box({ models: model, lid: box }).attachEvent(eventId, (event) => events.push(event.getParameters()));

    box.setText(entry);
    // A refused entry stays in the property for the user to correct, while the model keeps 3.
    expect([box.getText(), model.getProperty("/price")]).toEqual([shown, stored]);
    expect(events).toMatchObject([{ element: box, property: "text", newValue: entry, oldValue: "$3" }]);
  });

  it("keep the message of a format error until the model is corrected", () => {
    logged("warning");
    const manager = getCore().getMessageManager();
    const model = new JSONModel({ price: 3 });
    const element = new CustomData({ models: model, key: { path: "/price", type: new Price() } });
    const messages = () => manager.getMessageModel().getProperty("/");
    // The manager belongs to the core, hence the unregistering below even when an expectation
    // fails.
    manager.registerObject(element, true);
    onTestFinished(() => manager.unregisterObject(element));

    // Price formats numbers only, so the key becomes empty, but the model keeps the value that
    // could not be shown.
    model.setProperty("/price", "free");
    expect([element.getKey(), model.getProperty("/price")]).toEqual(["", "free"]);
    expect(messages()).toMatchObject([{ message: "no price" }]);
    model.setProperty("/price", 4);
    expect(messages()).toEqual([]);

    // This time parsing fails, and the message must go with the destroyed element.
    element.setKey("lots").destroy();
    expect(messages()).toEqual([]);
  });

  it("tell the type of a change of locale and format again, even one-time", () => {
    const type = Object.assign(new Price(), { _handleLocalizationChange: () => (Price.currency = "€") });
    onTestFinished(() => void (Price.currency = "$"));
    // A one-time binding does not follow the model, so only the localization change can turn "$3"
    // into "€3".
    const box = new Box({ models: new JSONModel({ price: 3 }) }).bindText("/price", type, "OneTime");
    ManagedObject._handleLocalizationChange.call(box, 2);
    expect(box.getText()).toBe("€3");
  });
});

describe("aggregation bindings", () => {
  it("make one clone per entry of the page, and follow the data", () => {
    const model = people("Ann", "Bob", "Cy");
    const template = new Box("t", { text: "{m>name}" });
    const list = new Box("list", { items: { path: "m>/people", template, startIndex: 1, length: 2 } }).setModel(
      model,
      "m",
    );
    const rows = list.getItems();
    // The ids count within the page, not the data: Bob is entry 1 of the model but gets 0.
    expect(rows.map((row) => `${row.getId()}:${row.getText()}`)).toEqual(["t-list-0:Bob", "t-list-1:Cy"]);

    // Entry 0 lies before the page, so only Ed remains, in a new row; the former rows are
    // destroyed, not reused.
    model.setData(people("Di", "Ed").getData());
    expect([list.itemTexts(), rows[0].bIsDestroyed]).toEqual([["Ed"], true]);
    expect([list.unbindItems().getItems(), model.aBindings]).toEqual([[], []]);
  });

  it.each([
    ["initials", (name: string) => name[0], ["A!", "Al", "Ann", "B!", "Bob"]],
    ["numbers", (name: string) => name.length, ["2!", "Al", "3!", "Ann", "Bob"]],
  ])("put a header before each group of %s", (_keys, keyOf, texts) => {
    const list = new Box({ models: people("Bob", "Ann", "Al") });
    // Headers reach the list through this method, which appends them just before the group's first
    // entry is added.
    Object.assign(list, { addItemGroup: (_group: Group, header: Box) => list.addItem(header) });
    // Entries are sorted by name, and a header is due wherever the key differs from the one
    // before: the lengths 2, 3, 3 give two headers.
    list.bindItems({
      path: "/people",
      sorter: new Sorter("name", false, (context) => keyOf(context.getProperty("name") as string) as string),
      factory: () => new Box({ text: "{name}" }),
      groupHeaderFactory: ({ key }) => new Box({ text: `${String(key)}!` }),
    });
    expect(list.itemTexts()).toEqual(texts);
  });

  it("build a tree depth first", () => {
    const tree = new Box("tree", { models: new JSONModel({ a: { name: "a", b: { name: "b" } }, c: { name: "c" } }) });
    // Must come before bindItems, which creates the binding at once because the model is already
    // there.
    tree.isTreeBinding = () => true;
    tree.bindItems("/", (id) => new Box(id, { text: "{name}" }));
    expect([tree.itemTexts(), tree.getItems()[0].itemTexts()]).toEqual([["a", "c"], ["b"]]);
    // The numbers run through the whole tree: b, below a, takes 1 before its uncle c takes 2.
    expect(tree.findAggregatedObjects(true).map((node) => node.getId())).toEqual(["tree-0", "tree-1", "tree-2"]);
  });

  it("leave the rebuilding to a class's own hook", () => {
    const updateItems = vi.fn();
    const list = Object.assign(new Box({ models: people("Ann") }), { updateItems }).bindItems("/people", new Box());
    list.getBinding("items")?._fireRefresh({ reason: "sort" });
    // The hook receives the reason for each update, and the list stays empty because the hook adds
    // nothing.
    expect([updateItems.mock.calls, list.getItems()]).toEqual([[["change"], ["sort"]], []]);
  });

  it("need a declared aggregation and a way to make children", () => {
    expect(() => new Box().bindAggregation("_lining", "/", new Box())).toThrow('Aggregation "_lining" does not exist');
    // No model is set, so the missing template is noticed when binding, not when data arrives.
    expect(() => new Box("a", { items: "{/people}" })).toThrow(
      "Missing template or factory function for aggregation items of ManagedObject test.managed.Box#a !",
    );
  });
});

describe("object bindings", () => {
  it("resolve against the outer context, and fall back to it when removed", () => {
    const model = new JSONModel([
      { name: "Ann", boss: { name: "Ann's boss" } },
      { name: "Bob", boss: { name: "Bob's boss" } },
    ]);
    const leaf = new Box({ text: "{name}" });
    // The relative path "boss" becomes /0/boss under the root, and the leaf two levels down reads
    // its name from there.
    const middle = new Box({ objectBindings: "boss", text: "{name}", lid: new Box({ lid: leaf }) });
    const root = new Box({ models: model, objectBindings: "/0", lid: middle });
    expect([middle.getText(), leaf.getText()]).toEqual(["Ann's boss", "Ann's boss"]);

    root.bindObject("/1");
    expect([middle.getText(), leaf.getText()]).toEqual(["Bob's boss", "Bob's boss"]);
    // Without its own binding, middle passes on the root's /1, also to a child added only
    // afterwards.
    middle.unbindObject().addItem(new Box({ text: "{name}" }));
    expect([middle.getText(), leaf.getText(), ...middle.itemTexts()]).toEqual(["Bob", "Bob", "Bob"]);
  });

  it("refresh the bindings below when they report the same context again", () => {
    const data = { a: { name: "old" } };
    const root = new Box({ models: new JSONModel(data), objectBindings: "/a", items: new Box({ text: "{name}" }) });
    // Changes the data without telling the model, so the object binding's event is the only
    // signal, and its context is the same as before.
    data.a.name = "new";
    root.getObjectBinding()?._fireChange();
    expect(root.itemTexts()).toEqual(["new"]);
  });

  it.each(["own", "inherited"])("follow a replaced %s model and let go of a removed one", (whose) => {
    const [first, second] = [people("Ann"), people("Bob")];
    const box = new Box({ objectBindings: "/people/0", text: "{name}", items: new Box({ text: "{name}" }) });
    const holder = whose === "own" ? box : new Box({ lid: box });

    holder.setModel(first).setModel(second);
    // The same path exists in both models, so only the identity of the context shows which model
    // it belongs to.
    expect(box.getItems()[0].getBindingContext()).toBe(second.getContext("/people/0"));
    expect(box.getBindingContext()).toBe(second.getContext("/people/0"));

    holder.setModel(null);
    // The last texts stay although the context is gone, as with any removed model.
    expect([box.getText(), ...box.itemTexts(), box.getBindingContext()]).toEqual(["Bob", "Bob", undefined]);
    expect([first.aBindings, second.aBindings]).toEqual([[], []]);
  });
});

it("lets a class watch a list without a factory, and asks for the bound window on a refresh", () => {
  const updateRows = vi.fn();
  const Watcher = ManagedObject.extend("test.managed.Watcher", {
    metadata: { aggregations: { rows: { _doesNotRequireFactory: true } } },
    updateRows,
  });
  const watcher = new Watcher().setModel(new JSONModel([1, 2, 3])).bindAggregation("rows", { path: "/", length: 2 });
  expect(updateRows).toHaveBeenCalledOnce();

  // Spied on only after binding, so that the call seen is the one made by the refresh.
  const getContexts = vi.spyOn(watcher.getBinding<ListBinding>("rows")!, "getContexts");
  watcher.refreshAggregation("rows");
  expect(getContexts).toHaveBeenCalledWith(undefined, 2);
  // The general update would have to create children, for which this class has only a placeholder
  // factory that throws.
  expect(() => watcher.updateAggregation("rows")).toThrow("dummy factory called unexpectedly ");
});

it("the objects with an entry that no model has are known until it is stored, replaced or given up", () => {
  const model = new JSONModel({ price: 1, other: 2 });
  // Objects from earlier tests may still be listed, so only those added since count.
  const before = objectsWithOpenEntries();
  const open = () => [...objectsWithOpenEntries()].filter((object) => !before.has(object));
  const box = new Box({ models: model }).bindText({ path: "/price", type: new Price() });
  const shown = new Box({ models: model }).bindText({ path: "/price", mode: "OneWay" });
  // A one-way binding never writes back, so a set value is no pending entry.
  shown.setText("merely set");
  expect(open()).toEqual([]);

  // Three ways for an entry to end: a valid one is stored, the model's new value replaces it, or
  // its object goes. Destroying comes last because the box is needed until then.
  for (const end of [() => box.setText("3"), () => model.setProperty("/price", 4), () => box.destroy()]) {
    // "much" cannot be parsed, so the model never receives it and the box is listed.
    box.setText("much");
    expect(open()).toEqual([box]);
    end();
    expect(open()).toEqual([]);
  }
});
