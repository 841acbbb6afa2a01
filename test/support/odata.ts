import { onTestFinished, vi } from "vitest";
import ODataMetadata from "../../src/model/odata/ODataMetadata";
import type { Command, Fault, Logged, Received, Row, ServiceOptions } from "../services/odata/protocol";
import { owned } from "./stage";

/** Starts a fresh shop (test/services/odata/metadata.xml) behind real HTTP, for the length of the test. */
export function startService(options: ServiceOptions = {}) {
  const url = `${location.origin}/services/odata/${crypto.randomUUID()}`;

  function send<Result>(command: Command): Result {
    const request = new XMLHttpRequest();
    request.open("POST", `${url}/~command`, false);
    request.send(JSON.stringify(command));
    return JSON.parse(request.responseText) as Result;
  }

  send({ name: "start", options });
  onTestFinished(() => send<void>({ name: "stop" }));

  return {
    /** The service's URL, without a trailing slash. */
    url,
    /** The requests so far, oldest first. */
    requests: () => send<Logged[]>({ name: "requests" }),
    /** What an entity set holds now. Dates are ISO texts. */
    rows: (set: string) => send<Row[]>({ name: "rows", set }),
    /** Changes an entity as another user would, which gives it a new ETag. */
    change: (key: string, values: Row) => send<void>({ name: "change", key, values }),
    /** Removes an entity as another user would. */
    remove: (key: string) => send<void>({ name: "remove", key }),
    /** Delays, fails, replaces or cuts off the answers to coming requests. */
    fault: (fault: Fault) => send<void>({ name: "fault", fault }),
    /** Sends the answers that a fault holds back. */
    release: () => send<void>({ name: "release" }),
    releaseOldest: () => send<void>({ name: "releaseOldest" }),
    expireToken: () => send<void>({ name: "expireToken" }),
  };
}

export type TestService = ReturnType<typeof startService>;

/** The service's metadata, already loaded. */
export function loadMetadata(service = startService()): ODataMetadata {
  return owned(new ODataMetadata(`${service.url}/$metadata`, { async: false }));
}

/** Waits for a model or a service, with patience enough for a busy machine. */
export async function until(condition: () => boolean): Promise<void> {
  await vi.waitUntil(condition, { interval: 2, timeout: 20_000 });
}

export const MODES = [
  { mode: "in batches", useBatch: true },
  { mode: "singly", useBatch: false },
];

/** The requests for data, without those for the metadata and the token. */
export function trafficOf(service: TestService): Logged[] {
  return service.requests().filter(({ url }) => !/^(\$metadata|\?|$)/.test(url));
}

export function lineOf({ method, url, headers }: Received): string {
  return `${headers["x-http-method"] ?? method} ${decodeURIComponent(url)}`;
}

/** The parts of each batch, with change sets as lists. */
export function batchesOf(service: TestService) {
  return trafficOf(service).map(({ parts }) =>
    parts?.map((part) => (Array.isArray(part) ? part.map(lineOf) : lineOf(part))),
  );
}

/** Every request, whether it travelled in a batch or not. */
export function requestsOf(service: TestService): Received[] {
  return trafficOf(service).flatMap((request) => request.parts?.flat() ?? request);
}

export function writesOf(service: TestService): Received[] {
  return requestsOf(service).filter(({ method }) => method !== "GET");
}

export function linesOf(service: TestService): string[] {
  return requestsOf(service).map(lineOf);
}
