/*
 * Renders headers in a real layout and checks what a user meets: measured boxes, focus, key
 * presses and clicks. The tests in the middle run once for the classic and once for the responsive
 * layout, and differ in the id suffix of the title element. Those that depend on a device or on
 * the window's size boot a frame of their own and resize it. After a change to a control, flush or
 * the frame's applyChanges brings the markup up to date; effects of resizing come later and are
 * polled for.
 */
import { describe, expect, test } from "vitest";
import { namesFired } from "../../../test/support/events";
import { bootFrame, type Frame } from "../../../test/support/frame";
import { click, keys } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import type Control from "../../core/Control";
import IconTabBar from "../iconTabBar/IconTabBar";
import IconTabFilter from "../iconTabBar/IconTabFilter";
import Input from "../input/Input";
import List from "../list/List";
import ObjectAttribute from "../object/ObjectAttribute";
import ObjectListItem from "../object/ObjectListItem";
import ObjectStatus from "../object/ObjectStatus";
import Page from "../page/Page";
import Popover from "../popover/Popover";
import Text from "../text/Text";
import { cutTitle } from "./layout";
import ObjectHeader from "./ObjectHeader";

describe("on a narrow screen", () => {
  // Measures the parent, which is the box that the renderer writes around the control, because the
  // boxes are what is laid out side by side.
  const boxOf = (control: Control) => control.getDomRef()!.parentElement!.getBoundingClientRect();
  const isCut = ({ scrollWidth, clientWidth }: HTMLElement) => scrollWidth > clientWidth;

  type States = { attributes: ObjectAttribute; firstStatus: ObjectStatus };
  test.for<[string, (states: States) => Control]>([
    ["a header", (states) => new ObjectHeader({ title: "Chair", ...states })],
    ["a list item", (states) => new List({ items: new ObjectListItem({ title: "Chair", ...states }) })],
  ])("an attribute of %s has room beside its status or above it", ([, create]) => {
    // At 260 pixels the short text fits beside the status, and the long one does not.
    for (const text of ["Berlin", "Donaudampfschifffahrt"]) {
      const attribute = new ObjectAttribute({ text });
      const status = new ObjectStatus({ text: "In Bearbeitung" });
      render(create({ attributes: attribute, firstStatus: status }), "width: 260px");
      const [left, right] = [boxOf(attribute), boxOf(status)];
      expect([left.height, isCut(attribute.getDomRef()!)]).toEqual([20, false]);
      // Equal tops mean one shared row. Otherwise the status has to begin exactly where the
      // attribute's box ends, without gap or overlap.
      expect(right.top).toBe(text === "Berlin" ? left.top : left.bottom);
    }
  });

  test("a title keeps short words in one piece, and breaks a long one instead of cutting it", () => {
    // Number and icon take width from the title, which makes the space tight enough to matter.
    const settings = { number: "12.499,00", icon: "qel-icon://cart" };
    const short = render(new ObjectHeader({ title: "Waschmaschine", ...settings }), "width: 300px");
    expect(short.getDomRef("titleText")!.clientHeight).toBe(30);

    // The parts around the hyphen have 11 and 15 characters, too few for a long word, so the title
    // gets the class against breaks inside words. It can still break at the hyphen, which gives
    // twice the height of the short title above.
    const name = "Leutheusser-Schnarrenberger";
    const hyphenated = render(new ObjectHeader({ title: name, ...settings, responsive: true }), "width: 340px");
    expect(hyphenated.getDomRef("txt")!.clientHeight).toBe(60);

    // The address runs for 29 characters up to its hyphen. That is over the 20 that startTitle
    // looks for, so it leaves out the class against breaks.
    const title = "Parcel for maximilian.mustermann@example-company.com on the second floor";
    const long = render(new ObjectHeader({ title, ...settings }), "width: 300px");
    expect(isCut(long.getDomRef("titleText-inner")!)).toBe(false);
    expect(isCut(long.getDomRef("title")!.parentElement!)).toBe(false);
  });
});

