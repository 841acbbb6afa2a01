/*
 * Checks how UI areas render their content, pass events on and keep the focus. Changes are
 * collected until flush renders them, so most tests change controls, flush once, and then compare
 * the DOM with the number of renderings of each control. The event tests write down which control
 * is reached and in which order. The focus tests look at the active element, at typed text or at
 * the reported loss of focus.
 */
import { describe, expect, it, vi } from "vitest";
import { click, keys } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import type Control from "../Control";
import { Box, Field, Group } from "../fixtures/controls";
import Popup from "../popup/Popup";

describe("rendering", () => {
  it("renders a changed control once, also together with a changed ancestor", () => {
    const [child, sibling] = [new Box(), new Box()];
    const parent = new Box({ content: child });
    const root = render(new Box({ content: [parent, sibling] }));
    child.setText("a").setText("b");
    parent.setText("c");
    flush();
    expect(root.$().text()).toBe("cb");
    // The child changed twice and its parent once, yet each has only one rendering more than at
    // first. The root and the sibling did not change and stay at one.
    expect([root, parent, child, sibling].map((box) => box.iRenderings)).toEqual([1, 2, 2, 1]);
  });

  it("does not render again for what a control changes in its before-rendering hook", () => {
    const box = new Box();
    // The hook runs before the output is written, so both changes are part of the first rendering
    // and must not ask for a second.
    render(box.addDelegate({ onBeforeRendering: () => box.setText("late").addStyleClass("late") }));
    expect([box.iRenderings, box.$().text(), box.$().attr("class")]).toEqual([1, "late", "late"]);
  });

  it("keeps an invisible control's place, and takes the placeholder away with the control", () => {
    const child = new Box({ text: "a", visible: false });
    const parent = render(new Box({ content: [child, new Box({ text: "b" })] }));
    expect(child.bOutput).toBe("invisible");
    child.setVisible(true);
    flush();
    // The text "ab" shows that the child came in at its placeholder, before its sibling, and the
    // count shows that the parent was not needed for it.
    expect([parent.$().text(), parent.iRenderings]).toEqual(["ab", 1]);
    child.setVisible(false);
    flush();
    child.destroy(true);
    // There is no flush after the destruction, so the placeholder must have gone at once. The
    // sibling is what remains.
    expect(parent.$().children()).toHaveLength(1);
  });

  it("turns to the parent for a control that has lost its place", () => {
    const child = new Box({ text: "a" });
    const parent = render(new Box({ content: child })).setCollapsed(true);
    flush();
    // Changes the parent without asking for its rendering. The child's new text is then the sole
    // reason to render, and the child has no node that could be replaced.
    parent.setProperty("collapsed", false, true);
    child.setText("b");
    flush();
    expect(parent.$().text()).toBe("b");
  });

  it("removes the DOM of former content and leaves foreign nodes alone", () => {
    const box = render(new Box({ text: "a" }));
    const area = box.getUIArea()!;
    area.getRootNode().append("foreign");
    area.removeContent(box);
    flush();
    // The text node was added by hand next to the box. An exact match proves both that it stayed
    // and that nothing of the box is left.
    expect(area.getRootNode().innerHTML).toBe("foreign");
  });

  it("does not disturb the static area's content when other content comes and goes", () => {
    const popup = owned(new Box()).placeAt("qel-ui-static");
    flush();
    const other = new Box().placeAt("qel-ui-static");
    flush();
    expect(other.isActive()).toBe(true);
    other.destroy();
    flush();
    // Both the arrival and the removal of the other control were flushed, and neither may have
    // rendered the first one again.
    expect(popup.iRenderings).toBe(1);
  });
});

