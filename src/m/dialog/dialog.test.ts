import { describe, expect, it, onTestFinished } from "vitest";
import { picture } from "../../../test/gallery/pictures";
import { OLD_BROWSERS } from "../../../test/support/devices";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, keys, tap } from "../../../test/support/input";
import { eventsOf } from "../../../test/support/popups";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import HTML from "../../core/html/HTML";
import IconPool from "../../core/icon/IconPool";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import VBox from "../flexBox/VBox";
import Input from "../input/Input";
import InstanceManager from "../instanceManager/InstanceManager";
import StandardListItem from "../list/items/StandardListItem";
import List from "../list/List";
import Page from "../page/Page";
import Text from "../text/Text";
import Dialog from "./Dialog";

type Settings = SettingsOf<"qel.m.Dialog">;

const button = (text: string) => new Button({ text });
const block = (height: number) => new HTML({ content: `<div style="height: ${height}px"></div>` });
const footerOf = (dialog: Dialog) =>
  dialog
    .getButtons()
    .map((shown) => shown.getText())
    .join("");
const offCentre = (dialog: Dialog) => Math.abs(boxOf(dialog).top + boxOf(dialog).bottom - innerHeight);

async function open(settings?: Settings): Promise<Dialog> {
  const dialog = owned(new Dialog(settings)).open();
  await next(dialog, "afterOpen");
  return dialog;
}

describe("opening and closing", () => {
  it("fires each event once, and is registered for as long as it is open", async () => {
    const dialog = owned(new Dialog());
    const fired = eventsOf(dialog);
    dialog.open().open();
    await next(dialog, "afterOpen");
    dialog.close().close();
    expect([dialog.isOpen(), InstanceManager.isDialogOpen(dialog)]).toEqual([true, true]);
    await next(dialog, "afterClose");
    expect([dialog.isOpen(), InstanceManager.isDialogOpen(dialog)]).toEqual([false, false]);
    expect(fired).toEqual(["beforeOpen", "afterOpen", "beforeClose", "afterClose"]);
  });

  it("drops the afterOpen of an opening that is cut short, and does not carry it over", async () => {
    const dialog = owned(new Dialog());
    const fired = eventsOf(dialog);
    await next(dialog.open().close(), "afterClose");
    await next(dialog.open(), "afterOpen");
    expect(fired).toEqual(["beforeOpen", "beforeClose", "afterClose", "beforeOpen", "afterOpen"]);
  });

  it("takes no second press while it closes, and passes none on to the page", async () => {
    const pressed: string[] = [];
    render(new Button({ width: "100%", press: () => pressed.push("page") }))
      .$()
      .css("height", "100vh");
    const save = new Button({ text: "Save", press: () => pressed.push("save") && dialog.close() });
    const dialog = await open({ endButton: save });
    let endClosing = () => {};
    dialog._closeAnimation = (_root, _duration, done) => (endClosing = done);
    await click(save);
    await keys("{Enter}");
    await click(save);
    endClosing();
    expect(pressed).toEqual(["save"]);

    await next(dialog.open(), "afterOpen");
    await click(save);
    expect(pressed).toEqual(["save", "save"]);
  });

  it("keeps keys from the field behind it while it opens", async () => {
    const field = render(new Input());
    await click(field);
    const dialog = owned(new Dialog());
    dialog._openAnimation = (root) => void root.show();
    dialog.open();
    await keys("early");
    await next(dialog.close(), "afterClose");
    await click(field);
    await keys("late{Enter}");
    expect(field.getValue()).toBe("late");
  });

  it("closes once when a beforeClose listener closes all dialogs", async () => {
    const dialog = await open({ beforeClose: () => InstanceManager.closeAllDialogs() });
    const fired = eventsOf(dialog);
    await next(dialog.close(), "afterClose");
    expect(fired).toEqual(["beforeClose", "afterClose"]);
  });

  it("stays hidden when a change is rendered after the closing began", async () => {
    const dialog = new Dialog();
    render(button("Owner")).addDependent(dialog);
    await next(dialog.open(), "afterOpen");
    await next(dialog.addContent(new Text({ text: "Late" })).close(), "afterClose");
    dialog.setStretch(true);
    flush();
    expect(dialog.getDomRef()).not.toBeVisible();
  });

  it("releases the page without afterClose when it is destroyed while open", async () => {
    const dialog = await open();
    const fired = eventsOf(dialog);
    dialog.destroy();
    expect(document.documentElement).not.toHaveClass("qelUiBLyBack");
    expect([InstanceManager.hasOpenDialog(), dialog.isOpen(), fired]).toEqual([false, false, []]);
  });

  it("names the tapped begin or end button as the origin, until it is opened again", async () => {
    const endButton: Button = new Button({ text: "OK", press: () => dialog.close() });
    const dialog = await open({ endButton });
    const origins: unknown[] = [];
    dialog.attachBeforeClose((event) => origins.push(event.getParameter("origin")));
    await Promise.all([next(dialog, "afterClose"), click(endButton)]);
    dialog.open().close();
    expect(origins).toEqual([endButton, null]);
  });
});

