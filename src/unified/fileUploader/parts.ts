// The text field and the button come from another library, so each gets only the settings that it has a setter for.

import { callMethod, hasMethod } from "../../base/managed/members";
import type Control from "../../core/Control";
import { getObject } from "../../kit/objects";
import { getFileUploaderHelper } from "../shared/fileUploaderHelper";
import type FileUploader from "./FileUploader";

/**
 * A method that the part lacks is skipped without an error. Calls run in the order of the entries,
 * and null or undefined values are passed on as they are.
 */
function offer(part: Control, calls: Record<string, unknown>): void {
  for (const [method, value] of Object.entries(calls)) {
    if (hasMethod(part, method)) callMethod(part, method, value);
  }
}

export function labelField({ oFilePath, oBrowse }: FileUploader): void {
  offer(oFilePath, { addAriaLabelledBy: oBrowse });
}

export function updateField(uploader: FileUploader): void {
  getFileUploaderHelper().setTextFieldContent(uploader.oFilePath, uploader.getWidth());
  offer(uploader.oFilePath, {
    setValue: uploader.getValue(),
    setPlaceholder: uploader.getPlaceholder(),
    setValueState: uploader.getValueState(),
    setEnabled: uploader.getEnabled(),
  });
}

/**
 * Pass `hovered` to show the hover icon through `setIcon`; without a hover icon the normal one
 * stays.
 */
export function updateButton(uploader: FileUploader, hovered = false): void {
  const text = uploader.getButtonText();
  const caption = text.trim() ? text : uploader.getBrowseText();
  // True only for a text of nothing but spaces. With an icon, " " shows the icon alone, while ""
  // shows the icon and the browse text.
  const isBlank = text !== "" && text !== caption;
  // Without an icon the button always keeps a text. When the text is dropped, the caption moves to
  // the tooltip.
  const iconOnly = uploader.getIcon() !== "" && (uploader.getIconOnly() || isBlank);
  offer(uploader.oBrowse, {
    setText: iconOnly ? "" : text || caption,
    setTooltip: iconOnly ? caption : null,
    setEnabled: uploader.getEnabled(),
    setIcon: (hovered && uploader.getIconHovered()) || uploader.getIcon(),
    setIconFirst: uploader.getIconFirst(),
    ...(uploader.bMobileLib ? mobileLook(uploader) : classicLook(uploader)),
  });
}

function mobileLook(uploader: FileUploader) {
  const style = uploader.getStyle();
  // Checks own keys, so a style such as "toString" is not taken for a type. If the enum is not
  // there, no style matches and the type is null.
  const isButtonType = Object.hasOwn(getObject<object>("qel.m.ButtonType") ?? {}, style);
  return { setType: isButtonType ? style : null, setActiveIcon: uploader.getIconSelected() };
}

function classicLook(uploader: FileUploader) {
  return {
    setStyle: uploader.getStyle() || null,
    setIconHovered: uploader.getIconHovered(),
    setIconSelected: uploader.getIconSelected(),
  };
}
