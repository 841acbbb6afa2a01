/*
 * Examines the elements shown on the page for settings that find nothing or have no effect, and
 * logs a warning for each kind of fault. Once rendering has rested, start() passes the elements
 * that lie in a UI area to findFaults, which runs four collectors over each of them. The `what` of
 * a fault is the key that removes repeats, first within one check and then across all later ones.
 * Missing data that another record of the same list does have is dropped at the end.
 */
import { isA } from "../../base/classes";
import { type BindingInfo, findPropertyBindingInfo, getPartBinding } from "../../base/managed/bindingInfo";
import type ManagedObject from "../../base/ManagedObject";
import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import FormatException from "../../model/FormatException";
import type Model from "../../model/Model";
import { memberOf, segmentsOf } from "../../model/paths";
import type PropertyBinding from "../../model/PropertyBinding";
import type SimpleType from "../../model/SimpleType";
import type Core from "../Core";
import IconPool from "../icon/IconPool";

/** Data that is still on its way arrives within this time after a rendering, or else with the next one. */
const REST_MS = 1000;

/** The core's own types, of which these know no constraints, and the others a range. */
const OWN_TYPE = /^qel\.ui\.model\.type\.(String$|Boolean$)?/;
const RANGE = ["minimum", "maximum"];

const NUMBER_OPTIONS = new Set(
  `minIntegerDigits maxIntegerDigits minFractionDigits maxFractionDigits decimals shortDecimals decimalSeparator
  groupingEnabled groupingType groupingSeparator plusSign minusSign percentSign pattern style showMeasure currencyCode
  roundingMode isInteger parseAsString binaryFilesize source`.split(/\s+/),
);
const DATE_OPTIONS = new Set("pattern style strictParsing relative relativeRange UTC source".split(" "));
/** The format options of the core's own types. */
const KNOWN_OPTIONS: Record<string, Set<string>> = {
  Float: NUMBER_OPTIONS,
  Currency: NUMBER_OPTIONS,
  FileSize: NUMBER_OPTIONS,
  Date: DATE_OPTIONS,
  DateTime: DATE_OPTIONS,
  Time: DATE_OPTIONS,
};

/**
 * The fields that a part of a property binding and a binding without parts have in common.
 */
type Source = Pick<BindingInfo, "path" | "model">;

interface Fault {
  /** The same for all rows of a list. */
  what: string;
  text: string;
  /**
   * Set together with the path, and only where a model was found but has no value there.
   * isOptional needs both.
   */
  model?: Model;
  /** The absolute path at which the model has nothing. */
  path?: string;
}

const faultsOf = (object: ManagedObject): Fault[] => [
  ...bindingFaultsOf(object),
  ...typeFaultsOf(object),
  ...iconFaultsOf(object),
  ...routerFaultsOf(object),
];

function typeFaultsOf(object: ManagedObject): Fault[] {
  return Object.keys(object.mBindingInfos).flatMap((setting) =>
    typedBindingsOf(object, setting).flatMap(({ binding, type }) => {
      const typeName = type.getMetadata().getName();
      const unknown = [
        ...unknownConstraintsOf(type, typeName).map((name) => `constraint "${name}"`),
        ...unknownOptionsOf(type, typeName).map((name) => `format option "${name}"`),
      ];
      const faults = unknown.map((name) => [name, `has a ${name}, which ${typeName} does not know`]);
      const failure = findFormatFailure(binding, type);
      // The fixed name "value" keeps the message out of the key, so rows that fail with different
      // messages still count as one fault.
      if (failure) faults.push(["value", `stays empty: ${failure}`]);
      return faults.map(([name, text]) => ({
        what: [object.getMetadata().getName(), setting, typeName, name].join(),
        text: `"${setting}" of ${object.toString()} ${text}`,
      }));
    }),
  );
}

function typedBindingsOf(object: ManagedObject, setting: string) {
  const info = findPropertyBindingInfo(object, setting);
  const parts = info?.parts.map((_, index) => getPartBinding(info, index)) ?? [];
  // A part's binding can be the setting's own binding; the Set then keeps it from being examined
  // twice. Bindings without a type drop out.
  return [...new Set([info?.binding, ...parts])].flatMap((binding) => {
    const type = binding?.getType();
    return binding && type ? [{ binding, type }] : [];
  });
}

/** Tells why the type cannot show what the model has. */
function findFormatFailure(binding: PropertyBinding, type: SimpleType): string | undefined {
  const value = binding.getValue();
  try {
    // Formats the value once more just to see whether it throws; the result is not used.
    type.formatValue(value, binding.sInternalType ?? "any");
    return undefined;
  } catch (error) {
    // Other errors say nothing about the value's format and are passed over.
    if (!(error instanceof FormatException)) return undefined;
    const needsSource = typeof value === "string" && isA(type, "qel.ui.model.type.Date") && !type.oFormatOptions.source;
    return needsSource ? `${error.message}. A date kept as a text needs the format option "source"` : error.message;
  }
}

/** An application's own type may know any constraint. */
function unknownConstraintsOf(type: SimpleType & { _aUnknownConstraints?: string[] }, typeName: string): string[] {
  // For "qel.ui.model.type.String" the group holds "String", so every constraint is reported. For
  // "qel.ui.model.type.Integer" it is undefined, so "minimum" passes and "maxLength" is reported.
  // Outside this namespace there is no match, and only what the type itself has noted is used.
  const match = OWN_TYPE.exec(typeName);
  if (!match) return type._aUnknownConstraints ?? [];
  return Object.keys(type.oConstraints ?? {}).filter((name) => match[1] || !RANGE.includes(name));
}

