// The fields and choice controls that a person works with, and how.

import type Control from "../../src/core/Control";
import type Input from "../../src/m/input/Input";
import { make } from "./make";
import { type Act, byText, type Person } from "./person";
import type { Entry } from "./world";

export interface Field {
  /** Makes the control, with its value bound to `{entry}` and its choices, if any, to `/choices`. */
  make(): Control;
  /** What a record holds at first. */
  initial(position: number): unknown;
  enter(person: Person, task: Task): Work;
  /** The entry is stored when the focus leaves, or by Enter. */
  isText?: boolean;
  hasChoices?: boolean;
  /** Enter in an empty field chooses the only item that there is, and so is no way to leave it. */
  choosesByEnter?: boolean;
  /** Each entry is reported by one "change". */
  isReporting?: boolean;
  /** What is entered follows from what was there. */
  isStepwise?: boolean;
}

export interface Task {
  /** The number of the task, for a value that has not been there before. */
  count: number;
  /** What the record holds. */
  present: unknown;
  choice: Entry;
}

export interface Work {
  acts: Act[];
  /** What the record holds after the last act. */
  value: unknown;
  /** A text that no record can hold, and which therefore stays in the field. */
  refused?: string;
  /** The person stays in the field, so that the entry is not committed yet. */
  isOpen?: boolean;
}

export const ENTRY = { path: "entry" };

export function text(className: string, settings: object = {}, valueOf = (count: number) => `new ${count}`): Field {
  return {
    isText: true,
    // A search field reports searches, and in a text area, Enter begins a line.
    isReporting: !["m.SearchField", "m.TextArea"].includes(className),
    make: () => make(className, { value: ENTRY, ...settings }),
    initial: (position) => valueOf(position).replace("new", "old"),
    enter(person, { count }) {
      const value = valueOf(count + 50);
      return { value, acts: [...person.enterField("input, textarea"), ...person.type(value)] };
    },
  };
}

/** A number with a decimal point or comma, as the language has it. */
const number = (settings: object = {}): Field => ({
  isText: true,
  isReporting: true,
  make: () => make("m.Input", { value: { ...ENTRY, type: new (make.classOf("ui.model.type.Float"))() }, ...settings }),
  initial: (position) => position + 0.5,
  enter(person, { count }) {
    const written = `${count}${person.habits.language === "de" ? "," : "."}25`;
    return { value: count + 0.25, acts: [...person.enterField("input"), ...person.type(written)] };
  },
});

const toggle = (className: string, property: string, selector: string): Field => ({
  make: () => make(className, { [property]: ENTRY }),
  initial: () => false,
  enter: (person, { present }) => ({ value: !present, acts: person.pressField(selector) }),
});

export const choices = (className: string, key = "key") => ({
  path: "/choices",
  templateShareable: false,
  template: make(className, { [key]: "{id}", text: "{name}" }),
});

/** Chooses from a list that opens at the field. */
export function choice(className: string, opener: string, settings = () => ({})): Field {
  return {
    hasChoices: true,
    isReporting: true,
    make: () => make(className, { selectedKey: ENTRY, items: choices("ui.core.Item"), ...settings() }),
    initial: () => "id0",
    enter: (person, { choice: { id, name } }) => ({
      value: id,
      isOpen: person.habits.device === "keys",
      acts:
        person.habits.device === "keys"
          ? [
              ...person.enterField(opener),
              person.keyUntil(["ArrowDown", "ArrowUp"], () => isShown(name), `it shows ${name}`),
            ]
          : [...person.withPointer().pressField(opener), ...person.pressChoice(name)],
    }),
  };
}

/** Whether the focused field shows the text. */
function isShown(text: string): boolean {
  const field = document.activeElement as HTMLInputElement;
  return field.value === text || byText(text)(field).length > 0;
}

/** Chooses by pressing one of the texts that the field consists of. */
export const segments = (className: string, settings: () => object, valueOf: (entry: Entry) => unknown): Field => ({
  make: () => make(className, settings()),
  hasChoices: true,
  initial: () => valueOf({ id: "id0", name: "", note: "" }),
  enter: (person, { choice: entry }) => ({ value: valueOf(entry), acts: person.pressText(entry.name) }),
});

/** A number that is none. */
const refused: Field = {
  ...number(),
  enter(person, { present }) {
    return { value: present, refused: "12O", acts: [...person.enterField("input"), ...person.type("12O")] };
  },
};

/** A text that is begun with a letter or two, and completed by choosing a suggestion. */
const suggestion: Field = {
  isReporting: true,
  hasChoices: true,
  isText: true,
  make: () => make("m.Input", { value: ENTRY, showSuggestion: true, suggestionItems: choices("ui.core.Item") }),
  initial: (position) => `old ${position}`,
  enter(person, { choice: { name } }) {
    const acts = [...person.enterField("input"), ...person.type(name.slice(0, 2))];
    const choose = person.keyUntil(["ArrowDown"], () => isShown(name), `it shows ${name}`);
    return { value: name, acts: [...acts, ...(person.habits.device === "keys" ? [choose] : person.pressAlone(name))] };
  },
};

