/*
 * Operates switches by mouse, finger and keyboard and checks what becomes of their state, their
 * `change` events and the model data bound to them. A toggle by pointer shows at once but is
 * committed later, so those tests wait for an event, a delay or a polled condition before they
 * compare. Each test builds its own controls, models and mocks, so their order does not matter.
 */
import { describe, expect, it, vi } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, finger, keys, mouse } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type { EventOf } from "../../base/classes";
import JSONModel from "../../model/json/JSONModel";
import VBox from "../flexBox/VBox";
import Switch from "./Switch";

describe("switch", () => {
  it.each(["DejaVu Sans", "DejaVu Serif"])("shows four letters whole in %s", (font) => {
    const control = render(new Switch({ customTextOn: "Nein", customTextOff: "Nein" }), `--qel-font: '${font}'`);
    const labels = control.$().find(".qelMSwtLabel").toArray();
    // A label wider than its box is cut off. Comparing the filtered list with an empty one makes a
    // failure show the labels concerned.
    expect(labels.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)).toEqual([]);
  });

  it("shows a tap at once, and commits it when the handle rests", async () => {
    const control = render(new Switch("light", { name: "light", customTextOn: "Yes" }));
    // Listening has to start before the click, or the event could pass unheard.
    const changed = next(control, "change");
    let atRelease: unknown;
    // Captures the moment of release, when the state is still false although `aria-checked`
    // already says "true".
    control.addDelegate({ ontouchend: () => (atRelease = [control.getState(), control.$().attr("aria-checked")]) });
    await click(control);
    expect([atRelease, await changed]).toMatchObject([[false, "true"], { state: true }]);
    expect(control.getDomRef("input")).toMatchObject({ checked: true, value: "Yes" });
    expect(control.$().attr("aria-labelledby")).toBe("light-texton");
  });

  it("leaves alone a record that takes the place of the tapped one before the handle rests", async () => {
    const model = new JSONModel([{ id: 1 }, { id: 2 }].map((record) => ({ ...record, isOn: false })));
    const control = render(new Switch({ state: "{isOn}" }).setModel(model));
    control.setBindingContext(model.getContext("/0"));
    await click(control);
    // Dropping the first record moves record 2 to "/0", the path to which the tapped switch is
    // bound.
    model.setData(model.getData().slice(1));
    // Twice the transition time is enough for a late commit to show up in the data.
    await new Promise((resolve) => setTimeout(resolve, 2 * Switch._TRANSITIONTIME));
    expect([model.getProperty("/0"), control.$().attr("aria-checked")]).toEqual([{ id: 2, isOn: false }, "false"]);
  });

  // From off, 25 pixels are enough to switch on and 8 are not. From on, a drag further right
  // changes nothing.
  it.each([
    { state: false, by: 25, ends: true },
    { state: false, by: 8, ends: false },
    { state: true, by: -80, ends: false },
    { state: true, by: 20, ends: true },
  ])("dragged by $by from $state ends $ends", async ({ state, by, ends }) => {
    const change = vi.fn();
    const control = render(new Switch({ state, change }), "margin-left: 100px");
    const committed = vi.spyOn(control, "setState");
    await mouse.drag(control, { x: by });
    // `setState` is called even when the drag ends where it began, so this wait also works for the
    // cases that expect no `change`.
    await expect.poll(() => committed).toHaveBeenCalled();
    expect([control.getState(), change.mock.calls.length]).toEqual([ends, Number(ends !== state)]);
    expect(control.$("inner").attr("style")).toBeUndefined();
  });

  it("is switched on by a finger moving left on a right-to-left page", async () => {
    const frame = await bootFrame({ device: "phone", config: { rtl: "true", libs: "qel.m" } });
    const control = new (frame.load("qel/m/Switch"))().placeAt(frame.document.body);
    await expect.poll(() => control.$("switch").css("position")).toBe("relative");
    await finger.drag(control, { x: -40 });
    await expect.poll(() => control.getState()).toBe(true);
  });

  it("takes a key right after a click for a second toggle, also when its row has moved in between", async () => {
    const change = vi.fn<(event: EventOf<"qel.m.Switch", "change">) => void>();
    const model = new JSONModel({
      items: [
        { id: 1, name: "Hall", on: false },
        { id: 2, name: "Attic", on: false },
      ],
    });
    const template = new Switch({ state: "{on}", change });
    const rows = render(new VBox({ items: { path: "/items", template } }).setModel(model));
    await click(rows.getItems()[0] as Switch);
    // The rows swap places while the click on "Hall" is still uncommitted. The key then counts as
    // the second toggle: `change` reports true, then false, and both records end up off.
    model.setData({
      items: [
        { id: 2, name: "Attic", on: false },
        { id: 1, name: "Hall", on: false },
      ],
    });
    flush();
    await keys(" ");
    await expect.poll(() => change.mock.calls.map(([event]) => event.getParameter("state"))).toEqual([true, false]);
    expect(model.getProperty("/items")).toMatchObject([{ on: false }, { on: false }]);
  });

  it("toggles at once by key, and reports nothing once destroyed", async () => {
    const change = vi.fn();
    const control = render(new Switch({ change }));
    control.focus();
    // Only these two timer functions are faked; everything else keeps running in real time.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    await keys(" ");
    expect(control.getState()).toBe(true);
    vi.advanceTimersByTime(175);
    await keys("{Enter}");
    // The second toggle is still unreported here, so of the two toggles only the first reaches
    // `change`.
    control.destroy();
    vi.advanceTimersByTime(175);
    vi.useRealTimers();
    expect(change).toHaveBeenCalledOnce();
  });
});
