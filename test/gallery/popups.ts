import type Control from "../../src/core/Control";
import Button from "../../src/m/button/Button";
import type { Picker } from "../../src/m/shared/picker";
import { type Screen, screen } from "./scenes";

/** A screen with a button that opens a popup, pressed once. It is complete when the popup has fired `afterOpen`. */
export function opened<Popup extends Control>(
  build: () => Popup,
  open: (popup: Popup, opener: Button) => unknown,
): Screen {
  return screen(
    () => {
      const popup = build();
      const opener: Button = new Button({ text: "Open", press: () => open(popup, opener) });
      return opener.addStyleClass("galleryOpener").addDependent(popup);
    },
    (opener) =>
      new Promise<unknown>((resolve) => {
        const [popup] = opener.getDependents();
        if (popup.getMetadata().hasEvent("afterOpen")) popup.attachEvent("afterOpen", resolve);
        else resolve(undefined);
        opener.firePress();
      }),
  );
}

/** A screen with a select or a combo box whose picker has opened. */
export function withOpenPicker(build: () => Control & { getPicker(): Picker | null; open(): unknown }): Screen {
  return screen(
    build,
    (field) =>
      new Promise<unknown>((resolve) => {
        field.getPicker()?.attachEvent("afterOpen", resolve);
        field.open();
      }),
  );
}
