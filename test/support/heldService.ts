import { vi } from "vitest";
import { readParts } from "../services/odata/batch";
import type { Answer, Received, Row, ServiceOptions } from "../services/odata/protocol";
import { Service } from "../services/odata/service";

/** What the service is to do with a request that changes something. In a batch, "refuse" hits only the first change. */
export type Verdict = "accept" | "refuse" | "unavailable";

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
  /** Whether changes take their time, so that a read which left later can see the data as it was before. */
  isSlow = false;
  /** The changes that were carried out. */
  readonly accepted: Received[] = [];
  /** The statuses of the changes that the service turned down without being told to. */
  readonly ownRefusals: number[] = [];
  /** A line for each request and each answer. */
  readonly trace: string[] = [];
  private readonly service: Service;
  private readonly unanswered: Exchange[] = [];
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
    return this.service.obey({ name: "rows", set: "Products" }) as Row[];
  }

  get isQuiet(): boolean {
    return this.unanswered.length === 0;
  }

  /** Answers one of the waiting requests, counted from the oldest and round again. */
  answer(position = 0): void {
    const [exchange] = this.unanswered.splice(position % this.unanswered.length, 1);
    if (exchange) this.finish(exchange);
  }

  private receive(request: Received, async: boolean, deliver: Exchange["deliver"]): void {
    const parts = request.url.startsWith("$batch") ? readParts(request).flat() : [request];
    const exchange = { request, deliver, writes: parts.filter(({ method }) => method !== "GET") };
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
    exchange.answer = this.service.carryOut(request).answer;
    if (verdict !== "accept" || writes.length === 0) return;
    const status = statusesOf(exchange.answer)[request.url.startsWith("$batch") ? 1 : 0];
    if (status < 400) this.accepted.push(...writes);
    else this.ownRefusals.push(status);
  }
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
