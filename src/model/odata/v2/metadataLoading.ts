import { load } from "../../../kit/load";
import { log } from "../../../kit/log";
import { clearDelayedCall, delayedCall } from "../../../kit/timers";
import type ODataAnnotations from "../ODataAnnotations";
import ODataMetadata from "../ODataMetadata";
import ODataUtils from "../ODataUtils";
import type ODataModel from "./ODataModel";
import { createUrl } from "./transport/requests";
import type { ModelSettings } from "./settings";

/** Returns the metadata loader that all models of a service share. The first model creates it with its own settings. */
export function shareMetadata(model: ODataModel, settings: ModelSettings): ODataMetadata {
  const url = createUrl(model, "/$metadata", ODataUtils._createUrlParamsArray(settings.metadataUrlParams));
  return (model.oServiceData.oMetadata ??= new ODataMetadata(url, {
    async: model.bLoadMetadataAsync,
    user: model.sUser,
    password: model.sPassword,
    headers: model.mCustomHeaders,
    namespaces: settings.metadataNamespaces,
    withCredentials: model.bWithCredentials,
  }));
}

/** Subscribes the model to its metadata and annotations. No event fires before its creator could attach listeners. */
export function awaitDocuments(model: ODataModel): void {
  const { oMetadata: metadata, sAnnotationURI } = model;
  if (!metadata.isLoaded()) metadata.attachLoaded(model.onMetadataLoaded).attachFailed(model.onMetadataFailed);
  if (metadata.isFailed()) model.refreshMetadata();
  if (sAnnotationURI?.length) model.oAnnotations = loadAnnotations(model, sAnnotationURI);
  if (metadata.isLoaded()) model._initializeMetadata(true);
}

export function stopAwaitingDocuments(model: ODataModel): void {
  model.oMetadata.detachLoaded(model.onMetadataLoaded).detachFailed(model.onMetadataFailed);
  clearDelayedCall(model.metadataLoadEvent);
}

function loadAnnotations(model: ODataModel, urls: string | string[]): ODataAnnotations {
  const Annotations = load("qel/ui/model/odata/ODataAnnotations");
  const annotations = new Annotations(urls, model.oMetadata, { async: model.bLoadMetadataAsync });
  annotations.attachFailed((event) => model.fireAnnotationsFailed(event.getParameters()));
  annotations.attachLoaded((event) => model.fireAnnotationsLoaded(event.getParameters()));
  return annotations;
}

/** Starts the bindings and fires "metadataLoaded": now, in a moment, or when the annotations are there too. */
export function initializeMetadata(model: ODataModel, delayed?: boolean): void {
  model.bUseBatch ||= model.oMetadata.getUseBatch();
  const annotations = model.bLoadAnnotationsJoined ? model.oAnnotations : undefined;
  if (annotations) annotations.detachLoaded(announce, model).attachEventOnce("loaded", announce, model);
  else if (delayed) model.metadataLoadEvent = delayedCall(0, model, announce);
  else announce.call(model);
}

function announce(this: ODataModel): void {
  this.initialize();
  this.fireMetadataLoaded({ metadata: this.oMetadata });
  log.debug(`${this} - metadataloaded fired`);
}
