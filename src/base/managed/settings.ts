import { log } from "../../kit/log";
import { getObject, isObject } from "../../kit/objects";
import type Context from "../../model/Context";
import type Model from "../../model/Model";
import { isA } from "../classes";
import DataType from "../DataType";
import { resolveNames } from "../expression/embeddedBinding";
import type ManagedObject from "../ManagedObject";
import { type SettingInfo, SettingKind } from "../metadata/settingInfos";
import type { AggregationBindingSpec, BindingSpec, ObjectBindingSpec } from "./bindingInfo";
import { isManagedObject } from "./children";
import { callMethod } from "./members";
import { toModelName } from "./modelNames";
import { toText } from "./properties";

/** Under this key a settings record may list settings whose values are never read as bindings. */
export const LITERAL_SETTINGS = Symbol("literal settings");

export interface Settings {
  [name: string]: unknown;
  [LITERAL_SETTINGS]?: string[];
}

/** Rewrite what is given to the objects that a view or fragment creates. The functions run on the new object. */
export interface Preprocessors {
  id?: ((this: ManagedObject, id: string) => string) | null;
  settings?: ((this: ManagedObject, settings: Settings) => void) | null;
  /** Has the functions that bindings name with a dot, unless an object is given a scope of its own. */
  scope?: object;
}

/** What else a settings record may hold. */
const NOT_SETTINGS = ["id", "Type"];

let idType: DataType | undefined;

/** Returns the id if it is valid, or throws. Accepts any text until the core library has brought the rule for ids. */
export function checkId(id: unknown): string {
  idType ??= DataType.getType("qel.ui.core.ID") as DataType | undefined;
  if (typeof id !== "string" || idType?.isValid(id) === false) throw new Error(`"${toText(id)}" is not a valid ID.`);
  return id;
}

/** Turns a settings record into an object of the record's `Type`, or else of the given class. Other values pass. */
export function createFromSettings(value: unknown, defaultType?: string): unknown {
  return isSettingsRecord(value) && !isManagedObject(value) ? construct(value, defaultType, "a ManagedObject") : value;
}

export function isSettingsRecord(value: unknown): value is Settings {
  return isObject(value) && !(value instanceof String);
}

/** Creates an object of the record's `Type`, or else of the default type. `wanted` describes it in the error. */
export function construct(settings: Settings, defaultType: unknown, wanted: string): ManagedObject {
  const Class = findClass(settings.Type) ?? findClass(defaultType);
  if (Class) return new Class(settings);

  const message = `Don't know how to create ${wanted} from ${toText(settings)} (object)`;
  log.fatal(message);
  throw new Error(message);
}

function findClass(classOrName: unknown) {
  const Class = typeof classOrName === "string" ? getObject(classOrName) : classOrName;
  return typeof Class === "function" ? (Class as new (settings: object) => ManagedObject) : undefined;
}

/**
 * Recognises a record that describes a binding, and finds what its names stand for if there is a scope. The marker
 * `vantelobject` exempts a record once.
 */
export function readBindingRecord(record: object, scope?: object): BindingSpec | undefined {
  const members = record as Settings;
  if (members.vantelobject) {
    delete members.vantelobject;
    return undefined;
  }
  if (typeof members.path !== "string" && !Array.isArray(members.parts)) return undefined;
  if (members.template) members.template = createFromSettings(members.template);
  if (scope) resolveNames(members, scope);
  return record;
}

/** Applies models and contexts first, then the other entries in the record's order, each through its accessor. */
export function applySettings(object: ManagedObject, settings: Settings, scope?: object): void {
  if (settings.models) applyModels(object, take(settings, "models"));
  if (settings.bindingContexts) applyBindingContexts(object, take(settings, "bindingContexts"));
  if (settings.objectBindings) applyObjectBindings(object, take(settings, "objectBindings"));

  const known = object.getMetadata().getJSONKeys();
  const literals = settings[LITERAL_SETTINGS];
  for (const name in settings) {
    const setting = known[name];
    if (!setting) {
      if (!NOT_SETTINGS.includes(name)) log.warning(`${object.toString()} has no setting "${name}"`);
      continue;
    }
    if (isBindable(setting) && !literals?.includes(name)) applyBindable(object, setting, settings[name], scope);
    else applyValue(object, setting, settings[name]);
  }
}

