/*
 * Exercises managed objects through the `Box` fixture: construction, the applying of a settings
 * record, properties and associations. Where the order or failure of a step matters, a test
 * extends `Box` and replaces some of its methods. `logged` collects the messages of one log level
 * for comparison, and the `invalidations` counter of a box shows which changes count as real.
 */
import { describe, expect, it, vi } from "vitest";
import { logged } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import ManagedObject from "../ManagedObject";
import Box from "./fixtures/Box";

describe("construction", () => {
  it("takes the id from the argument or the settings, generates one, and refuses a bad one", () => {
    expect([new Box("a").getId(), new Box({ id: "a" }).getId()]).toEqual(["a", "a"]);
    expect(new Box(undefined, { text: "x" }).getText()).toBe("x");
    expect(new Box("").getId()).toMatch(/^__box\d+$/);
    expect(() => new Box('a"b')).toThrow('"a"b" is not a valid ID.');
  });

  it("registers, runs the hooks, applies the settings in their order, and deregisters on a failure", () => {
    const steps: string[] = [];
    const step = (name: string) => () => void steps.push(name);
    // The list serves twice: it names the methods to replace by tracers, and it is the order
    // expected below. The setter of `size` is not replaced, so "Huge" meets the real check after
    // `setCount` and `setText` have run, and `deregister` must follow.
    const names = ["register", "_initCompositeSupport", "init", "setCount", "setText", "deregister"];
    const Traced = Box.extend("test.managed.Traced", Object.fromEntries(names.map((name) => [name, step(name)])));

    expect(() => new Traced({ count: 2, text: "a", size: "Huge" as never })).toThrow("not a valid entry");
    expect(steps).toEqual(names);
  });

  it("leaves the registry alone when the id is refused as a duplicate", () => {
    const deregister = vi.fn();
    const register = () => {
      throw new Error("duplicate id");
    };
    const Duplicate = Box.extend("test.managed.Duplicate", { register, deregister });
    expect(() => new Duplicate("a")).toThrow("duplicate id");
    // The id belongs to another object in this case, and deregistering would drop that one from
    // the registry.
    expect(deregister).not.toHaveBeenCalled();
  });

  it("runs the preprocessors for the duration of a call, however it ends", () => {
    const preprocessors = {
      id: (id: string) => `view--${id}`,
      settings: (given: object) => Object.assign(given, { count: 7 }),
    };
    const box = ManagedObject.runWithPreprocessors(() => new Box("a", { text: "x" }), preprocessors);
    expect([box.getId(), box.getCount()]).toEqual(["view--a", 7]);

    // The message shows the prefixed id, so the preprocessor runs before the check. The next line
    // proves that a throw ends the preprocessors too, since "a" stays without its prefix.
    expect(() => ManagedObject.runWithPreprocessors(() => new Box("no good"), preprocessors)).toThrow("view--no good");
    expect(new Box("a").getId()).toBe("a");
  });
});

describe("settings", () => {
  it("fills aggregations from nested lists and from records", () => {
    const [errors, warnings] = [logged("error"), logged("warning")];
    // Nested lists are flattened and `null` is skipped. The record without a `Type` takes the
    // class of the aggregation. `constructor` must be warned about like any unknown name, although
    // plain objects inherit a member called that.
    const box = new Box().applySettings({
      items: [[new Box({ text: "a" }), { text: "b" }], null, { Type: "test.managed.Box", text: "c" }],
      lid: [new Box("first"), new Box("second")],
      friends: ["a", new Box("b")],
      unknown: 1,
      constructor: 2,
    });
    expect(box.itemTexts()).toEqual(["a", "b", "c"]);
    expect(box.getLid()?.getId()).toBe("first");
    expect(box.getFriends()).toEqual(["a", "b"]);
    expect(errors).toEqual(["Tried to add an array of controls to a single aggregation"]);
    expect(warnings).toEqual([expect.stringContaining('"unknown"'), expect.stringContaining('"constructor"')]);
  });

  it("attaches handlers with their listener and data", () => {
    const handler = vi.fn();
    const listener = {};
    // The list is spread into the arguments of the attaching method: data, handler, listener. The
    // handler gets the event first, hence the data at index 1 below.
    new Box({ open: ["data", handler, listener] }).fireOpen();
    expect(handler.mock.contexts[0]).toBe(listener);
    expect(handler.mock.calls[0][1]).toBe("data");
  });

  it("takes models, contexts and object bindings singly or by model name", () => {
    const model = new JSONModel({ a: { name: "A" }, b: { name: "B" } });
    const single = { models: model, bindingContexts: model.getContext("/a"), text: "{name}" };
    expect(new Box(single).getText()).toBe("A");
    // Models and contexts are taken out of the caller's record as they are applied, so only the
    // text is left.
    expect(single).toEqual({ text: "{name}" });

    // The key "undefined" stands for the model without a name. The text reads "A" from /a in that
    // model and "B" from /b in the other, which join to "AB".
    const named = new Box({
      text: "{name}{other>name}",
      models: { undefined: model, other: model },
      objectBindings: { undefined: { path: "/a" }, other: { path: "/b" } },
    });
    expect(named.getText()).toBe("AB");
  });

  it("reads escaped braces, constant expressions and marked records as literals", () => {
    // The marker keeps the payload from being read as a binding in spite of its `path`, and is
    // removed from the record on the way.
    const box = new Box({ text: "\\{a\\}", label: "{= '' }", payload: { path: "/a", vantelobject: true } });
    expect([box.getText(), box.getLabel(), box.getPayload()]).toEqual(["{a}", null, { path: "/a" }]);
  });

  it.each([
    [{ models: "x" }, "models must be a simple object"],
    [{ bindingContexts: 1 }, "bindingContexts must be a simple object"],
    [{ objectBindings: 1 }, "binding must be a string or simple object"],
  ])("refuses %j", (settings, message) => {
    expect(() => new Box().applySettings(settings)).toThrow(message);
  });

  it("refuses a record of no known class", () => {
    // Catches the fatal message that is logged before the error is thrown.
    logged("fatal");
    expect(() => ManagedObject.create({ Type: "no.Such" })).toThrow(
      "Don't know how to create a ManagedObject from [object Object] (object)",
    );
  });
});

