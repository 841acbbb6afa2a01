import { log } from "../../kit/log";
import type Column from "../table/Column";

/** What a user can choose about a column. */
export interface ColumnState {
  id: string;
  visible: boolean;
  order: number;
}

/** A column as the dialog lists it. */
export interface ColumnEntry extends ColumnState {
  text: string;
  group?: unknown;
}

/**
 * Returns `current` with the visibility and in the order that `wanted` gives. That may be older than the table: columns
 * that it does not know come last, and those that only it knows are dropped.
 */
export function adoptStates<State extends ColumnState>(current: State[], wanted: Partial<ColumnState>[]): State[] {
  const byId = new Map(wanted.map((state, position) => [state.id, { ...state, order: state.order ?? position }]));
  const rankOf = ({ id }: State) => byId.get(id)?.order ?? Number.MAX_SAFE_INTEGER;
  return current
    .toSorted((a, b) => rankOf(a) - rankOf(b))
    .map((state, order) => ({ ...state, order, visible: Boolean(byId.get(state.id)?.visible ?? state.visible) }));
}

export function captionFromHeader(column: Column): string {
  const header = column.getHeader();
  const caption = ["text", "title"]
    .map((name) => header?.getMetadata().hasProperty(name) && header.getProperty<string>(name))
    .find(Boolean);
  if (caption) return caption;
  log.warning(`The header of ${column.toString()} has neither a text nor a title, so its id serves as its caption`);
  return column.getId();
}
