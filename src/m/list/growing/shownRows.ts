import type { Group } from "../../../base/ManagedObject";
import type { DiffStep } from "../../../kit/arrayDiff";
import type Context from "../../../model/Context";
import type ListItemBase from "../items/ListItemBase";

/** An entry of the items binding, as it was at the time of an update. */
export interface Entry {
  context: Context;
  /** What stays the same when the entry is edited or moved. A plain value has none. */
  identity: unknown;
  group?: Group;
  row?: ListItemBase;
}

/** For each entry of an update, the row that it keeps, if any. */
export type KeptRows = (ListItemBase | undefined)[];

export interface Clues {
  /** The binding's steps from the former entries to the new ones. They count an edit as a delete and an insert. */
  diff?: readonly DiffStep[];
  /** Whether a row shows changes of its entry by itself. */
  followsEntry: (row: ListItemBase) => boolean;
  /** A row that stays also when its entry was replaced, at the same path, by another value or an edited copy. */
  editedRow?: ListItemBase;
}

/** Gives each entry the row that has shown it so far, or else one that has shown an equal entry. */
export function matchRows(former: readonly Entry[], entries: readonly Entry[], clues: Clues): KeptRows {
  const kept: KeptRows = entries.map(() => undefined);
  const free = new Set(former.map(({ row }) => row));
  const keep = (index: number, row: ListItemBase | undefined) => {
    if (index in kept && !kept[index] && free.delete(row)) kept[index] = row;
  };

  const following = former.filter(({ identity, row }) => identity && row && clues.followsEntry(row));
  const rowsByIdentity = new Map(following.reverse().map(({ identity, row }) => [identity, row]));
  entries.forEach(({ identity }, index) => keep(index, rowsByIdentity.get(identity)));

  if (clues.diff) applySteps(former, clues.diff).forEach((entry, index) => keep(index, entry?.row));

  const edited = clues.editedRow && former.find(({ row }) => row === clues.editedRow);
  const position = entries.findIndex(({ context }) => context === edited?.context);
  keep(position, edited?.row);
  return kept;
}

/** An insert leaves a gap. */
function applySteps(entries: readonly Entry[], steps: readonly DiffStep[]): (Entry | undefined)[] {
  const result: (Entry | undefined)[] = [...entries];
  for (const { type, index } of steps) {
    if (type === "insert") result.splice(index, 0, undefined);
    else result.splice(index, 1);
  }
  return result;
}

/** Gives up the rows that change sides with the anchor, so that the anchor stays in the page even if its entry moves. */
export function keepAround(anchor: ListItemBase | undefined, rows: readonly ListItemBase[], kept: KeptRows): KeptRows {
  if (!anchor || !kept.includes(anchor)) return kept;
  const above = new Set(rows.slice(0, rows.indexOf(anchor)));
  const position = kept.indexOf(anchor);
  return kept.map((row, index) => (row && above.has(row) === index < position ? row : undefined));
}
