/*
 * Checks the responsive popover through its public methods, in both of its forms. The desktop
 * cases run in the test's own document, while the phone case boots a separate frame, because the
 * form is chosen once, when the control is created. Waiting for `afterOpen` and `afterClose` keeps
 * the checks from running in the middle of an opening or closing.
 */
import { expect, it } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, tap } from "../../../test/support/input";
import { eventsOf } from "../../../test/support/popups";
import { flush, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import Text from "../text/Text";
import ResponsivePopover from "./ResponsivePopover";

it("is a popover on a desktop, which shows bound content and its changes even without a parent", async () => {
  const model = new JSONModel({ title: "Orders", rows: [{ name: "A" }] });
  // The handler reads `popup` only when pressed, by which time the next line has assigned it.
  const endButton: Button = new Button({ text: "Done", press: () => popup.close() });
  const popup = owned(new ResponsivePopover({ title: "{/title}", placement: "Bottom", endButton }));
  popup
    .addStyleClass("mine")
    .setModel(model)
    .bindAggregation("content", { path: "/rows", template: new Text({ text: "{name}" }) });
  const opener = render(new Button());
  const fired = eventsOf(popup);
  expect((await next(popup.openBy(opener), "afterOpen")).openBy).toBe(opener);

  model.setData({ title: "Invoices", rows: [{ name: "B" }, { name: "C" }] });
  flush();
  // The node on the page belongs to the inner popover, which also carries the style class.
  expect(popup.getDomRef()).toBeNull();
  expect(document.querySelector(".qelMPopover.mine")).toHaveTextContent(/Invoices.*BC.*Done/);
  // An empty title takes a path of its own, through the form's `clearTitle`.
  model.setProperty("/title", "");
  flush();
  expect(document.querySelector(".qelMPopover.mine")).not.toHaveTextContent("Invoices");
  // The listener is attached before the click, so the event can't be missed.
  await Promise.all([next(popup, "afterClose"), click(endButton)]);
  expect([fired, popup.getParent()]).toEqual([["beforeOpen", "afterOpen", "beforeClose", "afterClose"], undefined]);
});

it("moves, clones and destroys its buttons", () => {
  const button = new Button({ text: "OK" });
  // The same button is given to both places in turn, so the second call has to move it.
  const popup = owned(new ResponsivePopover({ beginButton: button, content: new Text() })).setEndButton(button);
  expect([popup.getBeginButton(), popup.getEndButton()]).toEqual([null, button]);
  const clone = owned(popup.clone());
  expect([clone.getEndButton()?.getText(), clone.getContent().length]).toEqual(["OK", 1]);
  expect([popup.destroyEndButton().getEndButton(), button.bIsDestroyed]).toEqual([null, true]);
});

it("fills the screen of a phone, with a close button that can be switched off", async () => {
  const { load, document, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  // `offsetX` is a setting that a phone has to tolerate without effect.
  const popup = new (load("qel/m/ResponsivePopover"))("orders", { title: "Orders", modal: false, offsetX: 5 });
  await next(popup.openBy(), "afterOpen");
  const dialog = document.querySelector(".qelMDialog.qelMResponsivePopover")!;
  expect(dialog.getBoundingClientRect()).toMatchObject({ width: 360, height: 640 });
  await Promise.all([next(popup, "afterClose"), tap(popup.getDomRef("closeButton"))]);
  // Opens without an opener, which a phone allows.
  popup.setShowCloseButton(false).openBy();
  core.applyChanges();
  expect([popup.isOpen(), popup.getDomRef("closeButton")]).toEqual([true, null]);
});

it("can be destroyed by a beforeOpen listener", () => {
  // The owner is gone before `openBy` returns, yet `isOpen` must still answer.
  const popover = new ResponsivePopover({ beforeOpen: (event) => event.getSource().destroy() });
  expect(popover.openBy(document.body).isOpen()).toBe(false);
});
