/*
 * Turns one request to the simulated service into a response. The constructor settles the
 * effective method and the path, and `answer` resolves that path to a place in the data and picks
 * the handler for it. The handlers read through the query or change the shared store, and write
 * their results in the format the request calls for. Refusals are thrown, so the caller has to
 * turn them into responses.
 */
import { memberOf } from "../../../model/paths";
import type { Resource, ValueType } from "../../../platform/odata/resources";
import { containersOf, findNamed } from "../../../platform/odata/serviceMetadata";
import type { Entry, Feed } from "../../../platform/odata/types";
import { isEntry, writePrimitive } from "../../../platform/odata/values";
import type { PageRequest, PageResponse } from "../../../platform/pageServer";
import { type Content, formatOf, readBody } from "./formats";
import type { Simulation } from "./mockData";
import { findByUri, ownValues, relatedValues, storeNested } from "./payloads";
import { findPlace, findProperty, notFound, type Place, requireEntity } from "./places";
import type { Query } from "./query";
import { splitOutsideLiterals } from "./quotedText";
import { ERROR_MESSAGES, refuse } from "./refusal";
import type { Entity } from "./store";

const STATUS_TEXTS: Record<number, string> = {
  200: "OK",
  201: "Created",
  202: "Accepted",
  204: "No Content",
  400: "Bad Request",
  404: "Not Found",
  405: "Method Not Allowed",
  409: "Conflict",
  500: "Internal Server Error",
  501: "Not Implemented",
};

export function createResponse(status: number, content?: Content, location?: string): PageResponse {
  // Spreading `undefined` adds nothing, so a response without content has no `Content-Type`.
  const headers = {
    DataServiceVersion: "2.0",
    ...(content && { "Content-Type": content.type }),
    ...(location && { Location: location }),
  };
  return { status, statusText: STATUS_TEXTS[status] ?? "", headers, body: content?.body ?? "" };
}

/** Carries out one request. What cannot be done is thrown as a refusal. */
export class Exchange {
  private readonly _oRequest: PageRequest;
  private readonly _oRoot: URL;
  private readonly _oSimulation: Simulation;
  private readonly _oQuery: Query;
  private readonly _sMethod: string;
  private readonly _sPath: string;

  constructor(request: PageRequest, root: URL, simulation: Simulation, query: Query) {
    this._oRequest = request;
    this._oRoot = root;
    this._oSimulation = simulation;
    this._oQuery = query;
    // Only a POST can name another method in this header: a POST with `MERGE` is handled as MERGE,
    // while a GET keeps its own method.
    this._sMethod = (request.method === "POST" && request.headers["x-http-method"]) || request.method;
    // Relies on a root path that ends with a slash; otherwise the rest would begin with one.
    // Decoding comes before splitting, so `Items('a%2Fb')/Name` becomes `Items('a/b')/Name`.
    this._sPath = decodeURIComponent(request.url.pathname.slice(root.pathname.length));
  }

