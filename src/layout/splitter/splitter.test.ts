/*
 * Checks a rendered splitter: how it shares its space among the areas, how its bars react to
 * mouse, finger and keys, and how it behaves through renderings and in parents that take their
 * size from it. The tests compare up to three views of the same splitter: the calculated sizes,
 * the measured widths of its sections, and the sizes stored in the layout data. Where a test needs
 * a device, a text direction or a page of its own, it boots a frame and uses the classes loaded
 * there. Results that arrive with a delay are polled.
 */
import { describe, expect, it } from "vitest";
import { bootFrame, type Frame } from "../../../test/support/frame";
import { centreOf, finger, keys, mouse } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import { tile } from "../../../test/support/tiles";
import type { SettingsOf } from "../../base/classes";
import HBox from "../../m/flexBox/HBox";
import Slider from "../../m/slider/Slider";
import Grid from "../grid/Grid";
import { layoutDataOf } from "./geometry";
import Splitter from "./Splitter";
import SplitterLayoutData from "./SplitterLayoutData";

type Area = string | SettingsOf<"qel.ui.layout.SplitterLayoutData"> | null;

/**
 * A string is short for layout data with just that size. With null, the area has no layout data at
 * all.
 */
function area(hints: Area) {
  return tile(10, 10, hints ? new SplitterLayoutData(typeof hints === "string" ? { size: hints } : hints) : undefined);
}

/** On a desktop, each bar takes 6 px. */
function show(size: number, areas: Area[], settings?: SettingsOf<"qel.ui.layout.Splitter">): Splitter {
  const box =
    settings?.orientation === "Vertical" ? `width: 200px; height: ${size}px` : `width: ${size}px; height: 200px`;
  return render(new Splitter({ ...settings, contentAreas: areas.map(area) }), box);
}

/** Has an area of 100 px, and one for the rest. */
function splitterIn({ core, load }: Frame, settings: SettingsOf<"qel.ui.layout.Splitter">): Splitter {
  // The classes come from the frame, because those imported above belong to the test's own page.
  const [Data, Content] = [load("qel/ui/layout/SplitterLayoutData"), load("qel/ui/layout/VerticalLayout")];
  const contentAreas = ["100px", "auto"].map((size) => new Content({ layoutData: new Data({ size }) }));
  const splitter = new (load("qel/ui/layout/Splitter"))({ ...settings, contentAreas }).placeAt("content");
  core.applyChanges();
  return splitter;
}

const barOf = (splitter: Splitter, number = 0) => splitter.getDomRef(`splitbar-${number}`)!;
/**
 * Gives undefined for an area without layout data.
 */
const stored = (splitter: Splitter) => splitter.getContentAreas().map((control) => layoutDataOf(control)?.getSize());
/**
 * Takes direct children only, so that the sections of a nested splitter are not counted.
 */
const widths = (splitter: Splitter) => [...splitter.$().children("section")].map((section) => section.offsetWidth);

