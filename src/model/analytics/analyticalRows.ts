import { log } from "../../kit/log";
import { type Dictionary, isEmptyObject } from "../../kit/objects";
import type Context from "../Context";
import type { ContextChangeEvents } from "../rowAdapter";
import type AnalyticalBinding from "./AnalyticalBinding";
import type { GroupSection } from "./AnalyticalBinding";
import { type ExpandedGroup, type ExpandedGroups, forgetGroup, recordRange } from "./expandedGroups";
import { TOTAL_GROUP } from "./groupIds";
import { loadMissingMeasures } from "./measureLoading";

/** Describes one row: a member of a group, a placeholder for one, the sum of a group, or the grand total. */
export interface ContextInfo {
  /** None for a placeholder. A sum row has the context of its group. */
  context?: Context;
  /** 0 for the grand total. A sum row has the level of its group. */
  level: number;
  expanded: boolean;
  /** The number of rows that follow this one and belong to it. */
  childCount: number;
  /** The context of the row's group; null for the grand total. */
  parent: Context | null;
  sum: boolean;
  /** The row's index in the list. */
  position: number;
  /** The row's index in its group. */
  index: number;
  /** How many levels are still to be expanded, beginning with this row. */
  autoExpand: number;
  /** What the row asks for when it is expanded. */
  expandLength: number;
  expandThreshold: number;
}

export interface RowMoveParameters {
  type: "insert" | "remove";
  index: number;
  length: number;
}

/** The values of the first of some consecutive rows. */
type FirstRow = Omit<ContextInfo, "context" | "expanded" | "childCount">;

/** The placeholders of one group in a window, in row order. */
interface Gap {
  parent: Context;
  placeholders: ContextInfo[];
}

const NONE_AVAILABLE = 0;
/** A call takes only so many arguments. */
const SPLICE_SIZE = 10_000;

export interface AnalyticalRows extends AnalyticalBinding, ContextChangeEvents<RowMoveParameters> {}

/** The rows of an analytical binding. The members of a group follow its row, and the grand total ends the list. */
export abstract class AnalyticalRows {
  _aContexts!: (Context | undefined)[];
  _aContextInfos!: ContextInfo[];
  /** Whether the first rows are still to be built. */
  _bInitial!: boolean;
  _oExpanded!: ExpandedGroups;
  /** The groups that were expanded at the last reset and have not been reopened, by group id. */
  _oOpenGroups!: Dictionary<GroupSection[]>;
  _bTriggeredOpenGroupsLoad!: boolean;
  /** While `getContexts` runs, the last row that it may expand. Those behind it are renumbered once, at the end. */
  private _iLastRowInReach?: number;

  getLength(): number {
    return this._aContexts.length;
  }

  /** Returns the contexts of a window of rows, with undefined for a row that is being loaded; "change" will follow. */
  getContexts(startIndex = 0, length?: number, threshold = 0): (Context | undefined)[] {
    const window = { startIndex, length: length || this.oModel.iSizeLimit, threshold };
    if (this.mFinalLength[TOTAL_GROUP] && this.mLength[TOTAL_GROUP] === 0) this._bInitial = false;
    if (this._bInitial) this._createFirstRows(window);
    if (!this._bTriggeredOpenGroupsLoad && !isEmptyObject(this._oOpenGroups)) {
      this._bTriggeredOpenGroupsLoad = true;
      this.loadGroups(this._oOpenGroups);
    }

    this._expandInWindow(window);
    const filled = this._findGaps(window).filter((gap) => this._fillGap(gap, threshold));
    if (filled.length > 0) this._expandInWindow(window);
    const contexts = this._aContexts.slice(startIndex, startIndex + window.length);
    loadMissingMeasures(this, contexts);
    return contexts;
  }

  getContextInfo(row: number): ContextInfo | undefined {
    const info: ContextInfo | undefined = this._aContextInfos[row];
    if (info) info.position = row;
    return info;
  }

  isExpanded(row: number): boolean {
    return this.getContextInfo(row)?.expanded ?? false;
  }

  indexHasChildren(row: number): boolean {
    const { context, parent, sum, level } = this._aContextInfos[row];
    return !!parent && !sum && this.hasChildren(context, { level });
  }

  hasTotaledMeasures(): boolean {
    return Object.values(this.getMeasureDetails() ?? {}).some(({ analyticalInfo }) => analyticalInfo?.total);
  }

