import Device from "../../kit/Device";
import type Popover from "../popover/Popover";
import { decoratePopover, type PickerPopover } from "../shared/picker";
import type Select from "./Select";

export interface SelectPopover extends PickerPopover {
  _setMinWidth(width: string): void;
  /** Makes the popover as wide as a field of that width, or wider if the items need it. */
  _setWidth(width: string): void;
}

/** How wide the list below a narrow field may get. */
const LIST_WIDTH = "16rem";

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
          const maxWidth = select.getAutoAdjustWidth() ? "" : `max(${width}, ${LIST_WIDTH})`;
          popover.$().css({ width: "auto", minWidth: width, maxWidth });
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
