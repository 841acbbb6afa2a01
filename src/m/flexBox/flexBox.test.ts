/*
 * Renders flex boxes into a page and compares the markup they write and the places and sizes that
 * the browser gives their items. The first group covers direction, item data, visibility and
 * nesting. The second overwrites the shared support flags to get older syntaxes or the scripted
 * fallback, and each such change is undone when its test ends. The remaining tests put real
 * controls into rows of a fixed width, mostly 360 pixels, and check that nothing overflows, wraps
 * or shrinks where it must not. Changes made after a rendering need a flush or a rerender before
 * they are measured, except where a test shows that they apply at once.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { flush, logged, render, showMarkup } from "../../../test/support/stage";
import { placesIn, tile } from "../../../test/support/tiles";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { support } from "../../kit/support";
import Button from "../button/Button";
import CheckBox from "../checkbox/CheckBox";
import Image from "../image/Image";
import Input from "../input/Input";
import List from "../list/List";
import StandardListItem from "../list/items/StandardListItem";
import RadioButton from "../radio/RadioButton";
import ScrollContainer from "../scrollContainer/ScrollContainer";
import Label from "../text/Label";
import Text from "../text/Text";
import FlexBox from "./FlexBox";
import FlexBoxFallback from "./FlexBoxFallback";
import FlexBoxRenderer from "./FlexBoxRenderer";
import FlexBoxStylingHelper from "./FlexBoxStylingHelper";
import FlexItemData from "./FlexItemData";
import HBox from "./HBox";
import VBox from "./VBox";

/**
 * Tests spread this first and then turn on at most one syntax, so that no other syntax the running
 * browser supports stays on beside it.
 */
const NO_FLEX = { flexBoxLayout: false, newFlexBoxLayout: false, ie10FlexBoxLayout: false };

/**
 * Reads the attribute and not the style object, so the order of the declarations counts and
 * prefixed values stay comparable even if the running browser does not know them. The result is
 * null if there is no attribute.
 */
const styleOf = (node: Element | null) => node!.getAttribute("style");

/**
 * Overwrites some flags of a shared object until the current test ends. The old values are read
 * before the assignment, and only the named flags are put back. It has to be called while a test
 * runs, since the restoring step is registered with that test.
 */
function pretend<Flags extends object>(flags: Flags, values: Partial<Flags>): void {
  const before = Object.fromEntries(Object.keys(values).map((name) => [name, Reflect.get(flags, name)]));
  Object.assign(flags, values);
  onTestFinished(() => void Object.assign(flags, before));
}