describe("size and position", () => {
  it.each<[Settings, width: number, contentHeight?: number]>([
    [{ contentWidth: "50%" }, 640],
    [{ contentWidth: "200px" }, 400],
    [{ contentWidth: "2000px" }, 1152],
    [{ contentWidth: "800px", type: "Message", stretch: true }, 400],
    [{ contentHeight: "300px" }, 400, 300],
    [{ contentHeight: "120%" }, 400, 688],
    [{ stretch: true }, 1280, 704],
  ])("sizes and centres %o in a window of 1280 by 800", async (settings, width, contentHeight) => {
    const { load } = await bootFrame({ width: 1280, height: 800, config: { libs: "qel.m" } });
    const dialog = new (load("qel/m/Dialog"))(settings).setEndButton(new (load("qel/m/Button"))());
    await next(dialog.open(), "afterOpen");
    const box = boxOf(dialog);
    expect([box.width, box.left, box.top + box.bottom]).toEqual([width, (1280 - width) / 2, 800]);
    if (contentHeight) expect(dialog.$("cont").height()).toBe(contentHeight);
  });

  it("is centred on a scrolled page, and again when its content grows, also after a rendering", async () => {
    render(block(3000));
    scrollTo(0, 1000);
    onTestFinished(() => scrollTo(0, 0));
    const dialog = await open({ content: block(50) });
    dialog.rerender();
    expect([offCentre(dialog) <= 1, scrollY]).toEqual([true, 1000]);
    dialog.getContent()[0].$().height(250);
    await expect.poll(() => offCentre(dialog)).toBeLessThanOrEqual(1);
  });

  it("keeps the field in view in which somebody types when a keyboard takes half of the window", async () => {
    const { element, load } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const fields = Array.from({ length: 8 }, () => new (load("qel/m/Input"))());
    const dialog = new (load("qel/m/Dialog"))({ content: fields }).open();
    await next(dialog, "afterOpen");
    const last = fields[7].getFocusDomRef()!;
    last.focus();
    element.style.height = "320px";
    await expect.poll(() => boxOf(dialog).bottom).toBeLessThan(320);
    expect(boxOf(last).bottom).toBeLessThanOrEqual(boxOf(dialog.getDomRef("cont")).bottom);
  });

  it("stays where it is scrolled to when its list is filled anew, and when it is sized again", async () => {
    const rows = (length: number) => Array.from({ length }, () => new StandardListItem({ title: "Row" }));
    const list = new List({ items: rows(50) });
    const dialog = await open({ content: list });
    dialog.$("cont").scrollTop(300);
    await new Promise((resolve) => dialog.$("cont").one("scroll", resolve));
    list.destroyItems();
    for (const row of rows(51)) list.addItem(row);
    flush();
    expect(dialog.$("cont").scrollTop()).toBe(300);
    dialog._reposition();
    expect(dialog.$("cont").scrollTop()).toBe(300);
  });

  it("is centred again when its content shrinks and grows back", async () => {
    const rows = block(600);
    const dialog = await open({ content: rows, endButton: button("OK") });
    for (const height of [50, 600]) {
      rows.$().height(height);
      await expect.poll(() => offCentre(dialog)).toBeLessThan(2);
    }
  });

  it.each<[string, (dialog: Dialog) => unknown]>([
    ["is added", (dialog) => dialog.addButton(button("Discard all changes ".repeat(3)))],
    ["gets a longer text", (dialog) => dialog.getButtons()[1].setText("Discard all changes ".repeat(3))],
  ])("makes room for a button that %s and needs a line of its own", async (_, change) => {
    const dialog = await open({ type: "Message", content: block(2000), buttons: [button("Save all"), button("No")] });
    change(dialog);
    flush();
    const last = dialog.getButtons().at(-1);
    expect(boxOf(last).top).toBeGreaterThan(boxOf(dialog.getButtons()[0]).top);
    await expect.poll(() => boxOf(last).bottom - boxOf(dialog).bottom).toBeLessThan(1);
  });

  it("scrolls long content and keeps the place across a rendering, but leaves the scrolling to a page", async () => {
    const long = await open({ content: new Text({ text: "Line\n".repeat(100) }) });
    long.getScrollDelegate()!.scrollTo(0, 500);
    long.rerender();
    expect([long.$("cont").scrollTop(), boxOf(long).height]).toEqual([500, innerHeight - 16]);

    const withPage = await open({ content: new Page() });
    expect(withPage.getDomRef()).toHaveClass("qelMDialogWithScrollCont");
    expect(withPage.getScrollDelegate()).toBeUndefined();
  });

  it("never widens a right-to-left page, not even before it is placed", async () => {
    const { load, document } = await bootFrame({
      device: "phone",
      config: { libs: "qel.m" },
      query: "?qel-ui-rtl=true",
    });
    const dialog = new (load("qel/m/Dialog"))({ title: "Orders" });
    const widths: number[] = [];
    dialog._adjustScrollingPane = () => void widths.push(document.documentElement.scrollWidth);
    dialog.open();
    expect(widths).toEqual([360]);
  });

  it("sticks out of no page, whose scroll bars would shift it, before it is placed", async () => {
    const { load, document, window } = await bootFrame({ config: { libs: "qel.m" } });
    document.getElementById("content")!.style.height = "100vh";
    const dialog = new (load("qel/m/Dialog"))({ title: "Orders" });
    const heights: number[] = [];
    dialog._adjustScrollingPane = () => void heights.push(document.documentElement.scrollHeight);
    dialog.open();
    expect(heights).toEqual([window.innerHeight]);
  });

  it("ignores stretchOnPhone once stretch has been set", () => {
    const warnings = logged("warning");
    const dialog = owned(new Dialog({ stretch: true, stretchOnPhone: true }));
    expect([dialog.getStretch(), dialog.getStretchOnPhone(), warnings.length]).toEqual([true, false, 1]);
  });
});

