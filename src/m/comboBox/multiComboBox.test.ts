/*
 * Drives multi-combo boxes in a rendered page with clicks and key presses, and compares what the
 * user would see and what listeners would hear. The boxes come from `setUp`, with five fixed
 * items, or from `bound`, with items and keys in a JSON model; the phone tests build theirs in a
 * frame of their own. Renderings wait until `flush` applies them, so the DOM is read after it. The
 * popup takes time to open and close, so its state is polled before the next step relies on it.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, keys, tap } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Item from "../../core/items/Item";
import JSONModel from "../../model/json/JSONModel";
import MultiComboBox from "./MultiComboBox";

/**
 * "Apple" and "Apricot" share their beginning, so "a" or "ap" leaves two candidates, while "b" and
 * "d" leave one each. Tests rely on these counts and on the order.
 */
const TEXTS = ["Apple", "Apricot", "Banana", "Cherry", "Date"];

/**
 * Renders a box and logs its events in one list, so that their order shows too: "+Banana" for a
 * selection, "-Banana" for a deselection, "[Apple,Banana]" for a finish with the keys then
 * selected. "Cherry" is disabled, so the arrow keys pass from "Banana" to "Date".
 */
function setUp(settings: SettingsOf<"qel.m.MultiComboBox"> = {}) {
  const items = TEXTS.map((text) => new Item({ text, key: text, enabled: text !== "Cherry" }));
  const box = render(new MultiComboBox({ items, width: "400px", ...settings }));
  const fired: string[] = [];
  box.attachSelectionChange((event) => {
    fired.push((event.getParameter("selected") ? "+" : "-") + event.getParameter("changedItem").getText());
  });
  box.attachSelectionFinish((event) => fired.push(`[${box.getKeys(event.getParameter("selectedItems")).join()}]`));
  return { box, fired, rowOf: (key: string) => box.getListItem(box.getItemByKey(key))! };
}

function bound(keys: string[], selected: string[]) {
  const model = new JSONModel({ selected, items: keys.map((key) => ({ key })) });
  // Keeps the limit above the number of entries, so that a long list, such as the 1000 keys below,
  // is bound whole.
  model.setSizeLimit(keys.length + 10);
  const items = { path: "/items", template: owned(new Item({ key: "{key}", text: "{key}" })) };
  return { model, box: render(new MultiComboBox({ selectedKeys: "{/selected}", items }).setModel(model)) };
}

/**
 * Applies outstanding renderings first, or the DOM could still show the former tokens. The texts
 * come in the order of selection, not in that of the list.
 */
function tokensOf(box: MultiComboBox): string[] {
  flush();
  return Array.from(box.getDomRef()!.querySelectorAll(".qelMTokenText"), (node) => node.textContent);
}

/**
 * Gives undefined as long as the box has no picker or that has no popup, so a poll can start
 * before the first opening.
 */
const stateOf = (box: MultiComboBox) => box.getPicker()?.oPopup?.getOpenState();

