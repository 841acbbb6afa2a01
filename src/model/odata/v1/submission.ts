/*
 * Takes one request from its departure to the last consequence of its answer. `send` registers its
 * operations as running changes and passes the request to the token exchange. Success and failure
 * both end in `_settle`, which receives one outcome per operation and the answer as a whole. There
 * the running changes are closed first, then either the answer or the failure is worked through,
 * and at the end the waiting saves get their turn.
 */
import { log } from "../../../kit/log";
import { isEmptyObject } from "../../../kit/objects";
import { messageOf } from "../../../platform/errors";
import { batchHandler } from "../../../platform/odata/batch";
import { REQUEST_ABORTED } from "../../../platform/odata/client";
import { atomHandler, isError, jsonHandler } from "../../../platform/odata/handlers";
import type { ODataError, ODataResponse, PartResult, RequestHandle } from "../../../platform/odata/types";
import type { RequestParameters } from "../../Model";
import { completeETag } from "../headers";
import type { NameSet } from "../keys";
import { partsOf } from "../timeline";
import { withoutQuery } from "../urls";
import type { Callbacks } from "./arguments";
import type ODataModel from "./ODataModel";
import { type ModelRequest, type Outcome, outcomesOf } from "./requests";

export interface SubmitOptions extends Callbacks {
  /**
   * Selects the batch handler and gives each part of the request an outcome of its own.
   */
  isBatch?: boolean;
  /** The batch only carries one operation, whose answer is the one that counts. */
  isWrapper?: boolean;
  /** Whether the entries of the answer go into the cache. */
  importData?: boolean;
}

/** One request on its way: the model's events around it, and all that follows from its answer. */
export class Submission {
  private readonly _oModel: ODataModel;
  private readonly _oRequest: ModelRequest;
  private readonly _mOptions: SubmitOptions;

  constructor(model: ODataModel, request: ModelRequest, options: SubmitOptions) {
    this._oModel = model;
    this._oRequest = request;
    this._mOptions = options;
  }

  /**
   * If the request fails as a whole, each operation gets the same error object as its result.
   */
  send(): RequestHandle {
    const model = this._oModel;
    const handler = this._mOptions.isBatch ? batchHandler : model.bJSON ? jsonHandler : atomHandler;
    // Must precede the sending, since `end` finds a running change by its request object, and
    // later saves of the same entry wait for it.
    for (const request of this._getOperations()) model._oWrites.begin(request);
    model.fireRequestSent(this._describe());
    return model._oTokenExchange.send(
      this._oRequest,
      (data, response) => this._settle(this._getOutcomes(data, response), { ...response, data }),
      (error) =>
        this._settle(
          this._getOperations().map((request) => ({ request, result: error })),
          error,
        ),
      handler,
    );
  }

  private _getOperations(): ModelRequest[] {
    return this._mOptions.isBatch ? partsOf(this._oRequest) : [this._oRequest];
  }

  private _getOutcomes(data: unknown, response: ODataResponse): Outcome[] {
    const request = this._oRequest;
    return this._mOptions.isBatch ? outcomesOf(request, data) : [{ request, result: { ...response, data } }];
  }

  /** Brings the model up to date and tells the caller. The saves that have waited go on even if the caller throws. */
  private _settle(outcomes: Outcome[], whole: PartResult): void {
    const writes = this._oModel._oWrites;
    const written: NameSet = {};
    // Refused operations are ended too, or their entries would block later saves.
    for (const outcome of outcomes) {
      const key = writes.end(outcome);
      if (isError(outcome.result)) continue;
      // A creation is left out because its key, if it has one, is the temporary one.
      if (key && outcome.request.method !== "POST") written[key] = true;
      // Done before `_import`, which reads the same data.
      completeETag(outcome.result.data, outcome.result.headers);
    }
    try {
      // If a batch answers 202 and its only part 400, a wrapper takes `_onFailure` with the 400.
      // Any other batch takes `_onAnswer`, and the refused part is just reported.
      const answer = this._mOptions.isWrapper ? outcomes[0].result : whole;
      if (isError(answer)) this._onFailure(answer, outcomes);
      else this._onAnswer(answer, outcomes, written);
    } finally {
      // Comes after the callbacks, in which a save adopts the answer to its creation, because
      // waiting changes are asked for their present keys here.
      writes.sendWaiting();
    }
  }

