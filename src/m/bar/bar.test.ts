/*
 * Checks the tag and label of bars, the widths and positions of their three areas, and how these
 * follow changes of size, text and content. renderBar makes a bar 400 pixels wide from blocks of
 * known size, so its numbers can be worked out by hand, and stylesOf reads what the layout wrote.
 * Changes of size take effect later, so such cases poll or wait for frames.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, centreOf, click } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import { act } from "../../kit/act";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import SearchField from "../searchField/SearchField";
import Label from "../text/Label";
import Title from "../text/Title";
import Toolbar from "../toolbar/Toolbar";
import Bar from "./Bar";
import type { BarContext } from "./BarInPageEnabler";
import Block from "./fixtures/Block";

const blocks = (size: number) => (size ? [new Block({ size })] : []);

function renderBar(left: number, middle: number, right: number): Bar {
  const bar = new Bar({ contentLeft: blocks(left), contentMiddle: blocks(middle), contentRight: blocks(right) });
  return render(bar, "width: 400px");
}

/**
 * An empty string means that the area has no inline style from the layout.
 */
const stylesOf = (bar: Bar) => ["BarLeft", "BarPH", "BarRight"].map((part) => bar.getDomRef(part)!.style.cssText);

describe("a bar's place", () => {
  it("gives it a tag and a hidden label, and a class if it has no design of its own", () => {
    const toolbar = render(new Toolbar());
    expect(toolbar.getDomRef()!.matches("div.qelMIBar:not(.qelMIBar-CTX, [aria-labelledby])")).toBe(true);

    // Applying a place removes no style class, so the header's class stays, while the tag and the
    // label key are those of the last call.
    toolbar.applyTagAndContextClassFor("header").applyTagAndContextClassFor("footer").rerender();
    const root = toolbar.getDomRef()!;
    expect(root.matches("footer.qelMIBar-CTX.qelMHeader-CTX.qelMFooter-CTX")).toBe(true);
    expect(document.getElementById(root.getAttribute("aria-labelledby")!)).toHaveTextContent("Footer");

    // The header class comes from the renderer, by the design. As that is not Auto, the footer
    // gives the bar its tag and label but no class.
    const bar = render(new Bar({ design: "Header" }).applyTagAndContextClassFor("footer"));
    expect(bar.getDomRef()!.matches("footer.qelMIBar-CTX.qelMHeader-CTX:not(.qelMFooter-CTX)")).toBe(true);
  });

  // Plain objects inherit a member named constructor, so this name would slip past a lookup that
  // also took inherited keys.
  it.each(["title", "constructor"])("is left alone by the unknown context %s", (context) => {
    const errors = logged("error");
    const bar = render(new Bar().applyTagAndContextClassFor("subheader"));
    expect(bar.applyTagAndContextClassFor(context as BarContext).getHTMLTag()).toBe("Header");
    expect(errors).toEqual([`The context ${context} is not known`]);
  });
});