describe("the list of a multi-combo box", () => {
  it("stays open for check boxes, closes at a row, and finishes once", async () => {
    const { box, fired, rowOf } = setUp({ selectedKeys: ["Date"] });
    await click(box.getOpenArea());
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    const { left, top } = boxOf(rowOf("Banana"));
    // Has to hit an element that has neither 0 nor 2 children, for `closeByTap` takes those counts
    // for the row or its text and closes the list.
    await click({ x: left + 4, y: top + 4 });
    await click(rowOf("Date").getModeControl());
    expect([stateOf(box), ...tokensOf(box)]).toEqual(["OPEN", "Banana"]);
    await click(rowOf("Apple"));
    // "Banana" precedes "Apple" because it was ticked first. The finish event comes only with the
    // closing, hence the poll.
    await expect.poll(() => fired).toEqual(["+Banana", "-Date", "+Apple", "[Banana,Apple]"]);
  });

  it.each(["later", "at once"])(
    "stays open, with the focus on its row, when a listener renders it %s",
    async (when) => {
      const { box, fired, rowOf } = setUp();
      box.attachSelectionChange(() => {
        box.invalidate();
        // Renders while `followRow` is still firing the event, so the pressed row may be replaced
        // under it. The focus survives because `followRow` sets it before the listeners run.
        if (when === "at once") flush();
      });
      await click(box.getOpenArea());
      await expect.poll(() => stateOf(box)).toBe("OPEN");
      await click(rowOf("Apricot").getModeControl());
      flush();
      await keys("{ArrowDown} ");
      flush();
      await keys("{ArrowDown} ");
      expect([tokensOf(box), stateOf(box), fired.length]).toEqual([["Apricot", "Banana", "Date"], "OPEN", 3]);
      expect(document.activeElement).toBe(rowOf("Date").getDomRef());
      await click({ x: 600, y: 400 });
      await expect.poll(() => stateOf(box)).toBe("CLOSED");
    },
  );

  it("lets the arrow keys go on when the focused row's entry has gone", async () => {
    const { box, model } = bound(["a", "b", "c", "d"], []);
    await click(box.getOpenArea());
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    const rowOf = (key: string) => box.getListItem(box.getItemByKey(key))?.getDomRef();
    rowOf("b")?.focus();
    // "c" moves up into the second place, where the focused "b" was. Down must therefore reach "c"
    // and not skip to "d".
    model.setProperty("/items", [{ key: "a" }, { key: "c" }, { key: "d" }]);
    flush();
    await keys("{ArrowDown}");
    expect(document.activeElement).toBe(rowOf("c"));
    await keys(" ");
    expect(model.getProperty("/selected")).toEqual(["c"]);
  });

  it("keeps its filter, and a token its selection and focus, through a rendering", async () => {
    const { box } = setUp({ selectedKeys: ["Date"] });
    box.focus();
    await keys("b");
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    box.rerender();
    // Enter selects "Banana" only if the filter has outlived the rendering. With several rows
    // showing, `takeOverCandidate` would merely signal an error.
    await keys("{Enter}");
    expect(tokensOf(box)).toEqual(["Date", "Banana"]);
    await expect.poll(() => stateOf(box)).toBe("CLOSED");
    // The first Backspace selects the last token, "Banana", and the second deletes it. A selection
    // lost in between would leave both tokens.
    await keys("{Backspace}");
    box.rerender();
    await keys("{Backspace}");
    expect(tokensOf(box)).toEqual(["Date"]);
  });

  it("takes no tick once the box is disabled", async () => {
    const { box, fired, rowOf } = setUp();
    box.open();
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    box.setEnabled(false).rerender();
    await click(rowOf("Apple"));
    // Rules out just a "+", since a finish event, logged as "[]", does no harm here. The row must
    // be unticked as well: `followRow` takes the tick back.
    expect([box.getSelectedKeys(), rowOf("Apple").getSelected(), fired.join()]).toEqual([
      [],
      false,
      expect.not.stringContaining("+"),
    ]);
  });

  it("is entered with Down, where Enter never deselects, and left with Up", async () => {
    const { box, fired } = setUp();
    box.focus();
    await keys("ap");
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    expect(box.getKeys(box.getVisibleItems())).toEqual(["Apple", "Apricot"]);
    // Down enters the list at "Apple", then goes to "Apricot", which the first Enter selects. The
    // second Enter meets a selected row, where the Enter delegate marks the event and so prevents
    // a deselection.
    await keys("{ArrowDown}{ArrowDown}{Enter}{Enter}");
    await expect.poll(() => box.getVisibleItems()).toHaveLength(4);
    expect([box.getValue(), ...fired]).toEqual(["", "+Apricot"]);
    await keys("{ArrowUp}{ArrowUp}");
    expect(document.activeElement).toBe(box.getFocusDomRef());
  });

  it("fills the screen of a phone, and closes at a tap on its header", async () => {
    const frame = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    // Takes the classes from the frame's own loader, since only that copy of the library was
    // started for a phone.
    const box = new (frame.load("qel/m/MultiComboBox"))({ items: new (frame.load("qel/ui/core/Item"))({ key: "a" }) });
    box.placeAt("content");
    frame.core.applyChanges();
    await tap(box.getOpenArea());
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    await tap(box.getList()?.getItems()[0].getModeControl());
    await tap(box.getPicker()?.getCustomHeader());
    await expect.poll(() => box.isOpen()).toBe(false);
    expect(box.getSelectedKeys()).toEqual(["a"]);
  });
});