  answer(): PageResponse {
    // A slash inside a quoted key does not split, so `Items('a/b')/Name` gives two segments. Empty
    // segments, as from a closing slash, are dropped.
    const segments = splitOutsideLiterals(this._sPath, /\//g).filter(Boolean);
    if (segments.length === 0 || segments[0] === "$metadata") return this._describeService(segments[0]);
    // Has to come before `findPlace`, which would otherwise be asked to resolve the function's
    // name as data.
    if (containersOf(this._oSimulation.metadata).some(({ functionImport }) => findNamed(functionImport, segments[0]))) {
      refuse(501, ERROR_MESSAGES.FUNCTION_NOT_SIMULATED, segments[0]);
    }

    // `$links` is taken out of the path and kept as a flag, so `A(1)/$links/B` leads to the same
    // place as `A(1)/B`.
    const isLinks = segments.includes("$links");
    const steps = segments.filter((segment) => segment !== "$links");
    const [place, rest] = findPlace(this._oSimulation, steps);
    // `$count` has to be tested first, since whatever else is left over is read as a property.
    if (rest.join("/") === "$count") return this._count(place);
    if (rest.length > 0) return this._readProperty(requireEntity(place, rest[0]), rest);
    if (this._sMethod === "GET") return isLinks ? this._readLinks(place) : this._readEntities(place);
    if (isLinks) return this._changeLink(place);
    // The path alone chooses the handler here, and the handler then refuses methods that do not
    // fit, such as PUT on a list or POST on a single entity.
    return place.isList ? this._create(place) : this._change(requireEntity(place, this._sPath));
  }

  private _describeService(metadataSegment?: string): PageResponse {
    this._allow("GET");
    const { metadataText, collections } = this._oSimulation;
    if (metadataSegment) return createResponse(200, { type: "application/xml", body: metadataText });
    return createResponse(200, formatOf(this._oRequest).serviceDocument([...collections.keys()], this._oRoot.href));
  }

  private _count({ collection, entities }: Place): PageResponse {
    this._allow("GET");
    // Counts the picked page, not all the entities of the place.
    const { page } = this._oQuery.pick(collection, entities);
    return createResponse(200, { type: "text/plain", body: String(page.length) });
  }

  private _readEntities(place: Place): PageResponse {
    return this._read(place, "entries", (entities) => this._oQuery.present(place.collection, entities));
  }

  private _readLinks(place: Place): PageResponse {
    return this._read(place, "links", (entities) => entities.map((entity) => ({ uri: this._oQuery.uriOf(entity) })));
  }

  /** Answers with one entity or a page of them, and with 204 for a navigation that has no target. */
  private _read(place: Place, kind: Resource["kind"], present: (entities: Entity[]) => Entry[]): PageResponse {
    const { collection, entities, isList } = place;
    // Only a single-valued place gets 204. An empty list is still answered with 200 and empty
    // `results`.
    if (!isList && entities.length === 0) return createResponse(204);
    if (!isList) return createResponse(200, this._write(present(entities)[0], kind, collection.type));
    // Picking applies to lists alone; a single entity goes straight to `present`. Spreading
    // `count` adds its members beside `results`, or nothing if it is undefined.
    const { page, count } = this._oQuery.pick(collection, entities);
    return createResponse(200, this._write({ ...count, results: present(page) }, kind, collection.type));
  }

  private _readProperty(entity: Entity, names: string[]): PageResponse {
    // `$value` is a suffix only behind a property: `Name/$value` reads `Name` as plain text,
    // whereas a lone `$value` is looked up as a property name.
    const isRaw = names.length > 1 && names.at(-1) === "$value";
    const { name, owner, value } = findProperty(entity, isRaw ? names.slice(0, -1) : names);
    this._allow("GET");
    if (!isRaw) return createResponse(200, this._write({ [name]: value }, "property", owner));
    // Null and nested records have no plain-text form.
    if (value === null || isEntry(value)) notFound("$value");
    return createResponse(200, { type: "text/plain", body: writePrimitive(value, owner.member(name).name) });
  }

  private _create({ collection, origin }: Place): PageResponse {
    this._allow("POST");
    const { store } = this._oSimulation;
    // The body is read before the store is touched, so a body that is refused leaves no
    // half-created entity.
    const entry = readBody(this._oRequest, collection.type);
    const values = origin ? relatedValues(origin.source, origin.navigation, entry) : ownValues(collection, entry);
    const entity = store.insert(collection, values);
    // The link and the nested entries both need the stored entity, so they follow `insert`. The
    // response is built last and therefore reflects them.
    if (origin) store.link(origin.source, origin.navigation, entity);
    storeNested(store, entity, entry);

    const [created] = this._oQuery.present(collection, [entity]);
    return createResponse(201, this._write(created, "entries", collection.type), this._oQuery.uriOf(entity));
  }

  /** Updates an entity's own properties, or deletes it. Its relations change through `$links` or a foreign key. */
  private _change(entity: Entity): PageResponse {
    this._allow("PUT", "MERGE", "PATCH", "DELETE");
    const { store } = this._oSimulation;
    // Kept as a function so that DELETE never reads a body.
    const readValues = () => ownValues(entity.collection, readBody(this._oRequest, entity.collection.type));
    if (this._sMethod === "DELETE") store.remove(entity);
    else if (this._sMethod === "PUT") store.replace(entity, readValues());
    else store.merge(entity, readValues());
    return createResponse(204);
  }

  private _changeLink(place: Place): PageResponse {
    const { store } = this._oSimulation;
    // Without a navigation in the path there is no origin, and so no link to change.
    const { source, navigation } = place.origin ?? notFound("$links");
    if (this._sMethod === "DELETE") {
      store.unlink(source, navigation, requireEntity(place, this._sPath));
    } else {
      // A to-many navigation gains a link by POST, while a to-one navigation has its target set by
      // PUT.
      this._allow(navigation.toMany ? "POST" : "PUT");
      const uri = memberOf(readBody(this._oRequest), "uri");
      // The target must already exist in the store: a link never creates an entity.
      store.link(source, navigation, findByUri(store, navigation.target, uri) ?? notFound(String(uri)));
    }
    return createResponse(204);
  }

  private _write(data: Entry | Feed, kind: Resource["kind"], type: ValueType): Content {
    return formatOf(this._oRequest).data(data, { uri: this._oRequest.url.href, kind, type });
  }

  /**
   * Tests the effective method, after any override by header. Handlers that change data must call
   * it before they touch the store, because a refusal undoes nothing.
   */
  private _allow(...methods: string[]): void {
    if (!methods.includes(this._sMethod)) refuse(405, ERROR_MESSAGES.METHOD_NOT_ALLOWED, this._sMethod);
  }
}
