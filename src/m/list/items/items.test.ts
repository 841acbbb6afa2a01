/*
 * Checks the rows of a list in a rendered page: which events they fire, which markup they write,
 * how they are described to assistive technology and whether their texts fit. Most cases put one
 * item into a list of its own, act on it or change a setting, and compare a compact string of
 * events or class names. Setters take effect in the page at the next rendering, so cases that look
 * at the result of one flush first, unless they test what happens without it. The layout cases fix
 * a narrow width and measure boxes.
 */
import { describe, expect, it, onTestFinished } from "vitest";
import { picture } from "../../../../test/gallery/pictures";
import { bootFrame } from "../../../../test/support/frame";
import { boxOf, centreOf, click, keys, mouse, tap } from "../../../../test/support/input";
import { flush, render } from "../../../../test/support/stage";
import type { SettingsOf } from "../../../base/classes";
import { support } from "../../../kit/support";
import Button from "../../button/Button";
import CheckBox from "../../checkbox/CheckBox";
import ComboBox from "../../comboBox/ComboBox";
import DatePicker from "../../datePicker/DatePicker";
import Input from "../../input/Input";
import { textOf } from "../fixtures/lists";
import RatingIndicator from "../../rating/RatingIndicator";
import Text from "../../text/Text";
import List from "../List";
import ActionListItem from "./ActionListItem";
import CustomListItem from "./CustomListItem";
import DisplayListItem from "./DisplayListItem";
import GroupHeaderListItem from "./GroupHeaderListItem";
import InputListItem from "./InputListItem";
import type ListItemBase from "./ListItemBase";
import StandardListItem from "./StandardListItem";

/**
 * A row needs a list around it here, since the mode, the separators and events such as itemPress
 * and delete belong to the list. The item is returned because the cases act on it, and they get
 * back to the list with getList.
 */
function inList<Item extends ListItemBase>(item: Item, settings: SettingsOf<"qel.m.List"> = {}): Item {
  render(new List({ ...settings, items: [item] }));
  return item;
}

/** The events that the item and its list fire for an action, the deferred ones included. */
async function eventsOf(item: ListItemBase, act: () => Promise<void>): Promise<string> {
  const events: string[] = [];
  for (const name of ["tap", "press", "detailTap", "detailPress"]) item.attachEvent(name, () => events.push(name));
  for (const name of ["itemPress", "delete"]) item.getList()?.attachEvent(name, () => events.push(name));
  // Key presses go to the focused element, so without this the keyboard cases would not reach the
  // row.
  item.focus();
  await act();
  // Lets timers that the action has set without a delay run first, so that their events are in the
  // string.
  await new Promise((resolve) => setTimeout(resolve));
  return events.join(" ");
}

/** The classes of the elements below a node, nested as they are. */
const outline = (node: Element | null): string =>
  Array.from(node?.children ?? [], (child) => {
    // Drops the two common prefixes: "qelMSLIDiv qelMSLITitleDiv" becomes "Div TitleDiv". Prefixes
    // of other item kinds, such as qelMDLI, stay in the result.
    const name = child.className.replaceAll(/qelM(SLI|LIB)/g, "").trim();
    // An element with an id is named without what is inside it, so that the inner markup of nested
    // parts such as a checkbox does not clutter the expectation.
    return child.children.length > 0 && !child.id ? `${name}(${outline(child)})` : name;
  }).join(", ");

