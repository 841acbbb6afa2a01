import { vi } from "vitest";
import { readParts } from "../services/odata/batch";
import type { Answer, Received, Row, ServiceOptions } from "../services/odata/protocol";
import { Service } from "../services/odata/service";

/** What the service is to do with a request that changes something. In a batch, "refuse" hits only the first change. */
export type Verdict = "accept" | "refuse" | "unavailable";

/** A value that a change of the client's has replaced. */
export interface Replacement {
  key: string;
  property: string;
  replaced: unknown;
  value: unknown;
}

interface Exchange {
  request: Received;
  /** The changes in it. */
  writes: Received[];
  answer?: Answer;
  deliver(answer: Answer): void;
}

const HOST = "http://held.invalid/shop";

/**
 * The shop inside the page, on a network where no asynchronous request is answered until the test says so. It stubs
 * XMLHttpRequest; `vi.unstubAllGlobals` ends that.
 */
export class HeldService {
  readonly url = HOST;
  /** For the coming changes, in order. Once it is used up, all are accepted. */
  verdicts: Verdict[] = [];
  /** For the coming reads, in order: whether they fail. Once it is used up, none does. */
  readFailures: boolean[] = [];
  /** Whether changes take their time, so that a read which left later can see the data as it was before. */
  isSlow = false;
  /** The changes that were carried out. */
  readonly accepted: Received[] = [];
  /** The changes that the service turned down without being told to. */
  readonly ownRefusals: { status: number; urls: string[] }[] = [];
  readonly replacements: Replacement[] = [];
  readonly failedReads: string[] = [];
  /** A line for each request and each answer. */
  readonly trace: string[] = [];
  private readonly service: Service;
  private readonly unanswered: Exchange[] = [];
  private readonly hanging: Exchange[] = [];
  private readonly backlog: Exchange[] = [];

  constructor(options: ServiceOptions) {
    this.service = new Service(`${HOST}/`, options);
    const receive = this.receive.bind(this);
    vi.stubGlobal(
      "XMLHttpRequest",
      class extends HeldRequest {
        protected override receive = receive;
      },
    );
  }

  get rows(): Row[] {
    return this.rowsOf("Products");
  }

  /** The rows themselves, to be changed as others would. */
  rowsOf(set: string): Row[] {
    return this.service.obey({ name: "rows", set }) as Row[];
  }

  /** Changes a product as another user would. */
  change(id: number, values: Row): void {
    this.trace.push(`  somebody else: Products(${id}) = ${JSON.stringify(values)}`);
    this.service.obey({ name: "change", key: `Products(${id})`, values });
  }

  remove(id: number): void {
    this.trace.push(`  somebody else: DELETE Products(${id})`);
    this.service.obey({ name: "remove", key: `Products(${id})` });
  }

  get isQuiet(): boolean {
    return this.unanswered.length === 0;
  }

  /** Answers one of the waiting requests, counted from the oldest and round again, or has its answer fail. */
  answer(position = 0, failure?: Answer): void {
    const exchange = this.take(position);
    if (exchange && failure) exchange.answer = failure;
    if (exchange) this.finish(exchange);
  }

  /** Leaves one of the waiting requests without an answer until `breakOff`. */
  hang(position: number): void {
    const exchange = this.take(position);
    if (exchange) this.hanging.push(exchange);
  }

  /** Has the connections break on which an answer was still awaited. */
  breakOff(): void {
    for (const { deliver } of this.hanging.splice(0)) deliver({ status: 0, headers: {}, body: "" });
  }

  private take(position: number): Exchange | undefined {
    return this.unanswered.splice(position % this.unanswered.length, 1)[0];
  }

  private receive(request: Received, async: boolean, deliver: Exchange["deliver"]): void {
    const exchange = { request, deliver, writes: partsOf(request).filter(({ method }) => method !== "GET") };
    this.trace.push(`  sent ${describe(request)}`);
    if (exchange.writes.length > 0 && this.isSlow) this.backlog.push(exchange);
    else this.carryOut(exchange);
    if (async) this.unanswered.push(exchange);
    else this.finish(exchange);
  }