describe("a flex box", () => {
  // The last column is the number of errors expected. A VBox stands for the vertical axis and Row
  // is horizontal, so that pair reports one error and loses the class of its kind. Inherit has no
  // axis, so it loses the class too but reports nothing. Row is the default in CSS and is not
  // written.
  it.each([
    [FlexBox, undefined, "qelMFlexBox qelMHBox", "display:flex", 0],
    [VBox, undefined, "qelMFlexBox qelMVBox", "display:flex;flex-direction:column", 0],
    [HBox, "RowReverse", "qelMFlexBox qelMHBox qelMHBoxReverse", "display:flex;flex-direction:row-reverse", 0],
    [HBox, "Inherit", "qelMFlexBox", "display:flex;flex-direction:inherit", 0],
    [VBox, "Row", "qelMFlexBox", "display:flex", 1],
    [HBox, "Column", "qelMFlexBox", "display:flex;flex-direction:column", 1],
  ] as const)(
    "writes its direction, and reports one of the wrong axis (%#)",
    (Box, direction, classes, style, count) => {
      // The list is requested before the box exists and fills while the box is made and rendered,
      // so its length is read last.
      const errors = logged("error");
      const root = render(new Box(direction && { direction })).getDomRef()!;
      expect([root.className, styleOf(root), errors.length]).toEqual([classes, style, count]);
    },
  );

  // The quotation mark in the style class checks the escaping: it must arrive as part of the
  // second class name and not end the attribute. An item without data gets a wrapper with nothing
  // but a class, and a scroll container gets a height besides the default grow factor.
  it("gives a wrapper the id, classes and styles of the item's data", () => {
    const data = new FlexItemData({ order: 2, alignSelf: "End", shrinkFactor: 0, styleClass: 'a b"c' });
    const scroller = new ScrollContainer({ layoutData: new FlexItemData() });
    const [first, plain, last] = render(new HBox({ items: [tile(1, 1, data), tile(), scroller] })).getDomRef()!
      .children;
    expect([first.id, ...first.classList]).toEqual([data.getId(), "a", 'b"c', "qelMFlexItem"]);
    expect(styleOf(first)).toBe("order:2;flex-grow:0;align-self:flex-end;flex-shrink:0");
    expect(plain.getAttributeNames()).toEqual(["class"]);
    expect(styleOf(last)).toBe("flex-grow:0;height:100%");
  });

  // While the item is hidden, its placeholder stands directly in the box. Once shown, its wrapper
  // grows from 10 to the full 200 pixels, which proves that the item data took effect without a
  // rendering of the box being asked for by the test.
  it("wraps an item only while it is visible", () => {
    const item = tile(10, 10, new FlexItemData({ growFactor: 1 })).setVisible(false);
    const box = render(new HBox({ items: item }), "width: 200px");
    item.setVisible(true);
    flush();
    expect(placesIn(box)).toEqual([[0, 0, 200, 10]]);
    item.setVisible(false);
    flush();
    expect(box.getDomRef()!.firstElementChild).toHaveClass("qelUiHiddenPlaceholder");
  });

  // The nested box carries the item class and styles on an element of the outer box, so there must
  // be exactly one item element and no second wrapper. The style class of its data is ignored in
  // favour of its own classes, and fitContainer writes no height. The order is set after the last
  // rendering and without a flush, so it must reach the element directly.
  it.each(["Div", "List"] as const)("lets a nested box be its own item in a %s, across renderings", (renderType) => {
    const data = new FlexItemData({ growFactor: 1, styleClass: "unused" });
    const inner = new VBox({ layoutData: data, fitContainer: true }).addStyleClass("own");
    const outer = render(new HBox({ renderType, items: inner }));
    inner.setWidth("10px");
    flush();
    inner.rerender();
    data.setOrder(3);

    const items = outer.getDomRef()!.querySelectorAll(".qelMFlexItem");
    expect([...items].map((item) => item.localName)).toEqual([renderType === "List" ? "li" : "div"]);
    expect(items[0].matches(".own:not(.unused)")).toBe(true);
    expect(items[0]).toHaveStyle({ flexGrow: "1", order: "3" });
    expect(inner.getDomRef()!.style.height).toBe("");
  });

  // Both tiles start 10 pixels wide. At first only one grows and takes all that is free: 200 - 10
  // = 190. After the rendering both grow with factor 1 and share the 180 free pixels: 10 + 90 =
  // 100 each. Until then the shrink factor reads 1, the initial value in CSS.
  it("shows a new grow factor at once, but a shrink factor and new data only with its next rendering", () => {
    const data = new FlexItemData();
    const [item, other] = [tile(10, 10, data), tile()];
    const box = render(new HBox({ items: [item, other] }), "width: 200px");
    data.setGrowFactor(1).setShrinkFactor(0);
    other.setLayoutData(new FlexItemData({ growFactor: 1 }));
    flush();
    expect([item.$().width(), data.$().css("flex-shrink")]).toEqual([190, "1"]);
    box.rerender();
    expect([item.$().width(), data.$().css("flex-shrink")]).toEqual([100, "0"]);
  });

  // A width of 50% would give 100 pixels, so 200 shows that fitContainer wins over it. The
  // conflict is reported in exactly one hint.
  it("fills its container on request, whatever its own size", () => {
    const hints = logged("info");
    const box = render(new HBox({ width: "50%", fitContainer: true }), "width: 200px; height: 80px");
    expect([box.$().width(), box.$().height()]).toEqual([200, 80]);
    expect(hints.filter((hint) => hint.startsWith("FlexBox fitContainer"))).toHaveLength(1);
  });
});

