import { afterEach, expect, it } from "vitest";
import { keys } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import type SimpleType from "../../model/SimpleType";
import ODataDate from "../../model/odata/type/DateTime";
import Decimal from "../../model/odata/type/Decimal";
import Int32 from "../../model/odata/type/Int32";
import ODataTime from "../../model/odata/type/Time";
import DateType from "../../model/type/Date";
import Float from "../../model/type/Float";
import Time from "../../model/type/Time";
import type { InputType } from "../enums";
import Input from "./Input";

afterEach(() => void getCore().getConfiguration().setFormatLocale(null));

it.each<[InputType, () => SimpleType, value: unknown, shown: string, typed: string, stored: unknown]>([
  ["Number", () => new Float(), 1234.5, "1234.5", "3.25", 3.25],
  ["Number", () => new Float({ groupingEnabled: true, minFractionDigits: 2 }), 1500, "1500.00", "-1500.125", -1500.125],
  [
    "Number",
    () => new Decimal(null!, { scale: 2, precision: 20 }),
    "123456789012345678.25",
    "123456789012345678.25",
    "1000.5",
    "1000.5",
  ],
  ["Number", () => new Int32(), 1000, "1000", "12345", 12345],
  [
    "Date",
    () => new DateType({ style: "short" }),
    new Date(1949, 4, 6),
    "1949-05-06",
    "12312031",
    new Date(2031, 11, 31),
  ],
  [
    "Date",
    () => new DateType({ source: { pattern: "dd.MM.yyyy" } }),
    "06.05.1949",
    "1949-05-06",
    "12312031",
    "31.12.2031",
  ],
  [
    "Date",
    () => new ODataDate(null!, { displayFormat: "Date" }),
    new Date(Date.UTC(1949, 4, 6)),
    "1949-05-06",
    "12312031",
    new Date(Date.UTC(2031, 11, 31)),
  ],
  ["Time", () => new Time({ source: { pattern: "HH:mm:ss" } }), "13:20:00", "13:20:00", "0730PM", "19:30:00"],
  ["Time", () => new ODataTime(), "PT13H20M00S", "13:20:00", "0730PM", "PT19H30M00S"],
])(
  "a native %s field holds its own notation in every language",
  async (type, createType, value, shown, typed, stored) => {
    for (const language of ["en", "de"]) {
      getCore().getConfiguration().setFormatLocale(language);
      const model = new JSONModel({ value });
      const field = render(new Input({ type, value: { path: "/value", type: createType() } }).setModel(model));
      expect(field.getFocusDomRef()).toHaveValue(type === "Number" ? Number(shown) : shown);
      field.focus();
      await keys(`${type === "Number" ? "{Control>}a{/Control}" : ""}${typed}{Enter}`);
      expect([language, model.getProperty("/value")]).toEqual([language, stored]);
    }
  },
);
