// The fields of the uploader's form.

import Device from "../../kit/Device";
import { isSafeUrl } from "../../kit/urlSafety";
import type FileUploader from "./FileUploader";
import type FileUploaderParameter from "./FileUploaderParameter";
import { hasFileAccess, hasOldFileInput } from "./platform";

export interface Pair {
  name: string;
  value: string;
}

export const pairOf = (parameter: FileUploaderParameter): Pair => ({
  name: parameter.getName(),
  value: parameter.getValue(),
});

/**
 * The `multiple` property alone does not decide: with an old file input the answer stays false,
 * and the field name then gets no brackets.
 */
export const takesSeveralFiles = (uploader: FileUploader): boolean => uploader.getMultiple() && !hasOldFileInput();

const baseName = (uploader: FileUploader) => uploader.getName() || uploader.getId();

/**
 * An uploader named "doc" posts its files as "doc[]" when it takes several and as "doc" when it
 * takes one. Without a name its id serves.
 */
export const fileFieldName = (uploader: FileUploader): string =>
  baseName(uploader) + (takesSeveralFiles(uploader) ? "[]" : "");

export const dataField = (uploader: FileUploader): Pair => ({
  name: `${baseName(uploader)}-data`,
  value: uploader.getAdditionalData(),
});

export function createFileInput(uploader: FileUploader): HTMLInputElement {
  const input = document.createElement("input");
  Object.assign(input, { type: "file", name: fileFieldName(uploader), id: `${uploader.getId()}-fu` });
  if (!hasOldFileInput()) input.tabIndex = -1;
  if (!hasOldFileInput() || Device.browser.version === 9) input.size = 1;
  return input;
}

/** Brings the file input's attributes in line with the properties. No rendering does that, since the input is kept. */
export function updateFileInput(uploader: FileUploader, input: HTMLInputElement): void {
  // Undefined stands for an attribute to remove, while an empty string still sets it, as
  // `multiple` needs: a boolean attribute counts by its presence.
  const attributes = {
    name: fileFieldName(uploader),
    title: uploader.getTooltip_AsString() || uploader.getValue() || undefined,
    disabled: uploader.getEnabled() ? undefined : "disabled",
    multiple: takesSeveralFiles(uploader) ? "" : undefined,
    accept: hasFileAccess() ? uploader.getMimeType()?.join(",") : undefined,
    "aria-label": uploader.getButtonText().trim() || uploader.getBrowseText(),
  };
  for (const [name, value] of Object.entries(attributes)) {
    if (value === undefined) input.removeAttribute(name);
    else input.setAttribute(name, value);
  }
}

/** Posts the form with the present address and parameters, which may be newer than the last rendering. */
export function submitForm(uploader: FileUploader, form: HTMLFormElement): void {
  // Throws before the form is touched, so callers must be ready for an error instead of a post.
  if (!isSafeUrl(uploader.getUploadUrl())) throw new Error("The upload address could run script.");
  form.setAttribute("action", uploader.getUploadUrl());

  // Needs a rendered uploader, as the field is looked up in the DOM. Name and value are both
  // renewed, since either property may have changed.
  const data = Object.assign(uploader.getDomRef<HTMLInputElement>("fu_data")!, dataField(uploader));
  // The siblings after the data field are the parameters of an earlier rendering or post. Leaving
  // them would send those twice. Whatever must survive, such as `_charset_`, has to stand before
  // the data field.
  while (data.nextSibling) data.nextSibling.remove();
  data.after(...uploader.getParameters().map((parameter) => hiddenInput(pairOf(parameter))));

  // A parameter named "submit" hides the form's own method.
  HTMLFormElement.prototype.submit.call(form);
}

/**
 * The type is assigned before the value, because a text input, which is what a new element is,
 * strips line breaks from its value and a hidden one keeps them.
 */
function hiddenInput(pair: Pair): HTMLInputElement {
  return Object.assign(document.createElement("input"), { type: "hidden" }, pair);
}
