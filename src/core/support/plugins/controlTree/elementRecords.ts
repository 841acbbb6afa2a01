/*
 * Describes the application's elements as nested plain records, one tree per UI area. The work
 * takes two passes that share the set of ids already written. The first follows aggregations only
 * and records associations as links. The second replaces a link by the full record of its target
 * if that target has not been written so far, and so needs the first pass to be complete for all
 * areas.
 */
import { isA } from "../../../../base/classes";
import type ManagedObject from "../../../../base/ManagedObject";
import type { DescribedClass } from "../../../../base/Metadata";
import { getObject } from "../../../../kit/objects";
import type Core from "../../../Core";

export interface ElementRecord {
  id: string;
  type: string;
  library: string;
  aggregation: ElementRecord[];
  association: (AssociationLink | ElementRecord)[];
  /** Set on an object that is reached through an association only. */
  isAssociation?: true;
}

export interface AssociationLink {
  id: string;
  /** The association's declared type. */
  type: string;
  name: string;
  isAssociationLink: true;
}

export const UI_AREA = "qel.ui.core.UIArea";

function linksOf(object: ManagedObject): AssociationLink[] {
  return Object.entries(object.mAssociations).flatMap(([name, ids]) => {
    // An association that the class does not declare, or that has no target, gives no link. A
    // single id and a list of ids are handled alike.
    const type = object.getMetadata().getAssociation(name)?.type;
    return type && ids ? [ids].flat().map((id) => ({ id, type, name, isAssociationLink: true as const })) : [];
  });
}

function findTarget(core: Core, { id, type }: AssociationLink): ManagedObject | undefined {
  // The declared type decides where the id is looked up. A type that cannot be found, or has
  // another stereotype, leaves the link as it is.
  const stereotype = getObject<Partial<DescribedClass>>(type)?.getMetadata?.().getStereotype();
  if (stereotype === "element" || stereotype === "control") return core.byId(id);
  if (stereotype === "component") return core.getComponent(id);
  return stereotype === "template" ? core.getTemplate(id) : undefined;
}

/**
 * Describes each UI area as a tree. An associated object that is in none of them appears in place of its first link.
 */
export function describeTree(core: Core): ElementRecord[] {
  const written = new Set<string>();

  function describe(object: ManagedObject): ElementRecord {
    // The id is noted before the children are described. In the second pass this ends cycles: if X
    // links to Y and Y back to X, Y is expanded within X, but its link to X stays a link.
    written.add(object.getId());
    // Single and multiple aggregations are brought into one list. Simple values such as a text are
    // then removed by the class check.
    const children = Object.values(object.mAggregations).flat();
    return {
      id: object.getId(),
      type: object.getMetadata().getName(),
      library: object.getMetadata().getLibraryName(),
      aggregation: children.filter((child) => isA(child, "qel.ui.core.Element")).map(describe),
      association: linksOf(object),
    };
  }

  function expand(record: ElementRecord): ElementRecord {
    record.association = record.association.map((entry) => {
      const target = "isAssociationLink" in entry && !written.has(entry.id) && findTarget(core, entry);
      // The target's own links are expanded straight away, so a chain of associated objects
      // unfolds at the first link that reaches it.
      return target ? expand({ ...describe(target), isAssociation: true }) : entry;
    });
    record.aggregation.forEach(expand);
    return record;
  }

  const areas = Object.values(core.mUIAreas).map((area): ElementRecord => {
    written.add(area.getId());
    const aggregation = area.getContent().map(describe);
    return { id: area.getId(), type: UI_AREA, library: "qel.ui.core", aggregation, association: [] };
  });
  // Expanding any earlier would place an element of the second area under a link in the first.
  return areas.map(expand);
}
