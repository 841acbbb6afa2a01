/*
 * Runs menus in a real browser page with keyboard, mouse and finger, and checks what is
 * highlighted, open, focused and chosen. Most cases go through `open`, which places a menu at a
 * newly rendered field and logs selections; `openTree` builds on it with two nested submenus. The
 * tablet and phone cases boot a frame and load the menu classes inside it. A result that follows
 * after a delay is polled, while a plain `expect` right after an action also shows that the effect
 * is immediate.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, finger, keys, mouse, tap } from "../../../test/support/input";
import { owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import { Field } from "../../core/fixtures/controls";
import Button from "../../m/button/Button";
import JSONModel from "../../model/json/JSONModel";
import Float from "../../model/type/Float";
import { createEvent } from "../../platform/dom";
import Menu from "./Menu";
import MenuItem from "./MenuItem";
import type MenuItemBase from "./MenuItemBase";
import MenuTextFieldItem from "./MenuTextFieldItem";

/**
 * The mouse is parked here before each test, because its position outlasts a test and could
 * otherwise highlight an item of the next menu.
 */
const AWAY = { x: 900, y: 700 };

const item = (text: string, settings?: SettingsOf<"qel.ui.unified.MenuItem">) => new MenuItem({ text, ...settings });
/**
 * Makes one item per character, so "abc" gives three items.
 */
const itemsOf = (texts: string) => texts.split("").map((text) => item(text));
/**
 * Joins the texts of all highlighted rows, so a result of one letter also proves that no second
 * row is highlighted. Without a highlight it is the empty string.
 */
const highlighted = (menu: Menu) => menu.$().find(".qelUiMnuItmHov").text();

/**
 * Each entry of `chosen` pairs the item with the element that had the focus while the event fired,
 * which shows whether the focus had moved back by then. The listener sits on the root menu and
 * also receives choices made in submenus. Settings come after `items` and can replace them, for
 * example with a binding.
 */
function open(items: MenuItemBase[], settings?: SettingsOf<"qel.ui.unified.Menu">) {
  const opener = render(new Field());
  const menu = owned(new Menu({ items, ...settings }));
  const chosen: [MenuItemBase, Element | null][] = [];
  menu.attachItemSelect((event) => chosen.push([event.getParameter("item"), document.activeElement]));
  menu.open(false, opener, "begin top", "begin bottom", opener);
  return { menu, opener, chosen };
}

/**
 * The tree is Outer > Inner > Leaf, with Plain and the disabled Off beside Outer, and Other beside
 * Inner.
 */
function openTree() {
  const leaf = item("Leaf");
  const third = new Menu({ items: [leaf] });
  const second = new Menu({ items: [item("Inner", { submenu: third }), item("Other")] });
  const opened = open([item("Outer", { submenu: second }), item("Plain"), item("Off", { enabled: false })]);
  return {
    ...opened,
    second,
    third,
    leaf,
    // Counts the menus that have a DOM node at the time of the call: 1 is the root alone, 3 the
    // whole tree.
    openOnes: () => [opened.menu, second, third].filter((each) => each.getDomRef()).length,
  };
}

beforeEach(() => mouse.move(AWAY));

describe("keyboard", () => {
  // With b hidden and c and h disabled, the keys can reach a, d, e, f and g. The arrows skip the
  // others and wrap at the ends. A page of 5 from no highlight lands on e, the fifth item, so b
  // and c count towards the page. A page size of 0 goes straight to the first or last reachable
  // item.
  it.each([
    ["{ArrowDown}{ArrowDown}", 5, "d"],
    ["{ArrowUp}", 5, "g"],
    ["{End}{ArrowDown}", 5, "a"],
    ["{PageDown}", 5, "e"],
    ["{PageDown}{PageDown}", 3, "g"],
    ["{End}{PageUp}", 4, "a"],
    ["{PageDown}", 0, "g"],
    ["{End}{PageUp}", 0, "a"],
  ])("%s with a page size of %i highlights %s", async (pressed, pageSize, expected) => {
    const items = itemsOf("abcdefgh");
    items[1].setVisible(false);
    for (const index of [2, 7]) items[index].setEnabled(false);
    const { menu } = open(items, { pageSize });
    await keys(pressed);
    expect(highlighted(menu)).toBe(expected);
    await expect.poll(() => menu.$().attr("aria-activedescendant")).toBe(menu.oHoveredItem?.getId());
  });

  it("walks down and up the tree, and chooses on the key's release with the focus back on the opener", async () => {
    const { second, leaf, opener, chosen, openOnes } = openTree();
    // The first ArrowLeft has no submenu to close and must leave the root open. Then Outer is
    // highlighted, and each ArrowRight opens one more level.
    await keys("{ArrowLeft}{ArrowDown}{ArrowRight}{ArrowRight}");
    expect(openOnes()).toBe(3);
    await keys("{Escape}");
    expect([openOnes(), document.activeElement]).toEqual([2, second.getDomRef()]);
    // Shift goes down between the press and the release of Enter, so this release must not choose
    // the leaf. Only the undisturbed Enter that follows counts.
    await keys("{ArrowRight}{Enter>}{Shift}{/Enter}");
    expect(chosen).toEqual([]);
    await keys("{Enter}");
    // The last value was recorded during the event, so the focus must return to the opener before
    // the listeners run, not merely afterwards.
    expect([openOnes(), chosen.length, chosen[0][0].getId(), chosen[0][1]]).toEqual([
      0,
      1,
      leaf.getId(),
      opener.getDomRef(),
    ]);
  });
});

