/*
 * Checks that a language change between typing and committing neither drops the typed text nor
 * puts the bound value back in its place.
 */
import { expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click, keys } from "../../../test/support/input";

it("keeps text that is being typed when the language changes", async () => {
  const frame = await bootFrame({ config: { libs: "qel.m" } });
  const model = new (frame.load("qel/ui/model/json/JSONModel"))({ name: "green" });
  const input = new (frame.load("qel/m/Input"))({ value: "{/name}" }).setModel(model).placeAt("content");
  frame.core.applyChanges();
  await click(input.getFocusDomRef()!);
  await keys("{End} tea");
  frame.core.getConfiguration().setLanguage("de");
  // The commit comes after the change, so the text had to survive it.
  await keys("{Enter}");
  expect(model.getProperty("/name")).toBe("green tea");
});
