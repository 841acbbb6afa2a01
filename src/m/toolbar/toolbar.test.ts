/*
 * Checks the toolbar in a real layout: its design, name and presses, which items may shrink, how a
 * tight bar divides its room, and the scripted layout for old browsers. Most tests render a
 * toolbar into a stage of a given width and compare measured pixels, so the expected numbers
 * depend on the library's styles as well as on the code. Changes that the toolbar notices only
 * later, such as a resize or a scroll, are polled for. Tests that change shared state, such as the
 * static flags of the toolbar, put it back.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, keys } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import Block from "../bar/fixtures/Block";
import Button from "../button/Button";
import CheckBox from "../checkbox/CheckBox";
import type { ToolbarDesign } from "../enums";
import Input from "../input/Input";
import Link from "../link/Link";
import ObjectStatus from "../object/ObjectStatus";
import SearchField from "../searchField/SearchField";
import Select from "../select/Select";
import Slider from "../slider/Slider";
import Text from "../text/Text";
import Title from "../text/Title";
import Toolbar from "./Toolbar";
import ToolbarLayoutData from "./ToolbarLayoutData";
import ToolbarSpacer from "./ToolbarSpacer";

const isMarked = (item: Control) => item.$().hasClass("qelMTBShrinkItem");
/**
 * Lists the outer widths in content order, rounded so that fractions of a pixel do not matter.
 */
const widthsOf = (toolbar: Toolbar) => toolbar.getContent().map((item) => Math.round(item.$().outerWidth()!));
const shrinkable = (bounds = {}) => new ToolbarLayoutData({ shrinkable: true, ...bounds });

describe("Toolbar", () => {
  it("takes its host's design, without rendering again, unless it has one of its own", () => {
    const toolbar = render(new Toolbar());
    const root = toolbar.getDomRef();
    // With `true` the design counts as the host's: `getActiveDesign` reports it while the
    // toolbar's own property stays "Auto". The unknown design below throws and leaves both values
    // as they were.
    toolbar.setDesign("Info", true);
    flush();
    expect(toolbar.getDomRef()).toBe(root);
    expect(() => toolbar.setDesign("Loud" as ToolbarDesign, true)).toThrow();
    expect([toolbar.getDesign(), toolbar.getActiveDesign()]).toEqual(["Auto", "Info"]);

    toolbar.setDesign("Solid");
    flush();
    expect(toolbar.getDomRef()).toHaveClass("qelMTB-Solid-CTX");
  });

  it("is named by its first title", () => {
    const toolbar = owned(new Toolbar({ content: new Text() }));
    // A text does not count as a title, so the name is an empty string here.
    expect(toolbar.getTitleId()).toBe("");
    expect(toolbar.addContent(new Title("first")).addContent(new Title()).getTitleId()).toBe("first");
  });

  it("is pressed by mouse and keys while it is active, but not through a button in it", async () => {
    const [text, button] = [new Text({ text: "Filtered" }), new Button({ text: "Clear" })];
    const sources: Control[] = [];
    const toolbar = render(
      new Toolbar({ content: [text, button], press: (event) => sources.push(event.getParameter("srcControl")) }),
    );
    await click(text);
    expect(sources).toEqual([]);

    toolbar.setActive(true);
    flush();
    // The click also leaves the focus on the button, so the Enter that follows goes to the button
    // and must not press the toolbar either.
    await click(button);
    await keys("{Enter}");
    await click(text);
    await keys("{Enter} ");
    // The click on the text reports the text as its source. Enter and the space after it report
    // the toolbar, once each, which makes three entries.
    expect(sources.map(String)).toEqual([text, toolbar, toolbar].map(String));
  });

  it("disables its buttons", () => {
    const button = new Button({ text: "Save" });
    render(new Toolbar({ content: button })).setEnabled(false);
    flush();
    expect(button.getDomRef()).toBeDisabled();
  });
});

it("is never lower than its buttons", () => {
  const bar = render(new Toolbar({ height: "20px", content: [new Button({ text: "New" })] }));
  expect(bar.getDomRef()!.offsetHeight).toBe(48);
});