describe("a row", () => {
  // Each entry holds the type, the events for a click or Enter, and the events for F2, in the
  // order in which they fire. Detail is the odd one: the list reports itemPress, but the row
  // itself fires neither tap nor press.
  it.each([
    ["Inactive", "", ""],
    ["Active", "tap press itemPress", ""],
    ["Navigation", "tap press itemPress", ""],
    ["Detail", "itemPress", "detailTap detailPress"],
    ["DetailAndActive", "tap press itemPress", "detailTap detailPress"],
  ] as const)("of the type %s answers a click, Enter and F2", async (type, pressed, onF2) => {
    // Each action gets a new row, as eventsOf attaches its listeners anew and a used row would
    // report every event twice.
    const row = () => inList(new StandardListItem({ type }));
    const clicked = row();
    expect(await eventsOf(clicked, () => click(clicked))).toBe(pressed);
    expect(await eventsOf(row(), () => keys("{Enter}"))).toBe(pressed);
    expect(await eventsOf(row(), () => keys("{F2}"))).toBe(onF2);
  });

  it.each([
    ["a button", (row: CustomListItem) => row.getContent()[0], ""],
    ["the delete icon", (row: CustomListItem) => row.getDeleteControl(), "delete"],
    ["the detail icon", (row: CustomListItem) => row.getDetailControl(), "detailTap detailPress"],
  ])("is not pressed by a click on %s inside it", async (_, target, events) => {
    const content = [new Button({ text: "Edit" })];
    // This type together with the mode Delete gives one row all three targets, and the row itself
    // could be pressed, so a click that leaked through would show up as "tap press itemPress".
    const row = inList(new CustomListItem({ type: "DetailAndActive", content }), { mode: "Delete" });
    expect(await eventsOf(row, () => click(target(row)))).toBe(events);
  });

  it("is pressed by a finger, except on a button inside it", async () => {
    const frame = await bootFrame({ device: "phone" });
    // The classes are loaded from the frame, because the phone is simulated only there and the
    // imported ones belong to this page.
    const button = new (frame.load("qel/m/Button"))({ text: "Edit" });
    const row = new (frame.load("qel/m/CustomListItem"))({ type: "Active", content: [button] });
    new (frame.load("qel/m/List"))({ items: [row] }).placeAt("content");
    frame.core.applyChanges();
    const pressed: string[] = [];
    button.attachPress(() => pressed.push("button"));
    row.attachPress(() => pressed.push("row"));
    await tap(button);
    await tap(row);
    // The press may arrive after the tap has ended, hence the polling. A tap on the button that
    // also pressed the row would leave a second "row" in the array.
    await expect.poll(() => pressed).toEqual(["button", "row"]);
  });

  it("is deleted by the Delete key only in the mode Delete", async () => {
    expect(await eventsOf(inList(new StandardListItem(), { mode: "Delete" }), () => keys("{Delete}"))).toBe("delete");
    expect(await eventsOf(inList(new StandardListItem()), () => keys("{Delete}"))).toBe("");
  });

  it("lights up while it is held, until the pointer has moved more than 10 pixels", async () => {
    const row = inList(new StandardListItem({ type: "Active", icon: "qel-icon://add", activeIcon: "qel-icon://edit" }));
    const look = () => [row.$().hasClass("qelMLIBActive"), row.$("img").attr("data-qel-ui-icon-content")];
    // Taken before the pointer goes down, so that the last comparison can prove that both the
    // class and the icon return to their initial state.
    const [resting, { x, y }] = [look(), centreOf(row)];
    await mouse.down(row);
    // The highlight may set in some time after the pointer goes down.
    await expect.poll(() => look()[0]).toBe(true);
    await mouse.move({ x: x + 10, y });
    expect(look()).toEqual([true, expect.not.stringContaining(String(resting[1]))]);
    // The limit itself still counts as holding: 10 pixels leave the row lit, and the eleventh ends
    // it although the button is still down.
    await mouse.move({ x: x + 11, y });
    expect(look()).toEqual(resting);
    // Releases the button, so that it is not still held in the next case.
    await mouse.up();
  });

  // The place of the selection control depends on the mode: it comes before the content in
  // MultiSelect, after the counter in SingleSelect, and is absent in SingleSelectMaster. The
  // navigation arrow comes last.
  it.each([
    ["MultiSelect", "Navigation", "SelectM, Content, Counter, ImgNav Type qelUiIcon qelUiIconMirrorInRTL"],
    ["SingleSelectMaster", "Inactive", "Content, Counter"],
    ["SingleSelect", "Inactive", "Content, Counter, SelectS"],
  ] as const)("in the mode %s, of the type %s, has its parts in order", (mode, type, parts) => {
    expect(outline(inList(new CustomListItem({ type, counter: 5 }), { mode }).getDomRef())).toBe(parts);
  });

  it("is described by shared texts, and is unread only where its list shows that", () => {
    const row = inList(new StandardListItem({ type: "DetailAndActive" }), { mode: "Delete" });
    // The item's own flag is not enough. The list has to show unread marks as well, which it does
    // only further down.
    expect(row.setUnread(true).getDomRef()).not.toHaveClass("qelMLIBUnread");

    row.getList()?.setShowUnread(true);
    flush();
    expect(row.getDomRef()).toHaveClass("qelMLIBUnread");
    expect(row.getDomRef()).toHaveAccessibleDescription("Unread Deletable Is Active Is Editable");
    // The row and an item of another list must refer to the same text element, so the id in the
    // action item's attribute has to occur in the row's.
    expect(row.$().attr("aria-describedby")).toContain(inList(new ActionListItem()).$().attr("aria-describedby"));
  });

  it("is no longer described as unread once it is read", () => {
    const row = inList(new StandardListItem({ type: "Active", unread: true }), { showUnread: true });
    const node = row.getDomRef();
    // The order of the words shows how the text got there: a rendering puts Unread first, as in
    // the case above, whereas a later change appends it behind the others.
    for (const [unread, description] of [
      [false, "Is Active"],
      [true, "Is Active Unread"],
    ] as const) {
      row.setUnread(unread);
      flush();
      expect(node).toHaveAccessibleDescription(description);
    }
    // The same node is still in place, so the description was changed without rendering the row
    // again.
    expect(row.getDomRef()).toBe(node);
  });

  it("has a pointer if it can be pressed, also after a time in which that selected it", () => {
    const row = inList(new StandardListItem({ type: "Active" }), { includeItemInSelection: true });
    row.getList()?.setIncludeItemInSelection(false);
    // Read without a flush, so the cursor has to be right as soon as the setter returns.
    expect(getComputedStyle(row.getDomRef()!).cursor).toBe("pointer");
  });

  it("keeps its place while invisible, and takes its placeholder along when destroyed", () => {
    const row = inList(new StandardListItem({ title: "A", visible: false }));
    const container = row.getList()!.$("listUl");
    // The hidden row leaves an element in its position, so that it can come back at the same place
    // among its siblings.
    expect(container.children("li.qelUiHiddenPlaceholder")).toHaveLength(1);
    row.setVisible(true);
    flush();
    expect(container.text()).toBe("A");
    row.setVisible(false);
    flush();
    row.destroy(true);
    // No flush comes before this, so destroying the row must itself have removed the placeholder.
    expect(container.children()).toHaveLength(0);
  });

  it("wraps its content where there are no flexible boxes", () => {
    support.hasFlexBoxSupport = false;
    // The flag is shared by all tests of this page, and is put back even if the expectation fails.
    onTestFinished(() => void (support.hasFlexBoxSupport = true));
    const row = inList(new CustomListItem());
    expect(row.$().filter(".qelMLIBNoFlex").find(".qelMLIBContent > .qelMLIBContentNF")).toHaveLength(1);
  });
});