describe("Bar", () => {
  // The numbers are the widths of left, middle and right. With 100, 150 and 60 the centred middle
  // runs from 125 to 275, clear of both sides. With 150 on the left it would start underneath that
  // area, so it gets the room between the sides, 400 - 150 - 60 = 190. Sides of 350 and 100 exceed
  // the bar: the right keeps its width, the left gets 400 - 100 = 300 and the middle is hidden.
  it.each([
    ["middle only", [0, 150, 0], ["", "width: 100%;", ""]],
    ["left only", [50, 0, 0], ["width: 100%;", "", ""]],
    ["right only", [0, 0, 50], ["", "", "width: 100%;"]],
    ["room to centre", [100, 150, 60], ["", "", ""]],
    ["left overlaps", [150, 150, 60], ["", "position: absolute; width: 190px; left: 150px;", ""]],
    ["sides fill the bar exactly", [300, 50, 100], ["", "", ""]],
    ["sides too wide", [350, 50, 100], ["width: 300px;", "visibility: hidden; width: 0px;", ""]],
    ["right too wide", [50, 50, 450], ["width: 0px;", "visibility: hidden; width: 0px;", "width: 400px;"]],
  ])("lays out its areas: %s", (_, [left, middle, right], styles) => {
    expect(stylesOf(renderBar(left, middle, right))).toEqual(styles);
  });

  it("centres the middle on the whole bar, moves it aside as the bar narrows, and then rests", async () => {
    const bar = renderBar(100, 150, 20);
    const offset = () => boxOf(bar.getDomRef("BarPH")).x - boxOf(bar).x;
    expect(offset()).toBe(125);

    const layout = vi.spyOn(bar, "_updatePosition");
    bar.getDomRef()!.parentElement!.style.width = "300px";
    // Centred in 300, the middle would start at (300 - 150) / 2 = 75, under the left area, so it
    // starts at 100 instead.
    await expect.poll(offset).toBe(100);

    // Adding a listener makes the timer tick at once.
    const tick = () => {};
    getCore().attachIntervalTimer(tick);
    getCore().detachIntervalTimer(tick);
    // The one call belongs to the narrowing. A second would mean that the layout had set itself
    // off again.
    expect(layout).toHaveBeenCalledOnce();
  });

  it.each<[string, string, (button: Button) => unknown]>([
    ["contentLeft", "short", (button) => button.setText("Back")],
    ["contentLeft", "invisible", (button) => button.setVisible(false)],
    ["contentRight", "short", (button) => button.setText("Save")],
  ])("shows the middle again when a long %s becomes %s", async (side, _, change) => {
    const button = new Button({ text: "Long ".repeat(40) });
    // The computed key comes last, so the long button replaces the block of its side.
    const content = { contentLeft: blocks(50), contentMiddle: blocks(50), contentRight: blocks(50), [side]: button };
    const bar = render(new Bar(content), "width: 400px");
    // Makes sure that the bar starts out too tight; otherwise the empty styles below would prove
    // nothing.
    expect(bar.getDomRef()).toHaveClass("qelMBarOneLine");
    change(button);
    await expect.poll(() => stylesOf(bar)).toEqual(["", "", ""]);
  });

  it("shows a flexible middle again when a long side becomes short", async () => {
    const contentLeft = new Button({ text: "Long ".repeat(40) });
    const content = { contentLeft, contentMiddle: blocks(50), contentRight: blocks(50) };
    const bar = render(new Bar({ enableFlexBox: true, ...content }), "width: 400px");
    contentLeft.setText("Back");
    await expect.poll(() => bar.$("BarPH").css("visibility")).toBe("visible");
  });

  it("watches only itself and the areas that have content", () => {
    const bar = renderBar(0, 50, 0);
    const watched = () => Bar._aResizeHandlers.filter((name) => bar[name]);
    expect(watched()).toEqual(["_sResizeListenerId", "_sResizeListenerIdMid"]);
    bar.destroyContentMiddle();
    flush();
    expect(watched()).toEqual([]);
  });

  it("measures nothing for a single area, which has all the room", () => {
    // The spies have to be in place before the bar is rendered, or its first layout would go
    // unseen.
    const measured = [
      vi.spyOn(HTMLElement.prototype, "offsetWidth", "get"),
      vi.spyOn(Element.prototype, "getClientRects"),
    ];
    const root = renderBar(0, 50, 0).getDomRef()!;
    expect(measured.flatMap(({ mock }) => mock.contexts).filter((node) => root.contains(node as Node))).toEqual([]);
  });

  it("fills the space between the sides with a flex box on request, and gives the content back afterwards", () => {
    const [first, second] = [new Block({ size: 30 }), new Block({ size: 40 })];
    const bar = renderBar(100, 0, 60).addContentMiddle(first).setEnableFlexBox(true);
    const placeOfBox = () => [bar.$("BarPH").position().left, bar.$("BarPH").width()];
    flush();
    expect(bar.getDomRef("BarPH")).toHaveClass("qelMHBox", "qelMBarPH");
    expect(bar.getDomRef("BarPH")).toHaveStyle({ display: "flex", alignItems: "center" });
    // The box gets 400 - 100 - 60 = 240 from the left area's end on. The aggregation is empty
    // because the box now holds the content.
    expect([placeOfBox(), bar.getContentMiddle()]).toEqual([[100, 240], []]);

    bar.addContentMiddle(second);
    flush();
    // The parent is the flex box. Rendering it alone must not lose the place that the bar's layout
    // gave it.
    first.getParent<Block>()!.rerender();
    expect([placeOfBox(), bar.$("BarPH").children().length]).toEqual([[100, 240], 2]);

    bar.setEnableFlexBox(false);
    flush();
    expect(bar.getContentMiddle()).toEqual([first, second]);
    expect(second.getDomRef()!.parentElement).toBe(bar.getDomRef("BarPH"));
  });

  it("replaces the bound content of a flexible middle", () => {
    const model = new JSONModel([{ name: "Old" }]);
    const contentMiddle = { path: "/", template: owned(new Button({ text: "{name}" })) };
    const bar = render(new Bar({ enableFlexBox: true, contentMiddle }).setModel(model));
    model.setData([{ name: "New" }]);
    flush();
    // An old button left behind in the box would add its text here.
    expect(bar.$().text()).toBe("New");
  });

  it("is mirrored from right to left", async () => {
    const { core, load } = await bootFrame({ width: 400, query: "?qel-ui-rtl=true", config: { libs: "qel.m" } });
    const [FrameBar, Button] = [load("qel/m/Bar"), load("qel/m/Button")];
    const [contentLeft, contentMiddle, contentRight] = ["150px", "150px", "50px"].map((width) => new Button({ width }));
    new FrameBar({ contentLeft, contentMiddle, contentRight }).placeAt("content");
    core.applyChanges();

    // Mirrored, the right content comes first. The left button ends at 246 + 150 = 396, which
    // leaves the same 4 pixels at its edge as the right one has.
    const positions = () => [contentRight, contentMiddle, contentLeft].map((item) => item.$().offset()!.left);
    await expect.poll(positions).toEqual([4, 75, 246]);
  });
});