describe("in an older browser", () => {
  // Each row names the one syntax to turn on, the browser to report, and the exact styles of the
  // box and of the item's wrapper. The newest syntax is written twice, with the prefixed
  // declaration before the standard one, so that a browser knowing both uses the standard one. The
  // syntax with display:-moz-box needs two declarations, orient and direction, for what is a
  // single column value elsewhere.
  it.each([
    [
      { newFlexBoxLayout: true },
      "webkit",
      "display:-webkit-flex;display:flex;-webkit-flex-direction:column;flex-direction:column;-webkit-justify-content:center;justify-content:center",
      "-webkit-flex-grow:1;flex-grow:1;-webkit-align-self:center;align-self:center",
    ],
    [
      { flexBoxLayout: true },
      "mozilla",
      "display:-moz-box;-moz-box-orient:vertical;-moz-box-direction:normal;-moz-box-pack:center",
      "-moz-box-flex:1",
    ],
    [
      { ie10FlexBoxLayout: true },
      "internet_explorer",
      "display:-ms-flexbox;-ms-flex-direction:column;-ms-flex-pack:center",
      "-ms-flex-positive:1;-ms-flex-preferred-size:auto",
    ],
  ])("the styles are written in its syntax: %o, %s", (syntax, browser, boxStyle, itemStyle) => {
    pretend(support, { ...NO_FLEX, ...syntax, flexBoxPrefixed: true });
    // The computed key comes last and therefore wins when it is webkit itself: the first row ends
    // with webkit true, the others with webkit false and their own browser true.
    pretend(Device.browser, { webkit: false, [browser]: true });
    const data = new FlexItemData({ growFactor: 1, alignSelf: "Center" });
    const box = render(new VBox({ justifyContent: "Center", items: tile(1, 1, data) }));
    expect([styleOf(box.getDomRef()), styleOf(data.getDomRef())]).toEqual([boxStyle, itemStyle]);
  });

  // Turns off all three syntaxes and chooses whether the fallback may step in. The renderer's own
  // flag starts as false and gets its earlier value back afterwards, whatever the renderings did
  // to it. The returned list keeps filling as later steps log warnings.
  function dropFlexibleBoxes(useFlexBoxPolyfill: boolean): string[] {
    pretend(support, { ...NO_FLEX, useFlexBoxPolyfill });
    pretend(FlexBoxRenderer, { usePolyfill: false });
    return logged("warning");
  }

  // Null means that neither the box nor the item's wrapper has a style attribute at all. Calling
  // the fallback directly must not change that.
  it("without flexible boxes and without the fallback, nothing is styled", () => {
    const warnings = dropFlexibleBoxes(false);
    const box = render(new HBox({ items: tile(1, 1, new FlexItemData()) }));
    box.renderFlexBoxPolyFill();
    expect([styleOf(box.getDomRef()), styleOf(box.getDomRef()!.firstElementChild)]).toEqual([null, null]);
    expect(warnings).toEqual([
      "This browser does not support Flexible Box Layouts natively.",
      "FlexBox Polyfill is not being used",
    ]);
  });

  // Each row gives the box settings, the grow factor of the second visible tile and the text
  // direction. In the first row, 300 - 40 - 60 - 20 = 180 pixels are free. The only growing tile
  // takes them all and becomes 240 wide, and its order of -1 puts it before the others.
  it.each<[SettingsOf<"qel.m.FlexBox">, number, string]>([
    [{}, 2, "ltr"],
    [{ justifyContent: "SpaceBetween", alignItems: "Center" }, 0, "rtl"],
    [{ direction: "RowReverse", justifyContent: "Center", alignItems: "End" }, 0, "ltr"],
    [{ direction: "Column" }, 1, "ltr"],
    [{ direction: "ColumnReverse", justifyContent: "End", alignItems: "Start" }, 0, "rtl"],
  ])("the fallback places items where flexible boxes do: %o", (settings, growFactor, direction) => {
    // Every call makes new controls, so the second layout starts without styles left over from the
    // first. The hidden tile has a high order and must take no room in either layout.
    const layOut = () => {
      const hidden = tile(5, 5, new FlexItemData({ order: 9 })).setVisible(false);
      const items = [tile(40, 30), hidden, tile(60, 40, new FlexItemData({ growFactor, order: -1 })), tile(20, 50)];
      const box = new FlexBox({ ...settings, height: "200px", items });
      return placesIn(render(box, `width: 300px; direction: ${direction}`));
    };
    // This has to be measured before the flags are dropped, since they stay off until the test
    // ends.
    const native = layOut();
    dropFlexibleBoxes(true);
    expect(layOut()).toEqual(native);
  });

  it("the fallback follows the size of nested boxes, and stops when they leave the page", async () => {
    dropFlexibleBoxes(true);
    // The spy must be in place before the boxes are rendered, because the fallbacks it returns are
    // compared with the stopped ones at the end.
    const applied = vi.spyOn(FlexBoxStylingHelper, "applyFlexBoxPolyfill");
    const layoutData = new FlexItemData({ growFactor: 1 });
    const inner = new HBox({ justifyContent: "End", layoutData, items: tile(20, 30) });
    const outer = render(new HBox({ items: [tile(50, 30), inner] }), "width: 300px");
    // Narrowing the parent leaves the inner box 200 - 50 = 150 pixels. Its tile is packed at the
    // end and so moves to 150 - 20 = 130. The fallback follows sizes with a delay, hence the
    // polling.
    outer.$().parent().width(200);
    await expect.poll(() => placesIn(inner)).toEqual([[130, 0, 20, 30]]);

    const detached = vi.spyOn(getCore(), "detachIntervalTimer");
    outer.destroy();
    // Picks the fallbacks out of all listeners taken off the interval timer, as other controls may
    // detach theirs too. The comparison below therefore accepts extra entries, but each fallback
    // that was applied must be among them.
    const stopped = () =>
      detached.mock.calls.map(([, listener]) => listener).filter((it) => it instanceof FlexBoxFallback);
    await expect.poll(stopped).toEqual(expect.arrayContaining(applied.mock.results.map(({ value }) => value)));
  });
});