describe("a standard item", () => {
  // Nesting shows the layout. On one line, Div and TitleDiv are the same element and
  // DescriptionDiv follows empty, even if a description is set without a title. On two lines, Div
  // wraps both. In the last entry the title and description make two lines, and the theme used
  // here puts the info on the lower one.
  it.each([
    [{ title: "T", info: "I" }, "Div TitleDiv(TitleOnly, Info InfoNone), DescriptionDiv"],
    [{ description: "D" }, "Div TitleDiv(TitleOnly), DescriptionDiv"],
    [{ title: "T", adaptTitleSize: false }, "Div(TitleDiv(Title), DescriptionDiv(Description))"],
    [
      { title: "T", description: "D", info: "I", infoState: "Warning" },
      "Div(TitleDiv(Title), DescriptionDiv(Description, Info InfoWarning))",
    ],
  ] as const)("lays out %o", (settings, expected) => {
    expect(outline(inList(new StandardListItem(settings)).getDomRef("content"))).toBe(expected);
  });

  it("shows its icon also after a change between an icon and an image", () => {
    const item = inList(new StandardListItem({ icon: "qel-icon://add" }));
    expect(item.$("img").is("span.qelMSLIImgIcon")).toBe(true);
    // An icon from the font is a span and a picture is an img, so the element has to be replaced
    // and not merely given another source.
    item.setIcon(picture()).setIconInset(false);
    flush();
    expect(item.$("img").is(".qelMSLIIconThumb img.qelMSLIImgThumb")).toBe(true);
  });

  it("leaves the icon of its successor alone when its press ends after it was replaced", () => {
    const old = inList(new StandardListItem("row", { icon: "qel-icon://add" })).setActive(true);
    // Has to come before the successor is created, as both use the id "row".
    old.destroy();
    const glyph = () => successor.$("img").attr("data-qel-ui-icon-content");
    const successor = inList(new StandardListItem("row", { icon: "qel-icon://edit" }));
    const before = glyph();
    // The old item could still find an element by its id, but that element now belongs to the
    // successor and must keep its icon.
    old.setActive(false);
    expect(glyph()).toBe(before);
  });
});