function take(settings: Settings, name: string): unknown {
  const value = settings[name];
  delete settings[name];
  return value;
}

function applyModels(object: ManagedObject, models: unknown): void {
  if (typeof models !== "object") throw new Error("models must be a simple object");
  if (isA(models, "qel.ui.model.Model")) return void object.setModel(models);
  for (const [key, model] of Object.entries(models as Record<string, Model>)) object.setModel(model, toModelName(key));
}

function applyBindingContexts(object: ManagedObject, contexts: unknown): void {
  if (typeof contexts !== "object") throw new Error("bindingContexts must be a simple object");
  if (isA(contexts, "qel.ui.model.Context")) return void object.setBindingContext(contexts);
  for (const [key, context] of Object.entries(contexts as Record<string, Context>)) {
    object.setBindingContext(context, toModelName(key));
  }
}

function applyObjectBindings(object: ManagedObject, bindings: unknown): void {
  if (typeof bindings === "string") return void object.bindObject(bindings);
  if (typeof bindings !== "object") throw new Error("binding must be a string or simple object");
  if (typeof (bindings as Settings).path === "string") return void object.bindObject(bindings as ObjectBindingSpec);

  for (const [key, binding] of Object.entries(bindings as Record<string, ObjectBindingSpec | string>)) {
    const spec = typeof binding === "string" ? { path: binding } : binding;
    object.bindObject({ ...spec, model: toModelName(key) });
  }
}

function isBindable(setting: SettingInfo): boolean {
  if (setting._iKind === SettingKind.SINGLE_AGGREGATION) return !!setting.altTypes;
  return setting._iKind === SettingKind.PROPERTY || setting._iKind === SettingKind.MULTIPLE_AGGREGATION;
}

function applyBindable(object: ManagedObject, setting: SettingInfo, value: unknown, scope?: object): void {
  const parsed = object.extractBindingInfo(value, scope);
  if (typeof parsed !== "object") {
    applyValue(object, setting, parsed ?? value);
  } else if (setting._iKind === SettingKind.MULTIPLE_AGGREGATION) {
    object.bindAggregation(setting.name, parsed as AggregationBindingSpec);
  } else {
    object.bindProperty(setting.name, parsed);
  }
}

function applyValue(object: ManagedObject, setting: SettingInfo, value: unknown): void {
  switch (setting._iKind) {
    case SettingKind.PROPERTY:
    case SettingKind.SINGLE_ASSOCIATION:
      callMethod(object, setting._sMutator, value);
      break;
    case SettingKind.SINGLE_AGGREGATION:
      callMethod(object, setting._sMutator, createFromSettings(onlyChild(value), setting.type));
      break;
    case SettingKind.MULTIPLE_AGGREGATION:
      if (value) addChildren(object, setting._sMutator, setting.type, value);
      break;
    case SettingKind.MULTIPLE_ASSOCIATION:
      if (value) for (const target of toList(value)) callMethod(object, setting._sMutator, target);
      break;
    case SettingKind.EVENT:
      if (value) callMethod(object, setting._sMutator, ...toList(value));
      else if (value === undefined)
        log.warning(`${object.toString()} gets undefined as its handler for "${setting.name}"`);
      break;
    case SettingKind.SPECIAL_SETTING:
      break;
  }
}

function toList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [value];
}

function onlyChild(value: unknown): unknown {
  if (!Array.isArray(value)) return value;
  if (value.length > 1) log.error("Tried to add an array of controls to a single aggregation");
  return value[0];
}

function addChildren(object: ManagedObject, adder: string, type: string, children: unknown): void {
  if (Array.isArray(children)) {
    for (const child of children) addChildren(object, adder, type, child);
  } else {
    callMethod(object, adder, createFromSettings(children, type));
  }
}

/** Returns the same settings with the named ones first, for a control whose other settings depend on them. */
export function settingsFirst(settings: object | null | undefined, names: readonly string[]): object {
  const first = Object.entries(settings ?? {}).filter(([name]) => names.includes(name));
  return { ...Object.fromEntries(first), ...settings };
}