// The long titles compete with the button for 340 pixels. The button must keep the width it has
// when rendered alone, so it is the lists that give way.
it("keeps the buttons between two lists in the window", () => {
  const lists = [1, 2].map(
    () => new List({ items: new StandardListItem({ title: "Donaudampfschifffahrtsgesellschaft" }) }),
  );
  const button = new Button({ text: "Add" });
  const box = render(new HBox({ items: [lists[0], button, lists[1]] }), "width: 340px");
  expect(box.getDomRef()!.scrollWidth).toBe(340);
  expect(button.getDomRef()!.offsetWidth).toBe(render(new Button({ text: "Add" })).getDomRef()!.offsetWidth);
});

it("keeps a space between buttons, but none in a reversed row", () => {
  const gapIn = (direction: "Row" | "RowReverse") => {
    const items = ["Save", "Cancel"].map((text) => new Button({ text }));
    render(new HBox({ items, direction }));
    const [first, second] = items.map((button) => button.getDomRef()!.getBoundingClientRect());
    // One difference is the gap and the other is negative, depending on which button stands on the
    // left, so the larger one is the gap in both directions.
    return Math.max(second.left - first.right, first.left - second.right);
  };
  expect([gapIn("Row"), gapIn("RowReverse")]).toEqual([4, 0]);
});