describe("the sizes of the areas", () => {
  // Pixels are served first, then percentages of the rest, then "auto". In the last row the areas
  // share 990 px: 90px leaves 900, 50% of that is 450, and the area with a minimum gets the other
  // 450. In the row before, an equal third would be less than 600, so the minimum wins and the two
  // others halve what is left.
  it.each<[number, Area[], number[]]>([
    [1004, ["200px", "auto", null], [200, 395, 395]],
    [1002, ["50%", "50%"], [497, 497]],
    [1002, ["30%", "auto"], [298, 696]],
    [1004, ["25%", "25%", "auto"], [247, 247, 495]],
    [1004, [{ minSize: 600 }, "auto", "auto"], [600, 195, 195]],
    [1004, [{ minSize: 100 }, "50%", "90px"], [450, 450, 90]],
  ])("in %i px, %j become %j", (size, areas, sizes) => {
    const splitter = show(size, areas);
    // The measured widths must agree too, so that the sizes are known to have reached the page.
    expect([splitter.getCalculatedSizes(), widths(splitter)]).toEqual([sizes, sizes]);
  });

  it("are reported when they need too much space or have an illegal value", () => {
    const [errors, infos] = [logged("error"), logged("info")];
    // The two pixel sizes need 1600 px, so nothing is left and "auto" gets 0. The calc value
    // contains both "px" and "%", but does not begin with a number and is therefore illegal.
    const splitter = show(1000, ["800px", "2em", "800px", "calc(5% + 1px)", "auto"]);
    expect(splitter.getCalculatedSizes()).toEqual([800, undefined, 800, undefined, 0]);
    // An illegal size is still written into the section's style, and 2em is 32 px at a font size
    // of 16 px.
    expect(widths(splitter)[1]).toBe(32);
    expect(errors).toEqual(["Illegal size value: 2em", "Illegal size value: calc(5% + 1px)"]);
    expect(infos.filter((text) => text.startsWith("[Splitter] The set sizes"))).toHaveLength(1);
  });

  it("follow the splitter's size and the layout data, with one event for each real change", async () => {
    const events: string[] = [];
    const splitter = show(407, ["auto", "auto"], {
      resize: (event) =>
        events.push(`${event.getParameter("oldSizes").join()}>${event.getParameter("newSizes").join()}`),
    });
    // A rendering that changes no size may not fire an event. The list at the end of the test has
    // no entry for it.
    splitter.rerender();
    splitter.$().parent().css({ width: 607, height: 100 });
    await expect.poll(() => events.length).toBe(2);
    expect(barOf(splitter).offsetHeight).toBe(100);

    // Two changes in a row have to end in a single event that shows the last size: 100 px, with
    // 500 px for the other area.
    layoutDataOf(splitter.getContentAreas()[0])!.setSize("50px").setSize("100px");
    await expect.poll(() => events).toEqual([">200,200", "200,200>300,300", "300,300>100,500"]);
  });

  it("wait for a hidden splitter to be shown", async () => {
    // Nothing can be measured while the parent is not displayed, so the areas get their widths
    // once it appears.
    const splitter = render(new Splitter({ contentAreas: [area("auto"), area("auto")] }), "display: none");
    splitter.$().parent().attr("style", "width: 407px");
    await expect.poll(() => widths(splitter)).toEqual([200, 200]);
  });

  it("share a usable width in a parent that takes its own from them, which leaves a slider its track", () => {
    const areas = [1, 2].map(() => new HBox({ items: [new Slider()] }));
    const [, second] = widths(render(new Splitter({ contentAreas: areas }), "display: inline-block"));
    expect(second).toBeGreaterThan(100);
    // The same boxes now go into a parent of just 40 px, and the track still has to be wider than
    // that.
    const track = render(new Splitter({ contentAreas: areas }), "width: 40px")
      .$()
      .find(".qelMSliderInner");
    expect(track.width()).toBeGreaterThan(40);
  });

  it("are measured again when the library's style sheet arrives late", async () => {
    const frame = await bootFrame();
    const splitter = splitterIn(frame, { width: "407px", height: "100px" });
    // Nothing is resized by the test, so the splitter must arrive at the right widths by itself:
    // 100 px, and 300 px for the rest.
    await expect.poll(() => widths(splitter)).toEqual([100, 300]);
  });
});

