/*
 * Drives real date-time inputs in a browser page by keys, mouse and touch, and checks the field's
 * text, its value and date, the change events and what reaches a bound model. Most tests start
 * with `field`, which renders a focused input and collects its change events, then open the
 * scroller and read its wheels through `shown`. Settings and model changes take effect in the page
 * at a rendering, so `flush` or `rerender` stands between such a change and the check that depends
 * on it. Tests for tablet and phone boot a frame of their own and pass its document to the same
 * helpers.
 */
import { describe, expect, it, vi } from "vitest";
import { sheetsLoaded } from "../../../test/support/boot";
import { bootFrame } from "../../../test/support/frame";
import { centreOf, click, finger, inTimeZone, keys, mouse, tap } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Popup from "../../core/popup/Popup";
import SimpleForm from "../../layout/form/simple/SimpleForm";
import JSONModel from "../../model/json/JSONModel";
import EdmDateTime from "../../model/odata/type/DateTime";
import EdmDateTimeOffset from "../../model/odata/type/DateTimeOffset";
import EdmTime from "../../model/odata/type/Time";
import DateType from "../../model/type/Date";
import type { Settings } from "../../platform/reelpick/Reelpick";
import InstanceManager from "../instanceManager/InstanceManager";
import Panel from "../panel/Panel";
import DateTimeInput from "./DateTimeInput";

await sheetsLoaded(document);

/**
 * The height of a wheel's row in pixels. Offsets and drags are given in multiples of it, and a
 * phone's wheel is expected to show three rows, 144 pixels.
 */
const ROW = 48;
/**
 * Half a minute before midnight on a leap day (month 1 is February), so that a wrong day, a lost
 * minute or kept seconds show up in the results.
 */
const NOW = new Date(2016, 1, 29, 23, 59, 30);
const part = (selector: string, page = document) => page.querySelector<HTMLElement>(`.qelMDTICustom ${selector}`);
const wheels = (page = document) => Array.from(page.querySelectorAll<HTMLElement>(".reelWheel"));
/**
 * Gives the selected text of each wheel in the order of the page. The result is an empty array
 * when no scroller is open, which is how tests check that it has closed.
 */
const shown = (page = document) =>
  wheels(page).map((wheel) => wheel.querySelector("[aria-selected=true]")?.textContent);
/**
 * Reads what the field shows, in the display pattern; `getValue` gives the same date in the value
 * pattern.
 */
const text = (input: DateTimeInput) => input._getInputValue();

/** Renders the field with a property switched off, and then as it was. */
function renderWithout(input: DateTimeInput, property: string): void {
  // Each step renders at once. Without the rendering in between, the second setting would undo the
  // first before the scroller could notice it.
  input.setProperty(property, false).rerender();
  input.setProperty(property, true).rerender();
}

/**
 * The default date is a 31st, so turning to a shorter month has to move the day, and it has a time
 * with seconds, which shows whether a pick keeps or drops them. Changes are recorded as the
 * parameters of each event.
 */
function field(settings: SettingsOf<"qel.m.DateTimeInput"> = {}) {
  const changes: object[] = [];
  const input = render(new DateTimeInput({ dateValue: new Date(2015, 0, 31, 9, 5, 30), ...settings }));
  input.attachChange((event) => changes.push(event.getParameters())).focus();
  return { input, changes };
}

/**
 * Hands the date to the scroller itself instead of turning wheels, so that a year far away takes
 * no more steps than a near one. Enter then accepts it.
 */
async function pick(input: DateTimeInput, date: Date): Promise<void> {
  await click(input);
  input.$("inner").reelpick("setDate", date, false);
  await keys("{Enter}");
}