describe("mouse and finger", () => {
  it("highlights nothing under a mouse that rested there before the menu came", async () => {
    // This first opening only measures where the second item will be, so that the mouse can rest
    // there before the menu opens again.
    const { menu, opener } = open(itemsOf("abc"));
    const { x, y } = boxOf(menu.getItems()[1]);
    menu.close();
    await mouse.move({ x: x + 5, y: y + 5 });
    menu.open(false, opener, "begin top", "begin bottom", opener);
    // Leaves time for mouse events that the browser may send when an element appears under a
    // resting pointer. Had they highlighted b, ArrowDown would go on to c instead of a.
    await new Promise((resolve) => setTimeout(resolve, 300));
    await keys("{ArrowDown}");
    expect(highlighted(menu)).toBe("a");
  });

  it("opens submenus on hovering, and waits for a mouse that crosses another item", async () => {
    const { menu, second, leaf, openOnes } = openTree();
    const [outer, plain, off] = menu.getItems();
    await mouse.move(outer);
    // The events are triggered by hand to mimic a mouse that brushes Plain on its way from Outer
    // into the submenu. Outer must stay highlighted and its submenu open, while Inner opens the
    // third menu.
    plain.$().trigger("mouseover");
    second.getItems()[0].$().trigger("mouseover");
    expect([openOnes(), highlighted(menu)]).toEqual([3, "Outer"]);

    // Clicking a disabled item chooses nothing and leaves the root open, but its submenus close
    // after a delay.
    await click(off);
    await expect.poll(openOnes).toBe(1);
    const select = vi.fn();
    leaf.attachSelect((event) => select(event.getParameter("ctrlKey")));
    // Hovering reopens both levels so that the leaf can be clicked. Control is held around the
    // click, and the single `true` shows that the key state arrives and that the event fires once.
    for (const step of [outer, second.getItems()[0]]) await mouse.move(step);
    await keys("{Control>}");
    await click(leaf);
    await keys("{/Control}");
    expect([openOnes(), select.mock.calls]).toEqual([0, [[true]]]);
  });

  it.each(["a click outside", "the focus leaving"])("closes the tree at %s without taking the focus", async (cause) => {
    // The margin moves the field aside, so that the click meets it and not an open menu.
    const other = render(new Field(), "margin-left: 500px");
    const { openOnes } = openTree();
    await keys("{ArrowDown}{ArrowRight}");
    if (cause === "a click outside") await click(other);
    else other.focus();
    // Closing normally returns the focus to the opener. Here the user has already gone elsewhere,
    // so the other field must keep it.
    expect([openOnes(), document.activeElement]).toEqual([0, other.getDomRef()]);
  });

  it("hears what its submenu does not stop, without rising over it", async () => {
    const { menu, second } = openTree();
    await keys("{ArrowDown}{ArrowRight}");
    const heard: string[] = [];
    const hear = ({ type }: Event) => heard.push(type);
    menu.addDelegate({ onmousedown: hear, onclick: hear });
    await click(second.getItems()[0]);
    // The press in the submenu reaches the parent menu's delegate, but the click does not, because
    // the submenu stops it.
    expect(heard).toEqual(["mousedown"]);
    expect(Number(second.$().css("zIndex"))).toBeGreaterThan(Number(menu.$().css("zIndex")));
  });

  it("toggles a submenu by tapping, on the other side in right-to-left mode", async () => {
    const frame = await bootFrame({ device: "tablet", query: "?qel-ui-rtl=true", config: { libs: "qel.ui.unified" } });
    // The classes come from the frame, so that the menu works with that frame's document, device
    // and text direction.
    const [FrameMenu, FrameItem] = [frame.load("qel/ui/unified/Menu"), frame.load("qel/ui/unified/MenuItem")];
    const submenu = new FrameMenu({ items: [new FrameItem({ text: "Inner" })] });
    const outer = new FrameItem({ text: "Outer", submenu });
    const menu = new FrameMenu({ items: [outer] });
    menu.open();
    await tap(outer);
    expect(submenu.$().rect()!.left).toBeLessThan(menu.$().rect()!.left);
    // The second tap on the same item closes only the submenu. The root closes with the tap
    // outside both.
    await tap(outer);
    expect([menu.bOpen, submenu.bOpen]).toEqual([true, false]);
    await tap({ x: 5, y: 5 });
    expect(menu.bOpen).toBe(false);
  });
});

