import { isA } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import { getOwn } from "../../kit/objects";
import type Model from "../../model/Model";
import { requireClass } from "../runtime/lazyStubs";
import type { ModelConfiguration } from "./descriptor";

type ModelClass = new (...args: unknown[]) => Model & { loadData?(url: string): unknown };

/** Returns the configuration that a model entry stands for: that of its service, or its own. */
export function resolveConfiguration(
  entry: ModelConfiguration,
  services: Record<string, ModelConfiguration>,
): ModelConfiguration | undefined {
  if (!entry.service) return entry;
  const service = getOwn(services, entry.service);
  assert(service, `The service configuration for service "${entry.service}" is not available!`);
  return service;
}

/**
 * Creates the model of a configuration. `mock` is called for an OData model that asks for it, before its first request.
 */
export function createModel(configuration: ModelConfiguration, mock: () => void): Model | undefined {
  const { type } = configuration;
  if (!type) return undefined;

  const Class = requireClass<ModelClass>(type);
  assert(Class, `The specified model type "${type}" could not be found!`);
  const model = Class && construct(Class, configuration, mock);
  assert(
    isA(model, "qel.ui.model.Model"),
    `The specified model type "${type}" must be an instance of qel.ui.model.Model!`,
  );
  return model;
}

/** Destroys the models that no component, control or UI area has, and that are not set on the core either. */
export function endUnusedModels(models: readonly Model[]): void {
  const { mUIAreas, mElements, mObjects, oModels } = getCore();
  const holders = [mUIAreas, mElements, mObjects.component].flatMap((registry) =>
    Object.values<ManagedObject>(registry),
  );
  const held = new Set([oModels, ...holders.map((holder) => holder.oModels)].flatMap((held) => Object.values(held)));
  for (const model of models) if (!held.has(model)) model.destroy();
}

function construct(Class: ModelClass, configuration: ModelConfiguration, mock: () => void): Model | undefined {
  const { type, uri, settings, mockserver } = configuration;
  switch (type) {
    case "qel.ui.model.resource.ResourceModel":
      return new Class({ bundleUrl: uri });
    case "qel.ui.model.odata.ODataModel":
    case "qel.ui.model.odata.v2.ODataModel":
      if (mockserver) mock();
      return new Class(uri, settings);
    case "qel.ui.model.json.JSONModel":
    case "qel.ui.model.xml.XMLModel": {
      const model = new Class();
      if (uri) model.loadData?.(uri);
      return model;
    }
    default:
      return undefined;
  }
}