describe("the other kinds", () => {
  it("an action item is pressed by Space, and like a group header is never selected", async () => {
    const action = inList(new ActionListItem({ text: "Go" }), { mode: "MultiSelect" });
    // The count is a string, and "0" is shown like any other. The counter of 3 must not appear in
    // the text.
    const header = inList(new GroupHeaderListItem({ title: "Fruit", count: "0", counter: 3 }), { mode: "MultiSelect" });
    expect(await eventsOf(action, () => keys(" "))).toBe("tap press itemPress");
    for (const item of [action, header]) {
      // The setter is accepted but has no effect, and null shows that no selection control was
      // written although the list is in the mode MultiSelect.
      expect([item.setSelected(true).getSelected(), item.getDomRef("mode")]).toEqual([false, null]);
    }
    expect(textOf(header)).toBe("Fruit (0)");
    expect(header.getDomRef()).toHaveAccessibleDescription("Group Header");
  });

  it("display and input items write only the texts that they have", () => {
    const display = inList(new DisplayListItem({ value: "V", valueTextDirection: "RTL" }));
    const input = inList(new InputListItem({ label: "L" }));
    expect(outline(display.getDomRef("content"))).toBe("qelMDLIValue");
    expect(display.getDomRef("value")).toHaveAttribute("dir", "rtl");
    // The container for the field is written even when the item has no content, unlike the label
    // and value elements.
    expect(outline(input.getDomRef("content"))).toBe("qelMILILabel, qelMILIDiv qelMILI-CTX");
  });

  it.each([
    [
      "info",
      () => new StandardListItem({ title: "Frau Dr. Annemarie Schmidt", info: "Zur Genehmigung weitergeleitet" }),
    ],
    ["value", () => new DisplayListItem({ label: "Voraussichtliche Bearbeitungsdauer im Werk", value: "Drei Tage" })],
  ])("an %s that does not fit goes on in a further line, and nothing is cut", (_, make) => {
    const item = inList<ListItemBase>(make(), { width: "320px" });
    // Keeps the innermost elements with text. An outer box would say nothing about which text is
    // too wide.
    const texts = [...item.getDomRef()!.querySelectorAll("div:not(:empty), label")].filter(
      (node) => !node.firstElementChild,
    );
    expect(texts.map((node) => node.scrollWidth > node.clientWidth)).toEqual([false, false]);
  });

  it("shows all stars beside a long label", () => {
    const stars = new RatingIndicator();
    const item = new InputListItem({ label: "Estimated duration of the whole delivery", content: stars });
    render(new List({ mode: "Delete", items: [item] }), "width: 240px");
    // The height stands for a single line of stars, and the second check makes sure that they were
    // not kept there by overflowing the row.
    expect(boxOf(stars.getDomRef()).height).toBeLessThan(40);
    expect(item.getDomRef("content")!.scrollWidth).toBeLessThanOrEqual(item.getDomRef("content")!.clientWidth);
  });

  it("gives a combo box the width of the row, as any field", () => {
    const fields = [new ComboBox(), new Input()];
    // Both rows share one list and one label, so any difference in width comes from the field
    // itself.
    render(new List({ items: fields.map((content) => new InputListItem({ label: "Part", content })) }));
    const [box, field] = fields.map((control) => boxOf(control.getDomRef()).width);
    expect(box).toBe(field);
  });

  it("leaves a date and a mark their room beside a long label, and the delete button its own", () => {
    const date = new DatePicker({ value: "24.12.2026" });
    const mark = new CheckBox();
    const items = [date, mark].map((content) => new InputListItem({ label: "Ansprechpartner im Einkauf", content }));
    render(new List({ mode: "Delete", items }), "width: 280px");
    const input = date.getDomRef("inner")!;
    expect(input.scrollWidth).toBeLessThanOrEqual(input.clientWidth);
    // The element "mode" holds the delete button, and the mark must end before it starts.
    expect(boxOf(mark.getDomRef()).right).toBeLessThanOrEqual(boxOf(items[1].getDomRef("mode")).left);
  });

  it("keeps free content off the counter", () => {
    // Full width and end alignment push the text as close to the counter as it can get.
    const end = new Text({ text: "End", textAlign: "End", width: "100%" });
    const item = new CustomListItem({ counter: 3, content: end });
    render(new List({ items: [item] }));
    // A range measures the digits themselves, whereas the box of the counter may include padding.
    const counter = document.createRange();
    counter.selectNodeContents(item.$().find(".qelMLIBCounter")[0]);
    expect(counter.getBoundingClientRect().left - boxOf(end.getDomRef()).right).toBeGreaterThan(4);
  });

  it("shows a long value below its label", () => {
    const item = new DisplayListItem({ label: "Gewünschtes Lieferdatum", value: "Donnerstagnachmittag" });
    render(new List({ items: [item] }), "width: 280px");
    const [label, value] = Array.from(item.getDomRef("content")!.children) as HTMLElement[];
    expect(boxOf(value).top).toBeGreaterThanOrEqual(boxOf(label).bottom);
    // A text on its own line could still be cut off, so the width is checked as well.
    for (const { scrollWidth, clientWidth } of [label, value]) expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
  });
});