  /** Expands a row. Its members appear with the next `getContexts` whose window covers the row. */
  expand(row: number, suppressChange?: boolean): void {
    const info = this._aContextInfos[row];
    if (info.expanded) return;
    info.autoExpand = Math.max(info.autoExpand, 1);
    if (!suppressChange) this._fireChange();
  }

  /** Collapses a row and removes its members at once. Does nothing for the grand total. */
  collapse(row: number, suppressChange?: boolean): void {
    const info = this._aContextInfos[row];
    if (!isCollapsible(info)) return;
    const { context, level, childCount: length } = info;
    forgetGroup(this._oExpanded, this._getGroupIdFromContext(context, level));

    const index = row + 1;
    this._aContexts.splice(index, length);
    this._aContextInfos.splice(index, length);
    this._addToChildCounts(row, level, -length);
    this._renumber(index);
    if (index < this.getLength()) this._fireContextChange({ type: "remove", index, length });
    info.expanded = false;
    if (!suppressChange) this._fireChange();
  }

  /** Collapses the rows of one level, by default the first, and cuts pending expansions short. */
  collapseAll(level?: number): void {
    const target = Math.max(level || 1, 1);
    const removals = this._collapseLevel(target);
    for (const info of this._aContextInfos) if (info.autoExpand > 0) info.autoExpand = target - 1;
    for (const removal of removals) this._fireContextChange(removal);
    this._fireChange();
  }

  /** Takes one pass over the rows, and returns the removals that collapsing them one by one would report. */
  private _collapseLevel(level: number): RowMoveParameters[] {
    const infos = this._aContextInfos;
    const kept: ContextInfo[] = [];
    const removals: RowMoveParameters[] = [];
    // The present row and those of the groups around it, outermost first.
    const lineage: ContextInfo[] = [];
    for (let row = 0; row < infos.length; row++) {
      const info = infos[row];
      kept.push(info);
      if (!info.sum) lineage[info.level - 1] = info;
      if (info.level !== level || !isCollapsible(info)) continue;

      const length = info.childCount;
      forgetGroup(this._oExpanded, this._getGroupIdFromContext(info.context, level));
      for (const group of lineage.slice(0, level)) group.childCount -= length;
      info.expanded = false;
      row += length;
      if (row + 1 < infos.length) removals.push({ type: "remove", index: kept.length, length });
    }
    this._aContextInfos = kept;
    this._aContexts = kept.map((info) => info.context);
    this._renumber(0);
    return removals;
  }

  toggleIndex(row: number): void {
    if (this.isExpanded(row)) this.collapse(row);
    else this.expand(row);
  }

  /** Sets how many levels expand automatically. Rows that exist already stay as they are. */
  setNumberOfExpandedLevels(levels?: number): void {
    const isNegative = !!levels && levels < 0;
    if (isNegative)
      log.warning("TreeBindingAdapter: numberOfExpanded levels was set to 0. Negative values are prohibited.");
    (this.mParameters ??= {}).numberOfExpandedLevels = isNegative ? 0 : levels || 0;
  }

  getNumberOfExpandedLevels(): number | undefined {
    return this.mParameters?.numberOfExpandedLevels;
  }

  /**
   * Drops the rows. The expanded groups that the grouping still has will open again.
   * @internal
   */
  _resetRows(): void {
    this._aContexts = [];
    this._aContextInfos = [];
    this._oOpenGroups = {};
    this._removeGroups(this._oExpanded?.root, 0, "");
    this._oExpanded = {};
    this._bInitial = true;
    this._bTriggeredOpenGroupsLoad = false;
  }

  /** Turns a remembered group and those below it into open groups, down to the first level that is grouped anew. */
  _removeGroups(group: ExpandedGroup | undefined, depth: number, prefix: string): void {
    if (!group) return;
    this._oOpenGroups[`${prefix}/`] = group.sections;
    if (!group.childProperty) return;
    if (group.childProperty !== this.aAggregationLevel[depth]) {
      delete group.children;
      delete group.childProperty;
    }
    for (const [value, child] of Object.entries(group.children ?? {}))
      this._removeGroups(child, depth + 1, `${prefix}/${value}`);
  }

