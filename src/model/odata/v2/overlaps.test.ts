/*
 * Runs the shared overlap tests against an ODataModel in four variants of settings and batch
 * groups, through a factory whose wrappers put updates and removals into the group that the
 * variant calls for.
 */
import { describe } from "vitest";
import { testOverlaps } from "../../../../test/support/overlaps";
import ODataModel from "./ODataModel";
import type { ModelSettings } from "./settings";

const VARIANTS: { name: string; settings?: ModelSettings; savesAtOnce?: boolean; defersCalls?: boolean }[] = [
  { name: "the defaults" },
  { name: "the client mode", settings: { defaultOperationMode: "Client" } },
  { name: "no deferred group", settings: { defaultCountMode: "Inline" }, savesAtOnce: true },
  { name: "deferred calls", settings: { defaultCountMode: "None" }, defersCalls: true },
];

describe.each(VARIANTS)("with $name", ({ settings, savesAtOnce, defersCalls }) => {
  testOverlaps((url, useBatch, onFailure) => {
    const model = new ODataModel(url, { ...settings, useBatch, defaultBindingMode: "TwoWay" });
    // Requests in "changes" wait for submitChanges, whereas undefined leaves the choice of group
    // to the model.
    const batchGroupId = defersCalls ? "changes" : undefined;
    // Failed reads are left out, so the tests hear only of writes that failed.
    model.attachRequestFailed((event) => event.getParameter("method") !== "GET" && onFailure());
    // With an empty list no group is deferred, so edits leave without submitChanges.
    if (savesAtOnce) model.setDeferredBatchGroups([]);
    return {
      model,
      savesAtOnce,
      defersCalls,
      update: (path, values, callbacks) => model.update(path, values, { ...callbacks, batchGroupId }),
      remove: (path, callbacks) => model.remove(path, { ...callbacks, batchGroupId }),
      createEntry: (path, properties) => model.createEntry(path, { properties })!,
      submitChanges: () => model.submitChanges(),
    };
  });
});