describe("header", () => {
  it("shows the application's icon, or else that of the state", async () => {
    const dialog = await open({ state: "Error" });
    const shown = () => (flush(), [dialog.getIcon(), dialog.getDomRef("icon")?.tagName]);
    expect(dialog.getDomRef()).toHaveAttribute("role", "alertdialog");
    expect(shown()).toEqual([IconPool.getIconURI("message-error"), "SPAN"]);
    dialog.setIcon(picture()).setState("Success");
    expect(shown()).toEqual([picture(), "IMG"]);
    dialog.setIcon("");
    expect(shown()).toEqual([IconPool.getIconURI("message-success"), "SPAN"]);
    dialog.setState("None");
    expect(shown()).toEqual(["", undefined]);
    expect(dialog.getDomRef()!.className).not.toMatch(/Error|Success/);
  });

  it("shows a title with braces as it is", () => {
    const dialog = owned(new Dialog()).setTitle('{"code": 7}').open();
    expect(dialog.getDomRef("title")).toHaveTextContent('{"code": 7}');
  });
});

describe("buttons", () => {
  it("shows begin and end only while the list is empty", () => {
    const dialog = owned(new Dialog({ endButton: button("B"), beginButton: button("A") }));
    expect([footerOf(dialog), dialog.getBeginButton()!.getType()]).toEqual(["AB", "Transparent"]);
    const [c, d] = [owned(button("C")), owned(button("D"))];
    dialog.addButton(c).insertButton(d, 0);
    expect([footerOf(dialog), dialog.indexOfButton(c), c.getType()]).toEqual(["DC", 1, "Default"]);
    expect([dialog.removeButton(0), dialog.removeButton(c), footerOf(dialog)]).toEqual([d, c, "AB"]);
    expect([dialog.addButton(c).addButton(d).removeAllButtons(), footerOf(dialog)]).toEqual([[c, d], "AB"]);
    expect([footerOf(dialog.addButton(c).destroyButtons()), c.bIsDestroyed]).toEqual(["AB", true]);
  });

  it("moves a button to the other place, and forgets a destroyed one", () => {
    const moved = button("B");
    const dialog = owned(new Dialog({ endButton: moved })).setLeftButton(moved.getId());
    expect([dialog.getBeginButton(), dialog.getEndButton(), dialog.getLeftButton()]).toEqual([
      moved,
      null,
      moved.getId(),
    ]);
    moved.destroy();
    expect([dialog.getBeginButton(), footerOf(dialog.addButton(button("C")).destroyButtons())]).toEqual([null, ""]);
  });

  it.each<[string, boolean, (moved: Button) => unknown]>([
    ["another dialog", false, (moved) => owned(new Dialog({ endButton: moved }))],
    ["a page", false, (moved) => owned(new Page({ content: moved }))],
    [
      "another dialog, while neither shows it",
      true,
      (moved) => owned(new Dialog({ buttons: button("B"), beginButton: moved })),
    ],
  ])("lets go of a begin button that has moved to %s", (_, hasButtons, move) => {
    const moved = button("OK");
    const dialog = new Dialog({ buttons: hasButtons ? [button("A")] : [], beginButton: moved });
    move(moved);
    dialog.destroyButtons();
    expect([dialog.getBeginButton(), footerOf(dialog)]).toEqual([null, ""]);
    dialog.destroy();
    expect(moved.bIsDestroyed).toBeFalsy();
  });

  it("binds and clones the buttons that live in its toolbar", () => {
    const dialog = owned(new Dialog({ beginButton: button("A"), buttons: button("C") }));
    const clone = owned(dialog.clone());
    expect([footerOf(clone), footerOf(clone.destroyButtons()), footerOf(dialog)]).toEqual(["C", "A", "C"]);

    const model = new JSONModel(["X", "Y"].map((name) => ({ name })));
    dialog.setModel(model).bindAggregation("buttons", { path: "/", template: button("{name}") });
    expect(footerOf(dialog)).toBe("XY");
  });
});