  private _onAnswer(answer: ODataResponse, outcomes: Outcome[], written: NameSet): void {
    const { importData, success } = this._mOptions;
    // Operations that share one result object are reported once.
    for (const result of new Set(outcomes.map((outcome) => outcome.result))) this._report(result, outcomes);
    const accepted = outcomes.filter(({ result }) => !isError(result));
    // Comes before `success`, so that the callback finds the new data in the cache.
    if (importData) this._import(accepted);
    success?.(answer.data, answer);
    this._refreshAfter(
      accepted.map(({ request }) => request).filter(({ method }) => method !== "GET"),
      written,
    );
    if (!isEmptyObject(written)) this._oModel.checkUpdate(false, false, written);
    this._oModel.fireRequestCompleted(this._describe({ success: true }));
  }

  private _onFailure(error: ODataError, outcomes: Outcome[]): void {
    const { message, response } = error;
    // An abort is neither logged nor fired as a failure, but the error callback and the completed
    // event still follow.
    const isAborted = message === REQUEST_ABORTED;
    if (!isAborted) this._report(error, outcomes);
    this._mOptions.error?.(error);

    const details = {
      message,
      statusCode: response?.statusCode,
      statusText: response?.statusText,
      responseText: response?.body,
    };
    this._oModel.fireRequestCompleted(this._describe({ success: false, ...details }));
    if (!isAborted) this._oModel.fireRequestFailed(this._describe(details));
  }

  /** Logs a failure, and hands the messages of an answer to the message manager. */
  private _report(result: PartResult, outcomes: Outcome[]): void {
    const response = isError(result) ? result.response : result;
    if (isError(result)) {
      // An error that names no request is logged with the one that was sent.
      const { method, requestUri } = result.request ?? this._oRequest;
      const status = response ? ` (${response.statusCode} ${response.statusText})` : "";
      log.error(`${result.message}${status}: ${method} ${withoutQuery(requestUri)}`);
    }
    // Without a response there are no messages to read.
    if (!response) return;
    const refused = outcomes
      .filter((outcome) => isError(result) && outcome.result === result)
      .map(({ request }) => asSeenByForms(request));
    const parser = this._oModel.oMessageParser;
    try {
      if (refused.length === 0) parser.parse(response);
      // If one error refuses three operations, its response is parsed three times, each time with
      // all three in `_changeSet`.
      for (const request of refused) parser.parse(response, { ...request, _changeSet: refused });
    } catch (error) {
      log.error(`Error parsing OData messages: ${messageOf(error)}`, error);
    }
  }

  private _import(outcomes: Outcome[]): void {
    // Collected over all outcomes, so that one `checkUpdate` serves them all.
    const imported: NameSet = {};
    for (const { request, result } of outcomes) {
      if (!isError(result)) this._oModel._importData(result.data, imported, request);
    }
    this._oModel.checkUpdate(false, false, imported);
  }

  private _refreshAfter(changes: ModelRequest[], written: NameSet): void {
    if (changes.length === 0 || !this._oModel.bRefreshAfterChange) return;
    // Changes without `keys` or `entityTypes` add nothing: a saved edit brings its key, a saved
    // creation its entity types.
    const keys: NameSet = Object.assign({}, written, ...changes.map((change) => change.keys));
    const entityTypes: NameSet = Object.assign({}, ...changes.map((change) => change.entityTypes));
    this._oModel._refresh(false, keys, entityTypes);
  }

  private _describe(details?: RequestParameters): RequestParameters {
    const { requestUri: url, method, async } = this._oRequest;
    // A request that leaves `async` undefined counts as asynchronous.
    return { url, method, async: async !== false, ...details };
  }
}

/** Addresses a refused creation by its entry's temporary key, so that the messages reach the form. */
function asSeenByForms(request: ModelRequest): ModelRequest {
  // A copy, so that the request itself keeps its URL.
  return request.method === "POST" && request.saves ? { ...request, requestUri: request.saves.key } : request;
}