describe("the value", () => {
  it("follows whichever of text and date was set last, silently and beyond the wheels' years", async () => {
    const { input, changes } = field({ type: "DateTime" });
    expect([text(input), input.getValue()]).toEqual(["Jan 31, 2015, 9:05 AM", "1/31/15, 9:05 AM"]);
    input.setValueFormat("yyyy-MM-dd HH:mm:ss").setValue("2150-06-01 18:00:45");
    flush();
    // No dialog is open here. The keys must neither fire a change nor replace the date by one read
    // back from the text, which has lost the 45 seconds.
    await keys("{Escape}{Enter}{Tab}");
    expect([text(input), input.getDateValue()]).toEqual(["Jun 1, 2150, 6:00 PM", new Date(2150, 5, 1, 18, 0, 45)]);
    input.setDateValue(new Date(2015, 0, 31, 9, 5, 30));
    flush();
    expect([input.getValue(), changes]).toEqual(["2015-01-31 09:05:30", []]);
    vi.setSystemTime(NOW);
    expect(input.setValue("NOW").getDateValue()).toEqual(NOW);
  });

  it("drops a text that does not parse, and refuses an invalid date", () => {
    const errors = logged("error");
    const input = render(new DateTimeInput({ value: "soon" }));
    expect(errors).toEqual([
      `Format Error: value property soon does not match with valueFormat M/d/yy of ${input.toString()}`,
    ]);
    // The refused date must leave the state as it was, which the next check shows.
    expect(() => input.setDateValue(new Date(NaN))).toThrow(input.toString());
    expect([text(input), input.getValue(), input.getDateValue()]).toEqual(["", "", null]);
  });

  it("takes the pattern of a bound type, and hands picks to the model", async () => {
    const model = new JSONModel({ due: new Date(2015, 0, 5) });
    const input = new DateTimeInput({ value: { path: "/due", type: new DateType({ pattern: "yyyy-MM-dd" }) } });
    await click(render(input.setModel(model)));
    // In this pattern the year's wheel comes first and has the focus, so ArrowDown turns 2015 into
    // 2016.
    await keys("{ArrowDown}{Enter}");
    expect([text(input), model.getProperty("/due")]).toEqual(["2016-01-05", new Date(2016, 0, 5)]);
  });

  it.each([
    ["dd/MM/yyyy", new Date(2015, 0, 5)],
    ["yyyy-MM-dd", new Date(1940, 0, 5)],
    ["dd.MM.yy", new Date(1940, 0, 5)],
  ])("hands the first pick to an empty model through a type in %s", async (pattern, date) => {
    const model = new JSONModel({ due: null });
    const input = render(new DateTimeInput({ value: { path: "/due", type: new DateType({ pattern }) } }));
    // The model arrives after the first rendering, so the binding starts on a field that is
    // already on the page.
    input.setModel(model);
    flush();
    await pick(input, date);
    expect(model.getProperty("/due")).toEqual(date);
  });

  it("shares the century with a model whose type writes two digits of the year", async () => {
    const model = new JSONModel({ due: new Date(1940, 0, 5) });
    const input = new DateTimeInput({ value: { path: "/due", type: new DateType({ pattern: "dd.MM.yy" }) } });
    expect(render(input.setModel(model)).getDateValue()).toEqual(new Date(1940, 0, 5));
    await pick(input, new Date(2040, 0, 5));
    // In the type's pattern 1940 and 2040 are both written 05.01.40. The text cannot tell them
    // apart, so the date itself has to reach the model, and has to come back from it below.
    expect(model.getProperty("/due")).toEqual(new Date(2040, 0, 5));
    model.setProperty("/due", new Date(1940, 0, 5));
    model.refresh(true);
    expect(input.getDateValue()).toEqual(new Date(1940, 0, 5));
  });

  it.each([
    ["DateTime", new EdmDateTimeOffset(), new Date(1949, 4, 6, 7, 30, 15), new Date(1949, 4, 7, 7, 30, 15)],
    ["Date", new EdmDateTime({}, { displayFormat: "Date" }), new Date("1949-05-06"), new Date("1949-05-07")],
    ["Time", new EdmTime(), "PT07H30M15S", "PT08H30M15S"],
  ] as const)("hands a picked %s to a service's type as it is", async (kind, type, held, picked) => {
    // New York is behind UTC. A service's date such as 1949-05-06 is midnight UTC, which is still
    // the evening of the 5th there, so a mix-up of local and UTC days would show.
    await inTimeZone("America/New_York");
    const model = new JSONModel({ due: held });
    const input = render(new DateTimeInput({ type: kind, value: { path: "/due", type } }).setModel(model));
    // A copy, because `setHours` and `setDate` below change the object in place.
    const date = new Date(input.getDateValue()!);
    if (kind === "Time") date.setHours(8);
    else date.setDate(7);
    await pick(input, date);
    expect(model.getProperty("/due")).toEqual(picked);
  });

  it("keeps the century of a pick, through a rendering and in a clone", async () => {
    const { input, changes } = field();
    input.setValue("1/5/40");
    flush();
    await pick(input, new Date(1940, 0, 5));
    input.rerender();
    // The value has two digits for the year, so "1/5/40" does not say which century was picked.
    // The one change comes from the pick; setting the value, rendering and cloning add none.
    expect([text(input), text(render(input.clone())), changes.length]).toEqual(["Jan 5, 1940", "Jan 5, 1940", 1]);
  });

  it("keeps a value that is set just before the focus leaves", () => {
    const { input, changes } = field();
    // There is no flush before the blur, so the field loses the focus while a rendering may still
    // be due. An old text read back at that moment would overwrite the new value.
    input.setValue("6/1/16").getFocusDomRef()?.blur();
    flush();
    expect([text(input), changes]).toEqual(["Jun 1, 2016", []]);
  });

  // The first text does not parse; the second does, but would be written back as 1/5/40. Merely
  // passing through the field must change neither.
  it.each(["soon", "1/5/1940"])("leaves '%s' in the model when it is rendered and passed by", async (due) => {
    logged("error");
    const model = new JSONModel({ due });
    render(new DateTimeInput({ value: "{/due}", models: model })).focus();
    await keys("{Enter}{Tab}");
    expect(model.getProperty("/due")).toBe(due);
  });

  it("is empty for a record without a date", () => {
    const model = new JSONModel([{ due: NOW }, {}]);
    const input = render(new DateTimeInput({ dateValue: "{due}", models: model }).bindElement("/0"));
    input.bindElement("/1");
    flush();
    // Comparing the whole data shows that the empty field has not written a null date into the
    // second record.
    expect([text(input), input.getValue(), model.getData()]).toEqual(["", "", [{ due: NOW }, {}]]);
  });

  // In "EEEE, MMMM d, y" the weekday becomes DD, the month MM and the year yy. In "h:mm a 'am'"
  // the minutes become ii and the half of the day A, while the quoted letters stay. For a DateTime
  // the whole pattern goes into `dateFormat`, and `timeFormat` and `separator` stay empty.
  it.each([
    ["Date", "MMM d, y", { dateFormat: "M d, yy", dateOrder: "MM dd YY", timeWheels: "" }],
    ["Date", "dd.MM.y", { dateFormat: "dd.mm.yy", dateOrder: "ddMMYY" }],
    ["Date", "EEEE, MMMM d, y", { dateFormat: "DD, MM d, yy" }],
    ["Date", "LLL yy", { dateFormat: "M y" }],
    ["Date", "D.MMMMM.y", { dateFormat: "oo.m.yy" }],
    ["Time", "h:mm a 'am'", { timeFormat: "h:ii A 'am'", timeWheels: "hiiA", dateOrder: "" }],
    ["DateTime", "d.M.y HH:mm", { dateFormat: "d.m.yy HH:ii", timeFormat: "", separator: "", rows: 5 }],
  ] as const)("of a %s in %s is translated for the scroller", (type, displayFormat, settings) => {
    // Compares only the settings that a row lists, and needs no rendering.
    expect(owned(new DateTimeInput({ type, displayFormat }))._getScrollerConfig()).toMatchObject(settings);
  });

  it("is rewritten in a pattern that the scroller cannot write", async () => {
    const { input } = field({ displayFormat: "d MMM y QQQ" });
    // The scroller has no letter for the quarter and leaves QQQ standing, so the header is written
    // anew from the date: May lies in the second quarter. A text that is no date, as in the next
    // check, comes back encoded.
    expect(input._setScrollerHeader("5 May 2015 QQQ")).toBe("5 May 2015 Q2");
    expect(input._setScrollerHeader("<b>")).toBe("&lt;b&gt;");
    await keys("{F4}{ArrowUp}{F4}");
    expect(text(input)).toBe("30 Jan 2015 Q1");
  });
});

