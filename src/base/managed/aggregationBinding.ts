/*
 * Binds an aggregation to a list or tree of a model and makes its children from the entries.
 * `bindAggregation` stores one info per name in `mBindingInfos`, and a live binding is added to it
 * once the model is there. Events of that binding go through `followOnce` to a hook of the class
 * or to `updateAggregation`. `rebuildAggregation` then replaces the children with the help of a
 * `Rebuild`: kept children are taken out before the destructor runs, and put back among the new
 * ones.
 */
import { charToUpperCase } from "../../kit/strings";
import type { ChangeParameters } from "../../model/Binding";
import type Context from "../../model/Context";
import type ListBinding from "../../model/ListBinding";
import type Sorter from "../../model/Sorter";
import type TreeBinding from "../../model/TreeBinding";
import type { NodeContexts } from "../../model/TreeBinding";
import type Event from "../Event";
import type ManagedObject from "../ManagedObject";
import type { AggregationInfo } from "../ManagedObjectMetadata";
import { noSuchAggregation } from "./aggregationRules";
import { focusAndPress, isInHand } from "./atWork";
import {
  type AggregationBindingInfo,
  type AggregationBindingSpec,
  type ChildFactory,
  extractModelName,
  type Group,
  isAggregationBinding,
} from "./bindingInfo";
import { followOnce } from "./followOnce";
import { holdEntries } from "./heldEntries";
import { Rebuild } from "./keptChildren";
import { callMethod, hasMethod } from "./members";
import { destroyOnceUnused, releaseTemplate, useTemplate } from "./templates";

/**
 * A property binding under this name counts as none, so unbinding, refreshing and rebuilding leave
 * it alone.
 */
function findInfo(object: ManagedObject, name: string): AggregationBindingInfo | undefined {
  const info = object.mBindingInfos[name];
  return info && isAggregationBinding(info) ? info : undefined;
}

function requireAggregation(object: ManagedObject, name: string): AggregationInfo {
  const aggregation = object.getMetadata().getAggregation(name);
  if (!aggregation) throw noSuchAggregation(object, name);
  return aggregation;
}

/** Turns the arguments of `bindAggregation` into one record. */
export function toSpec(
  pathOrSpec: AggregationBindingSpec | string,
  source?: ManagedObject | ChildFactory | null,
  sorter?: AggregationBindingSpec["sorter"] | null,
  filters?: AggregationBindingSpec["filters"] | null,
): AggregationBindingSpec {
  // A record passes through unchanged. A path with a function as `source` gives a `factory`, with
  // anything else a `template`, and null becomes undefined.
  if (typeof pathOrSpec !== "string") return pathOrSpec;
  const children = typeof source === "function" ? { factory: source } : { template: source ?? undefined };
  return { path: pathOrSpec, ...children, sorter: sorter ?? undefined, filters: filters ?? undefined };
}

export function bindAggregation(object: ManagedObject, name: string, spec: AggregationBindingSpec): void {
  // The copy keeps what is added below out of the caller's record. An unknown aggregation or a
  // missing factory throws here, while the former binding is still in place.
  const info: AggregationBindingInfo = {
    ...spec,
    factory: chooseFactory(object, requireAggregation(object, name), spec),
    binding: undefined,
    modelChangeHandler: undefined,
    modelRefreshHandler: undefined,
  };
  // Claims the template before the former binding is dropped, since that one may use the same
  // template and ask for its destruction. An explicit `templateShareable: false` is respected.
  if (info.template) {
    info.templateShareable ??= true;
    useTemplate(info.template);
  }
  extractModelName(info);

  // The former children stay, and the new info is stored only afterwards because unbinding deletes
  // the entry of this name.
  if (object.isBound(name)) object.unbindAggregation(name, true);
  object.mBindingInfos[name] = info;
  if (object.getModel(info.model)) object._bindAggregation(name, info);
}

function chooseFactory(
  object: ManagedObject,
  aggregation: AggregationInfo,
  { template, factory }: AggregationBindingSpec,
): ChildFactory {
  // The template wins if both are given.
  if (template) return (id) => template.clone(id);
  if (factory) return factory;
  if (aggregation._doesNotRequireFactory) return refuseToCreate;
  throw new Error(`Missing template or factory function for aggregation ${aggregation.name} of ${object.toString()} !`);
}

/**
 * Stands in where the metadata says that no factory is needed, so it throws as soon as a child is
 * asked of it.
 */
function refuseToCreate(): never {
  throw new Error("dummy factory called unexpectedly ");
}

