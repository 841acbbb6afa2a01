import { log } from "./log";

/** Logs an error if the condition does not hold. It never throws, so the caller goes on. */
export function assert(condition: unknown, message: string): void {
  if (!condition) log.error(`Assertion failed: ${message}`);
}
