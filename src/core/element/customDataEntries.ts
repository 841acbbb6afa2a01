/*
 * Serves reads, writes and removals of an element's key-value data, kept as child elements in its
 * `customData` aggregation. The number of arguments picks the form first, then the type of the
 * first argument. Reads return values, while the other forms return the element so that calls can
 * be chained. A write looks for an entry with the same key before it adds one.
 */
import { load } from "../../kit/load";
import { setOwn } from "../../kit/objects";
import type CustomData from "../CustomData";
import type Element from "../Element";

/** Carries out `Element.data`, whose forms are told apart by their arguments. */
export function accessData(element: Element, args: unknown[]): unknown {
  const [first, value, writeToDom] = args;
  if (args.length > 3) throw misuse(element, "data() may only be called with 0-3 arguments");
  if (args.length === 0) return readAll(element);

  // The count decides, not the value, so `data("a", undefined)` goes to `write` instead of
  // reading.
  if (args.length > 1) {
    write(element, String(first), value, Boolean(writeToDom));
  } else if (typeof first === "string") {
    const entry = find(element, first);
    return entry ? entry.getValue() : null;
  } else if (first === null) {
    element.destroyAggregation("customData", true);
  } else if (typeof first === "object") {
    // A null among the values removes its key, and an existing entry has `writeToDom` reset to
    // false.
    for (const [key, entryValue] of Object.entries(first)) write(element, key, entryValue, false);
  } else {
    const expected = "When data() is called with one argument, this argument must be a string, an object or null";
    throw misuse(element, `${expected}, but is ${typeof first}:${String(first)}`);
  }
  return element;
}

function misuse(element: Element, message: string): Error {
  return new Error(`${message} (on UI Element with ID '${element.getId()}')`);
}

function entriesOf(element: Element): readonly CustomData[] {
  return element._peekAggregation<CustomData>("customData");
}

function find(element: Element, key: string): CustomData | undefined {
  return entriesOf(element).find((entry) => entry.getKey() === key);
}

function readAll(element: Element): Record<string, unknown> {
  const values: Record<string, unknown> = {};
  // A plain assignment to the key `__proto__` would reach the prototype instead of adding an
  // entry.
  for (const entry of entriesOf(element)) setOwn(values, entry.getKey(), entry.getValue());
  return values;
}

function remove(element: Element, entry: CustomData): void {
  // The last entry takes the whole aggregation with it, after which `getAggregation("customData")`
  // gives null.
  if (entriesOf(element).length === 1) element.destroyAggregation("customData", true);
  else entry.destroy(true);
}

function write(element: Element, key: string, value: unknown, writeToDom: boolean): void {
  const entry = find(element, key);
  if (value === null) {
    if (entry) remove(element, entry);
  } else if (entry) {
    entry.setProperty("value", value, true).setProperty("writeToDom", writeToDom, true);
  } else {
    const CustomData = load("qel/ui/core/CustomData");
    // The value is a setting so that it may be a binding string; the key is always literal.
    element.addAggregation("customData", new CustomData({ value, writeToDom }).setKey(key), true);
  }
}
