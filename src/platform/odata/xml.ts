/** The XML namespaces of the protocol. */
export const Namespace = {
  app: "http://www.w3.org/2007/app",
  atom: "http://www.w3.org/2005/Atom",
  data: "http://schemas.microsoft.com/ado/2007/08/dataservices",
  metadata: "http://schemas.microsoft.com/ado/2007/08/dataservices/metadata",
  edmx: "http://schemas.microsoft.com/ado/2007/06/edmx",
  edm4: "http://docs.oasis-open.org/odata/ns/edm",
  edmx4: "http://docs.oasis-open.org/odata/ns/edmx",
  xmlns: "http://www.w3.org/2000/xmlns/",
} as const;

/** The `scheme` of the category that names an entry's type. */
export const TYPE_SCHEME = `${Namespace.data}/scheme`;

/** Followed by the name of a navigation property, the `rel` of its link. */
export const NAVIGATION_REL = `${Namespace.data}/related/`;

/** Parses XML and returns its root element; undefined if the text is not well-formed. */
export function parseRoot(text: string): Element | undefined {
  const xml = new DOMParser().parseFromString(text, "application/xml");
  // Browsers report in an element of their own, in a namespace that differs between them.
  const reports = [...xml.getElementsByTagName("parsererror")];
  return reports.some((report) => report.namespaceURI !== Namespace.data) ? undefined : xml.documentElement;
}

export function isElement(element: Element, namespace: string, name: string): boolean {
  return element.localName === name && element.namespaceURI === namespace;
}

export function childrenOf(parent: Element | undefined, namespace: string, name?: string): Element[] {
  return [...(parent?.children ?? [])].filter((child) => isElement(child, namespace, name ?? child.localName));
}

export function childOf(parent: Element | undefined, namespace: string, name: string): Element | undefined {
  return childrenOf(parent, namespace, name).at(0);
}

export function appendElement(parent: Element, namespace: string, name: string): Element {
  return parent.appendChild(parent.ownerDocument.createElementNS(namespace, name));
}
