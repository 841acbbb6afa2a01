import type { EventDelegate } from "../../../core/Element";
import type { ControlEvent } from "../../../kit/events";
import type ListItemBase from "../../list/items/ListItemBase";
import type MultiComboBox from "../MultiComboBox";

/** Makes the delegate that keeps Enter from deselecting a row. It must run before the row's own handlers. */
export function createEnterDelegate(): EventDelegate {
  return {
    onqelenter(this: ListItemBase, event: ControlEvent) {
      if (this.getSelected()) event.setMarked();
    },
  };
}

/** Makes the delegate for the keys that lead from a row of the list back to the field. */
export function createLeavingDelegate(box: MultiComboBox, row: ListItemBase): EventDelegate {
  const leave = (event: ControlEvent) => {
    event.setMarked();
    event.stopPropagation();
    box.focus();
  };
  /** The browser goes on from the field. */
  const tabOut = (event: ControlEvent) => {
    leave(event);
    box.close();
  };
  const close = (event: ControlEvent) => {
    event.preventDefault();
    tabOut(event);
  };
  return {
    onqeltabnext: tabOut,
    onqeltabprevious: tabOut,
    onqelshow: close,
    onqelhide: close,
    onqelup(event: ControlEvent) {
      if (box.getPickerType() !== "Popover" || row !== box.getListItem(box.getSelectableItems().at(0))) return;
      event.preventDefault();
      leave(event);
    },
  };
}
