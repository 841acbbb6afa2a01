/*
 * Opens real message boxes and examines them through the instance manager, because `show`, `alert`
 * and `confirm` return nothing. A table compares the `summary` of the topmost box for different
 * arguments. The tests after it answer boxes by keyboard, reveal the details and check what
 * remains after many boxes. Some tests leave their box open, so the `afterEach` hook destroys it.
 */
import { afterEach, expect, it, vi } from "vitest";
import { next } from "../../../test/support/events";
import { click, keys } from "../../../test/support/input";
import { heldByPopups } from "../../../test/support/popups";
import { owned, render } from "../../../test/support/stage";
import { isA } from "../../base/classes";
import Button from "../button/Button";
import Dialog from "../dialog/Dialog";
import InstanceManager from "../instanceManager/InstanceManager";
import MessageToast from "../messageToast/MessageToast";
import Support from "../shared/Support";
import MessageBox from "./MessageBox";

const openDialogs = () => InstanceManager.getOpenDialogs().filter((dialog) => isA(dialog, "qel.m.Dialog"));
/**
 * Relies on the manager listing dialogs in the order of opening, so that a box above another
 * dialog comes last.
 */
const topmost = () => openDialogs().at(-1)!;

/**
 * The kind is whatever follows `qelMMessageBox` in the class name: `qelMMessageBoxWarning` gives
 * "Warning", and a box without an icon gives "".
 */
function summary(): string[] {
  const box = topmost();
  const kind = /qelMMessageBox(\w+)/.exec(box.getDomRef()!.className)?.[1] ?? "";
  const actions = box.getButtons().map((button) => button.getText());
  return [kind, box.getTitle(), actions.join()];
}

afterEach(() => {
  // `filter` has made a new array, so a dialog that leaves the manager's list while being
  // destroyed doesn't disturb the loop.
  for (const dialog of openDialogs()) dialog.destroy();
});

// Some rows pin down edge cases. "NO" is a key of `Action` and gets a translated text, while "yes"
// differs in case and "toString" is merely inherited, so both are shown as given. `details:
// undefined` still counts as details, since the key is present. An alert has set its single OK
// before the defaults for details apply, so these add just the icon.
it.each<[name: string, show: () => void, summary: string[]]>([
  ["a text alone", () => MessageBox.show("a"), ["", "", "OK"]],
  ["no actions", () => MessageBox.show("a", { actions: [] }), ["", "", "OK"]],
  ["arguments in order", () => MessageBox.show("a", "WARNING", "Mind", "YES"), ["Warning", "Mind", "Yes"]],
  ["three actions", () => MessageBox.show("a", { actions: ["NO", "yes", "toString"] }), ["", "", "No,yes,toString"]],
  ["details", () => MessageBox.show("a", { details: undefined }), ["Info", "", "OK,Cancel"]],
  ["an alert with details", () => MessageBox.alert("a", { details: "b" }), ["Info", "Alert", "OK"]],
  [
    "a question",
    () => MessageBox.confirm("a", { icon: MessageBox.Icon.NONE }),
    ["Question", "Confirmation", "OK,Cancel"],
  ],
  ["a question in order", () => MessageBox.confirm("a", undefined, "Sure?"), ["Question", "Sure?", "OK,Cancel"]],
  ["the technical information", () => Support.open(), ["", "Technical Information", "OK"]],
])("chooses icon, title and buttons for %s", (_name, show, expected) => {
  show();
  expect(summary()).toEqual(expected);
  expect(topmost().getDomRef()).toHaveAttribute("role", "alertdialog");
  expect(topmost().getDomRef()).toHaveAccessibleDescription(/\S/);
});

it("is answered by keys above a dialog, which then has the focus again although a toast shows", async () => {
  const opener = render(new Button());
  opener.focus();
  // The long duration keeps the toast on show through all three rounds, so the focus has to come
  // back in spite of it.
  const onClose = vi.fn(() => MessageToast.show("Noted", { duration: 60_000, animationDuration: 1 }));
  const remove = new Button({ press: () => MessageBox.confirm("Delete?", { initialFocus: "cancel", onClose }) });
  const dialog = owned(new Dialog({ content: remove }));
  await next(dialog.open(), "afterOpen");

  // Each round starts with Enter on `remove`, so it needs the focus that the round before gave
  // back. Tab goes from Cancel, the last button, round to OK. Escape presses no button, which
  // leaves the result null.
  for (const [answer, action] of [
    ["{Enter}", "CANCEL"],
    ["{Tab}{Enter}", "OK"],
    ["{Escape}", null],
  ] as const) {
    await keys("{Enter}");
    const box = topmost();
    // Keys sent before the box has taken the focus would miss its buttons.
    await expect.poll(() => document.activeElement?.textContent).toBe("Cancel");
    await keys(answer);
    // The box is destroyed after `onClose` has run, so the handler's call can be checked from here
    // on.
    await expect.poll(() => box.bIsDestroyed).toBe(true);
    expect(onClose).toHaveBeenLastCalledWith(action);
    expect(remove.getDomRef()).toHaveFocus();
    expect(document.querySelector(".qelMMessageToast")).toHaveTextContent("Noted");
  }
  // Listening starts before the key is sent, so the event can't be missed.
  await Promise.all([next(dialog, "afterClose"), keys("{Escape}")]);
  expect(opener.getDomRef()).toHaveFocus();
  expect(document.documentElement).not.toHaveClass("qelUiBLyBack");
  InstanceManager.closeAllPopovers();
  await expect.poll(() => InstanceManager.hasOpenPopover()).toBe(false);
});

it("shows texts with braces as they are, and the details on demand without losing the focus", async () => {
  const json = '{"error": {"code": 7}}';
  MessageBox.show(json, { title: json, actions: json, details: json });
  const box = topmost();
  await next(box, "afterOpen");
  // The JSON appears once among the texts, so the details are not shown yet.
  expect([...summary(), box.$().find(".qelMText").text()]).toEqual(["Info", json, json, json]);

  await click(box.$().find(".qelMMessageBoxLinkText")[0]);
  expect(box.$().find("textarea")[0]).toHaveValue(json);
  // The link that had the focus is gone, and without an `initialFocus` the first button takes
  // over.
  expect(box.getBeginButton()!.getDomRef()).toHaveFocus();
  expect([box.isOpen(), box.$().find(".qelMMessageBoxLinkText").length]).toEqual([true, 0]);
});

it("leaves nothing behind after a hundred boxes", () => {
  const showAndClose = () => {
    MessageBox.confirm("Sure?");
    vi.advanceTimersByTime(150);
    InstanceManager.closeAllDialogs();
    vi.advanceTimersByTime(150);
  };
  vi.useFakeTimers();
  // The first one makes the block layer, which stays.
  showAndClose();
  const before = heldByPopups();
  for (let count = 0; count < 100; count++) showAndClose();
  expect([heldByPopups(), InstanceManager.hasOpenDialog()]).toEqual([before, false]);
});