describe("the dialog", () => {
  it("is worked by keys, keeps the day inside the month, and gives a date at midnight", async () => {
    const { input, changes } = field();
    await keys("{F4}{ArrowDown}");
    // January 31 turned on by a month would be February 31, so the day's wheel moves back to 28.
    expect(shown()).toEqual(["February", "28", "2015"]);
    // ArrowLeft on the first wheel goes round to the last, the year, and ArrowUp takes it from
    // 2015 to 2014.
    await keys("{ArrowLeft}{ArrowUp}{Enter}");
    const dateValue = new Date(2014, 1, 28);
    expect(changes).toMatchObject([{ value: "2/28/14", newValue: "2/28/14", dateValue, newDateValue: dateValue }]);
    expect([text(input), document.activeElement, wheels()]).toEqual(["Feb 28, 2014", input.getFocusDomRef(), []]);
  });

  it("is worked by the mouse, and keeps what has no wheel", async () => {
    const { input } = field({ type: "Time" });
    await click(input);
    // The wheels are hours, minutes and the half of the day; the minutes are skipped because this
    // test leaves them alone.
    const [hours, , half] = wheels();
    await click(hours.nextElementSibling);
    // A click one row below the middle picks the next entry, PM. The drag that follows pulls three
    // rows further, past the end of a wheel with two entries, and must leave it on PM.
    await click({ ...centreOf(half), y: centreOf(half).y + ROW });
    await mouse.drag(half, { y: -3 * ROW });
    await click(part(".reelSet"));
    // Seconds and day have no wheel here and come through unchanged: 9:05:30 becomes 22:05:30 on
    // the same January 31.
    expect([text(input), input.getDateValue()]).toEqual(["10:05 PM", new Date(2015, 0, 31, 22, 5, 30)]);
  });

  it("turns through an hour that the clock skips", async () => {
    await inTimeZone("Europe/Berlin");
    // On this day the clocks in Berlin jump from 2:00 to 3:00. Two steps back from 3 must pass
    // through the missing 2 and reach 1; if the wheel corrected 2 to 3 at once, it would never get
    // past it.
    const { input } = field({ type: "Time", displayFormat: "HH:mm", dateValue: new Date(2015, 2, 29, 3) });
    await keys("{F4}{ArrowUp}{ArrowUp}{Alt>}{ArrowUp}{/Alt}");
    expect(text(input)).toBe("01:00");
  });

  it.each([
    ["Escape", () => keys("{Escape}")],
    ["Escape in the field, which keeps the focus on touch devices", (input) => (input.focus(), keys("{Escape}"))],
    ["Enter on Cancel", () => keys("{Shift>}{Tab}{/Shift}{Enter}")],
    ["a press outside", () => click({ x: 400, y: 600 })],
    ["the instance manager", () => new Promise<void>((resolve) => InstanceManager.closeAllDialogs(resolve))],
    ["a rendering as disabled", async (input: DateTimeInput) => renderWithout(input, "enabled")],
    ["a rendering as invisible", async (input: DateTimeInput) => renderWithout(input, "visible")],
  ])("drops its changes at %s", async (_, leave) => {
    const { input, changes } = field();
    await keys("{F4}{ArrowDown}");
    // A second click on the field while the scroller is open must not reset the wheels, hence
    // February still.
    await click(input);
    expect(shown()[0]).toBe("February");
    await leave(input);
    expect([wheels(), InstanceManager.hasOpenDialog(), changes]).toEqual([[], false, []]);
    // Opening again starts from the field's own date, so January shows that the dropped change
    // left nothing behind.
    await click(input);
    expect(shown()[0]).toBe("January");
  });

  it("keeps its changes through a rendering, unless a new date has come with it", async () => {
    const { input, changes } = field();
    await keys("{F4}{ArrowDown}");
    input.setDisplayFormat("dd.MM.yyyy").rerender();
    await keys("{ArrowDown}{Enter}");
    // The month's wheel keeps the focus although the new pattern puts the day first, so the second
    // ArrowDown leads from February to March. The day is cut off and not compared.
    expect([text(input).slice(2), changes.length]).toEqual([".03.2015", 1]);
    expect(input.getFocusDomRef()).toHaveFocus();

    await keys("{F4}{ArrowDown}");
    // The new date beats the turned wheel: Set takes over July 4, not the month that ArrowDown had
    // reached.
    input.setDateValue(new Date(2015, 6, 4)).rerender();
    await click(part(".reelSet"));
    expect(text(input)).toBe("04.07.2015");
  });

  it("keeps Tab inside, and stays closed for a read-only field", async () => {
    const { input } = field();
    await keys("{F4}{End}{Tab}{Tab}{Tab}{Tab}");
    // Tab goes round within the dialog, so the fourth one is back at the first wheel.
    expect(document.activeElement).toBe(wheels()[0]);
    input.setEditable(false);
    flush();
    await click(input);
    expect(wheels()).toEqual([]);
  });

  it("stands above a modal popup, has the focus there even if that is still opening, and closes with it", async () => {
    const input = owned(new DateTimeInput({ width: "200px", value: "1/5/15" }));
    const popup = owned(new Popup(input, true));
    // Filled by the animation below, so that the test decides when the popup has finished opening.
    let endOpening = () => {};
    popup.setAnimations((root, _duration, done) => {
      root.css("display", "block");
      endOpening = done;
    });
    popup.open();
    await click(input);
    // The popup ends its opening only now, with the scroller already up. ArrowDown must still
    // reach the month's wheel and turn 1/5/15 into 2/5/15.
    endOpening();
    await keys("{ArrowDown}");
    await click(part(".reelSet"));
    expect(input.getValue()).toBe("2/5/15");
    await click(input);
    popup.close(0);
    expect(wheels()).toEqual([]);
  });

  it("is a bubble on a tablet, which a touch outside closes", async () => {
    const frame = await bootFrame({ device: "tablet" });
    const input = new (frame.load("qel/m/DateTimeInput"))({ value: "1/5/15" }).placeAt("content");
    frame.core.applyChanges();
    await sheetsLoaded(frame.document);
    await tap(centreOf(input));
    // A bubble has no layer over the page, hence the null.
    expect([shown(frame.document), part(".reelScrim", frame.document)]).toEqual([["January", "05", "2015"], null]);
    await tap({ x: 380, y: 500 });
    expect(wheels(frame.document)).toEqual([]);
  });

  it("is modal on a phone, speaks its language, and follows a finger", async () => {
    const frame = await bootFrame({ device: "phone", config: { language: "de-DE" } });
    const change = vi.fn();
    const input = new (frame.load("qel/m/DateTimeInput"))({ type: "Time", value: "14:05", change }).placeAt("content");
    frame.core.applyChanges();
    await sheetsLoaded(frame.document);
    // The browser's own click comes after the tap has opened the wheels.
    const clicked = new Promise((resolve) => frame.window.addEventListener("click", resolve, true));
    await tap(input);
    await clicked;
    expect(frame.document.activeElement?.closest(".qelMDTICustom")).not.toBeNull();
    expect(part(".reelButtons", frame.document)?.textContent).toBe("OKJetztAbbr.");
    expect([shown(frame.document), wheels(frame.document)[0].offsetHeight]).toEqual([["14", "05"], 3 * ROW]);

    // A finger's drag may carry the wheel on after it is lifted, so the minute is read back and
    // only has to be greater than 5.
    await finger.drag(wheels(frame.document)[1], { y: -ROW });
    const minutes = shown(frame.document)[1];
    expect(Number(minutes)).toBeGreaterThan(5);
    await tap(part(".reelSet", frame.document));
    expect([input.getValue(), change.mock.calls.length]).toEqual([`14:${minutes}`, 1]);
  });
});

