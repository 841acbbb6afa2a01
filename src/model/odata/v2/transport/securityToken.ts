import type { ErrorCallback, ODataError, RequestHandle, SuccessCallback } from "../../../../platform/odata/types";
import { isTokenRejection, TOKEN_HEADER } from "../../headers";
import type ODataModel from "../ODataModel";
import { createUrl, type ModelRequest } from "./requests";

/** The models that stopped handling tokens only because their last fetch failed. */
const interruptedModels = new WeakSet<ODataModel>();

/** Asks the service for a token and waits for the answer. When none comes, the model stops handling tokens. */
export function fetchToken(model: ODataModel, success?: SuccessCallback, error?: ErrorCallback): RequestHandle {
  const request = model._createRequest(createUrl(model, "/"), "GET", model._getHeaders(), undefined, undefined, false);
  request.headers[TOKEN_HEADER] = "Fetch";

  function giveUp(): void {
    model.resetSecurityToken();
    model.bTokenHandling = false;
  }

  const onSuccess: SuccessCallback = (data, response) => {
    const token = model._getHeader(TOKEN_HEADER, response.headers);
    interruptedModels.delete(model);
    if (token) model.oServiceData.securityToken = model.oHeaders[TOKEN_HEADER] = token;
    else giveUp();
    success?.(data, response);
  };

  const onError: ErrorCallback = (failure) => {
    if (model.bTokenHandling) interruptedModels.add(model);
    giveUp();
    model._handleError(failure);
    error?.(failure);
  };

  return model._request(request, onSuccess, onError, undefined, undefined, model.getServiceMetadata());
}

/** Makes sure that a token is known, and takes over one that another model of the service has fetched. */
export function updateToken(model: ODataModel): void {
  if (model.bTokenHandling && !model.oServiceData.securityToken) model.refreshSecurityToken();
  if (model.bTokenHandling) model.oHeaders[TOKEN_HEADER] = model.oServiceData.securityToken;
}

export function forgetToken(model: ODataModel): void {
  delete model.oServiceData.securityToken;
  delete model.oHeaders[TOKEN_HEADER];
}

/** Gives a request that is about to leave the current token, if it needs one. */
export function attachToken(model: ODataModel, request: ModelRequest): void {
  if (request.method === "GET" || !model.bTokenHandling) return;
  model.updateSecurityToken();
  if (model.bTokenHandling) request.headers[TOKEN_HEADER] = model.oServiceData.securityToken;
}

/**
 * Tells whether a request has failed for want of a token that the model can fetch. If a failed fetch has ended the token
 * handling, this resumes it, so that a moment offline does not prevent all later saves.
 */
export function needsNewToken(model: ODataModel, failure: ODataError): boolean {
  if (!isTokenRejection(failure)) return false;
  if (interruptedModels.delete(model)) model.bTokenHandling = true;
  return !!model.bTokenHandling;
}
