import { declareClass, published } from "../../../base/classes";
import type { ControlEvent } from "../../../kit/events";
import { ListMode, ListType } from "../../enums";
import ListItemBase from "./ListItemBase";

/** A command among the rows of a list. Like a button, it is pressed and never selected. */
@published
export default class ActionListItem extends declareClass(ListItemBase, "qel.m.ActionListItem", {
  library: "qel.m",
  properties: {
    text: { type: "string", group: "Misc", defaultValue: null },
  },
}) {
  override init(): void {
    this.setType(ListType.Active);
    super.init();
  }

  override getMode(): ListMode {
    return ListMode.None;
  }

  override onqelspace(event: ControlEvent): void {
    super.onqelenter(event);
  }
}
