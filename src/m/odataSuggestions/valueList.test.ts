/*
 * Checks how an annotated property is turned into a value list, using hand-built metadata objects:
 * one with all four kinds of parameter, and two from which no list can be read.
 */
import { expect, it } from "vitest";
import { readValueList } from "./valueList";

const parameter = (kind: string, listed: string, local?: string) => ({
  RecordType: `shop.ValueListParameter${kind}`,
  ValueListProperty: { String: listed },
  LocalDataProperty: local && { PropertyPath: local },
});

/**
 * The property is called "City", so only a parameter whose local property is "City" can supply the
 * key.
 */
const city = (...Parameters: object[]) => ({
  name: "City",
  "shop.ValueList": { CollectionPath: { String: "Cities" }, Parameters },
});

it("reads the entity set, the key and the direction of each parameter", () => {
  const property = city(
    parameter("In", "Land", "Country"),
    parameter("InOut", "Name", "City"),
    parameter("Out", "Code", "Zip"),
    parameter("DisplayOnly", "Size"),
  );
  // The last entry has no `localProperty` here although the result holds it as undefined, which
  // `toEqual` treats as equal.
  expect(readValueList(property)).toEqual({
    path: "/Cities",
    keyProperty: "Name",
    parameters: [
      { listProperty: "Land", localProperty: "Country", isInput: true, isOutput: false },
      { listProperty: "Name", localProperty: "City", isInput: true, isOutput: true },
      { listProperty: "Code", localProperty: "Zip", isInput: false, isOutput: true },
      { listProperty: "Size", isInput: false, isOutput: false },
    ],
  });
});

it("finds no list without the annotation, or without a parameter for the property itself", () => {
  expect(readValueList({ name: "City" })).toBeUndefined();
  // The only parameter belongs to "Zip", so no key is found despite a valid entity set.
  expect(readValueList(city(parameter("Out", "Code", "Zip")))).toBeUndefined();
});
