/*
 * Shows buttons across their types, contents, widths and densities. Scenes are functions that
 * create their buttons when called, so no control is shared between two scenes.
 */
import Button from "../../../src/m/button/Button";
import ToggleButton from "../../../src/m/button/ToggleButton";
import { ButtonType } from "../../../src/m/enums";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * Taken from the enum itself, so a type added there turns up in the scenes without a change here.
 */
const TYPES = Object.values(ButtonType);
/**
 * A fixed choice of types for toggle buttons. Each appears unpressed and then pressed, which makes
 * ten buttons, the five unpressed ones first.
 */
const TOGGLE_TYPES = ["Default", "Emphasized", "Accept", "Reject", "Transparent"] as const;

export default {
  Types: () => TYPES.map((type) => new Button({ type, text: type })),

  Disabled: () => TYPES.map((type) => new Button({ type, text: type, enabled: false })),

  // Buttons without a text carry a tooltip, which is the only wording they have.
  Icons: () => [
    new Button({ text: "Edit", icon: "qel-icon://edit", type: "Emphasized" }),
    new Button({ text: "Next", icon: "qel-icon://navigation-right-arrow", iconFirst: false }),
    new Button({ text: "Image", icon: picture() }),
    new Button({ tooltip: "Add", icon: "qel-icon://add" }),
    new Button({ tooltip: "Delete", icon: "qel-icon://delete", type: "Reject" }),
    new Button({ tooltip: "Search", icon: "qel-icon://search", type: "Transparent" }),
  ],

  Back: () => [
    new Button({ type: "Back", tooltip: "Back" }),
    new Button({ type: "Back", tooltip: "Home", icon: "qel-icon://home" }),
    new Button({ type: "Back", text: "Home", icon: "qel-icon://home" }),
    new Button({ type: "Back", text: "Home", icon: "qel-icon://home", iconFirst: false }),
  ],

  // One button fills its container; the other is narrower than its text needs, which shows how the
  // text is cut.
  Widths: () => [
    new Button({ text: "New Todo Item", width: "100%" }),
    new Button({ text: "A text too long for its button", icon: "qel-icon://save", width: "11rem" }),
  ],

  "Toggle buttons": () =>
    [false, true].flatMap((pressed) => TOGGLE_TYPES.map((type) => new ToggleButton({ type, text: type, pressed }))),

  // addStyleClass returns the button, so the mapped array can be handed over as the scene.
  Compact: () =>
    [
      new Button({ text: "Save", type: "Emphasized" }),
      new Button({ text: "Edit", icon: "qel-icon://edit" }),
      new Button({ tooltip: "Add", icon: "qel-icon://add" }),
    ].map((button) => button.addStyleClass("qelUiSizeCompact")),
} satisfies GalleryPage;
