/*
 * Shows the input field in its static looks and in three that need an action after rendering.
 * Static scenes only return controls. The others pass two functions to screen: one builds the
 * input, the other receives it and focuses it or opens its suggestions.
 */
import ListItem from "../../../src/core/items/ListItem";
import Input from "../../../src/m/input/Input";
import Column from "../../../src/m/table/Column";
import ColumnListItem from "../../../src/m/table/ColumnListItem";
import Label from "../../../src/m/text/Label";
import Text from "../../../src/m/text/Text";
import { type GalleryPage, screen } from "../scenes";

/**
 * Each name starts with "A", the letter that suggest types, so a match on the beginning of the
 * name keeps all three rows.
 */
const FRUITS = [
  ["Apple", "Italy"],
  ["Apricot", "Turkey"],
  ["Avocado", "Mexico"],
];

const placeholder = "Fruit";

async function suggest(input: Input): Promise<void> {
  // The listener is attached before anything is typed, so the opening cannot slip past it. The
  // input must already have its popup here, since the promise resolves only through that event.
  const opened = new Promise((resolve) => input._oSuggestionPopup?.attachEvent("afterOpen", resolve));
  input.focus();
  // Setting the value through jQuery fires no event of its own, so the input event is triggered by
  // hand to make the control notice the text.
  input.$("inner").val("A").trigger("input").trigger("click");
  await opened;
}

export default {
  Fields: () => [
    new Input({ placeholder }),
    new Input({ placeholder: "Password", type: "Password", value: "secret", width: "10rem" }),
    new Input({ placeholder, value: "Read-only", editable: false, width: "10rem" }),
    new Input({ placeholder, value: "Disabled", enabled: false, width: "10rem" }),
  ],

  "Value states": () =>
    (["Success", "Warning", "Error"] as const).map(
      (valueState) => new Input({ placeholder, valueState, value: valueState, width: "10rem" }),
    ),

  "Value help and description": () => [
    new Input({ placeholder: "Weight", value: "12.5", textAlign: "End", description: "kilograms" }),
    ...["", "from the orchard"].flatMap((description) => {
      // Label and input come back as a pair that flatMap flattens, so two descriptions give four
      // controls in a row.
      const label = new Label({ text: placeholder });
      const input = new Input({ value: "Apple", showValueHelp: true, description, ariaLabelledBy: label });
      return [label, input];
    }),
  ],

  Compact: () => new Input({ placeholder, width: "12rem" }).addStyleClass("qelUiSizeCompact"),

  "State message": screen(
    () => new Input({ placeholder, value: "Stone", valueState: "Error", valueStateText: "A stone is not a fruit." }),
    (input) => input.focus(),
  ),

  Suggestions: screen(() => {
    const suggestionItems = FRUITS.map(([text, additionalText]) => new ListItem({ text, additionalText }));
    return new Input({ placeholder, showSuggestion: true, suggestionItems });
  }, suggest),

  "Tabular suggestions": screen(() => {
    const suggestionColumns = ["Fruit", "Origin"].map((text) => new Column({ header: new Label({ text }) }));
    // Cells follow the order of the columns above: "Apple" lands under "Fruit" and "Italy" under
    // "Origin".
    const suggestionRows = FRUITS.map(
      (texts) => new ColumnListItem({ cells: texts.map((text) => new Text({ text })) }),
    );
    return new Input({ placeholder, showSuggestion: true, suggestionColumns, suggestionRows });
  }, suggest),
} satisfies GalleryPage;
