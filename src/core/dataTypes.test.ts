/*
 * Checks which strings the data types admit, each against its own samples and a shared list of
 * harmful ones.
 */
import { expect, it } from "vitest";
import { Collision, CSSColor, CSSSize, Dock, ID } from "./dataTypes";

const HOSTILE = ['a"b', "a'b", "<b>", "red;top:0", "1px\n", 'calc(1px)" onclick="go()', "url(x)"];

it.each([
  { type: ID, valid: ["a", "__xmlview0--list.a:b"], invalid: ["", "1a", "a b"] },
  { type: CSSSize, valid: ["", "auto", "0", "-1.5rem", ".5em", "100%", "calc(100% - 2px)"], invalid: ["12", "px"] },
  { type: CSSColor, valid: ["", "red", "#0aF", "#00aaff80", "rgba(0, 0, 0, 0.5)"], invalid: ["#12", "rgb(a)"] },
  { type: Dock, valid: ["begin top", "center center"], invalid: ["", "top begin"] },
  { type: Collision, valid: ["flip", "fit none"], invalid: ["", "flop"] },
])("a type admits $valid, and never markup", ({ type, valid, invalid }) => {
  // The filter keeps the order, so equality means that every valid sample passes and everything
  // else is refused, including a size with a line break after it.
  expect([...valid, ...invalid, ...HOSTILE].filter((value) => type.isValid?.(value))).toEqual(valid);
});
