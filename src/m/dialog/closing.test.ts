import { expect, it, vi } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys } from "../../../test/support/input";
import { owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Button from "../button/Button";
import Input from "../input/Input";
import InstanceManager from "../instanceManager/InstanceManager";
import Popover from "../popover/Popover";
import Dialog from "./Dialog";

async function opened(): Promise<Dialog> {
  const dialog = owned(new Dialog());
  await next(dialog.open(), "afterOpen");
  return dialog;
}

it("counts a dialog that is destroyed while all are closing as closed", async () => {
  const [lower, upper, done] = [await opened(), await opened(), vi.fn(() => lower.isOpen())];
  InstanceManager.closeAllDialogs(done);
  upper.destroy();
  await expect.poll(() => done.mock.results.map(({ value }) => value)).toEqual([false]);
});

const OPENERS = { button: () => new Button(), field: () => new Input() };

it.each([
  ["dialog", "button"],
  ["dialog", "field"],
  ["popover", "button"],
  ["popover", "field"],
] as const)("closes a %s by Escape before it has faded in, with the focus still in a %s", async (kind, openerKind) => {
  const opener = render<Control>(OPENERS[openerKind]());
  await click(opener.getFocusDomRef()!);
  const content = new Button({ text: "Inside" });
  const popup = owned<Dialog | Popover>(kind === "dialog" ? new Dialog({ content }) : new Popover({ content }));
  popup.oPopup!.setAnimations((root) => void root.show());
  if ("openBy" in popup) popup.openBy(opener);
  else popup.open();
  const closed = next(popup, "afterClose");
  await keys("{Escape}");
  await closed;
  expect(document.activeElement).toBe(opener.getFocusDomRef());
});

it("commits typed text before afterClose, though the focus has nowhere to return to", async () => {
  const frame = await bootFrame({ config: { libs: "qel.m" } });
  const [input, closed] = [new (frame.load("qel/m/Input"))(), vi.fn()];
  const afterClose = () => closed(input.getProperty("value"));
  const dialog = new (frame.load("qel/m/Dialog"))({ content: [input], afterClose });
  await next(dialog.open(), "afterOpen");
  await click(input.getFocusDomRef()!);
  await keys("tea");
  dialog.close();
  await expect.poll(() => closed.mock.calls).toEqual([["tea"]]);
});
