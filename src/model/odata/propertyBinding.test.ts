/*
 * Checks when a property binding fires and when it writes. A JSON model holds the data, and a real
 * metadata loader is attached as `oMetadata`, since the binding waits for it before its first
 * event. Values are objects, which shows that they are compared by content and not by identity.
 */
import { expect, test, vi } from "vitest";
import { changesOf } from "../../../test/support/bindings";
import { startService } from "../../../test/support/odata";
import { owned } from "../../../test/support/stage";
import JSONModel from "../json/JSONModel";
import ODataMetadata from "./ODataMetadata";
import ODataPropertyBinding from "./ODataPropertyBinding";

function createModel() {
  const oMetadata = owned(new ODataMetadata(`${startService().url}/$metadata`, { async: true }));
  // "/a" and "/b" hold equal but separate objects, and "/c" has no value.
  return Object.assign(owned(new JSONModel({ a: { Geo: { Lat: 1 } }, b: { Geo: { Lat: 1 } }, c: {} })), { oMetadata });
}

test("starts once the metadata is loaded, and then fires for other values only", async () => {
  const model = createModel();
  const binding = new ODataPropertyBinding(model, "Geo", model.getContext("/a"));
  const changes = changesOf(binding);
  binding.initialize();
  expect(changes).toEqual([]);

  await model.oMetadata.loaded();
  // The move to "/b" adds no event, because its value equals the one before.
  binding.initialize().setContext(model.getContext("/b"));
  expect(changes).toEqual(["change"]);

  binding.suspend();
  // A new context still takes effect and fires while the binding is suspended.
  binding.setContext(model.getContext("/c"));
  expect([changes, binding.getValue()]).toEqual([["change", "change"], undefined]);
});

test("writes changed values only, and keeps its own when the model refuses", () => {
  const model = createModel();
  const setProperty = vi.spyOn(model, "setProperty");
  const binding = new ODataPropertyBinding(model, "/a/Geo");
  binding.setValue({ Lat: 1 });
  binding.setValue({ Lat: 2 });
  expect(setProperty.mock.calls).toEqual([["/a/Geo", { Lat: 2 }, undefined, true]]);

  // With false from the model, the binding must keep {"Lat": 2} instead of taking the refused
  // value.
  setProperty.mockReturnValue(false);
  binding.setValue({ Lat: 3 });
  expect(binding.getValue()).toEqual({ Lat: 2 });
});
