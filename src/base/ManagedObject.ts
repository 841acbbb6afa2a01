import type Message from "../model/message/Message";
import { log } from "../kit/log";
import { type Dictionary, isEmptyObject, isObject } from "../kit/objects";
import type { OriginInfo } from "../kit/resources";
import { uid } from "../kit/uid";
import type Binding from "../model/Binding";
import type { BindingParameters } from "../model/Binding";
import type Context from "../model/Context";
import type ContextBinding from "../model/ContextBinding";
import type Model from "../model/Model";
import BindingParser, { type Parser } from "./BindingParser";
import { readFor } from "./expression/reader";
import { declareClass, published } from "./classes";
import EventProvider from "./EventProvider";
import { mapAggregation } from "./managed/aggregationAlias";
import * as aggregationBinding from "./managed/aggregationBinding";
import { checkAggregation } from "./managed/aggregationRules";
import * as aggregations from "./managed/aggregations";
import * as associations from "./managed/associations";
import type * as records from "./managed/bindingInfo";
import * as bindingUpdates from "./managed/bindingUpdates";
import { findAggregatedObjects, markAsManaged, type Reference } from "./managed/children";
import { cloneObject, type CloneOptions, type LocalIds } from "./managed/clone";
import { dismantle } from "./managed/destroy";
import { createDictionary } from "./managed/dictionary";
import { changingRecord } from "./managed/heldRecords";
import { callMethod } from "./managed/members";
import { toModelKey } from "./managed/modelNames";
import * as objectBinding from "./managed/objectBinding";
import { getOwnerIdFor, runWithOwner } from "./managed/owner";
import * as propagation from "./managed/propagation";
import * as properties from "./managed/properties";
import * as propertyBinding from "./managed/propertyBinding";
import { applySettings, checkId, createFromSettings, readBindingRecord } from "./managed/settings";
import type { Preprocessors, Settings } from "./managed/settings";
import * as tree from "./managed/tree";
import * as valueFlow from "./managed/valueFlow";
import ManagedObjectMetadata from "./ManagedObjectMetadata";

export type * from "./managed/bindingInfo";
export type { PropagatedProperties } from "./managed/propagation";
export type { Linked, MaybeParent } from "./managed/tree";
export type { CloneOptions, LocalIds, Preprocessors, Reference, Settings };

const VALUE_CHANGE = {
  element: { type: "qel.ui.base.ManagedObject" },
  property: { type: "string" },
  type: { type: "qel.ui.model.Type" },
  newValue: { type: "any" },
  oldValue: { type: "any" },
};
const REFUSED_CHANGE = { ...VALUE_CHANGE, message: { type: "string" } };

/**
 * An object with an id, typed properties, children that it owns, references by id, and data binding. The accessors
 * that the metadata generates forward to the generic operations here.
 *
 * The last argument of every mutator keeps the change from invalidating the object.
 */