  _updateExpandedInfo(context: Context, level: number, startIndex: number, length: number, threshold: number): void {
    const groupId = this._getGroupIdFromContext(context, level);
    recordRange(this._oExpanded, groupId, this.aAggregationLevel, { startIndex, length, threshold });
  }

  _createContextInfos(contexts: readonly (Context | undefined)[], first: FirstRow): ContextInfo[] {
    return contexts.map((context, offset) => ({
      ...first,
      context,
      expanded: false,
      childCount: 0,
      position: first.position + offset,
      index: first.index + offset,
    }));
  }

  /** Inserts rows, or puts them in the place of as many others. */
  _updateContexts(position: number, contexts: (Context | undefined)[], infos: ContextInfo[], replace?: boolean): void {
    const { length } = contexts;
    for (let done = 0; done < length; done += SPLICE_SIZE) {
      const count = Math.min(SPLICE_SIZE, length - done);
      this._aContexts.splice(position + done, replace ? count : 0, ...contexts.slice(done, done + count));
      this._aContextInfos.splice(position + done, replace ? count : 0, ...infos.slice(done, done + count));
    }
    if (replace) return;
    this._renumber(position + length, (this._iLastRowInReach ?? Infinity) + length);
    this._fireContextChange({ type: "insert", index: position, length });
  }

  _expandNodesForContexts(infos: readonly ContextInfo[], startIndex: number, length: number, threshold: number): void {
    for (const info of infos) if (info.autoExpand > 0) this._expandNode(info, startIndex, length, threshold);
  }

  /** Expands a row in the window or just behind it. If its members are not loaded, they are requested instead. */
  _expandNode(info: ContextInfo, startIndex: number, length: number, threshold: number): void {
    const { context, level, parent, position } = info;
    if (!isInReach(info, startIndex, length) || info.expanded || !context || (info.sum && parent)) return;

    const window = { startIndex, length, threshold };
    const block = this._createBlock(info, context, window);
    if (block.length === 0) return;
    this._updateContexts(
      block[0].position,
      block.map((row) => row.context),
      block,
    );
    if (parent) this._addToChildCounts(position, level, block.length);
    info.expanded = true;
    this._updateExpandedInfo(context, level, 0, length, threshold);
    this._expandMembers(block, window);
    info.autoExpand = 0;
  }

  /** Makes the rows below a group: its members, placeholders and its sum. Makes none while no member is loaded. */
  private _createBlock(info: ContextInfo, context: Context, window: GroupSection): ContextInfo[] {
    const { level, expandLength, expandThreshold } = info;
    const autoExpand = Math.max(info.autoExpand - 1, 0);
    const asked = {
      startIndex: 0,
      length: expandLength,
      threshold: expandThreshold,
      level,
      numberOfExpandedLevels: autoExpand,
    };
    const members = this.getNodeContexts(context, asked);
    if (!members?.length) return [];

    const size = this.getGroupSize(context, level);
    const start = info.parent ? info.position + 1 : 0;
    const rowsAt = (index: number, contexts: (Context | undefined)[], values?: Partial<FirstRow>) =>
      this._createContextInfos(contexts, {
        level: level + 1,
        parent: context,
        sum: false,
        position: start + index,
        index,
        autoExpand,
        expandLength: window.length,
        expandThreshold: window.threshold,
        ...values,
      });
    const hasSum =
      info.parent && size > 1 && !this.mParameters?.sumOnTop && this.hasMeasures() && this.bProvideGrandTotals;
    return [
      ...rowsAt(0, members, { expandLength, expandThreshold }),
      ...rowsAt(members.length, Array.from({ length: size - members.length })),
      ...rowsAt(size, hasSum ? [context] : [], { level, sum: true, autoExpand: 0 }),
    ];
  }

  /** Reopens the open groups among new rows. Others expand here only if that needs no request. */
  private _expandMembers(block: ContextInfo[], { startIndex, length, threshold }: GroupSection): void {
    let hasReopened = false;
    for (const member of block) {
      const { context, level } = member;
      if (!context || member.sum) continue;
      const groupId = level <= this.aAggregationLevel.length ? this._getGroupIdFromContext(context, level) : undefined;
      if (groupId && this._oOpenGroups[groupId]) {
        this._expandNode(member, startIndex, length, threshold);
        // Its members are still on their way, so a later `getContexts` has to open it.
        if (!member.expanded && isInReach(member, startIndex, length)) member.autoExpand ||= 1;
        delete this._oOpenGroups[groupId];
        hasReopened = true;
      }
      if (member.autoExpand > 0 && !hasReopened && this.hasAvailableNodeContexts(context, level) > NONE_AVAILABLE) {
        this._expandNode(member, startIndex, length, threshold);
      }
    }
  }

