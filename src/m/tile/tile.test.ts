/*
 * Drives tile containers by mouse, finger and keys, and checks order, focus, pages and events as a
 * user would meet them. The desktop tests share a helper that renders a container of fixed size,
 * so expected indices follow from pages of three by two tiles. Changes to tiles take effect in the
 * page with a rendering, which flush brings about at once, while results that depend on a
 * transition or a timer are polled for. The phone tests boot a frame of their own.
 */
import { expect, it, vi } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, centreOf, click, finger, focusedText, keys, mouse } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import Item from "../../core/items/Item";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import Input from "../input/Input";
import Select from "../select/Select";
import CustomTile from "./CustomTile";
import StandardTile from "./StandardTile";
import TileContainer from "./TileContainer";

/** Three columns and two rows to a page. */
function create(count: number, editable = false) {
  // The title is the tile's first index and stays with it, so order() shows where each tile has
  // gone.
  const tiles = Array.from({ length: count }, (_, index) => owned(new StandardTile({ title: String(index) })));
  // With 64 pixels kept free at both sides, 780 - 128 = 652 leaves room for three cells of 208.
  const container = render(new TileContainer({ tiles, editable, allowAdd: true }), "width: 780px; height: 530px");
  const shown = () => container.$("cnt").children().toArray();
  const order = () => Array.from(shown(), (node) => node.textContent).join(" ");
  return { container, tiles, shown, order };
}

it("lays tiles out on pages, which the buttons and a swipe turn without pressing a tile", async () => {
  const { container, tiles } = create(14);
  const pressed = recordEvents(tiles[7], "press");
  const buttons = () => ["left", "right"].filter((side) => container.$(`${side}scroller`).is(":visible"));
  // Fourteen tiles at six to a page make three pages. The first has no page before it, hence the
  // right button alone.
  expect([container._iMaxTiles, container.$("pager").children().length, buttons()]).toEqual([6, 3, ["right"]]);
  // Index 7 is on the second page, in column 7 % 3 = 1 and row 2 - 1 * 2 = 0, so its x is one
  // page, the offset and one cell.
  expect(tiles[7]._oPosition).toEqual({ x: 780 + container._iOffsetX + 208, y: container._iOffsetY });

  await click(container.getDomRef("rightscroller"));
  expect([container.getPageFirstTileIndex(), buttons()]).toEqual([6, ["left", "right"]]);
  await click(tiles[7]);
  // A pull of 80 pixels is beyond the 50 that turn a page. It starts on a tile, yet the count of
  // presses stays at the one from the click before.
  await mouse.drag(tiles[7], { x: -80 });
  expect([container.getPageFirstTileIndex(), buttons(), pressed.length]).toEqual([12, ["left"], 1]);

  // With no pages left, the pager is emptied and both buttons are hidden, including the left one
  // that was showing.
  container.removeAllTiles();
  expect([container.$("pager").children().length, buttons()]).toEqual([0, []]);
});

it("adds, moves and removes tiles without rendering the others, and keeps their ARIA positions", () => {
  const infos = logged("info");
  const { container, tiles, shown, order } = create(4);
  const untouched = tiles[1].getDomRef();
  // The order goes from "0 new 1 2 3" to "new 1 0 2 3", as the string "0" counts as an index. No
  // tile has index 7, so the last move just logs.
  container
    .insertTile(new StandardTile({ title: "new" }), 1)
    .moveTile("0", 2)
    .moveTile(7, 0);
  container.removeTile(tiles[2].getId());
  tiles[3].destroy(true);
  flush();
  // The node taken before the changes is still in the document, which shows that its tile was not
  // rendered anew.
  expect([order(), untouched?.isConnected, infos.at(-1)]).toEqual(["new 1 0", true, "No Tile to move"]);
  expect(shown().map((node) => `${node.ariaPosInSet}/${node.ariaSetSize}`)).toEqual(["1/3", "2/3", "3/3"]);
  expect(shown().filter((node) => node.tabIndex === 0)).toHaveLength(1);
});

