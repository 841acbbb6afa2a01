import { memberOf } from "../../../model/paths";
import type { ValueType } from "../../../platform/odata/resources";
import { readAddress, readSegment } from "./keys";
import type { Simulation } from "./mockData";
import { ERROR_MESSAGES, refuse } from "./refusal";
import type { Collection, Navigation } from "./schema";
import type { Entity } from "./store";

/** Where a path leads: to a collection, to one entity, or over an empty navigation to none. */
export interface Place {
  collection: Collection;
  entities: Entity[];
  isList: boolean;
  /** The last navigation on the way. */
  origin?: { source: Entity; navigation: Navigation };
}

export interface PropertyPlace {
  name: string;
  /** The type that declares the property. */
  owner: ValueType;
  value: unknown;
}

export function notFound(segment: string): never {
  refuse(404, ERROR_MESSAGES.RESOURCE_NOT_FOUND_FOR_SEGMENT, segment);
}

/** Follows the entity set and the navigations that a path begins with, and gives back the segments behind them. */
export function findPlace({ collections, store }: Simulation, [first, ...rest]: string[]): [Place, rest: string[]] {
  const collection = collections.get(readSegment(first).name) ?? notFound(first);
  let place = withKey({ collection, entities: store.list(collection), isList: true }, first);

  for (const [position, segment] of rest.entries()) {
    const navigation = place.collection.navigations.get(readSegment(segment).name);
    if (!navigation) return [place, rest.slice(position)];
    const source = requireEntity(place, segment);
    const entities = store.related(source, navigation);
    const origin = { source, navigation };
    place = withKey({ collection: navigation.target, entities, isList: navigation.toMany, origin }, segment);
  }
  return [place, []];
}

export function requireEntity({ entities, isList }: Place, segment: string): Entity {
  return isList || entities.length === 0 ? notFound(segment) : entities[0];
}

/** Follows names into an entity's properties and complex values. */
export function findProperty({ collection, values }: Entity, names: string[]): PropertyPlace {
  let [owner, type] = [collection.type, collection.type];
  let value: unknown = values;
  for (const name of names) {
    if (!type.findProperty(name)) notFound(name);
    [owner, type, value] = [type, type.member(name), memberOf(value, name) ?? null];
  }
  return { name: names[names.length - 1], owner, value };
}

function withKey(place: Place, segment: string): Place {
  const { predicate } = readSegment(segment);
  if (!predicate) return place;
  const address = readAddress(place.collection, predicate);
  const entity = place.entities.find((candidate) => candidate.address === address) ?? notFound(segment);
  return { ...place, entities: [entity], isList: false };
}