it("scrolls under a finger if it is longer than a phone's window", async () => {
  const frame = await bootFrame({ device: "phone", config: { libs: "qel.m,qel.ui.unified" } });
  frame.window.eval("qel.kit.initMobile()");
  const items = Array.from(
    { length: 40 },
    (_, index) => new (frame.load("qel/ui/unified/MenuItem"))({ text: `${index}` }),
  );
  const menu = new (frame.load("qel/ui/unified/Menu"))({ items });
  menu.open(false, null, "begin top", "begin top", frame.document.body);
  // The finger moves up by 150 pixels, but the list need only scroll by more than 80, so the check
  // does not hang on the exact distance.
  await finger.drag(items[8], { y: -150 });
  await expect.poll(() => menu.getDomRef()?.scrollTop).toBeGreaterThan(80);
});

describe("an open menu", () => {
  it("renders only its list again, once, when items change, and keeps label, highlight and focus", async () => {
    const [first, second, third] = itemsOf("abc");
    const { menu } = open([first, second, third]);
    const root = menu.getDomRef();
    // The spy is set after the first rendering, so it counts only what the three changes below
    // cause. They happen in one turn and must share one rendering.
    const rendering = vi.spyOn(menu, "onAfterRendering");
    await keys("{ArrowDown}");
    first.setText("A");
    second.destroy();
    menu.addItem(item("d", { startsSection: true, submenu: new Menu() }));
    // "Menu" at the end is the text of the menu's label, which has to survive when the list is
    // replaced.
    await expect.poll(() => menu.$().text()).toBe("AcdMenu");
    expect([menu.getDomRef(), document.activeElement, highlighted(menu)]).toEqual([root, root, "A"]);
    expect(rendering).toHaveBeenCalledOnce();
    // The new last item must show its separator and submenu, and the list must drop the class for
    // having no submenus while it keeps the one for having no icons.
    expect(
      menu.$().find("ul.qelUiMnuNoIco:not(.qelUiMnuNoSbMnu) > .qelUiMnuDiv + .qelUiMnuItmLast[aria-haspopup]"),
    ).toHaveLength(1);
    // With b destroyed, c moves up to the second of three positions.
    const [id, menuId] = [third.getId(), menu.getId()];
    expect(third.getDomRef()).toMatchObject({ ariaPosInSet: "2", ariaSetSize: "3", ariaDisabled: "false" });
    expect(third.$().attr("aria-labelledby")).toBe(`${menuId}-label ${id}-txt ${id}-scuttxt`);
  });

  it("scrolls beyond its most visible items, and keeps the highlight in view", async () => {
    const { menu } = open(itemsOf("abcdefgh"), { maxVisibleItems: 3 });
    await keys("{End}");
    const [box, last] = [menu, menu.getItems()[7]].map((element) => element.$().rect()!);
    // Rounding down ignores borders and padding, as long as they add up to less than one row.
    expect(Math.floor(box.height / last.height)).toBe(3);
    expect(last.top + last.height).toBeCloseTo(box.top + box.height, 0);
  });

  // At 0.2 there is more room below the opener, at 0.8 above it.
  it.each([0.2, 0.8])("scrolls beside an opener at %d of the window, if it is too long for that side", (share) => {
    const { menu, opener } = open(itemsOf("abcdefghijklmnopqrstuvwxyzäöüßabcdefghijklmnopqrstuvwxyz"));
    menu.close();
    opener.$().css({ position: "fixed", top: innerHeight * share });
    menu.open(false, opener, "begin top", "begin bottom", opener);
    const [box, anchor] = [menu, opener].map((control) => control.getDomRef()!.getBoundingClientRect());
    // One of the two gaps must be almost zero: the menu either hangs from the opener's bottom edge
    // or stands on its top edge.
    expect(Math.min(Math.abs(box.top - anchor.bottom), Math.abs(box.bottom - anchor.top))).toBeLessThan(1);
    expect([box.top >= 0, box.bottom <= innerHeight]).toEqual([true, true]);
  });

  it("closes with its anchor, and can open again at a pointer, turned away from the edge", async () => {
    const { menu, opener } = open(itemsOf("ab"));
    opener.destroy();
    await expect.poll(() => [menu.bOpen, menu.getDomRef()]).toEqual([false, null]);
    // Only 5 pixels are left to the right of the pointer, so the menu extends to the left and its
    // right edge meets the pointer.
    menu.open(true, null, "begin top", "begin top", createEvent("contextmenu", { pageX: innerWidth - 5, pageY: 20 }));
    expect(menu.getDomRef()?.getBoundingClientRect()).toMatchObject({ right: innerWidth - 5, top: 20 });
  });

  it("stands at a toolbar's button for more if it is opened from the list of that, which closes", async () => {
    const [more, listed] = [new Button({ text: "…" }), new Button({ text: "Print" })].map((button) => render(button));
    // Names the button that takes the anchor's place once the listed button has left the page.
    // Without such a replacement, a lost anchor closes the menu.
    listed._oStandIn = more;
    const menu = owned(new Menu({ items: itemsOf("ab") }));
    menu.open(false, null, "begin top", "begin bottom", listed.getDomRef());
    listed.$().remove();
    const face = more.getDomRef("inner")!.getBoundingClientRect();
    await expect.poll(() => menu.getDomRef()?.getBoundingClientRect().top).toBe(face.bottom);
    expect(menu.bOpen).toBe(true);
  });

  it("lets the user edit in a field item, and choose it with Enter", async () => {
    const field = new MenuTextFieldItem({ label: "Filter" });
    const { menu, chosen } = open([item("a"), field]);
    await click(field);
    await mouse.move(AWAY);
    // Space and Home belong to the text here, not to the menu: "b c" is typed, Home moves the
    // caret to the front, and "a" makes it "ab c".
    await keys("b c{Home}a");
    field.setValueState("Error");
    await expect.poll(() => field.$("tf").hasClass("qelUiMnuTfItemTfErr")).toBe(true);
    // The hyphen lands right after the "a", which shows that the new value state left the caret
    // alone. ArrowUp then leaves the field and hands the focus to the menu.
    await keys("x{Backspace}-{ArrowUp}");
    expect([field.getValue(), document.activeElement]).toEqual(["a-b c", menu.getDomRef()]);
    await keys("{ArrowDown}{Enter}");
    expect([menu.bOpen, chosen.map(([each]) => each.getId())]).toEqual([false, [field.getId()]]);
  });
});