describe("focus and keys", () => {
  it("starts in the content, cycles with Tab, and gives the focus back after Escape", async () => {
    const opener = render(button("Open"));
    opener.focus();
    const [first, last] = [button("First"), button("Last")];
    const dialog = await open({ content: first, beginButton: button("Hidden").setVisible(false), endButton: last });
    expect(first.getDomRef()).toHaveFocus();
    await keys("{Shift>}{Tab}{/Shift}");
    expect(last.getDomRef()).toHaveFocus();
    await keys("{Tab}");
    expect(first.getDomRef()).toHaveFocus();

    dialog.setInitialFocus(last).rerender();
    await expect.poll(() => document.activeElement).toBe(last.getDomRef());
    await Promise.all([next(dialog, "afterClose"), keys("{Escape}")]);
    expect(opener.getDomRef()).toHaveFocus();
  });

  it("has its full size when its first field gets the focus, also where the zoom is slow", async () => {
    document.body.style.setProperty("--qel-motion", "10");
    onTestFinished(() => void document.body.style.removeProperty("--qel-motion"));
    const field = new Input({ valueState: "Error", width: "200px" });
    const dialog = owned(new Dialog({ content: field }));
    const widths: number[] = [];
    field.addDelegate({ onfocusin: () => widths.push(boxOf(field).width) });
    await next(dialog.open(), "afterOpen");
    expect(widths).toEqual([200]);
  });

  it("leaves the focus in the field that has replaced a pressed button, if it is rendered along with that", async () => {
    const [list, edit, name] = [new VBox(), new Button({ text: "Edit" }), new Input()];
    const dialog = await open({ content: [new Input(), list.addItem(edit)] });
    name.addEventDelegate({ onAfterRendering: () => name.focus() });
    edit.attachPress(() => {
      edit.destroy();
      list.addItem(name);
      dialog.invalidate();
    });
    await click(edit);
    flush();
    expect(document.activeElement).toBe(name.getFocusDomRef());
  });

  it("commits a text that was typed before a click beside the dialog", async () => {
    const [field, model] = [new Input({ value: "{/name}" }), new JSONModel({ name: "" })];
    const dialog = (await open({ content: field, endButton: button("Save") })).setModel(model);
    await keys("Ann");
    await click({ x: 2, y: 2 });
    await click(dialog.getEndButton());
    expect(model.getProperty("/name")).toBe("Ann");
  });

  it("gives the focus back to the opener of a dialog that has closed below it", async () => {
    const opener = render(button("Open"));
    opener.focus();
    const first = await open({ endButton: button("Next") });
    const second = await open({ endButton: button("Done") });
    await next(first.close(), "afterClose");
    expect(second.getEndButton()!.getDomRef()).toHaveFocus();
    await next(second.close(), "afterClose");
    expect(opener.getDomRef()).toHaveFocus();
  });

  it("leaves the focus in a field that was clicked while it closed, on the page or in a dialog below", async () => {
    const opener = render(button("Open"));
    const fields = [render(new Input({ width: "9rem" })), new Input()];
    opener.focus();
    const below = await open({ content: fields[1], endButton: button("Next") });
    for (const [dialog, field] of [
      [await open({ endButton: button("Done") }), fields[1]],
      [below, fields[0]],
    ] as const) {
      let endClosing = () => {};
      dialog._closeAnimation = (_root, _duration, done) => (endClosing = done);
      dialog.getEndButton()!.attachPress(() => dialog.close());
      await click(dialog.getEndButton());
      await click(field);
      await keys("te");
      endClosing();
      await keys("a{Tab}");
      expect(field.getValue()).toBe("tea");
    }
  });

  it("leaves an Escape alone that an inner control has handled", async () => {
    const dialog = await open({
      content: button("Inner").addEventDelegate({ onkeydown: (event) => event.setMarked() }),
    });
    const fired = eventsOf(dialog);
    await keys("{Escape}");
    expect(fired).toEqual([]);
  });
});

