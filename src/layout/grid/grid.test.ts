/*
 * Renders grids on a test stage and checks what comes out: the class names of cells and root, the
 * measured places of the content, and the events. Most tests set a width on the grid's parent and
 * turn on `containerQuery`, so that the grid's own width decides the range; one boots a separate
 * frame, where the screen decides. The last group asks grid data directly, without a grid.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { flush, logged, owned, render } from "../../../test/support/stage";
import { placesIn, tile } from "../../../test/support/tiles";
import type { SettingsOf } from "../../base/classes";
import VariantLayoutData from "../../core/items/VariantLayoutData";
import ResponsiveFlowLayoutData from "../flow/ResponsiveFlowLayoutData";
import Grid from "./Grid";
import GridData from "./GridData";

type GridSettings = SettingsOf<"qel.ui.layout.Grid">;
type CellSettings = SettingsOf<"qel.ui.layout.GridData">;

const cell = (settings: CellSettings) => tile(10, 10, new GridData(settings));
/**
 * Strips the prefix that the grid's classes share, so that expectations list only the telling
 * parts, in the order in which they stand in the DOM.
 */
const shortClasses = (node: Element | null) => node!.className.replaceAll("qelUiRespGrid", "");
const firstCell = (grid: Grid) => shortClasses(grid.getDomRef()!.firstElementChild);

describe("a cell", () => {
  // Values are taken range by range. In the second row L is 4, since `spanL` beats the "l6" of
  // `span`; M stays 5, since 13 exceeds the 12 columns; S falls back to the grid's default of 6.
  // Hiding a cell in all three ranges leaves no visibility class at all.
  it.each<[GridSettings, CellSettings | null, string]>([
    [{ defaultSpan: "m4", defaultIndent: "L1 M0" }, null, "IndentL1 SpanL3 SpanM4 SpanS12"],
    [{ defaultSpan: "S6" }, { span: "l6m5", spanL: 4, spanM: 13 }, "SpanL4 SpanM5 SpanS6"],
    [{}, { indent: "L2", indentM: 3, indentS: 12 }, "IndentL2 IndentM3 SpanL3 SpanM6 SpanS12"],
    [{ defaultIndent: "L1 S2" }, { indent: "s0", indentM: 3 }, "IndentL1 SpanL3 SpanM6 SpanS12"],
    [{}, { linebreak: true, linebreakM: true, visibleL: false }, "Break HiddenL SpanL3 SpanM6 SpanS12"],
    [{}, { linebreakS: true, visibleL: false, visibleS: false }, "BreakS SpanL3 SpanM6 SpanS12 VisibleM"],
    [{}, { visibleL: false, visibleM: false, visibleS: false }, "SpanL3 SpanM6 SpanS12"],
    [{}, { moveBackwards: "L0", moveForward: "m2 S1" }, "BwdL0 FwdM2 FwdS1 SpanL3 SpanM6 SpanS12"],
  ])("in a grid with %o and with the data %o is %s", (settings, data, classes) => {
    expect(firstCell(render(new Grid({ ...settings, content: data ? cell(data) : tile() })))).toBe(classes);
  });

  // The flow data in front is skipped and the second grid data ignored, or the cell would show
  // SpanL2. Both changes come after the first rendering, so they must reach the cell through the
  // variant data.
  it("follows the first grid data among variants, and changes of it", () => {
    const data = new GridData({ span: "L1" });
    const multipleLayoutData = [new ResponsiveFlowLayoutData(), data, new GridData({ span: "L2" })];
    const grid = render(new Grid({ content: tile(10, 10, new VariantLayoutData({ multipleLayoutData })) }));
    data._setStylesInternal("x y");
    data.setSpanM(2);
    flush();
    expect(firstCell(grid)).toBe("SpanL1 SpanM2 SpanS12 x y");
  });

  // Each place is left, top, width and height. At 1216 px, 1200 remain beside a 16 px gutter, so a
  // column takes 100: the first cell spans three and is 300 - 16 = 284 wide, and the second starts
  // at 16 + 300 + 200 = 516 because of its indent. At 736 px the third cell is hidden and has no
  // place.
  it.each([
    [
      1216,
      [
        [16, 0, 284, 10],
        [516, 0, 384, 10],
        [116, 26, 84, 10],
      ],
    ],
    [
      736,
      [
        [16, 0, 344, 10],
        [376, 0, 344, 10],
      ],
    ],
    [
      376,
      [
        [16, 0, 344, 10],
        [16, 26, 164, 10],
        [196, 26, 164, 10],
      ],
    ],
  ])("takes the columns of the range in a grid of %i px", (width, places) => {
    const content = [
      tile(),
      cell({ span: "L4 S6", indent: "L2" }),
      cell({ span: "L1 S6", linebreakL: true, moveForward: "L1", visibleM: false }),
    ];
    expect(placesIn(render(new Grid({ containerQuery: true, content }), `width: ${width}px`))).toEqual(places);
  });
});

