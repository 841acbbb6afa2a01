import { declareClass, published } from "../../base/classes";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { isObject } from "../../kit/objects";
import ClientModel, { type LoadOptions } from "../ClientModel";
import Context from "../Context";
import type { ListArguments, PathArguments, TreeArguments } from "../Model";
import { memberOf, segmentsOf } from "../paths";
import JSONListBinding from "./JSONListBinding";
import JSONPropertyBinding from "./JSONPropertyBinding";
import type JSONTreeBinding from "./JSONTreeBinding";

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
    if (data !== this.oData) this._oEntered.clear();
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

  /** Returns the value at a path, or undefined if there is none. A relative path begins at the context `start`. */
  override getProperty(path?: string, start?: unknown): unknown {
    return this._getObject(path, start);
  }

  /**
   * Writes a value and updates the bindings. Returns false when there is no object to write into; use `setData` to
   * replace the root.
   */
  override setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean {
    const segments = (this.resolve(path, context) ?? "").split("/").slice(1);
    const name = segments.pop();
    const parent = segments.reduce<unknown>(memberOf, this.oData);
    if (!name || !isObject(parent) || !writeOwnMember(parent, name, value)) return false;
    this.checkUpdate(false, asyncUpdate);
    return true;
  }

  override isList(path: string, context?: Context | null): boolean {
    return Array.isArray(this._getObject(path, context));
  }

  override bindProperty(...args: PathArguments): JSONPropertyBinding {
    return new JSONPropertyBinding(this, ...args);
  }

  override bindList(...args: ListArguments): JSONListBinding {
    return new JSONListBinding(this, ...args);
  }

  override bindTree(...args: TreeArguments): JSONTreeBinding {
    const TreeBinding = load("qel/ui/model/json/JSONTreeBinding");
    return new TreeBinding(this, ...args);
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

/**
 * Writes an own member. A new one is defined and not assigned, since assigning "__proto__" would run the inherited
 * setter.
 */
function writeOwnMember(object: object, name: string, value: unknown): boolean {
  if (Object.hasOwn(object, name)) return Reflect.set(object, name, value);
  return Reflect.defineProperty(object, name, { value, enumerable: true, writable: true, configurable: true });
}
