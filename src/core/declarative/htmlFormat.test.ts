/*
 * Checks the reading of HTML declarations at two levels. The first cases parse a markup string
 * into a detached element and pass it to `_createControl`, with a view for ids or without one. The
 * last boots a page in a frame and looks at the DOM left behind and at the event that reaches the
 * handler.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { owned, render } from "../../../test/support/stage";
import type Panel from "../../m/panel/Panel";
import { xmlView } from "../mvc/fixtures/views";
import DeclarativeSupport from "./DeclarativeSupport";
import { parseMarkup } from "./htmlNodes";

const elementOf = (markup: string) => parseMarkup(markup).root.firstElementChild!;

describe("declarative markup", () => {
  it("gives a control its settings, custom data and children", () => {
    const element = elementOf(`<div data-qel-ui-type="qel.m.Panel" data-id="p" class="wide" data-expandable="true"
        data-custom-data:order-id="7" lang="en">
      <div data-qel-ui-aggregation="headerToolbar"><div data-qel-ui-type="qel.m.Toolbar" id="bar"></div></div>
      <div data-qel-ui-type="qel.m.Text" data-text="A"></div><p>{B}</p></div>`);
    const view = xmlView("");
    const panel = owned(DeclarativeSupport._createControl(element, view) as Panel);

    // The view's scope turns `data-id="p"` into "main--p". The custom data value "7" stays a
    // string, and `lang` is skipped because it is no setting.
    expect([panel.getId(), panel.getExpandable(), panel.data()]).toEqual(["main--p", true, { orderId: "7" }]);
    expect(panel.getHeaderToolbar()).toBe(view.byId("bar"));
    // The plain paragraph becomes an HTML control, so its braces stay literal text instead of
    // becoming a binding.
    expect(render(panel).$().filter(".wide").text()).toContain("A{B}");
  });

  // Each row fails at a later step or another place: before a class is looked up, after the item
  // was created, and while a panel's children are read.
  it.each([
    ["<div></div>", "data-qel-ui-type must name a class"],
    ['<div data-qel-ui-type="qel.ui.core.Item"></div>', "is not a control"],
    ['<div data-qel-ui-type="qel.m.Panel"><p data-qel-ui-aggregation="gone"></p></div>', "has no aggregation 'gone'"],
  ])("refuses %s", (markup, message) => {
    expect(() => DeclarativeSupport._createControl(elementOf(markup))).toThrow(message);
  });

  it("in a page's body becomes controls when the page names the plugin", async () => {
    const onGreet = vi.fn();
    const frame = await bootFrame({
      config: { libs: "qel.m", modules: "qel.ui.core.plugin.DeclarativeSupport" },
      body: '<main>Say <span data-qel-ui-type="qel.m.Button" id="hi" data-text="hello" data-press="onGreet"></span>!</main>',
      prepare: (view) => Object.assign(view, { onGreet }),
    });
    // A declaring span is replaced by a span, so the sentence around it stays intact.
    expect(frame.document.querySelector("main")!.textContent).toBe("Say hello!");
    expect(frame.document.querySelector("[data-qel-ui-type]")).toBeNull();
    frame.core.byId("hi")!.fireEvent("press");
    expect(onGreet).toHaveBeenCalledOnce();
  });
});
