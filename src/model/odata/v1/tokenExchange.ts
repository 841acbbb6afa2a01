import { getHeader } from "../../../platform/odata/headers";
import type { ErrorCallback, PayloadHandler, RequestHandle, SuccessCallback } from "../../../platform/odata/types";
import { isTokenRejection, TOKEN_HEADER } from "../headers";
import type ODataModel from "./ODataModel";
import type { ModelRequest } from "./requests";

/** Gives each request but a GET the service's security token. The token itself is among the model's own headers. */
export class TokenExchange {
  private readonly _oModel: ODataModel;
  /** The service has answered a fetch, with a token or without. */
  private _bSettled = false;

  constructor(model: ODataModel) {
    this._oModel = model;
  }

  /** Fetches a token. It does so synchronously, so that changes leave in the order in which they were made. */
  fetch(success?: SuccessCallback, error?: ErrorCallback): RequestHandle {
    const model = this._oModel;
    const request = model._createRequest(model._createRequestUrl("/"), "GET", false);
    request.headers[TOKEN_HEADER] = "Fetch";
    delete model.oHeaders[TOKEN_HEADER];
    this._bSettled = false;

    const receive: SuccessCallback = (data, response) => {
      const token = getHeader(response.headers, TOKEN_HEADER);
      if (token) model.oHeaders[TOKEN_HEADER] = token;
      this._bSettled = true;
      success?.(data, response);
    };
    return model._request(request, receive, error);
  }

  getToken(): string | undefined {
    if (!this._bSettled && !this._oModel.oHeaders[TOKEN_HEADER]) this.fetch();
    return this._oModel.oHeaders[TOKEN_HEADER];
  }

  /**
   * Sends a request, and once more with a new token if the service rejects the old one. The handle serves both
   * attempts.
   */
  send(request: ModelRequest, success: SuccessCallback, error: ErrorCallback, handler: PayloadHandler): RequestHandle {
    const model = this._oModel;
    const attempt = (onError: ErrorCallback) =>
      model._request(request, success, onError, handler, undefined, model.getServiceMetadata());
    if (!model.bTokenHandling || request.method === "GET") return attempt(error);

    let secondAttempt: RequestHandle | undefined;
    this._attachToken(request);
    const handle = attempt((failure) => {
      if (!isTokenRejection(failure)) return error(failure);
      // Another request may have renewed the token meanwhile.
      if (request.headers[TOKEN_HEADER] === model.oHeaders[TOKEN_HEADER]) this.fetch();
      this._attachToken(request);
      secondAttempt = attempt(error);
    });

    const abortFirstAttempt = handle.abort.bind(handle);
    handle.abort = () => (secondAttempt ? secondAttempt.abort() : abortFirstAttempt());
    return handle;
  }

  private _attachToken({ headers }: ModelRequest): void {
    const token = this.getToken();
    if (token) headers[TOKEN_HEADER] = token;
    else delete headers[TOKEN_HEADER];
  }
}
