import { expect, it } from "vitest";
import { click, keys } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import ComboBox from "../comboBox/ComboBox";
import DatePicker from "../datePicker/DatePicker";
import Input from "./Input";
import type InputBase from "./InputBase";

it.each<[string, () => InputBase]>([
  ["an input", () => new Input({ value: "{text}" })],
  ["a combo box", () => new ComboBox({ value: "{text}" })],
  ["a date picker", () => new DatePicker({ value: "{text}" })],
  ["a date picker with a bound date", () => new DatePicker({ dateValue: "{date}" })],
])("text typed into %s does not pass to another record with an equal value", async (_, create) => {
  const records = () => [0, 1].map(() => ({ text: "", date: null }));
  const model = new JSONModel(records());
  const field = render(create().setModel(model).bindElement("/0"));
  await click(field.getFocusDomRef());
  await keys("1/2/15");

  field.bindElement("/1");
  expect(field.getFocusDomRef()).toHaveValue("");
  await keys("{Tab}");
  expect(model.getData()).toEqual(records());
});