it("gives the focus back to an opener node that was rendered again meanwhile", async () => {
  const opener = render(new Field());
  owned(new Menu({ items: itemsOf("a") })).open(true, opener.getFocusDomRef(), "begin top", "begin bottom", opener);
  // Replaces the very node that was passed to `open`, so the focus must go to its successor.
  opener.rerender();
  await keys("{Escape}");
  await expect.poll(() => document.activeElement).toBe(opener.getFocusDomRef());
});

it("does not reformat the text of a field with a type under the user's hands", async () => {
  const model = new JSONModel({ price: 1 });
  const field = new MenuTextFieldItem().bindProperty("value", { path: "/price", type: new Float({ decimals: 2 }) });
  const { menu } = open([field.setModel(model)]);
  await click(field);
  await keys("{Control>}a{/Control}12");
  menu.rerender();
  // Formatting during the rendering would have turned "12" into "12.00", and these keys would then
  // not give 12.5. The two decimals may appear only after Enter.
  await keys(".5{Enter}");
  expect([model.getProperty("/price"), field.getValue()]).toEqual([12.5, "12.50"]);
});

it("stays on the highlighted entry while others come and go", async () => {
  const entries = (texts: string) => Array.from(texts, (text) => ({ text }));
  const model = new JSONModel(entries("abc"));
  const { menu, chosen } = open([], {
    items: { path: "/", template: new MenuItem({ text: "{text}" }) },
    models: model,
  });
  await keys("{ArrowDown}{ArrowDown}");
  // The highlighted b moves from second to fourth place, so keeping the index would highlight c.
  // ArrowUp from b must then reach y, its new neighbour.
  model.setData(entries("xcyb"));
  await expect.poll(() => menu.$().text()).toContain("xcyb");
  expect(highlighted(menu)).toBe("b");
  await keys("{ArrowUp}{Enter}");
  expect(chosen.map(([each]) => each.getProperty("text"))).toEqual(["y"]);
});
