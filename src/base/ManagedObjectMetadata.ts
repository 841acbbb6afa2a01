import { getAccessorHost } from "./classes";
import Metadata, { type CompleteClassInfo } from "./Metadata";
import { createAccessors } from "./metadata/accessors";
import {
  AggregationInfo,
  AssociationInfo,
  EventInfo,
  PropertyInfo,
  type SettingInfo,
  SettingKind,
  SpecialSettingInfo,
} from "./metadata/settingInfos";

export type { AggregationInfo, AssociationInfo, EventInfo, PropertyInfo, SettingInfo };

/** Infos by setting name. It has no prototype, so any text can be looked up. */
type Table<Info> = Record<string, Info>;

const GENERATED_ID_START = "__";

const idCounts = new Map<string, number>();
const generatedAccessors = new WeakSet<object>();

/** Describes a managed class: its properties, aggregations, associations and events. It also generates their accessors. */
export default class ManagedObjectMetadata extends Metadata {
  static readonly Kind = SettingKind;

  /** @internal */
  _sLibraryName!: string;
  /** @internal */
  _sDefaultAggregation?: string;
  /** @internal */
  _mProperties!: Table<PropertyInfo>;
  /** @internal */
  _mAggregations!: Table<AggregationInfo>;
  _mHiddenAggregations!: Table<AggregationInfo>;
  /** @internal */
  _mAssociations!: Table<AssociationInfo>;
  /** @internal */
  _mEvents!: Table<EventInfo>;
  /** @internal */
  _mSpecialSettings!: Table<SpecialSettingInfo>;
  private _mAllProperties!: Table<PropertyInfo>;
  private _mAllAggregations!: Table<AggregationInfo>;
  private _mAllHiddenAggregations!: Table<AggregationInfo>;
  private _mAllAssociations!: Table<AssociationInfo>;
  private _mAllEvents!: Table<EventInfo>;
  private _mAllSettings!: Table<SettingInfo>;
  private _mDefaultValues?: Table<unknown>;
  private _sIdPrefix!: string;

  /** Returns a new id that holds the given word, such as "__alert1". */
  static uid(word: string): string {
    return nextId(toIdPrefix(word));
  }

  /**
   * Returns whether the id was generated, or made from a generated one, like that of an inner control.
   * @internal
   */
  static _isGeneratedId(id: unknown): boolean {
    if (typeof id !== "string" || !id.startsWith(GENERATED_ID_START)) return false;
    for (const { 0: count, index } of id.matchAll(/\d+/g)) {
      if (Number(count) <= (idCounts.get(id.slice(0, index)) ?? 0)) return true;
    }
    return false;
  }

  override applySettings(classInfo: CompleteClassInfo): void {
    super.applySettings(classInfo);
    const block = classInfo.metadata;
    const aggregations = toInfos(block.aggregations, AggregationInfo);

    this._sLibraryName = block.library ?? "";
    this._sDefaultAggregation = block.defaultAggregation;
    this._sIdPrefix = toIdPrefix(this._sClassName.slice(this._sClassName.lastIndexOf(".") + 1).toLowerCase());
    this._mProperties = toTable(toInfos(block.properties, PropertyInfo));
    this._mAggregations = toTable(aggregations.filter(({ visibility }) => visibility !== "hidden"));
    this._mHiddenAggregations = toTable(aggregations.filter(({ visibility }) => visibility === "hidden"));
    this._mAssociations = toTable(toInfos(block.associations, AssociationInfo));
    this._mEvents = toTable(toInfos(block.events, EventInfo));
    this._mSpecialSettings = toTable(toInfos(block.specialSettings, SpecialSettingInfo));
  }

  override afterApplySettings(): void {
    const parent = this._oParent instanceof ManagedObjectMetadata ? this._oParent : undefined;
    const ownSettings = join<SettingInfo>(
      this._mSpecialSettings,
      this._mProperties,
      this._mAggregations,
      this._mAssociations,
      this._mEvents,
    );

    this._sDefaultAggregation ??= parent?._sDefaultAggregation;
    this._mAllProperties = join(parent?._mAllProperties, this._mProperties);
    this._mAllAggregations = join(parent?._mAllAggregations, this._mAggregations);
    this._mAllHiddenAggregations = join(parent?._mAllHiddenAggregations, this._mHiddenAggregations);
    this._mAllAssociations = join(parent?._mAllAssociations, this._mAssociations);
    this._mAllEvents = join(parent?._mAllEvents, this._mEvents);
    this._mAllSettings = join(parent?._mAllSettings, ownSettings);

    for (const info of Object.values(ownSettings)) {
      this._installAccessors(info, parent?._mAllSettings[info.name]?._iKind === info._iKind);
    }
    super.afterApplySettings();
  }

  /**
   * Adds a setting's accessors to the class. Keeps those written by hand, also a base's for a setting that is declared
   * again.
   */
  private _installAccessors(info: SettingInfo, redeclared: boolean): void {
    const host = getAccessorHost(this._oClass) as Table<object>;
    for (const [name, accessor] of Object.entries(createAccessors(info))) {
      const taken = redeclared ? name in host && !generatedAccessors.has(host[name]) : Object.hasOwn(host, name);
      if (taken) continue;
      host[name] = accessor;
      generatedAccessors.add(accessor);
      this._aPublicMethods.push(name);
    }
  }

