/*
 * Describes each name that a class declares, with the gaps of the declaration filled in and the
 * names of its accessor methods worked out once. `createAccessors` defines methods under these
 * names, and other code, such as the removal of children and the update of bound properties, looks
 * them up here, so both sides stay in agreement. The constructors do all the work except for a
 * property's data type, which is looked up later and then kept.
 */
import { charToUpperCase } from "../../kit/strings";
import DataType, { type Enumeration } from "../DataType";
import type {
  AggregationDeclaration,
  AssociationDeclaration,
  EventDeclaration,
  PropertyDeclaration,
} from "./declarations";
import { guessSingular } from "./names";

/**
 * `as const` keeps each number as a literal type, so a check of `_iKind` narrows a `SettingInfo`
 * to the matching class.
 */
export const SettingKind = {
  SPECIAL_SETTING: -1,
  PROPERTY: 0,
  SINGLE_AGGREGATION: 1,
  MULTIPLE_AGGREGATION: 2,
  SINGLE_ASSOCIATION: 3,
  MULTIPLE_ASSOCIATION: 4,
  EVENT: 5,
} as const;

/** What the metadata knows of one declared name. `_iKind` tells the kinds apart. */
export type SettingInfo = PropertyInfo | AggregationInfo | AssociationInfo | EventInfo | SpecialSettingInfo;

export class PropertyInfo {
  readonly _iKind = SettingKind.PROPERTY;
  readonly name: string;
  readonly type: string;
  readonly group: string;
  /** As declared, else null. `getDefaultValue` gives the value in effect. */
  readonly defaultValue: unknown;
  readonly bindable: boolean;
  readonly deprecated: boolean;
  readonly _sGetter: string;
  readonly _sMutator: string;
  /**
   * Filled by `getType`; read it through that method, as it is empty until the first successful
   * lookup.
   */
  private _oType?: DataType | Enumeration;

  constructor(name: string, declaration: PropertyDeclaration) {
    this.name = name;
    this.type = declaration.type ?? "string";
    this.group = declaration.group ?? "Misc";
    // Only null and undefined count as not given, so a declared false, 0 or empty string stays a
    // default of its own.
    this.defaultValue = declaration.defaultValue ?? null;
    this.bindable = Boolean(declaration.bindable);
    this.deprecated = Boolean(declaration.deprecated);
    this._sGetter = `get${charToUpperCase(name)}`;
    this._sMutator = `set${charToUpperCase(name)}`;
  }

  /**
   * Returns the property's type. It is looked up on first use, so a class may be declared before the types it names.
   */
  getType(): DataType | Enumeration | undefined {
    // A lookup that finds nothing is not kept, so the next call tries again.
    return (this._oType ??= DataType.getType(this.type));
  }

  /** Returns the value of the property while it is not set: the declared default, else the data type's. */
  getDefaultValue(): unknown {
    const type = this.getType();
    // A declared default goes through `normalize` just like the type's own, so callers get both in
    // the same form.
    if (type instanceof DataType) return type.normalize(this.defaultValue ?? type.getDefaultValue());
    // Without a `DataType`, as for an enumeration, there is no default to fall back on, and the
    // null that stands for "not declared" turns into undefined.
    return this.defaultValue ?? undefined;
  }
}

/** What aggregations and associations have in common. */
abstract class RelationInfo {
  readonly name: string;
  readonly type: string;
  readonly multiple: boolean;
  readonly singularName: string;
  readonly visibility: "public" | "hidden";
  readonly deprecated: boolean;
  readonly _sGetter: string;
  readonly _sMutator: string;
  readonly _sRemoveMutator: string;
  /** @internal */
  readonly _sRemoveAllMutator: string;

