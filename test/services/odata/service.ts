import { answerBatch, readParts } from "./batch";
import { answerAsCompany } from "./company";
import type { Answer, Command, Fault, Logged, Received, ServiceOptions } from "./protocol";
import { Shop } from "./shop";

/**
 * One test's OData version 2 service, driven by test/support/odata.ts. It shares no code with the client, so that the
 * two cannot agree on a mistake. It runs behind HTTP as well as inside a page.
 */
export class Service {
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
    if (command.name === "remove") return this.shop.remove(command.key);
    if (command.name === "fault") return this.faults.push({ times: 1, ...command.fault });
    if (command.name === "expireToken") return this.tokenNumber++;
    if (command.name === "releaseOldest") return this.held.shift()?.();
    if (command.name === "release" || command.name === "stop") for (const release of this.held.splice(0)) release();
    return undefined;
  }

  /** Carries a request out. What the fault says about delivering the answer is left to the caller. */
  carryOut(request: Logged): { answer: Answer; fault?: Fault } {
    if (request.url.startsWith("$batch")) request.parts = readParts(request);
    this.log.push(request);
    const fault = this.takeFault(request);
    return { answer: withFault(fault, () => this.answer(request)), fault };
  }

  /** Resolves at the next "release" command, or when it is the oldest at a "releaseOldest". */
  released(): Promise<void> {
    return new Promise((release) => this.held.push(release));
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