describe("events", () => {
  function record(calls: string[], control: Control, ...types: string[]): void {
    // An entry names the control whose turn it is and the control where the event arose, so the
    // list shows the whole route.
    const handler = ({ type, currentTarget, srcControl }: ControlEvent) =>
      calls.push(`${type} at ${currentTarget.id} from ${srcControl.getId()}`);
    control.addDelegate(Object.fromEntries(types.map((type) => [`on${type}`, handler])));
  }

  it("go with their pseudo events to each enclosing control, until their propagation is stopped", async () => {
    const calls: string[] = [];
    const field = new Field("field");
    const inner = new Box("inner", { content: field });
    const outer = render(new Box("outer", { content: inner }));
    for (const control of [field, inner, outer]) record(calls, control, "keydown", "qelenter");
    // Stops the pseudo event alone. The outer control still misses the keydown too, since each
    // control gets both events before the next one has its turn.
    inner.addDelegate({ onqelenter: (event) => event.stopPropagation() });

    field.focus();
    await keys("{Enter}");
    expect(calls).toEqual([
      "keydown at field from field",
      "qelenter at field from field",
      "keydown at inner from field",
      "qelenter at inner from field",
    ]);
  });

  it("arrive once through nested UI areas, even when a handler replaces the DOM", async () => {
    const calls: string[] = [];
    const outer = render(new Box("outer", { markup: '<div id="slot"></div>' }));
    // The slot is part of the outer control's markup, so the inner area lies within the outer one
    // and a native event passes both roots.
    const inner = owned(new Box("inner", { text: "tap" })).placeAt("slot");
    flush();
    for (const control of [inner, outer]) record(calls, control, "tap");
    // Rendering anew takes the tapped node out of the page while the event is under way. The outer
    // control must still get it, and just once.
    await click(inner.addDelegate({ ontap: () => inner.rerender() }));
    expect(calls).toEqual(["tap at inner from inner", "tap at outer from inner"]);
  });

  it("reach an ancestor that has no node of its own, in its turn", async () => {
    const reached: string[] = [];
    const inner = new Box("inner", { text: "tap" });
    const group = new Group("group", { content: inner });
    const outer = new Box("outer", { content: group });
    // Two groups take part, one between the boxes and one around everything. The order has to
    // follow the parents, as the DOM alone would not show the groups.
    const root = render(new Group("root", { content: outer }));
    for (const control of [root, outer, group, inner])
      control.addDelegate({ ontap: () => reached.push(control.getId()) });
    await click(inner);
    expect(reached).toEqual(["inner", "group", "outer", "root"]);
  });

  it("never leave a popup for the controls that own it", async () => {
    const calls: string[] = [];
    const content = new Box("content", { text: "tap" });
    const owner = new Group("owner").addDependent(content);
    const outer = render(new Box("outer", { content: owner }));
    for (const control of [content, owner, outer]) record(calls, control, "tap");
    // The content still belongs to the owner, so a route along the parents would reach the owner
    // and the outer box.
    owned(new Popup(content)).open(0);
    await click(content);
    expect(calls).toEqual(["tap at content from content"]);
  });
});

describe("the focus", () => {
  it("survives a rendering, with the caret", async () => {
    const field = new Field();
    const box = render(new Box({ content: field }));
    field.applyFocusInfo({ caret: 2 });
    // Makes the box render, and with it the field, so the focus has to be restored on a new node.
    box.invalidate();
    flush();
    await keys("!");
    // The caret was put after the second letter, and the typed character lands there. Had it been
    // lost, the mark would stand elsewhere.
    expect(field.$().val()).toBe("he!llo");
    expect(getCore().getCurrentFocusedControlId()).toBe(field.getId());
  });

  it("goes to a new control that has taken the focused one's id", () => {
    const box = render(new Box({ content: new Field("same") }));
    box.getContent()[0].focus();
    // The old field is destroyed before the argument creates the new one, so the id is free by
    // then.
    box.destroyContent().addContent(new Field("same"));
    flush();
    expect(document.activeElement?.id).toBe("same");
  });

  it("is reported to the control that loses it, with the control that gains it", async () => {
    const [a, b] = [new Field("a"), new Field("b")];
    render(new Box({ content: [a, b] }));
    const onqelfocusleave = vi.fn((event: ControlEvent) => [event.target.id, Reflect.get(event, "relatedControlId")]);
    for (const field of [a, b]) field.addDelegate({ onqelfocusleave });

    a.focus();
    b.focus();
    // Checked without waiting: the report must be there as soon as the focus has moved from one
    // field to the other.
    expect(onqelfocusleave).toHaveLastReturnedWith(["a", "b"]);
    b.getDomRef()?.blur();
    // No control gains the focus here, so the id is null. This report may come later, hence the
    // polling.
    await expect.poll(() => onqelfocusleave).toHaveLastReturnedWith(["b", null]);
  });
});