describe("shrinking", () => {
  it("tells relative widths from fixed ones", () => {
    const relative = ["", "auto", "AUTO", "inherit", "50%", "+50%", "-10%"];
    // The last four drop out: a relative width has no decimal point, no unit but the percent sign,
    // and no blank before that sign. Signs and capitals are allowed.
    expect([...relative, "33.5%", "100px", "2rem", "50 %"].filter(Toolbar.isRelativeWidth)).toEqual(relative);
  });

  // Each row meets another branch of the shrink check. Layout data without settings forbids
  // shrinking, a fixed width is decided before the layout data is asked, and a spacer is answered
  // before any class is set, so it stays unmarked even with shrinkable data.
  it.each<[string, () => Control, boolean]>([
    ["a text", () => new Text(), true],
    ["a text that its layout data holds", () => new Text({ layoutData: new ToolbarLayoutData() }), false],
    ["a button", () => new Button({ text: "Save" }), false],
    ["a percentage width", () => new Button({ width: "100%" }), true],
    ["a fixed width, whatever its layout data", () => new Button({ width: "200px", layoutData: shrinkable() }), false],
    ["a node that begins with text", () => new Block({ text: "Hello" }), true],
    ["a spacer", () => new ToolbarSpacer({ layoutData: shrinkable() }), false],
  ])("decides whether to mark %s", (_, create, marked) => {
    const item = create();
    render(new Toolbar({ content: item }));
    expect(isMarked(item)).toBe(marked);
  });

  it("leaves a title and a button whole in a narrow window if their layout data says so", async () => {
    const { load, core, document } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    // A function, so that each of the two controls gets a layout data object of its own.
    const settings = () => ({
      text: "A text that needs most of a phone's width",
      layoutData: new (load("qel/m/ToolbarLayoutData"))({ shrinkable: false }),
    });
    // The classes come from the frame, not from this file's imports. The parentheses around `load`
    // are needed, or `new` would apply to `load` itself.
    const content = [new (load("qel/m/Title"))(settings()), new (load("qel/m/Button"))(settings())];
    new (load("qel/m/Toolbar"))({ content }).placeAt(document.body.appendChild(document.createElement("div")));
    core.applyChanges();
    // Waits until the toolbar's styles apply. Before that, `flex-shrink` would still have its
    // initial value of 1.
    await expect.poll(() => content[0].$().parent().css("display")).toBe("flex");
    expect(content.map((item) => item.$().css("flex-shrink"))).toEqual(["0", "0"]);
  });

  it("follows an item's layout data in place, and keeps its bounds when the item renders alone", () => {
    const item = new Block({ size: 500 });
    const toolbar = render(new Toolbar({ content: item }), "width: 108px");
    const layoutData = shrinkable();
    item.setLayoutData(layoutData);
    // Of the 108px, 8 are padding, so the block of 500px shrinks to 100.
    expect(widthsOf(toolbar)).toEqual([100]);

    layoutData.setMinWidth("150px");
    // Rendering the item alone writes its node anew, so the bounds must be applied again
    // afterwards. The minimum of 150px holds although the toolbar has only 100px to give.
    item.rerender();
    expect(widthsOf(toolbar)).toEqual([150]);

    // Without layout data the item loses its mark, and its node gets back the minimum width it had
    // by itself, which is none.
    item.setLayoutData(null);
    layoutData.destroy();
    expect([isMarked(item), item.getDomRef()!.style.minWidth]).toEqual([false, ""]);
  });
});

