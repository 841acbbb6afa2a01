import Device from "../../kit/Device";
import type Popover from "../popover/Popover";
import { decoratePopover, type PickerPopover } from "../shared/picker";
import type Select from "./Select";

export interface SelectPopover extends PickerPopover {
  _setMinWidth(width: string): void;
  /** Fits the popover to a field of that width. */
  _setWidth(width: string): void;
}

export function decorateSelectPopover(popover: Popover, select: Select): SelectPopover {
  const clearStyles = popover._clearCSSStyles.bind(popover);
  let fieldWidth: string | undefined;

  const picker: SelectPopover = Object.assign(
    decoratePopover(popover, () => select),
    {
      _setMinWidth(width: string) {
        popover.$().css("min-width", width);
      },

      _setWidth(width: string) {
        fieldWidth = width;
        if (Device.system.desktop || Device.system.tablet) {
          popover.$().css(select.getAutoAdjustWidth() ? { width: "auto", minWidth: width } : { width });
        }
        if (select.getType() !== "IconOnly") picker._setMinWidth(width);
      },

      /** Puts the width back, since every positioning starts by clearing it. */
      _clearCSSStyles() {
        clearStyles();
        if (fieldWidth) picker._setWidth(fieldWidth);
      },
    },
  );
  return picker;
}
