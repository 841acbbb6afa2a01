/*
 * Checks in a real page what controls share: being placed, style classes, browser events, the busy
 * overlay, the enabled state and the link to labels. Controls are made from small fixtures,
 * registered through `owned` or put on the page by `render`, and then read back through the DOM
 * and their getters. Changes that need a rendering show up after `flush` or `rerender`, while the
 * overlay works on the page directly and follows timers. Cases about the overlay therefore either
 * set its delay to 0, fake the clock or force a rendering.
 */
import { describe, expect, it, vi } from "vitest";
import { centreOf, click, keys } from "../../../test/support/input";
import { flush, logged, owned, render, showMarkup } from "../../../test/support/stage";
import Control from "../Control";
import EnabledPropagator from "../EnabledPropagator";
import { Box, Caption, Field } from "../fixtures/controls";
import LocalBusyIndicatorSupport from "../LocalBusyIndicatorSupport";
import Popup from "../popup/Popup";
import type { Placement } from "./placement";

describe("placeAt", () => {
  // Each row says where X goes when a and b are already there: index 1 puts it between them, and
  // "only" drops both.
  it.each<[Placement | undefined, string]>([
    [undefined, "abX"],
    ["first", "Xab"],
    [1, "aXb"],
    ["only", "X"],
  ])("at %s gives %s, in a container as in a UI area", (position, text) => {
    const container = render(new Box());
    const node = showMarkup("")[0];
    // One target is a container named by its id, the other a bare node, and both must end up with
    // the same text.
    for (const target of [container.getId(), node]) {
      for (const letter of "ab") owned(new Box({ text: letter })).placeAt(target);
      flush();
      owned(new Box({ text: "X" })).placeAt(target, position);
      flush();
    }
    expect([container.$().text(), node.textContent]).toEqual([text, text]);
  });

  it("takes a UI area itself", () => {
    const area = render(new Box()).getUIArea()!;
    expect(owned(new Box()).placeAt(area).getParent()).toBe(area);
  });

  it("warns of an unknown position and of a container without content", () => {
    const warnings = logged("warning");
    const box = owned(new Box());
    // The second call hangs on the first, so a refused placement still has to return the control,
    // and neither may leave it with a parent.
    box.placeAt(owned(new Box()), "middle" as Placement).placeAt(owned(new Field("field")));
    expect(box.getParent()).toBeUndefined();
    expect(warnings).toEqual([
      "Position middle is not supported for function placeAt.",
      "placeAt cannot be processed because container Element fixture.control.Field#field does not have an aggregation 'content'.",
    ]);
  });
});

it("shows style classes at once, keeps them through renderings and gives clones their own", () => {
  // Adding "b a" twice counts once, and the name with a quotation mark is ignored. There is no
  // flush before the class name is read.
  const box = render(new Box()).addStyleClass("b a").addStyleClass("b a").addStyleClass('x"').toggleStyleClass("c");
  expect(box.getDomRef()?.className).toBe("b a c");
  owned(box.clone()).removeStyleClass("c");
  box.rerender();
  expect(box.getDomRef()?.className).toBe("b a c");
  expect(box.removeStyleClass("b a").getDomRef()?.className).toBe("c");
});

it("calls a browser-event handler once per event, whenever it was attached", () => {
  const [early, inHook] = [vi.fn(), vi.fn()];
  const box = new Box().attachBrowserEvent("scroll", early);
  // The delegate removes itself first, or the rerendering below would attach `inHook` a second
  // time.
  const once = { onAfterRendering: () => box.removeDelegate(once).attachBrowserEvent("scroll", inHook) };
  const scroll = (control: Control) => control.getDomRef()?.dispatchEvent(new Event("scroll"));

  scroll(render(box.addDelegate(once)));
  box.rerender();
  // The listener passed here is not the one that `early` was attached with, so this detaches
  // nothing and both handlers run again. The next line does detach `inHook`, which leaves it at
  // two calls, while `early` gets a third from the box and one from the clone.
  scroll(box.detachBrowserEvent("scroll", early, {}));
  scroll(box.detachBrowserEvent("scroll", inHook));
  const clone = render(box.clone());
  scroll(clone);
  expect(early.mock.contexts).toEqual([box, box, box, clone]);
  expect(inHook).toHaveBeenCalledTimes(2);
});

