/*
 * Tests how the core repeats, ends and abandons rendering, how UI areas pass on models and replace
 * the static node, and how element ids are registered. The tests share one core, so listeners,
 * models and elements have to be taken back before they disturb a later test.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { flush, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import Control from "../Control";
import Element from "../Element";
import type RenderManager from "../rendering/RenderManager";

const core = getCore();

const Box = Control.extend("demo.Box", {
  renderer(rm: RenderManager, box: Control) {
    rm.write("<div");
    rm.writeControlData(box);
    rm.write("></div>");
  },
});

describe("the rendering loop", () => {
  /** A control that invalidates itself after each of its next renderings. */
  function restless(times: number) {
    const [rendered, updated] = [vi.fn(), vi.fn()];
    const box = render(new Box());
    // The delegate is added after the first rendering, which is thus not counted. With times = 1
    // the next rendering invalidates the box again and the one after it does not, which makes two
    // calls.
    box.addDelegate({ onAfterRendering: rendered.mockImplementation(() => times-- > 0 && box.invalidate()) });
    core.attachEvent("UIUpdated", updated);
    onTestFinished(() => void core.detachEvent("UIUpdated", updated));
    box.invalidate();
    return { rendered, updated };
  }

  it("goes round until nothing is invalid, and reports only a run that rendered", () => {
    const { rendered, updated } = restless(1);
    expect(core.getUIDirty()).toBe(true);
    flush();
    // The second flush finds nothing invalid, so UIUpdated must stay at one call.
    flush();
    expect([rendered.mock.calls.length, updated.mock.calls.length, core.getUIDirty()]).toEqual([2, 1, false]);
  });

  it("is done before the next frame, which would else show a part of the change", async () => {
    // Only setTimeout is faked, and nothing advances it. A rendering put off by such a timer would
    // never come, while the real animation frame still does.
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    const { rendered } = restless(0);
    await new Promise(requestAnimationFrame);
    expect(rendered).toHaveBeenCalledOnce();
  });

  it("gives up on a control that never settles, and does not start again by itself", () => {
    const { rendered, updated } = restless(Infinity);
    expect(flush).toThrow("Rendering has been re-started too many times (21).");
    // Twenty rounds render and the 21st throws instead. UIUpdated is not fired, and nothing is
    // left waiting that would start the loop anew.
    expect([rendered.mock.calls.length, updated.mock.calls.length, core.getUIDirty()]).toEqual([20, 0, false]);
    // The flag must be reset on the way out through the error too.
    expect(core._bRendering).toBe(false);
  });
});

describe("UI areas", () => {
  it("need an element of the page", () => {
    expect(() => core.createUIArea("")).toThrow("oDomRef must not be null");
    expect(() => core.createUIArea("nowhere")).toThrow("DOM element with ID 'nowhere' not found in page");
  });

  it("hand the core's models to their content, whichever came first", () => {
    // Rendered before the model exists, so its binding can only resolve when the model is handed
    // down later.
    const earlier = render(new Box({ tooltip: "{shared>/text}" }));
    core.setModel(new JSONModel({ text: "first" }), "shared");
    const later = render(new Box({ tooltip: "{shared>/text}" }));
    expect([earlier.getTooltip(), later.getTooltip()]).toEqual(["first", "first"]);

    core.setModel(new JSONModel({ text: "second" }), "shared");
    expect([earlier.getTooltip(), later.getTooltip()]).toEqual(["second", "second"]);
    core.setModel(null, "shared");
    expect([earlier.getModel("shared"), core.hasModel()]).toEqual([undefined, false]);
  });

  it("include the static area, which takes no room, shows popups and comes back when it is removed", () => {
    const node = core.getStaticAreaRef();
    const area = core.createUIArea("qel-ui-static");
    // The node has no size and hides its overflow, but it is not positioned, so this absolutely
    // positioned child is not clipped. If it were, the point (25, 25) would hit something else.
    node.innerHTML = '<p style="position: absolute; top: 0; left: 0; margin: 0; width: 50px; height: 50px"></p>';
    expect([node.offsetWidth, node.offsetHeight]).toEqual([0, 0]);
    expect(document.elementFromPoint(25, 25)).toBe(node.firstChild);

    node.remove();
    const replacement = core.getStaticAreaRef();
    expect(replacement.isConnected && core.isStaticAreaRef(replacement)).toBe(true);
    // The area fetched before the removal is kept and moved to the new node, so references to it
    // stay valid.
    expect(area.getRootNode()).toBe(replacement);
  });
});

it("refuses a duplicate id without losing its holder, and knows no id by inheritance", () => {
  // Plain objects inherit a member of this name, so a register that looked it up along the
  // prototype chain would return a function here.
  expect(core.byId("constructor")).toBeUndefined();
  const holder = owned(new Element("constructor"));
  expect(() => new Element("constructor")).toThrow("adding element with duplicate id 'constructor'");
  // The failed constructor must not have overwritten or removed the first entry; only destroying
  // the holder frees the id.
  expect(core.byId("constructor")).toBe(holder);
  holder.destroy();
  expect(core.byId("constructor")).toBeUndefined();
});
