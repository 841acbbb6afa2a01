/*
 * Checks in a rendered page which items an overflow toolbar keeps in its bar and which it moves to
 * its sheet. Most cases reckon with buttons of 100 px and an overflow button of 48 px: `create`
 * sets the room, `resize` changes it, and `inBar` and `inSheet` read both sides as strings of
 * button texts. After a resize, a test either calls `_doLayout` and `flush` to have the result at
 * once, or polls until the toolbar has noticed by itself. Later cases cover fields, labels, late
 * growth, focus and popups.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { next } from "../../../test/support/events";
import { boxOf, click, keys, mouse } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import ToggleButton from "../button/ToggleButton";
import Dialog from "../dialog/Dialog";
import Page from "../page/Page";
import Popover from "../popover/Popover";
import SearchField from "../searchField/SearchField";
import SegmentedButton from "../segmentedButton/SegmentedButton";
import SegmentedButtonItem from "../segmentedButton/SegmentedButtonItem";
import Select from "../select/Select";
import Label from "../text/Label";
import Text from "../text/Text";
import Title from "../text/Title";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";
import OverflowToolbar from "./OverflowToolbar";
import OverflowToolbarButton from "./OverflowToolbarButton";
import OverflowToolbarLayoutData from "./OverflowToolbarLayoutData";

/** 100 px with its margins. */
const button = (text: string, settings = {}) => new Button({ text, width: "92px", ...settings });
const hints = (settings: object) => ({ layoutData: new OverflowToolbarLayoutData(settings) });

/** `room` is the toolbar's content width. */
function create(room: number, content: Control[] = ["A", "B", "C"].map((text) => button(text))) {
  // The 8 px are the toolbar's own share of its width, so a room of 250 needs a parent of 258 px.
  // Checks of `scrollWidth` count them too.
  const toolbar = render(new OverflowToolbar({ content }), `width: ${room + 8}px`);
  flush();
  return toolbar;
}

/**
 * Changes only the parent's width and lays nothing out, so a caller has to run the layout or wait
 * for it.
 */
const resize = (toolbar: OverflowToolbar, room: number) =>
  toolbar
    .$()
    .parent()
    .width(room + 8);
/**
 * Only direct children count, toggle buttons among them. A button that shows just its icon adds
 * nothing to the string.
 */
const inBar = (toolbar: OverflowToolbar) => toolbar.$().children("button").text();
/**
 * Reads the texts from the controls and not from the markup, so it also works while the sheet is
 * closed.
 */
const inSheet = (toolbar: OverflowToolbar) =>
  toolbar
    ._getActionSheet()
    ._getAllButtons()
    .map((each) => each.getText())
    .join("");

async function openSheet(toolbar: OverflowToolbar): Promise<void> {
  // Listens before the click, so that the event cannot be missed.
  const opened = next(toolbar._getActionSheet(), "afterOpen");
  await click(toolbar._getOverflowButton());
  await opened;
}