it("leaves the typing in its field on a phone, and offers what that has left", async () => {
  const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const items = TEXTS.map((text) => new (load("qel/ui/core/Item"))({ key: text, text }));
  const box = new (load("qel/m/MultiComboBox"))({ items }).placeAt("content");
  core.applyChanges();
  await tap(box.getFocusDomRef());
  await keys("apr");
  expect([box.getValue(), box.isOpen()]).toEqual(["apr", false]);
  await tap(box.getOpenArea());
  await expect.poll(() => stateOf(box)).toBe("OPEN");
  expect(box.getPicker()!.$("cont").text()).toBe("Apricot");
});

describe("the field of a multi-combo box", () => {
  it("refuses text that no item begins with, and takes only a single candidate", async () => {
    const { box, fired } = setUp();
    const flashes: boolean[] = [];
    box.addDelegate({ oninput: () => flashes.push(box.$().hasClass("qelMInputBaseError")) });
    box.focus();
    await keys("ax");
    // The second entry is true only because this delegate runs after the box's own input handler,
    // which has refused "ax" and set the error class by then.
    expect([box.getValue(), flashes]).toEqual(["a", [false, true]]);
    await keys("{Enter}");
    await expect.poll(() => box.isOpen() || box.$().hasClass("qelMInputBaseError")).toBe(false);
    // With a text in the field, `selectAll` leaves Ctrl+A to the browser, so "b" replaces the
    // selected "a".
    await keys("{Control>}a{/Control}b{Enter}");
    await expect.poll(() => fired).toEqual(["[]", "+Banana", "[Banana]"]);
  });

  it("selects nothing with Enter after Escape, although the list for the former text is still closing", async () => {
    const { box, fired } = setUp();
    box.focus();
    await keys("b");
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    await keys("{Escape}{Enter}");
    // On a slow machine, the list has closed by now, and the event that it fires has no items.
    expect([box.getSelectedKeys(), fired.filter((event) => event !== "[]")]).toEqual([[], []]);
  });

  it("takes one entry after the other, although the list for the former one is still closing", async () => {
    const { box } = setUp();
    box.focus();
    await keys("b");
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    // Sends both keys in one go, without waiting for the list to close: "d" must filter and reopen
    // a list that was showing "Banana".
    await keys("{Enter}d");
    await expect.poll(() => [stateOf(box), ...box.getKeys(box.getVisibleItems())]).toEqual(["OPEN", "Date"]);
    await keys("{Enter}");
    expect(box.getSelectedKeys()).toEqual(["Banana", "Date"]);
  });

  it("does not bring a text back that a click in the list has cleared", async () => {
    const { box, rowOf } = setUp();
    box.focus();
    await keys("b");
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    await click(rowOf("Banana").getModeControl());
    box.focus();
    // No item begins with "x", so `refuse` restores `_sOldValue`. That must be empty by now, or
    // the "b" would return.
    await keys("x");
    expect([box.getValue(), ...tokensOf(box)]).toEqual(["", "Banana"]);
  });

  it("offers the unselected texts with Down and Up", async () => {
    const { box, fired } = setUp({ selectedKeys: ["Apple"] });
    box.focus();
    // Down offers "Apricot", "Banana" and "Date", and the fourth press stays at "Date". Up then
    // goes back to "Banana", which Enter selects.
    await keys("{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}{ArrowUp}{Enter}");
    expect(fired).toEqual(["+Banana", "[Apple,Banana]"]);
  });

  it("deselects the items of tokens that the user deletes", async () => {
    const { box, fired, rowOf } = setUp({ selectedKeys: ["Apple", "Banana", "Date"] });
    await click(box._getTokenByItem(box.getItemByKey("Apple"))?._deleteIcon);
    box.focus();
    // The left arrow goes to the tokens and the right one returns to the field. There the first
    // Backspace selects "Date", and the second deletes it.
    await keys("{ArrowLeft}{ArrowRight}{Backspace}{Backspace}");
    expect(document.activeElement).toBe(box.getFocusDomRef());
    await keys("{Control>}a{/Control}{Delete}");
    expect(fired).toEqual(["-Apple", "[Banana,Date]", "-Date", "[Banana]", "-Banana", "[]"]);
    expect([rowOf("Date").getSelected(), box.hasStyleClass("qelMMultiComboBoxHasToken")]).toEqual([false, false]);
  });

  it("keeps room for four letters however many tokens there are", () => {
    const { box } = setUp({ width: "200px", selectedKeys: TEXTS });
    const [border, field] = ["border", "inner"].map((part) => boxOf(box.getDomRef(part)));
    // When the tokens need more than the room left, `shareWidth` falls back on its least input
    // width and lets them scroll.
    expect(field.width).toBeGreaterThan(86);
    expect(field.right).toBeCloseTo(border.right - 1, 0);
  });
});

