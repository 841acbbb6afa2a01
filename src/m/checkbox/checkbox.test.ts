/*
 * Renders real check boxes, drives them with simulated clicks, keys and touches, and compares the
 * resulting state, markup and layout. Each test builds its own controls. After a setter on a
 * rendered box, `flush` has to run before the DOM is read.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { boxOf, click, keys } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import Device from "../../kit/Device";
import Toolbar from "../toolbar/Toolbar";
import CheckBox from "./CheckBox";

describe("a check box", () => {
  it("is toggled in place by a click on its text, by Space and by Enter", async () => {
    const states: unknown[] = [];
    const box = render(new CheckBox({ text: "News", name: "news" }));
    const root = box.getDomRef();
    // Reads the DOM inside the handler, which proves that mark, input and aria state have changed
    // by the time the event fires.
    box.attachSelect((event) => {
      const shown = [box.$("CbBg").hasClass("qelMCbMarkChecked"), box.$("CB").is(":checked")];
      states.push([event.getParameter("selected"), box.$().attr("aria-checked"), ...shown].join());
    });

    // Three toggles give three entries: the click selects, Space deselects and Enter selects
    // again.
    await click(box.getDomRef("label"));
    await keys(" {Enter}");
    // A change by code must add no fourth entry.
    box.setSelected("");
    flush();
    expect(states).toEqual(["true,true,true,true", "false,false,false,false", "true,true,true,true"]);
    expect(box.getSelected()).toBe(false);
    expect(box.getDomRef()).toBe(root);
  });

  it("takes no input while read-only or inside a disabled control", async () => {
    const select = vi.fn();
    const readOnly = render(new CheckBox({ editable: false, select }));
    const disabled = new CheckBox({ select });
    // The box itself stays enabled here; only its toolbar is disabled.
    render(new Toolbar({ enabled: false, content: [disabled] }));
    await click(disabled);
    // Clicked last, so that the focus is on this box when the keys are sent.
    await click(readOnly);
    await keys(" {Enter}");

    expect(select).not.toHaveBeenCalled();
    expect(readOnly.$().is(".qelMCbRo[aria-readonly=true][tabindex=0]:has([readonly])")).toBe(true);
    expect(disabled.$().is(".qelMCbBgDis[aria-disabled=true]:not([tabindex]):has(:disabled)")).toBe(true);
  });

  it("gets a label with its first text, and changes only that label afterwards", () => {
    const box = render(new CheckBox().setTabIndex(-1));
    expect([box.$().attr("aria-label"), box.$().attr("tabindex")]).toEqual([" ", "-1"]);
    box.setText("{One}");
    flush();
    // Taken after the first text, so only later changes must keep the element.
    const root = box.getDomRef();
    expect(root).toHaveAccessibleName("{One}");

    box.setText("Two").setWidth("100px");
    flush();
    expect(box.getDomRef()).toBe(root);
    expect([box.$("label").text(), box.$("label").outerWidth()]).toEqual(["Two", 100]);
  });

  it("shows all of a long text, beside whose first line it stands, but one line in a bar", () => {
    const text = "I have read the terms of business and accept them. ".repeat(3);
    const [long, short, inBar] = [text, "Yes", text].map((each) => new CheckBox({ text: each }));
    for (const control of [long, short, new Toolbar({ content: inBar })]) render(control, "width: 300px");
    // Measures how far the mark sits below the control's top. Equal distances for one line and
    // several mean that it stays beside the first line.
    const markOf = (box: CheckBox) => boxOf(box.$("CbBg")[0]).top - boxOf(box).top;
    const label = long.getDomRef("label")!;

    expect(label.scrollWidth).toBeLessThanOrEqual(label.clientWidth);
    expect([boxOf(long).height > 2 * boxOf(short).height, boxOf(inBar).height]).toEqual([true, boxOf(short).height]);
    expect([markOf(long), markOf(inBar)]).toEqual([markOf(short), markOf(short)]);
  });

  it("no longer looks pressed on an old phone once the finger scrolls", () => {
    const { os } = Device;
    // `Device` is shared, so its `os` is put back even if the test fails.
    onTestFinished(() => void (Device.os = os));
    Device.os = { ...os, android: true, versionStr: "4.2.2" };
    const box = render(new CheckBox());
    const looksPressed = (type: string) => box.$().trigger(type).hasClass("qelMActive");
    // The order matters: touchcancel must remove the class that touchstart has just added.
    expect(["touchstart", "touchcancel"].map(looksPressed)).toEqual([true, false]);
  });
});
