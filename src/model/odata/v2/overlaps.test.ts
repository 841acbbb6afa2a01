import { testOverlaps } from "../../../../test/support/overlaps";
import ODataModel from "./ODataModel";

testOverlaps((url, useBatch) => {
  const model = new ODataModel(url, { useBatch, defaultBindingMode: "TwoWay" });
  return {
    model,
    update: (path, values, callbacks) => model.update(path, values, callbacks),
    remove: (path, callbacks) => model.remove(path, callbacks),
    createEntry: (path) => model.createEntry(path)!,
    submitChanges: () => model.submitChanges(),
  };
});
