/*
 * Evaluates the system query options of one request against stored entities. The constructor
 * refuses unknown options and malformed values, `pick` then filters, sorts, counts and pages, and
 * `present` turns the chosen entities into answer entries with expansions and selected members.
 * Filtering and sorting work on converted copies of the values, in which numbers and literals can
 * be compared, while the entities themselves pass through unchanged. The filter and select
 * expressions are handed to an evaluator supplied from outside.
 */
import { writeLiteral } from "../../../model/odata/literals";
import { memberOf } from "../../../model/paths";
import type { ValueType } from "../../../platform/odata/resources";
import type { Entry } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { compare, normalizeLiterals, toJsonDate } from "./comparisons";
import { ERROR_MESSAGES, refuse } from "./refusal";
import type { Collection } from "./schema";
import type { Entity, Store } from "./store";

/** The two query options that the mock server itself evaluates. */
export interface OptionEvaluator {
  /**
   * Must return the very objects it was given, not copies, because the caller recognizes them by
   * identity.
   */
  _recursiveOdataQueryFilter(entries: Entry[], filter: string): Entry[];
  _getOdataQuerySelect(entries: Entry[], select: string): Entry[];
}

/** The system query options, each with the values that it takes. */
const OPTIONS = new Map(
  Object.entries({
    $expand: /\S/,
    $filter: /\S/,
    $format: /^(json|atom|xml)$/,
    $inlinecount: /^(allpages|none)$/,
    $orderby: /\S/,
    $select: /\S/,
    $skip: /^\d+$/,
    $top: /^\d+$/,
  }),
);

/** Applies the query options of one request. Custom options, which have no "$", are ignored. */
export class Query {
  private readonly _oOptions: URLSearchParams;
  private readonly _oStore: Store;
  private readonly _oEvaluator: OptionEvaluator;
  private readonly _oRoot: URL;

  constructor(options: URLSearchParams, store: Store, evaluator: OptionEvaluator, root: URL) {
    for (const [name, value] of options) {
      // An unknown name such as $x has no pattern, so it is refused just like $top=-1, while
      // custom=1 passes.
      if (name.startsWith("$") && !OPTIONS.get(name)?.test(value)) refuseOption(name, value);
    }
    this._oOptions = options;
    this._oStore = store;
    this._oEvaluator = evaluator;
    this._oRoot = root;
  }

  /** Applies `$filter`, `$orderby`, `$skip` and `$top`, and adds the inline count if it is asked for. */
  pick(collection: Collection, entities: Entity[]): { page: Entity[]; count?: { __count: string } } {
    const options = this._oOptions;
    const matches = this._sort(collection, this._filter(entities));
    // A missing `$skip` gives Number(null), which is 0, and a missing `$top` gives no limit.
    // Skipping has to come before taking: skip 1 and top 1 yield the second match.
    const page = matches.slice(Number(options.get("$skip"))).slice(0, Number(options.get("$top") ?? Infinity));
    // The count covers all matches before paging, so three matches with `$top=1` report "3".
    return options.get("$inlinecount") === "allpages" ? { page, count: { __count: String(matches.length) } } : { page };
  }

  /** Turns entities into the entries of an answer, applying `$expand` and `$select`. */
  present(collection: Collection, entities: Entity[]): Entry[] {
    const expansions = this._itemsOf("$expand").map((path) => path.split("/"));
    // Checked up front because `_toEntry` would silently ignore an unknown name, and with no
    // entities it would not run at all.
    for (const names of expansions) checkNavigations(collection, names);
    const entries = entities.map((entity) => this._toEntry(entity, expansions));
    const select = this._oOptions.get("$select");
    return select ? this._oEvaluator._getOdataQuerySelect(entries, select) : entries;
  }

  uriOf({ address }: Entity): string {
    // The address is appended as it stands, so the root must end in a slash.
    return this._oRoot.href + address;
  }

  private _itemsOf(option: string): string[] {
    const items = this._oOptions.get(option)?.split(",") ?? [];
    return items.map((item) => item.trim());
  }

  private _filter(entities: Entity[]): Entity[] {
    const filter = this._oOptions.get("$filter");
    if (!filter) return entities;
    // One entry per entity in the same order, which lets the index below lead from an entity to
    // its entry.
    const entries = entities.map((entity) => this._toComparable(entity, filter));
    const passed = new Set(this._oEvaluator._recursiveOdataQueryFilter(entries, normalizeLiterals(filter)));
    return entities.filter((_, index) => passed.has(entries[index]));
  }

