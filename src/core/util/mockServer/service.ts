/*
 * Turns each request into a response, and turns errors thrown on the way into error answers. A
 * single request gets its own Query and Exchange; a batch is split into parts that are answered
 * one by one and joined again. Whatever is not a GET runs inside the store's atomic step, which
 * restores the earlier state when an error passes through it, so errors must be caught outside
 * that step.
 */
import { log } from "../../../kit/log";
import { messageOf } from "../../../platform/errors";
import { type BatchItem, type HttpMessage, readBatch, writeBatch } from "../../../platform/odata/multipart";
import type { PageRequest, PageResponse } from "../../../platform/pageServer";
import { createResponse, Exchange } from "./exchange";
import { formatOf } from "./formats";
import type { Simulation } from "./mockData";
import { type OptionEvaluator, Query } from "./query";
import { ERROR_MESSAGES, isRefusal, refuse } from "./refusal";

/** Answers requests, alone or in a batch. Each change or change set happens in full or not at all. */
export class Service {
  /**
   * Its path has to end in a slash: "/srv/" gives the batch path "/srv/$batch", and relative
   * addresses in batch parts resolve below it.
   */
  private readonly _oRoot: URL;
  private readonly _oEvaluator: OptionEvaluator;
  /**
   * Without it, requests are answered with status 500.
   */
  private readonly _oSimulation?: Simulation;

  constructor(root: URL, evaluator: OptionEvaluator, simulation?: Simulation) {
    this._oRoot = root;
    this._oEvaluator = evaluator;
    this._oSimulation = simulation;
  }

  answer(request: PageRequest): PageResponse {
    const isBatch = request.method === "POST" && request.url.pathname === `${this._oRoot.pathname}$batch`;
    try {
      if (isBatch) return this._answerBatch(request);
      return request.method === "GET" ? this._carryOut(request) : this._atomically(() => this._carryOut(request));
    } catch (error) {
      return answerFailure(request, error);
    }
  }

  private _answerBatch(batch: PageRequest): PageResponse {
    // A part outside a change set goes through answer, so its failure becomes its own answer and
    // the other parts still run. Only a batch that cannot be read fails as a whole.
    const answers = this._readParts(batch).map((part) =>
      Array.isArray(part) ? this._answerChangeSet(part, batch) : toMessage(this.answer(part)),
    );
    const { headers, body } = writeBatch(answers);
    return createResponse(202, { type: headers["Content-Type"], body });
  }

  /** Carries out a change set. If one change fails, that failure is the only answer. */
  private _answerChangeSet(changes: PageRequest[], batch: PageRequest): BatchItem {
    try {
      // Calls _carryOut and not answer, because answer would catch the error and the changes made
      // before it would stay in the store.
      return this._atomically(() => changes.map((change) => toMessage(this._carryOut(change))));
    } catch (error) {
      // The request only determines the format of the error, so the first change can stand for the
      // whole set.
      return toMessage(answerFailure(changes[0] ?? batch, error));
    }
  }

  private _readParts(batch: PageRequest): (PageRequest | PageRequest[])[] {
    const toRequest = ({ startLine, headers, body }: HttpMessage): PageRequest => {
      // "GET Items(1) HTTP/1.1" gives the method "GET" and the address "Items(1)". A line that
      // does not match leaves the method undefined, and the error thrown for it becomes a 400
      // below.
      const [, method, uri] = /^([A-Z]+) (.*) HTTP\/[\d.]+$/.exec(startLine) ?? [];
      if (!method) throw new Error("Invalid request line in a batch part");
      // Headers turns the names into lower case, so lookups in the resulting record must use lower
      // case too.
      return { method, url: new URL(uri, this._oRoot), headers: Object.fromEntries(new Headers(headers)), body };
    };
    try {
      return readBatch(batch).map((item) => (Array.isArray(item) ? item.map(toRequest) : toRequest(item)));
    } catch (error) {
      refuse(400, ERROR_MESSAGES.INVALID_BODY, messageOf(error));
    }
  }

  private _carryOut(request: PageRequest): PageResponse {
    const simulation = this._requireSimulation();
    const query = new Query(request.url.searchParams, simulation.store, this._oEvaluator, this._oRoot);
    return new Exchange(request, this._oRoot, simulation, query).answer();
  }

  private _atomically<Result>(change: () => Result): Result {
    return this._requireSimulation().store.atomically(change);
  }

  private _requireSimulation(): Simulation {
    return this._oSimulation ?? refuse(500, ERROR_MESSAGES.NO_METADATA);
  }
}

function answerFailure(request: PageRequest, error: unknown): PageResponse {
  // A refusal was already logged when it was thrown.
  if (!isRefusal(error)) log.error(`MockServer: ${messageOf(error)}`, error);
  // A URIError comes from malformed percent-encoding, which is the fault of the request and not of
  // the server.
  const status = isRefusal(error) ? error.status : error instanceof URIError ? 400 : 500;
  return createResponse(status, formatOf(request).error(String(status), messageOf(error)));
}

function toMessage({ status, statusText, headers, body }: PageResponse): HttpMessage {
  return { startLine: `HTTP/1.1 ${status} ${statusText}`, headers, body };
}
