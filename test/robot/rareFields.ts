// Fields and choice controls that few applications have in each record.

import type FeedInput from "../../src/m/feed/FeedInput";
import type JSONModel from "../../src/model/json/JSONModel";
import { choice, choices, ENTRY, type Field, FIELDS, segments, text } from "./fields";
import { make } from "./make";

/**
 * The remainder keeps the first day within 10 to 18 and the last within 20 to 28, so both are
 * valid and ten days apart. A count of 12 gives 12 % 9 = 3, hence "2026/03/13 - 2026/03/23".
 */
const period = (count: number) => `2026/03/${10 + (count % 9)} - 2026/03/${20 + (count % 9)}`;
const PERIOD = { value: ENTRY, displayFormat: "yyyy/MM/dd" };

const pickedPeriod: Field = {
  isReporting: true,
  make: () => make("m.DateRangeSelection", PERIOD),
  initial: period,
  // A count of 3 presses 17 and then 26. These periods span nine days, so they never equal an
  // initial one, which spans ten. The count may not exceed 8, or the last day would lie beyond
  // March 31.
  enter: (person, { count }) => ({
    value: `2026/03/${14 + count} - 2026/03/${23 + count}`,
    acts: [
      ...person.withPointer().pressField("input + div [role=img]"),
      ...person.pressAlone(String(14 + count)),
      ...person.pressAlone(String(23 + count)),
    ],
  }),
};

/** The application stores what is posted. */
const posted: Field = {
  make: () =>
    make("m.FeedInput", {
      post: (event: { getSource(): FeedInput; getParameter(name: "value"): string }) => {
        // The value is not bound here, so the handler writes it into the record itself, found
        // through the context of the control that posted.
        const context = event.getSource().getBindingContext()!;
        (context.getModel() as JSONModel).setProperty("entry", event.getParameter("value"), context);
      },
    }),
  initial: (position) => `old ${position}`,
  // With a count of 2, "new 52" is typed. Nothing is stored until the button is pressed, so that
  // act has to come last.
  enter(person, { count }) {
    const value = `new ${count + 50}`;
    return { value, acts: [...person.enterField("textarea"), ...person.type(value), ...person.pressField("button")] };
  },
};

/** Two buttons, the first of which is bound. */
const yesOrNo: Field = {
  make: () =>
    make("m.HBox", {
      items: [
        make("m.RadioButton", { text: "Yes", groupName: "{id}", selected: ENTRY }),
        make("m.RadioButton", { text: "No", groupName: "{id}" }),
      ],
    }),
  initial: () => false,
  // Presses whichever button turns the present value around. "No" is not bound, so false reaches
  // the record only because choosing "No" deselects "Yes".
  enter: (person, { present }) => ({ value: !present, acts: person.pressText(present ? "No" : "Yes") }),
};

/**
 * Only the making differs. How a value is entered and checked is taken over from the plain input
 * with suggestions.
 */
const tabularSuggestion: Field = {
  ...FIELDS["Input with suggestions"],
  // The path is absolute, so the fields of all records suggest from one list. The two columns
  // match the two cells of each row.
  make: () =>
    make("m.Input", {
      value: ENTRY,
      showSuggestion: true,
      suggestionColumns: [make("m.Column"), make("m.Column")],
      suggestionRows: {
        path: "/choices",
        templateShareable: false,
        template: make("m.ColumnListItem", {
          cells: [make("m.Text", { text: "{name}" }), make("m.Text", { text: "{id}" })],
        }),
      },
    }),
};

/**
 * A function, so that each call makes a button of its own. Within one call, the same button goes
 * into both settings.
 */
const withButton = () => {
  const button = make("m.Button", { text: "New" });
  return { dependents: button, buttons: button };
};

export const RARE_FIELDS: Record<string, Field> = {
  DateRangeSelection: text("m.DateRangeSelection", PERIOD, period),
  "DateRangeSelection with its calendar": pickedPeriod,
  FeedInput: { ...text("m.FeedInput"), isReporting: false },
  "FeedInput that posts": posted,
  SelectList: segments(
    "m.SelectList",
    () => ({ selectedKey: ENTRY, items: choices("ui.core.Item") }),
    ({ id }) => id,
  ),
  ActionSelect: choice("m.ActionSelect", "[role=combobox]", withButton),
  RadioButton: yesOrNo,
  "Input with tabular suggestions": tabularSuggestion,
};
