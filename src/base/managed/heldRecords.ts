// A form shows the order that was chosen in a list beside it, "/orders/1". Somebody types in it when an order comes in above. The
// form then goes on with the same order, which is "/orders/2" now, and not with the one that has taken its place.

import { isAnsweringUser } from "../../kit/userEvent";
import type Context from "../../model/Context";
import type Model from "../../model/Model";
import type ManagedObject from "../ManagedObject";
import { findBegun, findWork, focusAndPress, interruptWork } from "./atWork";
import { withAncestors } from "./children";
import { belongsToList } from "./listChildren";
import { toModelKey, toModelName } from "./modelNames";
import { dropStrayTexts } from "./fieldText";
import { isMovingAlong, movingAlong } from "./movedRecords";
import { followChangedRecords } from "./openEntries";

/** A record that an object has of its own. */
interface Hold {
  object: ManagedObject;
  modelName: string | undefined;
  context: Context;
  /** Has the record. An object that was given a context keeps it when its model is replaced while nobody works there. */
  model: Model;
  /** Whether the object shows it only because of the context around it, or until a service has sent another. */
  isPassing: boolean;
  /** Tells where the record is now, if it is still there. */
  findPath: (model: Model) => string | undefined;
}

let holds: Hold[] = [];

/** Notes on which records the user is at work now, apart from those that a bound list shows. */
export function holdRecords(): void {
  const objects = new Set(findWork().flatMap(({ object }) => withAncestors(object)));
  holds = Array.from(objects).flatMap(holdRecordsOf);
}

function holdRecordsOf(object: ManagedObject): Hold[] {
  if (belongsToList(object)) return [];
  const keys = Object.keys({ ...object.oBindingContexts, ...object.mBoundObjects });
  return keys.flatMap((key) => {
    const modelName = toModelName(key);
    const { shownBefore, binding } = object.mBoundObjects[key] ?? {};
    const context = shownBefore ?? object.mElementBindingContexts[key] ?? object.oBindingContexts[key];
    if (!context) return [];
    const isPassing = !!shownBefore || !!binding?.isRelative();
    const model = object.getModel(modelName) ?? context.getModel();
    return { object, modelName, context, model, isPassing, findPath: model._holdRecord(context.getPath()) };
  });
}

/**
 * Runs the check of a model's bindings. Before it, the forms in use move to the places where their records are now. Where
 * a record has gone, what the user has in hand acts on nothing.
 */
export function followingRecords(model: Model, checkBindings: () => void): void {
  const concerned = holds.filter((hold) => hold.model === model);
  const lost = concerned.filter((hold) => !follow(hold));
  holdRecords();
  checkBindings();
  if (lost.length > 0) dropStrayTexts();
  followChangedRecords();
  for (const { object, modelName } of lost) interruptWork(object, modelName);
}

function follow({ object, modelName, context, model, isPassing, findPath }: Hold): boolean {
  if (isPassing || object.getBindingContext(modelName) !== context) return true;
  const path = findPath(model);
  if (path === undefined) return false;
  if (path !== context.getPath()) movingAlong(() => moveTo(object, model.getContext(path), modelName));
  return true;
}

/** Takes an object's record away, which a service has no more. What the user has in hand there acts on nothing. */
export function endingWork(object: ManagedObject, modelName: string | undefined, empty: () => void): void {
  const hold = findHold(object, modelName);
  empty();
  if (hold) interruptWork(object, modelName);
}

function moveTo(object: ManagedObject, context: Context, modelName: string | undefined): void {
  const info = object.mBoundObjects[toModelKey(modelName)];
  if (!info?.binding) return void object.setBindingContext(context, modelName);
  info.sBindingPath = context.getPath();
  info.binding.oElementContext = context;
  object.setElementBindingContext(context, modelName);
}

/** Binds an object to the model that has replaced its present one. If it is in use, it goes on with the same record there. */
export function followToModel(
  object: ManagedObject,
  modelName: string | undefined,
  model: Model,
  bind: () => void,
): void {
  const hold = findHold(object, modelName);
  const info = object.mBoundObjects[toModelKey(modelName)];
  if (!hold || hold.isPassing || !info) return bind();

  const path = hold.findPath(model);
  if (path !== undefined) info.sBindingPath = path;
  adopt(hold, path !== undefined, bind);
}

/** An object in use that was given a context goes on with the same record in the model that has replaced the former one. */
export function followContexts(object: ManagedObject): void {
  for (const hold of holds) {
    const { modelName, context } = hold;
    if (hold.object !== object || object.oBindingContexts[toModelKey(modelName)] !== context) continue;
    const model = object.getModel(modelName);
    if (!model || model === hold.model) continue;
    const path = hold.findPath(model);
    adopt(hold, path !== undefined, () =>
      object.setBindingContext(model.getContext(path ?? context.getPath()), modelName),
    );
  }
}

function adopt({ object, modelName }: Hold, isThere: boolean, bind: () => void): void {
  if (isThere) {
    movingAlong(bind);
  } else {
    bind();
    interruptWork(object, modelName);
  }
  holdRecords();
}

/**
 * Runs `change`, which gives an object another context. If a timer or the network shows another record there than the one on
 * which the user is at work, what was begun for that one acts on nothing.
 */
export function changingRecord(object: ManagedObject, modelName: string | undefined, change: () => void): void {
  const hold = isMovingAlong() || isAnsweringUser() ? undefined : findHold(object, modelName);
  if (!hold) return change();

  const begun = findBegun();
  focusAndPress.keepDialogs(object, modelName);
  change();
  const context = object.getBindingContext(modelName);
  if (!context || hold.findPath(context.getModel()) === context.getPath()) return;
  interruptWork(object, modelName, begun);
  holdRecords();
}

const findHold = (object: ManagedObject, modelName: string | undefined): Hold | undefined =>
  holds.find((hold) => hold.object === object && toModelKey(hold.modelName) === toModelKey(modelName));