describe("properties", () => {
  it.each([
    ["text", 5, "5"],
    ["text", null, ""],
    ["count", undefined, 1],
    ["tags", "a", ["a"]],
    ["tags", [1, "b"], ["1", "b"]],
    ["size", null, "Small"],
  ])("stores %s = %j as %j", (name, value, stored) => {
    // Starts from values other than the defaults, so a reset by `null` or `undefined` can be told
    // from a call that did nothing: 9 has to become 1, and "Large" has to become "Small".
    const box = new Box({ text: "x", count: 9, size: "Large" });
    expect(box.setProperty(name, value).getProperty(name)).toEqual(stored);
  });

  it.each([
    ["count", 1.5, '"1.5" is of type number, expected int for property "count" of ManagedObject test.managed.Box#a'],
    ["tags", 5, '"5" is of type number, expected string[] for property "tags"'],
    ["size", "constructor", '"constructor" is not a valid entry of the enumeration for property "size"'],
    ["toString", 1, 'Property "toString" does not exist in ManagedObject test.managed.Box#a'],
  ])("refuses %s = %j", (name, value, message) => {
    expect(() => new Box("a").setProperty(name, value)).toThrow(message);
  });

  it("shares no list with its callers", () => {
    const tags = ["a"];
    const box = new Box({ tags });
    // Pushing to the given list tests the copy made on writing; the push on the next line tests
    // the copy made on reading.
    tags.push("b");
    box.getTags()?.push("c");
    expect(box.getTags()).toEqual(["a"]);
  });

  it("reports a real change once, and invalidates unless told not to", () => {
    const box = new Box("a");
    const changes: unknown[] = [];
    box.attachEvent("_change", (event) => changes.push(event.getParameters()));
    // The second call sets an equal list and changes nothing. The third is suppressed, so it fires
    // `_change` but does not invalidate: two events, one invalidation.
    box.setTags(["a"]).setTags(["a"]).setProperty("count", 2, true);

    expect(box.invalidations).toBe(1);
    expect(changes).toEqual([
      { id: "a", name: "tags", oldValue: undefined, newValue: ["a"] },
      { id: "a", name: "count", oldValue: 1, newValue: 2 },
    ]);
  });

  it("invalidates again after a suppressed change has failed", () => {
    // Attached once, so that the later `setCount(3)` can go through. If the suppression outlived
    // the error, the counter would stay at 0.
    const box = new Box().attachEventOnce("_change", () => {
      throw new Error("listener");
    });
    expect(() => box.setProperty("count", 2, true)).toThrow("listener");
    expect(box.setCount(3).invalidations).toBe(1);
  });

  it("keeps the origin of a text and hands out the plain text", () => {
    const originInfo = { key: "TITLE" };
    // `Object.assign` on a primitive text returns a `String` object that carries the origin, which
    // is the form `getOriginInfo` looks for.
    const box = new Box().setProperty("text", Object.assign("Title", { originInfo }));
    expect([box.getText(), box.getOriginInfo("text"), box.getOriginInfo("count")]).toEqual(["Title", originInfo, null]);
  });
});

describe("associations", () => {
  it("hold ids and ignore anything else", () => {
    // The object is reduced to its id "a", the same id again is no change, and 5 is ignored, so
    // one invalidation remains.
    const box = new Box()
      .setPartner(new Box("a"))
      .setPartner("a")
      .setPartner(5 as never);
    expect([box.getPartner(), box.invalidations]).toEqual(["a", 1]);
    expect(box.setPartner(null).getPartner()).toBeNull();
  });

  it("lose an entry by object, id or position", () => {
    const warnings = logged("warning");
    expect(new Box().removeFriend("a")).toBeNull();

    const box = new Box({ friends: ["a", "b", "c", "a", "d"] });
    // Each removal works on what the last one left. From a, b, c, a, d the box takes out b, then
    // the first a, and position 0 is then c. An unknown id yields `null` silently, a position out
    // of range yields `null` with a warning, and a, d remain.
    const removed = [new Box("b"), "a", 0, "z", 9].map((target) => box.removeFriend(target));
    expect(removed).toEqual(["b", "a", "c", null, null]);
    expect(warnings).toEqual(["ManagedObject.removeAssociation called with invalid index: friends, 9"]);
    expect([box.removeAllFriends(), box.getFriends()]).toEqual([["a", "d"], []]);
  });
});
