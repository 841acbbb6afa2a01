import { parseXML } from "../../kit/xml";

/** An attribute in this namespace is an entry of custom data, with its local name as the key. */
export const CUSTOM_DATA_NAMESPACE = "urn:qel:customdata";

/** An element in this namespace is an instruction for the templating preprocessor. */
export const TEMPLATE_NAMESPACE = "urn:qel:template";

const MARKUP_NAMESPACES = new Set<string | null>(["http://www.w3.org/1999/xhtml", "http://www.w3.org/2000/svg"]);

export const localName = (node: Element | Attr) => node.localName || node.nodeName;

/** Tells whether the element is HTML or SVG, as opposed to an object. */
export const isHtml = (element: Element) => MARKUP_NAMESPACES.has(element.namespaceURI);

export function isCoreElement(element: Element, name: "Fragment" | "FragmentDefinition" | "ExtensionPoint"): boolean {
  return element.namespaceURI === "qel.ui.core" && localName(element) === name;
}

/** Parses a definition and returns its root element. Throws if the XML is malformed. */
export function parseDefinition(text: string): Element {
  const xml = parseXML(text);
  const { errorCode, url, reason, srcText, line, linepos, filepos } = xml.parseError;
  if (errorCode === 0) return xml.documentElement;
  throw new Error(
    `The following problem occurred: XML parse Error for ${url} code: ${errorCode} reason: ${reason} ` +
      `src: ${srcText} line: ${line} linepos: ${linepos} filepos: ${filepos}`,
  );
}