describe("a bar", () => {
  it("is only offered between two resizable areas", () => {
    // Bar 1 and bar 2 both touch the area that is not resizable, and bar 2 also touches one
    // without layout data. Both lose the tab stop and the title that the renderer writes for each
    // bar.
    const splitter = show(600, ["auto", "auto", { resizable: false }, null]);
    const states = [0, 1, 2]
      .map((number) => barOf(splitter, number))
      .map((bar) => [bar.tabIndex, bar.title, getComputedStyle(bar).visibility]);
    expect(states).toEqual([
      [0, "Press ARROW keys to move", "visible"],
      [-1, "", "hidden"],
      [-1, "", "hidden"],
    ]);
  });

  // Next to a fixed size, an "auto" area stays "auto" and takes up the difference. Between two
  // "auto" areas, both get pixels. In the last row, 200 and 200 would become 350 and 50, but the
  // minimum of 120 leaves 280 for the first.
  it.each<[Area[], number, string[]]>([
    [["auto", "200px"], 50, ["auto", "150px"]],
    [["50%", "auto"], -50, ["149px", "auto"]],
    [["auto", { minSize: 120 }], 150, ["280px", "120px"]],
  ])("between %j, dragged by %i px, stores %j", async (areas, x, sizes) => {
    const splitter = show(407, areas);
    await mouse.drag(barOf(splitter), { x });
    expect(stored(splitter)).toEqual(sizes);
    expect(barOf(splitter)).toHaveFocus();
    // The overlay that the renderer writes is not in the page outside a move.
    expect(splitter.getDomRef("overlay")).toBeNull();
  });

  it.each([
    [true, [230, 170]],
    [false, [200, 200]],
  ])("with live resize %s shows %j during a move, and can be moved again", async (live, sizes) => {
    const splitter = show(407, ["auto", "auto"]).setLiveResize(live);
    flush();
    const { x, y } = centreOf(barOf(splitter));
    await mouse.down({ x, y });
    await mouse.move({ x: x + 30, y });
    // The second area has 200 px, so a move by 201 would make it negative. It is ignored, and the
    // bar stays where the move by 30 has put it.
    await mouse.move({ x: x + 201, y });
    // Live resize changes the sections at once, but the layout data keeps its values until the
    // button is released.
    expect([widths(splitter), stored(splitter)]).toEqual([sizes, ["auto", "auto"]]);
    expect(splitter.getDomRef("overlayBar")!.offsetLeft).toBe(230);
    await mouse.move({ x: x + 40, y });
    await mouse.up();
    await expect.poll(() => splitter.getCalculatedSizes()).toEqual([240, 160]);
    await expect.poll(() => widths(splitter)).toEqual([240, 160]);

    // The second move has to start from the new sizes: 240 - 100 = 140.
    await mouse.drag(barOf(splitter), { x: -100 });
    await expect.poll(() => widths(splitter)).toEqual([140, 260]);
  });

  it("moves up and down once the splitter has become vertical", async () => {
    const splitter = show(407, ["auto", "auto"]).setOrientation("Vertical");
    flush();
    // Only the 20 px down count now. The box is 200 px high, which gives each area 96 px, so they
    // become 116 and 76.
    await mouse.drag(barOf(splitter), { x: 70, y: 20 });
    expect(stored(splitter)).toEqual(["116px", "76px"]);
  });

  it("follows a finger, mirrored in a right-to-left page", async () => {
    const frame = await bootFrame({ device: "phone", config: { libs: "qel.ui.layout", rtl: "true" } });
    const splitter = splitterIn(frame, { height: "200px" });
    await expect.poll(() => barOf(splitter).offsetWidth).toBe(1);
    await expect.poll(() => widths(splitter)[1]).toBeGreaterThan(100);

    // In a right-to-left page the first area lies on the right, so a move to the left widens it
    // from 100 to 160 px.
    await finger.drag(barOf(splitter), { x: -60 });
    await expect.poll(() => widths(splitter)[0]).toBe(160);
  });

  // Both areas start with 300 px. An arrow key moves by 20 px, and with Shift, like PageUp, by
  // 200. End stops at the second area's minimum of 100, whereas Home goes down to 0, as the first
  // area has no minimum.
  it.each([
    ["{ArrowRight}", ["320px", "280px"]],
    ["{ArrowUp}", ["280px", "320px"]],
    ["{Shift>}{ArrowLeft}{/Shift}", ["100px", "500px"]],
    ["{PageUp}", ["100px", "500px"]],
    ["{End}", ["500px", "100px"]],
    ["{Home}", ["0px", "600px"]],
  ])("moves by %s", async (key, sizes) => {
    const splitter = show(607, ["auto", { minSize: 100 }]);
    barOf(splitter).focus();
    await keys(key);
    expect(stored(splitter)).toEqual(sizes);
  });

  it("leaves the keys alone without keyboard support", async () => {
    const splitter = show(407, ["auto", "auto"]).setKeyboardSupport(false);
    await expect.poll(() => barOf(splitter).tabIndex).toBe(-1);
    // An element with a tabindex of -1 can still be focused by script, so the key does reach the
    // bar.
    barOf(splitter).focus();
    await keys("{ArrowRight}");
    expect(stored(splitter)).toEqual(["auto", "auto"]);
  });

  it("goes back when the move is cancelled", async () => {
    const splitter = show(407, ["auto", "auto"]);
    const { x, y } = centreOf(barOf(splitter));
    await mouse.down({ x, y });
    await mouse.move({ x: x + 30, y });
    barOf(splitter).dispatchEvent(new MouseEvent("contextmenu", { bubbles: true }));
    // The button is released after the cancellation, and this may not store the move after all.
    await mouse.up();
    await expect.poll(() => widths(splitter)).toEqual([200, 200]);
    expect(stored(splitter)).toEqual(["auto", "auto"]);
  });

  it("of a nested splitter leaves the outer one alone", async () => {
    const layoutData = new SplitterLayoutData();
    const inner = new Splitter({ layoutData, contentAreas: [area("auto"), area("auto")] });
    // Of the 621 px, the inner splitter gets 307, and each of its areas 150. Events on its bar
    // bubble through the outer splitter, which must not take them for its own.
    const outer = render(new Splitter({ contentAreas: [inner, area("auto")] }), "width: 621px; height: 100px");
    await expect.poll(() => widths(inner)).toEqual([150, 150]);
    await mouse.drag(barOf(inner), { x: 10 });
    expect([stored(inner), stored(outer)]).toEqual([
      ["160px", "140px"],
      ["auto", "auto"],
    ]);
  });

  it("changes the range of a grid that goes by its own width", async () => {
    // The window keeps its width throughout, so it is the grid's own width that has to change the
    // range, from 1100 to 550 px.
    const grid = new Grid({ containerQuery: true, layoutData: new SplitterLayoutData({ size: "1100px" }) });
    // The box is wider than the window, and shifted so that the bar stays within reach.
    const box = "width: 1300px; height: 100px; margin-left: -400px";
    const splitter = render(new Splitter({ contentAreas: [grid, area("15%")] }), box);
    expect(grid.getDomRef()).toHaveClass("qelUiRespGridMedia-Std-Desktop");
    await mouse.drag(barOf(splitter), { x: -550 });
    expect(stored(splitter)).toEqual(["550px", "578px"]);
    await expect.poll(() => grid.getDomRef()).toHaveClass("qelUiRespGridMedia-Std-Phone");
  });

  it("warns of a movement or a key type that it does not know", () => {
    const warnings = logged("warning");
    const splitter = show(407, ["auto", "auto"]);
    // An unknown movement leaves the sizes as they are.
    splitter._resizeContents(0, NaN, true);
    expect(stored(splitter)).toEqual(["auto", "auto"]);
    // An unknown key type warns as well, but counts as a move by 0, which turns the "auto" sizes
    // into pixels. The target is the icon inside the bar, so the bar must also be found from a
    // child.
    splitter._onKeyboardResize("sideways", { target: splitter.getDomRef("splitbar-0-icon")! });
    expect([stored(splitter), warnings.length]).toEqual([["200px", "200px"], 2]);
  });
});