it("lays a binding's tiles out once, and stays on its page", () => {
  const { container } = create(0);
  const rows = (length: number) => Array.from({ length }, () => ({}));
  const model = new JSONModel(rows(20));
  // Twenty rows fill four pages, and scrollRight goes to the second, which starts at index 6.
  container.setModel(model).bindAggregation("tiles", "/", owned(new StandardTile())).scrollRight();
  const layout = vi.spyOn(container, "_updateTilePositions");
  model.setData(rows(9));
  // Nine rows still need two pages, so index 6 remains a valid page start. The spy was set after
  // the first binding and counts the new data alone.
  expect([layout.mock.calls.length, container._iPages, container.getPageFirstTileIndex()]).toEqual([1, 2, 6]);
});

it("has its tiles in place as soon as it is rendered again, although a hook measures them meanwhile", () => {
  const { container, tiles } = create(4);
  const measure = () => tiles.map((tile) => boxOf(tile).left);
  const places = measure();
  // Reading a box forces the browser to lay out the page in the middle of the rendering. Tiles not
  // yet in place would then slide from a wrong position, and the measurement after flush would
  // differ.
  tiles[0].addEventDelegate({ onAfterRendering: () => void measure() });
  container.invalidate();
  flush();
  expect(measure()).toEqual(places);
});

it("keeps a picker open in a tile that makes room for a new one", async () => {
  const { container } = create(1);
  const select = new Select({ items: [new Item({ key: "a" })] });
  container.addTile(new CustomTile({ content: select }));
  flush();
  await click(select);
  await expect.poll(() => select.isOpen()).toBe(true);
  container.insertTile(new StandardTile({ title: "new" }), 0);
  // The new tile shifts the select's tile from index 1 to 2. The wait leaves time for that shift
  // to close the picker, if it were to do so.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(select.isOpen()).toBe(true);
});

it.each(["mark", "key"])("a bound tile is deleted by its %s, and then its entry", async (way) => {
  const { container, order } = create(0, true);
  const model = new JSONModel([{ name: "a" }, { name: "b" }, { name: "c" }]);
  container.setModel(model).bindAggregation("tiles", "/", owned(new StandardTile({ title: "{name}" })));
  const [first] = container.getTiles();
  first.focus();
  await (way === "mark" ? click(first.getDomRef("remove")) : keys("{Delete}"));
  // The entry goes from the model only after its tile has gone, so the update must not take away a
  // second tile.
  model.setData([{ name: "b" }, { name: "c" }]);
  expect(order()).toBe("b c");

  const [deleted] = container.getTiles();
  // deleteTile returns the container, so it is the container that is destroyed here, and the
  // deleted tile has to go with it.
  container.deleteTile(deleted).destroy();
  expect(deleted.bIsDestroyed).toBe(true);
});

it("lays out tiles that arrive, and turns the page, while it is hidden", async () => {
  const { container, tiles } = create(8);
  const box = container.$().parent()[0];
  const isInView = (tile: StandardTile) =>
    tile.$().css("visibility") === "visible" && boxOf(tile).left > 0 && boxOf(tile).right < 780;
  // Runs the timers that the rendering has set before real time resumes, so that none of them is
  // left to lay out the late tile by chance.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  container.rerender();
  vi.runOnlyPendingTimers();
  vi.useRealTimers();

  const late = new StandardTile();
  // The second change builds on the first: with the late tile at index 1, tiles[7] is at index 8,
  // on the same page as index 7.
  for (const [change, expected] of [
    [() => container.insertTile(late, 1), late],
    [() => container.scrollIntoView(7), tiles[7]],
  ] as const) {
    box.hidden = true;
    change();
    box.hidden = false;
    await expect.poll(() => isInView(expected)).toBe(true);
  }
});

it("lays out tiles that were all invisible, and the arrow keys pass over one that still is", async () => {
  const { container } = create(0);
  // The faked timers are not advanced before the first check, so the layout seen there cannot have
  // waited for one.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const tiles = ["a", "b", "c", "d"].map((title) => new StandardTile({ title, visible: false }));
  for (const tile of tiles) container.addTile(tile);
  for (const tile of [tiles[0], tiles[2]]) tile.setVisible(true);
  flush();
  // The hidden tile "b" keeps its cell, which puts "c" two cells from the start rather than one.
  expect([container._iPages, tiles[2]._oPosition?.x]).toEqual([1, container._iOffsetX + 2 * 208]);
  vi.useRealTimers();
  tiles[0].focus();
  await keys("{ArrowRight}");
  expect(focusedText()).toBe("c");
});

