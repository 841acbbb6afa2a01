import type Binding from "../../model/Binding";
import type { BindingEvents, BindingParameters, ChangeParameters } from "../../model/Binding";
import type BindingMode from "../../model/BindingMode";
import type CompositeBinding from "../../model/CompositeBinding";
import type Context from "../../model/Context";
import type ContextBinding from "../../model/ContextBinding";
import type Filter from "../../model/Filter";
import type ListBinding from "../../model/ListBinding";
import type PropertyBinding from "../../model/PropertyBinding";
import type SimpleType from "../../model/SimpleType";
import type Sorter from "../../model/Sorter";
import type TreeBinding from "../../model/TreeBinding";
import type Event from "../Event";
import type ManagedObject from "../ManagedObject";

// A "spec" is what an application writes to ask for a binding. An "info" is the object's own, completed copy of it,
// which also holds the live binding for as long as the models are there.

/** Computes a property's value from the values of the binding's parts. Runs on the bound object. */
export interface Formatter {
  (...values: never[]): unknown;
  /** Present on the formatter that joins the literal texts and the parts of a binding string. */
  textFragments?: (string | number)[];
  /** The name by which a binding string referred to the function, for tools that write a view back as text. */
  _qelui_functionName?: string;
  /** Likewise, on the formatter of an expression binding: its text. */
  _qelui_expression?: string;
}

/** One model value that goes into a property. */
export interface BindingPart {
  /** May begin with a model name: `i18n>title`. */
  path: string;
  model?: string;
  mode?: BindingMode;
  /** A type, or the name of a type class to construct with `formatOptions` and `constraints`. */
  type?: SimpleType | string;
  formatOptions?: object;
  constraints?: object;
  formatter?: Formatter;
}

/** Binds a property to one `path`, or to several `parts`. */
export interface PropertyBindingSpec extends Partial<BindingPart> {
  parts?: readonly (BindingPart | string)[];
  /** Hands the formatter the parts' model values instead of their formatted ones. */
  useRawValues?: boolean;
  parameters?: BindingParameters;
  events?: BindingEvents;
  /** The text that this record was parsed from; kept in design mode only. */
  bindingString?: string;
}

export interface PropertyBindingInfo extends PropertyBindingSpec {
  parts: BindingPart[];
  template?: undefined;
  factory?: undefined;
  binding?: PropertyBinding;
  modelChangeHandler?: () => void;
  /** Set while the object writes to the model, so that the model's echo does not overwrite the property. */
  skipPropertyUpdate: boolean;
  /** Set while the model's value goes into the property, so that it is not written back. */
  skipModelUpdate: boolean;
  /** Set while the binding is made or moves to another record, so that its next value counts as no edit. */
  isArriving: boolean;
  /** The model's value as it was last read or written. */
  modelValue?: unknown;
}

/** Makes the child for one entry of a list or tree. */
export type ChildFactory<Child extends ManagedObject = ManagedObject> = (id: string, context: Context) => Child;

/** A run of list entries that share a key. A sorter's group function may add members of its own. */
export interface Group {
  key: unknown;
  text?: string;
}

/** Binds an aggregation to a list or tree, with one child per entry. */
export interface AggregationBindingSpec<Child extends ManagedObject = ManagedObject> {
  /** May begin with a model name: `store>/items`. */
  path: string;
  model?: string;
  /** Cloned once per entry. */
  template?: Child;
  /** Whether others use the template too (the default). If not, it is cloned and destroyed with the binding. */
  templateShareable?: boolean;
  factory?: ChildFactory<Child>;
  /**
   * Whether a child made from the template stays with its entry through all updates. Ids no longer tell positions then. Without
   * this, all children are made anew unless the user is at work in one.
   */
  keepsChild?(child: Child): boolean;
  groupHeaderFactory?: (group: Group) => ManagedObject | undefined;
  sorter?: Sorter | Sorter[];
  filters?: Filter | Filter[];
  startIndex?: number;
  length?: number;
  parameters?: BindingParameters;
  events?: BindingEvents;
  bindingString?: string;
}

export interface AggregationBindingInfo<
  Child extends ManagedObject = ManagedObject,
  Source extends Binding = ListBinding | TreeBinding,
> extends AggregationBindingSpec<Child> {
  factory: ChildFactory<Child>;
  parts?: undefined;
  type?: undefined;
  binding?: Source;
  modelChangeHandler?: (event: Event<ChangeParameters>) => void;
  modelRefreshHandler?: (event: Event<ChangeParameters>) => void;
}

export type ListBindingInfo<Child extends ManagedObject = ManagedObject> = AggregationBindingInfo<Child, ListBinding>;

export type BindingSpec = PropertyBindingSpec | AggregationBindingSpec;
export type BindingInfo = PropertyBindingInfo | AggregationBindingInfo;

/** Binds an object itself, which gives it and its subtree a binding context. */
export interface ObjectBindingSpec {
  path: string;
  model?: string;
  parameters?: BindingParameters;
  events?: BindingEvents;
}

export interface ObjectBindingInfo {
  sBindingPath: string;
  mBindingParameters?: BindingParameters;
  events?: BindingEvents;
  binding?: ContextBinding;
  fChangeHandler?: () => void;
  /** What the object goes on showing until the binding has its record, which a service may send later. */
  shownBefore?: Context | null;
}

export function isAggregationBinding(info: BindingInfo): info is AggregationBindingInfo {
  return info.factory !== undefined;
}

export function findPropertyBindingInfo(object: ManagedObject, name: string): PropertyBindingInfo | undefined {
  const info = object.mBindingInfos[name];
  return info && !isAggregationBinding(info) ? info : undefined;
}

/** Runs `work` with one of the info's flags set. */
export function withFlag(
  info: PropertyBindingInfo,
  flag: "skipPropertyUpdate" | "skipModelUpdate" | "isArriving",
  work: () => void,
): void {
  const wasSet = info[flag];
  info[flag] = true;
  try {
    work();
  } finally {
    info[flag] = wasSet;
  }
}

export function isComposite(info: PropertyBindingInfo): boolean {
  return info.parts.length !== 1 || !!info.formatter?.textFragments;
}

/** Returns the live binding behind one of the parts. */
export function getPartBinding(info: PropertyBindingInfo, index: number): PropertyBinding | undefined {
  return isComposite(info) ? (info.binding as CompositeBinding | undefined)?.getBindings()[index] : info.binding;
}

/** Moves the model name in front of a path (`i18n>title`) into the record's `model`. */
export function extractModelName(record: { path: string; model?: string }): void {
  const separator = record.path.indexOf(">");
  if (separator <= 0) return;
  record.model = record.path.slice(0, separator);
  record.path = record.path.slice(separator + 1);
}
