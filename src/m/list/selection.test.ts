/*
 * Checks which items of a list count as selected after clicks, calls from the program, changes of
 * the mode and updates of the bound data. The lists come from fixtures and are rendered where a
 * check needs real rows to click or look at. A selection is compared as a string of joined titles,
 * so "AB" means that A and B are selected, in row order. Events are collected by a recorder that
 * has to be attached before the steps it should see. The later tests drive the binding itself, so
 * the selection must find its rows again by path.
 */
import { describe, expect, it, vi } from "vitest";
import { click } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import Filter from "../../model/Filter";
import Sorter from "../../model/Sorter";
import { bindingOf, boundList, modelOf, plainList } from "./fixtures/lists";
import GroupHeaderListItem from "./items/GroupHeaderListItem";
import type ListItemBase from "./items/ListItemBase";
import StandardListItem from "./items/StandardListItem";
import List from "./List";

const titlesOf = (items: ListItemBase[]) => items.map((item) => item.getProperty("title")).join("");
const selectedIn = (list: List) => titlesOf(list.getSelectedItems());
/**
 * With the flag set, this also covers remembered entries that have no row at the moment, as after
 * filtering.
 */
const pathsIn = (list: List, all?: boolean) => list.getSelectedContexts(all).map((context) => context.getPath());

/**
 * Notes one string per event, not per item: an event for A and C that were both selected becomes
 * "AC true". The returned array is live and goes on filling after the call.
 */
function recordChanges(list: List): string[] {
  const record: string[] = [];
  list.attachSelectionChange((event) => {
    record.push(`${titlesOf(event.getParameter("listItems"))} ${event.getParameter("selected")}`);
  });
  return record;
}

describe("selecting", () => {
  it.each([
    ["SingleSelect", "B", ["A true", "B true"]],
    ["SingleSelectLeft", "B", ["A true", "B true"]],
    ["MultiSelect", "A", ["A true", "B true", "B false"]],
  ] as const)("by the marks of the mode %s", async (mode, selected, events) => {
    const list = render(plainList(["A", "B"], { mode }));
    const changes = recordChanges(list);
    const [a, b] = list.getItems();
    const row = b.getDomRef();
    // The second click on B tells the modes apart. A single mode has nothing left to change and
    // reports nothing, while MultiSelect takes B back and leaves A.
    for (const item of [a, b, b]) await click(item.getModeControl());

    expect(changes).toEqual(events);
    expect(selectedIn(list)).toBe(selected);
    // The row state, the style class and the checked mark must sit on the same row. The count in
    // the next check then rules out a mark left behind on the other row.
    expect(list.$().find("li[aria-selected=true].qelMLIBSelected:has([aria-checked=true])").text()).toBe(selected);
    expect(list.$().find("[aria-checked=true]")).toHaveLength(1);
    // The node was fetched before the clicks, so this fails if selecting renders the row anew
    // instead of updating it in place.
    expect(b.getDomRef()).toBe(row);
  });

  it.each([
    [{ mode: "SingleSelect" }, []],
    [{ mode: "SingleSelectMaster" }, ["A true"]],
    [{ mode: "MultiSelect", includeItemInSelection: true }, ["A true", "A false"]],
    [{ mode: "Delete", includeItemInSelection: true }, []],
  ] as const)("by two taps on a row with %o", async (settings, events) => {
    const list = render(plainList(["A"], settings));
    const changes = recordChanges(list);
    // These taps hit the row and not its mark. Only a Master mode or includeItemInSelection lets
    // that select, and Delete is no selection mode, so the setting has no effect there.
    await click(list.getItems()[0]);
    await click(list.getItems()[0]);
    expect(changes).toEqual(events);
  });

  it("by program fires only on request, and refuses a foreign item", () => {
    const warnings = logged("warning");
    const select = vi.fn();
    const list = plainList(["A", "B"], { mode: "SingleSelect", select });
    const changes = recordChanges(list);
    const [a, b] = list.getItems();

    // Leaves no trace in the record, because the request to fire is missing. B then replaces A in
    // the single mode, and the one event names B alone, not the silently deselected A.
    list.setSelectedItemById(a.getId());
    list.setSelectedItem(b, true, true);
    // This item belongs to another list, so the call ends in the warning and B stays selected.
    list.setSelectedItem(plainList(["C"]).getItems()[0]);
    expect([selectedIn(list), changes, select.mock.calls.length]).toEqual(["B", ["B true"], 1]);
    expect(warnings).toEqual([`setSelectedItem is called without valid ListItem parameter on ${list.toString()}`]);
  });

  it("all passes over group headers and reports only what changed", () => {
    const list = plainList(["A", "B", "C"], { mode: "SingleSelect" }).insertItem(new GroupHeaderListItem(), 0);
    const changes = recordChanges(list);
    // Selecting all has no effect in a single mode. An event is requested here too, yet the final
    // record holds none for it.
    expect(selectedIn(list.selectAll(true))).toBe("");

    // The group header takes index 0, so index 2 is B.
    list.setMode("MultiSelect").getItems()[2].setSelected(true);
    // The first call finds only A and C unselected and reports "AC true". The second finds nothing
    // to change, and no entry for it shows up in the record.
    expect(list.selectAll(true).selectAll(true).isAllSelectableSelected()).toBe(true);
    list.removeSelections(false, true);
    expect(changes).toEqual(["AC true", "ABC false"]);
  });

  it("begins with what the items say, also when they are set before the mode", () => {
    // The items are already selected when the list receives them, and in the settings below they
    // come before the mode. The list must not discard the selection because it has no selection
    // mode yet.
    const items = ["A", "B"].map((title) => new StandardListItem({ title, selected: true }));
    expect(selectedIn(owned(new List({ items, mode: "MultiSelect" })))).toBe("AB");
  });

  it("gets its mode after the settings before it, on which that of a subclass may depend", () => {
    const setMode = vi.spyOn(List.prototype, "setMode").mockImplementation(function (this: List) {
      return this.setFooterText(this.getHeaderText());
    });
    expect(owned(new List({ headerText: "Tea", mode: "Delete", items: [] })).getFooterText()).toBe("Tea");
    expect(setMode).toHaveBeenCalledOnce();
  });

  it("stays single when selected items are added or moved", () => {
    const list = plainList(["A", "B"], { mode: "SingleSelect" });
    list.setSelectedItem(list.getItems()[0]);
    const c = new StandardListItem({ title: "C", selected: true });
    // An added item that is selected wins over the present selection, so A is deselected although
    // nobody called setSelected on it.
    expect(selectedIn(list.insertItem(c, 0))).toBe("C");

    // Adding C again moves it to the end, which turns C, A, B into A, B, C, so index 1 is B. The
    // list must still know C as its selected item after the move, or C would stay selected beside
    // B.
    list.addItem(c).setSelectedItem(list.getItems()[1]);
    expect(selectedIn(list)).toBe("B");
  });
});