function unknownOptionsOf(type: SimpleType, typeName: string): string[] {
  // A type without an entry in KNOWN_OPTIONS, such as Integer, gets no report about its options.
  const known = OWN_TYPE.test(typeName) && KNOWN_OPTIONS[typeName.split(".").pop()!];
  return known ? Object.keys(type.oFormatOptions ?? {}).filter((name) => !known.has(name)) : [];
}

function iconFaultsOf(object: ManagedObject): Fault[] {
  const texts = Object.values(object.mProperties).filter((value) => typeof value === "string");
  // The key is the URI alone, so a missing icon is reported once however many elements use it.
  return texts
    .filter((text) => IconPool.isIconURI(text) && !IconPool.getIconInfo(text))
    .map((uri) => ({ what: uri, text: `${object.toString()} shows no icon: there is none at "${uri}"` }));
}

function routerFaultsOf(object: ManagedObject): Fault[] {
  const component = isA(object, "qel.ui.core.ComponentContainer") && object.getComponentInstance();
  // Only an explicit false is a fault. A component without a router gives undefined here and is
  // left alone.
  if (!component || component.getRouter()?._bIsInitialized !== false) return [];
  const text = `The router of ${component.toString()} follows no route before its initialize() is called`;
  return [{ what: component.getId(), text }];
}

function bindingFaultsOf(object: ManagedObject): Fault[] {
  return Object.entries(object.mBindingInfos).flatMap(([setting, info]) => {
    // A composite or simple property binding lists its sources as parts. An info without parts is
    // itself the source, and is treated as a list below.
    const sources: Source[] = info?.parts ?? (info ? [info] : []);
    return sources.flatMap((source) => {
      const fault = findFault(object, source, !info?.parts);
      if (!fault) return [];
      const place = (fault.path ?? source.path)?.replace(/\/\d+(?=\/)/g, "/*");
      const what = [object.getMetadata().getName(), setting, source.model, place].join();
      // The spread comes first, because the text below wraps the shorter one from findFault and
      // has to replace it.
      return {
        ...fault,
        what,
        text: `The binding of "${setting}" of ${object.toString()} finds nothing: ${fault.text}`,
      };
    });
  });
}

function findFault(
  object: ManagedObject,
  { path = "", model: name }: Source,
  isList: boolean,
): Omit<Fault, "what"> | undefined {
  const model = object.getModel(name);
  if (!model) return { text: name ? `it has no model named "${name}"` : "it has no model" };
  if (isA(model, "qel.ui.model.resource.ResourceModel")) return undefined;

  const context = object.getBindingContext(name);
  // Tested before the model is asked, so that the missing context is named as the cause. An empty
  // path counts as relative too.
  if (!path.startsWith("/") && !context) {
    return { text: `the path "${path}" is relative, and it has no binding context` };
  }
  // Lists are checked only on a JSONModel. Only undefined counts as missing, so null, 0 and an
  // empty text pass.
  const isChecked = !isList || isA(model, "qel.ui.model.json.JSONModel");
  if (!isChecked || model.getProperty(path, context) !== undefined) return undefined;
  const resolved = model.resolve(path, context);
  return { text: `its model has nothing at "${resolved}"`, model, path: resolved };
}

/** Returns whether another record of the same list has what is missing, so that the path is not misspelt. */
function isOptional({ model, path = "" }: Fault): boolean {
  return isA(model, "qel.ui.model.json.JSONModel") && isInAnyRecord(model.getData(), segmentsOf(path));
}

/**
 * Follows the path but tries every record where it meets an array. With {items: [{name: "a"}, {}]}
 * and "/items/1/name", the "1" is skipped, the first record has a name, and the result is true. An
 * empty array gives false.
 */
function isInAnyRecord(data: unknown, [name, ...rest]: string[]): boolean {
  // Must come before the array test, since a path may end at an array, which then counts as found.
  if (name === undefined) return data !== undefined;
  if (Array.isArray(data)) return data.some((record) => isInAnyRecord(record, rest));
  return isInAnyRecord(memberOf(data, name), rest);
}

/**
 * In debug mode, warns of shown elements whose bindings or icons find nothing, as after a spelling mistake, of values that
 * their type cannot show, and of constraints, format options and routers that have no effect.
 */
const BindingCheck = {
  start(core: Core): void {
    // Lives as long as the listener, so a fault that disappears and returns is not logged again.
    const reported = new Set<string>();
    let timer: TimerId | undefined;
    const check = () => {
      const shown = Object.values(core.mElements).filter((element) => element.getUIArea());
      for (const { what, text } of BindingCheck.findFaults(shown)) {
        if (!reported.has(what)) log.warning(text);
        reported.add(what);
      }
    };
    core.attachEvent("UIUpdated", () => {
      // Each rendering starts the wait anew, so a check runs only after a full pause without one.
      clearDelayedCall(timer);
      timer = delayedCall(REST_MS, null, check);
    });
  },

  /** Describes the objects' bindings and icons that find nothing, once for all rows of a list. */
  findFaults(objects: ManagedObject[]): Fault[] {
    const faults = new Map<string, Fault>();
    for (const fault of objects.flatMap(faultsOf)) {
      if (!faults.has(fault.what)) faults.set(fault.what, fault);
    }
    // One fault per key is enough to decide this, because isOptional searches all records and not
    // just the row that was kept.
    return [...faults.values()].filter((fault) => !isOptional(fault));
  },
};

export default BindingCheck;