describe("a row on a phone", () => {
  // Renders the items in a row 360 pixels wide and measures them. The scroll width stays 360 while
  // everything fits and rises once something sticks out.
  const show = (items: Control[]) => {
    const { scrollWidth } = render(new HBox({ items }), "width: 360px").getDomRef()!;
    return { scrollWidth, boxes: items.map((item) => item.getDomRef()!.getBoundingClientRect()) };
  };

  // The rows hold functions and not controls, so that the controls are created inside the running
  // test and not while the tests are collected.
  it.each<[string, () => Control[]]>([
    ["seven short buttons", () => ["Mo", "Di", "Mi", "Do", "Fr", "Sa", "So"].map((text) => new Button({ text }))],
    ["eight icon buttons", () => Array.from({ length: 8 }, () => new Button({ icon: "qel-icon://add" }))],
    ["three check boxes", () => ["Montag", "Dienstag", "Mittwoch"].map((text) => new CheckBox({ text }))],
  ])("has room for %s", (_, make) => {
    const { scrollWidth, boxes } = show(make());
    // The set leaves one entry if all heights agree. A control that wraps its text and grows
    // taller would add a second number and fail the comparison.
    expect([scrollWidth, ...new Set(boxes.map(({ height }) => height))]).toEqual([360, 48]);
  });

  // Two long texts take up the row. The choice must keep its height of 48, so the texts are what
  // wraps.
  it("keeps the words of check boxes and radio buttons whole beside what gives way", () => {
    const text = "A text that takes several lines in a row as narrow as this one";
    for (const choice of [new CheckBox({ text: "Donnerstag" }), new RadioButton({ text: "Donnerstag" })]) {
      const { boxes } = show([new Text({ text }), new Text({ text }), choice]);
      expect(boxes[2].height).toBe(48);
    }
  });

  const days = ["Montag", "Dienstag", "Mittwoch", "Donnerstag"];
  const texts = (width?: string) =>
    ["Alphabetical", "Chronological", "Geographical", "Typographical"].map((text) => new Text({ text, width }));
  const button = (width?: string) => new Button({ text: "Ok", width });

  // Each row would overflow if nothing shrank or wrapped, or fills the row exactly. With margins,
  // two halves of 180 pixels plus four margins of 10 ask for 400 of the 360 pixels.
  it.each<[string, () => Control[]]>([
    ["check boxes", () => days.map((text) => new CheckBox({ text }))],
    ["radio buttons and their button", () => [...days.map((text) => new RadioButton({ text })), button()]],
    ["five shares", () => [...texts("20%"), button("20%")]],
    ["texts beside a share", () => [...texts(), button("20%")]],
    ["shares with margins", () => [button("50%"), button("50%")].map((each) => each.addStyleClass("apart"))],
  ])("leaves nothing out of the window: %s", (_, make) => {
    showMarkup("<style>.apart { margin: 10px }</style>");
    const { scrollWidth, boxes } = show(make());
    // The filter keeps the boxes that end more than 360 pixels right of the first one's left edge,
    // so a failure shows which they are.
    expect([scrollWidth, boxes.filter(({ right }) => right > boxes[0].left + 360)]).toEqual([360, []]);
  });

  it("keeps a long choice beside others, with its text in several lines", () => {
    const [text, star] = ["Buy tea for the whole family on Sunday", "Star"].map((each) => new CheckBox({ text: each }));
    const { boxes } = show([text, star, new Button({ icon: "qel-icon://delete" })]);
    // A single distinct top means that no control has moved to a line below the others.
    expect(new Set(boxes.map(({ top }) => top)).size).toBe(1);
  });

  // An address has no spaces to wrap at, so it has to break inside to stay within the row.
  it("breaks an address before it pushes out a button", () => {
    const address = new CheckBox({ text: "https://example.com/tickets/2024/overview" });
    expect(show([address, new Button({ icon: "qel-icon://delete" })]).scrollWidth).toBe(360);
  });

  it("is shared by widths in percent, also if they come later", () => {
    const widthsOf = (items: Control[]) => items.map((item) => Math.round(item.getDomRef()!.offsetWidth));
    const buttons = ["January", "November"].map((text) => new Button({ text }));
    show(buttons);
    // The buttons are on the page already, so their shares must take effect on an existing row:
    // half of 360 is 180. The field below has its shares from the start: 108 and 252.
    for (const button of buttons) button.setWidth("50%");
    flush();
    expect(widthsOf(buttons)).toEqual([180, 180]);
    const field = [new Label({ text: "Name", width: "30%" }), new Input({ width: "70%" })];
    show(field);
    expect(widthsOf(field)).toEqual([108, 252]);
    // A share of 90% leaves the text 36 pixels and one of 75% leaves it 90. The height of 20
    // checks that the text stays on one line and the input gives way if necessary.
    for (const [text, width] of Object.entries({ "Total:": "90%", "Date of birth:": "75%" })) {
      expect(show([new Text({ text }), new Input({ width })]).boxes[0].height).toBe(20);
    }
  });

  // Half of the row is 180 pixels, and the picture is twice as wide as high, so its height must be
  // 90. The long text beside it must not stretch it. The picture loads after the rendering, hence
  // the polling.
  it("keeps the proportions of a picture that has a share of it", async () => {
    const src = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 2 1'/>";
    const picture = new Image({ src, width: "50%" });
    show([picture, new Text({ text: "Tea\n".repeat(20), width: "50%" })]);
    await expect.poll(() => picture.getDomRef()!.clientHeight).toBe(90);
  });
});
