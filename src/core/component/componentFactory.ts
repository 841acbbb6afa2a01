/*
 * A string is looked up among the core's components, while a configuration leads to a new
 * instance: `loadComponent` supplies the class and `instantiate` constructs it. Both the immediate
 * and the promised result pass through `instantiate`, so they get the same checks and message
 * handling.
 */
import { isA } from "../../base/classes";
import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import type Component from "./Component";
import { type AsyncConfig, type ComponentConfig, loadComponent, type SyncConfig } from "./componentLoader";

/** Returns the living component with an id, or creates one from a configuration (`qel.ui.component`). */
export function component(id: string): Component | undefined;
export function component(config: SyncConfig): Component;
export function component(config: AsyncConfig): Promise<Component>;
export function component(request: string | ComponentConfig): Component | Promise<Component> | undefined {
  if (!request) throw new Error("qel.ui.component cannot be called without parameter!");
  if (typeof request === "string") return getCore().getComponent(request);

  // With `true`, a missing class throws or rejects, so `instantiate` can count on having one.
  const loaded = loadComponent(request, true);
  return loaded instanceof Promise
    ? loaded.then((Class) => instantiate(Class!, request))
    : instantiate(loaded!, request);
}

component.load = loadComponent;

function instantiate(ComponentClass: typeof Component, config: ComponentConfig): Component {
  const { name, id, componentData } = config;
  // The later spreads win: settings `{ id: "a" }` with the id "b" give "b". An empty id is left
  // out, but a `componentData` of null is passed on.
  const instance = new ComponentClass({
    ...config.settings,
    ...(id && { id }),
    ...(componentData !== undefined && { componentData }),
  });
  assert(
    isA(instance, "qel.ui.core.Component"),
    `The specified component "${name}.Component" must be an instance of qel.ui.core.Component!`,
  );
  log.info(`Component instance Id = ${instance.getId()}`);

  // The metadata decides even with false, which is then registered as such. A false in the
  // configuration becomes undefined and registers nothing.
  const handleValidation = instance.getMetadata().handleValidation?.() ?? (config.handleValidation || undefined);
  if (handleValidation !== undefined) getCore().getMessageManager().registerObject(instance, handleValidation);
  return instance;
}
