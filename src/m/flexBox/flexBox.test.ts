import { describe, expect, it, onTestFinished, vi } from "vitest";
import { boxOf } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import { placesIn, tile } from "../../../test/support/tiles";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { support } from "../../kit/support";
import HorizontalLayout from "../../layout/stack/HorizontalLayout";
import Button from "../button/Button";
import Input from "../input/Input";
import Link from "../link/Link";
import ProgressIndicator from "../progressIndicator/ProgressIndicator";
import ScrollContainer from "../scrollContainer/ScrollContainer";
import Select from "../select/Select";
import Slider from "../slider/Slider";
import Label from "../text/Label";
import Text from "../text/Text";
import Title from "../text/Title";
import FlexBox from "./FlexBox";
import FlexBoxFallback from "./FlexBoxFallback";
import FlexBoxRenderer from "./FlexBoxRenderer";
import FlexBoxStylingHelper from "./FlexBoxStylingHelper";
import FlexItemData from "./FlexItemData";
import HBox from "./HBox";
import VBox from "./VBox";

const NO_FLEX = { flexBoxLayout: false, newFlexBoxLayout: false, ie10FlexBoxLayout: false };

const styleOf = (node: Element | null) => node!.getAttribute("style");

function pretend<Flags extends object>(flags: Flags, values: Partial<Flags>): void {
  const before = Object.fromEntries(Object.keys(values).map((name) => [name, Reflect.get(flags, name)]));
  Object.assign(flags, values);
  onTestFinished(() => void Object.assign(flags, before));
}

describe("a flex box", () => {
  it.each([
    [FlexBox, undefined, "qelMFlexBox qelMHBox", "display:flex", 0],
    [VBox, undefined, "qelMFlexBox qelMVBox", "display:flex;flex-direction:column", 0],
    [HBox, "RowReverse", "qelMFlexBox qelMHBox", "display:flex;flex-direction:row-reverse", 0],
    [HBox, "Inherit", "qelMFlexBox", "display:flex;flex-direction:inherit", 0],
    [VBox, "Row", "qelMFlexBox", "display:flex", 1],
    [HBox, "Column", "qelMFlexBox", "display:flex;flex-direction:column", 1],
  ] as const)(
    "writes its direction, and reports one of the wrong axis (%#)",
    (Box, direction, classes, style, count) => {
      const errors = logged("error");
      const root = render(new Box(direction && { direction })).getDomRef()!;
      expect([root.className, styleOf(root), errors.length]).toEqual([classes, style, count]);
    },
  );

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

  it("fills its container on request, whatever its own size", () => {
    const hints = logged("info");
    const box = render(new HBox({ width: "50%", fitContainer: true }), "width: 200px; height: 80px");
    expect([box.$().width(), box.$().height()]).toEqual([200, 80]);
    expect(hints.filter((hint) => hint.startsWith("FlexBox fitContainer"))).toHaveLength(1);
  });
});

describe("in an older browser", () => {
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
    pretend(Device.browser, { webkit: false, [browser]: true });
    const data = new FlexItemData({ growFactor: 1, alignSelf: "Center" });
    const box = render(new VBox({ justifyContent: "Center", items: tile(1, 1, data) }));
    expect([styleOf(box.getDomRef()), styleOf(data.getDomRef())]).toEqual([boxStyle, itemStyle]);
  });

  function dropFlexibleBoxes(useFlexBoxPolyfill: boolean): string[] {
    pretend(support, { ...NO_FLEX, useFlexBoxPolyfill });
    pretend(FlexBoxRenderer, { usePolyfill: false });
    return logged("warning");
  }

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

  it.each<[SettingsOf<"qel.m.FlexBox">, number, string]>([
    [{}, 2, "ltr"],
    [{ justifyContent: "SpaceBetween", alignItems: "Center" }, 0, "rtl"],
    [{ direction: "RowReverse", justifyContent: "Center", alignItems: "End" }, 0, "ltr"],
    [{ direction: "Column" }, 1, "ltr"],
    [{ direction: "ColumnReverse", justifyContent: "End", alignItems: "Start" }, 0, "rtl"],
  ])("the fallback places items where flexible boxes do: %o", (settings, growFactor, direction) => {
    const layOut = () => {
      const hidden = tile(5, 5, new FlexItemData({ order: 9 })).setVisible(false);
      const items = [tile(40, 30), hidden, tile(60, 40, new FlexItemData({ growFactor, order: -1 })), tile(20, 50)];
      const box = new FlexBox({ ...settings, height: "200px", items });
      return placesIn(render(box, `width: 300px; direction: ${direction}`));
    };
    const native = layOut();
    dropFlexibleBoxes(true);
    expect(layOut()).toEqual(native);
  });

  it("the fallback follows the size of nested boxes, and stops when they leave the page", async () => {
    dropFlexibleBoxes(true);
    const applied = vi.spyOn(FlexBoxStylingHelper, "applyFlexBoxPolyfill");
    const layoutData = new FlexItemData({ growFactor: 1 });
    const inner = new HBox({ justifyContent: "End", layoutData, items: tile(20, 30) });
    const outer = render(new HBox({ items: [tile(50, 30), inner] }), "width: 300px");
    outer.$().parent().width(200);
    await expect.poll(() => placesIn(inner)).toEqual([[130, 0, 20, 30]]);

    const detached = vi.spyOn(getCore(), "detachIntervalTimer");
    outer.destroy();
    const stopped = () =>
      detached.mock.calls.map(([, listener]) => listener).filter((it) => it instanceof FlexBoxFallback);
    await expect.poll(stopped).toEqual(expect.arrayContaining(applied.mock.results.map(({ value }) => value)));
  });
});

