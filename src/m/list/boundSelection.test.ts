/*
 * Checks that a list whose items bind `selected` shows the selection that the model holds. A
 * change of context, model, binding, mode or filter must never write to the records, whereas a
 * choice must, even for entries without a row. Most tests therefore compare both the selected rows
 * and the data. The last ones cover unbound selections, fixed items, unshown pages and computed
 * values.
 */
import { describe, expect, it } from "vitest";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Filter from "../../model/Filter";
import JSONModel from "../../model/json/JSONModel";
import Page from "../page/Page";
import { bindingOf, boundList, modelOf } from "./fixtures/lists";
import StandardListItem from "./items/StandardListItem";
import List from "./List";

/** An upper-case letter stands for a task that is done. */
const tasks = (letters: string) => Array.from(letters, (title) => ({ title, done: title < "a" }));
/**
 * Returns new objects on each call, so that the expected data cannot change along with the
 * model's. Record x has A and C done, y has E, and z has two done entries although its mode allows
 * one.
 */
const records = () => ({
  x: { mode: "MultiSelect", tasks: tasks("AbC") },
  y: { mode: "None", tasks: tasks("dE") },
  z: { mode: "SingleSelect", tasks: tasks("FG") },
});
const selectedIn = (list: List) => list.getSelectedItems().map((item) => item.getProperty("title"));
const pathsIn = (list: List) => list.getSelectedContexts(true).map((context) => context.getPath());

// Runs each test twice, because a growing list updates its rows through its own delegate.
describe.each([false, true])("a bound selection (growing: %s)", (growing) => {
  // The settings come last and so replace the default mode or items. Model and context are set on
  // the page, from which the list inherits them, so a test can change them from outside.
  function show(settings: SettingsOf<"qel.m.List"> = {}) {
    const model = new JSONModel(records());
    const items = { path: "tasks", template: owned(new StandardListItem({ selected: "{done}", title: "{title}" })) };
    const list = new List({ growing, mode: "MultiSelect", items, ...settings });
    const page = render(new Page({ content: [list] }).setModel(model).bindElement("/x"));
    return { model, items, list, page };
  }

  // Each row holds a name, the change and the titles selected afterwards. With "another model",
  // the data compared is still that of the first model, which must not be deselected when its rows
  // go.
  it.each<[string, (shown: ReturnType<typeof show>) => unknown, string[]]>([
    ["another context", ({ list, model }) => list.setBindingContext(model.getContext("/y")), ["E"]],
    ["the same context", ({ list, model }) => list.setBindingContext(model.getContext("/x")), ["A", "C"]],
    ["another inherited context", ({ page }) => page.bindElement("/y"), ["E"]],
    ["another model", ({ page }) => page.setModel(new JSONModel({ x: { tasks: tasks("pQ") } })), ["Q"]],
    ["a new binding", ({ list, items }) => list.bindItems(items), ["A", "C"]],
    ["a clone", ({ list }) => render(list.clone()).destroy(), ["A", "C"]],
  ])("survives %s in the data", (_kind, change, selected) => {
    const shown = show();
    change(shown);
    flush();
    expect([shown.model.getData(), selectedIn(shown.list)]).toEqual([records(), selected]);
    // A path left over from the former context would make this list longer than that of the rows.
    expect(pathsIn(shown.list)).toHaveLength(selected.length);
  });

  it("keeps two true entries of a single selection through a forced refresh", () => {
    const { model, page } = show({ mode: "SingleSelect" });
    page.bindElement("/z");
    model.refresh(true);
    expect(model.getData()).toEqual(records());
  });

  it("leaves the former record alone when a fixed item is chosen", () => {
    const items = [0, 1].map((index) => new StandardListItem({ selected: `{tasks/${index}/done}` }));
    const { model, list, page } = show({ mode: "SingleSelect", items });
    page.bindElement("/y");
    // The items are bound to positions, so after the move to y the first one stands for d.
    // Choosing it sets d and clears E, while A and C in x keep their values.
    list.setSelectedItem(items[0]);
    expect(model.getData()).toEqual({
      ...records(),
      y: {
        mode: "None",
        tasks: [
          { title: "d", done: true },
          { title: "E", done: false },
        ],
      },
    });
  });

  it("is shown as far as a bound mode allows, and never written for it", () => {
    const { model, list, page } = show({ mode: "{mode}" });
    // The modes are None, MultiSelect, SingleSelect and MultiSelect again, hence 0, 2, 1 and 2
    // selected rows. The last 2 shows that hiding a selection has not cleared it in the model.
    const shown = ["/y", "/x", "/z", "/x"].map((path) => (page.bindElement(path), selectedIn(list).length));
    model.setProperty("/x/mode", "Delete");
    model.setProperty("/x/mode", "MultiSelect");
    expect([shown, selectedIn(list), model.getData()]).toEqual([[0, 2, 1, 2], ["A", "C"], records()]);
  });

  it("is shown when the mode comes after the items", () => {
    // The rows exist before the mode allows a selection, so `setMode` has to fetch it from the
    // model again.
    expect(selectedIn(show({ mode: "None" }).list.setMode("MultiSelect"))).toEqual(["A", "C"]);
  });

  // The filter leaves only d, while the done entry E has no row. Choosing d must still clear E,
  // and so must `removeSelections(true)`. Without the argument, E stays done.
  it.each<[string, (list: List) => unknown, string]>([
    ["a new single choice", (list) => list.getItems()[0].setSelected(true), "D"],
    ["removeSelections(true)", (list) => list.removeSelections(true), ""],
    ["nothing else", (list) => list.removeSelections().setBindingContext(null), "E"],
  ])("that a filter hides gives way to %s", (_kind, change, expected) => {
    const { model, list, page } = show({ mode: "SingleSelect" });
    page.bindElement("/y");
    bindingOf(list).filter([new Filter("title", "EQ", "d")]);
    change(list);
    const done = model.getData().y.tasks.filter((task) => task.done);
    // Upper case makes the titles comparable, since d keeps its lower-case title when it becomes
    // done.
    expect(done.map(({ title }) => title.toUpperCase()).join()).toBe(expected);
  });

  it("does not report a hidden entry that the model has deselected", () => {
    const { model, list } = show();
    // C at index 2 loses its row here but is still done. Only the next line deselects it.
    bindingOf(list).filter([new Filter("title", "EQ", "A")]);
    model.setProperty("/x/tasks/2/done", false);
    expect(pathsIn(list)).toEqual(["/x/tasks/0"]);
  });

  it("does not pass to the entry that takes over a path", () => {
    const { model, list } = show();
    // Without A, entry C moves from index 2 to 1, and index 0 now holds b, which must not inherit
    // A's selection.
    model.setProperty("/x/tasks", model.getData().x.tasks.slice(1));
    expect([model.getData().x.tasks, pathsIn(list)]).toEqual([tasks("bC"), ["/x/tasks/1"]]);
    model.setProperty("/x/tasks", tasks("pq"));
    expect([model.getData().x.tasks, pathsIn(list)]).toEqual([tasks("pq"), []]);
  });
});

