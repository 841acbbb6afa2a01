/*
 * Drags and taps on a phone-sized frame to check when the swipe content of a list comes in over a
 * row, whose row it belongs to, and when it goes. The classes are loaded from the frame, and
 * changes to controls or data show in the page after applyChanges. Some checks deliberately come
 * before that call, because the content must react to new data at once. A negative x drags to the
 * left. Leaving takes a short fade, so the button may still be in the page after the list has let
 * go of its swiped item.
 */
import { describe, expect, it, vi } from "vitest";
import { commands } from "vitest/browser";
import { bootFrame, type FrameOptions } from "../../../test/support/frame";
import { boxOf, centreOf, finger, tap } from "../../../test/support/input";
import type { SettingsOf } from "../../base/classes";

/**
 * Builds a list of two active rows, A and B, with a Delete button as swipe content, and renders
 * it. The given settings are spread first, so they can add properties but not replace the header,
 * the items or the content. The given config comes last and may override libs.
 */
async function swipableList(settings: SettingsOf<"qel.m.List"> = {}, config: FrameOptions["config"] = {}) {
  const frame = await bootFrame({ device: "phone", config: { libs: "qel.m", ...config } });
  const [List, Item, Button] = [
    frame.load("qel/m/List"),
    frame.load("qel/m/StandardListItem"),
    frame.load("qel/m/Button"),
  ];
  const items = ["A", "B"].map((title) => new Item({ title, type: "Active" }));
  const button = new Button({ text: "Delete" });
  const list = new List({ ...settings, headerText: "Head", items: [...items], swipeContent: button }).placeAt(
    "content",
  );
  frame.core.applyChanges();
  return { frame, list, items, button };
}