describe("a grid", () => {
  // A spacing that the style sheet doesn't serve becomes 1, as 3 and 1.5 do here. The number is
  // the expected left offset: a grid of 200 px in a parent of 400 starts at 100 when centred and
  // at 200 on the right.
  it.each<[GridSettings, string, number]>([
    [{ hSpacing: 0.5, vSpacing: 3, position: "Center" }, "HSpace05 PosCenter VSpace1", 100],
    [{ hSpacing: 1.5, vSpacing: 0, position: "Right" }, "HSpace1 PosRight VSpace0", 200],
    [{ hSpacing: 0, vSpacing: 2 }, "HSpace0 VSpace2", 0],
  ])("with %o has exactly its width", (settings, classes, offset) => {
    const grid = render(new Grid({ ...settings, width: "50%" }), "position: relative; width: 400px");
    // The range class is cut out because it isn't the subject here. The leading space follows the
    // root's plain class, of which nothing is left without the prefix.
    expect(shortClasses(grid.getDomRef()).replace(/ Media\S+/, "")).toBe(` ${classes}`);
    expect([grid.getDomRef()!.offsetLeft, grid.getDomRef()!.offsetWidth]).toEqual([offset, 200]);
  });

  // The widths sit on both sides of the breakpoints. From Desktop at 1025, hiding reports nothing,
  // 1024 is already Tablet, 601 is still Tablet and stays silent, and 600 is Phone.
  it("reports each change of its own range once, and none while it is hidden", async () => {
    const grid = render(new Grid({ containerQuery: true }), "width: 1025px");
    const ranges: unknown[] = [];
    grid.attachEvent("mediaChanged", (event) => ranges.push(event.getParameters()));
    for (const style of ["display: none", "width: 1024px", "width: 601px", "width: 600px"]) {
      grid.$().parent().attr("style", style);
      grid._onParentResize();
    }
    // Nobody calls `_onParentResize` this time, so the grid has to notice the new width by itself,
    // which takes a while and needs polling.
    grid.$().parent().width(1026);
    await expect
      .poll(() => ranges)
      .toEqual(["Tablet", "Phone", "Desktop"].map((media) => ({ id: grid.getId(), media })));
    expect(grid.getDomRef()!.className.match(/Media\S+/g)).toEqual(["Media-Std-Desktop"]);
  });

  // A screen of exactly 600 px still counts as Tablet, unlike a grid of that width. With columns
  // of 50 px, an indent of one and the usual span of six, the cell's left edge is at 600 - 50 -
  // 300 = 250.
  it("otherwise follows the screen, and starts at the right in a right-to-left page", async () => {
    const { core, load, element } = await bootFrame({ width: 600, config: { libs: "qel.ui.layout", rtl: "true" } });
    const FrameGrid = load("qel/ui/layout/Grid");
    const changed = vi.fn();
    const grid = new FrameGrid({ hSpacing: 0, defaultIndent: "M1", content: new FrameGrid() }).placeAt("content");
    // Attached before the first rendering, so the single call expected at the end also proves that
    // the initial range isn't reported as a change.
    grid.attachEvent("mediaChanged", changed);
    core.applyChanges();
    await expect.poll(() => placesIn(grid)[0][0]).toBe(250);

    element.style.width = "599px";
    await expect.poll(() => grid.$().hasClass("qelUiRespGridMedia-Std-Phone")).toBe(true);
    expect(changed).toHaveBeenCalledOnce();
  });

  // With calc() the cell would be (416 - 16) / 2 - 16 = 184 px wide. The expected 180 therefore
  // shows that the approximate shares are in use.
  it("goes by the shares of a typical width in a browser without calc()", async () => {
    vi.spyOn(CSS, "supports").mockReturnValue(false);
    const grid = render(new Grid({ containerQuery: true, content: cell({ span: "S6" }) }), "width: 416px");
    // This element sits in the document under a fixed id and would otherwise remain for later
    // tests.
    onTestFinished(() => document.getElementById("qelUiRespGridWithoutCalc")!.remove());
    await expect.poll(() => placesIn(grid)[0][2]).toBe(180);
  });

  // The replacements are own properties of the instance and hide the prototype's methods. The
  // guest is never added to the grid, so a cell appears only if rendering goes through
  // `getContent()`.
  it("asks the members that an owner has replaced", () => {
    const [guest, data] = [owned(tile()), owned(new GridData({ span: "L5" }))];
    const grid = Object.assign(new Grid({ containerQuery: true }), {
      getContent: () => [guest],
      _getLayoutDataForControl: () => data,
      _getAccessibleRole: () => "form",
      _onParentResize: vi.fn(),
    });
    expect(firstCell(render(grid))).toBe("SpanL5 SpanM6 SpanS12");
    expect(grid.getDomRef()).toHaveAttribute("role", "form");
    expect(grid._onParentResize).toHaveBeenCalledOnce();
  });

  // The floated grid is as wide as its content asks. A line break that holds in M alone can narrow
  // it into another range, where the break vanishes and the grid widens again.
  it("comes to rest where its content decides the width", () => {
    const content = [0, 1, 2, 3].map((index) => tile(200, 10, new GridData({ linebreakM: index === 2 })));
    const grid = render(
      new Grid({ containerQuery: true, hSpacing: 0, defaultSpan: "L6 M6 S12", content }),
      "float: left",
    );
    // Three passes must end in the same range; which one it is doesn't matter.
    const ranges = [0, 1, 2].map(() => (grid._onParentResize(), grid.getDomRef()!.className.match(/Std-(\w+)/)![1]));
    expect(new Set(ranges).size).toBe(1);
  });
});

describe("grid data", () => {
  // Grid data knows no defaults: a range without a value of its own yields undefined, and the grid
  // fills it in. An invalid 13 for `spanL` leaves the 5 from `span` in force.
  it.each<[CellSettings, (number | undefined)[]]>([
    [{ span: "L5 S12", spanL: 13, spanM: 2 }, [5, 2, 12]],
    [{ span: "l4 m10" }, [4, 10, undefined]],
    [{ span: "L3M6" }, [undefined, 6, undefined]],
  ])("with %o has the effective spans %o", (settings, spans) => {
    const data = owned(new GridData(settings));
    expect([data._getEffectiveSpanLarge(), data._getEffectiveSpanMedium(), data._getEffectiveSpanSmall()]).toEqual(
      spans,
    );
  });

  it("forwards a deprecated property with a warning", () => {
    const warnings = logged("warning");
    const data = owned(new GridData({ spanLarge: 4 }));
    expect([data.getSpanL(), data.getSpanLarge()]).toEqual([4, 4]);
    // One warning comes from the constructor's setting and one from `getSpanLarge()`; `getSpanL()`
    // gives none.
    expect(warnings).toEqual(Array(2).fill("Deprecated property spanLarge is used, please use spanL instead."));
  });
});
