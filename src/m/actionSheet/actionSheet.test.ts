/*
 * Checks the sheet in both of its containers: in a popover on the test page, and in a sliding
 * dialog inside a frame booted as a phone. Both groups open it through one helper that waits for
 * afterOpen, then compare recorded events, focus, ownership or measured boxes. Waits for closing
 * are set up before the click or tap that causes it.
 */
import { describe, expect, it } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, tap } from "../../../test/support/input";
import { eventsOf } from "../../../test/support/popups";
import { flush, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import ActionSheet from "./ActionSheet";

const CANCEL_EVENTS = ["cancelButtonTap", "cancelButtonPress"];

async function open(sheet: ActionSheet, opener?: Button): Promise<void> {
  // The wait starts before the opening, so that the event cannot be missed.
  const opened = next(sheet, "afterOpen");
  sheet.openBy(opener);
  await opened;
}

describe("as a popover", () => {
  it.each([true, false])("closes at an action, with showCancelButton %s", async (showCancelButton) => {
    // The handler reads a constant that is declared further down, which works because the button
    // is pressed only after that line has run.
    const action = new Button({ text: "Share", press: () => fired.push("press") });
    const sheet = owned(new ActionSheet({ buttons: action, showCancelButton }));
    await open(sheet, render(new Button()));
    const fired: string[] = eventsOf(sheet, ...CANCEL_EVENTS);
    await Promise.all([next(sheet, "afterClose"), click(action)]);
    // The popover's afterClose handler fires the cancel events before the sheet's own afterClose,
    // even when an action closed it. Without a cancel button they are left out.
    expect(fired).toEqual(["press", "beforeClose", ...(showCancelButton ? CANCEL_EVENTS : []), "afterClose"]);
  });

  it("moves the focus among the enabled actions, and stops at the last", async () => {
    // With the middle action disabled, the first key press goes from index 0 to 2, and the second
    // stays there instead of wrapping round.
    const buttons = [true, false, true].map((enabled) => new Button({ text: "Action", enabled }));
    await open(owned(new ActionSheet({ buttons })), render(new Button()));
    expect(buttons[0].getDomRef()).toHaveFocus();
    await keys("{ArrowDown}{ArrowDown}");
    expect(buttons[2].getDomRef()).toHaveFocus();
  });

  it("shows its actions each time that it is given an owner before the opening, and ends with the last", async () => {
    const sheet = new ActionSheet({ buttons: new Button({ text: "{/action}" }) });
    const [first, second] = ["Print", "Share"].map((action) =>
      render(new Button().setModel(new JSONModel({ action }))),
    );
    // Covers the first opening, a second one under the same owner, and a move to another owner.
    for (const owner of [first, first, second]) {
      owner.addDependent(sheet);
      await open(sheet, owner);
      // Makes the owner the sheet's parent again while it is open. The sheet must stay in its
      // popover, and the owner must list just the two of them, without a duplicate.
      owner.addDependent(sheet);
      flush();
      expect(owner.getDependents()).toHaveLength(2);
      expect(sheet._parent!.$().text()).toBe(owner === first ? "Print" : "Share");
      await Promise.all([next(sheet, "afterClose"), click(sheet.getButtons()[0])]);
    }
    // The sheet now belongs to the second owner. If the first still listed it, it would be
    // destroyed here too.
    first.destroy();
    expect(sheet.bIsDestroyed).toBeFalsy();
    second.destroy();
    expect(sheet.bIsDestroyed).toBe(true);
  });

  it("keeps the models of its owner, is cloned with it, and ends with it", async () => {
    const sheet = new ActionSheet({ buttons: new Button({ text: "{/action}" }) });
    const owner = render(new Button({ dependents: sheet }));
    await open(sheet, owner);
    // The model arrives after the opening, so it has to reach the button through the popover,
    // which is a dependent of the owner.
    owner.setModel(new JSONModel({ action: "Print" }));
    expect(sheet.getButtons()[0].getText()).toBe("Print");

    const [copy] = owned(owner.clone()).getDependents();
    // Neither a press in the clone nor one on a removed button may close the original sheet.
    copy.getAggregation<Button[]>("buttons", [])[0].firePress();
    const removed = owned(sheet.removeButton(0)!).firePress();
    expect([sheet._parent?.oPopup?.getOpenState(), removed.getType()]).toEqual(["OPEN", "Transparent"]);
    owner.destroy();
    expect([sheet.bIsDestroyed, document.querySelector(".qelMActionSheetPopover")]).toEqual([true, null]);
  });
});

describe("on a phone", () => {
  async function openOnPhone(actions: number, body?: string): Promise<ActionSheet> {
    const { load } = await bootFrame({ device: "phone", config: { libs: "qel.m" }, body });
    const buttons = Array.from({ length: actions }, () => new (load("qel/m/Button"))({ text: "Action" }));
    // The setters take the braces as plain text, unlike the constructor's binding above, so they
    // are expected in the rendered text as they stand.
    const sheet = new (load("qel/m/ActionSheet"))({ buttons }).setTitle("{title}").setCancelButtonText("{no}");
    await open(sheet);
    return sheet;
  }

  const boxOf = (sheet: ActionSheet) => sheet._parent!.getDomRef()!.getBoundingClientRect();

  it("rests on the lower edge, also after a rendering, and reports its cancel button", async () => {
    const sheet = await openOnPhone(2);
    expect(boxOf(sheet)).toMatchObject({ left: 0, width: 360, bottom: 640 });
    // A rendering drops the dialog's offset, and the delegate from makeSliding has to restore it.
    // A box 200 pixels high would be shifted by 640 - 200 = 440.
    sheet._parent!.rerender();
    expect([boxOf(sheet).bottom, sheet._parent!.$().text()]).toEqual([640, expect.stringMatching(/{title}.*{no}/)]);

    const fired = eventsOf(sheet, ...CANCEL_EVENTS);
    const [{ origin }] = await Promise.all([next(sheet, "afterClose"), tap(sheet._getCancelButton())]);
    expect(origin).toBe(sheet._getCancelButton());
    expect(fired).toEqual(["beforeClose", ...CANCEL_EVENTS, "afterClose"]);
  });

  it("shows a long action in full", async () => {
    const [action] = (await openOnPhone(1)).getButtons();
    action.setText("Use it as a template for a new order of the same customer");
    const text = () => action.getDomRef()!.querySelector(".qelMBtnContent")!;
    await expect.poll(() => text().clientHeight).toBeGreaterThan(40);
    // Equal widths mean that nothing is cut off sideways, so the text has wrapped.
    expect(text().scrollWidth).toBe(text().clientWidth);
  });

  it("is at rest once it has opened, even if the slide overruns its time", async () => {
    // The slide would take 60 seconds, but awaitSlide gives up after 500 ms and removes the
    // sliding class, which ends the transition at the resting place.
    const sheet = await openOnPhone(2, "<style>.qelMDialogSliding { transition-duration: 60s !important }</style>");
    expect(boxOf(sheet).bottom).toBe(640);
  });

  it("takes no tap for an action until it has come to rest", async () => {
    // Without a transition the button is in place at once, while the opening still lasts until the
    // time limit.
    const body = "<style>.qelMDialogSliding { transition: none !important }</style>";
    const { load, document } = await bootFrame({ device: "phone", config: { libs: "qel.m" }, body });
    const button = new (load("qel/m/Button"))({ text: "Action" });
    const sheet = new (load("qel/m/ActionSheet"))({ buttons: button });
    const isHit = () => {
      const { left, top, width, height } = button.getDomRef()!.getBoundingClientRect();
      return button.getDomRef()!.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    };
    const opened = open(sheet);
    // Late enough for the zero timeout that moves the dialog up, and well before the 500 ms limit.
    await new Promise((resolve) => setTimeout(resolve, 50));
    const wasHit = isHit();
    await opened;
    expect([wasHit, isHit()]).toEqual([false, true]);
  });

  it("shows the start of a long list, and closes even if no slide takes place", async () => {
    const sheet = await openOnPhone(30);
    const content = sheet._parent!.$("cont");
    // Thirty actions exceed the window, so the offset is held at 0 instead of going negative. The
    // title bar takes 48 of the 640 pixels, and focusing the sheet must not scroll the remaining
    // 592.
    expect([boxOf(sheet).top, content.height(), content.scrollTop()]).toEqual([0, 592, 0]);
    // No transition end will come, so the closing has to finish by the time limit.
    sheet._parent!.$().css("transition", "none");
    const [{ origin }] = await Promise.all([next(sheet, "afterClose"), tap(sheet.getButtons()[29])]);
    expect(origin).toBe(sheet);
  });
});
