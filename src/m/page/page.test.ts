/*
 * Tests pages in a real layout, by measuring heights, offsets and scroll positions rather than
 * comparing markup. The cases about the window boot a frame of their own, load the classes from it
 * and expect controls to fill its height of 600 pixels. Most others render a page on a stage of
 * 360 by 400 pixels in the test's own document. Changes to controls are applied with
 * `core.applyChanges()` in a frame and with `flush()` on the stage, so measuring comes after
 * these.
 */
import { describe, expect, it, vi } from "vitest";
import { sheetsLoaded } from "../../../test/support/boot";
import { bootFrame, type Frame } from "../../../test/support/frame";
import { click, finger } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import JSONModel from "../../model/json/JSONModel";
import Bar from "../bar/Bar";
import Button from "../button/Button";
import Input from "../input/Input";
import List from "../list/List";
import Panel from "../panel/Panel";
import { getScrollDelegate } from "../shared/scrolling";
import Toolbar from "../toolbar/Toolbar";
import Page from "./Page";

type Settings = SettingsOf<"qel.m.Page">;

/**
 * The fixed height makes the expected numbers below computable: a bar takes 48 of the 400 pixels,
 * and the content gets what is left.
 */
const show = (settings?: Settings) => render(new Page(settings), "width: 360px; height: 400px");

