import type Event from "../../base/Event";
import type Control from "../../core/Control";
import type { Label } from "../../core/LabelEnablement";
import { load } from "../../kit/load";
import { getObject } from "../../kit/objects";

export type FormLabel = Label & { setText(text: string): unknown };

/** Where forms get the controls that they make for themselves. A library that has labels and buttons supplies it. */
export interface FormHelper<Button extends Control = Control> {
  /** Whether the arrow keys, Home and End move between the fields. */
  bArrowKeySupport: boolean;
  /** Whether a library that loads later must leave this helper in place. */
  bFinal?: boolean;
  createLabel(text: string): FormLabel;
  createButton(id: string, press: (event: Event) => void, listener?: object): Button;
  setButtonContent(button: Button, text: string, tooltip: string, icon?: string, hoverIcon?: string): void;
  /** Returns a style class for the form's root. */
  addFormClass(): string | undefined;
}

/** Returns the current helper. Call it at every use, since a library or the application may replace the helper. */
export function getFormHelper(): FormHelper {
  return getObject<FormHelper>("qel.ui.layout.form.FormHelper")!;
}

function mobileHelper(): FormHelper {
  load("qel/m/library");
  return getFormHelper();
}

/** Serves a page that has not loaded the mobile library: the first use loads it, and its helper takes over. */
export const standInHelper: FormHelper = {
  bArrowKeySupport: false,
  bFinal: false,
  createLabel: (...args) => mobileHelper().createLabel(...args),
  createButton: (...args) => mobileHelper().createButton(...args),
  setButtonContent: (...args) => mobileHelper().setButtonContent(...args),
  addFormClass: () => mobileHelper().addFormClass(),
};
