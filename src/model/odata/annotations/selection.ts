import Device from "../../../kit/Device";
import { getOwn } from "../../../kit/objects";
import { Namespace } from "../../../platform/odata/xml";

export interface NodeResult {
  readonly length: number;
}

/** Selects nodes by XPath 1.0, with the prefixes "edmx" and "d" for the envelope and the schemas of OData version 4. */
export interface SelectionBackEnd {
  setNameSpace(xml: Document): Document;
  selectNodes(xml: Document, expression: string, context: Node): NodeResult;
  /** Returns the node at an index. Call it for the indexes in order, from the first. */
  nextNode(result: NodeResult, index: number): Node | null;
  getNodeText(node: Node): string;
  nsResolver?(prefix: string | null): string | null;
}

/** The XML component of old Internet Explorer. */
interface LegacyDocument extends Document {
  preserveWhiteSpace: boolean;
  loadXML(text: string): void;
  setProperty(name: string, value: string): void;
}
declare const ActiveXObject: (new (name: string) => LegacyDocument) | undefined;

const PREFIXES: Record<string, string> = { edmx: Namespace.edmx4, d: Namespace.edm4 };

const nsResolver = (prefix: string | null) => getOwn(PREFIXES, prefix ?? "") ?? null;

export const standardBackEnd: SelectionBackEnd = {
  nsResolver,
  setNameSpace: (xml) => xml,
  selectNodes(xml, expression, context) {
    const snapshot = xml.evaluate(expression, context, nsResolver, XPathResult.ORDERED_NODE_SNAPSHOT_TYPE);
    return Object.assign(snapshot, { length: snapshot.snapshotLength });
  },
  nextNode: (snapshot: NodeResult & XPathResult, index) => snapshot.snapshotItem(index),
  getNodeText: (node) => node.textContent ?? "",
};

export const legacyBackEnd: SelectionBackEnd = {
  setNameSpace(xml: LegacyDocument) {
    const declarations = Object.entries(PREFIXES).map(([prefix, namespace]) => `xmlns:${prefix}="${namespace}"`);
    xml.setProperty("SelectionNamespaces", declarations.join(" "));
    xml.setProperty("SelectionLanguage", "XPath");
    return xml;
  },
  selectNodes: (_, expression, context: Node & { selectNodes(expression: string): NodeResult }) =>
    context.selectNodes(expression),
  nextNode: (result: NodeResult & { nextNode(): Node | null }) => result.nextNode(),
  getNodeText: (node: Node & { text: string }) => node.text,
};

/** Parses a text with old Internet Explorer's XML component; undefined in every other browser. */
export function parseInOldInternetExplorer(text: string): Document | undefined {
  if (!Device.browser.internet_explorer || typeof ActiveXObject === "undefined") return undefined;
  const xml = new ActiveXObject("Microsoft.XMLDOM");
  xml.preserveWhiteSpace = true;
  xml.loadXML(text);
  return xml;
}

/** One document, read through a back-end. */
export class Selector {
  private readonly _oBackEnd: SelectionBackEnd;
  private readonly _oXml: Document;

  constructor(backEnd: SelectionBackEnd, xml: Document) {
    this._oBackEnd = backEnd;
    this._oXml = backEnd.setNameSpace(xml);
  }

  /** Returns the elements that an expression selects, in document order. */
  select(expression: string, context: Node = this._oXml): Element[] {
    const result = this._oBackEnd.selectNodes(this._oXml, expression, context);
    return Array.from({ length: result.length }, (_, index) => this._oBackEnd.nextNode(result, index) as Element);
  }

  textOf(node: Node): string {
    return this._oBackEnd.getNodeText(node);
  }
}

/** Returns an attribute's value, or the empty text if it is missing. */
export function attributeOf(element: Element, name: string): string {
  return element.getAttribute(name) ?? "";
}
