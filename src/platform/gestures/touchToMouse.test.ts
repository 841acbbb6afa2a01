import { expect, it, onTestFinished } from "vitest";
import { commands } from "vitest/browser";
import { tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import Button from "../../m/button/Button";
import VBox from "../../m/flexBox/VBox";

it("presses nothing if a button goes just before the touch on it starts", async () => {
  await commands.emulateTouch(true);
  onTestFinished(() => commands.emulateTouch(false));
  const pressed: string[] = [];
  const items = ["A", "B", "C"].map((text) => new Button({ text, press: () => void pressed.push(text) }));
  render(new VBox({ items }));
  await tap(items[2]);
  const remove = () => {
    items[0].destroy();
    flush();
  };
  addEventListener("pointerdown", remove, { capture: true, once: true });
  await tap(items[0]);
  expect(pressed).toEqual(["C"]);
});