it.each([undefined, "phone"] as const)(
  "shows its end button whenever its bound buttons are none (%s)",
  async (device) => {
    const { load, core } = await bootFrame({ device, config: { libs: "qel.m" } });
    const FrameButton = load("qel/m/Button");
    const model = new (load("qel/ui/model/json/JSONModel"))({ actions: [] });
    const dialog = new (load("qel/m/Dialog"))({
      buttons: { path: "/actions", template: new FrameButton({ text: "{}" }) },
      endButton: new FrameButton({ text: "Close" }),
    });
    await next(dialog.setModel(model).open(), "afterOpen");
    for (const actions of [[], ["Print"], []]) {
      model.setProperty("/actions", actions);
      core.applyChanges();
      expect(dialog.$("footer").find("button").text()).toBe(actions[0] ?? "Close");
    }
  },
);

it("on a phone leaves the focus in a dialog over it when it is rendered", async () => {
  const { load, document } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const [Dialog, Link] = [load("qel/m/Dialog"), load("qel/m/Link")];
  const [below, above] = ["Below", "Above"].map((text) => new Dialog({ content: new Link({ text }) }));
  for (const dialog of [below, above]) await next(dialog.open(), "afterOpen");
  const focused = document.activeElement?.textContent;
  below.rerender();
  expect([focused, document.activeElement?.textContent]).toEqual(["Above", "Above"]);
});

