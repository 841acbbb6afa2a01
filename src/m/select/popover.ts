import Device from "../../kit/Device";
import type Popover from "../popover/Popover";
import { decoratePopover, type PickerPopover } from "../shared/picker";
import { toRem } from "../shared/sizes";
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
  let isAsWideAsField = false;

  const picker: SelectPopover = Object.assign(
    decoratePopover(popover, () => select),
    {
      _setMinWidth(width: string) {
        popover.$().css("min-width", width);
      },

      _setWidth(width: string) {
        isAsWideAsField = true;
        if (Device.system.desktop || Device.system.tablet) {
          const maxWidth = select.getAutoAdjustWidth() ? "" : `max(${width}, ${LIST_WIDTH})`;
          popover.$().css({ width: "auto", minWidth: width, maxWidth });
        }
        if (select.getType() !== "IconOnly") picker._setMinWidth(width);
      },

      /** Sets the width again, since every positioning starts by clearing it, and the field may have got narrower. */
      _clearCSSStyles() {
        clearStyles();
        if (isAsWideAsField) picker._setWidth(toRem(select.$().outerWidth() ?? 0));
      },
    },
  );
  return picker;
}