describe("a tight toolbar", () => {
  // Content wider than the box that shows it means that a part is clipped.
  const isCut = (item: Control) => item.getDomRef()!.scrollWidth > item.getDomRef()!.clientWidth;

  it("narrows fields before it cuts a text, and keeps them usable", () => {
    const title = new Title({ text: "Suppliers" });
    const select = new Select({ items: new Item({ text: "Those with open invoices" }) });
    const fields = [select, new SearchField(), new Slider()];
    const toolbar = render(new Toolbar({ content: [title, ...fields] }), "width: 500px");
    // A scroll width equal to the toolbar's 500px means that nothing sticks out.
    expect([isCut(title), toolbar.getDomRef()!.scrollWidth]).toEqual([false, 500]);
    expect(Math.min(...fields.map((field) => field.$().outerWidth()!))).toBeGreaterThan(100);
  });

  it("narrows also a field with a wide width of its own, but not one that is narrow or held by its layout data", () => {
    const fields = [{ width: "15rem" }, { width: "3rem" }, { width: "15rem", layoutData: new ToolbarLayoutData() }];
    const toolbar = render(new Toolbar({ content: fields.map((field) => new SearchField(field)) }), "width: 450px");
    // With 16px to the rem, 15rem are 240px, above the limit of 8rem or 128px, so the first field
    // may shrink. The second, at 48px, is below the limit, and the third keeps its 240px because
    // it has toolbar layout data.
    expect(widthsOf(toolbar)).toEqual([130, 48, 240]);
  });

  it("leaves short texts whole, and of long ones what can be recognised", () => {
    const texts = ["All orders of the current quarter", "(128)"].map((text) => new Text({ text }));
    render(new Toolbar({ content: [...texts, new SearchField(), new Button({ text: "New" })] }), "width: 250px");
    expect([isCut(texts[1]), boxOf(texts[0]).width]).toEqual([false, 64]);
  });

  // The number is the least width in pixels to which the item may shrink.
  it.each<[string, () => Control, number]>([
    ["a long check box", () => new CheckBox({ text: "I have read the terms and conditions" }), 128],
    ["a link that may wrap", () => new Link({ text: "Show all orders of this customer", wrapping: true }), 64],
    ["a long status", () => new ObjectStatus({ text: "Delivered to the warehouse on Friday" }), 64],
    ["a field with its unit", () => new Input({ value: "Stuttgart", description: "EUR" }), 176],
  ])("narrows %s on its line", (_, make, least) => {
    const item = make();
    // The 20px on top of the least width are too few for the button, which does not shrink, so the
    // item is pressed down to its minimum.
    const toolbar = render(new Toolbar({ content: [item, new Button({ text: "New" })] }), `width: ${least + 20}px`);
    expect(boxOf(item).width).toBeCloseTo(least, 0);
    // A text that wrapped onto a second line would make the item higher than the toolbar.
    expect(boxOf(item).height).toBeLessThanOrEqual(boxOf(toolbar).height);
  });

  it("leaves a select its icon, and an application's own widths", () => {
    const icon = new Select({ type: "IconOnly", icon: "qel-icon://filter" });
    const [select, search] = [new Select().addStyleClass("wide"), new SearchField().addStyleClass("narrow")];
    const style = document.head.appendChild(document.createElement("style"));
    style.textContent = ".wide { min-width: 200px } .narrow { max-width: 150px }";
    const toolbar = render(new Toolbar({ content: [icon, select, search] }), "width: 800px");
    // The bounds from the style sheet hold although 800px leave room to spare: the select is not
    // below 200px, and the search field not above 150px.
    expect(widthsOf(toolbar)).toEqual([40, 200, 150]);
    style.remove();
  });

  it("has a shadow where there is more", async () => {
    const root = render(new Toolbar({ content: new Block({ size: 300 }) }), "width: 150px").getDomRef()!;
    // A pseudo-element that is not shown has the computed content "none", so each flag tells
    // whether the shadow at that end is there.
    const ends = () => ["::before", "::after"].map((end) => getComputedStyle(root, end).content !== "none");
    await expect.poll(ends).toEqual([false, true]);
    // A block of 300px in 150px can scroll further than 50px, so content is now hidden at both
    // ends.
    root.scrollLeft = 50;
    await expect.poll(ends).toEqual([true, true]);
    root.parentElement!.style.width = "400px";
    await expect.poll(ends).toEqual([false, false]);
  });

  it("scrolls to what has no room, by the wheel and with the focus", async () => {
    const buttons = ["Copy", "Move", "Rename", "Delete"].map((text) => new Button({ text }));
    const root = render(new Toolbar({ content: buttons }), "width: 150px").getDomRef()!;
    const turn = (deltaY: number) => {
      // The event starts at a button and must bubble to reach the toolbar, and only a cancelable
      // one can record `preventDefault`. A scripted wheel event scrolls nothing by itself, so any
      // movement is the toolbar's doing.
      const event = new WheelEvent("wheel", { deltaY, bubbles: true, cancelable: true });
      buttons[0].getDomRef()!.dispatchEvent(event);
      return [root.scrollLeft, event.defaultPrevented];
    };
    // The third turn finds the toolbar at its start already. It is not prevented, which leaves the
    // wheel to the page around it.
    expect([turn(30), turn(-30), turn(-30)]).toEqual([
      [30, true],
      [0, true],
      [0, false],
    ]);
    buttons[3].focus();
    // The right edge of the last button must come to lie within the 150px that are visible.
    await expect.poll(() => boxOf(buttons[3]).x + boxOf(buttons[3]).width).toBeLessThanOrEqual(boxOf(root).x + 150);
  });
});