describe("the window", () => {
  type Load = Frame["load"];
  // Holds factories, not controls, because the classes come from the `load` of a frame that exists
  // only once a test has booted it.
  const FILLING: Record<string, (load: Load) => Control> = {
    Page: (load) => new (load("qel/m/Page"))({ title: "Tea" }),
    NavContainer: (load) => new (load("qel/m/NavContainer"))({ pages: new (load("qel/m/Page"))() }),
    SplitContainer: (load) => new (load("qel/m/SplitContainer"))({ detailPages: new (load("qel/m/Page"))() }),
    MessagePage: (load) => new (load("qel/m/MessagePage"))(),
    Shell: (load) => new (load("qel/ui/unified/Shell"))(),
    Splitter: (load) => new (load("qel/ui/layout/Splitter"))(),
  };
  const boot = (body?: string) => bootFrame({ config: { libs: "qel.m,qel.ui.unified,qel.ui.layout" }, body });

  it("is filled by what fills its parent, wherever that is placed", async () => {
    const frame = await boot('<p style="margin: 20px 0">Tea shop</p><div id="content"></div>');
    const { core, document, load } = frame;
    // Destroys the control after measuring, so that the next one finds the area empty and its
    // height is not influenced by its predecessor.
    const place = (control: Control, area: string | HTMLElement) => {
      control.placeAt(area);
      core.applyChanges();
      const { height } = control.getDomRef()!.getBoundingClientRect();
      control.destroy();
      return height;
    };
    const heights = Object.entries(FILLING).map(([name, make]) => [name, place(make(load), "content")]);
    // The paragraph above the area takes up room of its own, yet each control still has to be as
    // high as the whole window. Pairing heights with names shows in a failure which control is
    // off.
    expect(heights).toEqual(Object.keys(FILLING).map((name) => [name, 600]));
    // The body is passed as an element here, and the page stands beside the paragraph and the
    // empty area instead of inside the area.
    expect(place(FILLING.Page(load), document.body)).toBe(600);
  });

  it("is filled from within a component and its view", async () => {
    const { core, load } = await boot();
    const viewContent = '<mvc:View xmlns="qel.m" xmlns:mvc="qel.ui.core.mvc"><Page id="page"/></mvc:View>';
    const view = new (load("qel/ui/core/mvc/XMLView"))({ viewContent });
    // The component adds two levels between the area and the page, its container and the view, and
    // the height has to get through both.
    const TeaShop = load("qel/ui/core/UIComponent").extend("demo.TeaShop", { createContent: () => view });
    new (load("qel/ui/core/ComponentContainer"))({ component: new TeaShop() }).placeAt("content");
    core.applyChanges();
    expect(view.byId("page")!.getDomRef()!.clientHeight).toBe(600);
  });

  it("is filled by an app that stands in other things", async () => {
    const { core, load } = await boot();
    const around: Record<string, (app: Control) => Control> = {
      VBox: (app) => new (load("qel/m/VBox"))({ items: app }),
      VerticalLayout: (app) => new (load("qel/ui/layout/VerticalLayout"))({ content: app }),
      FixFlex: (app) => new (load("qel/ui/layout/FixFlex"))({ flexContent: app }),
    };
    // The app is measured before its wrapper is destroyed, since that takes the app with it. Each
    // wrapper thus has the area to itself.
    const heights = Object.entries(around).map(([name, wrap]) => {
      const app = new (load("qel/m/App"))();
      const wrapped = wrap(app).placeAt("content");
      core.applyChanges();
      const { clientHeight } = app.getDomRef()!;
      wrapped.destroy();
      return [name, clientHeight];
    });
    expect(heights).toEqual(Object.keys(around).map((name) => [name, 600]));
  });

  it("is filled by what is 100% high on a page that sizes the body alone", async () => {
    // The root element gets no height, so the body's 100% has nothing to refer to by the style
    // sheet alone.
    const { core, load } = await boot('<style>body, #content { height: 100% }</style><div id="content"></div>');
    // A hundred lines are higher than the window. A scroller that merely grew with its content
    // would exceed 600 pixels and fail the test.
    const content = new (load("qel/m/Text"))({ text: "Sencha\n".repeat(100) });
    const scroller = new (load("qel/m/ScrollContainer"))({ height: "100%", vertical: true, content });
    scroller.placeAt("content");
    core.applyChanges();
    expect(scroller.getDomRef()!.offsetHeight).toBe(600);
  });

  it("and any other place is filled by a page in a view, also if that is rendered again", async () => {
    const { core, load } = await boot();
    const title = "Tea";
    // The heights are what each place leaves to the view: 600 - 48 = 552 below the header of the
    // outer page or the shell, and the dialog's own content height of 300.
    const places: Record<string, [height: number, (view: Control) => Control]> = {
      App: [552, (view) => new (load("qel/m/App"))({ pages: new (load("qel/m/Page"))({ title, content: view }) })],
      Shell: [552, (view) => new (load("qel/ui/unified/Shell"))({ content: view })],
      Dialog: [300, (view) => new (load("qel/m/Dialog"))({ title, contentHeight: "300px", content: view }).open()],
    };
    const xml = '<mvc:View xmlns="qel.m" xmlns:mvc="qel.ui.core.mvc" xmlns:h="http://www.w3.org/1999/xhtml">';
    // Within this callback `show` is the function from the table and hides the helper of the same
    // name at the top.
    const heights = Object.entries(places).map(([name, [, show]]) => {
      // The line break before the page gives the view more than one root node, so the page is not
      // the only thing the view renders.
      const view = new (load("qel/ui/core/mvc/XMLView"))({ viewContent: `${xml}<h:br/><Page id="page"/></mvc:View>` });
      const place = show(view);
      // The dialog has been opened by its factory and already has a UI area. The app and the shell
      // have none yet and are placed here.
      if (!place.getUIArea()) place.placeAt("content");
      core.applyChanges();
      const measure = () => view.byId("page")!.getDomRef()!.clientHeight;
      const first = measure();
      // Renders the view without its surroundings, so whatever lets the page fill its place must
      // survive or be set up again by the view alone.
      view.rerender();
      const again = measure();
      place.destroy();
      return [name, first, again];
    });
    expect(heights).toEqual(Object.entries(places).map(([name, [height]]) => [name, height, height]));
  });

  // The first area is in the flow, so the body is 300 pixels high as well. The second is fixed,
  // which leaves 600 - 50 - 60 = 490 for the page and nothing in the body's flow, hence a body
  // height of 0.
  it.each([
    ["height: 300px", 300, 300],
    ["position: fixed; inset: 50px 0 60px", 490, 0],
  ])("leaves an area alone while its page has sized it by %s", async (css, height, bodyHeight) => {
    const { core, document, load } = await boot(`<div id="content" style="${css}"></div>`);
    const page = new (load("qel/m/Page"))().placeAt("content");
    core.applyChanges();
    expect([page.getDomRef()!.clientHeight, document.body.clientHeight]).toEqual([height, bodyHeight]);
    // Only the DOM changes here and no control is told, so the page has to notice by itself. That
    // may take a moment, which is why the height is polled.
    document.getElementById("content")!.removeAttribute("style");
    await expect.poll(() => page.getDomRef()!.clientHeight).toBe(600);
  });

  it("is filled by what is 100% high and stands in the body itself", async () => {
    // The link is positioned absolutely and takes no room in the flow, so it must not count as a
    // neighbour that shares the body.
    const { core, document, load } = await boot('<a style="position: absolute">Skip to the list</a>');
    const [height, text] = ["100%", new (load("qel/m/Text"))({ text: "Sencha\n".repeat(100) })];
    const controls: Control[] = [
      new (load("qel/ui/layout/FixFlex"))({ flexContent: new (load("qel/m/Text"))() }),
      new (load("qel/m/VBox"))({ fitContainer: true }),
      new (load("qel/m/ScrollContainer"))({ height, vertical: true, content: text }),
      new (load("qel/m/Carousel"))({ pages: new (load("qel/m/Text"))() }),
    ];
    const heights = controls.map((control) => {
      control.placeAt(document.body);
      core.applyChanges();
      const { offsetHeight } = control.getDomRef()!;
      control.destroy();
      // Applies the removal at once, so that the next control stands alone in the body. After the
      // last one this also lets the body fall back to a height of 0, as checked below.
      core.applyChanges();
      return offsetHeight;
    });
    expect(heights).toEqual([600, 600, 600, 600]);
    expect(document.body.offsetHeight).toBe(0);
  });

  it("is left to all that stands in the body if that is more than one thing of 100%", async () => {
    const { core, document, load } = await boot();
    // Fifty lines are more than the window holds, so a control that grows with its content differs
    // clearly from one held at 600 pixels.
    const text = (lines: number) => new (load("qel/m/Text"))({ text: "Sencha\n".repeat(lines) });
    const controls: Record<string, () => Control> = {
      VBox: () => new (load("qel/m/VBox"))({ fitContainer: true, items: text(50) }),
      ScrollContainer: () => new (load("qel/m/ScrollContainer"))({ height: "100%", vertical: true, content: text(50) }),
      Carousel: () => new (load("qel/m/Carousel"))({ pages: text(50) }),
    };
    for (const [name, make] of Object.entries(controls)) {
      const [control, other] = [make().placeAt(document.body), new (load("qel/m/Button"))().placeAt(document.body)];
      // The order matters: the control is first measured alone, with the button invisible, and
      // then again once the button has joined it. The same control thus has to give up its fixed
      // height while it is on the page.
      const heights = [false, true].map((visible) => {
        other.setVisible(visible);
        core.applyChanges();
        return control.getDomRef()!.offsetHeight;
      });
      // Alone, the control is exactly 600 pixels high. With a neighbour it takes the height of its
      // text, for which only a lower bound is given, as the exact value depends on the font.
      expect([name, heights]).toEqual([name, [600, expect.toSatisfy((height: number) => height > 900)]]);
      control.destroy();
      other.destroy();
    }
  });

  it("is filled once the area is shown, without an error", async () => {
    const { core, document, window, load } = await boot('<div id="content" hidden></div>');
    const page = new (load("qel/m/Page"))().placeAt("content");
    core.applyChanges();
    // The listener is added before the area is shown, so that it catches errors raised by the
    // change of size that follows.
    const failed = vi.fn();
    window.addEventListener("error", failed);
    document.getElementById("content")!.hidden = false;
    await expect.poll(() => page.getDomRef()!.clientHeight).toBe(600);
    // Waits one more frame, since an error may be reported only after the height is already right.
    await new Promise((resolve) => window.requestAnimationFrame(resolve));
    expect(failed).not.toHaveBeenCalled();
  });

  it("scrolls through what is longer, and not at all if there is nothing more", async () => {
    const { core, document, load } = await boot();
    const text = new (load("qel/m/Text"))({ text: "Sencha", width: "100%" });
    text.placeAt(document.body);
    core.applyChanges();
    // Set on the DOM node itself. Margins at the edge of the body could add to the document's
    // height, and 20 pixels too many would already make the empty window scroll.
    text.getDomRef()!.style.margin = "20px 0";
    const root = document.documentElement;
    expect(root.scrollHeight).toBe(600);
    text.setText("Sencha\n".repeat(100));
    core.applyChanges();
    expect(root.scrollHeight).toBeGreaterThan(1500);
    // What sticks to the window's edge does so as far as the body reaches.
    expect(document.body.offsetHeight).toBeGreaterThan(1500);
  });
});