const severalChoices: Field = {
  hasChoices: true,
  choosesByEnter: true,
  isText: true,
  make: () => make("m.MultiComboBox", { selectedKeys: ENTRY, items: choices("ui.core.Item") }),
  initial: () => ["id0"],
  enter(person, { choice: { id, name }, present }) {
    const keys = present as string[];
    const value = keys.includes(id) ? keys.filter((key) => key !== id) : [...keys, id];
    return { value, acts: [...person.withPointer().pressField("input ~ button"), ...person.pressChoice(name)] };
  },
};

/** A day that is picked from the calendar. */
const pickedDay = (): Field => ({
  isReporting: true,
  make: () => make("m.DatePicker", { value: ENTRY, ...ISO }),
  initial: dayOf,
  enter(person, { count }) {
    const icon = "input + div [role=img]";
    const calendar = () => document.getElementById(`${person.findField(icon)?.id.replace(/-icon$/, "-cal")}`);
    const [press, release] = person.withPointer().pressField(icon);
    // A phone opens the calendar as soon as its field has the focus, and the icon would close it.
    const open = { ...press, run: () => calendar()?.checkVisibility() || press.run() };
    return { value: dayOf(count + 4), acts: [open, release, ...person.pressAlone(String(14 + count))] };
  },
});

const radios: Field = {
  make: () =>
    make("m.RadioButtonGroup", {
      selectedIndex: ENTRY,
      buttons: ["One", "Two", "Three"].map((label) => make("m.RadioButton", { text: label })),
    }),
  initial: () => 0,
  enter: (person, { count }) => ({ value: 1 + (count % 2), acts: person.pressText(["Two", "Three"][count % 2]) }),
};

const draggedSlider = (): Field => ({
  ...slider,
  isReporting: true,
  enter: (person) => ({ value: 100, acts: person.drag("[role=slider]") }),
});

const slider: Field = {
  make: () => make("m.Slider", { value: ENTRY, width: "7rem" }),
  initial: (position) => position + 10,
  enter(person, { present }) {
    const acts = [...person.enterField("[role=slider]"), person.key("ArrowRight"), person.key("ArrowRight")];
    return { value: Number(present) + 2, acts };
  },
};

const rating: Field = {
  make: () => make("m.RatingIndicator", { value: ENTRY }),
  initial: () => 1,
  enter: (person, { count }) =>
    person.habits.device === "keys"
      ? { value: 4, acts: [...person.enterField("[role=slider]"), person.key("4")] }
      : { value: 2 + (count % 3), acts: person.pressField("[role=slider]", (1.5 + (count % 3)) / 5) },
};

/** The application enters a value when it is asked for help. */
const helped: Field = {
  make: () =>
    make("m.Input", {
      value: ENTRY,
      showValueHelp: true,
      valueHelpRequest: (event: { getSource(): Input }) => event.getSource().setValue("helped"),
    }),
  initial: (position) => `old ${position}`,
  enter: (person) => ({
    value: "helped",
    acts:
      person.habits.device === "keys"
        ? [...person.enterField("input"), person.key("F4")]
        : person.pressField("[id$=__vhi]"),
  }),
};

/** The record holds a date object. */
const dateObject = (): Field => {
  const typed = text("m.DatePicker", {}, dayOf);
  const dateOf = (value: unknown) => new Date(`${value}T00:00`);
  return {
    ...typed,
    make: () => make("m.DatePicker", { dateValue: ENTRY, displayFormat: "yyyy-MM-dd" }),
    initial: (position) => dateOf(dayOf(position)),
    enter(person, task) {
      const work = typed.enter(person, task);
      return { ...work, value: dateOf(work.value) };
    },
  };
};

const ISO = { valueFormat: "yyyy-MM-dd", displayFormat: "yyyy-MM-dd" };
const dayOf = (count: number) => `2026-03-${10 + (count % 20)}`;

export const FIELDS: Record<string, Field> = {
  Input: text("m.Input"),
  "live Input": text("m.Input", { valueLiveUpdate: true }),
  TextArea: text("m.TextArea"),
  SearchField: text("m.SearchField"),
  "number Input": number(),
  "live number Input": number({ valueLiveUpdate: true }),
  DatePicker: text("m.DatePicker", ISO, dayOf),
  "DatePicker by dateValue": dateObject(),
  "Input with value help": helped,
  "ComboBox for any text": text("m.ComboBox"),
  CheckBox: toggle("m.CheckBox", "selected", "[role=checkbox]"),
  Switch: toggle("m.Switch", "state", "[role=checkbox], [role=switch]"),
  ToggleButton: toggle("m.ToggleButton", "pressed", "[aria-pressed]"),
  Select: choice("m.Select", "[role=combobox]"),
  ComboBox: choice("m.ComboBox", "input ~ button"),
  SegmentedButton: segments(
    "m.SegmentedButton",
    () => ({ selectedKey: ENTRY, items: choices("m.SegmentedButtonItem") }),
    ({ id }) => id,
  ),
  Slider: slider,
  "dragged Slider": draggedSlider(),
  "number Input for a refused text": refused,
  "Input with suggestions": suggestion,
  MultiComboBox: severalChoices,
  MultiInput: text("m.MultiInput"),
  "DatePicker with its calendar": pickedDay(),
  RadioButtonGroup: radios,
  RatingIndicator: rating,
};
