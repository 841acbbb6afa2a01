/*
 * Types the notations of a language into fields and compares what is then stored with the value
 * that the table gives. A `Subject` joins a type with a former value and a reader, and a factory
 * such as `inField` turns it into a `Place`, which hides whether the field belongs to an input, a
 * menu or a condition panel. `sweep` opens a place for each subject and hands it to `findMisread`,
 * which resets, types, reads back and collects the deviations, so an empty object means that
 * nothing was misread. Each test sets the language, and the time zone where it matters, before it
 * builds types and fields.
 */
import { describe, expect, it } from "vitest";
import ComboBox from "../../src/m/comboBox/ComboBox";
import DateRangeSelection from "../../src/m/datePicker/DateRangeSelection";
import DatePicker from "../../src/m/datePicker/DatePicker";
import Input from "../../src/m/input/Input";
import type InputBase from "../../src/m/input/InputBase";
import DateTimeInput from "../../src/m/dateTimeInput/DateTimeInput";
import P13nConditionPanel from "../../src/m/p13n/conditions/P13nConditionPanel";
import { rowsIn } from "../../src/m/p13n/fixtures/entries";
import JSONModel from "../../src/model/json/JSONModel";
import EdmDateTime from "../../src/model/odata/type/DateTime";
import EdmDateTimeOffset from "../../src/model/odata/type/DateTimeOffset";
import EdmDecimal from "../../src/model/odata/type/Decimal";
import EdmInt32 from "../../src/model/odata/type/Int32";
import EdmInt64 from "../../src/model/odata/type/Int64";
import EdmTime from "../../src/model/odata/type/Time";
import type SimpleType from "../../src/model/SimpleType";
import Currency from "../../src/model/type/Currency";
import DateType from "../../src/model/type/Date";
import DateTime from "../../src/model/type/DateTime";
import FileSize from "../../src/model/type/FileSize";
import Float from "../../src/model/type/Float";
import Time from "../../src/model/type/Time";
import Menu from "../../src/unified/menu/Menu";
import MenuTextFieldItem from "../../src/unified/menu/MenuTextFieldItem";
import { inTimeZone } from "../support/input";
import { inLanguage } from "../support/language";
import { flush, logged, owned, render } from "../support/stage";
import { NOTATIONS } from "./notations";

/** How a type holds a value in the model, and what a test compares with the notations' value. */
interface Subject {
  /**
   * Left out where the control itself reads the entry: the binding of the date range then carries
   * no type, and `inCondition` does not look at it.
   */
  type?: SimpleType;
  /** The value before the entry. It has no digits in common with the notations. */
  former: unknown;
  /**
   * Turns a stored value into the form of the table, such as a Date into "2026-12-31". The
   * parameter is `never` so that readers of numbers, texts and dates all fit in here; callers have
   * to cast.
   */
  read(value: never, currency: string): unknown;
  /** The bound property, if it is not `value`. */
  property?: string;
}

/**
 * `toISOString` prints UTC, so the instant is first moved by the zone's offset to make it print
 * the local clock. In Kolkata the offset is -330 minutes: 19:30 there is 14:00 UTC, and adding 330
 * minutes prints 19:30 again.
 */
const localTime = (date: Date) => new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString();
const localDay = (date: Date) => localTime(date).slice(0, 10);
/**
 * For the subjects whose day is read in UTC. Midnight UTC on 31 December is still the evening of
 * the 30th in New York, where `localDay` would give "2026-12-30".
 */
const utcDay = (date: Date) => date.toISOString().slice(0, 10);
/**
 * One object, made when the module loads and shared by the subjects. `bind` recognises an
 * unchanged model by the identity of this object, so an equal Date made anew would count as an
 * entry.
 */
const former = new Date(2003, 2, 3, 3, 3);

/**
 * A function rather than a constant, so that the types are made anew for each sweep, after the
 * test has chosen its language.
 */
const numbers = (): Record<string, Subject> => ({
  Float: { type: new Float(), former: 8, read: Number },
  "Float with groups": { type: new Float({ groupingEnabled: true, minFractionDigits: 2 }), former: 8, read: Number },
  "Float from texts": { type: new Float({ source: {} }), former: "8", read: Number },
  Currency: { type: new Currency({ maxFractionDigits: 3 }), former: 8, read: Number },
  "Edm.Decimal": { type: new EdmDecimal({}, { scale: "variable" }), former: "8", read: Number },
  FileSize: { type: new FileSize(), former: 8, read: Number },
});
/**
 * Kept apart from `numbers` because a notation with a fraction has another outcome here: it must
 * not be stored.
 */
