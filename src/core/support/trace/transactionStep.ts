import { encodeHTML } from "../../../kit/encoders";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../kit/timers";
import { readHeaderLines } from "../../../platform/odata/headers";

/** What is noted on a request that is opened while recording. The byte times are time stamps of events. */
export interface TraceFields {
  xidx: number;
  xstartTimestamp: number;
  xmethod: string;
  xurl: string | URL;
  xRequestHeaders: [name: string, value: string][];
  xRequestGuid: string;
  xfirstByteSent?: number;
  xfirstByteReceived?: number;
  xlastByteReceived?: number;
}

export type TracedRequest = XMLHttpRequest & TraceFields;

const QUIET_MS = 3000;
const SECRET_HEADER = /^(?:authorization|x-csrf-token)$/i;

export function xmlElement(
  name: string,
  attributes: Record<string, string | number | undefined>,
  children: string[] = [],
): string {
  const given = Object.entries(attributes).filter(([, value]) => value !== undefined);
  const head = [name, ...given.map(([key, value]) => `${key}="${encodeHTML(value)}"`)].join(" ");
  if (children.length === 0) return `<${head}/>`;
  return `<${head}>\n${children.join("\n").replace(/^/gm, "  ")}\n</${name}>`;
}

function headerElements(elementName: string, headers: [name: string, value: string][]): string[] {
  return headers.map(([name, value]) =>
    xmlElement(elementName, { name, value: SECRET_HEADER.test(name) ? "***" : value }),
  );
}

function eventTime(timeStamp: number | undefined): string | undefined {
  return timeStamp === undefined ? undefined : new Date(performance.timeOrigin + timeStamp).toISOString();
}

function messageElement(request: TracedRequest, finishedAt: number): string {
  const attributes = {
    index: request.xidx,
    id: request.xRequestGuid,
    method: request.xmethod,
    url: String(request.xurl),
    status: request.status,
    opened: new Date(request.xstartTimestamp).toISOString(),
    firstByteSent: eventTime(request.xfirstByteSent),
    firstByteReceived: eventTime(request.xfirstByteReceived),
    lastByteReceived: eventTime(request.xlastByteReceived),
    finished: eventTime(finishedAt),
  };
  return xmlElement("Message", attributes, [
    ...headerElements("RequestHeader", request.xRequestHeaders),
    ...headerElements("ResponseHeader", Object.entries(readHeaderLines(request.getAllResponseHeaders()))),
  ]);
}

/** A burst of requests. It is over when all have finished and no further one follows for three seconds. */
export class TransactionStep {
  private readonly _aMessages: string[] = [];
  private readonly _oPending = new Set<number>();
  private _iCount = 0;
  private _iQuietTimer?: TimerId;

  constructor(
    private readonly _sId: string,
    readonly trcLvl: number,
    private readonly _fnOver: () => void,
  ) {}

  getId(): string {
    return this._sId;
  }

  /** Notes that a request has started, and returns its index, from 1 on. */
  messageStarted(): number {
    clearDelayedCall(this._iQuietTimer);
    this._oPending.add(++this._iCount);
    return this._iCount;
  }

  onMessageFinished(request: TracedRequest, timeStamp: number): void {
    if (!this._oPending.delete(request.xidx)) return;
    this._aMessages.push(messageElement(request, timeStamp));
    if (this._oPending.size === 0) this._iQuietTimer = delayedCall(QUIET_MS, this, this._fnOver);
  }

  /** Ends the step now, without the requests that are still under way. */
  close(): void {
    clearDelayedCall(this._iQuietTimer);
    this._oPending.clear();
  }

  toXml(): string {
    return xmlElement("TransactionStep", { id: this._sId }, this._aMessages);
  }
}