it("a remembered path follows the row of a growing list whose entry has moved", () => {
  const model = modelOf(3);
  const list = render(boundList(model, { growing: true, mode: "MultiSelect" }));
  list.getItems()[0].setSelected(true);
  // The new entry pushes E0 from "/0" to "/1". Its row stays selected, and the remembered path has
  // to move with it.
  model.setData([{ title: "new", index: 9 }, ...model.getData()]);
  expect([selectedIn(list), pathsIn(list)]).toEqual([["E0"], ["/1"]]);
});

it("a row that a growing list keeps for another context's equal entry leaves its selection behind", () => {
  // Both records have equal content, so only the context tells their entries apart.
  const model = new JSONModel({ x: { tasks: tasks("ab") }, y: { tasks: tasks("ab") } });
  const items = { path: "tasks", template: owned(new StandardListItem({ title: "{title}" })) };
  const list = new List({ growing: true, mode: "MultiSelect", items });
  const page = render(new Page({ content: [list] }).setModel(model).bindElement("/x"));
  list.getItems()[0].setSelected(true);
  page.bindElement("/y");
  expect([selectedIn(list), pathsIn(list)]).toEqual([[], []]);
});

it("a single selection among fixed items follows the context, and leaves each record as it is", () => {
  const choices = () => ({ x: { a: true, b: false }, y: { a: false, b: true }, both: { a: true, b: true } });
  const model = new JSONModel(choices());
  const items = ["a", "b"].map((title) => new StandardListItem({ title, selected: `{${title}}` }));
  const list = new List({ mode: "SingleSelect", items });
  const page = render(new Page({ content: [list] }).setModel(model));
  // In "/both" only b is shown as selected, yet a must stay true in the data.
  const shown = ["/y", "/x", "/both", "/x", "/y"].map((path) => (page.bindElement(path), selectedIn(list).join()));
  expect([shown, model.getData()]).toEqual([["b", "a", "b", "a", "b"], choices()]);
});

it("a single choice deselects an entry on a page that has not been shown", () => {
  const model = new JSONModel(tasks("abC"));
  const items = { path: "/", template: owned(new StandardListItem({ selected: "{done}" })) };
  const list = render(new List({ growing: true, growingThreshold: 2, mode: "SingleSelect", items }).setModel(model));
  // C lies beyond the first page of two rows. Showing that page must not deselect it; only the
  // choice below does.
  expect(model.getProperty("/2/done")).toBe(true);
  list.setSelectedItem(list.getItems()[0]);
  expect([0, 1, 2].map((index) => model.getProperty(`/${index}/done`))).toEqual([true, false, false]);
});

it("a selection that follows from several values is shown and left to the application, without complaint", () => {
  const errors = logged("error");
  // A formatter over two values cannot be reversed, so a choice has nowhere to be written. After
  // the refresh the row of b is selected again, as `chosen` still says.
  const selected = { parts: ["title", "/chosen"], formatter: (title: string, chosen: string) => title === chosen };
  const items = { path: "/tasks", template: owned(new StandardListItem({ title: "{title}", selected })) };
  const model = new JSONModel({ tasks: tasks("abc"), chosen: "b" });
  const list = render(new List({ mode: "SingleSelectLeft", items }).setModel(model));
  list.getItems()[2].setSelected(true);
  model.refresh(true);
  expect([selectedIn(list), errors]).toEqual([["b"], []]);
});
