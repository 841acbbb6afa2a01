import { declareClass, isA, published } from "../../../base/classes";
import { ListMode } from "../../enums";
import type Table from "../../table/Table";
import ListItemBase from "./ListItemBase";

/** The row that stands before the items of a group. It is never selected and shows no counter. */
@published
export default class GroupHeaderListItem extends declareClass(ListItemBase, "qel.m.GroupHeaderListItem", {
  library: "qel.m",
  properties: {
    title: { type: "string", group: "Data", defaultValue: null },
    /** The group's size, shown in brackets after the title. */
    count: { type: "string", group: "Data", defaultValue: null },
    /** Whether the title is shown in capital letters. */
    upperCase: { type: "boolean", group: "Appearance", defaultValue: true },
    titleTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
}) {
  override getMode(): ListMode {
    return ListMode.None;
  }

  /** Returns true, since equal cell values are not merged across a header. */
  shouldClearLastValue(): boolean {
    return true;
  }

  getTable(): Table | undefined {
    const parent = this.getParent();
    return isA(parent, "qel.m.Table") ? parent : undefined;
  }

  override onBeforeRendering(): void {
    for (const column of this.getTable()?.getColumns() ?? []) column.clearLastValue();
  }
}
