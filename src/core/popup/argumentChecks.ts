/*
 * Checks argument types when a popup is constructed, opened or positioned, and reports through
 * `assert` alone, as nothing is returned. Opening and positioning differ in what they accept for
 * `my` and `at`, then share one check for the rest of the tuple.
 */
import { assert } from "../../kit/assert";
import { isObject } from "../../kit/objects";
import type { PositionArguments } from "./positions";

const isMissing = (value: unknown) => value === undefined || value === null;
/**
 * Any falsy value passes, so 0 and false count as empty too.
 */
export const isTextOrEmpty = (value: unknown): boolean => !value || typeof value === "string";
/**
 * 0 and -5 pass; 1.5, NaN and "200" do not.
 */
export const isWholeOrMissing = (value: unknown): boolean => isMissing(value) || Number.isInteger(value);
export const isFunctionOrMissing = (value: unknown): boolean => isMissing(value) || typeof value === "function";

/**
 * Takes the raw argument list, because its length matters: [] passes, but [undefined] fails for
 * want of content.
 */
export function checkConstruction(given: unknown[]): void {
  const [content, ...flags] = given;
  const hasContent = isObject(content);
  assert(given.length === 0 || hasContent, "oContent must be an object or there may be no arguments at all");
  for (const [index, name] of ["bModal", "bShadow", "bAutoClose"].entries()) {
    const flag = flags[index];
    assert(flag === undefined || typeof flag === "boolean", `${name} must be true, false, or undefined`);
  }
}

export function checkOpening(content: unknown, duration: unknown, position: PositionArguments): void {
  const [my, at] = position;
  assert(content, "Popup content must have been set by now");
  assert(isWholeOrMissing(duration), "iDuration must be an integer (or omitted)");
  assert(isTextOrEmpty(my), "my must be a string or empty");
  assert(isTextOrEmpty(at), "at must be a string or empty");
  checkAnchoring(position);
}

/**
 * Stricter than `checkOpening` in requiring `my` and `at`, yet only here may `at` be a point.
 */
export function checkPosition(position: PositionArguments): void {
  const [my, at] = position;
  // `typeof null` is "object" as well, so `?.` keeps a null `at` from throwing here.
  const isPoint = typeof at === "object" && typeof at?.left === "number" && typeof at.top === "number";
  assert(typeof my === "string", "my must be a string");
  assert(typeof at === "string" || isPoint, "at must be a string or an object with numeric 'left' and 'top'");
  checkAnchoring(position);
}

function checkAnchoring([, , of, offset, collision]: PositionArguments): void {
  assert(!of || typeof of === "object" || typeof of === "function", "of must be empty or an object");
  assert(isTextOrEmpty(offset), "offset must be empty or a string");
  assert(isTextOrEmpty(collision), "collision must be empty or a string");
}
