import type { ParsedBinding } from "../../base/BindingParser";
import { readFor } from "../../base/expression/reader";
import { isA } from "../../base/classes";
import { extractModelName } from "../../base/managed/bindingInfo";
import { callMethod, hasMethod } from "../../base/managed/members";
import { toModelKey } from "../../base/managed/modelNames";
import ManagedObject, { type Settings } from "../../base/ManagedObject";
import type ManagedObjectMetadata from "../../base/ManagedObjectMetadata";
import { type AggregationInfo, type SettingInfo, SettingKind } from "../../base/metadata/settingInfos";
import { assert } from "../../kit/assert";
import { log } from "../../kit/log";
import { setOwn } from "../../kit/objects";
import CustomData from "../CustomData";
import type { ViewType } from "../enums";
import { resolveOrWarn } from "../mvc/eventHandlers";
import { createView } from "../mvc/viewFactory";
import { parseScalarType } from "./scalars";

/** Whose ids and controller apply to what a definition declares: a view, or a fragment that stands in for one. */
export interface Scope {
  createId(id: string): string;
  oController?: object;
  sViewName?: string;
  _fnSettingsPreprocessor?: Customizer;
}

/** Adds to an object's settings what customizing sets for it. `id` is the declared id, if that is not the object's own. */
export type Customizer = (this: ManagedObject, settings: Settings, id?: string) => void;

/** What all the objects of one definition have in common. */
export interface Reading {
  scope: Scope;
  /** Names the view or fragment in messages. */
  origin: string;
  /** Receives every object that the definition declares. */
  declared: ManagedObject[];
}

/** A class that markup may name. The constructor of a fragment yields its roots. */
export interface DeclarableClass {
  new (settings: Settings): ManagedObject | ManagedObject[];
  prototype: ManagedObject;
  getMetadata(): ManagedObjectMetadata;
  _sType?: ViewType;
}

/** Gathers the settings of one object from the attributes and children of its element, in XML or in HTML. */
export class ObjectDraft {
  readonly metadata: ManagedObjectMetadata;
  private readonly settings: Settings = {};
  private styleClass = "";

  constructor(
    private readonly Class: DeclarableClass,
    private readonly reading: Reading,
  ) {
    this.metadata = Class.getMetadata();
  }

  /** Names the element in messages. */
  toString(): string {
    const { id } = this.settings;
    return `${this.metadata.getName()}${typeof id === "string" ? `#${id}` : ""} in ${this.reading.origin}`;
  }

  /** Reads an attribute's text in the way that the kind of its setting calls for. */
  set(name: string, text: string): void {
    const { scope } = this.reading;
    const setting: SettingInfo | undefined = this.metadata.getAllSettings()[name];

    if (name === "id") this.settings.id = scope.createId(text);
    else if (name === "class") this.styleClass = text;
    else if (name === "viewName") this.settings.viewName = text;
    else if (name === "fragmentName") Object.assign(this.settings, { fragmentName: text, containingView: scope });
    else if (name === "objectBindings" || (name === "binding" && !setting)) this._bindObject(name, text);
    else if (!setting || (setting._iKind === SettingKind.SINGLE_AGGREGATION && !setting.altTypes?.length)) {
      this._reportUnknown(name, text);
    } else {
      const value = readFor(this, () => this._read(setting, text));
      if (value === false && text !== "false") log.warning(`${name}="${text}" counts as "false"`, this);
      if (value !== undefined) this.settings[name] = value;
    }
  }

  private _read(setting: SettingInfo, text: string): unknown {
    const { scope, origin } = this.reading;
    switch (setting._iKind) {
      case SettingKind.PROPERTY:
        return parseScalarType(setting.type, text, setting.name, scope.oController);
      case SettingKind.SINGLE_AGGREGATION:
        return parseScalarType(setting.altTypes![0], text, setting.name, scope.oController);
      case SettingKind.MULTIPLE_AGGREGATION:
        return this._readBinding("aggregations with cardinality 0..n", setting.name, text);
      case SettingKind.SINGLE_ASSOCIATION:
        return scope.createId(text);
      case SettingKind.MULTIPLE_ASSOCIATION:
        return text.match(/[^\s,]+/g)?.map((id) => scope.createId(id)) ?? [];
      case SettingKind.EVENT:
        return resolveOrWarn(text, scope.oController, origin);
      case SettingKind.SPECIAL_SETTING:
        return undefined;
    }
  }

  private _readBinding(subject: string, name: string, text: string): (ParsedBinding & { path: string }) | undefined {
    const { scope, origin } = this.reading;
    const binding = ManagedObject.bindingParser(text, scope.oController);
    if (typeof binding === "object" && binding.path !== undefined) return { ...binding, path: binding.path };
    log.error(`${origin}: ${subject} only allow binding paths as attribute value (wrong value: ${name}='${text}')`);
    return undefined;
  }

  private _bindObject(name: string, text: string): void {
    const binding = this._readBinding("object bindings", name, text);
    if (!binding) return;
    extractModelName(binding);
    setOwn((this.settings.objectBindings ??= {}) as Settings, toModelKey(binding.model), binding);
  }

  private _reportUnknown(name: string, text: string): void {
    const culprit = `'${name}' for class ${this.metadata.getName()} (value:'${text}')`;
    assert(false, `${this.reading.origin}: encountered unknown setting ${culprit}`);
  }

  addCustomData(key: string, text: string): void {
    const value = parseScalarType("any", text, key, this.reading.scope.oController);
    const entry = new CustomData({ key, value });
    this.reading.declared.push(entry);
    const entries = this.settings.customData;
    this.settings.customData = Array.isArray(entries) ? [...entries, entry] : [entry];
  }

  /**
   * Adds a child to an aggregation. If an attribute has bound the aggregation, the child becomes the binding's
   * template.
   */
  addChild({ name, multiple }: AggregationInfo, child: ManagedObject): void {
    const present = this.settings[name];
    if (!multiple) {
      assert(!present, "multiple aggregates defined for aggregation with cardinality 0..1");
      this.settings[name] = child;
    } else if (!present) {
      this.settings[name] = [child];
    } else if (Array.isArray(present)) {
      present.push(child);
    } else {
      const binding = present as ParsedBinding;
      assert(!binding.template, "list bindings support only a single template object");
      binding.template = child;
    }
  }

  /** Returns the aggregation for a child element, and throws if there is none. */
  requireAggregation(aggregation: AggregationInfo | undefined): AggregationInfo {
    if (aggregation) return aggregation;
    throw new Error(
      `Cannot add direct child without default aggregation defined for control ${this.metadata.getName()}`,
    );
  }

  /**
   * Creates the object, or the roots of a fragment. A view comes from the factory, so that customizing can replace it.
   */
  create(): ManagedObject[] {
    const { Class, settings, styleClass } = this;
    const viewType = Object.hasOwn(Class, "_sType") && isA(Class.prototype, "qel.ui.core.mvc.View") && Class._sType;
    const made = viewType ? createView(settings, undefined, viewType) : new Class(settings);
    if (styleClass && hasMethod(made, "addStyleClass")) callMethod(made, "addStyleClass", styleClass);

    const objects = [made].flat();
    this.reading.declared.push(...objects);
    return objects;
  }
}

/** Throws if the node is text other than white space, which may not stand between the children of a control. */
export function refuseText(node: Node): void {
  const text = node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim();
  if (!text) return;
  throw new Error(
    "Cannot add text nodes as direct child of an aggregation. " +
      `For adding text to an aggregation, a surrounding html tag is needed: ${text}`,
  );
}
