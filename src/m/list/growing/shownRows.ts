import type { default as ManagedObject, Group, ListBindingInfo } from "../../../base/ManagedObject";
import type { DiffStep } from "../../../kit/arrayDiff";
import type { ControlEvent } from "../../../kit/events";
import { equal, isEmptyObject } from "../../../kit/objects";
import type Context from "../../../model/Context";
import type ListBinding from "../../../model/ListBinding";
import type ListItemBase from "../items/ListItemBase";
import type ListBase from "../ListBase";

/** An entry of the items binding, as it was at the time of an update. */
export interface Entry {
  context: Context;
  /** Identifies the entry across edits and moves. Undefined for a plain value, such as a string. */
  identity: unknown;
  group?: Group;
  row?: ListItemBase;
}

/** For each entry of an update, the row that it keeps, if any. */
export type KeptRows = (ListItemBase | undefined)[];

/**
 * Knows which row of a growing list shows which entry, and so which rows the next update can keep. The binding's `diff`
 * cannot tell that alone: it counts an edit as a delete and an insert, and takes equal entries for one another.
 */
export class ShownRows {
  private _aEntries: readonly Entry[] = [];
  private _oBinding?: ListBinding;
  /** The binding's length at the last update. */
  private _iLength?: number;
  private _bSkippedAnswer = false;
  /** The control that has the focus, or is just committing its text as the focus leaves. */
  private _oFocused?: ManagedObject;

  constructor(private readonly _oList: ListBase) {}

  onfocusin(event: ControlEvent): void {
    this._oFocused = event.srcControl;
  }

  onfocusout(): void {
    this._oFocused = undefined;
  }

  /** Notes the entries that the list's items show now. */
  record(entries: readonly Entry[], info: ListBindingInfo | undefined): void {
    const rows = new Map(this._oList.getItems().map((row) => [row.getBindingContext(info?.model), row]));
    this._aEntries = entries.map((entry) => ({ ...entry, row: rows.get(entry.context) }));
    this._oBinding = info?.binding;
    this._iLength = info?.binding?.getLength();
    this._bSkippedAnswer = false;
  }

  /** Notes that an answer of the binding was not shown, so that its next `diff` does not start from the rows. */
  skipAnswer(): void {
    this._bSkippedAnswer = true;
  }

  identifyEntryOf(row: ListItemBase | null): unknown {
    return this._aEntries.find((entry) => entry.row === row)?.identity;
  }

  getRowInUse(): ListItemBase | undefined {
    const child = this._getFocusChain().at(-1);
    return this._aEntries.find(({ row }) => row === child)?.row;
  }

  /** Returns the focused control and its parents, up to the list's child. */
  private _getFocusChain(): ManagedObject[] {
    const chain: ManagedObject[] = [];
    for (let object = this._oFocused; object; object = object.getParent()) {
      if (object === this._oList) return chain;
      chain.push(object);
    }
    return [];
  }

  /**
   * Gives each entry the row that has shown it so far, or else one that has shown an equal entry.
   * Returns nothing if the binding is new, or was made before the list began to grow.
   */
  match(entries: readonly Entry[], diff: DiffStep[] | undefined, info: ListBindingInfo): KeptRows | undefined {
    const { binding, template } = info;
    const free = new Set<ListItemBase | undefined>(this._oList.getItems());
    if (!binding?.bUseExtendedChangeDetection || binding !== this._oBinding || free.size === 0) return undefined;

    const kept: KeptRows = entries.map(() => undefined);
    const keep = (index: number, row: ListItemBase | undefined) => {
      if (index in kept && !kept[index] && free.delete(row)) kept[index] = row;
    };

    // A factory may have built the data into its rows, so only the one that the user is editing outlives a change.
    const edited = this._findEditedEntry(!!template);
    const following = this._aEntries.filter((entry) => entry.identity && (template || entry === edited));
    const rowsByIdentity = new Map(following.reverse().map(({ identity, row }) => [identity, row]));
    entries.forEach(({ identity }, index) => keep(index, rowsByIdentity.get(identity)));

    const unchanged = diff && !this._bSkippedAnswer ? applySteps(this._aEntries, diff).map((old) => old?.row) : [];
    unchanged.forEach((row, index) => keep(index, row));

    // An edit may also replace the entry: a plain value by another, an object by a changed copy.
    if (edited && binding.getLength() === this._iLength) {
      const position = entries.findIndex(({ context }) => context === edited.context);
      keep(position, edited.row);
    }
    const settled = new Set(unchanged.filter((row, index) => row && row === kept[index]));
    return this._dropOvertakers(kept, settled);
  }

  /** Drops the kept rows that have moved past an unchanged row, so that the unchanged row need not be made anew. */
  private _dropOvertakers(kept: KeptRows, settled: Set<ListItemBase | undefined>): KeptRows {
    const countSettledAbove = (rows: KeptRows) => {
      let count = 0;
      return new Map(rows.map((row) => [row, settled.has(row) ? count++ : count]));
    };
    const [before, after] = [countSettledAbove(this._oList.getItems()), countSettledAbove(kept)];
    const inUse = this.getRowInUse();
    return kept.map((row) => (row === inUse || before.get(row) === after.get(row) ? row : undefined));
  }

  /**
   * Finds the entry whose row the user is editing. A template's row counts even if the focus is on an unbound control.
   */
  private _findEditedEntry(hasTemplate: boolean): Entry | undefined {
    const isBound = hasTemplate || this._getFocusChain().some((object) => !isEmptyObject(object.mBindingInfos));
    const row = isBound ? this.getRowInUse() : undefined;
    return row && this._aEntries.find((entry) => entry.row === row);
  }

  /** Whether all rows keep their place, path and group, with whatever is new coming after them. */
  isContinuedBy(entries: readonly Entry[], kept: KeptRows): boolean {
    return this._aEntries.every(
      ({ row, context, group }, index) =>
        row && kept[index] === row && entries[index].context === context && equal(entries[index].group, group),
    );
  }
}

/** Applies a diff to the entries, leaving undefined where it inserts one. */
function applySteps(entries: readonly Entry[], steps: readonly DiffStep[]): (Entry | undefined)[] {
  const result: (Entry | undefined)[] = [...entries];
  for (const { type, index } of steps) {
    if (type === "insert") result.splice(index, 0, undefined);
    else result.splice(index, 1);
  }
  return result;
}

/** Drops the kept rows that move to the other side of the anchor, so that the anchor's node can stay in the page. */
export function keepAround(anchor: ListItemBase | undefined, rows: readonly ListItemBase[], kept: KeptRows): KeptRows {
  if (!anchor || !kept.includes(anchor)) return kept;
  const above = new Set(rows.slice(0, rows.indexOf(anchor)));
  const position = kept.indexOf(anchor);
  return kept.map((row, index) => (row && above.has(row) === index < position ? row : undefined));
}
