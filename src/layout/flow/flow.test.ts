/*
 * Renders flow layouts at a given width and reads the percentages of their containers back from
 * the page, where each child of the root is one line. Size changes go through the parent element
 * and are reported later, so those tests poll. Changes of layout data or visibility take effect at
 * once, so they are mostly read without waiting.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import { tile } from "../../../test/support/tiles";
import type { SettingsOf } from "../../base/classes";
import { Field } from "../../core/fixtures/controls";
import ResizeHandler from "../../core/ResizeHandler";
import ResponsiveFlowLayout from "./ResponsiveFlowLayout";
import ResponsiveFlowLayoutData from "./ResponsiveFlowLayoutData";

type Hints = SettingsOf<"qel.ui.layout.ResponsiveFlowLayoutData"> | null;

/**
 * With null the tile has no layout data, with `{}` it has data that holds the defaults. Both come
 * to a weight of 1 and a minimum of 100 pixels.
 */
const item = (hints: Hints = null) => tile(10, 10, hints ? new ResponsiveFlowLayoutData(hints) : undefined);

const show = (width: number, hints: Hints[]) =>
  render(new ResponsiveFlowLayout({ content: hints.map(item) }), `width: ${width}px`);

/** The containers' percentages: "50 50 | 100". */
const linesOf = (layout: ResponsiveFlowLayout) =>
  [...layout.getDomRef()!.children]
    .map((line) => [...line.children].map((container) => parseInt((container as HTMLElement).style.width)).join(" "))
    .join(" | ");

const resize = (layout: ResponsiveFlowLayout, width: number) => layout.$().parent().width(width);

describe("a flow layout", () => {
  // At 300 pixels a third rounds down to 33%, less than the minimum of 100 pixels, so two items
  // get 34% and the last takes the remaining 32%. At 299 the three minima no longer fit. Two
  // unbreakable items stay apart, since neither has a breakable one before it to join.
  it.each<[number, Hints[], string]>([
    [300, [null, null, null], "34 34 32"],
    [299, [null, null, null], "50 50 | 100"],
    [400, [{ weight: 2 }, {}], "66 34"],
    [400, [{ minWidth: 500 }, {}], "100 | 100"],
    [900, [{}, { linebreak: true }, {}], "100 | 50 50"],
    [400, [{ linebreakable: false }, { linebreakable: false }], "50 50"],
    [0, [null, null], "100 | 100"],
  ])("of %i px shares its lines among %j as %s", (width, hints, lines) => {
    expect(linesOf(show(width, hints))).toBe(lines);
  });

  it("keeps a control that cannot break in the container of the one before it", () => {
    const layout = show(900, [
      {},
      { linebreak: true },
      { linebreakable: false, weight: 2, minWidth: 50, margin: false },
    ]);
    // The group is the only item of the second row, hence `cont1`. The weights 1 and 2 give 33%
    // and 66%, and the last member takes the percent lost by rounding.
    const [, leader, follower] = layout.getContent();
    const [first, second] = [leader, follower].map((control) => control.getDomRef()!.parentElement!);
    expect([first.id, first.style.cssText]).toEqual([
      `${leader.getId()}-cont1_0-multi0`,
      "min-width: 100px; width: 33%;",
    ]);
    expect([second.id, second.style.cssText]).toEqual([
      `${follower.getId()}-cont1_1-multi1`,
      "min-width: 50px; width: 67%;",
    ]);
    expect([first.className, second.className]).toEqual([
      "qelUiRFLMultiContent qelUiRFLPaddingClass",
      "qelUiRFLMultiContent",
    ]);

    const path = `#${layout.getId()}-row1.qelUiRFLCompleteRow > .qelUiRFLFullLength > .qelUiRFLMultiContainerContent`;
    expect(first.parentElement!.matches(path)).toBe(true);
  });

  it("shows all of a group whose members would together be too wide", () => {
    // The weights give 90% and 10%. The follower's 22 pixels grow to its minimum of 100, which
    // together with the leader's 198 exceeds 220, so the leader has to shrink.
    const layout = show(220, [{ weight: 9 }, { linebreakable: false }]);
    const [leader, follower] = layout.getContent().map((control) => boxOf(control.getDomRef()!.parentElement));
    expect([leader.width > 99, follower.width > 99, follower.right <= boxOf(layout).right]).toEqual([true, true, true]);
  });

  it("writes all rows anew when one wraps differently, and keeps the focus", async () => {
    const field = new Field();
    const layout = render(
      new ResponsiveFlowLayout({ content: [field, item({ linebreak: true }), item()] }),
      "width: 400px",
    );
    // The field's own row wraps the same at both widths, but a change in the other row writes it
    // again too, so the focus has to survive that.
    field.focus();
    resize(layout, 150);
    await expect.poll(() => linesOf(layout)).toBe("100 | 100 | 100");
    expect(field.getDomRef()).toHaveFocus();
    resize(layout, 400);
    await expect.poll(() => linesOf(layout)).toBe("100 | 50 50");
  });

  it("follows a size that it regains right after a rendering in another one", async () => {
    const layout = show(400, [null, null]);
    // Waits until the size of 401 pixels has been reported. The narrowing and the rendering below
    // then happen without a pause, so only a registration made anew by the rendering starts from
    // 150 pixels and sees the return to 401 as a change.
    await new Promise((resolve) => {
      ResizeHandler.register(layout, resolve);
      resize(layout, 401);
    });
    resize(layout, 150);
    layout.rerender();
    expect(linesOf(layout)).toBe("100 | 100");
    resize(layout, 401);
    await expect.poll(() => linesOf(layout)).toBe("50 50");
  });

  // From right to left the offsets fall along a line, so the current wrapping is read from the
  // last item backwards. Read forwards, it would seem to differ from the target and cause a
  // needless writing.
  it.each(["false", "true"])("writes nothing while the wrapping stays (right to left: %s)", async (rtl) => {
    const { core, load, window } = await bootFrame({ width: 250, config: { libs: "qel.ui.layout", rtl } });
    const [Flow, Child] = [load("qel/ui/layout/ResponsiveFlowLayout"), load("qel/ui/layout/VerticalLayout")];
    const layout = new Flow({ content: [new Child(), new Child(), new Child()] }).placeAt("content");
    await expect.poll(() => core.isThemeApplied()).toBe(true);
    core.applyChanges();
    layout.rerender();

    const written = vi.spyOn(layout, "renderContent");
    window.document.body.style.width = "220px";
    // Waiting for a report of the last size makes the count of zero meaningful: the layout has had
    // its chance to write.
    await new Promise((resolve) => {
      load("qel/ui/core/ResizeHandler").register(layout, resolve);
      window.document.body.style.width = "210px";
    });
    expect([linesOf(layout), written.mock.calls.length]).toEqual(["50 50 | 100", 0]);
  });

  it("watches its size only while it is responsive and has content", () => {
    const register = vi.spyOn(ResizeHandler, "register");
    // The first layout has no rows and the second is not responsive; either is enough to keep
    // `onAfterRendering` from registering.
    render(new ResponsiveFlowLayout());
    render(new ResponsiveFlowLayout({ responsive: false, content: item() }));
    expect(register).not.toHaveBeenCalled();
  });

  it("shows a change of layout data at once, and does not render a control that is being destroyed", () => {
    const data = new ResponsiveFlowLayoutData();
    const doomed = tile(10, 10, data);
    const layout = render(new ResponsiveFlowLayout({ content: [doomed, item()] }), "width: 400px");
    data.setWeight(3);
    expect(linesOf(layout)).toBe("75 25");

    doomed.destroy();
    flush();
    // The two renderings are the first one and the one for the new weight. Losing its layout data
    // during `destroy` must not add a third.
    expect([linesOf(layout), doomed.iRenderings]).toEqual(["100", 2]);
  });

  it("survives a control that changes its layout data while it is rendered", () => {
    const data = new ResponsiveFlowLayoutData();
    const restless = tile(10, 10, data).addDelegate({
      // Each rendering changes the data again, which calls back into the layout in the middle of
      // its writing. Without the guard in `computeWidths` this would never end.
      onBeforeRendering: () => data.setMinWidth(data.getMinWidth() + 1),
    });
    expect(linesOf(render(new ResponsiveFlowLayout({ content: [item(), restless] }), "width: 400px"))).toBe("50 50");
  });
});

