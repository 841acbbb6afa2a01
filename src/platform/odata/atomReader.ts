/*
 * Turns an XML answer into plain objects in the shape of the JSON format. `readAtom` parses the
 * text, refuses broken answers and picks a reader by the root element. Feeds and entries read each
 * other recursively where navigations are inlined, and hand down two things: the expected type,
 * which a type stated in the XML refines, and the base address, which an xml:base on a feed or
 * entry changes for what lies inside. Nothing is kept between calls.
 */
import { mappingOf, readMapped } from "./feedMapping";
import type { Resource, ValueType } from "./resources";
import type { Entry, EntryMetadata, Feed } from "./types";
import { readPrimitive } from "./values";
import { childOf, childrenOf, isElement, Namespace, NAVIGATION_REL, parseRoot, TYPE_SCHEME } from "./xml";

/**
 * One member of a result. Lists of these go through `Object.fromEntries`, where a later pair
 * replaces an earlier one of the same name.
 */
type Member = [name: string, value: unknown];

/** Reads a feed, an entry, a service document, links or a single property into the shapes of the JSON format. */
export function readAtom(body: string, { uri, type }: Resource): unknown {
  const root = parseRoot(body);
  if (!root) throw new Error("Malformed XML");
  // An error can stand deep inside an answer that began well, and then the whole is refused rather
  // than returned cut short. The search covers descendants; an error element that is itself the
  // root ends at the last throw.
  if (root.getElementsByTagNameNS(Namespace.metadata, "error").length > 0) throw new Error("The answer broke off");

  if (isElement(root, Namespace.atom, "feed")) return readFeed(root, type, uri);
  if (isElement(root, Namespace.atom, "entry")) return readEntry(root, type, uri);
  if (isElement(root, Namespace.app, "service")) return readServiceDocument(root);
  if (root.namespaceURI === Namespace.data) return readPlainXml(root, type);
  throw new Error(`Unexpected XML element ${root.nodeName}`);
}

function readFeed(feed: Element, type: ValueType, outerBase: string): Feed {
  const base = baseOf(feed, outerBase);
  return {
    results: childrenOf(feed, Namespace.atom, "entry").map((entry) => readEntry(entry, type, base)),
    ...withoutGaps({ __count: readCount(feed), __next: hrefOf(findLink(feed, "next"), base) }),
  };
}

function readCount(parent: Element): string | undefined {
  // The count stays a string. If there is none, `withoutGaps` leaves the member out.
  return childOf(parent, Namespace.metadata, "count")?.textContent.trim();
}

function readEntry(entry: Element, expectedType: ValueType, outerBase: string): Entry {
  const base = baseOf(entry, outerBase);
  const metadata = readEntryMetadata(entry, base);
  const type = expectedType.refine(metadata.type);
  // The content of a media entry is the medium, so its properties stand beside it.
  const properties =
    childOf(childOf(entry, Namespace.atom, "content"), Namespace.metadata, "properties") ??
    childOf(entry, Namespace.metadata, "properties");

  // The order decides which value holds. If a property is both mapped and in the content, the
  // content's value wins, so a null stated there replaces a text read from an Atom element.
  return Object.fromEntries([
    ["__metadata", metadata],
    ...readMappedProperties(entry, type),
    ...readProperties(properties, type),
    ...readNavigations(entry, type, base),
  ]);
}

function readEntryMetadata(entry: Element, base: string): EntryMetadata {
  const id = childOf(entry, Namespace.atom, "id")?.textContent.trim();
  // The edit link goes before the self link, and it is resolved to an absolute address.
  const address = hrefOf(findLink(entry, "edit") ?? findLink(entry, "self"), base);
  const category = childrenOf(entry, Namespace.atom, "category").find(
    (candidate) => candidate.getAttribute("scheme") === TYPE_SCHEME,
  );
  const medium = childrenOf(entry, Namespace.atom, "content").find((content) => content.hasAttribute("src"));
  const mediaLink = findLink(entry, "edit-media");

  // An id such as "/svc/Items(1)" is taken as it is. One like "urn:uuid:1" gives way to the link's
  // address, and is used only if there is no link. Attributes that are missing come as null and
  // are dropped.
  return withoutGaps({
    // An id that is an address has the key exactly as the service writes it; resolving a link would re-encode it.
    uri: id && /^(https?:)?\//.test(id) ? id : (address ?? id),
    type: category?.getAttribute("term"),
    etag: entry.getAttributeNS(Namespace.metadata, "etag"),
    media_src: hrefOf(medium, base, "src"),
    content_type: medium?.getAttribute("type"),
    edit_media: hrefOf(mediaLink, base),
    media_etag: mediaLink?.getAttributeNS(Namespace.metadata, "etag"),
  });
}

/**
 * Reads the properties that are mapped into Atom elements. An empty one was not selected, or is a null that the content
 * states.
 */
