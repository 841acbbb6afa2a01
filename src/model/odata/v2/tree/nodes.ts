/**
 * Whose children are meant: a hierarchy node id in annotation mode, a resolved path in navigation mode. The level
 * marker stands for the topmost level, and an entity that lacks its id has none.
 */
export type NodeId = string | number | typeof LEVEL_MARKER | undefined;

export const LEVEL_MARKER = null;

/** What a node's answers are processed with. */
export interface NodeRequestParameters {
  /** The navigation properties along which entities may arrive expanded. */
  navPath?: string;
}

/**
 * Returns a node's key in the binding's maps. An id that reads "null" gets a prefix, to differ from the level marker.
 */
export function slotOf(id: NodeId): string {
  return typeof id === "string" && /^~*(null|undefined)$/.test(id) ? `~${id}` : String(id);
}

export function requestKeyOf(id: NodeId, startIndex: number, pageSize: number, threshold: number): string {
  return [slotOf(id), startIndex, pageSize, threshold].join("-");
}