describe("overflow toolbar", () => {
  // With 300 px all three fit exactly, and no overflow button is needed. With 250 px that button
  // takes 48, and the 202 left hold A and B. With 200 px, 152 are left, enough for A alone.
  it.each([
    [300, "ABC", ""],
    [250, "AB", "C"],
    [200, "A", "BC"],
  ])("with %d px keeps %s", (room, bar, sheet) => {
    const toolbar = create(room);
    expect([inBar(toolbar), inSheet(toolbar)]).toEqual([bar, sheet]);
    expect(toolbar.$().children("[aria-haspopup]").outerWidth(true)).toBe(sheet ? 48 : undefined);
  });

  it("narrows a field of a fixed width once all buttons have left", () => {
    const search = new SearchField({ width: "200px" });
    const toolbar = create(360, [search, button("A"), button("B")]);
    const state = () => [boxOf(search).width, inBar(toolbar)];
    // The field and two buttons need more than 360 px. Without B, the field and A fit into the 312
    // px beside the overflow button, so the field keeps its full 200.
    expect(state()).toEqual([200, "A"]);
    resize(toolbar, 200);
    toolbar._doLayout();
    flush();
    // Now 200 - 48 = 152 px are left. Both buttons are gone, and the field gets what remains after
    // its margins, 144 px.
    expect(state()).toEqual([144, ""]);
  });

  it("keeps a button that is being pressed until it is released", async () => {
    const press = vi.fn();
    const toolbar = create(300, [button("A"), button("B"), button("C", { press })]);
    await mouse.down(toolbar.getContent()[2]);
    resize(toolbar, 250);
    toolbar._doLayout();
    flush();
    // Moving C now would take its node from under the pointer, and the press would be lost. The
    // layout has run, yet C stays until the mouse is up.
    expect(inBar(toolbar)).toBe("ABC");
    await mouse.up();
    flush();
    expect([press.mock.calls.length, inBar(toolbar), inSheet(toolbar)]).toEqual([1, "AB", "C"]);
  });

  it("measures again when a style sheet arrives", () => {
    const toolbar = create(250);
    const style = document.head.appendChild(document.createElement("style"));
    onTestFinished(() => style.remove());
    // Each button now takes at most 60 px and 8 px of margins. Three of them need 204 px, which
    // fits into 250, but only a new measurement can tell.
    style.textContent = `#${toolbar.getId()} > button { max-width: 60px }`;
    // The theme stays the same. The event alone has to make the toolbar drop the widths it knows.
    getCore().fireThemeChanged({ theme: getCore().getConfiguration().getTheme() });
    flush();
    expect(inBar(toolbar)).toBe("ABC");
  });

  it("obeys layout data, and never moves other controls", () => {
    const pinned = button("C", hints({ moveToOverflow: false }));
    const toggle = new ToggleButton({ text: "D", ...hints({ stayInOverflow: true }) });
    const toolbar = create(400, [button("A", hints({ stayInOverflow: true })), button("B"), pinned, toggle]);
    // A is in the sheet although 400 px would hold it. The toggle button has the same hint but
    // stays in the bar, since the sheet does not accept its class.
    expect([inBar(toolbar), inSheet(toolbar)]).toEqual(["BCD", "A"]);
    resize(toolbar, 120);
    toolbar._doLayout();
    // B leaves for lack of room, while the pinned C may not. B is listed ahead of A, although A
    // comes first in the content.
    expect(inSheet(toolbar)).toBe("BA");
  });

  it("has no overflow button for buttons that are invisible", () => {
    const hidden = button("B", { visible: false, ...hints({ stayInOverflow: true }) });
    const toolbar = create(100, [button("A"), hidden]);
    expect([inBar(toolbar), toolbar._getOverflowButtonNeeded()]).toEqual(["A", false]);
    hidden.setVisible(true);
    flush();
    // Once B shows, the sheet needs its overflow button. That takes 48 of the 100 px, so A no
    // longer fits and moves as well.
    expect(inSheet(toolbar)).toBe("AB");
  });

  it("runs a button in the sheet, and gives it back as it was", async () => {
    const press = vi.fn();
    const last = new OverflowToolbarButton({ text: "C", icon: "qel-icon://add", type: "Emphasized", press });
    const toolbar = create(200, [button("A"), button("B"), last]);
    await openSheet(toolbar);
    // In the sheet the button shows its text beside the icon, and its type is replaced for
    // display.
    expect([last.$().text(), last.getType()]).toEqual(["C", "Transparent"]);
    await click(last);
    await expect.poll(() => toolbar._getActionSheet().isOpen()).toBe(false);

    resize(toolbar, 300);
    await expect.poll(() => inBar(toolbar)).toBe("AB");
    // Back in the bar only the icon shows, so the text C serves as the tooltip, and the type is
    // the one set at the start.
    expect([press.mock.calls.length, last.getType(), last.$().attr("title")]).toEqual([1, "Emphasized", "C"]);
    expect(last.$().parent()[0]).toBe(toolbar.getDomRef());
  });

  it("names an icon in the sheet by its tooltip", async () => {
    const icon = button("", { icon: "qel-icon://add", tooltip: "Add" });
    const toolbar = create(200, [button("A"), button("B"), icon]);
    await openSheet(toolbar);
    expect(icon.$().text()).toBe("Add");
    resize(toolbar, 300);
    // The tooltip must no longer count as text in the bar. Otherwise the string would end with
    // "Add".
    await expect.poll(() => inBar(toolbar)).toBe("AB");
  });

  it("keeps the sheet's look out of a model, and a type that is set in the sheet", () => {
    const model = new JSONModel({ type: "Emphasized" });
    const last = button("C", { type: "{/type}" }).setModel(model);
    const toolbar = create(250, [button("A"), button("B"), last]);
    // The sheet's type is set without being written back, so the model keeps its own value.
    expect([last.getType(), model.getProperty("/type")]).toEqual(["Transparent", "Emphasized"]);

    model.setProperty("/type", "Default");
    resize(toolbar, 300);
    flush();
    // When the sheet gives C back, its type is no longer the Transparent that the sheet had set.
    // The remembered Emphasized is therefore not restored, and Default stays.
    expect([inBar(toolbar), last.getType(), model.getProperty("/type")]).toEqual(["ABC", "Default", "Default"]);
  });

  it("measures again after a change, and survives the loss of a button in the sheet", async () => {
    const toolbar = create(250);
    await openSheet(toolbar);
    toolbar.getContent()[2].destroy();
    // A and B need 200 of the 250 px, so nothing is left for the sheet.
    await expect.poll(() => [inBar(toolbar), inSheet(toolbar)]).toEqual(["AB", ""]);
    // A now takes 188 px with its margins. Together with B that is 288, too much for 250, and
    // beside the overflow button only A fits.
    toolbar.getContent()[0].prop("width", "180px");
    await expect.poll(() => [inBar(toolbar), inSheet(toolbar)]).toEqual(["A", "B"]);
    await openSheet(toolbar);
    // Reads the markup this time: the destroyed C must not have left a node behind in the sheet.
    expect(toolbar._getActionSheet().$().text()).toBe("B");
  });

  it("hands the focus to the overflow button and back", async () => {
    const toolbar = create(300);
    toolbar.getContent()[2].focus();
    resize(toolbar, 250);
    // C had the focus and has left the bar. The overflow button takes the focus over, so that it
    // does not fall back to the page.
    await expect.poll(() => document.activeElement?.id).toBe(toolbar._getOverflowButton().getId());
    resize(toolbar, 300);
    await expect.poll(() => document.activeElement?.textContent).toBe("C");
  });

  it("keeps the focus on the overflow button when an action in the sheet changes the content", async () => {
    const last: Button = button("C", { press: () => last.setText("D") });
    const toolbar = create(250, [button("A"), button("B"), last]);
    await openSheet(toolbar);
    await expect.poll(() => document.activeElement).toBe(last.getDomRef());
    await keys("{Enter}");
    // The new text makes the toolbar lay itself out again while the sheet closes. Neither may take
    // the focus from the overflow button.
    await expect.poll(() => [inSheet(toolbar), toolbar._getOverflowButton().$().is(":focus")]).toEqual(["D", true]);
  });

  // Nothing has a width under `display: none`, so a measurement taken then would let everything
  // seem to fit. The toolbar has to notice by itself that it is displayed.
  it.each([undefined, "258px"])("of width %s waits with measuring until it is displayed", async (width) => {
    const content = ["A", "B", "C"].map((text) => button(text));
    const toolbar = render(new OverflowToolbar({ content, width }), "width: 258px; display: none");
    toolbar.$().parent().css("display", "");
    await expect.poll(() => inBar(toolbar)).toBe("AB");
  });

  it("does not measure content that is still to be rendered", () => {
    const toolbar = create(250);
    // D has no node yet when the resize is handled. If its width were taken as 0 now, the toolbar
    // would reckon with a button that needs no room.
    toolbar.addContent(button("D"))._handleToolbarResize();
    flush();
    expect([inBar(toolbar), inSheet(toolbar)]).toEqual(["AB", "CD"]);
  });

  it("follows items that are removed, inserted and moved, and watches just those that it holds", () => {
    const toolbar = create(250);
    const c = toolbar.getContent()[2] as Button;
    const after = (change: () => unknown) => {
      change();
      flush();
      // The second flush completes whatever the first one has queued.
      flush();
      return `${inBar(toolbar)}|${inSheet(toolbar)}`;
    };
    expect(after(() => toolbar.removeContent(c))).toBe("AB|");
    // On leaving the toolbar from its sheet, C gets its type back, and the toolbar no longer
    // listens to its changes.
    expect([c.getType(), c.hasListeners("_change")]).toEqual(["Default", false]);
    expect(after(() => toolbar.insertContent(c, 0))).toBe("CA|B");
    // The index counts C at its old place. In C, A, B, index 2 lies before B, so the order becomes
    // A, C, B.
    expect(after(() => toolbar.insertContent(c, 2))).toBe("AC|B");
    // C now needs 188 px. B leaves first, but A and C still need 288 of the 202 px, so C follows.
    expect(after(() => c.setWidth("180px"))).toBe("A|CB");
    expect(after(() => toolbar.removeAllContent().map((each) => each.destroy()))).toBe("|");
  });

  it("opens its sheet upwards from a page's footer", async () => {
    const footer = new OverflowToolbar({ content: ["A", "B", "C"].map((text) => button(text)) });
    render(new Page({ footer }), "position: relative; width: 208px; height: 400px");
    flush();
    await openSheet(footer);
    const sheet = footer._getActionSheet().getDomRef()!;
    // Above the toolbar the order is reversed, so that B, the first to follow the bar's A, is
    // nearest to it.
    expect(sheet.textContent).toBe("CB");
    expect(sheet.getBoundingClientRect().bottom).toBeLessThan(footer._getOverflowButton().$("inner").offset()!.top);
  });

  it("shrinks a text only once all buttons have left, even one that was shrunk elsewhere", () => {
    const text = "A long title that is wider than this toolbar in any font, however narrow";
    for (const control of [new Text({ text }), new Title({ text })]) {
      // The plain toolbar shrinks the control first. What that leaves on the control must not
      // mislead the next toolbar.
      render(new Toolbar({ content: [control] }));
      const toolbar = create(200, [control, button("A")]);
      expect(inSheet(toolbar)).toBe("A");
      expect(toolbar.getDomRef()!.scrollWidth).toBe(toolbar.getDomRef()!.clientWidth);
    }
  });

  it("estimates the overflow button rightly in the compact size", () => {
    const toolbar = create(200);
    toolbar.$().parent().addClass("qelUiSizeCompact");
    // No layout runs after the class is added, so the estimate has to follow the size class by
    // itself: 40 px instead of 48.
    expect([toolbar._getOverflowButtonSize(), toolbar._getOverflowButton().$().outerWidth(true)]).toEqual([40, 40]);
  });

  it("is cloned without the sheet's look", () => {
    const clone = render(create(200).clone(), "width: 400px");
    // B and C are in the sheet when the toolbar is cloned. Their copies must not inherit the class
    // they wear there.
    expect([inBar(clone), clone.$().find(".qelMBtnTransparent").length]).toEqual(["ABC", 0]);
  });
});

