import type Control from "../../core/Control";
import { getObject } from "../../kit/objects";

/** Where a file uploader gets its text field and its button. A library that has such controls supplies it. */
export interface FileUploaderHelper<Field extends Control = Control> {
  /** Whether a library that loads later must leave this helper in place. */
  bFinal: boolean;
  createTextField(id: string): Field;
  /** Prepares the field for an uploader of the given width. */
  setTextFieldContent(field: Field, width: string): void;
  createButton(): Control;
}

/** Returns the current helper. Call it at every use, since a library or the application may replace the helper. */
export function getFileUploaderHelper(): FileUploaderHelper {
  return getObject<FileUploaderHelper>("qel.ui.unified.FileUploaderHelper")!;
}

const unavailable = (control: string) => (): never => {
  throw new Error(`no ${control} control available!`);
};

export const standInHelper: FileUploaderHelper = {
  createTextField: unavailable("TextField"),
  setTextFieldContent: unavailable("TextField"),
  createButton: unavailable("Button"),
  bFinal: false,
};
