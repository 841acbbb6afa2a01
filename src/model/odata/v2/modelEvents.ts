/*
 * Gives the model a typed attach, detach and fire method for each of its own events, on top of the
 * general event methods it inherits. Each method forwards to the general one with a name from
 * `M_EVENTS`, so listeners attached by that name and those attached here meet on the same event.
 * No state is kept here. The loading code calls the fire methods, and the document objects' own
 * events are passed on through them to the model's listeners.
 */
import type { EventParameters } from "../../../base/Event";
import { log } from "../../../kit/log";
import type { AttachArguments, Handler } from "../../events";
import type { AnnotationsFailure, AnnotationsLoaded } from "../ODataAnnotations";
import type ODataMetadata from "../ODataMetadata";
import type { MetadataFailure } from "../ODataMetadata";
import { ServiceModel } from "../serviceModel";
import type { RequestEventInfo } from "./transport/eventInfo";

/**
 * The values are the names under which events are really fired; the keys only serve the code. `as
 * const` keeps each value as a literal type instead of a plain string.
 */
export const M_EVENTS = {
  RejectChange: "rejectChange",
  MetadataLoaded: "metadataLoaded",
  MetadataFailed: "metadataFailed",
  AnnotationsLoaded: "annotationsLoaded",
  AnnotationsFailed: "annotationsFailed",
  BatchRequestFailed: "batchRequestFailed",
  BatchRequestSent: "batchRequestSent",
  BatchRequestCompleted: "batchRequestCompleted",
} as const;

/**
 * Carries the metadata object itself, which may be shared with other models of the same service.
 */
export interface MetadataParameters {
  metadata: ODataMetadata;
}

/** The model's operations for the events of `M_EVENTS`, kept apart from what it does. */
export abstract class ModelWithEvents extends ServiceModel {
  /** Listens for the arrival of the metadata. The bindings have been started by then. */
  attachMetadataLoaded(...args: AttachArguments<MetadataParameters>): this {
    // The arguments are passed on as they come, so this accepts the same forms as `attachEvent`,
    // with the payload type fixed.
    return this.attachEvent(M_EVENTS.MetadataLoaded, ...args);
  }

  detachMetadataLoaded(handler: Handler<MetadataParameters>, listener?: object): this {
    return this.detachEvent(M_EVENTS.MetadataLoaded, handler, listener);
  }

  /**
   * Fired by each model for itself, even when several share one metadata object. With joined
   * annotations it waits until those are loaded.
   */
  fireMetadataLoaded(parameters?: MetadataParameters): this {
    return this.fireEvent(M_EVENTS.MetadataLoaded, parameters);
  }

  /** Listens for a failed load of the metadata. Operations that waited for it are never sent. */
  attachMetadataFailed(...args: AttachArguments<MetadataFailure>): this {
    return this.attachEvent(M_EVENTS.MetadataFailed, ...args);
  }

  detachMetadataFailed(handler: Handler<MetadataFailure>, listener?: object): this {
    return this.detachEvent(M_EVENTS.MetadataFailed, handler, listener);
  }

  /**
   * A failure need not be final: if another model of the service reloads the shared metadata,
   * "metadataLoaded" can still follow on this model.
   */
  fireMetadataFailed(parameters?: MetadataFailure): this {
    return this.fireEvent(M_EVENTS.MetadataFailed, parameters);
  }

  /**
   * With joined loading this event comes before "metadataLoaded", so a listener here cannot rely
   * on the bindings having been started.
   */
  attachAnnotationsLoaded(...args: AttachArguments<AnnotationsLoaded>): this {
    return this.attachEvent(M_EVENTS.AnnotationsLoaded, ...args);
  }

  detachAnnotationsLoaded(handler: Handler<AnnotationsLoaded>, listener?: object): this {
    return this.detachEvent(M_EVENTS.AnnotationsLoaded, handler, listener);
  }

  fireAnnotationsLoaded(parameters?: AnnotationsLoaded): this {
    return this.fireEvent(M_EVENTS.AnnotationsLoaded, parameters);
  }

  /** Listens for each annotation document that could not be loaded or read. */
  attachAnnotationsFailed(...args: AttachArguments<AnnotationsFailure>): this {
    return this.attachEvent(M_EVENTS.AnnotationsFailed, ...args);
  }

  detachAnnotationsFailed(handler: Handler<AnnotationsFailure>, listener?: object): this {
    return this.detachEvent(M_EVENTS.AnnotationsFailed, handler, listener);
  }

  /**
   * The log entry is written once the event has been fired, which is why the model is returned
   * separately here.
   */
  fireAnnotationsFailed(parameters?: AnnotationsFailure): this {
    this.fireEvent(M_EVENTS.AnnotationsFailed, parameters);
    log.debug(`${this} - annotationsfailed fired`);
    return this;
  }

  attachBatchRequestSent(...args: AttachArguments<RequestEventInfo>): this {
    return this.attachEvent(M_EVENTS.BatchRequestSent, ...args);
  }

  detachBatchRequestSent(handler: Handler<RequestEventInfo>, listener?: object): this {
    return this.detachEvent(M_EVENTS.BatchRequestSent, handler, listener);
  }

  fireBatchRequestSent(parameters?: RequestEventInfo): this {
    return this.fireEvent(M_EVENTS.BatchRequestSent, parameters);
  }

  attachBatchRequestCompleted(...args: AttachArguments<RequestEventInfo>): this {
    return this.attachEvent(M_EVENTS.BatchRequestCompleted, ...args);
  }

  detachBatchRequestCompleted(handler: Handler<RequestEventInfo>, listener?: object): this {
    return this.detachEvent(M_EVENTS.BatchRequestCompleted, handler, listener);
  }

  fireBatchRequestCompleted(parameters?: RequestEventInfo): this {
    return this.fireEvent(M_EVENTS.BatchRequestCompleted, parameters);
  }

  /** Listens for a batch that fails as a whole. A refused part fires "requestFailed" instead. */
  attachBatchRequestFailed(...args: AttachArguments<RequestEventInfo>): this {
    return this.attachEvent(M_EVENTS.BatchRequestFailed, ...args);
  }

  detachBatchRequestFailed(handler: Handler<RequestEventInfo>, listener?: object): this {
    return this.detachEvent(M_EVENTS.BatchRequestFailed, handler, listener);
  }

  fireBatchRequestFailed(parameters?: RequestEventInfo): this {
    return this.fireEvent(M_EVENTS.BatchRequestFailed, parameters);
  }

  /** Listens for "rejectChange", which only an application's own `fireRejectChange` fires. */
  attachRejectChange(...args: AttachArguments<EventParameters>): this {
    return this.attachEvent(M_EVENTS.RejectChange, ...args);
  }

  detachRejectChange(handler: Handler<EventParameters>, listener?: object): this {
    return this.detachEvent(M_EVENTS.RejectChange, handler, listener);
  }

  /**
   * The payload has no fixed shape: the application that fires the event decides what its
   * listeners receive.
   */
  fireRejectChange(parameters?: EventParameters): this {
    return this.fireEvent(M_EVENTS.RejectChange, parameters);
  }
}