const integers = (): Record<string, Subject> => ({
  "Edm.Int32": { type: new EdmInt32(), former: 8, read: Number },
  "Edm.Int64": { type: new EdmInt64(), former: "8", read: Number },
});
/**
 * The same day is held as a Date, a text or a timestamp, and read in local time or in UTC. Each
 * reader brings it back to an ISO day, so one list of notations serves them all.
 */
const dates = (): Record<string, Subject> => ({
  Date: { type: new DateType(), former, read: localDay },
  "short Date": { type: new DateType({ style: "short" }), former, read: localDay },
  "short Date in UTC": { type: new DateType({ style: "short", UTC: true }), former, read: utcDay },
  "Date from texts": { type: new DateType({ source: {} }), former: "2003-03-03", read: String },
  "Date from timestamps": {
    type: new DateType({ source: { pattern: "timestamp" } }),
    former: Number(former),
    read: (value: number) => localDay(new Date(value)),
  },
  "Edm.DateTime": { type: new EdmDateTime({}, { displayFormat: "Date" }), former, read: utcDay },
});
/**
 * Characters 11 to 15 of an ISO text are hours and minutes. The `Edm.Time` reader takes them from
 * a duration, "PT19H30M00S" giving "19:30"; it does not pad, so the stored hours need two digits
 * to match "07:30".
 */
const times = (): Record<string, Subject> => ({
  Time: { type: new Time(), former, read: (date: Date) => localTime(date).slice(11, 16) },
  "short Time": { type: new Time({ style: "short" }), former, read: (date: Date) => localTime(date).slice(11, 16) },
  "Edm.Time": { type: new EdmTime(), former: "PT3H", read: (text: string) => text.replace(/PT(\d+)H(\d+).*/, "$1:$2") },
});
const moments = (): Record<string, Subject> => ({
  DateTime: { type: new DateTime(), former, read: (date: Date) => localTime(date).slice(0, 16) },
  "Edm.DateTimeOffset": { type: new EdmDateTimeOffset(), former, read: (date: Date) => localTime(date).slice(0, 16) },
});

/** A field under test, and the data behind it. */
interface Place {
  /**
   * What `findMisread` destroys at the end. For a condition this is the whole panel, not just the
   * field.
   */
  control: { destroy(): void };
  /** The field's native node. It may be rendered anew. */
  node(): HTMLInputElement;
  /** What is typed into this control; a menu's own field has no control of this kind. */
  field?(): InputBase & { onkeypress?(event: object): void };
  /**
   * Puts the former value back, so that the next entry shows up as a change of its own.
   */
  reset(): void;
  /** Returns the stored value, or null if the entry has changed nothing. */
  stored(): unknown;
}

/** Types a text as far as the field lets its characters pass, and leaves the field. Tells whether all of them did. */
function enter(place: Place, text: string): boolean {
  // A handler refuses a character by calling `preventDefault` during the call, which clears
  // `passes` before it is returned. A place without `field`, or a field without such a handler,
  // lets everything pass.
  const passed = Array.from(text).filter((character) => {
    let passes = true;
    place.field?.().onkeypress?.({ charCode: character.charCodeAt(0), preventDefault: () => (passes = false) });
    return passes;
  });
  const node = place.node();
  node.value = passed.join("");
  // Setting `value` from a script fires no event, so the input event is sent by hand. In a menu
  // this is what stores the text.
  node.dispatchEvent(new InputEvent("input", { bubbles: true }));
  // Has to be determined before `onChange`, which may write another text into the field. A native
  // field also turns a text it cannot hold into an empty one, which counts as not taken.
  const isTaken = node.value !== "" && passed.length === text.length;
  place.field?.().onChange();
  return isTaken;
}

type FieldClass = new (settings: object) => InputBase;
type Notation = [text: string, meant: unknown];

/** Binds a value of a type's model, and tells what becomes of it. */
function bind({ type, former, read }: Subject) {
  // Builds a new object for each reset, so that nothing written into the previous one survives.
  // The currency goes back to "SEK" as well.
  const data = () => ({ value: former, currency: "SEK" });
  const model = new JSONModel(data());
  // Only a `Currency` is bound to both paths, so that an entry such as "EUR 7.25" can store an
  // amount and a code. The other types get the first path alone.
  const parts = [{ path: "/value" }, { path: "/currency" }];
  return {
    model,
    binding: type instanceof Currency ? { parts, type } : { ...parts[0], type },
    reset: () => model.setData(data()),
    stored() {
      const value = model.getProperty("/value");
      // Compares before reading, so storing the former value again looks like no entry at all.
      // Hence no notation may mean the former value.
      return value === former ? null : read(value as never, model.getProperty("/currency") as string);
    },
  };
}