describe("selecting in a multi-combo box by program", () => {
  it("fires nothing, and keeps keys without an item out of the property", () => {
    const warnings = logged("warning");
    const { box, fired } = setUp();
    box.setSelectedKeys(["Date", "Fig", "Apple"]);
    // `getSelectedKeys` appends the pending "Fig" to the keys of the selected items. The property
    // is not bound here, so `storeKeys` leaves "Fig" out.
    expect([box.getSelectedKeys().join(), box.getProperty("selectedKeys")]).toEqual([
      "Date,Apple,Fig",
      ["Date", "Apple"],
    ]);
    expect(box.getKeys(box.removeSelectedKeys(["Banana", "Date"]))).toEqual(["Banana", "Date"]);
    box.addItem(new Item({ key: "Fig", text: "Fig" }));
    expect(tokensOf(box)).toEqual(["Apple", "Fig"]);
    owned(box.removeItem(0)!);
    expect(tokensOf(render(box.clone()))).toEqual(["Fig"]);
    // "Apple" has been removed, so the first item is now "Apricot". The id "nobody" resolves to no
    // item and is dropped.
    box.setSelectedItems([box.getItems()[0].getId(), "nobody"]);
    // Spreads the events and warnings into the same list, so that a single one of either would
    // fail the comparison.
    expect([...tokensOf(box), ...fired, ...warnings]).toEqual(["Apricot"]);
  });

  it("measures no more often for many tokens than for few", () => {
    const measure = vi.spyOn(Element.prototype, "scrollWidth", "get");
    const [few, many] = [20, 60].map((count) => {
      const all = Array.from({ length: count }, (_, index) => `key${index}`);
      const { box } = bound(all, []);
      // Forgets the measuring of the first rendering, so that only selecting and deselecting
      // count. One measurement per token would make the second count about three times the first.
      measure.mockClear();
      tokensOf(box.setSelectedKeys(all));
      tokensOf(box.setSelectedKeys([]));
      return measure.mock.calls.length;
    });
    expect(many).toBeLessThanOrEqual(few);
  });

  it("follows its keys when bound items are replaced", () => {
    const { box, model } = bound(["a", "b", "c"], ["a", "c"]);
    model.setProperty("/items", [{ key: "b" }, { key: "c" }]);
    expect(tokensOf(box)).toEqual(["c"]);
    // "a" became pending when its item went, and is selected again after the surviving "c", hence
    // the token order "c", "a". The model keeps "a", "c", because `resolvePending` does not write
    // back.
    model.setProperty("/items", [{ key: "c" }, { key: "b" }, { key: "a" }]);
    expect([tokensOf(box), model.getProperty("/selected")]).toEqual([
      ["c", "a"],
      ["a", "c"],
    ]);
  });

  it("tells a model of many keys once", () => {
    const many = Array.from({ length: 1000 }, (_, index) => `key ${index}`);
    const { box, model } = bound(many, []);
    let changes = 0;
    // Listens only after the box is set up, so its initial settings do not count. `inBatch` then
    // stores the keys once, after the last item, where 1000 single additions would store them 1000
    // times.
    box.attachEvent("_change", () => changes++);
    box.setSelectedKeys(many);
    expect([changes, model.getProperty("/selected"), tokensOf(box).length]).toEqual([1, many, 1000]);
  });
});
