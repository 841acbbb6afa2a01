import Device from "./Device";

/** What is known about a parse failure. The record of a well-formed document holds only `errorCode` 0. */
export interface ParseError {
  errorCode: number;
  url?: string;
  reason?: string;
  srcText?: string;
  line?: number;
  linepos?: number;
  filepos?: number;
}

export type ParsedDocument = Document & { parseError: ParseError };

/** The document object of old Internet Explorer, which parses and serialises by itself. */
type LegacyDocument = ParsedDocument & { async: boolean; xml: string; loadXML(text: string): void };
declare const ActiveXObject: new (name: string) => LegacyDocument;

const XHTML = "http://www.w3.org/1999/xhtml";
const FIREFOX_REPORT = /XML Parsing Error: (.*)\nLocation: (.*)\nLine Number (\d+), Column (\d+):(.*)/;
const WEBKIT_REPORT = /error on line (\d+) at column (\d+): ([^<]*)/;

function failure(known?: Partial<ParseError>): ParseError {
  return { errorCode: -1, url: "", reason: "unknown error", srcText: "", line: -1, linepos: -1, filepos: -1, ...known };
}

/**
 * Parses XML and never throws. Check `parseError.errorCode` first: after a failure the result may hold nothing but that
 * record.
 */
export function parseXML(text: string): ParsedDocument {
  try {
    const xml = window.DOMParser ? new DOMParser().parseFromString(text, "text/xml") : parseInOldInternetExplorer(text);
    return "parseError" in xml ? (xml as ParsedDocument) : Object.assign(xml, { parseError: getParseError(xml) });
  } catch (error) {
    return { parseError: failure({ reason: (error as Error).message }) } as ParsedDocument;
  }
}

function parseInOldInternetExplorer(text: string): Document {
  const xml = new ActiveXObject("Microsoft.XMLDOM");
  xml.async = false;
  xml.loadXML(text);
  return xml;
}

/** Reads a parse failure out of a document, in whichever form the browser reports it. */
export function getParseError(xml?: (Document & { parseError?: ParseError }) | null): ParseError {
  if (Device.browser.internet_explorer && xml?.parseError?.errorCode) return xml.parseError;
  if (!xml?.documentElement) return failure();

  const root = xml.documentElement;
  if (Device.browser.firefox && root.tagName === "parsererror") return readFirefoxReport(root);

  // The namespace tells the browser's report from an element of the same name in a well-formed text.
  const report = [...xml.getElementsByTagName("parsererror")].find(
    (element) => element.namespaceURI === XHTML || (Device.browser.webkit && root.tagName === "html"),
  );
  return report ? readWebKitReport(report) : { errorCode: 0 };
}

function readFirefoxReport(report: Element): ParseError {
  const match = FIREFOX_REPORT.exec(report.firstChild?.nodeValue ?? "");
  if (!match) return failure();
  const [, reason, url, line, column, srcText] = match;
  return failure({ reason, url, line: Number(line), linepos: Number(column), srcText });
}

function readWebKitReport(report: Element): ParseError {
  const match = WEBKIT_REPORT.exec(serializeXML(report));
  if (!match) return failure();
  const [, line, column, reason] = match;
  return failure({ reason, line: Number(line), linepos: Number(column) });
}

export function serializeXML(node: Node): string {
  const legacyText = "ActiveXObject" in window && (node as LegacyDocument).xml;
  return legacyText || (window.XMLSerializer ? new XMLSerializer().serializeToString(node) : "");
}

/** Returns whether two nodes are equal in structure and content. */
export function isEqualNode(a: Node | null | undefined, b: Node | null | undefined): boolean {
  if (a === b) return true;
  if (!a || !b) return false;
  return a.isEqualNode ? a.isEqualNode(b) : compareLegacyNodes(a as Element, b as Element);
}

const NODE_TRAITS = ["nodeType", "nodeValue", "localName", "nodeName", "namespaceURI", "prefix"] as const;

/** Compares nodes that have no `isEqualNode`. Here the order of the attributes counts. */
function compareLegacyNodes(a: Element, b: Element): boolean {
  if (NODE_TRAITS.some((trait) => a[trait] !== b[trait])) return false;
  if (a.nodeType !== Node.ELEMENT_NODE) return true;
  return areEqualNodes(a.attributes, b.attributes) && areEqualNodes(a.childNodes, b.childNodes);
}

function areEqualNodes(a: ArrayLike<Node>, b: ArrayLike<Node>): boolean {
  return a.length === b.length && Array.from(a).every((node, index) => isEqualNode(node, b[index]));
}