describe("without the current flexible boxes", () => {
  /** `width` is what the padding leaves. */
  function renderInOldBrowser(hasFlexBoxSupport: boolean, width: number, content: Control[]): Toolbar {
    // The flags are static and so shared by all toolbars. They must be set before the toolbar
    // renders, and restored afterwards, or later tests would use the fallback too.
    Object.assign(Toolbar, { hasFlexBoxSupport, hasNewFlexBoxSupport: false });
    onTestFinished(() => void Object.assign(Toolbar, { hasFlexBoxSupport: true, hasNewFlexBoxSupport: true }));
    return render(new Toolbar({ content }), `width: ${width + 8}px`);
  }

  const item = (size: number, maxWidth?: string) => new Block({ size, layoutData: shrinkable({ maxWidth }) });

  // In the third row the shares of 100px are 66 and 33. The second lies below the minimum of 40,
  // so it gets 40, and the first takes the other 60. In the last row the maximum makes the first
  // item count as 100 against 300, a quarter of the 300px, which gives 75 and 225.
  it.each<[string, number, () => Control[], number[]]>([
    ["spacers share what is free", 200, () => [new ToolbarSpacer(), item(100), new ToolbarSpacer()], [50, 100, 50]],
    ["items shrink in proportion", 150, () => [item(200), item(100)], [100, 50]],
    ["an item is held at its minimum", 100, () => [item(200), item(100)], [60, 40]],
    ["unmarked items stay whole", 150, () => [new Block({ size: 100 }), new ToolbarSpacer(), item(100)], [100, 0, 50]],
    ["a maximum counts before the shrinking", 300, () => [item(300, "100px"), item(300)], [75, 225]],
  ])("%s", (_, width, content, expected) => {
    expect(widthsOf(renderInOldBrowser(false, width, content()))).toEqual(expected);
  });

  it("lays out again when the toolbar or its content changes size, and only then", async () => {
    const block = new Block({ size: 100 });
    const toolbar = renderInOldBrowser(false, 200, [new ToolbarSpacer(), block]);
    // Less 8px of padding this leaves 300, so the spacer gets the 200 that the block does not
    // need. With the block at 50 it gets 250.
    toolbar.getDomRef()!.parentElement!.style.width = "308px";
    await expect.poll(() => widthsOf(toolbar)).toEqual([200, 100]);
    block.setSize(50);
    await expect.poll(() => widthsOf(toolbar)).toEqual([250, 50]);

    // Watched only after both layouts are done, so that a call can come only from the handler
    // below, which finds no size changed.
    const layout = vi.spyOn(toolbar, "_doLayout");
    toolbar._handleContentResize();
    expect(layout).not.toHaveBeenCalled();
  });

  it("lets items of the old box model flex only while they overflow", async () => {
    const toolbar = renderInOldBrowser(true, 100, [item(200)]);
    expect(toolbar.getDomRef()).toHaveClass("qelMTBOldFlex", "qelMTBOverflow");
    toolbar.getDomRef()!.parentElement!.style.width = "300px";
    // With 300px the item of 200px fits, so the overflow class has to go, while it was needed at
    // 100px.
    await expect.poll(() => toolbar.$().hasClass("qelMTBOverflow")).toBe(false);
  });
});
