/*
 * Runs the condition panel through its rows, by real key presses and clicks or by the fixtures'
 * shortcuts, and checks what it reports. Most tests build a panel with the same three key fields
 * and compare its data changes, logged as short strings, with an expected list. The others look at
 * the rows, the stored conditions or the measured layout.
 */
import { describe, expect, it } from "vitest";
import { boxOf, click, keys } from "../../../../test/support/input";
import { flush, owned, render } from "../../../../test/support/stage";
import { isA, type SettingsOf } from "../../../base/classes";
import { enter, offeredBy, pick, rowsIn } from "../fixtures/entries";
import P13nConditionPanel from "./P13nConditionPanel";

/**
 * Logs each data change as operation, key, row index and text, for example "add condition_0@0
 * Name: =ab". A removal brings no text, so the trim drops the blank at its end. The returned row
 * is the one that exists once the key fields are set; tests that replace key fields later rely on
 * it staying the same object.
 */
function panelWith(operations: string[], settings: SettingsOf<"qel.m.P13nConditionPanel"> = {}) {
  const panel = owned(new P13nConditionPanel(settings));
  const changes: string[] = [];
  panel.attachDataChange((event) => {
    const { operation, key, index, newData } = event.getParameters();
    changes.push(`${operation} ${key}@${index} ${newData?.value ?? ""}`.trim());
  });
  panel.setOperations(operations);
  panel.setKeyFields([
    { key: "name", text: "Name", type: "string" },
    { key: "price", text: "Price", type: "numeric", precision: "3", scale: "2" },
    { key: "day", text: "Day {0}", type: "date" },
  ]);
  return { panel, changes, row: rowsIn(panel)[0] };
}

describe("a row", () => {
  it("keeps the long name of a key field clear of the arrow", () => {
    const { panel, row } = panelWith(["EQ"]);
    panel.setKeyFields([{ key: "name", text: "Kraftfahrzeughaftpflichtversicherung", type: "string" }]);
    render(panel, "width: 400px");
    const text = document.createRange();
    // A range measures the text itself, whereas the label's own box could end before the text
    // does.
    text.selectNodeContents(rowsIn(panel)[0].keyField.getDomRef("label")!);
    expect(text.getBoundingClientRect().right).toBeLessThanOrEqual(boxOf(row.keyField.getDomRef("arrow")).left);
  });

  it.each([296, 800])("shows both of its buttons %d px wide", (width) => {
    const root = render(panelWith(["EQ"]).panel, `width: ${width}px`).getDomRef()!;
    const isSeen = (button: Element) => {
      const { left, right, bottom } = button.getBoundingClientRect();
      // Being in the page is not enough: the button must be the topmost element at points 8px
      // inside its left and right edges, so a covered or clipped one fails.
      return [left + 8, right - 8].every((x) => button.contains(document.elementFromPoint(x, bottom - 8)));
    };
    expect(Array.from(root.querySelectorAll("button"), isSeen)).toEqual([true, true]);
  });

  it("adds, updates and removes its condition as the user types", async () => {
    const { panel, changes, row } = panelWith(["EQ"], { exclude: true, displayFormat: "UpperCase" });
    render(panel);
    await click(row.value1);
    // Each Enter commits the field: first "a", then "b" behind it, then the emptied field. One
    // condition is thus added, updated and removed under the same key.
    await keys("a{Enter}{End}b{Enter}{Control>}a{/Control}{Backspace}{Enter}");
    expect(changes).toEqual([
      "add xcondition_0@0 Name: !(=A)",
      "update xcondition_0@0 Name: !(=AB)",
      "remove xcondition_0@0",
    ]);
  });

  // The price takes three integer digits and two fraction digits. So 1.239 is rounded to 1.24,
  // while 12345 has too many digits: it stays as typed, with a warning, and nothing is stored.
  it.each([
    ["1.239", "1.24", "None", [1.24]],
    ["abc", "abc", "Warning", []],
    ["12345", "12345", "Warning", []],
  ])("reads the number %s", (typed, shown, state, stored) => {
    const { panel, row } = panelWith(["EQ"]);
    pick(row.keyField, "price");
    enter(row.value1, typed);
    expect([row.value1.getValue(), row.value1.getValueState()]).toEqual([shown, state]);
    expect(panel.getConditions().map(({ value1 }) => value1)).toEqual(stored);
  });

  it("offers what suits its key field, and reads a picked date back", () => {
    const { panel, row } = panelWith(["Contains"]);
    panel.setOperations(["GT", "EndsWith"], "date");
    enter(row.value1, "soon");
    pick(row.keyField, "day");
    // Dates have a wording of their own for GT, but none for EndsWith, so the text key itself
    // shows up.
    expect(offeredBy(row.operation)).toEqual(["after", "CONDITIONPANEL_OPTION_DATE_EndsWith"]);

    // The type check also narrows the type. If the field had not become a date picker, no date
    // would be set and the next expectation would fail.
    if (isA(row.value1, "qel.m.DatePicker")) row.value1.setDateValue(new Date(2021, 2, 4)).fireChange({});
    expect(panel.getConditions()).toMatchObject([{ value: "Day {0}: >Mar 4, 2021", value1: new Date(2021, 2, 4) }]);
  });

  it("withdraws its condition for a none entry, and is not rebuilt by the listener", () => {
    const { panel, changes, row } = panelWith(["Ascending"]);
    panel.addKeyField({ key: "", text: "(none)" });
    pick(row.keyField, "price");
    // This listener sets the conditions while the panel is still reporting the removal. The row
    // must survive that as the same object.
    panel.attachDataChange(() => panel.setConditions([]));
    pick(row.keyField, "");
    expect(changes).toEqual(["add condition_0@0 Price: ascending", "remove condition_0@0"]);
    expect([rowsIn(panel)[0] === row, row.operation.getEnabled()]).toEqual([true, false]);
  });
});

