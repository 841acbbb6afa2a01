/*
 * Loads annotation documents, reads them against the service's metadata and merges the results,
 * reporting the outcome by events. Each URL has a slot in `mLoaded`: an answer goes through
 * `setXML` and `parse` into its slot, and `checkAllLoaded` merges the slots once none is false.
 * Parsing needs the metadata, so a document that arrives earlier waits as a metadata listener. A
 * document that fails leaves its slot false, which holds back "loaded" for the whole set. The
 * small reader methods further down hand their work to the annotation readers, with the selection
 * back end that `parse` last chose.
 */
import { declareClass, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import BaseObject from "../../base/Object";
import { assert } from "../../kit/assert";
import { log } from "../../kit/log";
import { isEmptyObject } from "../../kit/objects";
import type { TimerId } from "../../kit/timers";
import { sendRequest } from "../../platform/odata/client";
import { textHandler } from "../../platform/odata/handlers";
import type { ServiceMetadata } from "../../platform/odata/serviceMetadata";
import type { ODataError, ODataResponse, RequestHandle } from "../../platform/odata/types";
import type { AttachArguments, Handler } from "../events";
import { DocumentParser, readReferences } from "./annotations/documentParser";
import {
  addEdmTypes,
  collectPropertiesMetadata,
  findEdmType,
  isNavigationProperty,
  type PropertiesMetadata,
  type PropertyTypes,
  type SchemaInfo,
} from "./annotations/edmTypes";
import { type AnnotationMap, type AnnotationValue, mergeInto, type ServiceAnnotations } from "./annotations/maps";
import {
  legacyBackEnd,
  parseInOldInternetExplorer,
  type SelectionBackEnd,
  Selector,
  standardBackEnd,
} from "./annotations/selection";
import { type Aliases, readAttributes, replaceWithAlias, ValueReader } from "./annotations/valueReader";
import { Announcer } from "./announcer";
import type ODataMetadata from "./ODataMetadata";

export interface AnnotationsLoaded {
  annotations: ServiceAnnotations;
}

/** The status is 0 when no answer arrived. */
export interface AnnotationsFailure {
  message: string;
  statusCode: number;
  statusText: string;
  url: string;
  responseText: string;
}

/**
 * `error` is called before `setXML` returns. `success` may come much later, and more than once if
 * the metadata is loaded again.
 */
export interface DocumentCallbacks {
  success?: (result: { annotations: ServiceAnnotations; xmlDoc: Document }) => void;
  error?: (result: { xmlDoc: Document }) => void;
}

/**
 * Loads the OData version 4 annotation documents of a service, reads them against its metadata and merges them.
 * "loaded" comes once the metadata and all documents are in, "failed" for each document that is not.
 */
@published
export default class ODataAnnotations extends declareClass(EventProvider, "qel.ui.model.odata.ODataAnnotations", {
  publicMethods: ["parse", "getAnnotationsData", "attachFailed", "detachFailed", "attachLoaded", "detachLoaded"],
}) {
  oMetadata?: ODataMetadata;
  oAnnotations: ServiceAnnotations | null = null;
  bLoaded = false;
  bAsync: boolean;
  xPath: SelectionBackEnd | null = null;
  aAnnotationURI?: string | string[] | null;
  /**
   * The latest failure only; when several documents fail, each one still gets its own event.
   */
  error: AnnotationsFailure | null = null;
  /**
   * Has the same indexes as the URLs. An entry becomes null once its request is answered, so that
   * `destroy` aborts just the open ones.
   */
  oRequestHandles: (RequestHandle | null)[] = [];
  oLoadEvent: TimerId | null = null;
  oFailedEvent: TimerId | null = null;
  /**
   * Once true it stays true, and from then on `getXPath` picks the legacy back end.
   */
  xmlCompatVersion = false;
  /** The result of each document, or false while there is none. */
  mLoaded?: { length: number; [index: number]: ServiceAnnotations | false };
  oServiceMetadata?: ServiceMetadata;

  private readonly _oAnnouncer = new Announcer();
  /**
   * Kept because detaching needs the very function that was attached.
   */
  private readonly _aMetadataListeners: (() => void)[] = [];

  /**
   * Loads the documents, synchronously unless `async` is set. Without a URL it loads nothing, and only serves `setXML`.
   */
  constructor(annotationURI?: string | string[] | null, metadata?: ODataMetadata, settings?: { async?: boolean }) {
    super();
    this.oMetadata = metadata;
    this.bAsync = settings?.async ?? false;
    this.aAnnotationURI = annotationURI;
    if (!annotationURI) return;

    this.loadXML();
    // Asynchronous failures are left to the "failed" event. Synchronous requests have been
    // answered by now, so `error` can be checked at once.
    if (this.bAsync) return;
    assert(metadata, "Metadata must be available for synchronous annotation loading");
    if (this.error) log.error(`OData annotations could not be loaded: ${this.error.message}`);
  }

  /** Returns the merged annotations, or null until all documents are in. */
  getAnnotationsData(): ServiceAnnotations | null {
    return this.oAnnotations;
  }

  isLoaded(): boolean {
    return this.bLoaded;
  }

  /**
   * One failed document is enough, even while others are still loading.
   */
  isFailed(): boolean {
    return this.error !== null;
  }

  attachLoaded(...args: AttachArguments<AnnotationsLoaded>): this {
    return this.attachEvent("loaded", ...args);
  }

  detachLoaded(handler: Handler<AnnotationsLoaded>, listener?: object): this {
    return this.detachEvent("loaded", handler, listener);
  }

  fireLoaded(parameters?: AnnotationsLoaded): this {
    return this.fireEvent("loaded", parameters);
  }

  attachFailed(...args: AttachArguments<AnnotationsFailure>): this {
    return this.attachEvent("failed", ...args);
  }

  detachFailed(handler: Handler<AnnotationsFailure>, listener?: object): this {
    return this.detachEvent("failed", handler, listener);
  }

  fireFailed(parameters?: AnnotationsFailure): this {
    return this.fireEvent("failed", parameters);
  }

  loadXML(): void {
    const urls = Array.isArray(this.aAnnotationURI) ? this.aAnnotationURI : [this.aAnnotationURI ?? ""];
    this.aAnnotationURI = urls;
    this.mLoaded = { length: urls.length };
    // Every slot must be false before the first request goes out. A synchronous answer runs
    // `checkAllLoaded` within this loop's successor, and a slot that was merely undefined would
    // pass there as loaded.
    for (const index of urls.keys()) this.mLoaded[index] = false;
    for (const [index, url] of urls.entries()) this._loadDocument(index, url);
  }

  /**
   * Parses one document, given as such or as text, and gives false when it is malformed. Without metadata yet, the
   * parse happens whenever the metadata reports "loaded". The result goes to `success` only.
   */
  setXML(xml: Document | null | undefined, text = "", { success, error }: DocumentCallbacks = {}): boolean {
    const legacyDocument = parseInOldInternetExplorer(text);
    if (legacyDocument) this.xmlCompatVersion = true;
    const xmlDoc = legacyDocument ?? xml ?? new DOMParser().parseFromString(text, "application/xml");
    // `DOMParser` does not throw on malformed XML but returns a document with a `parsererror`
    // element, so that has to be looked for.
    if (!xmlDoc.documentElement || xmlDoc.getElementsByTagName("parsererror").length > 0) {
      error?.({ xmlDoc });
      return false;
    }

    const parse = () => {
      const annotations = this.parse(xmlDoc);
      success?.({ annotations, xmlDoc });
    };
    if (isEmptyObject(this.oMetadata?.getServiceMetadata())) {
      this._aMetadataListeners.push(parse);
      this.oMetadata?.attachLoaded(parse);
    } else {
      parse();
    }
    // True says only that the document is well formed; its parse may still be waiting for the
    // metadata.
    return true;
  }

  /** Once all documents are there, merges them in the order of their URLs and fires "loaded". */
  checkAllLoaded(): void {
    // Before `loadXML` there are no slots. The single false stands in for them, because `every`
    // would accept an empty list and "loaded" would be fired with nothing in it.
    const documents = Array.from(this.mLoaded ?? [false as const]);
    if (!documents.every((document) => document !== false)) return;

    // Starts from an empty object, so a repeated run, after the metadata was loaded again, does
    // not build on the previous merge.
    const annotations: ServiceAnnotations = {};
    for (const document of documents) mergeInto(annotations, document);
    this.oAnnotations = annotations;
    // The result and this flag are set before the event, so that its handlers can already rely on
    // `getAnnotationsData` and `isLoaded`.
    this.bLoaded = true;
    this.oLoadEvent = this._oAnnouncer.announce(this.bAsync, () => this.fireLoaded({ annotations }));
  }

  /** Ends the requests and parses that are still to come, without an event. Listeners stay attached. */
  override destroy(): void {
    for (const handle of this.oRequestHandles.filter((pending) => pending !== null)) {
      // Must be set before `abort`, which may call the error handler: `_onFailure` looks for this
      // flag and then stays silent.
      handle.bSuppressErrorHandlerCall = true;
      handle.abort();
    }
    // Comes after the loop, since `_onFailure` finds the flag through the handle in this list.
    this.oRequestHandles.fill(null);
    for (const listener of this._aMetadataListeners.splice(0)) this.oMetadata?.detachLoaded(listener);
    // Calls the base method directly, because `super.destroy()` would go through `EventProvider`.
    BaseObject.prototype.destroy.call(this);
    this._oAnnouncer.cancel();
    this.oLoadEvent = this.oFailedEvent = null;
  }

  /** Reads the annotations of one document. The service's metadata must be loaded. */
  parse(xml: Document): ServiceAnnotations {
    // Chosen anew for each parse, since `setXML` may have switched to the legacy mode in the
    // meantime. `_select` then uses it.
    this.xPath = this.getXPath();
    this.oServiceMetadata = this.oMetadata?.getServiceMetadata();
    return new DocumentParser(this._select(xml), this.oServiceMetadata).parse();
  }

  getXPath(): SelectionBackEnd {
    return this.xmlCompatVersion ? legacyBackEnd : standardBackEnd;
  }

  _parseAliases(xml: Document, references: AnnotationMap, aliases: Aliases): void {
    readReferences(this._select(xml), references, aliases);
  }

  replaceWithAlias(text: string, aliases: Aliases): string {
    return replaceWithAlias(text, aliases);
  }

  getPropertyValue(xml: Document, element: Element, aliases?: Aliases): AnnotationValue {
    return new ValueReader(this._select(xml), aliases).readValue(element);
  }

  getPropertyValues(xml: Document, record: Element, aliases?: Aliases): AnnotationValue {
    return new ValueReader(this._select(xml), aliases).readRecord(record);
  }

  getApplyFunctions(xml: Document, apply: Element): AnnotationMap {
    return new ValueReader(this._select(xml)).readApply(apply);
  }

  getSimpleNodeValue(xml: Document, element: Element): AnnotationMap {
    return new ValueReader(this._select(xml)).readSimpleValue(element);
  }

  getPropertyValueAttributes(element: Element, aliases: Aliases = {}): AnnotationMap {
    return readAttributes(element, aliases);
  }

  getAllPropertiesMetadata(metadata: ServiceMetadata): PropertiesMetadata {
    return collectPropertiesMetadata(metadata);
  }

  /** Adds `EdmType` to the paths inside an annotation value, in place. */
  setEdmTypes<Value>(value: Value, types: PropertyTypes, target: string, schema: SchemaInfo): Value {
    // Looks types up through the method, so an override of `getEdmType` takes effect here too.
    addEdmTypes(value, (path) => this.getEdmType(path, types, target, schema));
    return value;
  }

  getEdmType(path: string, types: PropertyTypes, target: string, schema: SchemaInfo): string | undefined {
    return findEdmType(path, types, target, schema);
  }

  isNavProperty(entityTypeName: string, name: string, metadata: ServiceMetadata): boolean {
    return isNavigationProperty(entityTypeName, name, metadata);
  }

  private _select(xml: Document): Selector {
    // The reader methods can be called before any parse; the back end is then worked out on the
    // spot.
    return new Selector(this.xPath ?? this.getXPath(), xml);
  }

  private _loadDocument(index: number, url: string): void {
    const handle = sendRequest(
      { requestUri: url, async: this.bAsync },
      (_, response) => this._onResponse(index, url, response),
      (error) => this._onFailure(index, url, error),
      textHandler,
    );
    // A synchronous request is over when `sendRequest` returns, so there is nothing left to abort.
    if (this.bAsync) this.oRequestHandles[index] = handle;
  }

  private _onResponse(index: number, url: string, response: ODataResponse): void {
    // Dropped first, so that a later `destroy` does not abort a finished request.
    this.oRequestHandles[index] = null;
    this.setXML(null, response.body, {
      success: ({ annotations }) => {
        // The index keeps the order of the URLs whatever the order of the answers. If the second
        // of two arrives first, slot 1 is filled, slot 0 is still false, and `checkAllLoaded`
        // waits.
        if (this.mLoaded) this.mLoaded[index] = annotations;
        this.checkAllLoaded();
      },
      // The response is passed along, so a malformed document that came with status 200 is
      // reported with `statusCode` 200 and its text.
      error: () => this._onFailure(index, url, { message: "Malformed XML document", response }),
    });
  }

  /**
   * Leaves `mLoaded[index]` false on purpose of the all-or-nothing rule: with one good and one
   * failed document, "failed" is fired and "loaded" is not.
   */
  private _onFailure(index: number, url: string, { message, response }: ODataError): void {
    if (this.oRequestHandles[index]?.bSuppressErrorHandlerCall) return;
    this.oRequestHandles[index] = null;

    const { statusCode = 0, statusText = "", body: responseText = "" } = response ?? {};
    // A local copy for the event, since another failure may replace `this.error` before the
    // handlers run.
    const failure = { message, statusCode, statusText, url, responseText };
    this.error = failure;
    this.oFailedEvent = this._oAnnouncer.announce(this.bAsync, () => this.fireFailed(failure));
  }
}