// The title element's id ends in "title" in the classic layout and in "txt" in the responsive one,
// as each passes it to startTitle.
describe.for([
  { responsive: false, title: "title" },
  { responsive: true, title: "txt" },
])("responsive: $responsive", ({ responsive, title }) => {
  // Makes every part active by default, so that a test names just what it changes. The fixed id
  // lets the tests expect ids such as head-intro.
  function show(settings: SettingsOf<"qel.m.ObjectHeader"> = {}) {
    const header = new ObjectHeader("head", {
      responsive,
      title: "Chair",
      intro: "Office",
      icon: "qel-icon://cart",
      titleActive: true,
      introActive: true,
      iconActive: true,
      showTitleSelector: true,
      ...settings,
    });
    // Collects the id suffixes of the pressed elements from all four events in one list, so an
    // event from the wrong part shows up as well.
    const pressed: (string | undefined)[] = [];
    const note = (event: { getParameter(name: "domRef"): HTMLElement | null }) =>
      pressed.push(event.getParameter("domRef")?.id.replace("head-", ""));
    header.attachTitlePress(note).attachIntroPress(note).attachIconPress(note).attachTitleSelectorPress(note);
    return { header: render(header), pressed };
  }

  test("a header without an id finds its parts where ids get a prefix", async () => {
    // No id is given, so the header's id is a generated one with the prefix. Parts are found only
    // if their ids are built from that final id.
    const create = () => new ObjectHeader({ responsive, title: "Chair", titleActive: true }).setNumber("7");
    const header = render(ManagedObject.runWithPreprocessors(create, { id: (id) => `view--${id}` }));
    const pressed = namesFired(header, "titlePress");
    await click(header.getDomRef(responsive ? title : "titleText-inner"));
    expect([pressed, header.$("number").text()]).toEqual([["titlePress"], "7"]);
  });

  test("a new number costs neither the text typed on a tab nor the focus of the intro", async () => {
    const field = new Input();
    const { header } = show({ headerContainer: new IconTabBar({ items: new IconTabFilter({ content: field }) }) });
    field.focus();
    // The caret ends up between "a" and "c". The "b" typed after the new number gives "abc" only
    // if the value, the focus and the caret's place all survive the rendering.
    await keys("ac{ArrowLeft}");
    header.setNumber("1");
    flush();
    await keys("b");
    header.getDomRef("intro")!.focus();
    header.setNumber("2");
    flush();
    expect([field.getValue(), document.activeElement?.id]).toEqual(["abc", "head-intro"]);
  });

  test("each active part is pressed by a click, Enter and Space", async () => {
    const { header, pressed } = show();
    for (const part of [title, "intro", "icon", "titleArrowIcon"]) {
      // Emptied in place, because the listeners hold this same array.
      pressed.length = 0;
      await click(header.getDomRef(part));
      // The keys go to whatever the click has focused. The blank after Enter is the press of
      // Space.
      await keys("{Enter} ");
      // A click on the icon reports the image inside, while the keys report the focused element
      // around it, hence "img", "icon", "icon".
      expect(pressed).toEqual([part === "icon" ? "img" : part, part, part]);
    }
  });

  test("Space follows a title's address, but one that runs script is never written", async () => {
    const { header, pressed } = show({ titleHref: "#chair" });
    // push returns the new length, so the handler returns false. In jQuery that cancels the
    // default action, and the page does not move to the address.
    header.$(title).on("click", () => !pressed.push("followed"));
    header.getDomRef(title)?.focus();
    await keys(" ");
    expect(pressed).toEqual(["followed"]);
    header.setTitleHref("javascript:alert(1)");
    flush();
    // The attribute has to be missing altogether, not just empty.
    expect(header.$(title).attr("href")).toBeUndefined();
  });

  test("a long word breaks, beside icon and number and without them", () => {
    // These are 80 characters without a space or hyphen, so the word has to break at a width of
    // 300 pixels.
    const { header } = show({ title: "word".repeat(20), number: "12" });
    const holder = header.getDomRef()!.parentElement!;
    holder.style.width = "300px";
    // Looks the element up at each call, since a rendering may have replaced it.
    const isWhole = () =>
      header.getDomRef(title)!.parentElement!.scrollWidth <= header.getDomRef(title)!.parentElement!.clientWidth;
    expect(isWhole()).toBe(true);
    header.setIcon("").setNumber("").setShowTitleSelector(false);
    flush();
    expect(isWhole()).toBe(true);
  });

  test("an attribute's value goes below its title before it breaks", () => {
    const attribute = new ObjectAttribute({ title: "Ship-to", text: "Wolverhampton" });
    show({ attributes: attribute });
    attribute.$().width(130);
    // An inline element has one rectangle for each line it covers. A last one wider than 80 pixels
    // shows that the whole word moved down, not just its tail.
    expect([...attribute.$("text")[0].getClientRects()].at(-1)!.width).toBeGreaterThan(80);
  });

  test("a popover that an attribute opens points at its text", () => {
    const attribute = new ObjectAttribute({ title: "Contact", text: "Ann", active: true });
    show({ attributes: attribute });
    const popover = owned(new Popover()).openBy(attribute);
    expect(popover._getOpenByDomRef()).toBe(attribute.getDomRef("text"));
  });

  test("attributes and statuses that were left out appear once they have something to show", () => {
    const attribute = new ObjectAttribute();
    const status = new ObjectStatus({ text: "Sold" });
    // The Text stands among the statuses but is not one that the header shows, so "ignored" must
    // not turn up in any result.
    const { header } = show({ attributes: attribute, statuses: [status, new Text({ text: "ignored" })] });
    // The matches come in the order of the markup, so the last check also proves that the
    // attribute precedes the status.
    const shown = () =>
      header
        .$()
        .text()
        .match(/Oak|Sold|ignored/g);
    status.setVisible(false);
    flush();
    attribute.setText("Oak");
    flush();
    expect(shown()).toEqual(["Oak"]);
    status.setVisible(true);
    flush();
    expect(shown()).toEqual(["Oak", "Sold"]);
  });

  test("a tab bar works inside, follows its items, and keeps its tabs on leaving", async () => {
    const tab = (text: string) => new IconTabFilter({ text, content: new Text({ text }) });
    const bar = new IconTabBar({ items: tab("one") });
    const { header } = show({ headerContainer: bar });
    bar.addItem(tab("two"));
    flush();
    await click(bar.getItems()[1]);
    // Exactly one tab strip may exist. In the responsive layout the header writes it itself, and
    // the bar must not write a second one.
    expect([header.$().find(".qelMITH").length, bar.$("content").text()]).toEqual([1, "two"]);
    // Rendered on its own, the bar has to have its tabs as a direct child again.
    expect(render(bar).$().children(".qelMITH")).toHaveLength(1);
  });
});

