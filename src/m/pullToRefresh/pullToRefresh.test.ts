/*
 * Tests the pull-to-refresh control in a browser, first where a click or key refreshes, then in a
 * frame booted as a phone, where a finger drags the area into view. The phone tests in the table
 * run once for each scrolling engine and share `phone()`, which puts the area above a tall filler
 * in a 500px container. Its `shownHeight` tells how much of the area is in sight, and is polled
 * where a scroll has to settle first.
 */
import { describe, expect, it, vi } from "vitest";
import { commands } from "vitest/browser";
import { picture } from "../../../test/gallery/pictures";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, centreOf, click, finger, keys } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import ScrollContainer from "../scrollContainer/ScrollContainer";
import PullToRefresh from "./PullToRefresh";

describe("without touch", () => {
  it("refreshes on a click or a key, once until it is hidden", async () => {
    const refresh = vi.fn();
    const area = render(new PullToRefresh({ refresh }));
    await click(area);
    // The click has already started loading, so Enter must not fire a second `refresh`.
    await keys("{Enter}");
    expect(refresh).toHaveBeenCalledOnce();
    // A new rendering must show the loading state again, so the control itself has to remember it.
    area.rerender();
    expect([area.$("T").text(), area.$("busy").is(":visible")]).toEqual(["Loading...", true]);

    area.hide();
    expect([area.$().text(), area.$("busy").is(":visible")]).toEqual(["Refresh", false]);
    await keys(" ");
    // `hide` has ended the loading, so Space counts again: one call from the click and one from
    // here make two.
    expect(refresh).toHaveBeenCalledTimes(2);
  });

  it("shows the logo or, in its place, a custom icon", () => {
    const area = render(new PullToRefresh({ showIcon: true }));
    const icons = () => [area.$().hasClass("qelMPullDownLogo"), area.$().find(".qelMPullDownCI > img").length];
    expect(icons()).toEqual([true, 0]);
    area.setCustomIcon(picture());
    flush();
    expect(icons()).toEqual([false, 1]);
  });

  it("leaves its container's delegate when it is destroyed", () => {
    const area = new PullToRefresh();
    const delegate = render(new ScrollContainer({ content: area })).getScrollDelegate();
    // The delegate holds a reference to the area, which must not outlive it.
    expect(delegate._oPullDown).toBe(area);
    area.destroy();
    expect(delegate._oPullDown).toBeNull();
  });
});

