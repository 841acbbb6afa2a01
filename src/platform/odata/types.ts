import type { HeaderMap } from "./headers";
import type { ServiceMetadata } from "./serviceMetadata";

/** What the client sends. It never changes the record, so the same one can be sent again. */
export interface ODataRequest {
  /** Inside a batch, relative to the service root. */
  requestUri: string;
  /** "GET" by default. */
  method?: string;
  headers?: HeaderMap;
  /** A text travels as it is; anything else is written in the request's format. */
  data?: unknown;
  user?: string;
  password?: string;
  /** Whether the request is asynchronous, which is the default. */
  async?: boolean;
  withCredentials?: boolean;
}

export interface ODataResponse {
  requestUri: string;
  statusCode: number;
  statusText: string;
  /** A browser reports the names in lower case; the parts of a batch have them as the service wrote them. */
  headers: Record<string, string>;
  body: string;
  /** The parsed body of a successful answer that has one. */
  data?: unknown;
}

export interface ODataError {
  message: string;
  request?: ODataRequest;
  /** Missing when no answer arrived. */
  response?: ODataResponse;
}

export type SuccessCallback = (data: unknown, response: ODataResponse) => void;
export type ErrorCallback = (error: ODataError) => void;

export interface RequestHandle {
  /** Ends a pending request; its error callback runs at once, with the message "Request aborted". */
  abort(): void;
  bAborted?: boolean;
  /** The owner's mark for a request whose outcome it no longer wants. The client does not read it. */
  bSuppressErrorHandlerCall?: boolean;
}

export interface ChangeSet<Request = ODataRequest> {
  __changeRequests: Request[];
}

/** The `data` of a `$batch` request. */
export interface BatchRequestData<Request = ODataRequest> {
  __batchRequests: (Request | ChangeSet<Request>)[];
}

/** The outcome of one request of a batch. Only an error has a `message`. */
export type PartResult = ODataResponse | ODataError;

/** The `data` of a `$batch` answer: an item per part. A change set that failed as a whole has one error. */
export interface BatchResponseData {
  __batchResponses: (PartResult | { __changeResponses: PartResult[] })[];
}

/** An entity or a complex value. Dates are `Date`s; Edm.Decimal, Edm.Int64 and Edm.Time are texts. */
export interface Entry {
  __metadata?: EntryMetadata;
  /** A navigation property holds an entry, a feed, null, or `{ __deferred: { uri } }` when it was not expanded. */
  [property: string]: unknown;
}

export interface EntryMetadata {
  uri?: string;
  type?: string;
  etag?: string;
  media_src?: string;
  edit_media?: string;
  media_etag?: string;
  content_type?: string;
}

export interface Feed {
  results: Entry[];
  __count?: string;
  __next?: string;
}

/** A request as it goes on the wire. */
export interface Payload {
  headers: HeaderMap;
  body?: string;
}

/** Turns the data of a request into a body, and the body of an answer into data. Both throw on what they cannot. */
export interface PayloadHandler {
  /** Writes a request's body, and returns it with the request's headers, completed. */
  write(request: ODataRequest, metadata?: ServiceMetadata): Payload;
  read(response: ODataResponse, request: ODataRequest, metadata?: ServiceMetadata): unknown;
}
