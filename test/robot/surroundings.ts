// What may stand around a person's screen.

import type Control from "../../src/core/Control";
import type Dialog from "../../src/m/dialog/Dialog";
import { make } from "./make";

/**
 * Without open, the content belongs to the page from the start. With it, the content sits in a
 * popup that has to be opened first.
 */
export interface Surrounding {
  root: Control;
  open?(): void;
}

/**
 * The content is spread in last, so it wins over a content given in the settings.
 */
const inside =
  (className: string, settings: object = {}) =>
  (content: Control[]): Surrounding => ({ root: make(className, { ...settings, content }) });

function inPopup(className: string) {
  return (content: Control[]): Surrounding => behindButton(make(className, { title: "Popup", content }));
}

/** A popup and the button that opens it. */
export function behindButton(control: Control): Surrounding {
  const popup = control as Dialog & { openBy?(opener: Control): void };
  // The popup hangs below the button, so a walk down from root, such as that of replaceModel,
  // reaches it too.
  const root = make("m.Button", { text: "Open", dependents: popup });
  const open = () => {
    // A popover needs an opener to stand beside. A dialog has no openBy and opens by itself.
    if (popup.openBy) popup.openBy(root);
    else popup.open();
  };
  return { root, open };
}

export const SURROUNDINGS: Record<string, (content: Control[]) => Surrounding> = {
  // A VBox takes its children as items, so inside, which passes content, does not fit here.
  page: (items) => ({ root: make("m.VBox", { items }) }),
  Panel: inside("m.Panel", { headerText: "Panel", expandable: true, expanded: true }),
  tab: (content) => ({
    root: make("m.IconTabBar", { expandable: false, items: make("m.IconTabFilter", { text: "Tab", content }) }),
  }),
  Dialog: inPopup("m.Dialog"),
  Popover: inPopup("m.Popover"),
};
