/*
 * Checks rendered panels largely by what is visible, so the outcome depends on the style sheet as
 * well as on the classes that the renderer writes. Where a panel animates, the test polls until
 * the state is reached; with the animation off it compares right after a flush.
 */
import { describe, expect, it, vi } from "vitest";
import { click, keys } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import Button from "../button/Button";
import Text from "../text/Text";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";
import Panel from "./Panel";

/**
 * A missing control and one without a node both count as not shown, so false alone does not prove
 * that something was rendered and then hidden.
 */
const isShown = (control: Control | null) => control?.getDomRef()?.checkVisibility() ?? false;

function createRow(settings?: SettingsOf<"qel.m.Panel">): Panel {
  const title = new Text({ text: "Renew the passport before the summer holidays begin" });
  const content = [title, new ToolbarSpacer(), new Button({ text: "Edit" }), new Button({ text: "Remove" })];
  return new Panel({ expandable: true, headerToolbar: new Toolbar({ height: "auto", content }), ...settings });
}

describe("Panel", () => {
  it("prefers a header toolbar to the text, and suggests designs to its toolbars", () => {
    const [headerToolbar, infoToolbar] = [new Toolbar(), new Toolbar()];
    const panel = render(new Panel({ headerText: "Unused", headerToolbar, infoToolbar }));
    expect(panel.getDomRef()).not.toHaveTextContent("Unused");
    expect([headerToolbar.getActiveDesign(), infoToolbar.getActiveDesign()]).toEqual(["Transparent", "Info"]);
  });

  it("is toggled by mouse and keys, and shows what its handler adds", async () => {
    const states: boolean[] = [];
    const panel = render(createRow());
    panel.attachExpand((event) => {
      states.push(event.getParameter("expand"));
      if (event.getParameter("expand")) panel.addContent(new Text({ text: "Photos" }));
      else panel.destroyContent();
    });
    // Looked up at each use, since the handler changes the content and a rendering may replace the
    // nodes.
    const icon = () => panel._getIcon().getDomRef();
    const body = () => panel.getDomRef()!.querySelector(".qelMPanelContent")!;
    expect(body()).not.toBeVisible();

    await click(icon());
    await expect.poll(() => isShown(panel.getContent()[0])).toBe(true);
    expect(icon()).toHaveClass("qelMPanelExpandableIconExpanded");
    expect(icon()).toHaveAttribute("aria-expanded", "true");

    await keys("{Enter}");
    // The body is checked here because the handler has destroyed the content, and `isShown` of
    // nothing would be false anyway.
    await expect.poll(() => body().checkVisibility()).toBe(false);
    await keys(" ");
    expect(states).toEqual([true, false, true]);
  });

  it("switches in place, at once if it is not to animate, and reports changes only", () => {
    const expand = vi.fn();
    const [content, infoToolbar] = [new Text(), new Toolbar()];
    // The constructor's `expanded: true` fires nothing, and the second `setExpanded(false)` finds
    // no change, so exactly one event is left to count.
    const panel = render(createRow({ expand, expanded: true, expandAnimation: false, content, infoToolbar }));
    const root = panel.getDomRef();
    panel.setExpanded(false).setExpanded(false);
    // A toolbar that renders again while the panel is collapsed must stay hidden, so its class has
    // to be kept on the toolbar itself.
    infoToolbar.invalidate();
    flush();
    expect(panel.getDomRef()).toBe(root);
    expect([content, infoToolbar].map(isShown)).toEqual([false, false]);
    expect(expand).toHaveBeenCalledOnce();

    // `expanded` is still false here, but without `expandable` it hides nothing. The icon still
    // exists, though the new rendering leaves it out.
    panel.setExpandable(false);
    flush();
    expect([content, infoToolbar, panel._getIcon()].map(isShown)).toEqual([true, true, false]);
  });

  it("shows a long title in full and keeps the buttons whole", () => {
    const panel = render(createRow(), "width: 360px");
    const [title, , ...buttons] = panel.getHeaderToolbar()!.getContent();
    const isCut = (node: Element) => node.scrollWidth > node.clientWidth;
    expect(isCut(title.getDomRef()!)).toBe(false);
    expect(buttons.map((button) => isCut(button.getDomRef("content")!))).toEqual([false, false]);
    expect(isCut(panel.getHeaderToolbar()!.getDomRef()!)).toBe(false);
  });

  it("renders rows without asking for layout or styles", () => {
    // The spies call through, so rendering runs as usual and they merely record reads that can
    // force the browser to work out styles or layout.
    const reads = [
      vi.spyOn(window, "getComputedStyle"),
      vi.spyOn(Element.prototype, "getBoundingClientRect"),
      vi.spyOn(Element.prototype, "getClientRects"),
      vi.spyOn(Element.prototype, "scrollWidth", "get"),
      vi.spyOn(HTMLElement.prototype, "offsetWidth", "get"),
      vi.spyOn(HTMLElement.prototype, "offsetHeight", "get"),
      vi.spyOn(HTMLElement.prototype, "offsetLeft", "get"),
    ];
    render(new Panel({ content: [createRow(), createRow({ expanded: true })] }));
    for (const read of reads) expect(read).not.toHaveBeenCalled();
  });
});