describe("the swipe content", () => {
  it("comes in over the row, changes without the list, and goes with its rendering", async () => {
    const { frame, list, items, button } = await swipableList();
    const root = list.getDomRef();
    await finger.drag(items[1], { x: -80 });
    // Has no effect, because a list takes no second swipe while its content is shown. The swiped
    // item therefore stays B.
    await finger.drag(items[0], { x: -80 });
    expect(list.getSwipedItem()?.getId()).toBe(items[1].getId());
    expect(button.$().parent(".qelMListSwp.qelMListSwpInAnim").offset()?.top).toBe(items[1].$().offset()?.top);

    // Changing the type makes the button render again inside its box. The root node compared below
    // shows that the list itself is not rendered for that.
    button.setType("Reject").attachPress(() => list.getSwipedItem()?.destroy());
    frame.core.applyChanges();
    expect(list.getDomRef()).toBe(root);
    await tap(button);
    frame.core.applyChanges();
    expect([list.getItems().length, list.getSwipedItem(), button.getDomRef()]).toEqual([1, null, null]);
  });

  it.each<[string, boolean, (entries: { title: string }[]) => { title: string }[]]>([
    ["deletes", true, (entries) => entries.slice(1)],
    ["replaces", true, (entries) => entries.with(0, { title: "other" })],
    ["deletes", false, (entries) => entries.slice(1)],
  ])("goes at once when its button %s the entry (growing: %s)", async (_kind, growing, change) => {
    const { frame, list, items, button } = await swipableList({ growing });
    // The titles are equal, so after the first entry is deleted the row at /0 looks just as
    // before. The list has to notice that the entry is another one, not compare texts.
    const model = new (frame.load("qel/ui/model/json/JSONModel"))([{ title: "A" }, { title: "A" }, { title: "A" }]);
    list.bindItems("/", items[0].clone().bindProperty("title", "title")).setModel(model);
    frame.core.applyChanges();
    const press = vi.fn(() => {
      model.setData(change(model.getData()));
      // Read inside the press handler, right after the data changed and before anything is
      // rendered. The list has already let go of the item, while the button is still in the page
      // during the fade and is made inert against a further tap.
      return [list.getSwipedItem(), button.getDomRef()?.inert];
    });
    button.attachPress(press);
    await finger.drag(list.getItems()[0], { x: -80 });
    await tap(button);
    // Comparing the results also proves that the handler ran exactly once and did not throw.
    expect(press.mock.results).toEqual([{ type: "return", value: [null, true] }]);
  });

  it.each([true, false])(
    "acts on the entry that was swiped, or on none, when others move (growing: %s)",
    async (growing) => {
      const { frame, list, items, button } = await swipableList({ growing });
      const trees = [1, 2, 3].map((id) => ({ id, title: `Tree ${id}` }));
      const model = new (frame.load("qel/ui/model/json/JSONModel"))(trees);
      list.bindItems("/", items[0].clone().bindProperty("title", "title")).setModel(model);
      frame.core.applyChanges();
      const swiped = () => list.getSwipedItem()?.getBindingContext()?.getProperty("id");
      await finger.drag(list.getItems()[1], { x: -80 });
      // The clones are new objects with the same data, so the row must be recognised by what its
      // entry holds, not by object identity.
      model.setData(structuredClone(trees));
      frame.core.applyChanges();
      expect([swiped(), button.getDomRef()?.isConnected]).toEqual([2, true]);

      // The new entry pushes Tree 2 from index 1 to index 2. The swiped item has to follow it,
      // even before the changes are applied.
      model.setData([{ id: 4, title: "New" }, ...structuredClone(trees)]);
      expect(swiped()).toBe(2);
      const press = vi.fn();
      // The finger goes down while Tree 2 exists and comes up after it has been removed. The press
      // must then be dropped, since it would otherwise act on a neighbouring entry.
      await finger.down(button.attachPress(press));
      model.setData(trees.toSpliced(1, 1));
      await finger.up();
      expect([swiped(), press.mock.calls]).toEqual([undefined, []]);
    },
  );

  it("stays over its row when new data makes the one above higher", async () => {
    const { frame, list, items, button } = await swipableList({ growing: true });
    const model = new (frame.load("qel/ui/model/json/JSONModel"))([{ title: "A" }, { title: "B" }]);
    // The description is bound to text, which neither entry has yet. Setting it later makes the
    // first row higher and pushes the swiped row down.
    const template = items[0].clone().bindProperty("title", "title").bindProperty("description", "text");
    list.bindItems("/", template).setModel(model);
    frame.core.applyChanges();
    const [above, row] = list.getItems();
    await finger.drag(row, { x: -80 });
    const height = boxOf(above).height;
    model.setProperty("/0/text", "late");
    // Waits until the upper row has really grown. Otherwise the next check could pass on the old
    // layout, before the box had any reason to move.
    await expect.poll(() => boxOf(above).height).toBeGreaterThan(height);
    await expect.poll(() => boxOf(button.$().parent()[0]).top).toBe(boxOf(row).top);
  });

  it.each(["update", "rendering"])("leaves no press to the row when an %s has just closed it", async (cause) => {
    const itemPress = vi.fn();
    const { frame, list, items, button } = await swipableList({ itemPress });
    const model = new (frame.load("qel/ui/model/json/JSONModel"))([{ title: "A" }, { title: "B" }]);
    list.bindItems("/", items[0].clone().bindProperty("title", "title")).setModel(model);
    frame.core.applyChanges();
    await finger.drag(list.getItems()[0], { x: -80 });
    const tapLate = commands.lateTap(200, centreOf(button));
    // Lets one task pass, so that the tap is on its way before the page is blocked.
    await new Promise((resolve) => setTimeout(resolve));
    const start = performance.now();
    // Keeps the page busy, so that a tap coming in meanwhile is handled only after the lines below
    // have closed the content. It was aimed at the button, and the row beneath must not get it.
    while (performance.now() - start < 600);
    if (cause === "update") model.setData([{ title: "A" }, { title: "C" }]);
    else list.invalidate();
    frame.core.applyChanges();
    await tapLate;
    // A row reports its press after a zero delay.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect([list.getSwipedItem(), itemPress.mock.calls]).toEqual([null, []]);
  });

  it("comes in over the list's own rows only, not the growing trigger or the row of an inner list", async () => {
    // With two entries and a threshold of 1, one row is shown and the growing trigger stays
    // beneath it.
    const { frame, list, items } = await swipableList({ growing: true, growingThreshold: 1 });
    const inner = new (frame.load("qel/m/List"))({ items: items[0].clone() });
    const template = new (frame.load("qel/m/CustomListItem"))({ content: inner });
    list.bindItems("/", template).setModel(new (frame.load("qel/ui/model/json/JSONModel"))([{}, {}]));
    frame.core.applyChanges();
    await finger.drag(list.getDomRef("trigger"), { x: -80 });
    expect(list.getSwipedItem()?.getId()).toBeUndefined();
    // The touched control may lie deep inside the row. The search climbs its parents until it
    // meets an item of the outer list, which is the one expected here.
    await finger.drag(list.getItems()[0], { x: -80 });
    expect(list.getSwipedItem()?.getId()).toBe(list.getItems()[0].getId());
  });

  it("takes the swipe from whatever is around the list", async () => {
    const { frame, list, items } = await swipableList({ swipeDirection: "RightToLeft" });
    const swipes: string[] = [];
    const box = new (frame.load("qel/m/VBox"))({ items: list }).placeAt("content");
    box.addEventDelegate({ onswipeleft: () => swipes.push("left"), onswiperight: () => swipes.push("right") });
    frame.core.applyChanges();
    // The list answers only to the left, so this swipe passes through to the box around it. The
    // next one is claimed and stopped by the list, which is why the box records no "left".
    await finger.drag(items[0], { x: 80 });
    await finger.drag(items[0], { x: -80 });
    expect([swipes, list.getSwipedItem()?.getId()]).toEqual([["right"], items[0].getId()]);
  });

  it("is dismissed by a tap elsewhere, which presses no row", async () => {
    const itemPress = vi.fn();
    const { list, items, button } = await swipableList({ itemPress });
    await finger.drag(items[1], { x: 80 });
    // Row A is active and would normally report a press. The tap handler of the box stops the
    // event inside the list, so the tap just dismisses the content.
    await tap(items[0]);
    expect(list.getSwipedItem()).toBeNull();
    // The button leaves the page only after the fade, hence the polling.
    await expect.poll(() => button.getDomRef()).toBeNull();
    expect(itemPress).not.toHaveBeenCalled();
    expect(items[0].getDomRef()).not.toHaveClass("qelMLIBActive");
  });

  it("comes in for the row whose pop-in is swiped", async () => {
    const { frame, list, button } = await swipableList();
    const [Column, Text] = [frame.load("qel/m/Column"), frame.load("qel/m/Text")];
    const row = new (frame.load("qel/m/ColumnListItem"))({ cells: [new Text({ text: "a" }), new Text({ text: "b" })] });
    // On a phone the second column has no room, so its cell moves to a pop-in, whose element is
    // separate from the main row but belongs to the same item.
    const columns = [new Column(), new Column({ minScreenWidth: "Tablet", demandPopin: true })];
    const table = new (frame.load("qel/m/Table"))({ columns, items: [row], swipeContent: button }).placeAt("content");
    // Comes after the table has taken over the button, so that the button is not destroyed
    // together with the list.
    list.destroy();
    frame.core.applyChanges();
    await finger.drag(row.$Popin()[0], { x: -80 });
    expect(table.getSwipedItem()?.getId()).toBe(row.getId());
  });

  it("goes when all popovers are closed", async () => {
    const { frame, list, items } = await swipableList();
    const InstanceManager = frame.load("qel/m/InstanceManager");
    await finger.drag(items[0], { x: -80 });
    // While its content is shown, the list is registered as an open popover. That is how closing
    // the popovers reaches it.
    expect(InstanceManager.hasOpenPopover()).toBe(true);
    InstanceManager.closeAllPopovers();
    expect([list.getSwipedItem(), InstanceManager.hasOpenPopover()]).toEqual([null, false]);
  });

  // LeftToRight follows the reading direction. In a right-to-left page it means a drag to the
  // left, hence forward is -80 there.
  it.each([
    ["false", 80],
    ["true", -80],
  ])("answers only the chosen direction (rtl: %s), and a listener may prevent it", async (rtl, forward) => {
    const swipe = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
    const { list, items } = await swipableList({ swipeDirection: "LeftToRight", swipe }, { rtl });
    await finger.drag(items[0], { x: -forward });
    expect(swipe).not.toHaveBeenCalled();
    await finger.drag(items[0], { x: forward });
    // The one call comes from the second drag. Since the listener prevents the default, the
    // content does not come in.
    expect([swipe.mock.calls.length, list.getSwipedItem()]).toEqual([1, null]);
  });
});