describe("a tight bar", () => {
  const button = (text: string) => new Button({ text });
  // Makes new buttons at each call, as a control cannot stand in two areas at once.
  const wide = () => ["Edit", "Delete", "Forward"].map((text) => button(`${text} this one`));

  it.each<[string, () => Partial<Record<"contentLeft" | "contentMiddle" | "contentRight", Control[]>>]>([
    ["a wide right area", () => ({ contentLeft: [button("Back")], contentRight: wide() })],
    ["a wide left area", () => ({ contentLeft: wide(), contentRight: [button("Save")] })],
    [
      "a field between buttons",
      () => ({ contentLeft: wide(), contentMiddle: [new SearchField()], contentRight: wide() }),
    ],
    ["one wide area", () => ({ contentRight: wide() })],
  ])("has all in reach and nothing over another: %s", (_, create) => {
    const content = create();
    const bar = render(new Bar(content), "width: 320px");
    // The keys are written in the order left, middle, right, and the comparison of neighbours
    // below relies on that.
    const controls = Object.values(content).flat();
    const boxes = controls.map((control) => boxOf(control));
    // Slicing shifts the indexes by one, so boxes[index] is the left neighbour of the box at hand.
    for (const [index, { x }] of boxes.slice(1).entries())
      expect(x).toBeGreaterThanOrEqual(boxes[index].x + boxes[index].width);
    for (const control of controls) {
      // A control may lie out of view as long as scrolling brings it whole into the 320 pixels.
      // The width over 40 rules out one squeezed to almost nothing.
      control.getDomRef()!.scrollIntoView({ inline: "nearest" });
      const { x, width } = boxOf(control);
      const [start, end] = [x, x + width].map((edge) => Math.round(edge - boxOf(bar).x));
      expect([start >= 0, end <= 320, width > 40]).toEqual([true, true, true]);
    }
  });
});

it("shortens its middle label before a button leaves the window", () => {
  const [label, last] = [new Label({ text: "Orders of the current quarter" }), new Button({ text: "Save" })];
  const contentRight = [new Button({ text: "Edit" }), new Button({ text: "Discard" }), last];
  const bar = render(
    new Bar({ contentLeft: new Button({ icon: "qel-icon://menu" }), contentMiddle: label, contentRight }),
    "width: 360px",
  );
  expect(boxOf(last).right).toBeLessThanOrEqual(boxOf(bar).right);
  expect(boxOf(label).width).toBeGreaterThanOrEqual(40);
});

it("stays where it was scrolled to when a button in it is pressed or renamed", async () => {
  const press = vi.fn();
  const buttons = ["Edit", "Delete", "Forward"].map((text) => new Button({ text: `${text} this one`, press }));
  const bar = render(new Bar({ contentLeft: [new Button({ text: "Back" })], contentRight: buttons }), "width: 320px");
  const root = bar.getDomRef()!;
  // The browser cuts 500 down to the furthest possible position, and reading it back gives the
  // real end.
  root.scrollLeft = 500;
  const end = root.scrollLeft;
  await click(buttons[2]);
  // The longer text widens the content, so the end moves on while the bar has to stay where it
  // was.
  buttons[0].setText("Change this one");
  await new Promise(requestAnimationFrame);
  expect([end > 40, root.scrollLeft, press.mock.calls.length]).toEqual([true, end, 1]);
});

it("is laid out as before when it is shown again after a pause", async () => {
  const bar = renderBar(100, 150, 60);
  const place = bar.getDomRef()!.parentElement!;
  vi.spyOn(act, "isActive").mockReturnValue(false);
  place.style.display = "none";
  // The sizes are checked while the bar has no box, so a layout that relied on widths of 0 would
  // leave wrong styles behind.
  getCore().oResizeHandler?.checkSizes();
  place.style.display = "";
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(stylesOf(bar)).toEqual(["", "", ""]);
  expect(bar.getDomRef()).not.toHaveClass("qelMBarOneLine");
});

// The middle content sits in the flex box and not in contentMiddle, so a clone made from that
// aggregation alone would come out empty.
it("the clone of a rendered flex-box bar has its middle content", () => {
  const bar = render(new Bar({ enableFlexBox: true, contentMiddle: [new Button({ text: "Middle" })] }));
  expect(render(bar.clone()).$().text()).toBe("Middle");
});

it("leaves its left area to a press, also when its style sheet comes after it", async () => {
  const sheets = [...document.styleSheets].filter(({ href }) => href?.includes("/qel/m/"));
  for (const sheet of sheets) sheet.disabled = true;
  // Puts the sheets back even when the test fails, since they belong to the whole document.
  onTestFinished(() => sheets.forEach((sheet) => (sheet.disabled = false)));
  const button = new Button({ text: "Back" });
  const bar = render(new Bar({ contentLeft: button, contentMiddle: new Title({ text: "Tea" }) }));
  boxOf(bar);
  await new Promise(requestAnimationFrame);
  for (const sheet of sheets) sheet.disabled = false;
  // Asks which element lies on top at the button's centre; a middle area spread over the left one
  // would be hit instead.
  const isHit = () => {
    const { x, y } = centreOf(button);
    return button.getDomRef()!.contains(document.elementFromPoint(x, y));
  };
  await expect.poll(isHit).toBe(true);
});