describe("a change of the mode", () => {
  it("keeps one selected item and drops several", () => {
    const list = plainList(["A", "B"], { mode: "MultiSelect" }).selectAll();
    expect(selectedIn(list.setMode("SingleSelect"))).toBe("");

    const [a, b] = list.setMode("MultiSelect").getItems();
    a.setSelected(true);
    expect(selectedIn(list.setMode("SingleSelectLeft"))).toBe("A");
    // Shows that the list noted A as its selected item when the mode changed. Without that note,
    // selecting B would not deselect A and the result would be "AB".
    b.setSelected(true);
    expect(selectedIn(list)).toBe("B");
  });

  it.each(["None", "Delete"] as const)("to %s forgets the selection for good", (mode) => {
    const list = boundList(modelOf(2), { mode: "MultiSelect" }).selectAll();
    // Going back to MultiSelect would revive rows whose paths were still remembered, so the paths
    // have to be cleared along with the visible selection.
    list.setMode(mode).setMode("MultiSelect");
    expect([selectedIn(list), list.getSelectedContextPaths()]).toEqual(["", []]);
  });

  it("slides the mode controls in once", () => {
    const list = render(plainList(["A"]));
    // Renders first, as the class is set on the mode control by the rendering. A second rendering
    // without a change of mode must not bring it back.
    const animates = () => (flush(), list.getItems()[0].$("mode").hasClass("qelMLIBSelectAnimation"));
    list.setMode("Delete");
    expect(animates()).toBe(true);
    list.invalidate();
    expect(animates()).toBe(false);
  });
});

describe("the selection of bound items", () => {
  it("survives sorting and filtering, silently", () => {
    const list = boundList(modelOf(4), { mode: "MultiSelect" });
    const changes = recordChanges(list);
    // E2 is selected before E0, and the remembered paths keep that order, not the order of the
    // rows.
    for (const index of [2, 0]) list.getItems()[index].setSelected(true);

    bindingOf(list).sort(new Sorter("index", true));
    expect(selectedIn(list)).toBe("E2E0");
    bindingOf(list).filter(new Filter("index", "LT", 2));
    expect([pathsIn(list), pathsIn(list, true)]).toEqual([["/0"], ["/2", "/0"]]);

    // Without the flag to forget everything, this deselects just the shown E0 and drops its path.
    // The path of the filtered E2 survives, so E2 is selected again once the filter is gone.
    list.removeSelections();
    bindingOf(list).filter([]);
    expect([selectedIn(list), changes]).toEqual(["E2", []]);
  });

  it("is remembered by the paths in the items' own model", () => {
    const template = owned(new StandardListItem({ title: "{rows>title}" }));
    const list = owned(new List({ mode: "SingleSelect", items: { path: "rows>/", template } }));
    // The list gets the context /0 in the unnamed model as well. Paths must be read from the model
    // rows instead, or they would not tell its entries apart after sorting.
    list.setBindingContext(modelOf(1).getContext("/0")).setModel(modelOf(3), "rows");
    list.getItems()[0].setSelected(true);
    bindingOf(list).sort(new Sorter("index", true));
    expect(selectedIn(list)).toBe("E0");
  });

  it.each([
    ["a new model", (list: List) => list.setModel(modelOf(2))],
    ["a new binding context", (list: List) => list.setBindingContext(null)],
    ["an update without rememberSelections", (list: List) => list.setRememberSelections(false).updateItems()],
  ])("ends with %s", (_, change) => {
    // The new model has the same paths /0 and /1, so a path that was kept would select its rows
    // again. Without rememberSelections, the second value is read from the selected rows
    // themselves.
    const list = change(boundList(modelOf(2), { mode: "MultiSelect" }).selectAll());
    expect([selectedIn(list), pathsIn(list, true)]).toEqual(["", []]);
  });
});