it("flow layout data refuses a weight below 1 and a break that cannot break", () => {
  const warnings = logged("warning");
  // The settings take effect in the order given, so of two that contradict each other the first
  // one stays and the second is refused. With the refused weight that makes three warnings.
  const breaking = owned(new ResponsiveFlowLayoutData({ weight: 0, linebreak: true, linebreakable: false }));
  const joined = owned(new ResponsiveFlowLayoutData({ linebreakable: false, linebreak: true }));
  expect([breaking.getWeight(), breaking.getLinebreakable(), joined.getLinebreak()]).toEqual([1, true, false]);
  expect(warnings).toHaveLength(3);
});

it("does not bring back a control that was destroyed without an invalidation", async () => {
  const layout = show(300, [null, null, null]);
  // With `true` no rendering follows, so the rows still hold the destroyed control until the
  // resize makes `computeWidths` group them anew. Otherwise there would be three lines at 150
  // pixels.
  layout.getContent()[0].destroy(true);
  resize(layout, 150);
  await expect.poll(() => linesOf(layout)).toBe("100 | 100");
});

it("leaves no place to a hidden control, and lets the next one begin its row", () => {
  const layout = show(400, [{}, {}, { linebreak: true }, {}]);
  const [first, , third] = layout.getContent();
  first.setVisible(false);
  // The hidden third control still passes its line break on to the fourth, so two rows remain with
  // one visible control each.
  third.setVisible(false);
  expect(linesOf(layout)).toBe("100 | 100");
  first.setVisible(true);
  flush();
  expect(linesOf(layout)).toBe("50 50 | 100");
  expect(first.getDomRef()!.isConnected).toBe(true);
});

it("fills its lines when a phone is turned back, also after a change of theme", async () => {
  // At 740 pixels both share a line with 37% and 63%. At 280 they need 192 and 175 pixels, so each
  // must get a line and 100% of it, not just be wrapped by the browser with its old share.
  const layout = show(740, [{ weight: 3, minWidth: 192 }, { weight: 5 }]);
  layout.onThemeChanged();
  resize(layout, 280);
  await expect.poll(() => linesOf(layout)).toBe("100 | 100");
});