describe("adapting", () => {
  // Loads the classes from the frame, so that they work with the frame's document and device
  // instead of those of the test page.
  function showIn(frame: Frame, settings: SettingsOf<"qel.m.ObjectHeader">, attributeCount = 0) {
    const Attribute = frame.load("qel/m/ObjectAttribute");
    const attributes = Array.from({ length: attributeCount }, () => new Attribute({ text: "Oak" }));
    const header = new (frame.load("qel/m/ObjectHeader"))({ responsive: true, attributes, ...settings });
    header.placeAt("content");
    frame.core.applyChanges();
    return header;
  }

  const resize = ({ element }: Frame, width: number, height: number) =>
    Object.assign(element.style, { width: `${width}px`, height: `${height}px` });

  // The titles have 100 and 60 characters. Both exceed the 50 of portrait, but in landscape, with
  // its limit of 80, the shorter one is shown whole.
  test.for([
    { words: 20, inLandscape: 80 },
    { words: 12, inLandscape: 60 },
  ])("turning a phone changes a title of $words words, icon and number in place", async ({ words, inLandscape }) => {
    const frame = await bootFrame({ device: "phone" });
    const header = showIn(frame, { title: "word ".repeat(words), icon: "qel-icon://cart", number: "1,234,567,890.00" });
    const root = header.getDomRef();
    const state = () => [
      header.$("txt").text().length,
      header.$("titleIcon").is(":visible"),
      header.$("number").hasClass("qelMObjectNumberBelowTitle"),
    ];
    expect(state()).toEqual([50, false, true]);
    resize(frame, 640, 360);
    await expect.poll(state).toEqual([inLandscape, true, false]);
    // The same root element shows that the parts were changed in place and the header was not
    // rendered anew.
    expect(header.getDomRef()).toBe(root);
  });

  test("turning a tablet shares the states among other columns", async () => {
    const frame = await bootFrame({ device: "tablet" });
    const header = showIn(frame, { fullScreenOptimized: true }, 5);
    const columns = () => Array.from(header.$("states").children(), (column) => column.children.length);
    // Three columns share five attributes as 5/3, 3/2 and 1/1, each rounded up. In portrait there
    // are two columns, and 5/2 rounded up leaves 3 and 2.
    expect(columns()).toEqual([2, 2, 1]);
    resize(frame, 768, 1024);
    await expect.poll(columns).toEqual([3, 2]);
  });

  test("a wide desktop has few states beside the title, and the number at its start", async () => {
    const frame = await bootFrame({ width: 1200 });
    // Three is the highest count that still stands beside the title.
    const header = showIn(frame, { fullScreenOptimized: true, number: "12" }, 3);
    expect(header.$("number").css("text-align")).toBe("left");
    resize(frame, 800, 600);
    await expect.poll(() => header.$("number").css("text-align")).toBe("right");
  });

  test("a title is not cut inside a character", () => {
    // The emoji takes two code units. Cutting to three units leaves its first half, which is
    // dropped, so the result is one shorter than the limit.
    expect(cutTitle("ab😀cd", 4)).toBe("ab…");
  });
});

test("a responsive header leaves the rest of a page to what comes after it", () => {
  const below = new Text({ text: "Chairs of the same kind" });
  const header = new ObjectHeader({ responsive: true, title: "Chair" });
  render(new Page({ content: [header, below] }), "height: 400px");
  // The page is 400 pixels high, so a header that stretched to fill it would push the text beyond
  // 200.
  expect(below.getDomRef()!.offsetTop).toBeLessThan(200);
});

test("on a phone, a header that was rendered hidden moves a wide number below the title", async () => {
  // Nothing inside a hidden element has a size, so the number's width cannot be judged at the
  // first rendering.
  const frame = await bootFrame({ device: "phone", body: '<div id="content" hidden></div>' });
  const settings = { responsive: true, title: "Chair", number: "123,456,789,012.00" };
  const header = new (frame.load("qel/m/ObjectHeader"))(settings).placeAt("content");
  frame.core.applyChanges();
  // No property of the header changes here, so it has to notice by itself that it has become
  // visible.
  header.$().parent()[0].hidden = false;
  await expect.poll(() => header.$("number").hasClass("qelMObjectNumberBelowTitle")).toBe(true);
});
