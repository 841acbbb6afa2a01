/*
 * Runs JSON models with their property, list and tree bindings, from reading a path to loading
 * data over HTTP. Most cases change the data through the model or a binding, then compare what the
 * bindings return and which change events they fired. Listeners are attached before the change
 * under test, because the recorded events are part of the result. Writes through a binding and
 * asynchronous loads finish in a later task, so those cases poll for the outcome.
 */
import { describe, expect, it, vi } from "vitest";
import { changesOf, pathsOf } from "../../../test/support/bindings";
import { logged } from "../../../test/support/stage";
import type Context from "../Context";
import Filter from "../Filter";
import Sorter from "../Sorter";
import JSONModel from "./JSONModel";

const FIXTURES = "/files/src/model/fixtures";

const numbered = (...numbers: number[]) => ({ items: numbers.map((n) => ({ n, even: n % 2 === 0 })) });
const numbersOf = (contexts: Context[]) => contexts.map((context) => context.getProperty("n"));

describe("paths", () => {
  it("read from the root, a context or a raw entry", () => {
    const model = new JSONModel({ items: [{ title: "a", owner: null }] });
    expect(model.getProperty("/items/length")).toBe(1);
    expect(model.getProperty("title", model.getContext("/items/0"))).toBe("a");
    expect(model.getProperty("title", { title: "raw" })).toBe("raw");
    // Without a start, a relative path has nothing to begin at. A path that runs through null ends
    // in undefined and does not throw.
    expect([model.getProperty("title"), model.getProperty("/items/0/owner/name")]).toEqual([undefined, undefined]);
    expect(model.bindProperty("__name__", model.getContext("/items/0")).getValue()).toBe("0");
  });

  // Each path lacks an object to write into or a usable last segment. The function is there
  // because Object leads on to Object.prototype through its own member "prototype", so checking
  // for own members alone would not stop that path.
  it.each([
    "/__proto__/polluted",
    "/constructor/prototype/polluted",
    "/method/prototype/polluted",
    "/no/such",
    "/method//name",
    "/",
  ])("cannot write to %s", (path) => {
    const model = new JSONModel({ method: Object });
    expect(model.setProperty(path, true)).toBe(false);
    // A fresh object would inherit the member if the write had reached Object.prototype.
    expect({}).not.toHaveProperty("polluted");
  });

  it("take inherited names as ordinary keys", () => {
    const model = new JSONModel({});
    expect([model.getProperty("/constructor"), model.getProperty("/__proto__")]).toEqual([undefined, undefined]);
    // The key is defined as an own member, so the data keeps its prototype and the list finds the
    // key like any other entry.
    model.setProperty("/__proto__", { name: "constructor" });
    expect(Object.getPrototypeOf(model.getData())).toBe(Object.prototype);

    const list = model.bindList("/");
    list.enableExtendedChangeDetection();
    expect(pathsOf(list.getContexts())).toEqual(["/__proto__"]);
    expect(list.getDistinctValues("name")).toEqual(["constructor"]);
  });
});

describe("a property binding", () => {
  it("tells the other bindings of its write in a later task, and not itself", async () => {
    const model = new JSONModel({ name: "old" });
    const [writer, reader] = [model.bindProperty("/name"), model.bindProperty("/name")];
    const changes = [changesOf(writer), changesOf(reader)];
    writer.setValue("new");
    // The writer already holds "new" when the delayed check runs, so it sees no difference and
    // stays silent. The reader keeps "old" until that check.
    expect([model.getData().name, reader.getValue()]).toEqual(["new", "old"]);
    await expect.poll(() => reader.getValue()).toBe("new");
    expect(changes).toEqual([[], ["change"]]);
  });

  it("keeps its value when the model refuses a write", () => {
    const binding = new JSONModel({}).bindProperty("/missing/name");
    // There is no object at "/missing", so the model returns false and the binding does not take
    // over the value.
    binding.setValue("lost");
    expect(binding.getValue()).toBeUndefined();
  });
});

