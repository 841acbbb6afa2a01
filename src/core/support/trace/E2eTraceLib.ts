import BusinessTransaction, { type TraceCallback } from "./BusinessTransaction";
import TraceLib from "./TraceLib";
import type { TracedRequest, TraceFields } from "./transactionStep";

const defaultTraceLevel = "medium";

let busTrx: BusinessTransaction;
let busTrxRecording = false;

function noteSent(this: TracedRequest, { timeStamp }: Event): void {
  this.xfirstByteSent = timeStamp;
}

function noteReceived(this: XMLHttpRequest & Partial<TraceFields>, { loaded, timeStamp }: ProgressEvent): void {
  if (!(loaded > 0)) return;
  this.xfirstByteReceived ??= timeStamp;
  this.xlastByteReceived = timeStamp;
}

function noteFinished(this: TracedRequest, { timeStamp }: Event): void {
  busTrx.getCurrentTransactionStep().onMessageFinished(this, timeStamp);
}

/** Adds the trace headers and listeners to a request. One that is opened again forgets its earlier answer. */
function mark(opened: XMLHttpRequest, method: string, url: string | URL): void {
  const step = busTrx.getCurrentTransactionStep();
  const request: TracedRequest = Object.assign(opened, {
    xidx: step.messageStarted(),
    xstartTimestamp: Date.now(),
    xmethod: method,
    xurl: url,
    xRequestHeaders: [],
    xRequestGuid: TraceLib.createGUID(),
    xfirstByteReceived: undefined,
    xlastByteReceived: undefined,
  });
  request.setRequestHeader("QEL-TRELLIS", TraceLib.trellisHeader(step.trcLvl, busTrx.id, request.xRequestGuid));
  request.setRequestHeader("X-CorrelationID", `${step.getId()}-${request.xidx}`);

  request.addEventListener("loadstart", noteSent);
  request.addEventListener("progress", noteReceived);
  for (const type of ["error", "abort", "load", "timeout"]) request.addEventListener(type, noteFinished);
}

function installHook(): void {
  const { prototype } = XMLHttpRequest;
  const { open, setRequestHeader } = prototype;

  prototype.setRequestHeader = function (this: Partial<TracedRequest>, ...header: [name: string, value: string]) {
    setRequestHeader.apply(this, header);
    if (busTrxRecording) this.xRequestHeaders?.push(header);
  };
  prototype.open = function (this: XMLHttpRequest, method: string, url: string | URL, ...rest: unknown[]) {
    Reflect.apply(open, this, [method, url, ...rest]);
    if (busTrxRecording) mark(this, method, url);
  };
}

/** Records the window's requests, and marks them so that servers can relate their own records to the trace. */
const E2eTraceLib = {
  /**
   * Starts a trace, unless one is running. With a callback, it ends three seconds after its requests have come to rest;
   * without one, at `stop`.
   */
  start(level?: string, callback?: TraceCallback): void {
    if (busTrxRecording) return;
    const flags = TraceLib.traceFlags(level || defaultTraceLevel);
    busTrx = new BusinessTransaction(TraceLib.createGUID(), new Date(), flags, callback);
    busTrx.onEnd = () => (busTrxRecording = false);
    busTrx.createTransactionStep();
    busTrxRecording = true;
  },

  /** Ends a running trace now. Its XML goes to the callback of `start`, or else to this one. */
  stop(callback?: TraceCallback): void {
    if (busTrxRecording) busTrx.end(callback);
  },

  isStarted(): boolean {
    return busTrxRecording;
  },
};

installHook();
if (/qel-ui-xx-e2e-trace=(?:true|x|X)/.test(location.search)) E2eTraceLib.start();

export default E2eTraceLib;
