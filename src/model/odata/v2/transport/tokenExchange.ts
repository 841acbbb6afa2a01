import type { HeaderMap } from "../../../../platform/odata/headers";
import type {
  ErrorCallback,
  ODataError,
  PayloadHandler,
  RequestHandle,
  SuccessCallback,
} from "../../../../platform/odata/types";
import type { HttpClient } from "../../../../platform/odata/http";
import type { ServiceMetadata } from "../../../../platform/odata/serviceMetadata";
import { isTokenRejection, TOKEN_HEADER } from "../../headers";
import type { CarriedWrites } from "./groupSending";
import type { ModelRequest } from "./requests";

/** Holds the token, and sends what goes with it. */
interface TokenOwner {
  bTokenHandling?: boolean;
  /** What all models on the service share. */
  readonly oServiceData: { securityToken?: string };
  readonly oHeaders: HeaderMap;
  refreshSecurityToken(): void;
  updateSecurityToken(): void;
  resetSecurityToken(): void;
  getServiceMetadata(): ServiceMetadata | undefined;
  _getHeader(name: string, headers?: HeaderMap): string | undefined;
  _getODataHandler(url: string): PayloadHandler | undefined;
  _request(
    request: ModelRequest,
    success?: SuccessCallback,
    error?: ErrorCallback,
    handler?: PayloadHandler,
    httpClient?: HttpClient,
    metadata?: ServiceMetadata,
  ): RequestHandle;
  _handleError(failure: ODataError, request?: ModelRequest): void;
}

/** Hands requests to the client, all but a GET with the service's security token. */
export class TokenExchange {
  /** The owner stopped handling tokens only because its last fetch failed. */
  private isInterrupted = false;

  constructor(
    private readonly owner: TokenOwner,
    private readonly writes: CarriedWrites,
  ) {}

  /** Asks the service for a token with the given request. When none comes, the owner stops handling tokens. */
  fetch(request: ModelRequest, success?: SuccessCallback, error?: ErrorCallback): RequestHandle {
    const owner = this.owner;
    request.headers[TOKEN_HEADER] = "Fetch";

    function giveUp(): void {
      owner.resetSecurityToken();
      owner.bTokenHandling = false;
    }

    const onSuccess: SuccessCallback = (data, response) => {
      const token = owner._getHeader(TOKEN_HEADER, response.headers);
      this.isInterrupted = false;
      if (token) owner.oServiceData.securityToken = owner.oHeaders[TOKEN_HEADER] = token;
      else giveUp();
      success?.(data, response);
    };

    const onError: ErrorCallback = (failure) => {
      if (owner.bTokenHandling) this.isInterrupted = true;
      giveUp();
      owner._handleError(failure);
      error?.(failure);
    };

    return owner._request(request, onSuccess, onError, undefined, undefined, owner.getServiceMetadata());
  }

  /** Makes sure that a token is known, and takes over one that another model of the service has fetched. */
  update(): void {
    const owner = this.owner;
    if (owner.bTokenHandling && !owner.oServiceData.securityToken) owner.refreshSecurityToken();
    if (owner.bTokenHandling) owner.oHeaders[TOKEN_HEADER] = owner.oServiceData.securityToken;
  }

  forget(): void {
    delete this.owner.oServiceData.securityToken;
    delete this.owner.oHeaders[TOKEN_HEADER];
  }

  /** Sends a request, and once more with a new token if the service rejects the old one. */
  send(request: ModelRequest, success?: SuccessCallback, error?: ErrorCallback): RequestHandle {
    const owner = this.owner;
    const onError: ErrorCallback = (failure) => {
      if (request.bTokenReset || !this._needsNewToken(failure)) {
        owner._handleError(failure, request);
        error?.(failure);
        return;
      }
      owner.resetSecurityToken();
      request.bTokenReset = true;
      this.writes.catchUp(request);
      this.send(request, success, error);
    };

    this._attachTo(request);
    const handler = owner._getODataHandler(request.requestUri);
    return owner._request(request, success, onError, handler, undefined, owner.getServiceMetadata());
  }

  /** Gives a request that is about to leave the current token, if it needs one. */
  private _attachTo(request: ModelRequest): void {
    const owner = this.owner;
    if (request.method === "GET" || !owner.bTokenHandling) return;
    owner.updateSecurityToken();
    if (owner.bTokenHandling) request.headers[TOKEN_HEADER] = owner.oServiceData.securityToken;
  }

  /**
   * Tells whether a request has failed for want of a token that can be fetched. If a failed fetch has ended the token
   * handling, this resumes it, so that a moment offline does not prevent all later saves.
   */
  private _needsNewToken(failure: ODataError): boolean {
    if (!isTokenRejection(failure)) return false;
    if (this.isInterrupted) this.owner.bTokenHandling = true;
    this.isInterrupted = false;
    return !!this.owner.bTokenHandling;
  }
}