it("narrows a field before a button leaves", () => {
  const toolbar = create(400, [new Title({ text: "Tea" }), new SearchField(), button("A")]);
  // 408 is the room of 400 and the 8 px of the toolbar, so nothing sticks out. The search field
  // has given way, and A could stay.
  expect([inSheet(toolbar), toolbar.getDomRef()!.scrollWidth]).toEqual(["", 408]);
});

it("keeps the overflow button in its place while more cannot leave than fits", () => {
  const toggles = ["A", "B", "C"].map((text) => new ToggleButton({ text, width: "92px" }));
  const root = create(200, [...toggles, button("D")]).getDomRef()!;
  const more = root.querySelector("[aria-haspopup]")!;
  const endsAt = () => boxOf(more).x + boxOf(more).width - boxOf(root).x;
  // The toggle buttons need 300 px and cannot leave, so the content is wider than the toolbar. The
  // overflow button still ends within its 208 px.
  expect([root.scrollWidth > 208, endsAt()]).toEqual([true, 204]);
  // The browser cuts this down to the furthest position there is. Even there the button must not
  // leave the visible part.
  root.scrollLeft = 1000;
  expect(endsAt()).toBeLessThanOrEqual(208);
});

it("moves the fields that have no room, and leaves the sheet open while they are used", async () => {
  const search = new SearchField();
  const [first, second] = ["Tea", "Coffee"].map((text) => new Select({ items: new Item({ text }) }));
  const toolbar = create(260, [new Title({ text: "Orders" }), first, search, second, button("A")]);
  expect(toolbar._getVisibleContent().slice(1)).toEqual([first]);
  expect(toolbar.getDomRef()!.scrollWidth).toBe(268);

  await openSheet(toolbar);
  await click(search.getDomRef()!.querySelector("input")!);
  // The n goes in two places before the end, which turns "oolong" into "oolonng". This fails if
  // the field loses its caret or focus while the user types.
  await keys("oolong{ArrowLeft}{ArrowLeft}n{Enter}");
  // A change to a field in the sheet must not close the sheet under the user's hands.
  search.setPlaceholder("Search");
  flush();
  expect([search.getValue(), toolbar._getActionSheet().isOpen()]).toEqual(["oolonng", true]);

  resize(toolbar, 700);
  toolbar._doLayout();
  flush();
  // With 700 px all five items return, and the search field's node stands directly in the toolbar
  // again.
  expect([toolbar._getVisibleContent().length, search.getDomRef()?.parentElement]).toEqual([5, toolbar.getDomRef()]);
});

