import { ValueType } from "../../../platform/odata/resources";
import {
  type Association,
  type AssociationEnd,
  containersOf,
  type NavigationProperty,
  type ServiceMetadata,
  splitQualifiedName,
} from "../../../platform/odata/serviceMetadata";

/** An entity set, as far as the simulation needs to know it. */
export interface Collection {
  name: string;
  type: ValueType;
  keyNames: string[];
  navigations: Map<string, Navigation>;
}

export interface Navigation {
  name: string;
  target: Collection;
  fromMany: boolean;
  toMany: boolean;
  /** The names of the association's ends, unique in the service. */
  fromEnd: string;
  toEnd: string;
  /** The properties that hold the relation. Without them, the store keeps the links itself. */
  foreignKey?: ForeignKey;
}

export interface ForeignKey {
  /** Whether the properties belong to the entity where the navigation starts, or else to its target. */
  isAtSource: boolean;
  /** Each property of the dependent entity, with the key property of the principal whose value it holds. */
  properties: [dependent: string, principal: string][];
}

interface End extends AssociationEnd {
  collection: Collection;
}

export function readCollections(metadata: ServiceMetadata): Map<string, Collection> {
  const collections = new Map<string, Collection>();
  for (const { name, entityType } of containersOf(metadata).flatMap((container) => container.entitySet ?? [])) {
    const type = new ValueType(metadata, entityType);
    collections.set(name, { name, type, keyNames: type.getKeyNames(), navigations: new Map() });
  }
  for (const collection of collections.values()) {
    for (const property of collection.type.getNavigations()) {
      const navigation = readNavigation(metadata, collections, collection, property);
      if (navigation) collection.navigations.set(navigation.name, navigation);
    }
  }
  return collections;
}

function readNavigation(
  metadata: ServiceMetadata,
  collections: Map<string, Collection>,
  source: Collection,
  { name, relationship, toRole }: NavigationProperty,
): Navigation | undefined {
  const association = source.type.findAssociation(relationship);
  const from = association?.end?.find(({ role }) => role !== toRole);
  const to = association?.end?.find(({ role }) => role === toRole);
  if (!association || !from || !to) return undefined;

  const ends = containersOf(metadata)
    .flatMap((container) => container.associationSet ?? [])
    .filter((set) => source.type.findAssociation(set.association) === association)
    .find(({ end }) => end?.some(({ role, entitySet }) => role === from.role && entitySet === source.name))?.end;
  const target =
    collections.get(ends?.find(({ role }) => role === toRole)?.entitySet ?? "") ??
    [...collections.values()].find(({ type }) => type.name === to.type);
  if (!target) return undefined;

  return {
    name,
    target,
    fromMany: from.multiplicity === "*",
    toMany: to.multiplicity === "*",
    fromEnd: `${association.name}/${from.role}`,
    toEnd: `${association.name}/${to.role}`,
    foreignKey: findForeignKey(association, { ...from, collection: source }, { ...to, collection: target }),
  };
}

function findForeignKey({ referentialConstraint }: Association, from: End, to: End): ForeignKey | undefined {
  if (referentialConstraint) {
    const { principal, dependent } = referentialConstraint;
    return {
      isAtSource: dependent.role === from.role,
      properties: dependent.propertyRef.map(({ name }, index) => [name, principal.propertyRef[index].name]),
    };
  }
  if ((from.multiplicity === "*") === (to.multiplicity === "*")) return undefined;
  const isAtSource = from.multiplicity === "*";
  const properties = isAtSource ? guessForeignKey(from, to) : guessForeignKey(to, from);
  return properties && { isAtSource, properties };
}

/** Guesses a foreign key by its name: "CategoryID" refers to the key "ID" or "CategoryID" of a Category. */
function guessForeignKey(dependent: End, principal: End): ForeignKey["properties"] | undefined {
  const [typeName] = splitQualifiedName(principal.type);
  const properties = principal.collection.keyNames.map((key): [string, string] => [
    key.startsWith(typeName) ? key : typeName + key,
    key,
  ]);
  const { type, keyNames } = dependent.collection;
  const isOwnKey = keyNames.every((key) => properties.some(([name]) => name === key));
  return !isOwnKey && properties.every(([name]) => type.findProperty(name)) ? properties : undefined;
}