function readMappedProperties(entry: Element, type: ValueType): Member[] {
  return type.getProperties().flatMap((property): Member[] => {
    const mapping = mappingOf(property);
    const text = mapping && readMapped(entry, mapping);
    return text ? [[property.name, readPrimitive(text, property.type)]] : [];
  });
}

function readProperties(parent: Element | undefined, type: ValueType): Member[] {
  return childrenOf(parent, Namespace.data).map((child) => [
    child.localName,
    readProperty(child, type.member(child.localName)),
  ]);
}

function readProperty(element: Element, declaredType: ValueType): unknown {
  // Checked before type and content, so a null property of a complex type is null and not an empty
  // object. XML allows both spellings of true.
  if (["true", "1"].includes(element.getAttributeNS(Namespace.metadata, "null") ?? "")) return null;
  const statedName = element.getAttributeNS(Namespace.metadata, "type");
  const type = declaredType.refine(statedName);
  // The declared type counts too: an empty element of a type with properties becomes an object
  // without members, where the children alone would make it a primitive.
  const isComplex = element.childElementCount > 0 || type.getProperties().length > 0;
  if (!isComplex) return readPrimitive(element.textContent, type.name);

  // The type is noted only if the XML states it, not if it is merely known from the declaration.
  const metadata: Member[] = statedName ? [["__metadata", { type: statedName }]] : [];
  return Object.fromEntries([...metadata, ...readProperties(element, type)]);
}

function readNavigations(entry: Element, type: ValueType, base: string): Member[] {
  return childrenOf(entry, Namespace.atom, "link").flatMap((link): Member[] => {
    const rel = link.getAttribute("rel");
    if (!rel?.startsWith(NAVIGATION_REL)) return [];
    // What follows the prefix is the property's name. Links with another `rel`, such as edit or
    // next, have been skipped above.
    const name = rel.slice(NAVIGATION_REL.length);
    return [[name, readNavigation(link, type.member(name), base)]];
  });
}

function readNavigation(link: Element, type: ValueType, base: string): unknown {
  const inline = childOf(link, Namespace.metadata, "inline");
  // Without an inline element the navigation was not expanded, and just its address is given. An
  // inline element that is empty means it was expanded and leads nowhere, hence null.
  if (!inline) return { __deferred: { uri: hrefOf(link, base) } };
  const content = inline.firstElementChild;
  if (!content) return null;
  return content.localName === "feed" ? readFeed(content, type, base) : readEntry(content, type, base);
}

function readServiceDocument(service: Element): { EntitySets: (string | null)[] } {
  const collections = [...service.getElementsByTagNameNS(Namespace.app, "collection")];
  // Takes the collections of all workspaces together. The addresses stay as written, not resolved,
  // and are null where the attribute is missing.
  return { EntitySets: collections.map((collection) => collection.getAttribute("href")) };
}

/** Reads links, a single property, or a function's result that is no entity. */
function readPlainXml(root: Element, type: ValueType): unknown {
  const readLink = (uri: Element) => ({ uri: uri.textContent.trim() });
  if (root.localName === "uri") return readLink(root);
  if (root.localName === "links") {
    const results = childrenOf(root, Namespace.data, "uri").map(readLink);
    return { results, ...withoutGaps({ __count: readCount(root) }) };
  }

  // Items of a collection are read with the given type itself, while a single property looks its
  // type up by the element's name.
  const items = childrenOf(root, Namespace.data, "element");
  if (items.length > 0) return { results: items.map((item) => readProperty(item, type)) };
  return { [root.localName]: readProperty(root, type.member(root.localName)) };
}

function findLink(parent: Element, rel: string): Element | undefined {
  return childrenOf(parent, Namespace.atom, "link").find((link) => link.getAttribute("rel") === rel);
}

function baseOf(element: Element, outerBase: string): string {
  const base = element.getAttribute("xml:base");
  // An xml:base may itself be relative: "v2/" within a base ending in "/svc/" gives one ending in
  // "/svc/v2/".
  return base === null ? outerBase : resolve(base, outerBase);
}

function hrefOf(element: Element | undefined, base: string, attribute = "href"): string | undefined {
  const reference = element?.getAttribute(attribute);
  // An empty reference counts as missing. Resolved, it would give the base address itself.
  return reference ? resolve(reference, base) : undefined;
}

function resolve(reference: string, base: string): string {
  // The base may be relative, as a request's URI can be, and `URL` throws on a relative base. So
  // it is first made absolute against the document.
  return new URL(reference, new URL(base, document.baseURI)).href;
}

function withoutGaps(members: Record<string, string | null | undefined>): Record<string, string> {
  // The loose comparison drops null and undefined alike, but keeps empty strings.
  return Object.fromEntries(Object.entries(members).filter((member): member is [string, string] => member[1] != null));
}