  /** Returns the library that the class names itself, else the empty text. */
  getLibraryName(): string {
    return this._sLibraryName;
  }

  getProperty(name: string): PropertyInfo | undefined {
    return this._mAllProperties[name];
  }

  hasProperty(name: string): boolean {
    return name in this._mAllProperties;
  }

  /** Returns the properties that this very class declares. Each `getAll…` adds the inherited ones. */
  getProperties(): Table<PropertyInfo> {
    return this._mProperties;
  }

  getAllProperties(): Table<PropertyInfo> {
    return this._mAllProperties;
  }

  /** Returns a property, or a single aggregation that also takes plain values and can thus be bound like one. */
  getPropertyLikeSetting(name: string): PropertyInfo | AggregationInfo | undefined {
    const aggregation = this.getAggregation(name);
    return this.getProperty(name) ?? (aggregation?.altTypes?.length && !aggregation.multiple ? aggregation : undefined);
  }

  /** Returns a public aggregation; without a name, the default one. */
  getAggregation(name?: string): AggregationInfo | undefined {
    return name ? this._mAllAggregations[name] : this.getDefaultAggregation();
  }

  /** Returns a public or hidden aggregation. */
  getManagedAggregation(name: string): AggregationInfo | undefined {
    return this._mAllAggregations[name] ?? this._mAllHiddenAggregations[name];
  }

  hasAggregation(name: string): boolean {
    return name in this._mAllAggregations;
  }

  getAggregations(): Table<AggregationInfo> {
    return this._mAggregations;
  }

  getAllAggregations(): Table<AggregationInfo> {
    return this._mAllAggregations;
  }

  getAllHiddenAggregations(): Table<AggregationInfo> {
    return this._mAllHiddenAggregations;
  }

  /** Returns the name of the default aggregation, which is inherited unless the class names its own. */
  getDefaultAggregationName(): string | undefined {
    return this._sDefaultAggregation;
  }

  getDefaultAggregation(): AggregationInfo | undefined {
    return this._sDefaultAggregation ? this._mAllAggregations[this._sDefaultAggregation] : undefined;
  }

  getAssociation(name: string): AssociationInfo | undefined {
    return this._mAllAssociations[name];
  }

  hasAssociation(name: string): boolean {
    return name in this._mAllAssociations;
  }

  getAssociations(): Table<AssociationInfo> {
    return this._mAssociations;
  }

  getAllAssociations(): Table<AssociationInfo> {
    return this._mAllAssociations;
  }

  getEvent(name: string): EventInfo | undefined {
    return this._mAllEvents[name];
  }

  hasEvent(name: string): boolean {
    return name in this._mAllEvents;
  }

  getEvents(): Table<EventInfo> {
    return this._mEvents;
  }

  getAllEvents(): Table<EventInfo> {
    return this._mAllEvents;
  }

  /** Returns everything that a settings record may name. */
  getAllSettings(): Table<SettingInfo> {
    return this._mAllSettings;
  }

  /** Does the same as `getAllSettings`. */
  getJSONKeys(): Table<SettingInfo> {
    return this._mAllSettings;
  }

  /** Returns a copy of the record without the keys that name no setting of the class. */
  removeUnknownSettings<Settings extends object | null | undefined>(settings: Settings): Settings {
    if (!settings) return settings;
    return Object.fromEntries(Object.entries(settings).filter(([key]) => key in this._mAllSettings)) as Settings;
  }

  /** Creates the store for one object's property values. It inherits the defaults, so its own keys are what was set. */
  createPropertyBag(): Table<unknown> {
    this._mDefaultValues ??= join(
      Object.fromEntries(Object.values(this._mAllProperties).map((info) => [info.name, info.getDefaultValue()])),
    );
    return Object.create(this._mDefaultValues) as Table<unknown>;
  }

  /** Returns a new id for an object of the class, such as "__button1". */
  uid(): string {
    return nextId(this._sIdPrefix);
  }
}

/** Turns declarations into infos. A declaration that is only a text names the type. */
function toInfos<Declaration, Info>(
  declarations: Record<string, Declaration | string | boolean> | undefined,
  InfoClass: new (name: string, declaration: Declaration) => Info,
): Info[] {
  return Object.entries(declarations ?? {}).map(
    ([name, entry]) =>
      new InfoClass(name, (typeof entry === "string" ? { type: entry } : (entry ?? {})) as Declaration),
  );
}

function toTable<Info extends { name: string }>(infos: Info[]): Table<Info> {
  return join(Object.fromEntries(infos.map((info) => [info.name, info])));
}

function join<Info>(...tables: (Table<Info> | undefined)[]): Table<Info> {
  return Object.assign(Object.create(null), ...tables) as Table<Info>;
}

/**
 * Turns a word into the start of an id. A closing digit gets an underscore, or "h1" and "h" would both reach "__h11".
 */
function toIdPrefix(word: string): string {
  return GENERATED_ID_START + word.replace(/[^\w.:-]/g, "").replace(/\d$/, "$&_");
}

function nextId(prefix: string): string {
  const count = (idCounts.get(prefix) ?? 0) + 1;
  idCounts.set(prefix, count);
  return prefix + count;
}