it("stays a tab stop while tiles are hidden and shown, and Delete leaves the focus on a visible one", async () => {
  const { container, tiles, shown } = create(3, true);
  // Collects the titles of the tiles that the Tab key can reach.
  const stops = () => shown().flatMap((node) => (node.tabIndex === 0 ? node.textContent : []));
  // The stop passes on when its tile is hidden, and vanishes with the last visible tile. In the
  // final step tile 0 comes back, but tile 2 keeps the stop it already has.
  for (const [visible, expected] of [
    ["1 2", ["1"]],
    ["", []],
    ["2", ["2"]],
    ["0 2", ["2"]],
  ] as const) {
    for (const tile of tiles) tile.setVisible(visible.includes(tile.getTitle()));
    flush();
    expect(stops()).toEqual(expected);
  }
  tiles[0].focus();
  // Tile 1 is still hidden, so the focus passes over it to tile 2.
  await keys("{Delete}");
  expect([container.getTiles().length, focusedText()]).toEqual([2, "2"]);
});

it("lets the user select the text of a field in a tile", async () => {
  const field = new Input({ value: "old" });
  create(2).container.addTile(new CustomTile({ content: field }));
  field.focus();
  // The value is just "new" only if Ctrl+A reached the field and selected "old", which the typing
  // then replaced.
  await keys("{Control>}a{/Control}new");
  expect(field.getValue()).toBe("new");
});

it("keeps the focus in a tile that is moved, and the page through a rendering", async () => {
  const { container } = create(8);
  const field = new Input();
  container.insertTile(new CustomTile({ content: field }), 1);
  field.focus();
  await keys("a");
  container.moveTile(1, 0);
  // This letter reaches the field only if the move has left the focus there.
  await keys("b");
  // The focused field is on the first page and the view on the second. When the rendering gives
  // the field its focus back, that must not turn the page.
  container.scrollRight().rerender();
  expect([field.getValue(), container.getPageFirstTileIndex()]).toEqual(["ab", 6]);
});

it("Delete removes the focused tile after others have come and gone", async () => {
  const { container, tiles, order } = create(4, true);
  tiles[1].focus();
  // Moves the focused tile from index 1 to 2, so Delete must go by its new index.
  container.insertTile(new StandardTile({ title: "new" }), 0);
  await keys("{Delete}");
  expect(order()).toBe("new 0 2 3");
  // The first Delete left the focus on tile 2. Without "new" it is at index 1, and the next Delete
  // has to find it there.
  container.removeTile(0);
  await keys("{Delete}");
  expect(order()).toBe("0 3");
});

it("in edit mode drags a tile to the next page, deletes another and asks for a new one", async () => {
  const { container, tiles, order } = create(8, true);
  const fired = recordEvents(container, "tileMove", "tileDelete", "tileAdd");
  const { x, y } = centreOf(tiles[2]);
  await click(tiles[0].getDomRef("remove"));
  // Tile 3 slides into the place that tile 2 had, and the drag may start only when it has arrived.
  await expect.poll(() => centreOf(tiles[3]).x).toBe(x);
  await mouse.down({ x, y });
  await mouse.move({ x: x + 100, y });
  await mouse.up();
  await click(container.getDomRef("add"));

  // The drag starts in the third column and turns the page at the right side. That cell would be 6
  // + 2 = 8, but with seven tiles the last index, 6, is the limit.
  expect([order(), container.getPageFirstTileIndex()]).toEqual(["1 2 4 5 6 7 3", 6]);
  expect(fired.map(([name, { newIndex }]) => [name, newIndex])).toEqual([
    ["tileDelete", undefined],
    ["tileMove", 6],
    ["tileAdd", undefined],
  ]);
});

