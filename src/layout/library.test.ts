import { expect, it } from "vitest";
import { GridElementCells, GridIndent, GridSpan } from "./dataTypes";

it.each([
  ["spans", GridSpan, ["", "L3 M6 S12", "s10", "l4m4", "L1 ", "L1  S2"], ["M1 L1", "L0", "L13", "L01", "X1", "L1  M1"]],
  ["indents", GridIndent, ["L0 M0 S0", "L11"], ["S12", "L00"]],
  ["cell counts", GridElementCells, ["auto", "full", "1", "16"], ["", "0", "17", "Auto"]],
])("tells valid %s from invalid ones", (_, type, valid, invalid) => {
  expect([...valid, ...invalid].filter((value) => type.isValid(value))).toEqual(valid);
});