it.each(["Dialog", "Popover"] as const)(
  "on a phone gives fields the width of the %s, whatever stands beside them",
  async (className) => {
    const { load, document } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const text = "Estimated date of delivery for all parts of a collective order";
    const items = [1, 2, 3].map((key) => new (load("qel/ui/core/Item"))({ key: `${key}`, text }));
    const field = new (load("qel/m/MultiComboBox"))({ items, selectedKeys: ["1", "2", "3"] });
    const content = [
      new (load("qel/m/Label"))({ text }),
      field,
      new (load("qel/m/CheckBox"))({ text }),
      new (load("qel/ui/core/HTML"))({ content: '<div style="width: 900px">A table</div>' }),
    ];
    const popup =
      className === "Dialog"
        ? new (load("qel/m/Dialog"))({ content }).open()
        : new (load("qel/m/Popover"))({ content }).openBy(document.getElementById("content"));
    await next(popup, "afterOpen");

    const section = popup.getDomRef("cont")!;
    expect(content.slice(0, 3).filter((control) => boxOf(control).right > boxOf(section).right)).toEqual([]);
    expect([boxOf(field).width, section.scrollWidth]).toEqual([section.clientWidth, 900]);
  },
);

it("on a phone shares its own footer between begin and end, and focuses no field", async () => {
  const { load, document } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const PhoneButton = load("qel/m/Button");
  const endButton: Button = new PhoneButton({ text: "OK", press: () => dialog.close() });
  const dialog = new (load("qel/m/Dialog"))({
    contentWidth: "100px",
    content: new (load("qel/ui/core/HTML"))({ content: '<input id="field">' }),
    beginButton: new PhoneButton({ text: "Cancel" }),
    endButton,
  });
  await next(dialog.open(), "afterOpen");
  expect([boxOf(dialog).width, document.activeElement?.id, dialog.getButtons()]).toEqual([296, dialog.getId(), []]);
  expect(document.querySelectorAll("footer > .qelMDialogAction > .qelMDialogBtn")).toHaveLength(2);
  expect(dialog.getDomRef("firstfe")).toBeNull();

  const [{ origin }] = await Promise.all([next(dialog, "afterClose"), tap(endButton)]);
  expect(origin).toBe(endButton);
});

it.each([
  ["Internet Explorer 9", OLD_BROWSERS.explorer9],
  [
    "iOS 7",
    "Mozilla/5.0 (iPad; CPU OS 7_0 like Mac OS X) AppleWebKit/537.51.1 Version/7.0 Mobile/11A465 Safari/9537.53",
  ],
  ["Android 4.0", OLD_BROWSERS.android4],
])("fades in and closes again on %s", async (_name, userAgent) => {
  const { load } = await bootFrame({ userAgent, config: { libs: "qel.m" } });
  const dialog = new (load("qel/m/Dialog"))({ title: "Old" }).open();
  expect(dialog.$().hasClass("qelMDialogOpening")).toBe(false);
  await next(dialog, "afterOpen");
  expect([dialog.$().css("opacity"), boxOf(dialog).height]).toEqual(["1", 48]);
  await next(dialog.close(), "afterClose");
  expect(boxOf(dialog).height).toBe(0);
});
