/*
 * Checks the log by its newest entry, with the console's error and warn channels muted. The tests
 * write to one shared log, so the root threshold is put back after each.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { assert } from "./assert";
import { log } from "./log";

const lastEntry = () => log.getLogEntries().at(-1);
const initialLevel = log.getLevel();

beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

afterEach(() => {
  log.setLevel(initialLevel);
  vi.restoreAllMocks();
});

it("writes up to the threshold, which a component may have for itself", () => {
  const quiet = log.getLogger("demo.Quiet", log.Level.ERROR);
  log.setLevel(log.Level.WARNING);
  log.warn("written", new Error("why"), { toString: () => "demo.Loud" });
  // Level 3 against a threshold of 2 is dropped, so the newest entry below is still the warning.
  log.info("too fine");
  quiet.warning("too fine for this component");
  expect(lastEntry()).toMatchObject({ level: 2, message: "written", details: "Error: why", component: "demo.Loud" });
  expect([log.isLoggable(log.Level.WARNING), log.isLoggable(), quiet.isLoggable(log.Level.WARNING)]).toEqual([
    true,
    false,
    false,
  ]);
});

it("never throws, for a value without a text form or for a failed assertion", () => {
  // An object without a prototype makes `String()` throw; the log catches that and enters a
  // placeholder.
  log.error(Object.create(null), Symbol("details"));
  assert(0, "must be set");
  assert(1, "holds");
  expect(lastEntry()?.message).toContain("must be set");
});