it("moves a field's label with the field, so that a title does not run under the overflow button", async () => {
  const [title, label, field] = [new Title({ text: "Open orders" }), new Label({ text: "Supplier" }), new Select()];
  const toolbar = create(150, [title, label, field]);
  expect(toolbar._getVisibleContent()).toEqual([title]);
  expect(toolbar.getDomRef()!.scrollWidth).toBe(158);
  await openSheet(toolbar);
  // In the sheet the label still comes right before its field.
  expect(label.getDomRef()!.nextElementSibling).toBe(field.getDomRef());
});

it("keeps segments with a small width off what follows", () => {
  const items = ["Fiscal year", "Week", "Quarter", "Month"].map(
    (text) => new SegmentedButtonItem({ text, icon: text === "Month" ? "qel-icon://alert" : "" }),
  );
  const segments = new SegmentedButton({ width: "200px", items });
  create(600, [segments, button("A")]);
  const last = segments.getDomRef()!.lastElementChild!;
  // The four segments would like more than 200 px. They have to share that width, or the last one
  // would cover A.
  expect(boxOf(last).right).toBeLessThanOrEqual(boxOf(segments.getDomRef()!).right);
});

it("makes room for a select whose items arrive late", async () => {
  const select = new Select();
  const toolbar = create(300, [select, button("A"), button("B")]);
  expect(inSheet(toolbar)).toBe("");
  select.addItem(new Item({ text: "A rather long choice" }));
  // The toolbar learns of the growth only after the select has rendered its item. Whether A has to
  // leave too depends on the font, so only B is certain.
  await expect.poll(() => inSheet(toolbar)).toContain("B");
});

