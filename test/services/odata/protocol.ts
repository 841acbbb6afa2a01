/** A request, on its own or from a batch. The URL is relative to the service root, and header names are in lower case. */
export interface Received {
  method: string;
  url: string;
  headers: Record<string, string>;
  body: string;
}

/** What the service saw. A `$batch` also lists its parts; a change set is a list within that. */
export interface Logged extends Received {
  parts?: (Received | Received[])[];
}

export interface Answer {
  status: number;
  headers: Record<string, string>;
  body: string;
}

export interface ServiceOptions {
  /** Serves the hierarchies and the analytical query of company.ts instead of the shop. */
  company?: boolean;
  /** How many products there are; 5 by default. */
  products?: number;
  /** The most entries that an answer holds. A link leads to those that follow. */
  pageSize?: number;
  /** Whether changes and batches need a security token. */
  token?: boolean;
  /**
   * Whether entities have ETags. A change with an outdated If-Match is refused with 412. "header" leaves the ETag out of
   * the body of a single entity, and "body" out of all headers. "required" has them in headers alone, and refuses a change
   * without If-Match with 428.
   */
  etags?: boolean | "header" | "body" | "required";
  /** Served in place of the shop's own metadata document. */
  metadata?: string;
}

/** What to do to the next requests that match. Only `status`, `headers` and `body` also reach the parts of a batch. */
export interface Fault extends Partial<Answer> {
  /** Looked for in the method, a blank and the URL: "GET Products", "$batch". */
  match: string;
  /** How many requests it hits; 1 by default. */
  times?: number;
  /** The request is carried out at once, and its answer held back for so many milliseconds or until released. */
  delay?: number | "until released";
  /** The answer ends halfway: as a complete HTTP message ("body"), or because the connection breaks. */
  cut?: "body" | "connection";
}

export type Row = Record<string, unknown>;

export type Command =
  | { name: "start"; options: ServiceOptions }
  | { name: "fault"; fault: Fault }
  | { name: "change"; key: string; values: Row }
  | { name: "remove"; key: string }
  | { name: "rows"; set: string }
  | { name: "requests" | "release" | "releaseOldest" | "expireToken" | "stop" };

export class Refusal extends Error {
  readonly status: number;
  readonly target?: string;

  constructor(status: number, message: string, target?: string) {
    super(message);
    this.status = status;
    this.target = target;
  }
}