describe("a row of usual controls", () => {
  const widthOf = (control: Control) => control.$().outerWidth()!;

  it("gives a slider and a progress bar the width that others leave", () => {
    for (const bar of [new Slider(), new ProgressIndicator()]) {
      const label = new Label({ text: "Volume" });
      render(new HBox({ items: [label, bar] }), "width: 300px");
      const gap = 8;
      expect(Math.round(widthOf(label) + gap + widthOf(bar))).toBe(300);
    }
  });

  it("keeps buttons apart", () => {
    const [one, other] = ["Save", "Cancel"].map((text) => new Button({ text }));
    render(new HBox({ items: [one, other] }));
    const [{ right }, { left }] = [one, other].map((button) => button.getDomRef()!.getBoundingClientRect());
    expect(left - right).toBe(8);
  });

  it("sets a text level with the field or button beside it, unless the application aligns them", () => {
    const [text, button] = [new Text({ text: "Name" }), new Button({ text: "Find" })];
    const box = render(new HBox({ items: [text, button] }));
    const middleOf = (control: Control) => {
      const { top, height } = control.getDomRef()!.getBoundingClientRect();
      return top + height / 2;
    };
    const rows = [(items: Control[]) => new HBox({ items }), (content: Control[]) => new HorizontalLayout({ content })];
    for (const row of rows) {
      const [label, slider] = [new Label({ text: "Volume" }), new Slider()];
      render(row([label, slider]));
      expect(Math.abs(middleOf(label) - middleOf(slider))).toBeLessThan(2);
    }
    expect(Math.abs(middleOf(text) - middleOf(button))).toBeLessThan(2);
    box.setAlignItems("Start");
    expect(middleOf(button) - middleOf(text)).toBeGreaterThan(9);
  });

  it("narrows fields and buttons rather than leave its container, but keeps them usable", () => {
    const select = new Select({ items: new Item({ text: "Those with open invoices" }) });
    const items = [new Button({ text: "Save this as a draft" }), select, new Input(), new Input({ width: "50px" })];
    const box = render(new HBox({ items }), "width: 390px").getDomRef()!;
    expect(box.scrollWidth).toBe(390);
    expect(Math.min(...items.slice(0, 3).map(widthOf))).toBeGreaterThanOrEqual(96);
    expect(widthOf(items[3])).toBe(50);
  });

  it("gives fields their shares of its width", () => {
    const fields = ["30%", "70%"].map((width) => new Input({ width }));
    render(new HBox({ items: fields }), "width: 308px");
    expect(fields.map((field) => Math.round(widthOf(field)))).toEqual([90, 210]);
  });

  it("puts a button below rather than shorten its text", () => {
    const buttons = ["Save as a draft", "Discard all changes"].map((text) => new Button({ text }));
    const widths = buttons.map((button) => widthOf(render(button)));
    render(new HBox({ items: buttons }), "width: 200px");
    expect(buttons.map(widthOf)).toEqual(widths);
  });

  it("shortens a title beside a picture", () => {
    const title = new Title({ text: "Donaudampfschifffahrtsgesellschaft" });
    const box = new HBox({ items: [tile(50, 50), new VBox({ items: [title] })] });
    expect(render(box, "width: 200px").getDomRef()!.scrollWidth).toBe(200);
    expect(widthOf(title)).toBe(142);
  });

  it("shortens the texts of a row within a row before it pushes buttons out", () => {
    const name = new Label({ text: "Donaudampfschifffahrtsgesellschaft" });
    const article = new HBox({ items: [tile(48, 48), new VBox({ items: [name, new Text({ text: "Shelf 2" })] })] });
    const buttons = new HBox({ items: ["qel-icon://less", "qel-icon://add"].map((icon) => new Button({ icon })) });
    const row = new HBox({ alignItems: "Center", items: [article, buttons] });
    expect(render(row, "width: 288px").getDomRef()!.scrollWidth).toBe(288);
    expect(widthOf(name)).toBeGreaterThan(100);
  });

  it("shortens a line in a column that does not stretch its items", () => {
    const link = new Link({ text: "These settings apply to all devices" });
    render(new VBox({ alignItems: "Start", items: [link] }), "width: 150px");
    expect(widthOf(link)).toBe(150);
  });

  it("puts columns of fields below each other on a phone", () => {
    const columns = [1, 2, 3].map(() => new VBox({ items: [new Label({ text: "Contact person" }), new Input()] }));
    const [first, second, third] = render(new HBox({ items: columns }), "width: 320px")
      .getItems()
      .map(boxOf);
    expect([second.top, third.left]).toEqual([first.top, first.left]);
    expect([second.left - first.right, third.top >= first.bottom]).toEqual([8, true]);
  });

  it("leaves columns the width that the application gives them", () => {
    const columns = ["A", "B"].map((text) => new VBox({ width: "100px", items: [new Title({ text }), new Text()] }));
    render(new HBox({ items: columns }), "width: 320px");
    expect(columns.map(widthOf)).toEqual([100, 100]);
  });

  it("goes on below where there is no room at all, unless the application has arranged it", () => {
    const fields = (layoutData?: FlexItemData) => [
      new Label({ text: "Size" }),
      new Slider({ layoutData }),
      new Slider(),
    ];
    const heights = [fields(), fields(new FlexItemData({ growFactor: 1 }))].map(
      (items) => render(new HBox({ items }), "width: 220px").getDomRef()!.clientHeight,
    );
    expect(heights[0]).toBe(2 * heights[1]);
  });
});
