/** The id of the grand total's members. Each level below adds the value of its dimension and a slash: /Europe/FR/. */
export const ROOT_GROUP = "/";

/** The group that holds the grand total has no id. The binding's maps have it under this key. */
export const TOTAL_GROUP = "null";

const NO_VALUE = "@null";

export function toGroupId(values: readonly unknown[]): string {
  return ROOT_GROUP + values.map((value) => `${toSegment(value)}/`).join("");
}

function toSegment(value: unknown): string {
  if (value == null) return NO_VALUE;
  return (value instanceof Date ? value.toISOString() : String(value)).replace(/[%/@]/g, encodeURIComponent);
}

export function segmentsOfGroup(groupId: string): string[] {
  return groupId.split("/").slice(1, -1);
}

/** Returns the values of the dimensions as texts, so that a group can be loaded by its id alone. */
export function valuesOfGroup(groupId: string): (string | null)[] {
  return segmentsOfGroup(groupId).map((segment) => (segment === NO_VALUE ? null : decodeURIComponent(segment)));
}

/** Returns the tree level of a group's members. */
export function memberLevelOf(groupId: string): number {
  return groupId === TOTAL_GROUP ? 0 : segmentsOfGroup(groupId).length + 1;
}