describe.each([false, true])("on a phone (transform engine: %s)", (transformScroll) => {
  async function phone() {
    const frame = await bootFrame({ device: "phone" });
    const refresh = vi.fn();
    const area = new (frame.load("qel/m/PullToRefresh"))({ refresh });
    const filler = new (frame.load("qel/m/ScrollContainer"))({ height: "2000px" });
    const container = new (frame.load("qel/m/ScrollContainer"))({ height: "500px", content: [area, filler] });
    // The container's own delegate gives way to one whose engine the test chooses through
    // `transformScroll`. This has to come before `placeAt`, so that the first rendering already
    // meets the new delegate.
    container.setVertical(true).getScrollDelegate().destroy();
    const Delegate = frame.load("qel/ui/core/delegate/ScrollEnablement");
    const delegate = new Delegate(container, `${container.getId()}-scroll`, { vertical: true, transformScroll });
    container.getScrollDelegate = () => delegate;
    container.placeAt("content");
    frame.core.applyChanges();
    // The bottom edge of an area that is scrolled out at the top is zero or negative, so -20
    // counts as 0.
    const shownHeight = () => Math.max(Math.round(boxOf(area).bottom), 0);
    return { area, container, frame, refresh, shownHeight };
  }

  it("is pulled into view, loads on release, and stays until it is hidden", async () => {
    const { area, container, refresh, shownHeight } = await phone();
    expect(shownHeight()).toBe(0);
    await finger.down({ x: 100, y: 100 });
    await finger.move({ x: 100, y: 130 });
    // The finger has moved from 100 to 130, and the area follows it by the same 30px.
    await expect.poll(shownHeight).toBe(30);
    expect(area.$("T").text()).toBe("Pull Down to Refresh");
    await finger.move({ x: 100, y: 300 });
    // After 200px of pull the area shows far less than that, and how much depends on the engine.
    // 48px is also what stays in view during loading, as checked below.
    await expect.poll(shownHeight).toBe(transformScroll ? 48 : 68);
    expect([area.$("T").text(), area.$().hasClass("qelMFlip")]).toEqual(["Release to Refresh", true]);

    await finger.up();
    await expect.poll(() => refresh).toHaveBeenCalledOnce();
    container.rerender();
    // Read without polling: the position has to be right as soon as the rendering is over.
    expect([shownHeight(), area.$().hasClass("qelMLoading")]).toEqual([48, true]);
    area.hide().rerender();
    expect(shownHeight()).toBe(0);
  });

  it.each(["hide", "rerender"] as const)("is out of sight after %s on a hidden page", async (operation) => {
    const { area, container, shownHeight } = await phone();
    // Only `hide` needs an area that is loading, which this click brings about.
    if (operation === "hide") area.getDomRef()!.click();
    // Elements on a hidden page have no size, so the operation cannot measure the area. It must
    // still be out of sight once the page shows again.
    container.$().hide();
    area[operation]();
    container.$().show();
    await expect.poll(shownHeight).toBe(0);
  });

  it("can be pulled where a tap is refused because something else has just come there", async () => {
    const { container, frame, refresh } = await phone();
    const pressed = vi.fn();
    const Button = frame.load("qel/m/Button");
    const show = (text: string, press: () => void) => {
      const button = new Button({ text, width: "200px", press });
      // Index 1 is right after the area and before the filler, so each new button takes the place
      // of the one before.
      container.insertContent(button, 1);
      frame.core.applyChanges();
      return button;
    };
    let next = show("First", () => {
      next.destroy();
      next = show("Next", pressed);
    });
    // Taken before the press, since the press destroys this button and puts "Next" under the same
    // point.
    const point = centreOf(next);
    await finger.press(point);
    await commands.finger("down", point);
    await finger.move({ x: point.x, y: point.y + 30 });
    // The transform engine loses a finger whose node goes.
    if (!transformScroll) next.rerender();
    // Without the transform engine, the pull must go on although the rendering has just replaced
    // the button's node under the finger.
    await finger.move({ x: point.x, y: point.y + 200 });
    await finger.up();
    await expect.poll(() => refresh).toHaveBeenCalledOnce();
    expect(pressed).not.toHaveBeenCalled();
  });

  it("does not refresh after a short pull, nor after one in the middle of the content", async () => {
    const { container, refresh, shownHeight } = await phone();
    await finger.drag({ x: 100, y: 100 }, { y: 30 });
    await expect.poll(shownHeight).toBe(0);
    // The area is now far above the visible part, so a drag of 100px can only scroll the content.
    container.getScrollDelegate().scrollTo(0, 1000);
    await finger.drag({ x: 100, y: 100 }, { y: 100 });
    // Seeing the content move down from -1000 proves that the drag arrived. Otherwise the next
    // check could pass merely because nothing had happened yet.
    await expect.poll(() => boxOf(container.getDomRef("scroll")).top).toBeGreaterThan(-1000);
    expect(refresh).not.toHaveBeenCalled();
  });
});

it("leaves a downward drag to an inner container that can still scroll up", async () => {
  const frame = await bootFrame({ device: "phone" });
  const Container = frame.load("qel/m/ScrollContainer");
  const refresh = vi.fn();
  const inner = new Container({ vertical: true, height: "400px", content: new Container({ height: "2000px" }) });
  const area = new (frame.load("qel/m/PullToRefresh"))({ refresh });
  new Container({ vertical: true, height: "500px", content: [area, inner] }).placeAt("content");
  frame.core.applyChanges();
  // With 1000px above its visible part, the inner container can take up the whole drag of 200px.
  inner.scrollTo(0, 1000);
  await finger.drag({ x: 150, y: 100 }, { y: 200 });
  expect(refresh).not.toHaveBeenCalled();
  await expect.poll(() => inner.getDomRef()?.scrollTop).toBeLessThan(1000);
});
