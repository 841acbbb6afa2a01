// The fields and choice controls that a person works with, and how.

import type Control from "../../src/core/Control";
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
  /** What the record holds after the last act. A function tells it then, by the looks of the field. */
  value: unknown;
}

const ENTRY = { path: "entry" };

function text(className: string, settings: object = {}, valueOf = (count: number) => `new ${count}`): Field {
  return {
    isText: true,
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

const choices = (className: string, key = "key") => ({
  path: "/choices",
  templateShareable: false,
  template: make(className, { [key]: "{id}", text: "{name}" }),
});

/** Chooses from a list that opens at the field. */
function choice(className: string, opener: string, settings: object = {}): Field {
  return {
    hasChoices: true,
    make: () => make(className, { selectedKey: ENTRY, items: choices("ui.core.Item"), ...settings }),
    initial: () => "id0",
    enter: (person, { choice: { id, name } }) => ({
      value: id,
      acts:
        person.habits.device === "keys"
          ? [
              ...person.enterField(opener),
              person.keyUntil(["ArrowDown", "ArrowUp"], () => shows(person, name), `it shows ${name}`),
            ]
          : [...person.pressField(opener), ...person.pressOption(name)],
    }),
  };
}

const shows = (person: Person, text: string) =>
  !!person.find(byText(text)) || (document.activeElement as HTMLInputElement).value === text;

/** Chooses by pressing one of the texts that the field consists of. */
const segments = (className: string, settings: () => object, valueOf: (entry: Entry) => unknown): Field => ({
  make: () => make(className, settings()),
  hasChoices: true,
  initial: () => valueOf({ id: "id0", name: "", note: "" }),
  enter: (person, { choice: entry }) => ({ value: valueOf(entry), acts: person.pressText(entry.name) }),
});

const slider: Field = {
  make: () => make("m.Slider", { value: ENTRY, width: "10rem" }),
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
  RatingIndicator: rating,
};
