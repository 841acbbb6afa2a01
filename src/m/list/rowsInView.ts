import { owningControl } from "../../kit/dom";
import type ListBinding from "../../model/ListBinding";
import { noteFormerView } from "../../platform/gestures/secondTap";
import type ListBase from "./ListBase";
import { getHeldEntries } from "./selection";
import { findItem } from "./swipe";

/** Notes where each entry stands, before an update moves them. A press that is on its way to one must not reach another. */
export function noteRowsInView(list: ListBase): void {
  const findEntries = getHeldEntries(list);
  if (!findEntries) return;
  const model = list.getBindingInfo("items")?.model;

  noteFormerView(list, () =>
    list.getItems().flatMap((row) => {
      const box = row.getDomRef()?.getBoundingClientRect();
      const path = row.getBindingContextPath(model);
      if (!box || !path || box.bottom < 0 || box.top > innerHeight) return [];

      const isSame = (node: Element) => {
        const [row, binding] = [findItem(list, owningControl(node)), list.getBinding<ListBinding>("items")];
        // What lies over the list was seen before, but a button below it may have moved up.
        if (!row) return !list.getDomRef()?.parentElement?.contains(node);
        return !!binding && row.getBindingContextPath(model) === findEntries(binding)(path);
      };
      return [{ box, isSame }];
    }),
  );
}
