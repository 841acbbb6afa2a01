/*
 * Copies a managed object in two stages. Property values, copied children, redirected
 * associations, models and contexts are gathered into one settings object for the constructor;
 * object bindings, listeners and member bindings are then put on the finished clone. Children go
 * through their own `clone` with the root's suffix and ids, so an association can be redirected by
 * name alone, before the copy of its target exists.
 */
import { isEmptyObject } from "../../kit/objects";
import { uid } from "../../kit/uid";
import type { ListenerRecord } from "../EventProvider";
import type ManagedObject from "../ManagedObject";
import ManagedObjectMetadata from "../ManagedObjectMetadata";
import { isAggregationBinding } from "./bindingInfo";
import { isGivenByApplication, isManagedObject } from "./children";
import { LITERAL_SETTINGS, type Settings } from "./settings";

/** Once options are given, only what they name is cloned. */
export interface CloneOptions {
  /**
   * Covers the associations too: without it, neither they nor the children are copied.
   */
  cloneChildren?: boolean;
  /**
   * Without it, a bound property is copied as the plain value it has at the moment.
   */
  cloneBindings?: boolean;
  /** Chooses an event's listeners, given the clone's own and the source's. By default they are the source's. */
  chooseListeners?(own: ListenerRecord[], sources: ListenerRecord[], clone: ManagedObject): ListenerRecord[];
}

/** The ids inside the subtree that is being cloned. Associations to them are redirected to the clones. */
export type LocalIds = ReadonlySet<string> | readonly string[];

interface CloneJob extends CloneOptions {
  source: ManagedObject;
  suffix: string;
  localIds: ReadonlySet<string> | undefined;
}

const EVERYTHING: CloneOptions = { cloneChildren: true, cloneBindings: true };

/** Clones an object. `escape` protects a text from being read as a binding string. */
export function cloneObject<T extends ManagedObject>(
  source: T,
  escape: (text: string) => string,
  idSuffix: string | undefined,
  givenIds: LocalIds | undefined,
  options: CloneOptions | undefined,
): T {
  const { cloneChildren, cloneBindings, chooseListeners } = options ?? EVERYTHING;
  const suffix = idSuffix || ManagedObjectMetadata.uid("clone") || uid();
  // Nested clones receive the root's ids, so that `lid` can redirect an association to its sibling
  // `item`. The root's own id is not collected: an association to the root keeps pointing at the
  // source.
  const localIds = givenIds ? toSet(givenIds) : cloneChildren ? collectIds(source) : undefined;
  const job: CloneJob = { source, suffix, localIds, cloneChildren, cloneBindings };

  const Class = source.getMetadata().getClass() as unknown as new (id: string, settings: Settings) => T;
  const clone = new Class(`${source.getId()}-${suffix}`, collectSettings(job, escape));
  copyObjectBindings(source, clone);
  copyListeners(source, clone, chooseListeners);
  if (cloneBindings) copyBindings(job, clone);
  return clone;
}

function toSet(ids: LocalIds): ReadonlySet<string> {
  return "has" in ids ? ids : new Set(ids);
}

function collectIds(root: ManagedObject): ReadonlySet<string> {
  const ids = new Set<string>();
  for (const descendant of root.findAggregatedObjects(true)) ids.add(descendant.getId());
  return ids;
}

function collectSettings(job: CloneJob, escape: (text: string) => string): Settings {
  const { oModels, oBindingContexts } = job.source;
  const settings: Settings = {};
  copyProperties(job, settings, escape);
  if (job.cloneChildren) {
    copyAggregations(job, settings);
    copyAssociations(job, settings);
  }
  if (!isEmptyObject(oModels)) settings.models = oModels;
  if (!isEmptyObject(oBindingContexts)) settings.bindingContexts = oBindingContexts;
  return settings;
}

/**
 * Members for which this holds are left out of the settings, since `copyBindings` fills them
 * later.
 */
