import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";
import type Context from "./Context";

/** Answers the group of an entry: its key, or an object with `key` and the `text` for the group's header. */
export type GroupFunction = (context: Context) => unknown;

export interface SorterSettings {
  path: string;
  descending?: boolean;
  /** True groups the entries by the value at `path`. */
  group?: boolean | GroupFunction;
}

export type Sorters = Sorter | Sorter[] | null;

/** One sort key of a list binding. The first sorter of a binding may also group its entries. */
@published
export default class Sorter extends declareClass(BaseObject, "qel.ui.model.Sorter") {
  sPath: string;
  bDescending?: boolean;
  vGroup?: boolean | GroupFunction;
  fnGroup?: GroupFunction;

  /** Hook: replaces the default order when sorting on the client. Texts arrive in upper case. */
  fnCompare?(a: unknown, b: unknown): number;

  constructor(settings: SorterSettings);
  constructor(path: string, descending?: boolean, group?: boolean | GroupFunction);
  constructor(first: string | SorterSettings, descending?: boolean, group?: boolean | GroupFunction) {
    super();
    const settings = typeof first === "object" ? first : { path: first, descending, group };
    if (typeof settings.path !== "string") throw new Error("A sorter needs a path");

    this.sPath = withoutModelName(settings.path);
    this.bDescending = settings.descending;
    this.vGroup = settings.group;
    if (settings.group === true) this.fnGroup = (context) => context.getProperty(this.sPath);
    else if (typeof settings.group === "function") this.fnGroup = settings.group;
  }
}

function withoutModelName(path: string): string {
  const separator = path.indexOf(">");
  return separator > 0 ? path.slice(separator + 1) : path;
}