describe("a list binding", () => {
  // The size limit of 100 applies only when no length is given, so asking for 150 yields 150. A
  // window that runs past the end is cut: 10 entries from 248 leave two.
  it("hands out windows, by default up to the size limit", () => {
    const list = new JSONModel(numbered(...Array(250).keys())).bindList("/items");
    expect([list.getLength(), list.getContexts().length, list.getContexts(0, 150).length]).toEqual([250, 100, 150]);
    expect(pathsOf(list.getContexts(248, 10))).toEqual(["/items/248", "/items/249"]);
  });

  it("waits for its context when it is relative", () => {
    const model = new JSONModel({ shop: { groups: { b: {}, 2: {}, a: {} } } });
    const list = model.bindList("groups");
    const changes = changesOf(list);
    list.setContext(null);
    expect(list.getContexts()).toEqual([]);
    list.setContext(model.getContext("/shop"));
    // JavaScript lists integer-like keys first and the others in the order they were added, hence
    // 2, b, a.
    expect(pathsOf(list.getContexts())).toEqual(["/shop/groups/2", "/shop/groups/b", "/shop/groups/a"]);
    expect(changes).toEqual(["context"]);
  });

  // Filters given at creation count as the application's, and both kinds must pass: even and above
  // 2 leaves 6 and 4. Removing the application's filter later lets 9 back in, while 2 is still
  // held off by the control's.
  it("combines both kinds of filters with a sorter, also on new data", () => {
    const model = new JSONModel(numbered(1, 2, 3, 4, 6));
    const list = model.bindList("/items", null, new Sorter("n", true), new Filter("even", "EQ", true));
    const changes = changesOf(list);
    expect(numbersOf(list.filter(new Filter("n", "GT", 2), "Control").getContexts())).toEqual([6, 4]);

    model.setData(numbered(8, 2, 9, 10));
    expect(numbersOf(list.getContexts())).toEqual([10, 8]);
    expect(numbersOf(list.filter(null, "Application").getContexts())).toEqual([10, 9, 8]);
    // An empty array keeps the descending order, whereas no argument at all returns to the order
    // of the data. Both fire "sort".
    expect(numbersOf(list.sort([]).getContexts())).toEqual([10, 9, 8]);
    expect(numbersOf(list.sort().getContexts())).toEqual([8, 9, 10]);
    expect(changes).toEqual(["filter", "change", "filter", "sort", "sort"]);
  });

  it("drops the application's filters when it is filtered without a type", () => {
    const list = new JSONModel(numbered(1, 2, 3)).bindList("/items", null, null, new Filter("even", "EQ", true));
    // Distinct values come from the unfiltered data: the filter leaves only 2, yet false is
    // reported too.
    expect(list.getDistinctValues("even")).toEqual([false, true]);
    expect(numbersOf(list.filter([new Filter("n", "GT", 1)]).getContexts())).toEqual([2, 3]);
  });

  it("is grouped by its first sorter only", () => {
    const list = new JSONModel(numbered(1)).bindList("/items", null, new Sorter("n", false, true));
    expect([list.isGrouped(), list.aSorters[0].fnGroup?.(list.getContexts()[0])]).toEqual([true, 1]);
    // The grouping sorter is still in the list, but now in second place, where it no longer
    // groups.
    expect(list.sort([new Sorter("even"), ...list.aSorters]).isGrouped()).toBe(false);
  });

  // An edit inside an entry leaves the list's own entries as they were. The entry added during
  // suspension is reported once, on resuming.
  it("fires for entries that come and go, but not for edits inside them or while suspended", () => {
    const model = new JSONModel(numbered(1));
    const list = model.bindList("/items");
    const changes = changesOf(list);
    model.setProperty("/items/0/n", 5);
    list.suspend();
    model.setProperty("/items/1", { n: 2 });
    expect(changes).toEqual([]);
    list.resume();
    expect([changes, list.getLength()]).toEqual([["change"], 2]);
  });
});

