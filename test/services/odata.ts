import type { IncomingMessage, ServerResponse } from "node:http";
import { text } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { answerBatch, readParts } from "./odata/batch";
import { answerAsCompany } from "./odata/company";
import type { Answer, Command, Fault, Logged, Received, ServiceOptions } from "./odata/protocol";
import { Shop } from "./odata/shop";

/**
 * One test's OData version 2 service, driven by test/support/odata.ts. It shares no code with the client, so that the
 * two cannot agree on a mistake.
 */
class Service {
  private readonly shop: Shop;
  private readonly answerOne: (request: Received) => Answer;
  private readonly needsToken: boolean;
  private readonly log: Logged[] = [];
  private readonly faults: Fault[] = [];
  private readonly held: (() => void)[] = [];
  private tokenNumber = 1;

  constructor(root: string, options: ServiceOptions) {
    this.shop = new Shop(root, options);
    this.answerOne = (request) => (options.company ? answerAsCompany(root, request) : this.shop.answer(request));
    this.needsToken = !!options.token;
  }

  obey(command: Command): unknown {
    if (command.name === "requests") return this.log;
    if (command.name === "rows") return this.shop.rows[command.set];
    if (command.name === "change") return this.shop.change(command.key, command.values);
    if (command.name === "fault") return this.faults.push({ times: 1, ...command.fault });
    if (command.name === "expireToken") return this.tokenNumber++;
    if (command.name === "release" || command.name === "stop") for (const release of this.held.splice(0)) release();
    return undefined;
  }

  async serve(request: Logged, response: ServerResponse): Promise<void> {
    if (request.url.startsWith("$batch")) request.parts = readParts(request);
    this.log.push(request);
    const fault = this.takeFault(request);
    const { status, headers, body } = withFault(fault, () => this.answer(request));

    if (typeof fault?.delay === "number") await wait(fault.delay);
    else if (fault?.delay) await new Promise<void>((release) => this.held.push(release));

    response.writeHead(status, { "Cache-Control": "no-store", ...headers });
    const sent = fault?.cut ? body.slice(0, body.length / 2) : body;
    if (fault?.cut === "connection") response.write(sent, () => response.destroy());
    else response.end(sent);
  }

  private takeFault({ method, url }: Received): Fault | undefined {
    const fault = this.faults.find(({ match, times }) => times && `${method} ${url}`.includes(match));
    if (fault?.times) fault.times--;
    return fault;
  }

  private answer(request: Logged): Answer {
    const token = `token-${this.tokenNumber}`;
    const offered = request.headers["x-csrf-token"];
    if (this.needsToken && request.method !== "GET" && offered !== token) {
      return { status: 403, headers: { "x-csrf-token": "Required" }, body: "" };
    }
    if (request.parts) {
      return answerBatch(
        request.parts.map((part) => (Array.isArray(part) ? this.runChangeSet(part) : this.runPart(part))),
      );
    }
    const answer = this.answerOne(request);
    if (this.needsToken && offered?.toLowerCase() === "fetch") answer.headers["x-csrf-token"] = token;
    return answer;
  }

  private runPart(part: Received): Answer {
    return withFault(this.takeFault(part), () => this.answerOne(part));
  }

  /** All or nothing. */
  private runChangeSet(changes: Received[]): Answer | Answer[] {
    const before = structuredClone(this.shop.rows);
    const answers = changes.map((change) => this.runPart(change));
    const refusal = answers.find(({ status }) => status >= 400);
    if (refusal) this.shop.rows = before;
    return refusal ?? answers;
  }
}

/** A fault with a status takes the place of the request; one without changes only its answer. */
function withFault(fault: Fault | undefined, carryOut: () => Answer): Answer {
  const answer = fault?.status ? { status: fault.status, headers: {}, body: "" } : carryOut();
  return { ...answer, headers: { ...answer.headers, ...fault?.headers }, body: fault?.body ?? answer.body };
}

const services = new Map<string, Service>();

export async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const [, id, url] = /^\/([^/]+)\/?(.*)$/s.exec(request.url ?? "") ?? [];
  const body = await text(request);
  if (url === "~command") {
    const command = JSON.parse(body) as Command;
    const root = `http://${request.headers.host}/services/odata/${id}/`;
    if (command.name === "start") services.set(id, new Service(root, command.options));
    response.end(JSON.stringify(services.get(id)?.obey(command) ?? null));
    if (command.name === "stop") services.delete(id);
    return;
  }

  const service = services.get(id);
  const headers = request.headers as Record<string, string>;
  if (service) await service.serve({ method: request.method ?? "GET", url, headers, body }, response);
  else response.writeHead(410).end();
}
