/*
 * Renders a fixed and a flexible part into a box of 800 by 500 pixels and compares where they
 * stand, both with flexible boxes and with sizes set by script. The support flag is shared by all
 * tests, so `show` sets it before it builds the layout and puts it back to true when the test
 * ends.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { render } from "../../../test/support/stage";
import { placesIn, tile } from "../../../test/support/tiles";
import type { SettingsOf } from "../../base/classes";
import ResizeHandler from "../../core/ResizeHandler";
import { support } from "../../kit/support";
import FixFlex from "./FixFlex";

type Settings = SettingsOf<"qel.ui.layout.FixFlex">;

function show(hasFlexBoxSupport: boolean, settings: Settings = {}): FixFlex {
  support.hasFlexBoxSupport = hasFlexBoxSupport;
  onTestFinished(() => void (support.hasFlexBoxSupport = true));
  const layout = new FixFlex({ fixContent: tile(200, 120), flexContent: tile(2000, 2000), ...settings });
  return render(layout, "width: 800px; height: 500px");
}

describe.each([true, false])("with flexible boxes: %s", (hasFlexBoxSupport) => {
  // Each place reads left, top, width, height. For example, 10% of 500 pixels is 50, which leaves
  // 450 for the flexible part.
  it.each<[Settings, string]>([
    [{}, "0,0,800,120 0,120,800,380"],
    [{ vertical: false }, "0,0,200,500 200,0,600,500"],
    [{ fixFirst: false, fixContentSize: "10%" }, "0,0,800,450 0,450,800,50"],
    [{ fixFirst: false, vertical: false, fixContentSize: "50px" }, "0,0,750,500 750,0,50,500"],
  ])("%o gives the flexible part the rest", (settings, places) => {
    expect(placesIn(show(hasFlexBoxSupport, settings)).join(" ")).toBe(places);
  });

  it("a fix-flex in the flexible part fills it", () => {
    const inner = new FixFlex({ vertical: false, fixContent: tile(100, 10) });
    show(hasFlexBoxSupport, { flexContent: inner });
    inner._handlerResizeNoFlexBoxSupport();
    expect([inner.$("Flexible").width(), inner.$("Flexible").height()]).toEqual([700, 380]);
  });
});

it("follows both sizes by script, in whole pixels, and registers anew with each rendering", async () => {
  const [register, deregister] = [vi.spyOn(ResizeHandler, "register"), vi.spyOn(ResizeHandler, "deregister")];
  const layout = show(false);
  layout.rerender();
  // Each rendering registers two sizes, and the second one first gives up the two of the first.
  expect([register.mock.calls.length, deregister.mock.calls.length]).toEqual([4, 2]);

  const height = () => layout.getDomRef("Flexible")!.style.height;
  layout.$().parent().height(300);
  await expect.poll(height).toBe("180px");
  // 300 less 50.25 leaves 249.75, which must be written as 249.
  layout.$("Fixed").height(50.25);
  await expect.poll(height).toBe("249px");
});
