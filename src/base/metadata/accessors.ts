/*
 * Turns the description of one declared setting into the methods that a class offers for it.
 * `createAccessors` picks a builder by `_iKind`; the builder returns functions under the method
 * names that the setting's description holds or that are put together here, and each function
 * passes the setting's name on to a generic operation of `this`. The accessors keep no state of
 * their own, so an object that overrides an operation such as `setProperty` changes what its
 * accessors do too.
 */
import { charToUpperCase } from "../../kit/strings";
import {
  type AggregationInfo,
  type AssociationInfo,
  type EventInfo,
  type PropertyInfo,
  type SettingInfo,
  SettingKind,
} from "./settingInfos";

/**
 * The template types multiply out: the first line alone stands for eight names, from `getProperty`
 * to `unbindAggregation`. That is what lets `bindingAccessors` index `this` with a computed name.
 */
type Operation =
  | `${"get" | "set" | "bind" | "unbind"}${"Property" | "Aggregation"}`
  | `${"add" | "insert" | "indexOf" | "remove" | "removeAll" | "destroy"}Aggregation`
  | `${"get" | "set" | "add" | "remove" | "removeAll"}Association`
  | `${"attach" | "detach" | "fire"}Event`;

/** The generic operations of a managed object, to which every accessor forwards. */
type Owner = Record<Operation, (name: string, ...args: unknown[]) => unknown>;

type Accessors = Record<string, (this: Owner, ...args: unknown[]) => unknown>;

/** Creates the accessor methods of a setting, by name. */
export function createAccessors(info: SettingInfo): Accessors {
  switch (info._iKind) {
    case SettingKind.PROPERTY:
      return { ...propertyAccessors(info), ...bindingAccessors(info, "Property") };
    case SettingKind.SINGLE_AGGREGATION:
      return { ...singleAggregationAccessors(info), ...bindingAccessors(info, "Aggregation") };
    case SettingKind.MULTIPLE_AGGREGATION:
      return { ...multipleAggregationAccessors(info), ...bindingAccessors(info, "Aggregation") };
    case SettingKind.SINGLE_ASSOCIATION:
      return singleAssociationAccessors(info);
    case SettingKind.MULTIPLE_ASSOCIATION:
      return multipleAssociationAccessors(info);
    case SettingKind.EVENT:
      return eventAccessors(info);
    case SettingKind.SPECIAL_SETTING:
      // The class reads such a setting itself, so there is nothing to forward.
      return {};
  }
}

function propertyAccessors({ name, _sGetter, _sMutator }: PropertyInfo): Accessors {
  return {
    [_sGetter]() {
      return this.getProperty(name);
    },
    [_sMutator](value) {
      return this.setProperty(name, value);
    },
  };
}

function bindingAccessors(info: PropertyInfo | AggregationInfo, kind: "Property" | "Aggregation"): Accessors {
  const { name } = info;
  // Spreading the empty object adds nothing, so the caller need not check `bindable`.
  if (!info.bindable) return {};
  return {
    // For a bindable property `text` this is `bindText(...)`, which calls `bindProperty("text",
    // ...)`; for an aggregation `items` it is `bindItems(...)`, which calls `bindAggregation`.
    [`bind${charToUpperCase(name)}`](...binding) {
      return this[`bind${kind}`](name, ...binding);
    },
    [`unbind${charToUpperCase(name)}`](keepValue) {
      return this[`unbind${kind}`](name, keepValue);
    },
  };
}

function singleAggregationAccessors({ name, _sGetter, _sMutator, _sDestructor }: AggregationInfo): Accessors {
  return {
    [_sGetter]() {
      return this.getAggregation(name);
    },
    // `clearSingle` in tree.ts calls this with null to take the child out.
    [_sMutator](child) {
      return this.setAggregation(name, child);
    },
    [_sDestructor]() {
      return this.destroyAggregation(name);
    },
  };
}

/**
 * Methods for one child carry the singular name and those for the whole list the plural: `items`
 * gives `addItem`, `insertItem`, `indexOfItem` and `removeItem`, but `getItems`, `removeAllItems`
 * and `destroyItems`.
 */
function multipleAggregationAccessors(info: AggregationInfo): Accessors {
  const { name } = info;
  return {
    [info._sGetter]() {
      return this.getAggregation(name, []);
    },
    [info._sMutator](child) {
      return this.addAggregation(name, child);
    },
    [info._sInsertMutator](child, index) {
      return this.insertAggregation(name, child, index);
    },
    [info._sIndexGetter](child) {
      return this.indexOfAggregation(name, child);
    },
    // The argument may also be an index, which is what `removeAt` in tree.ts passes.
    [info._sRemoveMutator](child) {
      return this.removeAggregation(name, child);
    },
    [info._sRemoveAllMutator]() {
      return this.removeAllAggregation(name);
    },
    [info._sDestructor]() {
      return this.destroyAggregation(name);
    },
  };
}

function singleAssociationAccessors({ name, _sGetter, _sMutator }: AssociationInfo): Accessors {
  return {
    [_sGetter]() {
      return this.getAssociation(name);
    },
    [_sMutator](target) {
      return this.setAssociation(name, target);
    },
  };
}

function multipleAssociationAccessors(info: AssociationInfo): Accessors {
  const { name } = info;
  return {
    [info._sGetter]() {
      return this.getAssociation(name, []);
    },
    [info._sMutator](target) {
      return this.addAssociation(name, target);
    },
    [info._sRemoveMutator](target) {
      return this.removeAssociation(name, target);
    },
    [info._sRemoveAllMutator]() {
      return this.removeAllAssociation(name);
    },
  };
}

function eventAccessors(info: EventInfo): Accessors {
  const { name } = info;
  return {
    [info._sMutator](...registration) {
      return this.attachEvent(name, ...registration);
    },
    [`detach${charToUpperCase(name)}`](handler, listener) {
      return this.detachEvent(name, handler, listener);
    },
    // The defaults come from the declaration and apply when an argument is left out or undefined;
    // an explicit false overrides them for this one call.
    [`fire${charToUpperCase(name)}`](
      parameters,
      preventable = info.allowPreventDefault,
      bubbles = info.enableEventBubbling,
    ) {
      // The declaration decides what comes back, not the `preventable` argument: without
      // `allowPreventDefault` the caller gets the object itself and can chain calls.
      const result = this.fireEvent(name, parameters, preventable, bubbles);
      return info.allowPreventDefault ? result : this;
    },
  };
}