it("moves a bound tile to where it is dropped, although new data comes just before", async () => {
  const model = new JSONModel([{ name: "a" }, { name: "b" }, { name: "c" }]);
  const tiles = { path: "/", template: new StandardTile({ title: "{name}" }) };
  const container = render(new TileContainer({ models: model, tiles, editable: true }), "width: 780px; height: 530px");
  const fired = recordEvents(container, "tileMove");
  const { x, y } = centreOf(container.getTiles()[0]);
  await mouse.down({ x, y });
  await mouse.move({ x: x + 210, y });
  // The new data puts "a" back at index 0 in mid-drag. Release repeats the last move, so the tile
  // still ends one cell further, at index 1.
  model.setData([{ name: "a" }, { name: "b" }, { name: "new" }]);
  await mouse.up();
  expect(fired.map(([, { newIndex }]) => newIndex)).toEqual([1]);
});

// Eight tiles, six to a page. In the first case the second Down would lead from 4 to 7, on the
// next page, so the focus stays. In the last case nothing happens, because the container is not in
// edit mode.
it.each([
  [0, "{ArrowRight}{ArrowDown}{ArrowDown}", "4"],
  [4, "{Home}", "3"],
  [1, "{End}{ArrowUp}", "2"],
  [5, "{ArrowRight}", "6"],
  [1, "{Control>}{End}{End}{/Control}", "7"],
  [7, "{Control>}{Home}{Home}{/Control}", "0"],
  [4, "{PageDown}{PageUp}", "1"],
  [1, "{Delete}{Control>}{ArrowRight}{/Control}", "1"],
])("from tile %i the keys %s lead to tile %s", async (start, pressed, target) => {
  const { tiles } = create(8);
  tiles[start].focus();
  await keys(pressed);
  // An arrow key that turns the page, as from 5 to 6, moves the focus only after the turn.
  await expect.poll(focusedText).toBe(target);
});

it("moves and deletes by keys, and stays one tab stop", async () => {
  const { container, shown, order } = create(2, true);
  const inner = new Button({ text: "in" });
  const after = render(new Button({ text: "after" }));
  container.addTile(new CustomTile({ content: inner }));
  shown()[2].focus();
  // Ctrl and Left move the third tile to the middle. Tab then goes to the button inside it, since
  // the elements of the focused tile can be reached too.
  await keys("{Control>}{ArrowLeft}{/Control}{Tab}");
  expect([order(), document.activeElement]).toEqual(["0 in 1", inner.getDomRef()]);

  // End leads to tile "1", now the last. Its deletion leaves no tile after it, so the focus and
  // the tab stop go back to the one before.
  await keys("{End}{Delete}");
  expect(shown().map((node) => node.tabIndex)).toEqual([-1, 0]);
  // Once the last tile is gone, the focus leaves the container for the next element that Tab can
  // reach.
  await keys("{Delete}{Delete}");
  expect(document.activeElement).toBe(after.getDomRef());
});

it("on a phone that writes from right to left, a swipe to the right shows the next page", async () => {
  const frame = await bootFrame({ device: "phone", query: "?qel-ui-rtl=true" });
  const tiles = Array.from({ length: 6 }, () => new (frame.load("qel/m/StandardTile"))());
  const container = new (frame.load("qel/m/TileContainer"))({ tiles, height: "400px" }).placeAt("content");
  const leftOf = (index: number) => tiles[index].getDomRef()?.getBoundingClientRect().left;
  // Tile 1 lies to the left of tile 0, by 188 - 36 = 152 pixels, which is one cell.
  await expect.poll(() => [container._iPages, leftOf(0), leftOf(1)]).toEqual([2, 188, 36]);
  await finger.drag({ x: 100, y: 100 }, { x: 150 });
  // Tile 4 is the first of the second page, so it takes the place where tile 0 was.
  await expect.poll(() => leftOf(4)).toBe(188);
});

it("on a phone a finger drags a tile in edit mode", async () => {
  const frame = await bootFrame({ device: "phone" });
  const tiles = Array.from({ length: 4 }, () => new (frame.load("qel/m/StandardTile"))());
  const container = new (frame.load("qel/m/TileContainer"))({ tiles, height: "400px", editable: true });
  container.placeAt("content");
  await expect.poll(() => container._iMaxTiles).toBe(4);
  // Four tiles to a page stand two by two. The drag goes one column across and one row down, to
  // index 1 * 2 + 1 = 3.
  await finger.drag(tiles[0], { x: 150, y: 170 });
  expect(container.indexOfTile(tiles[0])).toBe(3);
});