function comesFromBinding({ source, cloneBindings }: CloneJob, name: string): boolean {
  return !!cloneBindings && source.isBound(name);
}

/**
 * Listing the name keeps an object such as `{ path: "x" }` from being taken for a binding. Null
 * and other falsy values need no such mark.
 */
function setLiteral(settings: Settings, name: string, value: unknown): void {
  settings[name] = value;
  if (value) (settings[LITERAL_SETTINGS] ??= []).push(name);
}

/**
 * Adds the properties that were set to the clone's settings. Special settings, such as a view's definition, are not
 * escaped.
 */
function copyProperties(job: CloneJob, settings: Settings, escape: (text: string) => string): void {
  // Takes own keys only, so nothing that `mProperties` inherits is passed on as if it had been
  // set.
  const { mProperties } = job.source;
  const metadata = job.source.getMetadata();
  for (const name of Object.keys(mProperties)) {
    if (comesFromBinding(job, name)) continue;
    const value = mProperties[name];
    if (typeof value === "object") setLiteral(settings, name, value);
    else settings[name] = typeof value === "string" && metadata.hasProperty(name) ? escape(value) : value;
  }
}

function copyAggregations(job: CloneJob, settings: Settings): void {
  const { source, suffix, localIds } = job;
  const metadata = source.getMetadata();
  // Passes no options on, so the restrictions given for the root do not reach its descendants.
  const copy = (child: ManagedObject) => child.clone(suffix, localIds);
  for (const name in source.mAggregations) {
    if (!metadata.hasAggregation(name) || comesFromBinding(job, name)) continue;
    const content = source.mAggregations[name];
    if (Array.isArray(content)) settings[name] = content.filter(isGivenByApplication).map(copy);
    else if (isManagedObject(content)) settings[name] = copy(content);
    else setLiteral(settings, name, content);
  }
}

function copyAssociations({ source, suffix, localIds }: CloneJob, settings: Settings): void {
  // With suffix "0" and `item` in the subtree, ["item", "stranger"] becomes ["item-0",
  // "stranger"]. An empty association stays as it is.
  const redirect = (id: string) => (localIds?.has(id) ? `${id}-${suffix}` : id);
  for (const name in source.mAssociations) {
    const ids = source.mAssociations[name];
    settings[name] = Array.isArray(ids) ? ids.map(redirect) : ids && redirect(ids);
  }
}

function copyObjectBindings(source: ManagedObject, clone: ManagedObject): void {
  for (const key in source.mBoundObjects) {
    const { sBindingPath, mBindingParameters, events } = source.mBoundObjects[key]!;
    // Takes the description without the rest of the entry, so that releasing the source's binding
    // does not touch the clone's entry.
    clone.mBoundObjects[key] = { sBindingPath, mBindingParameters, events };
  }
}

function copyListeners(source: ManagedObject, clone: ManagedObject, choose: CloneOptions["chooseListeners"]): void {
  for (const eventId in source.mEventRegistry) {
    // The copy keeps later attaching and detaching on the source from changing the clone's list.
    const sources = source.mEventRegistry[eventId].slice();
    const chosen = choose?.(clone.mEventRegistry[eventId] ?? [], sources, clone) ?? sources;
    // The chosen list replaces what the clone's constructor has attached, so a listener that both
    // constructors add is not doubled. An empty choice leaves the clone's own list standing.
    if (chosen.length > 0) clone.mEventRegistry[eventId] = chosen;
  }
}

function copyBindings({ source, suffix, localIds }: CloneJob, clone: ManagedObject): void {
  for (const name in source.mBindingInfos) {
    const info = source.mBindingInfos[name]!;
    if (!isAggregationBinding(info)) {
      clone.bindProperty(name, info);
      continue;
    }
    // A template that is not shareable belongs to one binding and is destroyed with it, so the
    // clone needs its own.
    const template = info.templateShareable ? info.template : info.template?.clone(suffix, localIds);
    clone.bindAggregation(name, { ...info, template });
  }
}