describe("extended change detection", () => {
  function watched(sorter?: Sorter) {
    const model = new JSONModel(numbered(1, 2, 3));
    const list = model.bindList("/items", null, sorter);
    list.enableExtendedChangeDetection();
    // The first read has nothing to compare with and so gives no diff. It sets the state and the
    // window that later diffs refer to, so it must come before any change.
    expect(list.getContexts(0, 10).diff).toBeUndefined();
    return { model, list, changes: changesOf(list) };
  }

  // An edited entry is reported as removed and inserted at the same index. With no change the diff
  // is an empty array, not undefined.
  it.each<[string, (items: { n: number }[]) => unknown, string[]]>([
    ["nothing", () => {}, []],
    ["an appended entry", (items) => items.push({ n: 4 }), ["insert 3"]],
    ["a removed entry", (items) => items.shift(), ["delete 0"]],
    ["an edit inside an entry", (items) => (items[1].n = 7), ["delete 1", "insert 1"]],
  ])("reports %s", (_, change, steps) => {
    const { model, list, changes } = watched();
    change(model.getData().items);
    // The data was changed behind the model's back, so the bindings have to be told to check.
    model.updateBindings();
    expect(changes).toHaveLength(steps.length > 0 ? 1 : 0);
    expect(list.getContexts(0, 10).diff?.map(({ type, index }) => `${type} ${index}`)).toEqual(steps);
    // No earlier read covered this window, so there is nothing to compare it with.
    expect(list.getContexts(10, 10).diff).toBeUndefined();
  });

  // The sorted numbers stay 1, 2, 3, but 1 has moved from position 0 to 2. Contexts address
  // entries by position, so without the event a control would keep reading the wrong ones.
  it("fires when a sorted list looks the same but its entries have moved in the data", () => {
    const { model, list, changes } = watched(new Sorter("n"));
    model.setData(numbered(3, 2, 1));
    expect(changes).toEqual(["change"]);
    expect(pathsOf(list.getContexts(0, 10))).toEqual(["/items/2", "/items/1", "/items/0"]);
  });
});

describe("a tree binding", () => {
  const node = (n: number, ...children: object[]) => ({ n, children });
  const forest = () => [node(1, node(10, node(15, node(99)), node(20)), node(30)), node(2)];

  // Writes a tree as text by descending through the same calls a control would make, so
  // "1(10(15))" means 15 below 10 below 1.
  function outline(tree: ReturnType<JSONModel["bindTree"]>, contexts = tree.getRootContexts()): string {
    const describeNode = (context: Context) =>
      JSON.stringify(context.getProperty("n")) +
      (tree.hasChildren(context) ? `(${outline(tree, tree.getNodeContexts(context))})` : "");
    return contexts.map(describeNode).join(" ");
  }

  // By default, object members and the entries of arrays become nodes, but an array is no node
  // itself. Naming the arrays leaves out "address", and displaying the root yields the bound
  // object alone.
  it.each([
    [{}, ["/tree/address", "/tree/children/0", "/tree/children/2"]],
    [{ arrayNames: ["children"] }, ["/tree/children/0", "/tree/children/2"]],
    [{ displayRootNode: true }, ["/tree"]],
  ])("finds its roots with the parameters %j", (parameters, paths) => {
    const model = new JSONModel({ tree: { name: "x", boss: null, address: {}, children: [{}, "text", null] } });
    expect(pathsOf(model.bindTree("/tree", null, null, parameters).getRootContexts())).toEqual(paths);
  });

  it.each([
    ["/list", {}],
    ["/list", { arrayNames: ["children"] }],
    ["/root", {}],
  ])("at %s with %j shows a match with its ancestors only", (path, parameters) => {
    const model = new JSONModel({ list: forest(), root: node(0, ...forest()) });
    const tree = model.bindTree(path, null, [new Filter("n", "EQ", 15)], parameters);
    // The match does not bring its own child 99 along, and its sibling 20 is gone as well.
    expect(outline(tree)).toBe("1(10(15))");
    tree.filter([]);
    expect(outline(tree)).toBe("1(10(15(99) 20) 30) 2");
  });

  // A filter keeps the test built for it, and lists count the ends of a range while trees do not,
  // so the test must be rebuilt at each switch. A leftover list test would add 20 to the tree, and
  // a leftover tree test would empty the last list.
  it("leaves out the ends of a range, whatever a list made of the same filter", () => {
    const model = new JSONModel({ list: forest(), ...numbered(10, 20) });
    const filters = [new Filter("n", "BT", 10, 20)];
    expect(model.bindList("/items", null, null, filters).getLength()).toBe(2);
    expect(outline(model.bindTree("/list", null, filters))).toBe("1(10(15))");
    expect(model.bindList("/items", null, null, filters).getLength()).toBe(2);
  });

  it("filters the children that a subclass finds in its own way", () => {
    const model = new JSONModel({ root: { left: { n: 1, left: { n: 2 }, other: { n: 2 } }, other: { n: 2 } } });
    const tree = model.bindTree("/root");
    // The replacement follows "left" alone, so the matches under "other" must stay hidden. It has
    // to be in place before filtering, which finds the children through it.
    tree.getNodeContexts = (parent) => {
      const children: Context[] = [];
      tree._saveSubContext(parent.getProperty("left"), children, `${parent.getPath()}/`, "left");
      return children;
    };
    tree.filter([new Filter("n", "EQ", 2)]);
    expect(outline(tree)).toBe("1(2)");
    // Contexts are collected from the match upwards, ending with the bound root.
    expect(pathsOf(tree.filterInfo.aFilteredContexts)).toEqual(["/root/left/left", "/root/left", "/root"]);
  });

  it("filters the first data that arrives, and later data only when asked to", () => {
    const model = new JSONModel();
    const filters = [new Filter("n", "EQ", 2)];
    const tree = model.bindTree("/list", null, filters);
    const changes = changesOf(tree);
    model.setData({ list: forest() });
    // This third root matches, yet it shows up only after the filter is applied again.
    model.setProperty("/list/2", node(2));
    expect(outline(tree)).toBe("2");
    tree.filter(filters);
    expect([outline(tree), changes]).toEqual(["2 2", [undefined, undefined, "filter"]]);
  });
});

