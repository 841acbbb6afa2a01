import { getOwn } from "../../../kit/objects";

/** What the servers are asked to record, one bit each. */
const Flag = { TIMES: 1, CALLS: 2, DATA: 4 };

const FLAGS_BY_LEVEL = {
  low: Flag.TIMES,
  medium: Flag.TIMES | Flag.CALLS,
  high: Flag.TIMES | Flag.CALLS | Flag.DATA,
};

const HEADER_VERSION = 1;

const hex = (byte: number) => byte.toString(16).toUpperCase().padStart(2, "0");

/** The identifiers, the flags and the header of an end-to-end trace. */
const TraceLib = {
  /** Returns 32 random hexadecimal digits. */
  createGUID(): string {
    return Array.from(crypto.getRandomValues(new Uint8Array(16)), hex).join("");
  },

  /** Returns the flags for a trace level. An unknown level counts as "medium". */
  traceFlags(level: string): number {
    return getOwn(FLAGS_BY_LEVEL, level) ?? FLAGS_BY_LEVEL.medium;
  },

  /** Writes the value of "QEL-TRELLIS": format version, transaction, request and flags, joined by hyphens. */
  trellisHeader(flags: number, transactionId: string, requestId: string): string {
    return [hex(HEADER_VERSION), transactionId, requestId, hex(flags)].join("-");
  },
};

export default TraceLib;