describe("the scroller with other settings", () => {
  // Sets up the scroller on the inner element directly, past the control's own configuration. The
  // theme has to be given because `part` finds elements by its class, and the settings have to
  // come before the date and `show`.
  function open(settings: Partial<Settings>) {
    const { input } = field();
    const $field = input.$("inner");
    $field.reelpick({ theme: "qelMDTICustom", ...settings });
    $field.reelpick("setDate", new Date(2015, 0, 31), false);
    $field.reelpick("show");
    return $field;
  }

  it.each(["top", "bottom"] as const)("stands at the window's %s", (display) => {
    open({ display });
    // With zero digits `toBeCloseTo` allows a difference of less than half a pixel.
    expect(part(".reelBody")?.getBoundingClientRect()[display]).toBeCloseTo(display === "top" ? 0 : innerHeight, 0);
  });

  it("names its wheels and its value, and is turned by arrows and the mouse wheel alone", async () => {
    open({ mode: "buttons", headerText: "Due {value}" });
    const [years, months, days] = wheels();
    await click(years.previousElementSibling);
    months.dispatchEvent(new WheelEvent("wheel", { deltaY: 120 }));
    // In this mode a drag must do nothing. The expected date comes from the other two: the button
    // takes 2015 back to 2014, and the mouse wheel takes January to February, which moves the day
    // from 31 to 28.
    await mouse.drag(days, { y: 50 });
    expect([part(".reelHeader")?.innerText, part(".reelLabel")?.innerText]).toEqual(["Due 2014-02-28", "Year"]);
  });

  it("turns its open wheels to a given date and to the current minute", async () => {
    vi.setSystemTime(NOW);
    const $field = open({});
    $field.reelpick("setDate", new Date(2014, 5, 7), false);
    expect(shown()).toEqual(["2014", "06", "07"]);
    await click(part(".reelNow"));
    await click(part(".reelSet"));
    // The scroller works in whole minutes here, so the 30 seconds of the current time are gone.
    expect($field.reelpick("getDate")).toEqual(new Date(2016, 1, 29, 23, 59));
  });
});