const inField =
  (Field: FieldClass, settings?: object) =>
  (subject: Subject): Place => {
    // The rest, `reset` and `stored`, becomes part of the place unchanged.
    const { model, binding, ...data } = bind(subject);
    const field = render(new Field({ ...settings, [subject.property ?? "value"]: binding }).setModel(model));
    return { ...data, control: field, field: () => field, node: () => field.getDomRef<HTMLInputElement>("inner")! };
  };

/** The field of a menu, which stores each keystroke. */
function inMenu(subject: Subject): Place {
  const { model, binding, ...data } = bind(subject);
  const item = new MenuTextFieldItem().bindProperty("value", binding);
  const menu = owned(new Menu({ items: [item] })).setModel(model);
  menu.open(false, document.body, "begin top", "begin top", document.body);
  // Without a `field`, `enter` neither filters characters nor calls `onChange`; the input event
  // alone has to bring the text into the model.
  return { ...data, control: menu, node: () => item.getFocusDomRef()! };
}

/** The value field of a condition, as in the filter panel of a personalisation dialog. */
const inCondition =
  (type: "numeric" | "date") =>
  ({ former, read }: Subject): Place => {
    const panel = new P13nConditionPanel();
    panel.setOperations(["EQ"]);
    panel.setKeyFields([{ key: "key", text: "Key", type }]);
    // The cast only satisfies the compiler: a numeric subject passes the number 8 here.
    const condition = () => ({ keyField: "key", operation: "EQ", value1: former as Date });
    render(panel).setConditions([condition()]);
    // Looked up on each use, because setting the conditions may replace the rows and their fields.
    const field = () => rowsIn(panel)[0].value1;
    return {
      control: panel,
      field,
      node: () => field().getDomRef<HTMLInputElement>("inner")!,
      reset() {
        panel.setConditions([condition()]);
        // Brings the rendering up to date before the next text is typed into the row.
        flush();
      },
      // A condition that cannot be read is withdrawn.
      stored: () => panel.getConditions().map(({ value1 }) => read(value1 as never, ""))[0] ?? null,
    };
  };

/** Types each notation into a field, and lists those that are stored as anything but what is meant. */
function findMisread(place: Place, notations: Notation[]): unknown[] {
  const misread: unknown[] = [];
  for (const [text, meaning] of notations) {
    place.reset();
    // If the field refuses a character, or ends up empty, nothing may be stored, whatever the
    // table says.
    const meant = enter(place, text) ? meaning : null;
    const [first, left] = [place.stored(), place.node().value];
    // What the field shows after leaving it, typed again, is the same value.
    if (meant !== null) {
      // The reset matters: without it, a second entry that stores nothing would go unnoticed
      // behind the value of the first.
      place.reset();
      enter(place, left);
    }
    // If nothing was meant, there was no second entry and both reads have to give null. An empty
    // field is a fault even then, since the user would lose what was typed.
    if (first !== meant || place.stored() !== meant || !left) {
      misread.push({ text, meant, first, left, again: place.stored() });
    }
  }
  place.control.destroy();
  return misread;
}

function sweep(
  open: (subject: Subject) => Place,
  subjects: Record<string, Subject>,
  notations: Notation[],
): Record<string, unknown[]> {
  // Subjects without a misread text are dropped, so a failing comparison with `{}` shows just the
  // faulty ones, each with its texts.
  const misread = Object.entries(subjects).map(([name, subject]) => [name, findMisread(open(subject), notations)]);
  return Object.fromEntries(misread.filter(([, texts]) => texts.length > 0));
}

/**
 * Zones on both sides of UTC, one of them off by a half hour, so that a day confused between local
 * time and UTC shows up.
 */
const ZONES = ["America/New_York", "Europe/London", "Asia/Kolkata", "Pacific/Auckland"];