  private _sort({ type }: Collection, entities: Entity[]): Entity[] {
    // Sorts by the last item first. The sort is stable, so for "Placed,ID" the order by ID
    // survives among equal values of Placed, and the first item decides overall.
    return this._itemsOf("$orderby").reduceRight((sorted, item) => {
      const [, path, direction] = /^(\S+)(?: +(asc|desc))?$/.exec(item) ?? refuseOption("$orderby", item);
      const names = path.split("/");
      const valueType = names.reduce((owner, name) => owner.member(name), type);
      // A path whose type has no name is treated as an unknown property.
      if (!valueType.name) refuse(400, ERROR_MESSAGES.PROPERTY_NOT_FOUND, path);

      // The sign also turns the place of nulls: first when ascending, last when descending.
      const sign = direction === "desc" ? -1 : 1;
      return sorted
        .map((entity) => ({ entity, value: names.reduce<unknown>(memberOf, this._toComparable(entity, path)) }))
        .sort((a, b) => sign * compareNullsFirst(a.value, b.value))
        .map(({ entity }) => entity);
    }, entities);
  }

  /** Returns an entity's values in comparable form, with those of the related entities that the expression names. */
  private _toComparable(entity: Entity, expression: string): Entry {
    const entry = comparableMembers(entity.values, entity.collection.type);
    for (const navigation of entity.collection.navigations.values()) {
      const step = `${navigation.name}/`;
      if (navigation.toMany || !expression.includes(step)) continue;
      const [target] = this._oStore.related(entity, navigation);
      // Taking the step out turns "Customer/Address/City" into "Address/City" for the related
      // entity. The expression shrinks at every level, so the recursion ends even where
      // navigations lead in a circle.
      entry[navigation.name] = target ? this._toComparable(target, expression.replace(step, "")) : null;
    }
    return entry;
  }

  private _toEntry(entity: Entity, expansions: string[][]): Entry {
    const { __metadata, ...values } = entity.values;
    const uri = this.uriOf(entity);
    const navigations = [...entity.collection.navigations.values()].map((navigation) => {
      const { name, toMany } = navigation;
      // Keeps the rest of each path that starts here. [["Customer", "Orders"]] gives [["Orders"]]
      // below Customer, and [["Items"]] gives [[]], which is not empty and so still expands Items
      // but nothing beneath it.
      const below = expansions.filter(([first]) => first === name).map((names) => names.slice(1));
      if (below.length === 0) return [name, { __deferred: { uri: `${uri}/${name}` } }];
      const results = this._oStore.related(entity, navigation).map((target) => this._toEntry(target, below));
      return [name, toMany ? { results } : (results[0] ?? null)];
    });
    const type = __metadata?.type ?? entity.collection.type.name;
    // A stored type comes before that of the collection, since an entity may be of a derived type.
    return { __metadata: { uri, type }, ...values, ...Object.fromEntries(navigations) };
  }
}

function refuseOption(name: string, value: string): never {
  refuse(400, ERROR_MESSAGES.INVALID_QUERY_OPTION, `${name}=${value}`);
}

/**
 * Follows the path through the target collections, one name per call, and refuses the first name
 * that is no navigation.
 */
function checkNavigations({ navigations }: Collection, [name, ...rest]: string[]): void {
  const { target } = navigations.get(name) ?? refuse(400, ERROR_MESSAGES.PROPERTY_NOT_FOUND, name);
  if (rest.length > 0) checkNavigations(target, rest);
}

function compareNullsFirst(a: unknown, b: unknown): number {
  // Null against a value gives 0 - 1 = -1, and two nulls give 0, so `compare` sees real values
  // only.
  return a == null || b == null ? Number(a != null) - Number(b != null) : compare(a, b);
}

function comparableMembers(values: Entry, type: ValueType): Entry {
  const members = Object.entries(values).map(([name, value]) => [name, comparableValue(value, type.member(name))]);
  return Object.fromEntries(members);
}

/** Converts a stored value to the form in which a filter reads its literal: 5.00M as a number, guid'…' as written. */
function comparableValue(value: unknown, type: ValueType): unknown {
  if (value instanceof Date) return toJsonDate(value);
  if (isEntry(value)) return comparableMembers(value, type);
  if (typeof value !== "string") return value;
  // The literal takes the same normalization as the filter text, so both sides end up in one
  // spelling.
  if (/^Edm\.(Guid|Time|Binary)$/.test(type.name ?? "")) return normalizeLiterals(writeLiteral(value, type.name));
  // Stored numbers may be texts; compared as such, "9.50" would come after "20.00".
  return /^Edm\.(S?Byte|Int\d+|Decimal|Single|Double)$/.test(type.name ?? "") ? Number(value) : value;
}