  /**
   * The subclass passes `multiple` in because its default differs between aggregations and
   * associations, and the method names below depend on it.
   */
  constructor(name: string, declaration: AssociationDeclaration, multiple: boolean) {
    this.name = name;
    this.type = declaration.type ?? "qel.ui.core.Control";
    this.multiple = multiple;
    // Only a multiple relation has its plural ending cut, as in `entries` to `entry`. A single one
    // keeps its name, since the rule would turn `canvas` into `canva`.
    this.singularName = declaration.singularName ?? (multiple ? guessSingular(name) : name);
    this.visibility = declaration.visibility ?? "public";
    this.deprecated = Boolean(declaration.deprecated);
    this._sGetter = `get${charToUpperCase(name)}`;
    // The main mutator adds to a multiple relation but replaces the target of a single one:
    // `items` gives `addItem`, while a single `content` gives `setContent`.
    this._sMutator = multiple ? `add${charToUpperCase(this.singularName)}` : `set${charToUpperCase(name)}`;
    // Worked out for single relations too, although `createAccessors` makes no such method for
    // them. Having a name here does not prove that the method exists.
    this._sRemoveMutator = `remove${charToUpperCase(this.singularName)}`;
    this._sRemoveAllMutator = `removeAll${charToUpperCase(name)}`;
  }
}

export class AggregationInfo extends RelationInfo {
  readonly _iKind: typeof SettingKind.SINGLE_AGGREGATION | typeof SettingKind.MULTIPLE_AGGREGATION;
  readonly altTypes?: readonly string[];
  readonly bindable: boolean;
  readonly _doesNotRequireFactory: boolean;
  /** @internal */
  readonly _sInsertMutator: string;
  /** @internal */
  readonly _sIndexGetter: string;
  readonly _sDestructor: string;

  constructor(name: string, declaration: AggregationDeclaration) {
    super(name, declaration, declaration.multiple ?? true);
    // Reads the value that the base constructor has stored, so it has to come after `super`.
    this._iKind = this.multiple ? SettingKind.MULTIPLE_AGGREGATION : SettingKind.SINGLE_AGGREGATION;
    this.altTypes = declaration.altTypes;
    this.bindable = Boolean(declaration.bindable);
    this._doesNotRequireFactory = Boolean(declaration._doesNotRequireFactory);
    // As with the remover, the insert and index names are also set for a single aggregation, which
    // gets neither method; `destroy` exists for both kinds and uses the full name.
    this._sInsertMutator = `insert${charToUpperCase(this.singularName)}`;
    this._sIndexGetter = `indexOf${charToUpperCase(this.singularName)}`;
    this._sDestructor = `destroy${charToUpperCase(name)}`;
  }
}

export class AssociationInfo extends RelationInfo {
  readonly _iKind: typeof SettingKind.SINGLE_ASSOCIATION | typeof SettingKind.MULTIPLE_ASSOCIATION;

  constructor(name: string, declaration: AssociationDeclaration) {
    // An association is single unless declared otherwise, the reverse of an aggregation.
    super(name, declaration, declaration.multiple ?? false);
    this._iKind = this.multiple ? SettingKind.MULTIPLE_ASSOCIATION : SettingKind.SINGLE_ASSOCIATION;
  }
}

export class EventInfo {
  readonly _iKind = SettingKind.EVENT;
  readonly name: string;
  readonly parameters: NonNullable<EventDeclaration["parameters"]>;
  readonly allowPreventDefault: boolean;
  readonly enableEventBubbling: boolean;
  readonly deprecated: boolean;
  readonly _sMutator: string;

  constructor(name: string, declaration: EventDeclaration) {
    this.name = name;
    // The empty object lets readers go through the parameters without checking whether any were
    // declared.
    this.parameters = declaration.parameters ?? {};
    this.allowPreventDefault = Boolean(declaration.allowPreventDefault);
    this.enableEventBubbling = Boolean(declaration.enableEventBubbling);
    this.deprecated = Boolean(declaration.deprecated);
    // Only the `attach` name is stored. `eventAccessors` builds the `detach` and `fire` names from
    // `name`, so a change to the naming has to be made there as well.
    this._sMutator = `attach${charToUpperCase(name)}`;
  }
}

/**
 * Carries just the name, as the class handles the setting itself and no accessors are made for it.
 */
export class SpecialSettingInfo {
  readonly _iKind = SettingKind.SPECIAL_SETTING;
  readonly name: string;

  constructor(name: string) {
    this.name = name;
  }
}
