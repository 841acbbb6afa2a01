// Fields that are more than a line: calendars that stand in the page, wheels, tokens and files.

import type MultiInput from "../../src/m/multiInput/MultiInput";
import type JSONModel from "../../src/model/json/JSONModel";
import { choices, ENTRY, type Field } from "./fields";
import { make } from "./make";
import { type Act, Person } from "./person";

/**
 * Months count from 0, so these are days from 10 to 24 March 2026: a count of 3 gives the 13th,
 * and 15 is the 10th again.
 */
const dayOf = (count: number) => new Date(2026, 2, 10 + (count % 15));

const calendar: Field = {
  make: () => make("ui.unified.Calendar", { selectedDates: make("ui.unified.DateRange", { startDate: ENTRY }) }),
  initial: dayOf,
  // The day stored and the text pressed must agree: a count of 3 gives dayOf(7), the 17th, and the
  // text "17". This holds up to a count of 10, after which dayOf starts over.
  enter: (person, { count }) => ({ value: dayOf(count + 4), acts: person.pressText(String(14 + count)) }),
};

const months: Field = {
  make: () => make("ui.unified.calendar.MonthPicker", { month: ENTRY }),
  initial: (position) => position % 6,
  // Initial months are 0 to 5 and entered ones start at 6, so an entry always differs from the
  // initial value. The count may be 5 at most, as the last month is 11.
  enter: (person, { count }) => ({ value: 6 + count, acts: person.pressField(`[id$=-m${6 + count}]`) }),
};

const years: Field = {
  make: () => make("ui.unified.calendar.YearPicker", { year: ENTRY }),
  initial: (position) => 2020 + (position % 4),
  enter: (person, { count }) => ({ value: 2024 + count, acts: person.pressText(String(2024 + count)) }),
};

/**
 * Hours wrap at midnight, so 24 becomes "00:30".
 */
const hourOf = (hour: number) => `${String(hour % 24).padStart(2, "0")}:30`;

/** An hour that is turned to on the wheels. */
const time: Field = {
  isStepwise: true,
  make: () => make("m.DateTimeInput", { type: "Time", value: ENTRY, valueFormat: "HH:mm", displayFormat: "HH:mm" }),
  initial: (position) => hourOf(8 + (position % 5)),
  // The wheels are opened by mouse, whatever device the person otherwise uses. Each ArrowDown adds
  // an hour to the present one: "09:30" is read as 9 and becomes "11:30".
  enter(person, { present }) {
    const hand = new Person(person.name, { ...person.habits, device: "mouse" });
    // The key is sent only while a wheel has the focus. Otherwise run gives false, and the key
    // can't change some other control.
    const onWheels = (key: string): Act => {
      const { words, run } = person.key(key);
      return { words, run: () => !!document.activeElement?.matches("[role=listbox][aria-label]") && run() };
    };
    const acts = [...hand.pressField("input"), onWheels("ArrowDown"), onWheels("ArrowDown"), onWheels("Enter")];
    return { value: hourOf(parseInt(String(present), 10) + 2), acts };
  },
};

interface TokenChange {
  getSource(): MultiInput;
  getParameter(name: "type"): string;
}

/** The application stores the tokens of its record. */
const tokens: Field = {
  hasChoices: true,
  make() {
    // Acts on the one type of event that stands for the whole change, and reads all tokens from
    // the input. The Set drops repeated texts.
    const store = (event: TokenChange) => {
      if (event.getParameter("type") !== "tokensChanged") return;
      const input = event.getSource();
      const context = input.getBindingContext()!;
      const texts = [...new Set(input.getTokens().map((token) => token.getText()))];
      (context.getModel() as JSONModel).setProperty("entry", texts, context);
    };
    // The entry is an array of plain strings, so "{}" binds to the string itself.
    const template = make("m.Token", { key: "{}", text: "{}" });
    return make("m.MultiInput", {
      tokens: { ...ENTRY, template, templateShareable: false },
      suggestionItems: choices("ui.core.Item"),
      tokenChange: store,
    });
  },
  initial: (position) => [`old ${position}`],
  enter(person, { choice: { name }, present }) {
    // In an empty field, the key that selects the text would select the tokens, which the text then replaces.
    const [, ...letters] = person.type(name.slice(0, 2));
    const clear = person.keyUntil(
      ["Backspace"],
      () => !(document.activeElement as HTMLInputElement).value,
      "it is empty",
    );
    // The order matters: focus the input, empty it, type two letters to get suggestions, then
    // press the choice. The new name joins the tokens present, and one that is there already is
    // not added twice.
    const acts = [...person.enterField("input"), clear, ...letters, ...person.pressChoice(name)];
    return { value: [...new Set([...(present as string[]), name])], acts };
  },
};

/** The browser's own dialog belongs to the file input from which it was opened, whatever becomes of that. */
const file: Field = {
  isReporting: true,
  make: () => make("ui.unified.FileUploader", { value: ENTRY }),
  initial: () => "",
  enter(person, { count }) {
    const value = `new${count}.txt`;
    let input: HTMLInputElement | undefined;
    // Keeps the input that was found, so that the next act uses the same one even if the field has
    // been rendered anew. Gives false if there is no input.
    const open = () => {
      input = person.findField("input[type=file]") as HTMLInputElement | undefined;
      input?.focus();
      return !!input;
    };
    // A script can fill a file input only with a FileList, which DataTransfer provides. Setting
    // files fires no event, so "change" is sent by hand.
    const choose = () => {
      const transfer = new DataTransfer();
      transfer.items.add(new File(["text"], value));
      input!.files = transfer.files;
      input!.dispatchEvent(new Event("change", { bubbles: true }));
    };
    const acts = [
      { words: `opens the browser's dialog for a file of ${person.name}`, run: open },
      { words: `chooses ${value} there`, run: choose },
    ];
    return { value, acts };
  },
};

export const LARGE_FIELDS: Record<string, Field> = {
  Calendar: calendar,
  MonthPicker: months,
  YearPicker: years,
  "DateTimeInput for a time": time,
  "MultiInput with bound tokens": tokens,
  FileUploader: file,
};
