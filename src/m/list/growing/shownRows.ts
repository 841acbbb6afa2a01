import { findChildAround, findWork, hasOpenPicker } from "../../../base/managed/atWork";
import { includesAll, readsOnce } from "../../../base/managed/keptChildren";
import type { Group, ListBindingInfo } from "../../../base/ManagedObject";
import type { DiffStep } from "../../../kit/arrayDiff";
import { equal } from "../../../kit/objects";
import type Context from "../../../model/Context";
import type { EntryTracker } from "../../../model/entryMatching";
import type ListBinding from "../../../model/ListBinding";
import type ListItemBase from "../items/ListItemBase";
import type ListBase from "../ListBase";

/** An entry of the items binding, as it was at the time of an update. */
export interface Entry {
  context: Context;
  group?: Group;
  row?: ListItemBase;
}

/** For each entry of an update, the row that it keeps, if any. */
export type KeptRows = (ListItemBase | undefined)[];

/** Knows which row of a growing list shows which entry, and so which rows the next update can keep. */
export class ShownRows {
  private _aEntries: readonly Entry[] = [];
  private _oInfo?: ListBindingInfo;
  private _oBinding?: ListBinding;
  private _fnFindEntries?: (binding: ListBinding) => EntryTracker;
  private _bSkippedAnswer = false;

  constructor(private readonly _oList: ListBase) {}

  /** Notes the entries that the list's items show now. */
  record(entries: readonly Entry[], info: ListBindingInfo | undefined): void {
    const rows = new Map(this._oList.getItems().map((row) => [row.getBindingContext(info?.model), row]));
    this._aEntries = entries.map((entry) => ({ ...entry, row: rows.get(entry.context) }));
    this._oInfo = info;
    this._oBinding = info?.binding;
    this._fnFindEntries = info?.binding?._holdEntries();
    this._bSkippedAnswer = false;
  }

  /** Notes that an answer of the binding was not shown, so that its next `diff` does not start from the rows. */
  skipAnswer(): void {
    this._bSkippedAnswer = true;
  }

  /** Returns the rows that the user has in hand, each with whether it merely has the focus. */
  getRowsInUse(): Map<ListItemBase, boolean> {
    const rows = this._oList._peekAggregation<ListItemBase>("items");
    const used = findWork().flatMap((work) => findChildAround(work, rows) ?? []);
    return new Map(used.map(({ child }) => [child, !used.some((other) => other.child === child && !other.isIdle)]));
  }

  /** Returns whether the user works in a row, or is about to choose one in a popup. */
  isInUse(): boolean {
    return this.getRowsInUse().size > 0 || hasOpenPicker(this._oList);
  }

  /** Returns the path at which the row's entry is now, if it is still there. */
  findPathOf(row: ListItemBase | undefined, binding: ListBinding | undefined): string | undefined {
    const entry = row && this._aEntries.find((shown) => shown.row === row);
    return entry && binding && this._fnFindEntries?.(binding)(entry.context.getPath());
  }

  /** Returns whether no entry is missing. One may still be on its way. */
  isComplete(contexts: readonly Context[]): boolean {
    return includesAll(
      contexts,
      this._aEntries.map(({ context }) => context.getPath()),
    );
  }

  /** Returns the positions of the entries in which the user is working, with -1 for one that is not there. */
  findPlacesInUse(binding: ListBinding | undefined): number[] {
    const paths = [...this.getRowsInUse()].flatMap(([row, isIdle]) => (isIdle ? [] : [this.findPathOf(row, binding)]));
    if (!binding || paths.length === 0) return [];
    const present = binding._getContexts(0, binding.getLength()).map((context) => context.getPath());
    return paths.map((path) => (path === undefined ? -1 : present.indexOf(path)));
  }

  /**
   * Gives each entry the row that has shown it so far. Returns nothing if the binding is new, or was made before the list
   * began to grow. If only the model is new, that holds as long as the user works in no row.
   */
  match(entries: readonly Entry[], diff: DiffStep[] | undefined, info: ListBindingInfo): KeptRows | undefined {
    const { binding, template } = info;
    const [sample] = this._oList.getItems();
    const inUse = this.getRowsInUse();
    const goesOn = binding === this._oBinding || (info === this._oInfo && inUse.size > 0);
    if (!binding?.bUseExtendedChangeDetection || !goesOn || !sample) return undefined;

    const unchanged = diff && !this._bSkippedAnswer ? applySteps(this._aEntries, diff).map((old) => old?.row) : [];
    // A factory may have built the data into its rows, so only those in use outlive a change.
    const followsModel = !!template && !readsOnce(sample);
    const mayStay = (row: ListItemBase) => followsModel || unchanged.includes(row) || inUse.get(row) === false;

    const findPath = this._fnFindEntries?.(binding);
    const places = new Map(entries.map(({ context }, index) => [context.getPath(), index]));
    const kept: KeptRows = entries.map(() => undefined);
    for (const { row, context } of this._aEntries) {
      const place = places.get(findPath?.(context.getPath()) ?? "");
      if (row && !row.bIsDestroyed && place !== undefined && mayStay(row)) kept[place] = row;
    }
    const settled = new Set(unchanged.filter((row, index) => row && row === kept[index]));
    return this._dropOvertakers(kept, settled, inUse);
  }

  /** Drops the kept rows that have moved past an unchanged row, so that the unchanged row need not be made anew. */
  private _dropOvertakers(
    kept: KeptRows,
    settled: Set<ListItemBase | undefined>,
    inUse: Map<ListItemBase | undefined, boolean>,
  ): KeptRows {
    const countSettledAbove = (rows: KeptRows) => {
      let count = 0;
      return new Map(rows.map((row) => [row, settled.has(row) ? count++ : count]));
    };
    const [before, after] = [countSettledAbove(this._oList.getItems()), countSettledAbove(kept)];
    return kept.map((row) => (inUse.has(row!) || before.get(row) === after.get(row) ? row : undefined));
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