describe("in use", () => {
  it("keeps the focus on a bar through a rendering", async () => {
    const splitter = show(600, ["100px", "100px", "auto"]);
    barOf(splitter, 1).focus();
    await keys("{ArrowRight}");
    splitter.invalidate();
    flush();
    // The key goes to whatever has the focus after the rendering. Two steps of 20 px make 140 only
    // if that is the same bar.
    await keys("{ArrowRight}");
    await expect.poll(() => widths(splitter)[1]).toBe(140);
    expect(document.activeElement).toBe(barOf(splitter, 1));
  });

  it.each(["mouse", "finger"] as const)("lets the %s move a bar on through a rendering", async (device) => {
    const frame = await bootFrame(device === "finger" ? { device: "phone" } : {});
    const splitter = splitterIn(frame, { height: "200px" });
    const pointer = { mouse, finger }[device];
    const { x, y } = centreOf(barOf(splitter));
    await pointer.down({ x, y });
    await pointer.move({ x: x + 30, y });
    // The rendering comes in the middle of a move. The distance still counts from where the
    // pointer went down: 100 + 60 = 160.
    splitter.rerender();
    await pointer.move({ x: x + 60, y });
    await pointer.up();
    await expect.poll(() => widths(splitter)[0]).toBe(160);
    expect(barOf(splitter).style.visibility).toBe("");
  });

  it.each<["Vertical" | "Horizontal", string, string[]]>([
    ["Vertical", "", ["auto", "auto"]],
    ["Vertical", "", ["30%", "30%"]],
    ["Vertical", "display: none", ["100px", "auto"]],
    ["Horizontal", "float: left", ["100px", "auto"]],
  ])("keeps its sizes in a parent that takes its size from it: %s, '%s', %j", (orientation, css, sizes) => {
    const contentAreas = sizes.map((size) => tile(200, 200, new SplitterLayoutData({ size })));
    const splitter = render(new Splitter({ orientation, contentAreas }), css);
    // Shows the parent of the row that starts hidden.
    splitter.$().parent().css("display", "");
    // This first call settles the sizes. Another one and a rendering must then give the same
    // result: if the parent's size followed from the areas and the areas' from the parent, they
    // could change with each pass.
    splitter._resize();
    const first = splitter.getCalculatedSizes();
    splitter._resize();
    splitter.rerender();
    expect(splitter.getCalculatedSizes()).toEqual(first);
    // Stable sizes are not enough, as the second area could have collapsed.
    expect(first[1]).toBeGreaterThan(50);
  });
});