describe("Page", () => {
  // Each row ends with the expected top and height of the content. With all bars, header and
  // sub-header put it at 2 * 48 = 96, and the footer takes another 48: 400 - 96 - 48 = 256.
  // Settings are functions, so that controls are created only when their case runs.
  it.each<[string, () => Settings, number, number]>([
    ["its own header", () => ({}), 48, 352],
    ["all bars", () => ({ subHeader: new Bar(), footer: new Toolbar() }), 96, 256],
    ["an invisible sub-header", () => ({ subHeader: new Bar({ visible: false }) }), 48, 352],
    ["a sub-header alone", () => ({ showHeader: false, customHeader: new Bar(), subHeader: new Toolbar() }), 48, 352],
    ["a footer that is switched off", () => ({ showHeader: false, footer: new Bar(), showFooter: false }), 0, 400],
  ])("makes room for %s", (_, settings, offsetTop, offsetHeight) => {
    expect(show(settings()).getDomRef("cont")).toMatchObject({ offsetTop, offsetHeight });
  });

  it("shows a former footer in its new place", () => {
    const footer = new Toolbar();
    // The toolbar has one parent at a time, so this also takes it out of the footer. Its top at 48
    // is right below the built-in header.
    show({ footer }).setSubHeader(footer);
    flush();
    expect(footer.getDomRef()!.offsetTop).toBe(48);
  });

  it("changes its header without rendering the content again", async () => {
    const pressed = vi.fn();
    // Both events share one mock, so the single click below has to count twice: once for the
    // current event and once for the deprecated one.
    const page = show({ icon: "qel-icon://home", navButtonPress: pressed, navButtonTap: pressed });
    const section = page.getDomRef("cont");
    // Braces given to a setter are plain text and not a binding, so the title has to appear with
    // them.
    page.setTitle("{Orders}").setTitleLevel("H2").setShowNavButton(true).setNavButtonText("Up");
    flush();
    expect(page.$().find("header.qelMPageHeader h2").text()).toBe("{Orders}");

    // The navigation button comes first and the application's icon second.
    const [button, icon] = page._getInternalHeader().getContentLeft();
    expect(icon.getDomRef()).toHaveClass("qelMPageAppIcon");
    await click(button);
    expect(pressed).toHaveBeenCalledTimes(2);

    page.setShowNavButton(false).setIcon(null);
    flush();
    expect(page._getInternalHeader().getDomRef("BarLeft")).toBeEmptyDOMElement();
    // Compares the node itself: had the page been rendered again, there would be a new section in
    // place of the one remembered above.
    expect(page.getDomRef("cont")).toBe(section);
  });

  it("shows its header content in the header, also when that is bound or cloned", () => {
    const page = show({ headerContent: new Button({ text: "Print" }) });
    const header = (of: Page) => of._getInternalHeader().getDomRef("BarRight");
    // The clone is rendered on its own and must have received a button of its own, since the
    // page's `clone` copies header content separately.
    expect(header(render(page.clone()))).toHaveTextContent("Print");

    page.setModel(new JSONModel([{ name: "Sort" }, { name: "Group" }]));
    // Binding replaces the button added before, so the text consists of the two entries alone,
    // without "Print".
    page.bindAggregation("headerContent", { path: "/", template: owned(new Button({ text: "{name}" })) });
    flush();
    expect(header(page)).toHaveTextContent("SortGroup");
  });

  it.each([false, true])("scrolls its content and keeps the position (with a scroll node: %s)", (useScrollDiv) => {
    const content = new Panel({ height: "2000px" });
    const page = show({ content });
    // Set after the first rendering, so the further node appears only with the `rerender` below.
    // The position must survive even though the structure changes.
    page._bUseScrollDiv = useScrollDiv;
    expect(getScrollDelegate(content)).toBe(page.getScrollDelegate());

    page.getDomRef("cont")!.scrollTop = 300;
    page.rerender();
    expect(page.getDomRef("cont")!.scrollTop).toBe(300);
    expect(page.getDomRef("cont")).toHaveStyle({ overflowY: "auto" });
    // Shows that the flag took effect: the panel sits in the inner node when there is one, and
    // otherwise directly in the section.
    expect(content.getDomRef()!.parentElement).toBe(page.getDomRef(useScrollDiv ? "scroll" : "cont"));

    page.setEnableScrolling(false);
    flush();
    expect(page.getDomRef("cont")).toHaveStyle({ overflowY: "hidden" });
    expect(page.getScrollDelegate()).toBeUndefined();
  });
});

