// The fields and choice controls that a person works with, and how.

import type Control from "../../src/core/Control";
import { make } from "./make";
import type { Act, Person } from "./person";

export interface Field {
  /** Makes the control, with its value bound to `{entry}`. */
  make(): Control;
  /** What a record holds at first. */
  initial(position: number): unknown;
  /** What the person enters, and how. Each act takes one moment. */
  enter(person: Person, count: number, present: unknown): { value: unknown; acts: Act[] };
  /** Whether leaving the field stores the entry, or the last act has done so. */
  isText?: boolean;
}

const bound = { path: "entry" };

function text(className: string, settings: object = {}, selector = "input, textarea"): Field {
  return {
    isText: true,
    make: () => make(className, { value: bound, ...settings }),
    initial: (position) => `old ${position}`,
    enter(person, count) {
      const value = `new ${count}`;
      return { value, acts: [...person.click(selector), ...person.type(value)] };
    },
  };
}

/** A number with a decimal point or comma, as the language has it. */
const number: Field = {
  isText: true,
  make: () => make("m.Input", { value: { ...bound, type: new (make.classOf("ui.model.type.Float"))() } }),
  initial: (position) => position + 0.5,
  enter(person, count) {
    const acts = [...person.click("input"), ...person.type(person.language === "de" ? `${count},25` : `${count}.25`)];
    return { value: count + 0.25, acts };
  },
};

const toggle = (className: string, property: string, selector: string): Field => ({
  make: () => make(className, { [property]: bound }),
  initial: () => false,
  enter: (person, _count, present) => ({ value: !present, acts: person.click(selector) }),
});

const COLOURS = ["Red", "Green", "Blue"];
const items = () => COLOURS.map((name) => make("ui.core.Item", { key: name.toLowerCase(), text: name }));

const pickColour: Pick<Field, "initial" | "enter"> = {
  initial: () => "red",
  enter(person, count) {
    const name = COLOURS[1 + (count % 2)];
    return { value: name.toLowerCase(), acts: [...person.click("[role=combobox]"), ...person.clickOption(name)] };
  },
};

export const FIELDS: Record<string, Field> = {
  Input: text("m.Input"),
  "live Input": text("m.Input", { valueLiveUpdate: true }),
  TextArea: text("m.TextArea"),
  SearchField: text("m.SearchField"),
  "number Input": number,
  CheckBox: toggle("m.CheckBox", "selected", "[role=checkbox]"),
  Switch: toggle("m.Switch", "state", "[role=checkbox], [role=switch]"),
  ToggleButton: toggle("m.ToggleButton", "pressed", "[aria-pressed]"),
  Select: { make: () => make("m.Select", { selectedKey: bound, items: items() }), ...pickColour },
};