it("rests beside an item that is small at each rendering and grows a little later", async () => {
  // Each rendering empties the text again, and the timer fills it without any property change.
  // Measured while empty, the text would let B return, which would render the toolbar anew, and so
  // on without end.
  const late = new Text().addEventDelegate({ onAfterRendering: () => setTimeout(() => late.$().text("Late news")) });
  const toolbar = create(250, [late, button("A"), button("B")]);
  await expect.poll(() => inSheet(toolbar)).toBe("B");
  // From here on B is in the sheet, and the text may grow once more without another layout.
  const layout = vi.spyOn(toolbar, "_setControlsOverflowAndShrinking");
  await expect.poll(() => late.$().text()).toBe("Late news");
  await new Promise(requestAnimationFrame);
  expect(layout).not.toHaveBeenCalled();
});

describe("a popup that a button in the sheet opens", () => {
  async function pressInSheet(press: (source: Button) => unknown) {
    const last = button("C").attachPress(() => press(last));
    const toolbar = create(250, [button("A"), button("B"), last]);
    await openSheet(toolbar);
    // Listens before the click, because the press closes the sheet.
    const closed = next(toolbar._getActionSheet(), "afterClose");
    await click(last);
    await closed;
    return toolbar._getOverflowButton();
  }

  it("docks to the overflow button", async () => {
    const popover = owned(new Popover({ content: button("X") }));
    const overflowButton = await pressInSheet((source) => popover.openBy(source));
    // The pressed button vanishes with the sheet, so the popover takes the overflow button's
    // anchor instead.
    expect(popover._getOpenByDomRef()).toBe(overflowButton.getPopupAnchorDomRef());
    await expect.poll(() => document.activeElement?.textContent).toBe("X");
    // An auto-close would come with the next timers.
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(popover.isOpen()).toBe(true);
  });

  it("returns the focus to the overflow button", async () => {
    const dialog = owned(new Dialog({ content: button("X") }));
    const overflowButton = await pressInSheet(() => dialog.open());
    dialog.close();
    // The dialog cannot return the focus to the pressed button, since the closed sheet no longer
    // shows it.
    await expect.poll(() => document.activeElement).toBe(overflowButton.getDomRef());
  });
});

it("keeps a short select beside segments on a phone", () => {
  const segments = new SegmentedButton({
    items: ["Day", "Week", "Month"].map((text) => new SegmentedButtonItem({ text })),
  });
  const select = new Select({ items: new Item({ text: "All" }) });
  const icons = ["add", "edit", "delete"].map((name) => new Button({ icon: `qel-icon://${name}` }));
  const toolbar = create(352, [segments, new ToolbarSpacer(), select, ...icons]);
  expect(toolbar._getVisibleContent()).toContain(select);
  // A room of 352 px makes the toolbar 360 px wide, and with the select still in the bar nothing
  // may stick out.
  expect(toolbar.getDomRef()!.scrollWidth).toBe(360);
});