describe("loading", () => {
  function eventsOf(model: JSONModel): string[] {
    const events: string[] = [];
    model
      .attachRequestSent(() => events.push("sent"))
      .attachParseError(() => events.push("parseError"))
      .attachRequestFailed((event) => events.push(`failed ${Number(event.getParameter("statusCode"))}`))
      .attachRequestCompleted((event) => events.push(event.getParameter("success") ? "success" : "no success"));
    return events;
  }

  // A failed request completes before it is reported as failed. The XML file arrives without
  // trouble but is no JSON, so the parse error comes first and the request then counts as
  // unsuccessful. In both cases the old data stays.
  it.each([
    ["first.json", ["sent", "success"], "first"],
    ["missing.json", ["sent", "no success", "failed 404"], "kept"],
    ["catalog.xml", ["sent", "parseError", "no success"], "kept"],
  ])("%s", async (file, expected, title) => {
    logged("error");
    const model = new JSONModel({ title: "kept" });
    const events = eventsOf(model);
    model.loadData(`${FIXTURES}/${file}`);
    await expect.poll(() => events).toEqual(expected);
    expect([model.getProperty("/title"), model.aPendingRequestHandles]).toEqual([title, []]);
  });

  it("lets no earlier load overwrite a later one", async () => {
    const model = new JSONModel(`${FIXTURES}/first.json`);
    model.loadData(`${FIXTURES}/second.json`, { async: false });
    // Once no request is pending, the first load is over, however it ended, and can no longer
    // change the title.
    await expect.poll(() => model.aPendingRequestHandles).toEqual([]);
    expect([model.getProperty("/title"), model.getProperty("/polluted")]).toEqual(["second", undefined]);
  });

  it("ends silently with the model", () => {
    const errors = logged("error");
    // The spy must exist before the model, whose constructor already sends a request. The single
    // call counted at the end shows that loading after destruction sends nothing.
    const send = vi.spyOn(XMLHttpRequest.prototype, "send");
    const model = new JSONModel(`${FIXTURES}/first.json`);
    // The request is picked up before the model is destroyed, so that its state can be read after
    // it was aborted.
    const [request] = model.aPendingRequestHandles;
    model.destroy();
    model.loadData(`${FIXTURES}/first.json`);
    expect([request.readyState, errors, send.mock.calls.length]).toEqual([XMLHttpRequest.UNSENT, [], 1]);
  });
});
