import { expect, it, vi } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys } from "../../../test/support/input";
import { owned } from "../../../test/support/stage";
import InstanceManager from "../instanceManager/InstanceManager";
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
