/*
 * Checks how value states are turned into tooltip texts and state names.
 */
import { expect, it } from "vitest";
import { owned } from "../../test/support/stage";
import Item from "./items/Item";
import ValueStateSupport from "./ValueStateSupport";

/**
 * Replaces the getter on a plain item, so a test can use any state, even an unknown one.
 */
const inState = (state: string) => Object.assign(owned(new Item()), { getValueState: () => state });

// `constructor` exists on ordinary objects by inheritance, so a careless lookup would find a
// function instead of no text.
it.each([
  ["Error", "Name", "Name - Invalid entry"],
  ["Warning", undefined, "Warning issued"],
  ["None", "Name", "Name"],
  ["constructor", "", ""],
])("joins the state %s to the tooltip %j", (state, tooltip, expected) => {
  expect(ValueStateSupport.enrichTooltip(inState(state), tooltip)).toBe(expected);
});

it("gives no title to an element whose tooltip is not the text", () => {
  expect(ValueStateSupport.enrichTooltip(inState("Error").setTooltip("Other"))).toBeUndefined();
});

it("reads states by name and by number", () => {
  expect(ValueStateSupport.getAdditionalText("Success")).toBe("Entry successfully validated");
  expect(ValueStateSupport.getAdditionalText(owned(new Item()))).toBeNull();
  // The string "3" gives "None" although the number 3 gives "Error".
  const states = [1, 2, 3, 4, "3"].map((number) => ValueStateSupport.formatValueState(number));
  expect(states).toEqual(["Warning", "Success", "Error", "None", "None"]);
});
