/*
 * Checks which texts a resource model answers with after an enhancement, a change of language and
 * overlapping loads. The first cases load synchronously, so their texts are there once the
 * constructor returns. The later ones load asynchronously and have to await the model before they
 * can expect texts or events.
 */
import { expect, it, vi } from "vitest";
import { changesOf } from "../../../test/support/bindings";
import { inLanguage } from "../../../test/support/language";
import { type ResourceBundle, resources } from "../../kit/resources";
import ResourceModel from "./ResourceModel";

const TEXTS = "/files/src/model/fixtures/texts.properties";
const BETTER = "/files/src/model/fixtures/better.properties";

it("needs a source", () => {
  expect(() => new ResourceModel({})).toThrow("Neither bundleUrl nor bundleName are given.");
});

it("answers by key, enhancements first, and cannot be bound two-way", () => {
  const model = new ResourceModel({ bundleUrl: TEXTS });
  expect(model.enhance({ bundleUrl: BETTER })).toBeUndefined();
  const texts = ["TITLE", "GREETING", "UNKNOWN"].map((key) => model.getProperty(key));
  expect(texts).toEqual(["Better title", "Hello {0}", "UNKNOWN"]);
  expect(() => model.setDefaultBindingMode("TwoWay")).toThrow("Binding mode TwoWay is not supported by this model.");
  expect(model.getDefaultBindingMode()).toBe("OneTime");
});

it("follows the language unless it has a locale of its own", () => {
  const models = [new ResourceModel({ bundleUrl: TEXTS }), new ResourceModel({ bundleUrl: TEXTS, bundleLocale: "en" })];
  const bindings = models.map((model) => model.bindProperty("TITLE"));

  inLanguage("de");
  // No check for changes follows, as the bindings read from their model each time. The second
  // model loads again too, but still for "en".
  for (const model of models) model._handleLocalizationChange();
  expect(bindings.map((binding) => binding.getExternalValue())).toEqual(["Titel", "Title"]);
});

it("delivers texts when an asynchronous load completes, and enhances after that", async () => {
  const model = new ResourceModel({ bundleUrl: TEXTS, async: true });
  const binding = model.bindProperty("TITLE");
  const events = changesOf(binding);
  model.attachRequestCompleted((event) => events.push(event.getParameter("url")));
  expect(binding.getValue()).toBeNull();

  expect(await model.enhance({ bundleUrl: BETTER })).toBe(true);
  // The change comes first because the bundle is adopted before the completion is announced. The
  // enhancement is laid over it without a check, so no second change shows up.
  expect(events).toEqual(["change", TEXTS]);
  expect((await model.getResourceBundle()).getText("TITLE")).toBe("Better title");
});

it("keeps the latest bundle when an earlier load is slower", async () => {
  const finish: ((bundle: ResourceBundle) => void)[] = [];
  vi.spyOn(ResourceModel.prototype, "loadResourceBundle").mockImplementation(
    () => new Promise((resolve) => finish.push(resolve)),
  );
  const model = new ResourceModel({ bundleUrl: TEXTS, async: true });
  const askedEarly = model.getResourceBundle();
  model._handleLocalizationChange();

  // The later load ends first and is adopted. The earlier one then finds that `_oPromise` no
  // longer holds it and is dropped, while `askedEarly`, which waited for it, returns the bundle
  // adopted by then.
  finish[1](resources({ url: TEXTS, locale: "de" }));
  finish[0](resources({ url: TEXTS, locale: "en" }));
  expect([(await askedEarly).getText("TITLE"), model.getProperty("TITLE")]).toEqual(["Titel", "Titel"]);
});
