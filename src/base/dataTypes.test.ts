/*
 * Checks how `DataType` finds types by name, tells valid values from others, parses texts and
 * derives one type from another. The enumeration is declared while the module loads, before a case
 * looks it up.
 */
import { describe, expect, it } from "vitest";
import { setObject } from "../kit/objects";
import { declareEnum } from "./classes";
import DataType from "./DataType";

const Suit = declareEnum("cards.Suit", ["Hearts", "Spades"]);
/**
 * The cast hides that an unknown name gives undefined, which the case about enumerations relies
 * on.
 */
const type = (name: string) => DataType.getType(name) as DataType;

describe("data types", () => {
  it.each([
    ["int", [3, Infinity], [1.5, NaN, "3"]],
    ["float", [1.5, NaN], ["1", null]],
    ["object", [null, [], () => {}], ["a", 1]],
    ["string[]", [null, [], ["a"]], [[1], "a"]],
    ["int[][]", [[[1], []]], [[1]]],
    ["cards.Suit[]", [["Hearts"]], [["Clubs"], ["toString"]]],
  ])("%s tells valid values from others", (name, valid, invalid) => {
    // Both lists pass through one filter, so a refused valid value fails the case just as an
    // accepted invalid one does. `toEqual` takes NaN as equal to itself.
    expect([...valid, ...invalid].filter((value) => type(name).isValid(value))).toEqual(valid);
  });

  it.each([
    ["boolean", "TRUE", false],
    ["int", " 12px", 12],
    ["float", "1.5e2x", 150],
    ["object", "", null],
    ["object", '{"a":1}', { a: 1 }],
    ["int[]", "1,2", [1, 2]],
  ])("%s parses %j", (name, text, value) => {
    expect(type(name).parseValue(text)).toEqual(value);
  });

  it("finds enumerations, and nothing for other names", () => {
    expect(DataType.getType("cards.Suit")).toBe(Suit);
    expect(["array", "cards.None", "cards.None[]"].map(type)).toEqual([undefined, undefined, undefined]);
  });

  it("derives a type that inherits the default, the test and the normalizer", () => {
    const rank = DataType.createType("cards.Rank", { isValid: (value: number) => value < 14 }, type("int"));
    const face = DataType.createType("cards.Face", { defaultValue: 11, isValid: (value: number) => value > 10 }, rank);
    // Set only after `face` was derived, yet `face` has to use it.
    rank.setNormalizer(Math.abs);

    // 10 fails the test of `face`, 11.5 that of `int` and 14 that of `rank`, so 11 alone passes
    // all three.
    expect([10, 11, 11.5, 14].filter((value) => face.isValid(value))).toEqual([11]);
    expect([rank.getDefaultValue(), face.getDefaultValue()]).toEqual([0, 11]);
    expect([face.normalize(-1), type("int").normalize(-1)]).toEqual([1, -1]);
    expect(face.getPrimitiveType()).toBe(type("int"));
  });

  it("knows an interface until something else takes its name", () => {
    DataType.registerInterfaceTypes(["cards.IPile"]);
    expect(DataType.isInterfaceType("cards.IPile")).toBe(true);
    setObject("cards.IPile", "cards.IPile");
    expect(DataType.isInterfaceType("cards.IPile")).toBe(false);
  });
});