// The number 0 is a value, but an empty upper end leaves the range incomplete. Initial takes no
// value, so one that is left over yields no text.
it.each([
  ["BT", 0, 20, "Name: 0...20"],
  ["BT", "1", "", ""],
  ["StartsWith", "Sm", "", "Name: Sm*"],
  ["Initial", "", "", "Name: =''"],
  ["Initial", "left over", "", ""],
  ["GroupDescending", "", "", "Name: descending showIfGrouped:true"],
])("words %s with %s and %s", (operation, value1, value2, text) => {
  expect(panelWith([]).panel._getFormatedConditionText(operation, value1, value2, false, "name", true)).toBe(text);
});

it("adds and removes rows within the maximum, with each key field in one row only", async () => {
  const { panel, changes } = panelWith(["Ascending"], { maxConditions: "2", autoReduceKeyFieldItems: true });
  panel.setConditions([{ key: "{k}", keyField: "name", operation: "Ascending" }]);
  await click(rowsIn(render(panel))[0].add);
  const [first, second] = rowsIn(panel);
  // The focus moves some time after the click, hence the polling. The new row has taken Price, the
  // first key field still free, and so the first row no longer offers it.
  await expect.poll(() => document.activeElement?.id).toBe(second.keyField.getId());
  expect(offeredBy(first.keyField)).toEqual(["Name", "Day {0}"]);
  expect(second.add.$().is(":visible")).toBe(false);

  await click(first.remove);
  await expect.poll(() => document.activeElement?.id).toBe(second.remove.getId());
  expect(offeredBy(second.keyField)).toHaveLength(3);
  expect(changes).toEqual(["add condition_0@1 Price: ascending", "remove {k}@0"]);
});

it.each([
  ["-1", 3],
  ["2", 2],
  ["0", 0],
  ["", 0],
])("with the maximum '%s' shows %i of three conditions, and loses none", (maxConditions, count) => {
  const { panel } = panelWith(["EQ"], { maxConditions });
  // The generated key skips condition_0, which is taken, and becomes condition_1. The key "7"
  // comes first because JavaScript objects list integer-like keys ahead of the others.
  panel.setConditions([{}, { key: "condition_0" }, { key: "7" }]);
  expect(rowsIn(panel)).toHaveLength(count);
  expect(panel.getConditions().map(({ key }) => key)).toEqual(["7", "condition_1", "condition_0"]);
});

it("marks half a range in any row, and removes the marked rows", () => {
  const { panel, changes } = panelWith(["BT"]);
  const range = { keyField: "price", operation: "BT", value1: 1 };
  // The first range ends in a text that is no number, the second is complete, and the third has no
  // end.
  panel.setConditions([{ ...range, value2: "x" }, { ...range, value2: 2 }, { ...range }]);
  expect(panel.validateConditions()).toBe(false);
  expect(rowsIn(panel).map((row) => row.value2.getValueState())).toEqual(["Warning", "None", "Warning"]);
  panel.removeInvalidConditions();
  // The last row is reported at index 1, not 2, because the removal of the first has already moved
  // it up.
  expect(changes).toEqual(["remove condition_0@0", "remove condition_2@1"]);
  expect(panel.validateConditions()).toBe(true);
});

// The widths 1024 and 1025 lie on either side of a change of layout. An index of -1 means that the
// add button is not directly among the row's content.
it.each([
  [600, 3, 9],
  [1024, 5, 9],
  [1025, 8, -1],
])("places the buttons for a container of %i px", (width, container, add) => {
  const { panel, row } = panelWith(["EQ"], { containerQuery: true, alwaysShowAddIcon: false });
  render(panel, `width: ${width}px`);
  flush();
  expect([row.indexOfContent(row.buttonContainer), row.indexOfContent(row.add)]).toEqual([container, add]);
  // The order in the page must match the order of the content, so moving the control without
  // rendering it again would fail here.
  expect(row.buttonContainer.$().parent().index()).toBe(container);
});

it("an empty row whose key field goes has none until the user chooses one", () => {
  const { panel, changes, row } = panelWith(["EQ"]);
  pick(row.keyField, "price");
  const [name, , day] = panel.getKeyFields();
  // Price is left out while it is selected. Name, though marked as the default, must not step in
  // for it: the value field is disabled and the 12 adds no condition.
  panel.setKeyFields([{ ...name, isDefault: true }, day]);
  enter(row.value1, "12");
  expect([row.keyField.getSelectedItem(), row.value1.getEnabled(), changes]).toEqual([null, false, []]);
  pick(row.keyField, "name");
  expect(row.value1.getEnabled()).toBe(true);
});

it("the user types on while another key field changes", async () => {
  const { panel, changes, row } = panelWith(["EQ"]);
  render(panel);
  await click(row.value1);
  await keys("a");
  // Name comes back as a new object with the same key, in the middle of typing. The field must
  // keep both its focus and the uncommitted "a", or the condition would not read "ab".
  panel.setKeyFields([{ ...panel.getKeyFields()[0] }, { key: "size", text: "Size" }]);
  flush();
  await keys("b{Enter}");
  expect(changes).toEqual(["add condition_0@0 Name: =ab"]);
});
