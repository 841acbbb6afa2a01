/*
 * Runs the shared tests for overlapping requests against this model, with asynchronous and with
 * synchronous calls, through an adapter that gives its methods the signatures those tests expect.
 */
import { describe } from "vitest";
import { testOverlaps } from "../../../../test/support/overlaps";
import ODataModel from "./ODataModel";

describe.each([
  { async: true, defaultCountMode: "Inline" },
  { async: false, defaultCountMode: "Request" },
] as const)("with asynchronous calls: $async", ({ async, defaultCountMode }) => {
  testOverlaps((url, useBatch, onFailure) => {
    const model = new ODataModel(url, { useBatch, defaultCountMode });
    return {
      model,
      update: (path, values, callbacks) => model.update(path, values, { ...callbacks, merge: true, async }),
      remove: (path, callbacks) => model.remove(path, { ...callbacks, async }),
      createEntry: (path, properties) => model.createEntry(path, properties)!,
      // No success callback is passed, so the shared tests hear only of failures.
      submitChanges: () => model.submitChanges(null, onFailure),
      updatesBlindly: true,
    };
  });
});