// The quoted words contain d and y, which must not count as day or year, and the capital Y must
// still bring a wheel for the year.
it.each([
  ["d 'day of' MMM y", "6 day of Jan 2015"],
  ["dd.MM.Y", "06.01.2015"],
])("has all three wheels for the pattern %s, and shows a pick in it", async (displayFormat, picked) => {
  const { input } = field({ displayFormat, dateValue: new Date(2015, 0, 5) });
  await click(input);
  expect(shown()).toEqual(["05", "January", "2015"]);
  await keys("{ArrowDown}{Enter}");
  expect(text(input)).toBe(picked);
});

it.each<[string, () => Panel | SimpleForm]>([
  ["row", () => new Panel()],
  ["form", () => new SimpleForm()],
])("keeps its wheels open in a %s whose content moves, and closes them when its record goes", async (_, create) => {
  const record = (id: number) => ({ id, date: `2015-01-0${id}` });
  const model = new JSONModel([record(1), record(2)]);
  const template = new DateTimeInput({ value: "{date}", valueFormat: "yyyy-MM-dd" });
  const rows = render(create().bindAggregation("content", { path: "/", template }).setModel(model));
  const single = render(new Panel({ models: model, content: template.clone() }).bindElement("/1"));
  // The content may stay hidden until it has been laid out, and a click before that would miss the
  // field.
  await expect.poll(() => rows.$().css("visibility")).toBe("visible");
  await click(rows.getContent()[1] as DateTimeInput);
  // A record is put in front, so record 2 moves from index 1 to index 2. The pick must follow it
  // there: ArrowDown turns its 2015-01-02 into 2015-02-02.
  model.setData([record(3), record(1), record(2)]);
  flush();
  await keys("{ArrowDown}{Enter}");
  expect(model.getProperty("/2/date")).toBe("2015-02-02");

  await click(single.getContent()[0] as DateTimeInput);
  // The single field is bound to index 1, where record 4 now stands in place of record 1, so its
  // wheels have to close.
  model.setData([record(3), record(4)]);
  flush();
  expect(shown()).toEqual([]);
});

it("closes open wheels when another record comes, and shows the present day for one without a date", async () => {
  vi.setSystemTime(NOW);
  const model = new JSONModel([{ date: new Date(2015, 0, 5) }, {}]);
  const input = render(new DateTimeInput({ dateValue: "{date}" }).setModel(model).bindElement("/0"));
  await click(input);
  input.bindElement("/1");
  flush();
  expect(shown()).toEqual([]);
  await click(input);
  expect(shown()).toEqual(["February", "29", "2016"]);
});
