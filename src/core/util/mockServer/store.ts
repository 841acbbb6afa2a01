import { equal } from "../../../kit/objects";
import type { Entry } from "../../../platform/odata/types";
import { writeAddress } from "./keys";
import { ERROR_MESSAGES, refuse } from "./refusal";
import type { Collection, ForeignKey, Navigation } from "./schema";

export interface Entity {
  readonly collection: Collection;
  /** Its path below the service root. */
  readonly address: string;
  /** The properties in the forms of the OData client. The record is replaced, never changed. */
  values: Readonly<Entry>;
}

/** Two related entities, by the names of the association's ends. */
type Link = Record<string, Entity>;

const INTEGER_TYPE = /^Edm\.(S?Byte|Int16|Int32)$/;

/** The entities of a simulated service, in the order of their creation, and the relations between them. */
export class Store {
  private _mEntities = new Map<string, Entity>();
  private _aLinks: readonly Link[] = [];

  list(collection: Collection): Entity[] {
    return [...this._mEntities.values()].filter((entity) => entity.collection === collection);
  }

  find(address: string): Entity | undefined {
    return this._mEntities.get(address);
  }

  /** Adds an entity. Properties that are not given are null, except for those of the key, which get an unused value. */
  insert(collection: Collection, given: Entry): Entity {
    const values = { ...blankValues(collection), ...given };
    for (const name of collection.keyNames) values[name] ??= this._createKeyValue(collection, name);
    const entity = { collection, address: writeAddress(collection, values), values };
    if (this.find(entity.address)) refuse(409, ERROR_MESSAGES.DUPLICATE_KEY, entity.address);
    this._mEntities.set(entity.address, entity);
    return entity;
  }

  /** Writes the given values to an entity, except for those of its key. */
  merge(entity: Entity, given: Entry): void {
    const key = entity.collection.keyNames.map((name) => [name, entity.values[name]]);
    entity.values = { ...entity.values, ...given, ...Object.fromEntries(key) };
  }

  replace(entity: Entity, given: Entry): void {
    this.merge(entity, { ...blankValues(entity.collection), ...given });
  }

  remove(entity: Entity): void {
    this._mEntities.delete(entity.address);
    this._aLinks = this._aLinks.filter((link) => !Object.values(link).includes(entity));
  }

  related(source: Entity, { target, fromEnd, toEnd, foreignKey }: Navigation): Entity[] {
    if (!foreignKey) return this._aLinks.filter((link) => link[fromEnd] === source).map((link) => link[toEnd]);
    return this.list(target).filter((other) =>
      foreignKey.isAtSource ? refersTo(source, other, foreignKey) : refersTo(other, source, foreignKey),
    );
  }

  /** Relates two entities. In a navigation to one entity, the target replaces the present one. */
  link(source: Entity, navigation: Navigation, target: Entity): void {
    const { fromEnd, toEnd, toMany, fromMany, foreignKey } = navigation;
    const displaced = toMany ? [] : this.related(source, navigation).filter((present) => present !== target);
    for (const present of displaced) this.unlink(source, navigation, present);

    if (foreignKey) {
      const [dependent, principal] = foreignKey.isAtSource ? [source, target] : [target, source];
      this._refer(dependent, principal, foreignKey);
    } else {
      const isReplaced = (link: Link) => link[toEnd] === target && (!fromMany || link[fromEnd] === source);
      this._aLinks = [...this._aLinks.filter((link) => !isReplaced(link)), { [fromEnd]: source, [toEnd]: target }];
    }
  }

  unlink(source: Entity, { fromEnd, toEnd, foreignKey }: Navigation, target: Entity): void {
    if (foreignKey) this._refer(foreignKey.isAtSource ? source : target, undefined, foreignKey);
    else this._aLinks = this._aLinks.filter((link) => link[fromEnd] !== source || link[toEnd] !== target);
  }

  /** Runs `change`, and takes back all that it has done if it throws. */
  atomically<Result>(change: () => Result): Result {
    const [entities, links] = [new Map(this._mEntities), this._aLinks];
    const values = new Map([...entities.values()].map((entity) => [entity, entity.values]));
    try {
      return change();
    } catch (error) {
      [this._mEntities, this._aLinks] = [entities, links];
      for (const [entity, earlier] of values) entity.values = earlier;
      throw error;
    }
  }

  /** Points a foreign key at an entity, or at none. Refuses if that would change the dependent's own key. */
  private _refer(dependent: Entity, principal: Entity | undefined, foreignKey: ForeignKey): void {
    const reference = referenceTo(principal, foreignKey);
    const changes = (name: string) => name in reference && !equal(reference[name], dependent.values[name]);
    if (dependent.collection.keyNames.some(changes)) refuse(400, ERROR_MESSAGES.LINK_IN_KEY, dependent.address);
    this.merge(dependent, reference);
  }

  private _createKeyValue(collection: Collection, name: string): unknown {
    const typeName = collection.type.member(name).name ?? "";
    if (typeName === "Edm.Guid") return createGuid();
    if (!INTEGER_TYPE.test(typeName) && !["Edm.String", "Edm.Int64", "Edm.Decimal"].includes(typeName)) {
      refuse(400, ERROR_MESSAGES.INVALID_KEY, name);
    }
    const texts = this.list(collection).map(({ values }) => String(values[name]));
    const numbers = texts.filter((text) => /^\d+$/.test(text)).map(BigInt);
    const next = numbers.reduce((highest, number) => (number > highest ? number : highest), 0n) + 1n;
    return INTEGER_TYPE.test(typeName) ? Number(next) : String(next);
  }
}

/** Returns the foreign key values that refer to this entity, or to none. */
export function referenceTo(principal: Entity | undefined, { properties }: ForeignKey): Entry {
  return Object.fromEntries(properties.map(([name, key]) => [name, principal?.values[key] ?? null]));
}

function refersTo(dependent: Entity, principal: Entity, { properties }: ForeignKey): boolean {
  return properties.every(([name, key]) => equal(dependent.values[name], principal.values[key]));
}

function blankValues({ type }: Collection): Entry {
  return Object.fromEntries(type.getProperties().map(({ name }) => [name, null]));
}

/** Makes a random GUID without `crypto.randomUUID`, which pages lack that are not served securely. */
function createGuid(): string {
  return "xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx".replace(/x/g, () => Math.floor(Math.random() * 16).toString(16));
}
