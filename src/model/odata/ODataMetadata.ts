import { declareClass, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import BaseObject from "../../base/Object";
import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { getOwn, isEmptyObject, setOwn } from "../../kit/objects";
import type { TimerId } from "../../kit/timers";
import { sendRequest } from "../../platform/odata/client";
import { INVALID_METADATA } from "../../platform/odata/edmx";
import { metadataHandler } from "../../platform/odata/handlers";
import type { HeaderMap } from "../../platform/odata/headers";
import {
  type Annotation,
  type ComplexType,
  containersOf,
  type EntitySet,
  type EntityType,
  findEntitySet,
  findNamed,
  findSchemaMember,
  type FunctionImport,
  isSchemaNamed,
  lineageOf,
  type NavigationProperty,
  type Property,
  type Schema,
  type SchemaMembers,
  type ServiceMetadata,
  splitQualifiedName,
  withoutKeyPredicate,
} from "../../platform/odata/serviceMetadata";
import type { ODataError, ODataRequest, RequestHandle, SuccessCallback } from "../../platform/odata/types";
import { Namespace } from "../../platform/odata/xml";
import type { AttachArguments, Handler } from "../events";
import { memberOf, trimSlashes } from "../paths";
import { findAnnotation, readAnnotationPath, readMetaPath } from "./annotationPaths";
import { Announcer } from "./announcer";
import { EXTENSION_NAMESPACE } from "./namespace";

export interface MetadataSettings {
  /** Whether to load asynchronously, which is the default. */
  async?: boolean;
  user?: string;
  password?: string;
  headers?: HeaderMap;
  withCredentials?: boolean;
  /** The prefixes that "/#" paths may use, with their namespaces. */
  namespaces?: Record<string, string>;
}

export interface MetadataFailure extends ODataError {
  statusCode?: number;
  statusText?: string;
  responseText?: string;
}

/**
 * Loads the metadata document of a service and answers questions about it. The lookups return the document's own
 * records, and nothing for what they cannot find.
 */
@published
export default class ODataMetadata extends declareClass(EventProvider, "qel.ui.model.odata.ODataMetadata", {
  publicMethods: ["getServiceMetadata", "attachFailed", "detachFailed", "attachLoaded", "detachLoaded", "refresh"],
}) {
  bLoaded = false;
  bFailed = false;
  mEntityTypes: Record<string, EntityType> = {};
  oRequestHandle: RequestHandle | null = null;
  sUrl: string;
  bAsync?: boolean;
  sUser?: string;
  bWithCredentials?: boolean;
  sPassword?: string;
  mHeaders?: HeaderMap;
  oLoadEvent: TimerId | null = null;
  oFailedEvent: TimerId | null = null;
  oMetadata?: ServiceMetadata;
  pLoaded!: Promise<void>;
  mNamespaces: Record<string, string>;
  _entitySetMap?: Record<string, EntitySet>;

  /** The running loads. There may be several, since a refresh aborts none. */
  private readonly _mPendingRequests = new Map<ODataRequest, RequestHandle>();
  private readonly _oAnnouncer = new Announcer();

  constructor(url: string, settings: MetadataSettings) {
    super();
    this.sUrl = url;
    this.bAsync = settings.async;
    this.sUser = settings.user;
    this.bWithCredentials = settings.withCredentials;
    this.sPassword = settings.password;
    this.mHeaders = settings.headers;
    this.mNamespaces = settings.namespaces ?? { qel: EXTENSION_NAMESPACE, m: Namespace.metadata, "": Namespace.edmx };
    this._loadMetadata();
  }

  getServiceMetadata(): ServiceMetadata | undefined {
    return this.oMetadata;
  }

  /** Tells whether any load has succeeded. */
  isLoaded(): boolean {
    return this.bLoaded;
  }

  /** Tells whether the last finished load has failed. */
  isFailed(): boolean {
    return this.bFailed;
  }

  /** Returns the promise of the latest load. It is rejected with the parameters of the "failed" event. */
  loaded(): Promise<void> {
    return this.pLoaded;
  }

  /** Loads the document again. The present one stays in use until the new one is there. */
  refresh(): this {
    this._loadMetadata();
    return this;
  }

  attachLoaded(...args: AttachArguments<{}>): this {
    return this.attachEvent("loaded", ...args);
  }

  detachLoaded(handler: Handler<{}>, listener?: object): this {
    return this.detachEvent("loaded", handler, listener);
  }

  fireLoaded(): this {
    this.bLoaded = true;
    this.fireEvent("loaded");
    log.debug(`${this.toString()} - loaded was fired`);
    return this;
  }

  attachFailed(...args: AttachArguments<MetadataFailure>): this {
    return this.attachEvent("failed", ...args);
  }

  detachFailed(handler: Handler<MetadataFailure>, listener?: object): this {
    return this.detachEvent("failed", handler, listener);
  }

  fireFailed(parameters?: MetadataFailure): this {
    return this.fireEvent("failed", parameters);
  }

  /** Tells whether the service asks for its requests to be sent in batches. */
  getUseBatch(): boolean {
    const value: unknown = containersOf(this._requireDocument())
      .flatMap((container) => container.extensions ?? [])
      .find(({ name, namespace }) => name === "use-batch" && namespace === EXTENSION_NAMESPACE)?.value;
    return typeof value === "string" ? value.toLowerCase() === "true" : !!value;
  }

  /** Ends the pending loads without an event, and leaves their promises unsettled. Listeners stay attached. */
  override destroy(): void {
    this.oMetadata = undefined;
    for (const handle of this._mPendingRequests.values()) {
      handle.bSuppressErrorHandlerCall = true;
      handle.abort();
    }
    this._oAnnouncer.cancel();
    this.oRequestHandle = this.oLoadEvent = this.oFailedEvent = null;
    BaseObject.prototype.destroy.call(this);
  }

  _setNamespaces(namespaces: Record<string, string>): void {
    this.mNamespaces = namespaces;
  }

  _createRequest(url: string): ODataRequest {
    return {
      headers: { ...this.mHeaders, "Accept-Language": getCore().getConfiguration().getLanguage() },
      requestUri: url,
      method: "GET",
      user: this.sUser,
      password: this.sPassword,
      async: this.bAsync,
      ...(this._isAsync() && { withCredentials: this.bWithCredentials }),
    };
  }

  _loadMetadata(): void {
    const request = this._createRequest(this.sUrl);
    this.pLoaded = new Promise((resolve, reject) => {
      const fail = (error: ODataError) => this._onFailure(request, error, reject);
      const succeed: SuccessCallback = (data, response) => {
        if (hasDataServices(data)) this._onSuccess(request, data, resolve);
        else fail({ message: INVALID_METADATA, request, response });
      };
      const handle = sendRequest(request, succeed, fail, metadataHandler);
      if (!this._isAsync()) return;
      this.oRequestHandle = handle;
      this._mPendingRequests.set(request, handle);
    });
    // The event reports a failure as well, so nobody has to wait on the promise.
    this.pLoaded.catch(() => {});
  }

  /**
   * Returns the entity type that a path such as /Categories(1)/Products(2)/Name ends in, or that its function returns.
   */
  _getEntityTypeByPath(path: string | undefined): EntityType | undefined {
    assert(path, "sPath not defined!");
    if (!path || !this._assertLoaded()) return undefined;

    const [first, ...rest] = trimSlashes(path).split("/");
    const name = withoutKeyPredicate(first);
    const start = this._getEntityTypeOfSet(name) ?? this._getEntityTypeOfFunction(name);
    if (!start) return rest.length > 0 ? this._getEntityTypeOfFunction(rest[rest.length - 1]) : undefined;
    return rest.reduce(
      (type, segment) => this._getEntityTypeByNavProperty(type, withoutKeyPredicate(segment)) ?? type,
      start,
    );
  }

  /** Finds an entity type by name. A name without a namespace finds the first type of that name. */
  _getEntityTypeByName(name: string | undefined): EntityType | undefined {
    assert(name, "sName not defined!");
    if (!name || !this._assertLoaded()) return undefined;
    const cached = getOwn(this.mEntityTypes, name);
    if (cached) return cached;

    const [simpleName, namespace] = splitQualifiedName(name);
    const type = this._findMember("entityType", simpleName, (schema) => !namespace || isSchemaNamed(schema, namespace));
    if (type) setOwn(this.mEntityTypes, name, type);
    return type;
  }

  /** Finds the entity set for a path's entity type; the last one if there are several. */
  _getEntitySetByPath(path: string): EntitySet | undefined {
    this._entitySetMap ??= Object.fromEntries(
      containersOf(this._requireDocument())
        .flatMap((container) => container.entitySet ?? [])
        .map((set) => [this._getNamedEntityType(set.entityType)?.entityType ?? set.entityType, set]),
    );
    const typeName = this._getEntityTypeByPath(path)?.entityType;
    return typeName ? getOwn(this._entitySetMap, typeName) : undefined;
  }

  _getEntityTypeName(entitySetName: string | undefined): string | undefined {
    return entitySetName ? findEntitySet(this._requireDocument(), entitySetName)?.entityType : undefined;
  }

  _getObjectMetadata<Kind extends keyof SchemaMembers>(
    kind: Kind,
    name?: string,
    namespace?: string,
  ): SchemaMembers[Kind] | undefined {
    return name && namespace ? this._findMember(kind, name, (schema) => isSchemaNamed(schema, namespace)) : undefined;
  }

  _splitName(qualifiedName: string | undefined): [name?: string, namespace?: string] {
    return qualifiedName ? splitQualifiedName(qualifiedName) : [];
  }

  _getEntityTypeByNavProperty(entityType: EntityType, name: string): EntityType | undefined {
    const navigation = this._getNavigations(entityType).find((candidate) => candidate.name === name);
    if (!navigation) return undefined;
    const [first, second] =
      this._getObjectMetadata("association", ...this._splitName(navigation.relationship))?.end ?? [];
    return this._getNamedEntityType((first?.role === navigation.toRole ? first : second)?.type);
  }

  _getNavigationPropertyNames(entityType: EntityType): string[] {
    return this._getNavigations(entityType).map(({ name }) => name);
  }

  /**
   * Lists the properties of a type, the inherited ones first.
   * @internal
   */
  _getProperties(type: EntityType | ComplexType | undefined): Property[] {
    return lineageOf(this.oMetadata, type)
      .reverse()
      .flatMap(({ property }) => property ?? []);
  }

  /**
   * Lists the names of the key properties, which a derived type has from its base type.
   * @internal
   */
  _getKeyNames(type: EntityType): string[] {
    return (
      lineageOf(this.oMetadata, type)
        .find(({ key }) => key)
        ?.key?.propertyRef.map(({ name }) => name) ?? []
    );
  }

  /** Follows a path through complex types and navigation properties. It ignores what comes after a primitive property. */
  _getPropertyMetadata(type: EntityType | ComplexType | undefined, path: string): Property | undefined {
    if (!type) return undefined;
    const [name, ...rest] = trimSlashes(path).split("/");
    const property = lineageOf(this.oMetadata, type)
      .map((owner) => findNamed(owner.property, name))
      .find(Boolean);
    if (rest.length === 0 || property?.type.toLowerCase().startsWith("edm.")) return property;

    const innerType = property
      ? this._getObjectMetadata("complexType", ...this._splitName(property.type))
      : this._getEntityTypeByNavProperty(type, name);
    return this._getPropertyMetadata(innerType, rest.join("/"));
  }

  /** Finds a function import by name and HTTP method. Whatever precedes the first slash of the name is ignored. */
  _getFunctionImportMetadata(name: string, httpMethod: string): FunctionImport | null {
    const functionName = name.slice(name.indexOf("/") + 1);
    const imports = containersOf(this._requireDocument()).flatMap((container) => container.functionImport ?? []);
    return imports.find((entry) => entry.name === functionName && entry.httpMethod === httpMethod) ?? null;
  }

  /** Returns the value at a path such as /Products(1)/Name/#@qel:label or /#Product/Name/@maxLength. */
  _getAnnotation(path: string): unknown {
    return readAnnotationPath(this, path);
  }

  _getAnnotationObject(entityType: EntityType, record: unknown, metaPath: string): unknown {
    return readMetaPath(this, entityType, record, metaPath);
  }

  _getV4AnnotationObject(entityType: EntityType, record: unknown, segments: string[]): Annotation | undefined {
    return findAnnotation(this.oMetadata, entityType, record, segments);
  }

  private _isAsync(): boolean {
    return this.bAsync !== false;
  }

  private _onSuccess(request: ODataRequest, document: ServiceMetadata, resolve: () => void): void {
    this.bFailed = false;
    this.bLoaded = true;
    this.oMetadata = document;
    this._forgetRequest(request);
    resolve();
    this.oLoadEvent = this._oAnnouncer.announce(this._isAsync(), () => this.fireLoaded());
  }

  private _onFailure(request: ODataRequest, error: ODataError, reject: (failure: unknown) => void): void {
    if (this._forgetRequest(request)?.bSuppressErrorHandlerCall) return;

    const { message, response } = error;
    const failure: MetadataFailure = {
      message,
      request,
      response,
      ...(response && {
        statusCode: response.statusCode,
        statusText: response.statusText,
        responseText: response.body,
      }),
    };
    this.bFailed = true;
    reject(failure);
    this.oFailedEvent = this._oAnnouncer.announce(this._isAsync(), () => this.fireFailed(failure));
  }

  private _forgetRequest(request: ODataRequest): RequestHandle | undefined {
    const handle = this._mPendingRequests.get(request);
    this._mPendingRequests.delete(request);
    if (handle === this.oRequestHandle) this.oRequestHandle = null;
    return handle;
  }

  private _assertLoaded(): boolean {
    const isLoaded = !isEmptyObject(this.oMetadata);
    assert(isLoaded, "No metadata loaded!");
    return isLoaded;
  }

  private _requireDocument(): ServiceMetadata {
    if (!this.oMetadata) throw new Error("The service metadata is not loaded");
    return this.oMetadata;
  }

  private _findMember<Kind extends keyof SchemaMembers>(
    kind: Kind,
    name: string,
    isWanted: (schema: Schema) => boolean,
  ): SchemaMembers[Kind] | undefined {
    const found = findSchemaMember(this._requireDocument(), kind, name, isWanted);
    if (found) found.record.namespace = found.schema.namespace;
    return found?.record;
  }

  private _getNavigations(type: EntityType): NavigationProperty[] {
    return lineageOf(this.oMetadata, type)
      .reverse()
      .flatMap(({ navigationProperty }) => navigationProperty ?? []);
  }

  /**
   * Finds an entity type and stores its qualified name in the record, with any alias spelled out as payloads need it.
   */
  private _getNamedEntityType(qualifiedName: string | undefined): EntityType | undefined {
    const type = this._getObjectMetadata("entityType", ...this._splitName(qualifiedName));
    if (type) type.entityType = `${type.namespace}.${type.name}`;
    return type;
  }

  private _getEntityTypeOfSet(name: string | undefined): EntityType | undefined {
    return this._getNamedEntityType(this._getEntityTypeName(name));
  }

  private _getEntityTypeOfFunction(name: string): EntityType | undefined {
    const found = this._getFunctionImportMetadata(name, "GET") ?? this._getFunctionImportMetadata(name, "POST");
    return this._getEntityTypeOfSet(found?.entitySet);
  }
}

function hasDataServices(data: unknown): data is ServiceMetadata {
  return !!memberOf(data, "dataServices");
}
