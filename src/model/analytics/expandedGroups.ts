import { type Dictionary, dictionary } from "../../kit/objects";
import type { GroupSection } from "./AnalyticalBinding";
import { segmentsOfGroup } from "./groupIds";

/** What is remembered of an expanded group, so that it opens again after a reset. */
export interface ExpandedGroup {
  /** The ranges of members that were loaded. */
  sections?: GroupSection[];
  /** The expanded members, by their value of the dimension `childProperty`. */
  children?: Dictionary<ExpandedGroup>;
  childProperty?: string;
}

export interface ExpandedGroups {
  root?: ExpandedGroup;
}

export function recordRange(
  memory: ExpandedGroups,
  groupId: string,
  grouping: readonly string[],
  range: GroupSection,
): void {
  let group = (memory.root ??= {});
  for (const [depth, segment] of segmentsOfGroup(groupId).entries()) {
    group.children ??= dictionary();
    group.childProperty = grouping[depth];
    group = group.children[segment] ??= {};
  }
  addRange((group.sections ??= []), range);
}

/** Widens the sections to take in a range, or else appends it. Sections are never joined with each other. */
function addRange(sections: GroupSection[], range: GroupSection): void {
  const { startIndex: start, threshold } = range;
  const end = reachOf(range);
  let isTakenIn = false;

  for (const section of sections) {
    const reach = reachOf(section);
    if (section.startIndex <= start) {
      if (reach >= end) return;
      if (reach < start) continue;
      section.threshold = Math.max(section.threshold, threshold);
      section.length = end - section.startIndex - section.threshold;
    } else if (reach > end) {
      section.length += section.startIndex - start;
      section.startIndex = start;
      section.threshold = Math.max(section.threshold, threshold);
    } else if (reach < end) {
      Object.assign(section, range);
    } else {
      continue;
    }
    isTakenIn = true;
  }
  if (!isTakenIn) sections.push(range);
}

function reachOf({ startIndex, length, threshold }: GroupSection): number {
  return startIndex + length + threshold;
}

/** Forgets a group together with the groups below it. */
export function forgetGroup(memory: ExpandedGroups, groupId: string): void {
  const segments = segmentsOfGroup(groupId);
  const last = segments.pop();
  const parent = segments.reduce((group, segment) => group?.children?.[segment], memory.root);
  if (last !== undefined) delete parent?.children?.[last];
}