describe.each(Object.entries(NOTATIONS))("what is typed in %s is stored as it is meant", (language, notations) => {
  it("for numbers", () => {
    inLanguage(language);
    expect(sweep(inField(Input), numbers(), notations.numbers)).toEqual({});
    // For a whole-number type, 1234567 stays as it is, while 1234.5 becomes null and must leave
    // the model alone. Null is no integer either and stays null.
    const whole = notations.numbers.map(([text, value]): Notation => [text, Number.isInteger(value) ? value : null]);
    expect(sweep(inField(Input), integers(), whole)).toEqual({});
    // A native number field holds its text with a decimal point in any language, hence `String`
    // instead of the notations.
    const native: Notation[] = [1234.5, -0.5, 3.25, 1234567].map((number) => [String(number), number]);
    expect(sweep(inField(Input, { type: "Number" }), numbers(), native)).toEqual({});
  });

  it("for amounts", () => {
    inLanguage(language);
    const read = (amount: number, currency: string) => `${amount} ${currency}`;
    expect(sweep(inField(Input), { Currency: { type: new Currency(), former: 8, read } }, notations.amounts)).toEqual(
      {},
    );
  });

  it("for numbers in combo boxes, menus and conditions", () => {
    inLanguage(language);
    const { Float: number, "Edm.Decimal": decimal } = numbers();
    for (const place of [inField(ComboBox), inMenu]) {
      expect(sweep(place, { number, decimal }, notations.numbers)).toEqual({});
    }
    // A condition does not go through `bind`, so this reader itself has to tell that the value is
    // still the former one.
    const price = { former: 8, read: (value: number) => (value === 8 ? null : value) };
    expect(sweep(inCondition("numeric"), { price }, notations.numbers)).toEqual({});
  });

  it.each(ZONES)("for dates in %s", async (zone) => {
    await inTimeZone(zone);
    inLanguage(language);
    logged("warning");
    expect(sweep(inField(Input), dates(), notations.dates)).toEqual({});
    expect(sweep(inField(DatePicker), dates(), notations.dates)).toEqual({});
    // The same day at both ends, as in "31.12.2026 - 31.12.2026". Only the start is read, through
    // `dateValue`, and an unreadable day makes an unreadable range.
    const ranges = notations.dates.map(([text, meant]): Notation => [`${text} - ${text}`, meant]);
    const ends = { from: { former, read: localDay, property: "dateValue" } };
    expect(sweep(inField(DateRangeSelection), ends, [...notations.dates, ...ranges])).toEqual({});
    expect(sweep(inField(Input), times(), notations.times)).toEqual({});
    expect(sweep(inField(Input, { type: "Date" }), dates(), [["2026-12-31", "2026-12-31"]])).toEqual({});
    expect(sweep(inField(Input, { type: "Time" }), times(), [["19:30", "19:30"]])).toEqual({});
    const day = notations.dates[0];
    // Joins the first date of the language with each time: "Dec 31, 2026 7:30" means
    // "2026-12-31T07:30". The `&&` keeps null for a time that cannot be read.
    const moment = notations.times.map(([text, time]): Notation => [`${day[0]} ${text}`, time && `${day[1]}T${time}`]);
    expect(sweep(inField(Input), moments(), moment)).toEqual({});

    for (const place of [inField(ComboBox), inMenu]) {
      expect(sweep(place, { date: dates().Date }, notations.dates)).toEqual({});
      expect(sweep(place, { time: times().Time }, notations.times)).toEqual({});
    }
    // Compares instants instead of objects, so a copy of `former` counts as unchanged too.
    const changed = { former, read: (date: Date) => (Number(date) === Number(former) ? null : localDay(date)) };
    expect(sweep(inCondition("date"), { changed }, notations.dates)).toEqual({});
  });
});

it.each(ZONES)("what wheels show is stored, whatever the type's pattern, in %s", async (zone) => {
  await inTimeZone(zone);
  for (const language of ["en", "de", "he", "zh-CN"]) {
    inLanguage(language);
    const wheels = [
      ["Date", dates(), "2026-12-31"],
      ["Time", times(), "19:30"],
      ["DateTime", moments(), "2026-12-31T19:30"],
    ] as const;
    for (const [type, subjects, meant] of wheels) {
      const stored = Object.entries(subjects).map(([name, subject]) => {
        const { model, binding, ...data } = bind(subject);
        const input = render(new DateTimeInput({ type, value: binding }).setModel(model));
        const field = input.$("inner");
        // Goes through the wheel as a user would: show it, turn it to a moment, confirm. Month 11
        // is December, as months count from zero.
        field.reelpick("show");
        field.reelpick("setDate", new Date(2026, 11, 31, 19, 30), false);
        field.reelpick("select");
        input.destroy();
        // The model outlives the destroyed input, so the value can still be read.
        return [name, data.stored()];
      });
      // The language stands first on both sides only so that a failure names it.
      expect([language, ...stored]).toEqual([language, ...Object.keys(subjects).map((name) => [name, meant])]);
    }
  }
});
