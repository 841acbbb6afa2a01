import { declareClass, published } from "../../base/classes";
import { log } from "../../kit/log";
import type { BindingParameters } from "../Binding";
import ClientModel, { type LoadOptions } from "../ClientModel";
import Context from "../Context";
import type { Filters } from "../Filter";
import { isObject, memberOf, segmentsOf } from "../paths";
import type { Sorters } from "../Sorter";
import JSONListBinding from "./JSONListBinding";
import JSONPropertyBinding from "./JSONPropertyBinding";
import JSONTreeBinding from "./JSONTreeBinding";

/**
 * A model over plain objects and arrays. Each segment of a path is a key or a position: "/todos/0/title".
 * Paths see own members only, so whatever they hold, they neither read from nor write to a prototype.
 */
@published
export default class JSONModel<Data extends object = object> extends declareClass(
  ClientModel,
  "qel.ui.model.json.JSONModel",
  { publicMethods: ["setJSON", "getJSON"] },
) {
  declare oData: Data;

  /** Takes the data itself, or the URL to load it from. */
  constructor(data?: Data | string) {
    super(data);
    if (isObject(data)) this.setData(data);
  }

  override getData(): Data {
    return this.oData;
  }

  /** Makes the object itself, not a copy, the model's data. */
  setData(data: Data): void {
    this.oData = data;
    this.checkUpdate();
  }

  getJSON(): string {
    return JSON.stringify(this.oData);
  }

  /** Takes the data from a JSON text. A malformed one fires "parseError", leaves the data alone and gives false. */
  setJSON(text: string): boolean {
    let data: Data;
    try {
      data = JSON.parse(text) as Data;
    } catch (error) {
      log.error("The data of a JSON model cannot be parsed", String(error));
      this.fireParseError({ reason: String(error), srcText: text });
      return false;
    }
    this.setData(data);
    return true;
  }

  /** Loads the data, by default asynchronously. The request events tell how it went. */
  override loadData(url: string, options: LoadOptions = {}): void {
    this._load(url, "application/json", options, (text) => this.setJSON(text));
  }

  override getProperty(path?: string, start?: unknown): unknown {
    return this._getObject(path, start);
  }

  /** Gives false when there is no object to write into. The root is replaced by `setData`, not from here. */
  override setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean {
    const segments = segmentsOf(this.resolve(path, context) ?? "");
    const name = segments.pop();
    const parent = segments.reduce<unknown>(memberOf, this.oData);
    if (name === undefined || !isObject(parent) || !writeOwnMember(parent, name, value)) return false;
    this.checkUpdate(false, asyncUpdate);
    return true;
  }

  override isList(path: string, context?: Context | null): boolean {
    return Array.isArray(this._getObject(path, context));
  }

  override bindProperty(path: string, context?: Context | null, parameters?: BindingParameters): JSONPropertyBinding {
    return new JSONPropertyBinding(this, path, context, parameters);
  }

  override bindList(
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: BindingParameters,
  ): JSONListBinding {
    return new JSONListBinding(this, path, context, sorters, filters, parameters);
  }

  override bindTree(
    path: string,
    context?: Context | null,
    filters?: Filters,
    parameters?: BindingParameters,
  ): JSONTreeBinding {
    return new JSONTreeBinding(this, path, context, filters, parameters);
  }

  override _getObject(path?: string, start?: unknown): unknown {
    const node = path?.startsWith("/") ? this.oData : this._getStartNode(start);
    return path ? segmentsOf(path).reduce(memberOf, node) : node;
  }

  private _getStartNode(start: unknown): unknown {
    if (start instanceof Context) return this._getObject(start.getPath());
    return start ?? (this.isLegacySyntax() ? this.oData : undefined);
  }
}

/** A new member is defined and not assigned, since assigning "__proto__" would run the inherited setter. */
function writeOwnMember(object: object, name: string, value: unknown): boolean {
  if (Object.hasOwn(object, name)) return Reflect.set(object, name, value);
  return Reflect.defineProperty(object, name, { value, enumerable: true, writable: true, configurable: true });
}
