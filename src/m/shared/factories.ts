// The layout and unified libraries have no labels, buttons or text fields of their own, and ask these factories for them.

import { load } from "../../kit/load";
import { getObject, setObject } from "../../kit/objects";
import type { FormHelper } from "../../layout/form/formHelper";
import type { FileUploaderHelper } from "../../unified/shared/fileUploaderHelper";
import type Button from "../button/Button";
import type Input from "../input/Input";

const formHelper: FormHelper<Button> = {
  // Mobile fields need the arrow keys, Home and End themselves.
  bArrowKeySupport: false,
  bFinal: true,

  createLabel: (text) => new (load("qel/m/Label"))().setText(text),

  createButton(id, press, listener) {
    const button = new (load("qel/m/Button"))(id, { type: "Transparent", iconDensityAware: false });
    return button.attachPress(press, listener).addDelegate({
      onmouseover: () => button._showActiveIcon(true),
      onmouseout: () => button._showActiveIcon(false),
    });
  },

  setButtonContent(button, text, tooltip, icon, hoverIcon) {
    button.setText(text).setTooltip(tooltip).setIcon(icon).setActiveIcon(hoverIcon);
  },

  addFormClass: () => "qelUiFormM",
};

const fileUploaderHelper: FileUploaderHelper<Input> = {
  bFinal: true,

  createTextField: (id) => new (load("qel/m/Input"))(id, { editable: false }),

  // The uploader has the width, and the field fills what the button leaves of it.
  setTextFieldContent: (field) => void field.setWidth("100%"),

  createButton: () => new (load("qel/m/Button"))(),
};

function install(name: string, helper: object): void {
  if (!getObject<{ bFinal?: boolean }>(name)?.bFinal) setObject(name, helper);
}

/** Gives the layout and unified libraries their factories, whether they are loaded before this library or after it. */
export function installFactories(): void {
  install("qel.ui.layout.form.FormHelper", formHelper);
  install("qel.ui.unified.FileUploaderHelper", fileUploaderHelper);
}
