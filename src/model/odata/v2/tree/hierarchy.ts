import { encodeURL } from "../../../../kit/encoders";
import { log } from "../../../../kit/log";
import type { EntityType } from "../../../../platform/odata/serviceMetadata";
import ODataUtils from "../../ODataUtils";
import type ODataTreeBinding from "../ODataTreeBinding";
import { LEVEL_MARKER, type NodeId } from "./nodes";

const ROLES = [
  "hierarchy-level-for",
  "hierarchy-parent-node-for",
  "hierarchy-node-for",
  "hierarchy-drill-state-for",
] as const;

export type HierarchyRole = (typeof ROLES)[number];

/** The name of the property that plays each role. */
export type TreeProperties = Record<HierarchyRole, string | false>;

export interface TreeAnnotationProperties {
  hierarchyLevelFor?: string;
  hierarchyParentNodeFor?: string;
  hierarchyNodeFor?: string;
  hierarchyDrillStateFor?: string;
}

export function toTreeProperties(names: TreeAnnotationProperties = {}): TreeProperties {
  return {
    "hierarchy-level-for": names.hierarchyLevelFor || false,
    "hierarchy-parent-node-for": names.hierarchyParentNodeFor || false,
    "hierarchy-node-for": names.hierarchyNodeFor || false,
    "hierarchy-drill-state-for": names.hierarchyDrillStateFor || false,
  };
}

/** Finds the property for each role in the metadata. Of several with the same annotation, the first counts. */
export function readTreeProperties(type: EntityType, namespace: string | undefined): TreeProperties {
  const properties = toTreeProperties();
  for (const role of ROLES) {
    const player = type.property?.find(({ extensions }) =>
      extensions?.some((extension) => extension.namespace === namespace && extension.name === role),
    );
    properties[role] = player?.name ?? false;
  }
  return properties;
}

export function namesOf(properties: TreeProperties): string[] {
  return Object.values(properties).filter((name) => name !== false);
}

/** Tells whether every role has a property, and warns if only some have. */
export function checkComplete(properties: TreeProperties): boolean {
  const { length } = namesOf(properties);
  if (length > 0 && length < ROLES.length) {
    log.warning("Incomplete hierarchy tree annotations. Please check your service metadata definition!");
  }
  return length === ROLES.length;
}

/** Writes the `$filter` option for the children of a node, or for the topmost level. */
export function writeChildrenFilter(binding: ODataTreeBinding, id: NodeId): string {
  if (id === LEVEL_MARKER) return writeFilter(binding, "hierarchy-level-for", String(binding.iRootLevel));
  return writeFilter(binding, "hierarchy-parent-node-for", ODataUtils.formatValue(id, "Edm.String"));
}

/** Writes the `$filter` option for the node itself. */
export function writeNodeFilter(binding: ODataTreeBinding, id: NodeId): string {
  return writeFilter(binding, "hierarchy-node-for", ODataUtils.formatValue(id, "Edm.String"));
}

function writeFilter(binding: ODataTreeBinding, role: HierarchyRole, literal: string): string {
  const comparison = encodeURL(`${binding.oTreeProperties[role]} eq ${literal}`);
  const ownFilters = binding.getFilterParams();
  return `$filter=${comparison}${ownFilters && `%20and%20${ownFilters}`}`;
}