/** Creates the live binding. A class takes over the rebuilding with hooks named like `updateItems` and `refreshItems`. */
export function createAggregationBinding(object: ManagedObject, name: string, info: AggregationBindingInfo): void {
  // The caller must make sure that the model exists.
  const model = object.getModel(info.model)!;
  const context = object.getBindingContext(info.model);
  const binding = object.isTreeBinding(name)
    ? model.bindTree(info.path, context, info.filters, info.parameters)
    : model.bindList(info.path, context, info.sorter, info.filters, info.parameters);
  if (object.bUseExtendedChangeDetection && "enableExtendedChangeDetection" in binding) {
    binding.enableExtendedChangeDetection();
  }

  const updateHook = `update${charToUpperCase(name)}`;
  const refreshHook = `refresh${charToUpperCase(name)}`;
  const callUpdate = (reason?: string) => {
    focusAndPress.noteChildren(object, name, info);
    // For `items` the hook is `updateItems`. It is called without any argument if there is no
    // reason.
    if (hasMethod(object, updateHook)) callMethod(object, updateHook, ...(reason ? [reason] : []));
    else object.updateAggregation(name);
    holdEntries(info);
  };
  function update(event: Event<ChangeParameters>): void {
    const reason = event.getParameter("reason");
    followOnce(info, () => callUpdate(reason));
  }
  function refresh(event: Event<ChangeParameters>): void {
    const reason = event.getParameter("reason");
    // A class without a refresh hook handles a refresh like a change.
    followOnce(info, () =>
      hasMethod(object, refreshHook) ? callMethod(object, refreshHook, reason) : callUpdate(reason),
    );
  }

  // The info is complete and the handlers are attached before `initialize`, so an event raised in
  // there is heard and finds its binding. Without `info.binding`, `replaceChildren` would do
  // nothing.
  info.binding = binding;
  info.modelChangeHandler = update;
  info.modelRefreshHandler = refresh;
  binding.attachChange(update);
  binding.attachRefresh(refresh);
  binding.attachEvents(info.events);
  binding.initialize();
}

/** Gives up the live binding. The children stay, and the info waits for a model. */
export function releaseAggregationBinding(info: AggregationBindingInfo): void {
  const { binding, modelChangeHandler, modelRefreshHandler } = info;
  if (!binding) return;
  if (modelChangeHandler) binding.detachChange(modelChangeHandler);
  if (modelRefreshHandler) binding.detachRefresh(modelRefreshHandler);
  binding.detachEvents(info.events);
  // A second call then returns at once, and a rebuild finds nothing to read.
  info.binding = info.modelChangeHandler = info.modelRefreshHandler = undefined;
}

export function unbindAggregation(object: ManagedObject, name: string, keepChildren?: boolean): void {
  const info = findInfo(object, name);
  if (!info) return;
  releaseAggregationBinding(info);
  delete object.mBindingInfos[name];
  if (info.template) {
    // A template that is not shareable is given up for destruction before this binding's own claim
    // on it ends.
    if (!info.templateShareable) destroyOnceUnused(info.template);
    releaseTemplate(info.template);
  }
  if (!keepChildren) callMethod(object, requireAggregation(object, name)._sDestructor);
}

export function refreshAggregation(object: ManagedObject, name: string): void {
  // Asks for the same range that a rebuild reads. The contexts returned are not used here.
  const info = findInfo(object, name);
  (info?.binding as ListBinding | undefined)?.getContexts(info?.startIndex, info?.length);
}

/** How often in a row new children may change their own list. */
const MAX_REBUILDS = 100;
/** For each aggregation that is being rebuilt, whether its entries have changed again meanwhile. */
const outdated = new WeakMap<AggregationBindingInfo, boolean>();

/**
 * Makes a new child for every entry, except where someone is at work (`keptChildren.ts`). A rebuild that is asked for during
 * another runs after it.
 */
export function rebuildAggregation(object: ManagedObject, name: string): void {
  const info = findInfo(object, name);
  if (!info) return;
  // A call made during a rebuild only sets the flag and returns. The loop of the outer call sees
  // it and runs once more.
  const isRunning = outdated.has(info);
  outdated.set(info, true);
  if (isRunning) return;

  try {
    for (let count = 0; outdated.get(info); count++) {
      if (count === MAX_REBUILDS) throw new Error(`The ${name} of ${object.toString()} keep changing their own list.`);
      // Cleared before the children are replaced. Clearing it afterwards would lose a request made
      // meanwhile.
      outdated.set(info, false);
      replaceChildren(object, name, info);
    }
  } finally {
    // Needed after an error too, or each later call would take itself for a nested one and do
    // nothing.
    outdated.delete(info);
  }
}

