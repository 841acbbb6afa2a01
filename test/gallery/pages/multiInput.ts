/*
 * Shows the multi input with various numbers of tokens, in several states and expanded. One helper
 * fills the inputs and another pairs each with a visible label. The expanded scene uses an
 * invisible label instead and opens the input by triggering events on its inner element.
 */
import type { SettingsOf } from "../../../src/base/classes";
import InvisibleText from "../../../src/core/invisibleText/InvisibleText";
import MultiInput from "../../../src/m/multiInput/MultiInput";
import Label from "../../../src/m/text/Label";
import Token from "../../../src/m/token/Token";
import { type GalleryPage, screen } from "../scenes";

const FRUITS = ["Apple", "Banana", "Cherry", "Damson", "Elderberry", "Fig", "Gooseberry"];

/**
 * Takes the first fruits of the list: 2 gives "Apple" and "Banana", 0 gives no tokens, and more
 * than seven would still give seven. The settings are spread last and can replace the placeholder
 * or the tokens.
 */
function basket(count: number, settings: SettingsOf<"qel.m.MultiInput"> = {}): MultiInput {
  const tokens = FRUITS.slice(0, count).map((text) => new Token({ text }));
  return new MultiInput({ placeholder: "Fruits", tokens, ...settings });
}

const labelled = (text: string, input: MultiInput) => [new Label({ text, labelFor: input }), input];

export default {
  Filled: () => [
    ...labelled("Empty", basket(0)),
    ...labelled("With text", basket(2, { value: "Cher", showValueHelp: false })),
    ...labelled("Collapsed", basket(7, { enableMultiLineMode: true })),
    ...labelled("More than fits", basket(7, { width: "20rem" })),
  ],

  States: () => [
    ...labelled("Read-only", basket(2, { editable: false })),
    ...labelled("Error", basket(2, { valueState: "Error", description: "per day" })),
    ...labelled("Compact", basket(2).addStyleClass("qelUiSizeCompact")),
  ],

  Expanded: screen(
    () => {
      const input = basket(7, { enableMultiLineMode: true, width: "20rem" });
      const label = new InvisibleText({ text: "Fruits" }).toStatic();
      // The invisible label is not returned with the scene, so it is made a dependent of the input
      // and shares its life. Both calls return the input.
      return input.addDependent(label).addAriaLabelledBy(label);
    },
    (input) => input.$("inner").trigger("focus").trigger("tap"),
  ),
} satisfies GalleryPage;