describe("a busy control", () => {
  // Gives the position of the lit box, or -1 if none is lit.
  const lit = (box: Box) => box.$().find(".qelUiLocalBusyIndicatorBox.active").index();

  it("shows its indicator after the delay, animates it, and leaves no trace", () => {
    // The button has no tab index of its own and the other node has 3, so going idle must remove
    // the attribute from one and restore it on the other.
    const box = render(new Box({ markup: '<button>a</button><i tabindex="3"></i>' }));
    const before = box.$().html();
    vi.useFakeTimers();
    box.setBusy(true);
    vi.advanceTimersByTime(999);
    expect(box.getDomRef("busyIndicator")).toBeNull();
    vi.advanceTimersByTime(1);
    // The first box lights 1200 + 150 = 1350 ms after the overlay appears, hence nothing at 1349.
    // The next two follow at 150 ms each, another 150 ms puts all out, and the remaining 1200 - 3
    // * 150 = 750 ms lead back to the first.
    const steps = [1349, 1, 150, 150, 150, 750].map((time) => (vi.advanceTimersByTime(time), lit(box)));
    expect(steps).toEqual([-1, 0, 1, 2, -1, 0]);

    box.setBusy(false);
    expect([box.$().html(), box.$().css("position"), box.$().attr("tabindex")]).toEqual([before, "static", undefined]);
    vi.advanceTimersByTime(1350);
    expect(lit(box)).toBe(-1);
  });

  // The parameter is the index of the control that goes idle first, 0 for the outer one. Both hold
  // the button, so it gets its tab index back only when the second lets go.
  it.each([0, 1])("inside another leaves the tab chain until both are idle, whichever is first (%i)", (first) => {
    const inner = new Box({ markup: "<button>a</button>", busyIndicatorDelay: 0 });
    const boxes = [render(new Box({ content: inner, busyIndicatorDelay: 0 })), inner];
    for (const box of boxes) box.setBusy(true);
    boxes[first].setBusy(false);
    expect(inner.$().find("button").attr("tabindex")).toBe("-1");
    boxes[1 - first].setBusy(false);
    expect(boxes[0].$().find("[tabindex]")).toHaveLength(0);
  });

  it("lies behind a popup over it", () => {
    const box = render(new Box({ text: "Below", busyIndicatorDelay: 0 })).setBusy(true);
    const above = owned(new Box({ text: "Above" }));
    // Centred on the busy box, the popup overlaps the overlay, so the topmost element at its
    // centre shows which lies in front.
    owned(new Popup(above)).open(0, "center center", "center center", box);
    const { x, y } = centreOf(above);
    expect(document.elementFromPoint(x, y)).toBe(above.getDomRef());
  });

  it("keeps a child that is rendered again out of the tab chain", async () => {
    const inner = new Box({ markup: '<i tabindex="0">a</i>' });
    const outer = render(new Box({ content: inner, busyIndicatorDelay: 0 })).setBusy(true);
    inner.rerender();
    // A mutation observer reports after the running script, so the new node leaves the tab chain a
    // moment later and has to be polled for.
    await expect.poll(() => inner.$().find("i").attr("tabindex")).toBe("-1");
    outer.setBusy(false);
    expect(inner.$().find("i").attr("tabindex")).toBe("0");
  });

  it("covers its section again at once after a rendering", () => {
    const box = render(new Box("list", { markup: '<ul id="list-items"></ul>' })).setBusy(true, "items");
    // The delay has not run out yet, but a rendering shows the overlay without waiting for it.
    box.rerender();
    expect(box.getDomRef("busyIndicator")?.parentElement?.id).toBe("list-items");
    expect(box.setBusy(false).$("items").hasClass("qelUiLocalBusy")).toBe(false);
  });

  it("is passed over by Tab and hears nothing of clicks", async () => {
    const handler = vi.fn();
    const [first, last] = [new Field(), new Field()];
    const box = new Box({ markup: "<button>a</button>", busyIndicatorDelay: 0 });
    box.addDelegate({ ontouchstart: handler, onmousedown: handler, ontap: handler, onclick: handler });
    render(new Box({ content: [first, box, last] }));
    box.setBusy(true);

    first.focus();
    await keys("{Tab}");
    expect(document.activeElement).toBe(last.getDomRef());
    await click(box);
    expect(handler).not.toHaveBeenCalled();
    // The same click on the idle control makes four calls, which proves that the silence before
    // came from the overlay.
    await click(box.setBusy(false));
    expect(handler).toHaveBeenCalledTimes(4);
  });

  it("has no indicator inside a void element", () => {
    const warnings = logged("warning");
    // Adds `setDelay` to the controls, which the cast below makes known to the compiler.
    LocalBusyIndicatorSupport.call(Control.prototype);
    const field = render(new Field()) as Field & { setDelay(delay: number): void };
    field.setDelay(0);
    // The control counts as busy even though its input node can hold no overlay.
    expect(field.setBusy(true).isBusy()).toBe(true);
    expect(warnings).toEqual(["Busy Indicator cannot be placed in elements with tag input"]);
  });
});

describe("the enabled state", () => {
  it("follows a disabled ancestor at any depth, and keeps its own value", () => {
    const field = new Field();
    const outer = render(new Box({ content: new Box({ content: field }) })).setEnabled(false);
    flush();
    // The field is disabled in the page through a container two levels up, while its own property
    // stays true.
    expect([field.$().attr("aria-disabled"), field.getProperty("enabled")]).toEqual(["true", true]);
    outer.setEnabled(true);
    expect(field.getEnabled()).toBe(true);
  });

  it("passes through a class without the property", () => {
    // Declares a content aggregation but no enabled property, so the field has to look past it to
    // the outer box.
    const Plain = Control.extend("fixture.control.Plain", { metadata: { aggregations: { content: {} } } });
    EnabledPropagator.call(Plain.prototype);
    const field = new Field();
    const outer = owned(new Box({ content: new Plain().addAggregation("content", field) }));
    expect(field.getEnabled()).toBe(true);
    outer.setEnabled(false);
    expect(field.getEnabled()).toBe(false);
  });
});

it("keeps labels and the controls that they label in step", () => {
  const label = new Caption("label");
  const [a, b] = [new Field("a", { ariaLabelledBy: "own" }), new Field("b", { required: true })];
  render(new Box({ content: [label, a, b] }));
  const state = () => (flush(), [label.$().attr("for"), a.$().attr("aria-labelledby"), b.$().attr("aria-labelledby")]);

  label.setAlternativeLabelFor(a);
  // The label's id goes in front of the one that the application has set, which must survive when
  // the label moves on.
  expect(state()).toEqual(["a", "label own", undefined]);
  // `setLabelFor` wins over the alternative set before, and the label takes over that b is
  // required.
  expect(label.setLabelFor(b).isRequired()).toBe(true);
  expect(state()).toEqual(["b", "own", "label"]);
  label.destroy();
  expect(state()).toEqual([undefined, "own", undefined]);
});
