/*
 * Runs the calendar, its month and year pickers and its legend in a real page and checks them by
 * what a user meets: cell keys, header texts, focus and selected ranges. Days are named by keys
 * such as "20150305", which the helpers turn into local dates for the controls and match against
 * the cells' data attribute. The usual path is to render a calendar at a key, focus it, send
 * presses or keys, and then read the title, the focused day or the selection. Focus belongs to the
 * whole document, so the calendar rendered and focused last receives the keys.
 */
import { describe, expect, it, vi } from "vitest";
import { sheetsLoaded } from "../../../test/support/boot";
import { click, focusedText, inTimeZone, keys, mouse } from "../../../test/support/input";
import { inLanguage } from "../../../test/support/language";
import { flush, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import VBox from "../../m/flexBox/VBox";
import CustomListItem from "../../m/list/items/CustomListItem";
import List from "../../m/list/List";
import JSONModel from "../../model/json/JSONModel";
import { localDate } from "../../platform/dates";
import Month from "../calendar/Month";
import MonthPicker from "../calendar/MonthPicker";
import YearPicker from "../calendar/YearPicker";
import Calendar from "./Calendar";
import CalendarLegend from "./CalendarLegend";
import CalendarLegendItem from "./CalendarLegendItem";
import DateRange from "./DateRange";
import DateTypeRange from "./DateTypeRange";

// Some tests below read computed colours or depend on whether names fit a width, so the style
// sheets have to be in place before the first rendering.
await sheetsLoaded(document);

/**
 * A key is four digits of year, two of month and two of day. Months count from 0 in the date, so
 * "20150402" becomes localDate(2015, 3, 2), and year 1 has to be written "0001".
 */
const dateOf = (key: string) => localDate(Number(key.slice(0, 4)), Number(key.slice(4, 6)) - 1, Number(key.slice(6)));
const find = (control: Control, selector: string) => control.$().find(selector).get();
/**
 * Keys come in document order and include the cells of neighbouring months, so one day can appear
 * twice when two grids show it.
 */
const keysOf = (control: Control, selector: string) => find(control, selector).map((node) => node.dataset.qelDay);
/**
 * Leaves out cells that a grid borrows from a neighbouring month. Without that, "20150401" in a
 * view of March and April could find the copy in March's grid. To press a borrowed cell, a test
 * uses `find` with its own selector.
 */
const cell = (control: Control, key: string) => find(control, `[data-qel-day="${key}"]:not(.qelUiCalDayOtherMonth)`)[0];
const button = (calendar: Calendar, name: string) => calendar._oHeader.getDomRef<HTMLButtonElement>(name);
const title = (calendar: Calendar) => `${button(calendar, "B1")?.textContent} ${button(calendar, "B2")?.textContent}`;
const focusedDay = () => document.activeElement?.getAttribute("data-qel-day");
/**
 * Gives one [start, end] pair for each range, in the order of the aggregation. The end is null for
 * a single day or an unfinished interval.
 */
const selected = (calendar: Calendar) => calendar.getSelectedDates().map((r) => [r.getStartDate(), r.getEndDate()]);

/**
 * The date is set before rendering, so the first rendering already shows its month. The width
 * leaves room for long month names, which the title checks rely on, and the focus call lets a test
 * send keys at once.
 */
function calendarAt(key: string, settings: SettingsOf<"qel.ui.unified.Calendar"> = {}): Calendar {
  const calendar = render(new Calendar(settings).focusDate(dateOf(key)), "width: 1000px");
  calendar.focus();
  return calendar;
}

describe("the days", () => {
  it("fill whole weeks of the locale, with their numbers and weekends", () => {
    // February 2015 has 28 days and starts on a Sunday, so weeks that start on Sunday need exactly
    // four rows and no borrowed days.
    expect(keysOf(calendarAt("20150210"), ".qelUiCalDay")).toHaveLength(28);
    inLanguage("de-DE");
    const calendar = calendarAt("20150210");
    const days = keysOf(calendar, ".qelUiCalDay");
    // German weeks start on Monday, so the same month now needs five rows, from Monday 26 January
    // to Sunday 1 March.
    expect([days[0], days.at(-1), title(calendar)]).toEqual(["20150126", "20150301", "Februar 2015"]);
    expect(find(calendar, ".qelUiCalWeekNum").map((node) => node.textContent)).toEqual(["5", "6", "7", "8", "9"]);
    // The first weekend is split between two months: Saturday 31 January is a borrowed cell and
    // still counts as weekend.
    expect(keysOf(calendar, ".qelUiCalDayWeekEnd").slice(0, 2)).toEqual(["20150131", "20150201"]);
    expect(cell(calendar, "20150205").ariaLabel).toBe("5. Februar 2015");
  });

  it("show today, the first special date that covers them, and the calendar's labels", async () => {
    await inTimeZone("America/Los_Angeles");
    // One minute before midnight in Los Angeles it is already 1 January 2016 in UTC, so a "today"
    // taken from UTC would mark the wrong day.
    vi.setSystemTime(new Date(2015, 11, 31, 23, 59));
    expect(find(render(new Calendar()), ".qelUiCalDayToday")[0].ariaLabel).toBe("today December 31, 2015");
    const calendar = calendarAt("20150301", {
      ariaLabelledBy: ["caption"],
      specialDates: [
        new DateTypeRange({ type: "Type03" }),
        new DateTypeRange({ startDate: dateOf("20150305"), tooltip: "<Fair>" }),
        new DateTypeRange({ type: "Type02", startDate: dateOf("20150304"), endDate: dateOf("20150306") }),
      ],
    });
    // The range without a start date marks nothing. 5 March lies in both other ranges, and the
    // earlier one wins although it has no type, so Type02 is left with 4 and 6 March.
    expect(keysOf(calendar, "[class*=qelUiCalDayType]")).toEqual(["20150304", "20150306"]);
    expect(cell(calendar, "20150305").title).toBe("<Fair>");
    // The label belongs on the grid, where it stands before the id of the grid's own description,
    // and not on the calendar's root.
    expect(calendar.$().attr("aria-labelledby")).toBeUndefined();
    expect(calendar._getGrids()[0].$().attr("aria-labelledby")).toMatch(/^caption \S+-Descr$/);
  });

  it("follow a changed range and keep the focus, in a calendar and on their own", async () => {
    const calendar = calendarAt("20150310");
    calendar.addSelectedDate(new DateRange({ startDate: dateOf("20150305") }));
    flush();
    expect([keysOf(calendar, ".qelUiCalDaySel"), focusedDay()]).toEqual([["20150305"], "20150310"]);

    const month = render(new Month({ date: dateOf("20150310") }));
    const root = month.getDomRef();
    month.focus();
    month.addSelectedDate(new DateRange({ startDate: dateOf("20150306") }));
    // No flush here: the month on its own has to bring itself up to date, so the check is repeated
    // until the new mark shows.
    await expect.poll(() => keysOf(month, ".qelUiCalDaySel")).toEqual(["20150306"]);
    // The same root element shows that the change was made in place. A replaced root would also
    // have lost the focused cell that the next line checks.
    expect(month.getDomRef()).toBe(root);
    expect(document.activeElement).toBe(cell(month, "20150310"));
  });

  it("and months get short names where long ones do not fit, until the theme leaves room", () => {
    // This calendar holds the focus throughout, to show that fitting the names in the other one
    // does not take it away.
    const other = calendarAt("20150101");
    const calendar = render(new Calendar().focusDate(dateOf("20150910")), "width: 130px");
    const names = () => [find(calendar, ".qelUiCalWH")[0].textContent, title(calendar)];
    // The visible month is shortened, but its accessible name stays "September".
    expect([...names(), button(calendar, "B1")?.ariaLabel]).toEqual(["S", "Sep 2015", "September"]);
    calendar.$().parent().css("width", "400px");
    // The hook is called directly after widening the parent, which makes the calendar choose its
    // names again without a real change of theme.
    calendar.onThemeChanged();
    expect(names()).toEqual(["Sun", "September 2015"]);
    expect(document.activeElement).toBe(cell(other, "20150101"));
  });
});

describe("selecting", () => {
  it("replaces the one day, also by key and from the next month", async () => {
    const select = vi.fn();
    const calendar = calendarAt("20150301", { select });
    await click(cell(calendar, "20150305"));
    await keys("{ArrowRight}{Enter}");
    expect(keysOf(calendar, "[aria-selected=true]")).toEqual(["20150306"]);
    // 2 April is a borrowed cell in March's grid, so pressing it both selects the day and turns
    // the calendar to April.
    await click(find(calendar, '[data-qel-day="20150402"]')[0]);
    expect([title(calendar), keysOf(calendar, ".qelUiCalDaySel")]).toEqual(["April 2015", ["20150402"]]);
    expect(selected(calendar)).toEqual([[dateOf("20150402"), null]]);
    // Two clicks and one Enter make three events; moving by arrow key reports no selection.
    expect(select).toHaveBeenCalledTimes(3);
  });

  it("toggles several days in whichever grid has them", async () => {
    const calendar = calendarAt("20150301", { singleSelection: false, months: 2 });
    // The second press on 3 March takes it out again, which leaves 5 March.
    for (const key of ["20150303", "20150305", "20150303"]) await click(cell(calendar, key));
    await click(find(calendar, '.qelUiCalDayOtherMonth[data-qel-day="20150402"]')[0]);
    expect(selected(calendar).map(([start]) => start)).toEqual([dateOf("20150305"), dateOf("20150402")]);
    // Both grids have a cell for 2 April, yet its key is listed once: the borrowed copy does not
    // get the selected mark.
    expect(keysOf(calendar, ".qelUiCalDaySel")).toEqual(["20150305", "20150402"]);
  });

  it("makes an interval of two presses in either order, and starts anew at the third", async () => {
    const calendar = calendarAt("20150301", { intervalSelection: true });
    for (const key of ["20150309", "20150306"]) await click(cell(calendar, key));
    // The later day was pressed first, so the range has to be put in order: 9 then 6 becomes 6 to
    // 9.
    expect(selected(calendar)).toEqual([[dateOf("20150306"), dateOf("20150309")]]);
    const marks = ["Start", "Between", "End"].map((mark) => keysOf(calendar, `.qelUiCalDaySel${mark}`));
    expect(marks).toEqual([["20150306"], ["20150307", "20150308"], ["20150309"]]);
    await click(cell(calendar, "20150312"));
    expect(selected(calendar)).toEqual([[dateOf("20150312"), null]]);
  });

  it("drags an interval across grids, and leaves nothing of the drag to the next click", async () => {
    const calendar = calendarAt("20150301", { intervalSelection: true, months: 2 });
    await mouse.down(cell(calendar, "20150327"));
    for (const key of ["20150328", "20150401"]) await mouse.move(cell(calendar, key));
    // During the drag the days in between are already marked, even in the grid that the pointer
    // has left, while the range itself gets its end when the button is released.
    expect(cell(calendar, "20150331").classList).toContain("qelUiCalDaySelBetween");
    expect(selected(calendar)).toEqual([[dateOf("20150327"), null]]);
    await mouse.up();
    expect(selected(calendar)).toEqual([[dateOf("20150327"), dateOf("20150401")]]);
    await click(cell(calendar, "20150310"));
    // Had the drag left its start or end behind, this click would have extended the old interval
    // instead of opening a new one with no end.
    expect(selected(calendar)).toEqual([[dateOf("20150310"), null]]);
  });

  it("takes no day before the year 1, from a press or from a drag", async () => {
    const calendar = calendarAt("00010105", { intervalSelection: true });
    // The row with 1 January of year 1 also shows days of the year before, whose keys start with
    // "0000". They are borrowed cells, so `cell` would not find them.
    const tooEarly = find(calendar, '[data-qel-day="00001231"]')[0];
    await mouse.down(tooEarly);
    for (const node of [cell(calendar, "00010103"), tooEarly]) await mouse.move(node);
    await mouse.up();
    // The interval runs from the first day of year 1 to the focused 5 January, although the
    // pointer touched neither: it was on 31 December and 3 January.
    expect(selected(calendar)).toEqual([[dateOf("00010101"), dateOf("00010105")]]);
  });
});

describe("moving", () => {
  // Page keys move by a month, with Shift by a year and with Control by ten. A month step stops at
  // the last day, so 31 January 2016 leads to 29 February, but a year step runs over, so 29
  // February 2016 leads to 1 March 2017. Moves past year 1 or 9999 stay on the outermost day.
  it.each([
    ["20150228", "{ArrowRight}", "20150301"],
    ["20150204", "{ArrowUp}", "20150128"],
    ["20150402", "{Home}", "20150329"],
    ["20150415", "{Control>}{Home}{/Control}", "20150401"],
    ["20150415", "{Control>}{End}{/Control}", "20150430"],
    ["20160131", "{PageDown}", "20160229"],
    ["20150115", "{PageUp}", "20141215"],
    ["20160229", "{Shift>}{PageDown}{/Shift}", "20170301"],
    ["20150305", "{Control>}{PageUp}{/Control}", "20050305"],
    ["00010101", "{ArrowLeft}{PageUp}", "00010101"],
    ["99991230", "{ArrowRight}{ArrowRight}{PageDown}", "99991231"],
  ])("from %s, %s leads to %s", async (start, strokes, end) => {
    calendarAt(start);
    await keys(strokes);
    expect(focusedDay()).toBe(end);
  });

  // An arrow puts the focus on the day next to the old window: the last one before it or the first
  // one after it. At the ends of the range the window moves less than its full width: August to
  // October 9999 becomes October to December, with the focus on 1 November. The title's year is
  // that of the first month shown.
  it.each([
    [1, "20150315", "prev", "February 2015", "20150228", []],
    [3, "20150315", "next", "June – August 2015", "20150601", []],
    [3, "20150315", "prev", "December – February 2014", "20150228", []],
    [3, "00010215", "prev", "January – March 1", "00010131", ["prev"]],
    [3, "99990815", "next", "October – December 9999", "99991101", ["next"]],
  ])("with %i months from %s, %s shows %s", async (months, start, arrow, text, day, disabled) => {
    const calendar = calendarAt(start, { months });
    await click(button(calendar, arrow));
    expect([title(calendar), focusedDay()]).toEqual([text, day]);
    expect(["prev", "next"].filter((name) => button(calendar, name)?.disabled)).toEqual(disabled);
  });

  it("moves the window only when the focus leaves it, and refuses a date out of range", async () => {
    const calendar = calendarAt("20150331", { months: 2 });
    await keys("{ArrowRight}");
    expect([title(calendar), focusedDay()]).toEqual(["March – April 2015", "20150401"]);
    await keys("{PageDown}");
    // A string given to toThrow is looked for inside the message, so the error has to name the
    // calendar. The line after it shows that the refused date changed neither window nor focus.
    expect(() => calendar.focusDate(localDate(10000, 0, 1))).toThrow(calendar.toString());
    expect([title(calendar), focusedDay()]).toEqual(["May – June 2015", "20150501"]);
  });

  it("keeps the focused day across a rendering, and an open picker on its page", async () => {
    const calendar = calendarAt("20150331", { months: 2 });
    await keys("{ArrowDown}");
    calendar.rerender();
    // Before the rendering, 7 April was the second month of March to April. A rendering starts the
    // window at the month of the focused day, so April moves to the front.
    expect([title(calendar), focusedDay()]).toEqual(["April – May 2015", "20150407"]);
    await click(button(calendar, "B2"));
    await click(button(calendar, "next"));
    calendar.rerender();
    expect(find(calendar, ".qelUiCalYear")[0]).toHaveTextContent("2025");
    await keys("{ArrowRight}{Enter}");
    // The picker opened with 2015 as the eleventh year of its page, from 2005. The next page
    // starts at 2025 with 2035 focused, and one step right gives 2036. Month and day are kept.
    expect([title(calendar), focusedDay()]).toEqual(["April – May 2036", "20360407"]);

    await click(button(calendar, "B2"));
    // In popup mode, a calendar that is hidden when it renders comes back to its days instead of
    // restoring the open picker.
    calendar.setPopupMode(true).$().hide();
    calendar.rerender();
    expect(find(calendar, ".qelUiCalYear")).toHaveLength(0);
  });

  it("is one tab stop", async () => {
    const [first, middle, last] = ["20150101", "20160310", "20170101"].map((key) => calendarAt(key, { months: 2 }));
    // Rendering left the focus in the last calendar. Starting from the middle one lets a single
    // Tab in either direction show that header buttons and other days are skipped.
    middle.focus();
    await keys("{Tab}");
    expect(document.activeElement).toBe(cell(last, "20170101"));
    await keys("{Shift>}{Tab}{/Shift}");
    expect(focusedDay()).toBe("20160310");
    await keys("{Shift>}{Tab}{/Shift}");
    expect(document.activeElement).toBe(cell(first, "20150101"));
  });
});

describe("the pickers", () => {
  it("jump to a year and a month, and Escape closes them before it cancels", async () => {
    const cancel = vi.fn();
    const calendar = calendarAt("20150131", { cancel });
    await click(button(calendar, "B2"));
    await keys("{ArrowRight}{Enter}");
    await click(button(calendar, "B1"));
    await click(button(calendar, "next"));
    await click(find(calendar, ".qelUiCalMonth")[1]);
    // The right arrow chose 2016, and the header's next button moved on to 2017 while the months
    // were open. February 2017 has no 31st, so the day becomes the 28th.
    expect([title(calendar), focusedDay()]).toEqual(["February 2017", "20170228"]);

    await click(button(calendar, "B1"));
    await keys("{Escape}");
    expect([focusedDay(), cancel.mock.calls.length]).toEqual(["20170228", 0]);
    await keys("{Escape}");
    expect(cancel).toHaveBeenCalledOnce();
  });

  // A page holds 20 years and opens with the focus on its eleventh cell. Pages cannot leave the
  // range, so from year 5 the page is 1 to 20 with 11 focused, and from 9999 it is 9980 to 9999
  // with 9990 focused.
  it.each([
    ["00050101", "11", "prev"],
    ["99990101", "9990", "next"],
  ])("open at the end of the range from %s", async (key, year, arrow) => {
    const calendar = calendarAt(key);
    await click(button(calendar, "B2"));
    expect([focusedText(), button(calendar, arrow)?.disabled]).toEqual([year, true]);
  });

  // Rows hold four years. From 1991 on the page 1981 to 2000, End goes to 1992, two steps down to
  // 2000, and one step right opens the page from 2001. Near year 1 a page moves less: from 16 on
  // the page from 11, PageUp goes back ten years to 6.
  it.each([
    [1991, "{End}{ArrowDown}{ArrowDown}{ArrowRight}", "2001", "2001"],
    [1991, "{ArrowUp}{ArrowUp}{ArrowUp}", "1961", "1979"],
    [1991, "{PageDown}", "2001", "2011"],
    [21, "{ArrowUp}{ArrowLeft}{PageUp}", "1", "6"],
    [9999, "{ArrowRight}{ArrowDown}{PageDown}", "9980", "9999"],
  ])("of years page from %i with %s", async (year, strokes, first, focused) => {
    const picker = render(new YearPicker());
    picker.setYear(year);
    await keys(strokes);
    expect([find(picker, ".qelUiCalYear")[0].textContent, focusedText()]).toEqual([first, focused]);
  });

  it("stay on the focused cell when they are rendered, and take no focus for a model's value", async () => {
    const model = new JSONModel({ month: 0, year: 2020 });
    const months = new MonthPicker({ month: "{/month}" });
    const years = new YearPicker({ year: "{/year}" });
    render(new VBox({ items: [months, years] }).setModel(model));
    for (const picker of [months, years]) {
      picker.focus();
      await keys("{End}");
      picker.rerender();
      await keys(" ");
    }
    // End goes to the end of the row, March and 2021. Space then selects the focused cell, so
    // these values reach the model only if the rendering in between kept the focus there.
    expect(model.getData()).toEqual({ month: 2, year: 2021 });

    months.focus();
    // The years are changed through the model while the months have the focus, which has to stay
    // on March.
    model.setProperty("/year", 1990);
    flush();
    expect([focusedText(), years.getYear()]).toEqual(["March", 1990]);
  });

  it("press no list row around them", async () => {
    const itemPress = vi.fn();
    const [calendar, months] = [new Calendar(), new MonthPicker()];
    const content = [calendar, months];
    render(new List({ itemPress, items: new CustomListItem({ type: "Active", content }) }));
    await click(button(calendar, "next"));
    await click(find(calendar, ".qelUiCalDay")[10]);
    await click(find(months, "[id$=-m5]")[0]);
    // A row reports its press after a zero delay.
    await expect.poll(() => months.getMonth()).toBe(5);
    expect(itemPress).not.toHaveBeenCalled();
  });

  it("store no value that they refuse", () => {
    // The year picker gets no year, so it starts at its default of 2000, which the last check
    // expects to find unchanged.
    const [months, years] = [render(new MonthPicker({ month: 3 })), render(new YearPicker())];
    expect(() => months.setMonth(12)).toThrow(`Property month must be between 0 and 11; ${months.toString()}`);
    expect(() => years.setYear(0)).toThrow(years.toString());
    expect([months.getMonth(), years.getYear()]).toEqual([3, 2000]);
  });
});

it("the legend gives its items the colours of the day types, after the standard entries", () => {
  const legend = render(
    new CalendarLegend({ items: ["Trip", "Fair"].map((text) => new CalendarLegendItem({ text })) }),
  );
  const texts = find(legend, ".qelUiUnifiedLegendDescription").map((node) => node.textContent);
  // The four standard entries come first, without being asked for, and the application's items
  // follow in their own order.
  expect(texts).toEqual(["Today", "Selected", "Normal Day", "Non-Working Day", "Trip", "Fair"]);

  const specialDates = [new DateTypeRange({ type: "Type02", startDate: dateOf("20150305") })];
  // The day's colour is drawn by a pseudo-element of the cell's first child, so it can be read
  // only through the second argument of getComputedStyle.
  const bar = getComputedStyle(cell(calendarAt("20150301", { specialDates }), "20150305").children[0], "::after");
  // The items name no type themselves, yet the legend has an entry for Type02, and its colour must
  // equal the one in the calendar.
  expect(getComputedStyle(find(legend, ".qelUiCalLegDayType02")[0]).backgroundColor).toBe(bar.backgroundColor);
});

it("focuses the local day of a date that is midnight of the focused day in UTC", async () => {
  await inTimeZone("America/Los_Angeles");
  // The calendar starts on 1 February local time. Midnight UTC of that day is 16:00 on 31 January
  // in Los Angeles, so a comparison by UTC day would see no change and leave the focus where it
  // was.
  const calendar = render(new Calendar()).focusDate(new Date(2015, 1, 1));
  calendar.focusDate(new Date(Date.UTC(2015, 1, 1)));
  expect(document.activeElement?.getAttribute("data-qel-day")).toBe("20150131");
});