function replaceChildren(object: ManagedObject, name: string, info: AggregationBindingInfo): void {
  if (!info.binding) return;
  const aggregation = requireAggregation(object, name);
  const rebuild = new Rebuild(object, info);
  if (object.isTreeBinding(name)) rebuildTree(object, aggregation, info.binding as TreeBinding, rebuild);
  else rebuildList(object, aggregation, info, rebuild);
}

function rebuildTree(
  root: ManagedObject,
  { _sMutator: adder, _sDestructor: destructor }: AggregationInfo,
  binding: TreeBinding,
  rebuild: Rebuild,
): void {
  // Walks the whole tree in advance only if there may be something to keep.
  if (rebuild.isInUse) rebuild.keep(listNodes(binding, binding.getRootContexts()));
  // Kept nodes leave their parents first, so that the destructor does not reach them. Each is then
  // emptied itself, because its child nodes are added anew below.
  for (const node of [...rebuild.takeOutKept(), root]) callMethod(node, destructor);

  function addNodes(parent: ManagedObject, contexts: NodeContexts = []): void {
    for (const context of contexts) {
      if (!context) continue;
      const node = rebuild.provideChild(context);
      callMethod(parent, adder, node);
      addNodes(node, binding.getNodeContexts(context));
    }
  }
  addNodes(root, binding.getRootContexts());
  rebuild.finish();
}

/** Lists the contexts of a tree in the order in which its nodes are made. */
function listNodes(binding: TreeBinding, contexts: NodeContexts = []): Context[] {
  return contexts.flatMap((context) =>
    context ? [context, ...listNodes(binding, binding.getNodeContexts(context))] : [],
  );
}

function rebuildList(
  list: ManagedObject,
  { _sMutator: adder, _sDestructor: destructor }: AggregationInfo,
  info: AggregationBindingInfo,
  rebuild: Rebuild,
): void {
  const binding = info.binding as ListBinding;
  const contexts = binding.getContexts(info.startIndex, info.length);
  // If the entries come later, a refreshed list shows the former ones, and what the user works with lasts in any case.
  const isWaiting = contexts.dataRequested || binding._isUnknown();
  // A list that is read again keeps its children until the contexts are complete. One that merely
  // waits does so only while someone is at work in it, and is otherwise rebuilt from what is
  // there.
  const lasts = binding._isReadAgain() || (isWaiting && (rebuild.isInUse || isInHand(list)));
  if (lasts && !rebuild.isComplete(contexts)) return;

  rebuild.keep(contexts);
  // Neither destructor nor adder runs in this case, so the children stay where they are.
  if (rebuild.changesNothing(contexts.length)) {
    for (const context of contexts) rebuild.provideChild(context);
  } else {
    rebuild.takeOutKept();
    callMethod(list, destructor);
    addEntries(list, adder, info, contexts, rebuild);
  }
  rebuild.finish();
}

function addEntries(
  list: ManagedObject,
  adder: string,
  info: AggregationBindingInfo,
  contexts: readonly Context[],
  rebuild: Rebuild,
): void {
  const binding = info.binding as ListBinding;
  const groupHook = `${adder}Group`;
  // Groups need a grouped binding and a hook, `addItemGroup` for the adder `addItem`. Only the
  // first sorter counts.
  const groupSorter = binding.isGrouped() && hasMethod(list, groupHook) ? binding.aSorters[0] : undefined;
  let previousKey: unknown = null;

  for (const context of contexts) {
    const group = groupSorter && getGroup(groupSorter, context);
    // Compares with the entry just before, so the keys A, A, B, A give three headers. Entries have
    // to arrive sorted by group.
    if (group && group.key !== previousKey) {
      callMethod(list, groupHook, group, info.groupHeaderFactory?.(group));
      previousKey = group.key;
    }
    callMethod(list, adder, rebuild.provideChild(context));
  }
}

/** Returns the group of a list entry. A sorter's group function may answer with the bare key. */
export function getGroup(sorter: Sorter, context: Context): Group {
  const group: unknown = sorter.fnGroup?.(context);
  // A bare key "A" becomes `{ key: "A" }`. Null is wrapped as well, although its `typeof` is
  // "object".
  return typeof group === "object" && group !== null ? (group as Group) : { key: group };
}
