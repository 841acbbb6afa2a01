/*
 * Drives a message popover through its rendered page: filter buttons, rows, details and close
 * button, on the desktop and in a phone frame. `open` binds three messages from a JSON model and
 * resolves once the popover has fired `afterOpen`. The tests then click, change the model and look
 * at what is visible. The popover follows its items in a timer, so expectations after a change of
 * the model poll.
 */
import { describe, expect, it, vi } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, mouse, tap } from "../../../test/support/input";
import { eventsOf } from "../../../test/support/popups";
import { owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import { $ } from "../../platform/dom";
import Button from "../button/Button";
import MessagePopover from "./MessagePopover";
import MessagePopoverItem from "./MessagePopoverItem";

/**
 * The page that was navigated away from stays in the document, hidden. Only the visible nodes tell
 * which page is shown.
 */
const part = (selector: string) => $(`.qelMMsgPopover ${selector}`).filter(":visible");
const texts = (selector: string) =>
  part(selector)
    .toArray()
    .map((node) => node.textContent);

async function open(settings = {}) {
  // The braces in the first message look like bindings, but the tests expect them to be shown as
  // they are.
  const model = new JSONModel([
    { type: "Error", title: "No {name}", description: "Enter {a: name}" },
    { type: "Warning", title: "Late" },
    { type: "Error", title: "No date" },
  ]);
  const template = owned(new MessagePopoverItem({ type: "{type}", title: "{title}", description: "{description}" }));
  const popover = owned(new MessagePopover({ items: { path: "/", template }, ...settings }).setModel(model));
  const opener = render(new Button({ text: "Messages" }));
  // Recording starts before the popover opens, so that `beforeOpen` is caught too.
  const events = eventsOf(popover);
  await next(popover.openBy(opener), "afterOpen");
  return { popover, opener, model, events };
}

describe("message popover", () => {
  it("filters by type, shows details and goes back", async () => {
    const { popover } = await open();
    // "All" shows its name and the others their counts: two errors and one warning. Success and
    // Information have no messages and thus no button.
    expect(texts(".qelMSegBBtn")).toEqual(["All", "2", "1"]);
    // The wait begins before the click, since the event may have fired by the time the click
    // returns.
    const filtered = next(popover, "listSelect");
    await click(part(".qelMMsgPopoverBtnError")[0]);
    expect(await filtered).toMatchObject({ messageTypeFilter: "Error" });
    await expect.poll(() => texts(".qelMMsgPopoverItem")).toEqual(["No {name}", "No date"]);

    const selected = next(popover, "itemSelect");
    await click(part(".qelMMsgPopoverItem")[0]);
    expect((await selected).item).toBe(popover.getItems()[0]);
    await expect.poll(() => texts(".qelMMsgPopoverItem")).toEqual([]);
    expect(texts(".qelMMsgPopoverDescriptionText")).toEqual(["Enter {a: name}"]);
    await click(part("[title=Back]")[0]);
    await expect.poll(() => texts(".qelMMsgPopoverDescriptionText")).toEqual([]);
    // The error filter outlasts the visit to the details: two rows are back, not three.
    expect([texts(".qelMMsgPopoverItem").length, popover.isOpen()]).toEqual([2, true]);
  });

  it("follows its messages while open, and drops a filter that has none left", async () => {
    const { model, popover } = await open();
    await click(part(".qelMMsgPopoverBtnWarning")[0]);
    // No warning is left for the chosen filter, so the view falls back to "All".
    model.setData([{ type: "Success", title: "Saved" }]);
    await expect.poll(() => texts(".qelMMsgPopoverItemSuccess")).toEqual(["Saved"]);
    expect([texts(".qelMSegBBtnSel"), popover.isOpen()]).toEqual([["All"], true]);
  });

  it("goes on showing a message's details when another message arrives", async () => {
    const { model } = await open();
    await click(part(".qelMMsgPopoverItem")[0]);
    await expect.poll(() => texts(".qelMMsgPopoverItem")).toEqual([]);
    model.setData([{ type: "Success", title: "Saved" }, ...model.getData()]);
    // This counts hidden rows as well. Four of them prove that the refresh has run; without this
    // wait the next line could pass too early.
    await expect.poll(() => $(".qelMMsgPopoverItem").length).toBe(4);
    expect(texts(".qelMMsgPopoverItem")).toEqual([]);
  });

  it("shows the pressed message when another one takes its place", async () => {
    const { model, popover } = await open();
    await mouse.down(part(".qelMMsgPopoverItem")[1]);
    // The clone gives every message a new data object, and the new first message moves "Late" from
    // index 1 to index 2 while the mouse is down.
    model.setData([{ type: "Success", title: "Saved" }, ...structuredClone(model.getData())]);
    await expect.poll(() => texts(".qelMMsgPopoverItem")).toHaveLength(4);
    const [{ item }] = await Promise.all([next(popover, "itemSelect"), mouse.up()]);
    expect(item).toBe(popover.getItems()[2]);
  });

  it("opens no details of a message that has gone since the tap", async () => {
    const { model, popover } = await open();
    const selected = vi.fn();
    popover.attachItemSelect(selected);
    addEventListener("click", () => model.setData(model.getData().slice(1)), { once: true });
    await click(part(".qelMMsgPopoverItem")[0]);
    // Waiting for the refreshed list gives a wrong `itemSelect` time to arrive before the next
    // line looks for it.
    await expect.poll(() => texts(".qelMMsgPopoverItem")).toEqual(["Late", "No date"]);
    expect(selected).not.toHaveBeenCalled();
  });

  it("starts collapsed at every opening, if asked to", async () => {
    const { popover, opener, events } = await open({ initiallyExpanded: false });
    expect($(".qelMMsgPopover").height()).toBeLessThan(60);
    await click(part(".qelMMsgPopoverBtnAll")[0]);
    await expect.poll(() => $(".qelMMsgPopover").height()).toBeGreaterThan(200);
    expect(texts(".qelMMsgPopoverItem")).toHaveLength(3);

    await Promise.all([next(popover, "afterClose"), keys("{Escape}")]);
    expect(events).toEqual(["beforeOpen", "afterOpen", "beforeClose", "afterClose"]);
    await next(popover.openBy(opener), "afterOpen");
    // The view was dropped on closing, so the filter chosen before is forgotten and the list is
    // hidden again.
    expect(texts(".qelMMsgPopoverItem")).toEqual([]);
  });

  it("fills a phone's screen, and closes by its button", async () => {
    const frame = await bootFrame({ device: "phone", width: 320, config: { libs: "qel.m", language: "de" } });
    const Item = frame.load("qel/m/MessagePopoverItem");
    const types = ["Error", "Warning", "Success", "Information"] as const;
    const title = "Umsatzsteueridentifikationsnummernprüfung";
    const items = types.map((type) => new Item({ type, title }));
    // A phone ignores `initiallyExpanded: false`, which is why a row can be found below without
    // pressing a filter.
    const popover = new (frame.load("qel/m/MessagePopover"))({ items, initiallyExpanded: false });
    await next(popover.openBy(), "afterOpen");
    const find = (selector: string) => frame.document.querySelector<HTMLElement>(`.qelMDialog ${selector}`)!;
    expect(find(".qelMPage").offsetHeight).toBeGreaterThan(frame.window.innerHeight - 50);
    expect(find(".qelMMsgPopoverItem").textContent).toBe(title);
    expect(find(".qelMSLITitleOnly").scrollWidth).toBe(find(".qelMSLITitleOnly").clientWidth);
    // With all four types present the header holds five filter buttons and the close button, and
    // still must not be wider than the screen.
    expect(find("header").scrollWidth).toBe(320);
    await Promise.all([next(popover, "afterClose"), tap(find(".qelMMsgPopoverCloseBtn"))]);
  });
});
