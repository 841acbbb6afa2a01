/*
 * Checks the date picker and the date range selection in a rendered page, with real clicks and
 * keys, against the shown text, `value`, the date objects, the change events and bound models.
 * `datePicker` and `rangeSelection` render a field with dates of January 2015 and hand it back
 * with a growing list of its change events, while `type` replaces the field's text as a user
 * would. The default formats for `value` and for the display differ on purpose, so an expectation
 * shows which of the two a step has gone through. Where a test changes settings or a model and
 * then looks at the page, it calls `flush` first. Tests about phones and late loading boot a frame
 * of their own, because this page loads the calendar's library at the start.
 */
import { describe, expect, it } from "vitest";
import { sheetsLoaded } from "../../../test/support/boot";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, inTimeZone, keys, tap } from "../../../test/support/input";
import { inLanguage } from "../../../test/support/language";
import { flush, logged, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import EdmDateTime from "../../model/odata/type/DateTime";
import DateType from "../../model/type/Date";
import { localDate } from "../../platform/dates";
import Button from "../button/Button";
import HBox from "../flexBox/HBox";
import DatePicker from "./DatePicker";
import DateRangeSelection from "./DateRangeSelection";

// Loaded ahead of the tests, so that a first opening finds the calendar's styles in place and
// positions, sizes and clicks on its days can be relied on.
getCore().loadLibrary("qel.ui.unified");
await sheetsLoaded(document);

/**
 * Days past the end of the month roll over: `january(34)` is 3 February 2015.
 */
const january = (day: number) => new Date(2015, 0, day);
const text = (picker: DatePicker) => picker._getFieldText();
/**
 * A picker that has not been opened yet has no popup at all, which counts as closed.
 */
const isOpen = (picker: DatePicker) => picker._oPopup?.isOpen() ?? false;
/**
 * Finds a day's cell by a key of year, month and day, such as "20150109". Gives undefined before
 * the first opening has made the calendar, and for a day that the calendar does not show at the
 * moment.
 */
const day = (picker: DatePicker, key: string) => picker._oCalendar?.$().find(`[data-qel-day="${key}"]`)[0];

/**
 * The list keeps growing after it is returned, so a test can compare it at any later step.
 * Expecting `[]` proves that no change was reported, and a list of one that nothing was reported
 * twice.
 */
function watched<Picker extends DatePicker>(picker: Picker) {
  const changes: object[] = [];
  picker.attachChange((event) => changes.push(event.getParameters()));
  return { picker, changes };
}

/**
 * The settings come last and replace the defaults. Without any, the same day reads "2015-01-05" in
 * `value` and "05.01.2015" in the field.
 */
const datePicker = (settings: SettingsOf<"qel.m.DatePicker"> = {}) =>
  watched(
    render(
      new DatePicker({ valueFormat: "yyyy-MM-dd", displayFormat: "dd.MM.yyyy", value: "2015-01-05", ...settings }),
    ),
  );

/**
 * A setting given as undefined also replaces its default, which is how a test gets a range without
 * `from` and `to`.
 */
const rangeSelection = (settings: SettingsOf<"qel.m.DateRangeSelection"> = {}) =>
  watched(
    render(new DateRangeSelection({ displayFormat: "dd.MM.yyyy", from: january(1), to: january(2), ...settings })),
  );

/**
 * Selects more characters than a text here has, deletes them and then types. The strokes may hold
 * named keys such as `{Enter}`; without one that commits, the entry stays half-typed.
 */
async function type(picker: DatePicker, strokes: string): Promise<void> {
  picker.focus();
  picker.selectText(0, 99);
  await keys(`{Delete}${strokes}`);
}

describe("DatePicker", () => {
  // The type names a pattern but no language, so its month names have to follow the switch to
  // German. The model's new date also moves the calendar to October, without which the cell of 9
  // October would not be there to click.
  it("changes its language along with the type that it is bound through", async () => {
    const model = new JSONModel({ date: january(5) });
    const value = { path: "/date", type: new DateType({ pattern: "d MMMM y" }) };
    const picker = render(new DatePicker({ value }).setModel(model));
    inLanguage("de");
    model.setProperty("/date", new Date(2015, 9, 5));
    flush();
    await click(picker.getDomRef("icon"));
    await click(day(picker, "20151009"));
    expect([text(picker), model.getProperty("/date")]).toEqual(["9 Oktober 2015", new Date(2015, 9, 9)]);
  });

  // The field shows "5. März 2015" after the switch, but the text in the model stays in the form
  // it came in: typing 6 March writes "3/6/15", not a German date. Otherwise a model's texts would
  // change their format with the user's language.
  it("changes its language without a type, but not that of its value", async () => {
    const model = new JSONModel({ date: "3/4/15" });
    const picker = render(new DatePicker({ value: "{/date}", displayFormat: "long" }).setModel(model));
    await click(picker.getDomRef("icon"));
    await click(day(picker, "20150305"));
    inLanguage("de");
    expect([text(picker), picker.getFocusDomRef()!.getAttribute("placeholder")]).toEqual(["5. März 2015", "d. MMMM y"]);
    await type(picker, "6. März 2015{Enter}");
    expect([text(picker), model.getProperty("/date")]).toEqual(["6. März 2015", "3/6/15"]);
    await click(picker.getDomRef("icon"));
    expect(picker._oCalendar!.getDomRef()!.textContent).toContain("März");
  });

  // A range uses one text for both `value` and the field. If a model holds that text, the field
  // has to stay with "Jan 1, 2015 - Jan 2, 2015", which German patterns could not read. If the
  // model holds the dates, the text can be written anew as "01.01.2015 - 02.01.2015".
  it("changes the language of a range, unless a model has its text", () => {
    const model = new JSONModel({ range: "Jan 1, 2015 - Jan 2, 2015", from: january(1), to: january(2) });
    const ranges = [{ value: "{/range}" }, { dateValue: "{/from}", secondDateValue: "{/to}" }].map((settings) =>
      render(new DateRangeSelection(settings as object).setModel(model)),
    );
    inLanguage("de");
    for (const range of ranges) range.rerender();
    expect(ranges.map((range) => [text(range), range.getValue(), range._getPlaceholder()])).toEqual([
      ["Jan 1, 2015 - Jan 2, 2015", "Jan 1, 2015 - Jan 2, 2015", "MMM d, y - MMM d, y"],
      ["01.01.2015 - 02.01.2015", "01.01.2015 - 02.01.2015", "dd.MM.y - dd.MM.y"],
    ]);
  });

  // The columns are the typed text, the shown text, `value`, the date and whether the entry is
  // valid. 31 February is rejected: its text goes into the field and `value` alike, while the date
  // stays at 5 January. An empty entry is valid and clears the date to null.
  it.each([
    ["7.1.2015", "07.01.2015", "2015-01-07", january(7), true],
    ["7x.1.2015", "07.01.2015", "2015-01-07", january(7), true],
    ["7 Jan 2015", "07.01.2015", "2015-01-07", january(7), true],
    ["31.02.2015", "31.02.2015", "31.02.2015", january(5), false],
    ["", "", "", null, true],
  ])("commits the typed '%s' once", async (typed, shown, value, date, valid) => {
    const { picker, changes } = datePicker();
    // The second Enter must not report the same entry again. The rendering that follows shows that
    // the result is held by the control and not just by the input element.
    await type(picker, `${typed}{Enter}{Enter}`);
    picker.rerender();
    expect([text(picker), picker.getValue(), picker.getDateValue()]).toEqual([shown, value, date]);
    expect(changes).toMatchObject([{ value, newValue: value, valid }]);
  });

  // Setters report no change, whatever they are given. A text that cannot be read is shown as it
  // is, with a warning. A date object beyond the year 9999 still gets written to `value` as
  // "10000-01-01", but `getDateValue` goes on giving 31 December 9999.
  it("keeps its date when it is given a wrong value or date", () => {
    const warnings = logged("warning");
    const { picker, changes } = datePicker({ value: "9999-12-31" });
    picker.setValue("abc");
    expect([text(picker), warnings]).toEqual(["abc", ["Value can not be converted to a valid date"]]);
    expect(() => picker.prop("dateValue", "2015-01-05")).toThrow(`Date must be a date object; ${picker.toString()}`);
    picker.setDateValue(localDate(10000, 0, 1));
    expect([picker.getValue(), picker.getDateValue(), changes]).toEqual(["10000-01-01", localDate(9999, 11, 31), []]);
  });

  // Two renderings in a row, since the first could keep the text and yet lose the note that it is
  // unfinished. Escape returns to "05.01.2015", so leaving by Tab finds nothing to report. The
  // value format puts the day before the month: "2015/05/01" is 5 January.
  it("keeps half-typed text across renderings, until Escape brings the date back", async () => {
    const { picker, changes } = datePicker({ valueFormat: "yyyy/dd/MM", value: "2015/05/01" });
    await type(picker, "7.");
    picker.rerender();
    picker.rerender();
    expect(text(picker)).toBe("7.");
    await keys("{Escape}{Tab}");
    expect([text(picker), changes]).toEqual(["05.01.2015", []]);
  });

  // Runs in the normal and the compact size, each with its own narrow width at which the date must
  // just fit.
  it.each([
    ["", "8.75rem"],
    ["qelUiSizeCompact", "7rem"],
  ])("shows a date whole, and clear of the icon where there is room (%s)", (size, narrow) => {
    // Each width answers a different question. At the narrow one the text must not be cut off,
    // that is, scroll within the input; at 12rem the input's right padding must cover the icon and
    // 6 pixels more.
    const [isWhole, isClear] = [narrow, "12rem"].map((width) => {
      const field = datePicker({ width }).picker.addStyleClass(size).getDomRef()!;
      const input = field.querySelector("input")!;
      const [icon] = field.querySelectorAll(".qelMInputValHelpInner");
      const isClear = parseFloat(getComputedStyle(input).paddingRight) >= icon.clientWidth + 6;
      return width === narrow ? input.scrollWidth <= input.clientWidth : isClear;
    });
    expect({ isWhole, isClear }).toEqual({ isWhole: true, isClear: true });
  });

  // The type's pattern wins over `displayFormat`, for the text, the placeholder and `value`. The
  // entry "2015/1/9" lacks the leading zeros, so `value` also shows that it is written anew as
  // "2015/01/09".
  it("takes its one pattern from a bound date type", async () => {
    const model = new JSONModel({ due: january(5) });
    const picker = render(new DatePicker({ displayFormat: "long" }).setModel(model));
    picker.bindProperty("value", { path: "/due", type: new DateType({ pattern: "yyyy/MM/dd" }) });
    expect([text(picker), picker._getPlaceholder()]).toEqual(["2015/01/05", "yyyy/MM/dd"]);
    await type(picker, "2015/1/9{Enter}");
    expect([model.getProperty("/due"), picker.getValue()]).toEqual([january(9), "2015/01/09"]);
  });

  // The rejected "soon" outlives a new model, new data and a forced update, because the record
  // still has the same date. Another record has to replace it, or the field would show one
  // record's mistake beside the next one's data.
  it.each([DatePicker, DateRangeSelection] as (typeof DatePicker)[])(
    "keeps rejected text for a bound date, but not for another record",
    async (Picker) => {
      const data = [{ due: january(5) }, { due: january(6) }];
      const picker = render(new Picker({ dateValue: "{due}" }).setModel(new JSONModel(data)).bindElement("/0"));
      await type(picker, "soon{Enter}");
      // The clone holds new Date objects for the same moments, so a comparison by identity would
      // take them for a change and drop the text.
      const model = new JSONModel(structuredClone(data));
      picker.setModel(model);
      model.setData(structuredClone(data));
      model.updateBindings(true);
      expect(text(picker)).toBe("soon");
      picker.bindElement("/1");
      expect(text(picker)).toBe("Jan 6, 2015");
    },
  );

  // The entry is typed in two parts with the new model in between. "/9" completes "2015/1" to 9
  // January only if both the text and the caret are left as they were, and the result must go to
  // the new model.
  it("keeps half-typed text when a copy of its record comes in a new model", async () => {
    const value = { path: "/due", type: new DateType({ pattern: "yyyy/MM/dd" }) };
    const picker = render(new DatePicker({ value }).setModel(new JSONModel({ due: january(5) })));
    await type(picker, "2015/1");
    picker.setModel(new JSONModel({ due: january(5) }));
    await keys("/9{Enter}");
    expect(picker.getModel()!.getProperty("/due")).toEqual(january(9));
  });

  // "05.01.40" does not tell 1940 from 2040, so the century has to come from the model's date and
  // not from the text. `held` builds what the model stores, either a Date or a string such as
  // "19400105"; it supplies the zero before the day itself, so it takes days of one digit.
  it.each([
    [undefined, (year: number, date: number) => new Date(year, 0, date)],
    [{ pattern: "yyyyMMdd" }, (year: number, date: number) => `${year}010${date}`],
  ])("shares the century with a model whose type writes two digits of the year (source %j)", async (source, held) => {
    const model = new JSONModel({ due: held(1940, 5) });
    const value = { path: "/due", type: new DateType({ pattern: "dd.MM.yy", source }) };
    const picker = render(new DatePicker({ value }).setModel(model));
    await click(picker.$().find(".qelUiIcon")[0]);
    await click(day(picker, "19400106")!);
    expect(model.getProperty("/due")).toEqual(held(1940, 6));

    picker.setDateValue(new Date(2040, 0, 6));
    expect(model.getProperty("/due")).toEqual(held(2040, 6));
    // 2040 and 1840 both read "06.01.40", so the text cannot show that the model's date has
    // arrived; `getDateValue` must.
    model.setProperty("/due", held(1840, 6));
    model.refresh(true);
    expect([picker.getDateValue(), text(picker)]).toEqual([new Date(1840, 0, 6), "06.01.40"]);
  });

  // New York lies behind UTC, so midnight UTC on 6 May is still the evening of 5 May there. A step
  // that mixed local and UTC days would miss 7 May or shift the time. The short styles also write
  // no century, which must stay that of 1949.
  it.each([
    [() => new EdmDateTime({}, { displayFormat: "Date" }), "1949-05-07T00:00:00.000Z"],
    [() => new EdmDateTime(), "1949-05-07T16:00:30.000Z"],
    [() => new DateType({ style: "short" }), "1949-05-07T16:00:30.000Z"],
    [() => new DateType({ style: "short", UTC: true }), "1949-05-07T16:00:30.000Z"],
  ])("steps a date of a model without losing its century or time (%#)", async (createType, stepped) => {
    await inTimeZone("America/New_York");
    // The start has the same time of day as the expected result, one day earlier: "T16:00:30.000Z"
    // gives 6 May 1949, 16:00:30.
    const time = stepped.slice("1949-05-07".length);
    const model = new JSONModel({ born: new Date(`1949-05-06${time}`) });
    const picker = render(new DatePicker({ value: { path: "/born", type: createType() } }).setModel(model));
    picker.focus();
    await keys("{PageUp}");
    expect(model.getProperty("/born")).toEqual(new Date(stepped));
    // A year that is typed with two digits is near the former one.
    await type(picker, "5/8/50{Enter}");
    expect((model.getProperty("/born") as Date).getFullYear()).toBe(1950);
  });

  // The field's own format is "dd.MM.yyyy", yet slashes, hyphens and commas are read too, as is an
  // entry that begins with the year. "21126" has no separator and could be split in several ways;
  // it is rejected and the date stays at 5 January.
  it.each([
    ["21/1/26", new Date(2026, 0, 21)],
    ["21-1-2026", new Date(2026, 0, 21)],
    ["2026/1/21", new Date(2026, 0, 21)],
    ["1,1,2026", new Date(2026, 0, 1)],
    ["21126", january(5)],
  ])("takes the usual separators for its own in %s", async (entry, date) => {
    const { picker } = datePicker();
    inLanguage("de");
    await type(picker, `${entry}{Enter}`);
    expect(picker.getDateValue()).toEqual(date);
  });

  // The last column is the distance from today in days; adding it to the day of the month carries
  // over into the next or the previous month. French is tried with both the curly and the straight
  // apostrophe, since keyboards give the latter.
  it.each([
    ["de", "heute", 0],
    ["de", "Gestern", -1],
    ["en", "tomorrow", 1],
    ["en", "in 3 days", 3],
    ["fr", "aujourd’hui", 0],
    ["fr", "aujourd'hui", 0],
  ])("takes the names of days in %s: %s", async (language, entry, days) => {
    inLanguage(language);
    const { picker } = datePicker();
    await type(picker, `${entry}{Enter}`);
    const today = new Date();
    expect(picker.getDateValue()).toEqual(new Date(today.getFullYear(), today.getMonth(), today.getDate() + days));
  });

  // "#", ";" and "_" are dropped while typing, which leaves "06.01.2015" before anything is
  // committed.
  it("lets no key through that no date has", async () => {
    const { picker } = datePicker();
    await type(picker, "0#6;.01_.2015");
    expect(text(picker)).toBe("06.01.2015");
  });

  // PageUp and PageDown go by a day, with Shift by a month, and with Control and Shift by a year.
  // Where the target month is shorter, the last day is taken: 31 January gives 28 February. At the
  // first day of year 1 the date stays, but the change is still reported.
  it.each([
    ["2015-12-31", "{PageUp}", "2016-01-01"],
    ["2015-01-31", "{Shift>}{PageUp}{/Shift}", "2015-02-28"],
    ["2015-01-15", "{Shift>}{PageDown}{/Shift}", "2014-12-15"],
    ["2016-02-29", "{Control>}{Shift>}{PageUp}{/Shift}{/Control}", "2017-02-28"],
    ["0001-01-01", "{PageDown}", "0001-01-01"],
  ])("steps from %s with %s to %s", async (start, strokes, value) => {
    const { picker, changes } = datePicker({ value: start });
    picker.focus();
    await keys(strokes);
    expect(changes).toMatchObject([{ value, valid: true }]);
  });

  // The typed text is committed before the step, hence two changes: 7 February, then 6 February.
  // Since 30 February does not exist, there is no date to step from, and the text stays for the
  // user to correct.
  it("steps from the date that has just been typed, and leaves a rejected entry", async () => {
    const { picker, changes } = datePicker({ value: "2015-01-05" });
    await type(picker, "Feb 7, 2015{PageDown}");
    expect(changes).toMatchObject([{ value: "2015-02-07" }, { value: "2015-02-06" }]);
    await type(picker, "Feb 30, 2015{PageDown}");
    expect(text(picker)).toBe("Feb 30, 2015");
  });

  // The description is matched as a whole, so a second mention of the state would fail it. Without
  // the icon, F4 is the remaining way to the calendar, and it must not open it either.
  it("describes itself, its state only once, and offers no calendar while it is read-only", async () => {
    const picker = render(new DatePicker({ tooltip: "Birthday", valueState: "Error", editable: false }));
    expect(picker.getFocusDomRef()).toHaveAccessibleDescription("Date. Birthday Invalid entry");
    expect(picker._getPlaceholder()).toBe("MMM d, y");
    picker.focus();
    await keys("{F4}");
    expect([picker.getDomRef("icon"), isOpen(picker)]).toEqual([null, false]);
  });
});

describe("a date that does not pass through text", () => {
  // Holds two things that a text like "05/01/40" loses: the century and the time of 9:30. If a
  // date takes a detour through text anywhere, a comparison with this one shows it.
  const morning = new Date(1940, 0, 5, 9, 30);

  // The same settings arrive in three ways: the format after the date, copied by a clone, and
  // together. In none of them may the date be read back from "05/01/40".
  it("survives a format that comes after it, and a clone", () => {
    const picker = render(new DatePicker({ dateValue: morning }).setValueFormat("dd/MM/yy"));
    for (const each of [
      picker,
      render(picker.clone()),
      render(new DatePicker({ dateValue: morning, valueFormat: "dd/MM/yy" })),
    ]) {
      expect([each.getValue(), each.getDateValue()]).toEqual(["05/01/40", morning]);
    }
  });

  // The picked day is written as "1/10/40", which could be read back as 2040. The year has to come
  // from the picked day itself.
  it("is picked in its own century, though the default format of `value` names none", async () => {
    const picker = render(new DatePicker({ dateValue: morning }));
    await click(picker.getDomRef("icon"));
    await click(day(picker, "19400110"));
    expect([picker.getValue(), picker.getDateValue()?.getFullYear()]).toEqual(["1/10/40", 1940]);
  });

  // `value` reads "1/5/40" before and after, although the date moves to 1940. The change must
  // therefore be found by comparing dates, not texts.
  it("is typed over one of another century, while the same day retyped keeps its time", async () => {
    const { picker, changes } = datePicker({ valueFormat: "short", value: "1/5/40" });
    await type(picker, "5.1.1940{Enter}");
    expect([picker.getDateValue(), changes]).toMatchObject([new Date(1940, 0, 5), [{ value: "1/5/40" }]]);
    // Here the date already is that day, at 9:30. Typing it again must neither reset the time to
    // midnight nor report a second change.
    await type(picker.setDateValue(morning), "5.1.1940{Enter}");
    expect([picker.getDateValue(), changes.length]).toEqual([morning, 1]);
  });

  // The first Enter changes nothing and must report nothing. Then the end "01/02/15" becomes
  // "01/02/16", and the whole text is read again; the start "01/05/40" is unchanged in it, so it
  // has to keep its century and time.
  it("stays the start of a range whose format changes and whose end is edited", async () => {
    const { picker, changes } = rangeSelection({ from: morning, to: january(2) });
    picker.setDisplayFormat("dd/MM/yy").setDisplayFormat("MM/dd/yy").focus();
    await keys("{Enter}{End}{Backspace}6{Enter}");
    expect(changes).toMatchObject([{ from: morning, to: new Date(2016, 0, 2) }]);
  });

  // Compares a field that is rendered empty and bound afterwards with one that gets the same
  // settings at once. The model must also come out unchanged, so reading it may not write anything
  // back.
  it.each([
    [() => new DatePicker(), { value: "05/01/2015", valueFormat: "dd/MM/yyyy", displayFormat: "d.M.y" }],
    [() => new DatePicker(), { dateValue: morning, valueFormat: "dd/MM/yy", displayFormat: "d.M.y" }],
    [() => new DateRangeSelection(), { value: "05/01/2015 ~ 06/01/2015", displayFormat: "dd/MM/yyyy", delimiter: "~" }],
  ])("shows the same with a model that comes after the rendering (%#)", (create: () => DatePicker, data) => {
    logged("warning");
    const state = (picker: DatePicker) => [
      [picker.getValue(), picker.getDateValue()],
      [text(picker), picker.$("inner").attr("placeholder")],
    ];
    const late = render(create());
    // Binds in the order of the keys, which puts the text or date before the formats. The range's
    // "05/01/2015 ~ 06/01/2015" therefore comes ahead of the format and the "~" that are needed to
    // read it.
    for (const name of Object.keys(data)) late.bindProperty(name, `/${name}`);
    late.setModel(new JSONModel({ ...data }));
    flush();
    expect(state(late)).toEqual(state(render(create().applySettings(data))));
    expect(late.getModel()?.getProperty("/")).toEqual(data);
  });

  // Both records hold the same date, so the binding has no new value to pass on. The move to
  // another record must be reason enough to replace "99", and the rejected entry may not have
  // reached either record.
  it.each([null, january(5)])("replaces a rejected entry when another record has the same date (%s)", async (due) => {
    const model = new JSONModel([{ due }, { due }]);
    for (const picker of [new DatePicker({ dateValue: "{due}" }), new DateRangeSelection({ from: "{due}" })]) {
      render(picker.setModel(model).bindElement("/0"));
      const before = [text(picker), picker.getValue()];
      await type(picker, "99{Enter}");
      expect(text(picker)).toBe("99");
      picker.bindElement("/1");
      expect([text(picker), picker.getValue()]).toEqual(before);
    }
    expect(model.getData()).toEqual([{ due }, { due }]);
  });

  // Unlike a wrong text set by hand, which leaves the former date, an unreadable text from another
  // record clears it to null. 5 January belongs to the first record and would be wrong data beside
  // "soon".
  it.each([DatePicker, DateRangeSelection] as (typeof DatePicker)[])(
    "keeps no date of the former record beside an unreadable text (%#)",
    (Field) => {
      logged("warning");
      const model = new JSONModel([{ due: "05.01.2015" }, { due: "soon" }]);
      const picker = new Field({ value: "{due}", displayFormat: "dd.MM.yyyy" });
      // A range reads `value` in its display format; the plain picker has a format for each and
      // needs this one as well.
      if (Field === DatePicker) picker.setValueFormat("dd.MM.yyyy");
      render(picker.setModel(model).bindElement("/0"));
      expect(picker.getDateValue()).toEqual(january(5));
      picker.bindElement("/1");
      expect([picker.getValue(), picker.getDateValue(), model.getProperty("/1/due")]).toEqual(["soon", null, "soon"]);
    },
  );

  // The text means 5 January 2015 and the date is one of 1940. If either were brought in line with
  // the other, the binding would overwrite the model.
  it("leaves a model alone that holds both a text and a date", () => {
    const data = { text: "1/5/15", date: morning };
    const picker = render(
      new DatePicker({ value: "{/text}", dateValue: "{/date}" }).setModel(new JSONModel({ ...data })),
    );
    expect(picker.getModel()?.getProperty("/")).toEqual(data);
  });
});

describe("DatePicker's calendar", () => {
  // The field sits at the bottom edge of the page. The calendar's lower edge may reach up to 8
  // pixels into the field.
  it("opens above a field that has no room below", async () => {
    const picker = render(new DatePicker(), "position: fixed; bottom: 0");
    await click(picker.getDomRef("icon"));
    expect(boxOf(picker._oCalendar!).bottom).toBeLessThan(boxOf(picker).top + 8);
  });

  // The calendar closes with the rendering that follows the setting, so `flush` has to come before
  // the check.
  it.each([
    ["disabled", (picker: DatePicker) => picker.setEnabled(false)],
    ["made read-only", (picker: DatePicker) => picker.setEditable(false)],
    ["hidden", (picker: DatePicker) => picker.setVisible(false)],
  ])("closes when the picker is %s", async (_, change) => {
    for (const { picker } of [datePicker(), rangeSelection()]) {
      await click(picker.getDomRef("icon"));
      change(picker);
      flush();
      expect(isOpen(picker)).toBe(false);
    }
  });

  // Two guards are tested. In the first half the rendering closes the calendar, and the focus must
  // not be lost with it. In the second half no rendering has run yet, so the calendar is still
  // open and the pick itself has to be refused: no new value, no change, but the calendar closes.
  it("takes no pick once the picker is read-only, and gives the focus back to the field", async () => {
    const { picker, changes } = datePicker();
    await click(picker.getDomRef("icon"));
    picker.setEditable(false);
    flush();
    expect(document.activeElement).toBe(picker.getFocusDomRef());

    picker.setEditable(true);
    flush();
    await click(picker.getDomRef("icon"));
    // The pick overtakes the rendering that would close the calendar.
    picker.setProperty("editable", false, true);
    await click(day(picker, "20150110"));
    expect([isOpen(picker), picker.getValue(), changes]).toEqual([false, "2015-01-05", []]);
  });

  // Arrow right and Enter go to the calendar, so the picked 4 June proves that it kept the focus
  // through the rendering and moved it to 3 June. Setting the value is not reported, which leaves
  // one change.
  it("stays open through a rendering, and follows a date that is set meanwhile", async () => {
    const { picker, changes } = datePicker();
    await click(picker.getDomRef("icon"));
    picker.setValue("2016-06-03").rerender();
    await expect.poll(() => day(picker, "20160603")?.ariaSelected).toBe("true");
    await keys("{ArrowRight}{Enter}");
    expect(changes).toMatchObject([{ value: "2016-06-04" }]);
  });

  // F4 commits the typed text before it opens the calendar, hence the first change. In Sydney the
  // clocks go forward on 4 October 2015, a day of 23 hours, on which counting in hours could end
  // up on a neighbouring day.
  it("opens at the typed date, and gives the picked day even where the clock changes on it", async () => {
    await inTimeZone("Australia/Sydney");
    const { picker, changes } = datePicker();
    await type(picker, "1.10.2015{F4}");
    expect(document.activeElement).toBe(day(picker, "20151001"));
    await click(day(picker, "20151004"));
    expect(changes).toMatchObject([{ value: "2015-10-01" }, { value: "2015-10-04", valid: true }]);
    expect([isOpen(picker), document.activeElement]).toEqual([false, picker.getFocusDomRef()]);
  });

  // The names are read right after the first opening, so they must not need a second one to appear
  // in their long form.
  it("has room for the long names from its first opening on", async () => {
    const { picker } = datePicker();
    await click(picker.getDomRef("icon"));
    const textOf = (selector: string) => picker._oCalendar?.$().find(selector).first().text();
    expect([textOf(".qelUiCalHeadB1"), textOf(".qelUiCalWH")]).toEqual(["January", "Sun"]);
  });

  // With "MMM y" the field reads the same for the 5th and the 20th, so comparing texts would miss
  // the second pick. The first pick is the day it already has: the time of 9:00 stays and nothing
  // is reported.
  it("gives another day also where the field shows none, and the same one with its time", async () => {
    const { picker, changes } = datePicker({ displayFormat: "MMM y", value: "", dateValue: new Date(2015, 0, 5, 9) });
    await click(picker.getDomRef("icon"));
    await click(day(picker, "20150105")!);
    expect([picker.getDateValue(), changes]).toEqual([new Date(2015, 0, 5, 9), []]);
    await click(picker.getDomRef("icon"));
    await click(day(picker, "20150120")!);
    expect([picker.getDateValue(), changes.length]).toEqual([january(20), 1]);
  });

  // F4 commits "99", which is reported as invalid, and the calendar opens at the former date, 5
  // January. Enter picks it. The date is the same as before, yet the change has to be reported,
  // since the field goes from invalid to valid.
  it("repairs a rejected entry when the former date is picked", async () => {
    const { picker, changes } = datePicker();
    await type(picker, "99{F4}{Enter}{Tab}");
    expect(changes).toMatchObject([{ valid: false }, { valid: true }]);
    expect([text(picker), picker.getValue()]).toEqual(["05.01.2015", "2015-01-05"]);
  });

  // Typing puts the focus into the field, which counts as part of the popup's area and so does not
  // close it. After Enter the calendar moves to the typed day and takes the focus there.
  it("follows what is typed while it is open", async () => {
    const { picker } = datePicker();
    await click(picker.getDomRef("icon"));
    await type(picker, "3.6.2016{Enter}");
    flush();
    expect([isOpen(picker), document.activeElement?.ariaSelected]).toEqual([true, "true"]);
    expect(document.activeElement).toBe(day(picker, "20160603"));
  });

  // Four months on from January 2015 is May. With weeks from Sunday, January takes 4 + 31 = 35
  // cells and May 5 + 31 = 36, which needs a sixth week and so 42 cells. The popup was placed for
  // five weeks and has to be placed again.
  it("moves up where a month of six weeks would run off the page", async () => {
    const picker = render(new DatePicker({ dateValue: january(5) }), "position: fixed; bottom: 0; width: 300px");
    picker.focus();
    await keys("{F4}{PageDown}{PageDown}{PageDown}{PageDown}");
    expect(picker._oCalendar?.$().find(".qelUiCalDay")).toHaveLength(42);
    expect(picker._oCalendar?.getDomRef()?.getBoundingClientRect().bottom).toBeLessThan(innerHeight + 1);
  });

  // PageDown first moves the focused day to another month, so a way of leaving that took that day
  // would show up as a change.
  it.each([
    ["Escape", () => keys("{Escape}")],
    ["Alt+Up", () => keys("{Alt>}{ArrowUp}{/Alt}")],
    ["Tab", () => keys("{Tab}")],
    ["the icon", (picker: DatePicker) => click(picker.getDomRef("icon"))],
    ["a click elsewhere", () => click({ x: 380, y: 500 })],
  ])("closes by %s without a change", async (_, leave) => {
    const { picker, changes } = datePicker();
    await click(picker.getDomRef("icon"));
    await keys("{PageDown}");
    expect(isOpen(picker)).toBe(true);
    await leave(picker);
    await expect.poll(() => isOpen(picker)).toBe(false);
    expect(changes).toEqual([]);
  });

  // Needs a frame that starts with `qel.m` alone, since this page already has the calendar's
  // library. The field's own tap opens the calendar here, and year, month and day are then chosen
  // by further taps.
  it("is loaded at the first opening and works by taps alone on a phone", async () => {
    const frame = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const { picker, changes } = watched(new (frame.load("qel/m/DatePicker"))({ value: "1/5/15" }).placeAt("content"));
    const part = (selector: string) => frame.document.querySelector(selector);
    frame.core.applyChanges();
    await sheetsLoaded(frame.document);
    // The name is passed in an array because a plain string would be split at its dots into a path
    // of nested properties.
    expect(frame.core.getLoadedLibraries()).not.toHaveProperty(["qel.ui.unified"]);

    await tap(picker);
    await sheetsLoaded(frame.document);
    await tap(part(".qelUiCalCancel"));
    // Cancel gives the focus back to the field, and on a phone that must not open the calendar
    // again at once.
    expect([isOpen(picker), frame.document.activeElement]).toEqual([false, picker.getFocusDomRef()]);

    await tap(picker);
    for (const selector of [".qelUiCalHeadB2", "[id$=-y2018]", ".qelUiCalHeadB1", "[id$=-m5]"]) {
      await tap(part(selector));
    }
    await tap(day(picker, "20180530"));
    expect(changes).toMatchObject([{ value: "5/30/18" }]);
    expect(isOpen(picker)).toBe(false);
  });
});

describe("DateRangeSelection", () => {
  // In the flex box the content decides the field's width. The text "28.12.2026 - 28.01.2027" has
  // 23 characters, more than a single date's field has to hold.
  it("asks for the room of both dates", () => {
    const { picker } = rangeSelection({ from: new Date(2026, 11, 28), to: new Date(2027, 0, 28) });
    render(new HBox({ items: [picker, new Button({ text: "Find" })] }));
    const { scrollWidth, clientWidth } = picker.$().find("input")[0];
    expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
  });

  // The bindings exist before the model does. The entry has no blanks around its hyphen, and both
  // dates must arrive as Date objects.
  it("writes an entry to the model through `from` and `to`", async () => {
    const model = new JSONModel({ from: january(5), to: january(8) });
    const { picker } = rangeSelection({ from: "{/from}", to: "{/to}" });
    await type(picker.setModel(model), "12.1.2015-20.1.2015{Enter}");
    expect(model.getData()).toEqual({ from: january(12), to: january(20) });
  });

  // Covers a range typed backwards, a blank or an en dash as the delimiter, and hyphens that are
  // both in the dates and between them. A single date gives a range without an end. If one half
  // cannot be read, the whole entry is rejected and both former dates stay, 1 and 2 January.
  it.each([
    ["dd.MM.yyyy", "10.01.2015-5.1.2015", "05.01.2015 - 10.01.2015", january(5), january(10), true],
    ["dd.MM.yyyy", "05.01.2015 10.01.2015", "05.01.2015 - 10.01.2015", january(5), january(10), true],
    ["dd-MM-yyyy", "05-01-2015 - 10-01-2015", "05-01-2015 - 10-01-2015", january(5), january(10), true],
    ["dd.MM.yyyy", "5/1/2015 - 10/1/2015", "05.01.2015 - 10.01.2015", january(5), january(10), true],
    ["dd-MM-yyyy", "05-01-2015", "05-01-2015", january(5), null, true],
    ["dd.MM.yyyy", "05.01.2015 – 10.01.2015", "05.01.2015 - 10.01.2015", january(5), january(10), true],
    ["dd-MM-yyyy", "05-01-2015–10-01-2015", "05-01-2015 - 10-01-2015", january(5), january(10), true],
    ["dd.MM.yyyy", "05.01.2015 - 99", "05.01.2015 - 99", january(1), january(2), false],
    ["dd.MM.yyyy", "", "", null, null, true],
  ])("in %s reads '%s'", async (displayFormat, typed, value, from, to, valid) => {
    const { picker, changes } = rangeSelection({ displayFormat });
    // PageUp steps a single date, but a range must ignore it; a step or a second report on leaving
    // would lengthen the list of changes.
    await type(picker, `${typed}{Enter}{PageUp}{Tab}`);
    expect(changes).toMatchObject([{ value, from, to, valid }]);
    expect(text(picker)).toBe(value);
  });

  // The English delimiter is an en dash, though a value with a plain hyphen is read as well. For
  // "abc" the field turns empty while `value` keeps the text and the end stays at 10 January; the
  // plain date picker would show "abc".
  it("uses the locale's delimiter in place of an empty one, and empties the field for a wrong value", () => {
    const warnings = logged("warning");
    const picker = render(new DateRangeSelection({ delimiter: "", from: january(5), to: january(10) }));
    expect([text(picker), picker._getPlaceholder()]).toEqual(["Jan 5, 2015 – Jan 10, 2015", "MMM d, y – MMM d, y"]);
    picker.setValue("1/5/15 - 1/10/15");
    expect(picker.getTo()).toEqual(january(10));
    picker.setValue("abc");
    expect([text(picker), picker.getValue(), picker.getTo()]).toEqual(["", "abc", january(10)]);
    expect(warnings).toEqual(["Value can not be converted to a valid dates"]);
  });

  // The language is set before the control is made. The empty delimiter leaves the choice to the
  // locale, and the short pattern has no year, so the expected texts differ in the delimiter
  // alone.
  it.each([
    ["pt", "1.1. - 2.1."],
    ["zh-TW", "1.1. 至 2.1."],
  ])("in %s writes %s", (language, range) => {
    inLanguage(language);
    expect(text(rangeSelection({ delimiter: "", displayFormat: "d.M." }).picker)).toBe(range);
  });

  // The first click has fixed 12 January as the start when the model's 6 to 9 January arrive. They
  // may not take its place, or the second click would end another range than the user began.
  it("keeps the first day of a range that is being picked when the model gets other dates", async () => {
    const model = new JSONModel({ dates: "05.01.2015 - 08.01.2015" });
    const { picker } = rangeSelection({ from: undefined, to: undefined, value: "{/dates}" });
    await click(picker.setModel(model).getDomRef("icon"));
    await click(day(picker, "20150112"));
    model.setProperty("/dates", "06.01.2015 - 09.01.2015");
    await click(day(picker, "20150115"));
    expect(model.getProperty("/dates")).toBe("12.01.2015 - 15.01.2015");
  });

  // The second round picks the dates that the range already has. It must still be reported,
  // because "99" was rejected in between: opening the calendar commits that text. The popup stays
  // open after the first click and closes after the second.
  it("takes two clicks across a month's border, and repairs a rejected entry with the same two", async () => {
    const { picker, changes } = rangeSelection();
    const range = { value: "30.01.2015 - 03.02.2015", from: january(30), to: january(34), valid: true };
    async function pickRange(): Promise<void> {
      await click(picker.getDomRef("icon"));
      await click(day(picker, "20150130"));
      await click(picker._oCalendar?._oHeader.getDomRef("next"));
      await click(day(picker, "20150203"));
    }
    await pickRange();
    await type(picker, "99");
    await pickRange();
    expect(changes).toMatchObject([range, { valid: false }, range]);
    expect([text(picker), isOpen(picker)]).toEqual([range.value, false]);
  });
});

// August 2015 begins on a Saturday, so with weeks from Sunday it takes 6 + 31 = 37 cells and
// therefore six rows, the tallest calendar there is. All of it has to fit into a height of 320
// pixels with Cancel still in reach.
it("a month of six weeks leaves Cancel on the screen of a phone that lies on its side", async () => {
  const frame = await bootFrame({ device: "phone", width: 568, height: 320 });
  const picker = new (frame.load("qel/m/DatePicker"))({ value: "8/5/15" }).placeAt("content");
  frame.core.applyChanges();
  await tap(picker);
  await sheetsLoaded(frame.document);
  const { top, bottom } = frame.document.querySelector(".qelUiCalCancel")!.getBoundingClientRect();
  expect(top).toBeGreaterThan(0);
  expect(bottom).toBeLessThanOrEqual(320);
});