  /** Changes are carried out in the order of their arrival. */
  private finish(exchange: Exchange): void {
    for (const due of this.backlog.splice(0, this.backlog.indexOf(exchange) + 1)) this.carryOut(due);
    this.trace.push(`  answered ${statusesOf(exchange.answer!).join()} to ${describe(exchange.request)}`);
    exchange.deliver(exchange.answer!);
  }

  private carryOut(exchange: Exchange): void {
    const { request, writes } = exchange;
    const verdict = (writes.length > 0 && this.verdicts.shift()) || "accept";
    if (verdict !== "accept") {
      const [{ method, url }, status] = verdict === "refuse" ? [writes[0], 400] : [request, 503];
      this.service.obey({ name: "fault", fault: { match: `${method} ${url}`, status } });
    }
    if (verdict !== "unavailable") this.failReads(request);
    const before = this.rows.map((row) => ({ ...row }));
    exchange.answer = this.service.carryOut(request).answer;
    this.noteReplacements(before);
    if (verdict === "unavailable" || writes.length === 0) return;
    const statuses = statusesOf(exchange.answer).slice(request.url.startsWith("$batch") ? 1 : 0);
    for (const [index, changeSet] of changeSetsOf(request).entries()) {
      // A refused change set has one answer.
      const [status] = statuses.splice(0, statuses[0] < 400 ? changeSet.length : 1);
      if (status < 400) this.accepted.push(...changeSet);
      else if (index > 0 || verdict === "accept") {
        this.ownRefusals.push({ status, urls: changeSet.map(({ url }) => url) });
      }
    }
  }

  private failReads(request: Received): void {
    for (const { method, url } of partsOf(request)) {
      if (method !== "GET" || !this.readFailures.shift()) continue;
      this.failedReads.push(url);
      this.trace.push(`  fails: GET ${url}`);
      this.service.obey({ name: "fault", fault: { match: `GET ${url}`, status: 503 } });
    }
  }

  private noteReplacements(before: Row[]): void {
    for (const row of this.rows) {
      const old = before.find(({ ID }) => ID === row.ID) ?? row;
      for (const [property, value] of Object.entries(row)) {
        const replaced = old[property];
        if (value !== replaced) this.replacements.push({ key: `Products(${row.ID})`, property, replaced, value });
      }
    }
  }
}

function partsOf(request: Received): Received[] {
  return request.url.startsWith("$batch") ? readParts(request).flat() : [request];
}

/** The changes of a request, each with those that share its fate. */
function changeSetsOf(request: Received): Received[][] {
  return request.url.startsWith("$batch") ? readParts(request).filter((part) => Array.isArray(part)) : [[request]];
}

function statusesOf({ status, body }: Answer): number[] {
  return [status, ...Array.from(body.matchAll(/^HTTP\/1\.1 (\d+)/gm), ([, code]) => Number(code))];
}

function describe(request: Received): string {
  const { method, url, headers, body } = request;
  if (url.startsWith("$batch")) return `[${readParts(request).flat().map(describe).join(" | ")}]`;
  const texts = body.match(/"(Name|SupplierID)":"[^"]*"/g) ?? [];
  return [headers["x-http-method"] ?? method, url, headers["if-match"], ...texts].filter(Boolean).join(" ");
}

/** Behaves like any other request object, unless it is opened for the held service. */
abstract class HeldRequest extends XMLHttpRequest {
  protected abstract receive: (request: Received, async: boolean, deliver: Exchange["deliver"]) => void;
  private held?: Omit<Received, "body"> & { async: boolean };

  override open(method: string, url: string | URL, async = true): void {
    const address = String(url);
    if (address.startsWith(HOST)) this.held = { method, url: address.slice(HOST.length + 1), headers: {}, async };
    super.open(method, url, async);
  }

  override setRequestHeader(name: string, value: string): void {
    if (this.held) this.held.headers[name.toLowerCase()] = value;
    else super.setRequestHeader(name, value);
  }

  override send(body?: string | null): void {
    if (!this.held) return super.send(body);
    const { async, ...request } = this.held;
    this.receive({ ...request, body: body ?? "" }, async, ({ status, headers, body: responseText }) => {
      const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`);
      const members = { readyState: this.DONE, status, responseText, getAllResponseHeaders: () => lines.join("") };
      for (const [name, value] of Object.entries(members)) Object.defineProperty(this, name, { value });
      this.onreadystatechange?.(new Event("readystatechange"));
    });
  }
}
