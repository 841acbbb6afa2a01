import { log } from "./log";

/** A development check: it reports a broken expectation in the log and never throws, so the caller goes on. */
export function assert(condition: unknown, message: string): void {
  if (!condition) log.error(`Assertion failed: ${message}`);
}
