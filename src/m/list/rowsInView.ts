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
        const root = list.getDomRef();
        // A popup lies over the list, also that of a row, but a button below may have moved up.
        if (!root?.contains(node)) return !root?.parentElement?.contains(node);
        const [present, binding] = [findItem(list, owningControl(node)), list.getBinding<ListBinding>("items")];
        return !!binding && present?.getBindingContextPath(model) === findEntries(binding)(path);
      };
      return [{ box, isSame }];
    }),
  );
}
