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

/**
 * Has the core forget the messages of a model whose component has ended, unless others use it. The model itself stays as it is
 * for whoever still holds it.
 */
export function releaseMessages(model: Model): void {
  if (!isInUse(model)) getCore().oMessageManager?.unregisterMessageProcessor(model);
}

/** Returns whether a component, control or UI area has the model, or the core itself. */
function isInUse(model: Model): boolean {
  const { mUIAreas, mElements, mObjects, oModels } = getCore();
  const holders = [mUIAreas, mElements, mObjects.component].flatMap((registry) =>
    Object.values<ManagedObject>(registry),
  );
  return [oModels, ...holders.map((holder) => holder.oModels)].some((held) => Object.values(held).includes(model));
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