it("keeps texts, fields and buttons off its sides while it holds nothing else", () => {
  const [field, button] = [new Input({ width: "100%" }), new Button({ text: "Order" })];
  const page = show({ content: [field, button] });
  const edges = () => {
    // Compares field and page on both sides, with distances counted inwards, so a positive number
    // is a gap.
    const [inner, outer] = [field, page].map((each) => each.getDomRef()!.getBoundingClientRect());
    return [inner.left - outer.left, outer.right - inner.right];
  };
  expect(edges()).toEqual([16, 16]);
  // A list is meant to reach the sides, so its arrival takes the 16 pixels away from the field as
  // well.
  page.addContent(new List());
  flush();
  expect(edges()).toEqual([0, 0]);
});

it("is refreshed by a pull on a phone, and loads more of its list near the end", async () => {
  const { core, document, load } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const refresh = vi.fn();
  const pull = new (load("qel/m/PullToRefresh"))({ refresh });
  const list = new (load("qel/m/List"))({
    growing: true,
    growingScrollToLoad: true,
    items: { path: "/", template: new (load("qel/m/StandardListItem"))({ title: "Order" }) },
  });
  // The entries can be empty, as the template's title is fixed. Their number matters: 40 is two
  // batches of 20, so one load shows them all.
  list.setModel(new (load("qel/ui/model/json/JSONModel"))(Array.from({ length: 40 }, () => ({}))));
  const page = new (load("qel/m/Page"))({ content: [pull, list] });
  // Distances and scroll heights depend on the style sheets, so nothing is placed before they are
  // there.
  await sheetsLoaded(document);
  new (load("qel/m/App"))({ pages: page }).placeAt("content");
  core.applyChanges();

  await finger.drag({ x: 100, y: 100 }, { y: 200 });
  await expect.poll(() => refresh).toHaveBeenCalledOnce();
  // Ends the refresh, so that the pull control no longer takes up room while the list is scrolled.
  pull.hide();
  core.applyChanges();

  // Index 19 is the last item of the first batch. Bringing it into view scrolls near the end,
  // which has to fetch the other 20.
  list.getItems()[19].getDomRef()!.scrollIntoView();
  await expect.poll(() => list.getItems().length).toBe(40);
  // Read only after the list has grown, since new items change how far the content can scroll.
  // Rendering the page again must then restore this value.
  const position = page.getDomRef("cont")!.scrollTop;
  page.rerender();
  expect(page.getDomRef("cont")!.scrollTop).toBe(position);
});