  /** Adds the grand total row once it is loaded. Without such a row, it adds the members of the root instead. */
  private _createFirstRows(window: GroupSection): void {
    const { length, threshold } = window;
    const roots = this.getRootContexts({ ...window, numberOfExpandedLevels: this.getNumberOfExpandedLevels() });
    if (!roots?.length) return;
    this._bInitial = false;

    const infos = this._createContextInfos(roots, {
      level: 0,
      parent: null,
      sum: true,
      position: 0,
      index: 0,
      autoExpand: this._countExpandedLevels() + 1,
      expandLength: length,
      expandThreshold: threshold,
    });
    if (this.bProvideGrandTotals && this.hasTotaledMeasures()) this._updateContexts(0, roots, infos);
    else this._expandInWindow({ ...window, startIndex: 0 }, infos);
  }

  private _expandInWindow(window: GroupSection, infos = this._getInfos(window)): void {
    const { startIndex, length, threshold } = window;
    const end = startIndex + length;
    const rowCount = this.getLength();
    this._iLastRowInReach = end;
    try {
      this._expandNodesForContexts(infos, startIndex, length, threshold);
    } finally {
      this._iLastRowInReach = undefined;
      if (this.getLength() !== rowCount) this._renumber(end);
    }
  }

  private _getInfos({ startIndex, length }: GroupSection): ContextInfo[] {
    return this._aContextInfos.slice(startIndex, startIndex + length);
  }

  private _findGaps(window: GroupSection): Gap[] {
    const gaps = new Map<string, Gap>();
    for (const info of this._getInfos(window)) {
      const { context, parent } = info;
      if (context || !parent) continue;
      const gap = gaps.get(parent.getPath()) ?? { parent, placeholders: [] };
      gap.placeholders.push(info);
      gaps.set(parent.getPath(), gap);
    }
    return [...gaps.values()];
  }

  /** Replaces placeholders by their members. If those are not loaded, it requests them and returns false. */
  private _fillGap({ parent, placeholders }: Gap, threshold: number): boolean {
    const startIndex = placeholders[0].index;
    const length = placeholders[placeholders.length - 1].index - startIndex + 1;
    const level = placeholders[0].level - 1;
    const autoExpand = Math.max(this._countExpandedLevels() - level, 0);
    const members = this.getNodeContexts(parent, {
      startIndex,
      length,
      threshold,
      level,
      numberOfExpandedLevels: autoExpand,
    });
    if (!members?.length) return false;

    for (const placeholder of placeholders) {
      const context = members.at(placeholder.index - startIndex);
      if (!context) break;
      const first = { ...placeholder, autoExpand, expandLength: length, expandThreshold: threshold };
      this._updateContexts(placeholder.position, [context], this._createContextInfos([context], first), true);
    }
    this._updateExpandedInfo(parent, level, startIndex, length, threshold);
    return true;
  }

  private _countExpandedLevels(): number {
    return parseInt(String(this.getNumberOfExpandedLevels()), 10) || 0;
  }

  /** Adds to the `childCount` of a row and of the groups around it, each the nearest row above that has its level. */
  private _addToChildCounts(row: number, level: number, count: number): void {
    for (let position = row, wanted = level; position >= 0 && wanted > 0; position--) {
      const info = this._aContextInfos[position];
      if (info.level !== wanted) continue;
      info.childCount += count;
      wanted--;
    }
  }

  private _renumber(first: number, last = Infinity): void {
    const end = Math.min(last + 1, this.getLength());
    for (let row = first; row < end; row++) this._aContextInfos[row].position = row;
  }
}

/** Tells whether a row lies in a window or just behind it. */
function isInReach({ position }: ContextInfo, startIndex: number, length: number): boolean {
  return position >= startIndex && position <= startIndex + length;
}

/** Tells whether a row is an expanded group. The grand total cannot be collapsed. */
function isCollapsible(info: ContextInfo): info is ContextInfo & { context: Context } {
  return info.expanded && !!info.parent && !!info.context;
}