@published
export default class ManagedObject extends declareClass(
  EventProvider,
  "qel.ui.base.ManagedObject",
  {
    abstract: true,
    library: "qel.ui.core",
    publicMethods: ["getMetadata"],
    events: {
      /** The binding's type accepted a new value of a property, and the model has it. */
      validationSuccess: { enableEventBubbling: true, parameters: VALUE_CHANGE },
      /** A new value of a property breaks the constraints of the binding's type. */
      validationError: { enableEventBubbling: true, parameters: REFUSED_CHANGE },
      /** The binding's type cannot read a new value of a property. */
      parseError: { enableEventBubbling: true, parameters: REFUSED_CHANGE },
      /** The binding's type cannot format the model's value. */
      formatError: { enableEventBubbling: true, parameters: VALUE_CHANGE },
    },
    specialSettings: { id: true, models: true, bindingContexts: true, objectBindings: true, Type: true },
  },
  ManagedObjectMetadata,
) {
  /** Reads the texts in settings. The core installs the complex parser when the page asks for it. */
  static bindingParser: Parser = BindingParser.simpleParser;
  static _fnIdPreprocessor?: Preprocessors["id"];
  static _fnSettingsPreprocessor?: Preprocessors["settings"];
  /** @internal */
  static _oScope?: Preprocessors["scope"];
  /** The component that owns the objects being created right now. */
  static _sOwnerId?: string;
  /** While it is set, every new object enters itself into this list. @internal */
  static _aConstructed?: ManagedObject[];
  /** @deprecated Use the component's `runAsOwner`. */
  static runWithOwner = runWithOwner;
  /** @deprecated Ask the component class for an object's owner. */
  static getOwnerIdFor = getOwnerIdFor;
  /** Lets a class answer to the accessors of a multiple aggregation under a second, older name. */
  static _mapAggregation = mapAggregation;

  sId: string;
  /** Inherits the defaults; its own keys are the properties that were set. */
  mProperties: Record<string, unknown>;
  /** A list of children, a single child, or a plain value of an alternative type. */
  mAggregations: Dictionary<unknown>;
  mAssociations: Dictionary<string | string[] | null>;
  oParent?: ManagedObject;
  sParentAggregationName?: string;
  /** The event delegates of an element; made here because `init` may already add to them. */
  aDelegates: readonly unknown[];
  aBeforeDelegates: readonly unknown[];
  iSuppressInvalidate: number;
  oPropagatedProperties: propagation.PropagatedProperties;
  /** @internal */
  _oPropertiesToPropagate?: propagation.PropagatedProperties;
  /** The aggregations that are kept from the object's models and contexts. */
  mSkipPropagation: Dictionary<boolean>;
  oModels: Dictionary<Model>;
  oBindingContexts: Dictionary<Context | null>;
  /** The contexts that the object's own object bindings produced. */
  mElementBindingContexts: Dictionary<Context | null>;
  mBindingInfos: Dictionary<records.BindingInfo>;
  mBoundObjects: Dictionary<records.ObjectBindingInfo>;
  _sOwnerId?: string;
  _aMessages?: Message[];
  /** Makes list bindings that are created from now on report what changed, entry by entry. */
  bUseExtendedChangeDetection?: boolean;
  bIsDestroyed?: boolean;
  private _bDismantling?: boolean;

  /** Runs `init`, then applies the settings. Names that begin with a dot in binding strings are looked up on `scope`. */
  constructor(idOrSettings?: string | object | null, settingsOrScope?: object, scopeAfterId?: object) {
    super();
    const hasIdArgument = typeof idOrSettings === "string" || idOrSettings == null;
    const settings = (hasIdArgument ? settingsOrScope : idOrSettings) as Settings | undefined;
    const scope = hasIdArgument ? scopeAfterId : settingsOrScope;

    this.sId = this._chooseId(typeof idOrSettings === "string" ? idOrSettings : settings?.id);
    this.mProperties = this.getMetadata().createPropertyBag();
    this.mAggregations = createDictionary();
    this.mAssociations = createDictionary();
    this.oParent = undefined;
    this.sParentAggregationName = undefined;
    this.aDelegates = [];
    this.aBeforeDelegates = [];
    this.iSuppressInvalidate = 0;
    this.oPropagatedProperties = propagation.createPropagatedProperties();
    this._oPropertiesToPropagate = undefined;
    this.mSkipPropagation = createDictionary();
    this.oModels = createDictionary();
    this.oBindingContexts = createDictionary();
    this.mElementBindingContexts = createDictionary();
    this.mBindingInfos = createDictionary();
    this.mBoundObjects = createDictionary();
    this._sOwnerId = ManagedObject._sOwnerId;
    ManagedObject._aConstructed?.push(this);

    // Not guarded: when the id is refused as a duplicate, the registry's entry belongs to somebody else.
    this.register?.();
    try {
      this._initCompositeSupport?.(settings);
      this.init();
      this.applySettings(settings, scope);
    } catch (error) {
      this.deregister?.();
      this._abandonConstruction?.();
      throw error;
    }
  }

  private _chooseId(given: unknown): string {
    if (!given) return this.getMetadata().uid() || uid();
    const preprocess = ManagedObject._fnIdPreprocessor;
    // A generated id gets no prefix, so neither do the ids of its parts, or their owner would not find them.
    const isPrefixed = preprocess && !ManagedObjectMetadata._isGeneratedId(given);
    return checkId(isPrefixed ? preprocess.call(this, given as string) : given);
  }

  /** Turns a settings record into an object of its `Type`, or else of the aggregation's. Other values pass. */
  static create<T = ManagedObject>(value: unknown, aggregation?: { type?: string }): T {
    return createFromSettings(value, aggregation?.type) as T;
  }

  /** Runs the function with exactly these preprocessors installed. */
  static runWithPreprocessors<Result>(run: () => Result, preprocessors: Preprocessors = {}): Result {
    const { _fnIdPreprocessor: outerId, _fnSettingsPreprocessor: outerSettings, _oScope: outerScope } = ManagedObject;
    ManagedObject._fnIdPreprocessor = preprocessors.id;
    ManagedObject._fnSettingsPreprocessor = preprocessors.settings;
    ManagedObject._oScope = preprocessors.scope;
    try {
      return run();
    } finally {
      ManagedObject._fnIdPreprocessor = outerId;
      ManagedObject._fnSettingsPreprocessor = outerSettings;
      ManagedObject._oScope = outerScope;
    }
  }

  /** Updates an object after a change of language: its models in phase 1, its bound values in phase 2. */
  static _handleLocalizationChange(this: ManagedObject, phase: 1 | 2): void {
    if (phase === 1) valueFlow.relocalizeModels(this);
    else valueFlow.relocalizeProperties(this);
  }

  // Life cycle

  /** Enters the object into the core's registry. The core supplies it for elements, components and templates. */
  register?(): void;
  deregister?(): void;
  /** Lets a view or component read its own settings before `init`. */
  _initCompositeSupport?(settings?: object): void;
  _exitCompositeSupport?(): void;
  /**
   * Releases what a construction had acquired by the time it failed. `exit` does not run for such an object.
   * @internal
   */
  _abandonConstruction?(): void;

  /** Hook: sets the object up, before its settings are applied. */
  init(): void {}

  /** Hook: releases what the object holds. It runs first in `destroy`, while the children still exist. */
  exit(): void {}

  override getMetadata(): ManagedObjectMetadata {
    return super.getMetadata() as ManagedObjectMetadata;
  }

  getId(): string {
    return this.sId;
  }

  override toString(): string {
    return `ManagedObject ${this.getMetadata().getName()}#${this.getId()}`;
  }

  /** Sets, binds or attaches each entry through its accessor. Unknown keys are ignored. */
  applySettings(settings?: object | null, scope?: object): this {
    if (!settings || isEmptyObject(settings)) return this;
    ManagedObject._fnSettingsPreprocessor?.call(this, settings as Settings);
    applySettings(this, settings as Settings, scope ?? ManagedObject._oScope);
    return this;
  }

  /** Creates a deep copy with the same listeners and fresh bindings. Every id in it ends in "-" and the suffix. */
  clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    return cloneObject(this, ManagedObject.bindingParser.escape, idSuffix, localIds, options);
  }

  /** Destroys the object and its children. A second call, also from within the first, does nothing. */
  override destroy(suppressInvalidate?: boolean): void {
    if (this.bIsDestroyed || this._bDismantling) return;
    this._bDismantling = true;
    try {
      dismantle(this, suppressInvalidate);
    } finally {
      this._bDismantling = false;
    }
    super.destroy();
    this.bIsDestroyed = true;
  }

  // Properties

  getProperty<Value = unknown>(name: string): Value {
    return properties.getProperty(this, name) as Value;
  }

  /**
   * Sets a property, and writes it to a two-way bound model. Null restores the default; an equal value changes nothing.
   */
  setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    properties.setProperty(this, name, value, suppressInvalidate);
    return this;
  }

  /** Returns the value as `setProperty` would store it, or throws. */
  validateProperty<Value = unknown>(name: string, value: Value | null | undefined): Value {
    return properties.validateProperty(this, name, value) as Value;
  }

  /** Returns where the property's text came from, if it carries that information. */
  getOriginInfo(name: string): OriginInfo | null {
    return properties.getOriginInfo(this, name);
  }

  // Associations

  /** Returns the id of the associated object, or a copy of the list of ids. */
  getAssociation(name: string, fallback: string[]): string[];
  getAssociation<Ids extends string | string[] = string>(name: string, fallback?: Ids | null): Ids | null;
  getAssociation(name: string, fallback?: string | string[] | null): string | string[] | null {
    return associations.getAssociation(this, name, fallback);
  }

  setAssociation(name: string, target?: ManagedObject | string | null, suppressInvalidate?: boolean): this {
    associations.setAssociation(this, name, target, suppressInvalidate);
    return this;
  }

  addAssociation(name: string, target?: ManagedObject | string | null, suppressInvalidate?: boolean): this {
    associations.addAssociation(this, name, target, suppressInvalidate);
    return this;
  }

  removeAssociation(name: string, target: Reference, suppressInvalidate?: boolean): string | null {
    return associations.removeAssociation(this, name, target, suppressInvalidate);
  }

  removeAllAssociation(name: string, suppressInvalidate?: boolean): string[] {
    return associations.removeAllAssociation(this, name, suppressInvalidate);
  }

  // Aggregations

  /** Returns the single child or value, or a copy of the list. An empty aggregation takes on the fallback. */
  getAggregation<Content extends unknown[] = ManagedObject[]>(name: string, fallback: NoInfer<Content>): Content;
  getAggregation<Content = ManagedObject>(name: string, fallback?: Content | null): Content | null;
  getAggregation(name: string, fallback?: unknown): unknown {
    return aggregations.getAggregation(this, name, fallback);
  }

  /**
   * Returns the list of a multiple aggregation without the cost of a copy. Read it at once: it changes with the
   * aggregation.
   * @internal
   */
  _peekAggregation<Child extends ManagedObject = ManagedObject>(name: string): readonly Child[] {
    return (aggregations.findList(this, name) ?? []) as Child[];
  }

  /** Returns the value if the aggregation accepts it, or throws. */
  validateAggregation<Value>(name: string, value: Value, multiple: boolean): Value {
    checkAggregation(this, name, value, multiple);
    return value;
  }

  /** Sets the child or value of a single aggregation. The former child lives on, without a parent. */
  setAggregation(name: string, childOrValue: unknown, suppressInvalidate?: boolean): this {
    aggregations.setAggregation(this, name, childOrValue, suppressInvalidate);
    return this;
  }

  /** Appends a child, which leaves its former parent. Does nothing without a child. */
  addAggregation(name: string, child: ManagedObject | null | undefined, suppressInvalidate?: boolean): this {
    if (child) aggregations.addAggregation(this, name, child, suppressInvalidate);
    return this;
  }

  /** Inserts a child at an index. A child that is in this aggregation already can only be moved towards the end. */
  insertAggregation(
    name: string,
    child: ManagedObject | null | undefined,
    index = 0,
    suppressInvalidate?: boolean,
  ): this {
    if (child) aggregations.insertAggregation(this, name, child, index, suppressInvalidate);
    return this;
  }

  /** Returns the child's position; -1 when it is not there, and -2 when the aggregation holds a single child. */
  indexOfAggregation(name: string, child: ManagedObject | null | undefined): number {
    return aggregations.indexOfAggregation(this, name, child);
  }

  /** Removes a child, given as itself, by id or by index, and returns it without destroying it. */
  removeAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    child: Child | Reference,
    suppressInvalidate?: boolean,
  ): Child | null {
    return aggregations.removeAggregation(this, name, child, suppressInvalidate) as Child | null;
  }

  /** Removes all children of an aggregation, and returns them without destroying them. */
  removeAllAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    suppressInvalidate?: boolean,
  ): Child[] {
    return aggregations.removeAllAggregation(this, name, suppressInvalidate) as Child[];
  }

  destroyAggregation(name: string, suppressInvalidate?: boolean): this {
    aggregations.destroyAggregation(this, name, suppressInvalidate);
    return this;
  }

  /** Returns the children of all aggregations; with `recursive`, each followed by its own descendants. */
  findAggregatedObjects(recursive = false): ManagedObject[] {
    return findAggregatedObjects(this, recursive);
  }

  // The tree

  getParent<Parent extends ManagedObject = ManagedObject>(): Parent | undefined {
    return this.oParent as Parent | undefined;
  }

  override getEventingParent(): EventProvider | null | undefined {
    return this.oParent;
  }

  /**
   * Links the object to a parent; the aggregation operations do this for their children. Without an aggregation name
   * it shares the parent's models and invalidates it, but is not destroyed with it. Null only cuts the link.
   */
  setParent<To extends tree.MaybeParent>(
    parent: To,
    aggregation?: string | null,
    suppressInvalidate?: boolean,
  ): tree.Linked<this, To> {
    if (parent) tree.link(this, parent, aggregation ?? undefined, suppressInvalidate);
    else tree.unlink(this);
    return (parent ? this : undefined) as tree.Linked<this, To>;
  }

  /** Removes a child that moves to another parent or is destroyed. The child calls it. */
  _removeChild(child: ManagedObject, aggregation?: string, suppressInvalidate?: boolean): void {
    tree.removeChild(this, child, aggregation, suppressInvalidate);
  }

  /** Reports a change upwards, to the nearest object that renders. */
  invalidate(_origin?: ManagedObject): void {
    this.oParent?.invalidate(this);
  }

  isInvalidateSuppressed(): boolean {
    return this.iSuppressInvalidate > 0 || (this.oParent?.isInvalidateSuppressed() ?? false);
  }

  // Models and contexts

  /** Returns the object's own model of that name, else the one it inherits. */
  getModel<Found extends Model = Model>(modelName?: string): Found | undefined {
    const key = toModelKey(modelName);
    return (this.oModels[key] ?? this.oPropagatedProperties.oModels[key]) as Found | undefined;
  }

  /** Sets or removes a model for the whole subtree, whose bindings on that name are created anew. */
  setModel(model: Model | null | undefined, modelName?: string): this {
    bindingUpdates.setModel(this, model, modelName);
    return this;
  }

  /** Returns whether the object has or inherits any model, of whatever name. */
  hasModel(): boolean {
    return !isEmptyObject(this.oModels) || !isEmptyObject(this.oPropagatedProperties.oModels);
  }

  /** Returns the context against which relative paths into the named model are resolved. */
  getBindingContext(modelName?: string): Context | undefined {
    return this.mElementBindingContexts[toModelKey(modelName)] ?? this._getBindingContext(modelName);
  }

  /** Returns the binding context, leaving aside the object's own object binding. */
  _getBindingContext(modelName?: string): Context | undefined {
    return propagation.getOuterContext(this, modelName);
  }

  /** Sets the context against which the object and its subtree resolve relative paths into the named model. */
  setBindingContext(context: Context | null | undefined, modelName?: string): this {
    changingRecord(this, modelName, () => propagation.setBindingContext(this, context, modelName));
    return this;
  }

  setElementBindingContext(context: Context | null | undefined, modelName?: string): this {
    changingRecord(this, modelName, () => propagation.setElementBindingContext(this, context, modelName));
    return this;
  }

  /** Hands models and contexts down the subtree, whose bindings on the named model (or with true, on all) follow. */
  propagateProperties(modelName?: string | true): void {
    propagation.propagateProperties(this, modelName);
  }

  _getPropertiesToPropagate(): propagation.PropagatedProperties {
    return (this._oPropertiesToPropagate ??= propagation.mergeProperties(this));
  }

  /** Moves the object's bindings over to the models now in effect, and creates those that waited for one. */
  updateBindings(allModels?: boolean, modelName?: string): void {
    bindingUpdates.updateBindings(this, !!allModels, modelName);
  }

  /** Moves the bindings to the contexts now in effect. */
  updateBindingContext(skipObjectBinding = false, skipSubtree = false, modelName?: string, allModels = false): void {
    if (allModels) bindingUpdates.updateAllContexts(this, skipObjectBinding, skipSubtree);
    else bindingUpdates.updateContext(this, skipObjectBinding, skipSubtree, modelName);
  }

  // Bindings of any kind

  /** Reads a setting's value: a binding's record, or a literal text without its escapes, or nothing. */
  extractBindingInfo(value: unknown, scope?: object): records.BindingSpec | string | undefined {
    if (typeof value === "string") return readFor(this, () => ManagedObject.bindingParser(value, scope, true));
    return isObject(value) ? readFor(this, () => readBindingRecord(value, scope)) : undefined;
  }

  isBinding(value: unknown): boolean {
    return typeof this.extractBindingInfo(value) === "object";
  }

  /** Returns whether the property or aggregation is bound, even if its binding still waits for a model. */
  isBound(name: string): boolean {
    return name in this.mBindingInfos;
  }

  /** Returns the record that describes a binding, even while that waits for its model. */
  getBindingInfo<Info extends records.BindingInfo = records.BindingInfo>(name: string): Info | undefined {
    return this.mBindingInfos[name] as Info | undefined;
  }

  /** Returns the live binding of a property or aggregation. */
  getBinding<Found extends Binding = Binding>(name: string): Found | undefined {
    return this.mBindingInfos[name]?.binding as Found | undefined;
  }

  /** Returns the bound path; of several parts, the first one's. */
  getBindingPath(name: string): string | undefined {
    const info = this.mBindingInfos[name];
    return info?.parts ? info.parts[0]?.path : info?.path;
  }

  // Property bindings

  /** Binds a property to a path of a model. The binding comes to life once that model is there. */
  bindProperty(name: string, ...binding: Parameters<typeof propertyBinding.toSpec>): this {
    propertyBinding.bindProperty(this, name, propertyBinding.toSpec(...binding));
    return this;
  }

  /** Creates the live binding, once its models are there. */
  _bindProperty(name: string, info: records.PropertyBindingInfo): void {
    propertyBinding.createPropertyBinding(this, name, info);
  }

  /** Removes a property's binding, and resets the property unless `keepValue` is set. */
  unbindProperty(name: string, keepValue?: boolean): this {
    propertyBinding.unbindProperty(this, name, keepValue);
    return this;
  }

  /** Sets a bound property to the model's value. */
  updateProperty(name: string): void {
    valueFlow.updateProperty(this, name);
  }

  /** Writes a property's new value to the model, if it is bound two-way. */
  updateModelProperty(name: string, value: unknown, oldValue?: unknown): void {
    valueFlow.updateModelProperty(this, name, value, oldValue);
  }

  /** Receives the messages about a property. A control that can show them overrides this. */
  updateMessages(name: string, _messages: Message[]): void {
    log.warning(`Message for ${this.toString()}, Property ${name}`);
  }

  // Aggregation bindings

  /** Binds an aggregation to a list, with one child per entry: a clone of the template, or what the factory makes. */
  bindAggregation(name: string, ...binding: Parameters<typeof aggregationBinding.toSpec>): this {
    aggregationBinding.bindAggregation(this, name, aggregationBinding.toSpec(...binding));
    return this;
  }

  /** Creates the live binding, once its model is there. */
  _bindAggregation(name: string, info: records.AggregationBindingInfo): void {
    aggregationBinding.createAggregationBinding(this, name, info);
  }

  /** Removes an aggregation's binding, and destroys the children unless `keepChildren` is set. */
  unbindAggregation(name: string, keepChildren?: boolean): this {
    aggregationBinding.unbindAggregation(this, name, keepChildren);
    return this;
  }

  /** Rebuilds a bound aggregation. A class that can do better defines a hook named like `updateItems`. */
  updateAggregation(name: string): void {
    aggregationBinding.rebuildAggregation(this, name);
  }

  /** Asks the binding for its entries again, which makes a service load them. */
  refreshAggregation(name: string): void {
    aggregationBinding.refreshAggregation(this, name);
  }

  /** Hook: returns true for an aggregation whose children hold the next level in the same aggregation. */
  isTreeBinding(_name: string): boolean {
    return false;
  }

  // Object bindings

  /** Makes the data at the path the binding context of the object and its subtree. */
  bindObject(binding: records.ObjectBindingSpec | string, parameters?: BindingParameters): this {
    objectBinding.bindObject(this, typeof binding === "string" ? { path: binding, parameters } : binding);
    return this;
  }

  _bindObject(modelName: string | undefined, info: records.ObjectBindingInfo): void {
    objectBinding.createObjectBinding(this, modelName, info);
  }

  unbindObject(modelName?: string): this {
    objectBinding.unbindObject(this, modelName);
    return this;
  }

  /** Returns the binding that `bindObject` has made for the named model, once that model is there. */
  getObjectBinding<Found extends ContextBinding = ContextBinding>(modelName?: string): Found | undefined {
    return this.mBoundObjects[toModelKey(modelName)]?.binding as Found | undefined;
  }

  /** @deprecated An older name for an element's `bindElement`. */
  bindContext(binding: records.ObjectBindingSpec | string, parameters?: BindingParameters): this {
    return callMethod(this, "bindElement", binding, parameters) as this;
  }

  /** @deprecated An older name for an element's `unbindElement`. */
  unbindContext(modelName?: string): this {
    return callMethod(this, "unbindElement", modelName) as this;
  }
}

markAsManaged(ManagedObject.prototype);
