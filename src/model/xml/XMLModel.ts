import { declareClass, published } from "../../base/classes";
import { isElement, isNode } from "../../kit/dom";
import { log } from "../../kit/log";
import { parseXML, serializeXML } from "../../kit/xml";
import ClientModel, { type LoadOptions } from "../ClientModel";
import Context from "../Context";
import type { ListArguments, PathArguments, TreeArguments } from "../Model";
import { segmentsOf, withTrailingSlash } from "../paths";
import { isPosition, selectNodes, writeText } from "./nodes";
import XMLListBinding from "./XMLListBinding";
import XMLPropertyBinding from "./XMLPropertyBinding";
import XMLTreeBinding from "./XMLTreeBinding";

/**
 * A model over an XML document. A path starts at the document, and each segment is an element's name as it is
 * written (with its prefix), a position among the elements reached so far, or "@" and an attribute's name:
 * "/catalog/book/1/@id". The value of an element is its text.
 */
@published
export default class XMLModel extends declareClass(ClientModel, "qel.ui.model.xml.XMLModel", {
  publicMethods: ["setXML", "getXML"],
}) {
  /** Takes the document itself, or the URL to load it from. */
  constructor(data?: Document | string) {
    super(data);
    if (isNode(data)) this.setData(data);
  }

  setData(document: Document): void {
    if (document !== this.oData) this._oEntered.clear();
    this.oData = document;
    this.checkUpdate();
  }

  getXML(): string {
    return isNode(this.oData) ? serializeXML(this.oData) : "";
  }

  /** Takes the document from a text. A malformed one fires "parseError", leaves the data alone and gives false. */
  setXML(text: string): boolean {
    const document = parseXML(text);
    if (document.parseError.errorCode !== 0) {
      log.error("The data of an XML model cannot be parsed", document.parseError.reason);
      this.fireParseError({ ...document.parseError });
      return false;
    }
    this.setData(document);
    return true;
  }

  /** Loads the document, by default asynchronously. The request events tell how it went. */
  override loadData(url: string, options: LoadOptions = {}): void {
    this._load(url, "application/xml", options, (text) => this.setXML(text));
  }

  /** Returns the text of the first node that the path finds. */
  override getProperty(path?: string, start?: unknown): string | undefined {
    return this._getObject(path, start)?.[0].textContent ?? undefined;
  }

  /** Returns the first node that the path finds. */
  override getObject(path?: string, context?: Context | null): Node | undefined {
    return this._getObject(path, context)?.[0];
  }

  /** Writes an attribute, or the text of an element without child elements. It creates no elements. */
  override setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean {
    const resolved = this.resolve(path, context);
    if (!resolved || !isNode(this.oData) || !writeText(this.oData, segmentsOf(resolved), value)) return false;
    this.checkUpdate(false, asyncUpdate);
    return true;
  }

  /**
   * Returns whether the path names a list: it ends in a name other than the document element's, and finds any elements.
   */
  override isList(path: string, context?: Context | null): boolean {
    const name = segmentsOf(this.resolve(path, context) ?? "").at(-1);
    return !!name && !isPosition(name) && isElement(this.getObject(path, context)?.parentNode);
  }

  override bindProperty(...args: PathArguments): XMLPropertyBinding {
    return new XMLPropertyBinding(this, ...args);
  }

  override bindList(...args: ListArguments): XMLListBinding {
    return new XMLListBinding(this, ...args);
  }

  override bindTree(...args: TreeArguments): XMLTreeBinding {
    return new XMLTreeBinding(this, ...args);
  }

  /** Returns the nodes that the path finds, or nothing in place of an empty list. */
  override _getObject(path = "", start?: unknown): Node[] | undefined {
    const nodes = selectNodes(this._getStartNodes(path, start), segmentsOf(path));
    return nodes.length > 0 ? [...nodes] : undefined;
  }

  protected override _getEntryPaths(listPath: string): string[] {
    return this._getObject(listPath)?.map((_, position) => withTrailingSlash(listPath) + position) ?? [];
  }

  override _getNeighbours(path: string): [records: unknown[], index: number] {
    return isPosition(segmentsOf(path).at(-1) ?? "") ? super._getNeighbours(path) : [this._getObject(path) ?? [], 0];
  }

  private _getStartNodes(path: string, start: unknown): Node[] {
    const fromRoot = path.startsWith("/") || (!start && this.isLegacySyntax());
    if (!fromRoot && start instanceof Context) return this._getObject(start.getPath()) ?? [];
    const node = fromRoot ? this.oData : start;
    return isNode(node) ? [node] : [];
  }
}
