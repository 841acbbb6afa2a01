import Device from "../../../kit/Device";
import type ListBase from "../../list/ListBase";
import type Input from "../Input";
import { type Entry, isSelectable, textOf } from "./entries";
import { noteKeyboardChoice } from "./keyboardChoice";

export type Direction = "up" | "down";

interface Move {
  index: number;
  /** The direction in which the search arrived. */
  direction: Direction;
}

/** Selects the entry that is `step` entries away and shows its text in the field. */
export function moveChoice(input: Input, content: ListBase, direction: Direction, step: number): void {
  const entries = content._peekAggregation<Entry>("items");
  const move = findMove(entries, input._iPopupListSelectedIndex, direction, step);
  if (!move) return;

  const entry = entries[move.index].setSelected(true);
  if (Device.system.desktop && !input._bUseDialog) scrollToEdge(input, entry, move.direction);
  noteKeyboardChoice(input, move.index);
  input.updateDomValue(textOf(input, entry))._doSelect();
}

function findMove(entries: readonly Entry[], from: number, direction: Direction, step: number): Move | undefined {
  const search = (start: number, towards: Direction): Move | undefined => {
    for (let index = start; index in entries; index += towards === "up" ? -1 : 1) {
      if (isSelectable(entries[index])) return { index, direction: towards };
    }
    return undefined;
  };

  if (from < 0) return search(0, "down");
  const end = direction === "up" ? 0 : entries.length - 1;
  if (from === end) return undefined;
  if (step > Math.abs(end - from)) return search(end, direction === "up" ? "down" : "up");
  return search(direction === "up" ? from - step : from + step, direction);
}

/** Scrolls the entry to the popover's edge. The page does not scroll, or the field would move away from the popover. */
function scrollToEdge(input: Input, entry: Entry, direction: Direction): void {
  const [pane, node] = [input._oSuggestionPopup?.getDomRef("cont"), entry.getDomRef()];
  const edge = direction === "up" ? "top" : "bottom";
  if (pane && node) pane.scrollTop += node.getBoundingClientRect()[edge] - pane.getBoundingClientRect()[edge];
}
