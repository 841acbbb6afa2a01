// The building blocks of the generated accessor and settings types.

import type BindingMode from "../../model/BindingMode";
import type Context from "../../model/Context";
import type Filter from "../../model/Filter";
import type Model from "../../model/Model";
import type SimpleType from "../../model/SimpleType";
import type Sorter from "../../model/Sorter";
import type Event from "../Event";
import type { AttachArguments, EventHandler } from "../EventProvider";
import type {
  AggregationBindingSpec,
  ChildFactory,
  Formatter,
  ObjectBindingSpec,
  PropertyBindingSpec,
} from "../managed/bindingInfo";
import type ManagedObject from "../ManagedObject";
import type { Class } from "./inheritance";

export type { AttachArguments, Event, EventHandler };

/** The settings of every managed class. In a record by model name, the key "undefined" is the default model. */
export interface RootSettings {
  id?: string;
  models?: Model | Record<string, Model>;
  bindingContexts?: Context | Record<string, Context>;
  objectBindings?: string | ObjectBindingSpec | Record<string, ObjectBindingSpec>;
}

export interface RootEvents {}

/** A text with braces in it, such as "{title}" or "{= ${count} > 0 }". */
export type BindingString = `${string}{${string}}${string}`;

export type PropertySetting<Value> = Value | BindingString | PropertyBindingSpec | null;

/** The settings of a child that its parent is to construct. */
export interface ChildRecord {
  Type: Class | string;
  [setting: string]: unknown;
}

export type ChildSetting<Child> = Child | ChildRecord | null | undefined;

type ChildList<Child> = readonly (ChildSetting<Child> | ChildList<Child>)[];

export type ChildrenSetting<Child> =
  | ChildSetting<Child>
  | ChildList<Child>
  | BindingString
  | AggregationBindingSpec<Extract<Child, ManagedObject>>;

export type EventSetting<Fired> = EventHandler<Fired> | AttachArguments<Fired>;

export type PropertyBindingArguments =
  | [binding: PropertyBindingSpec]
  | [path: string, formatterOrType?: Formatter | SimpleType | null, mode?: BindingMode];

export type AggregationBindingArguments =
  | [binding: AggregationBindingSpec]
  | [
      path: string,
      templateOrFactory?: ManagedObject | ChildFactory,
      sorter?: Sorter | Sorter[] | null,
      filters?: Filter | Filter[] | null,
    ];
