/*
 * Turns data in the shape of the JSON format into XML text. `writeAtom` builds elements under a
 * temporary parent, depending on the kind of resource, and `serialize` makes the text from the
 * single child that must result. For an entry, each member becomes a navigation link, a mapped
 * Atom element or a property, and entries without a URI are written inline by the same code, to
 * any depth.
 */
import { mappingOf, writeMapped } from "./feedMapping";
import type { Resource, ValueType } from "./resources";
import type { Entry } from "./types";
import { guessTypeName, isEntry, writePrimitive } from "./values";
import { appendElement, Namespace, NAVIGATION_REL, TYPE_SCHEME } from "./xml";

// oxlint-disable-next-line no-control-regex -- these are the characters that XML cannot carry
const FORBIDDEN_CHARACTERS = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/;

/** Writes an entry; for `$links` the link `{ uri }`, and for the URI of a property the one member of the data. */
export function writeAtom(data: unknown, { kind, type }: Resource): string {
  if (!isEntry(data)) throw new Error("Only an object can be written as XML");
  // A parent that is never written itself. It lets the three branches append alike, whatever root
  // element they produce.
  const holder = document.implementation.createDocument(null, "holder").documentElement;

  if (kind === "entries") appendEntry(holder, data, type);
  else if (kind === "links") appendElement(holder, Namespace.data, "uri").textContent = String(data.uri);
  else for (const [name, value] of membersOf(data)) appendProperty(holder, name, value, type.member(name));

  // Entries and links give exactly one child. Property data may not: `{}` leaves no root, and `{
  // A: 1, B: 2 }` leaves a surplus one.
  const [root, surplus] = holder.children;
  if (!root || surplus) throw new Error("The data for a property must hold that one property");
  return serialize(root);
}

export function serialize(root: Element): string {
  // Both prefixes are declared on the root before serializing, or the serializer would repeat the
  // declarations further down, on elements that use them.
  root.setAttributeNS(Namespace.xmlns, "xmlns:d", Namespace.data);
  root.setAttributeNS(Namespace.xmlns, "xmlns:m", Namespace.metadata);
  const text = new XMLSerializer().serializeToString(root);
  // The serializer lets such characters through, so the finished text is tested. Tab, line feed
  // and carriage return are allowed.
  if (FORBIDDEN_CHARACTERS.test(text)) throw new Error("The data holds a character that XML cannot carry");
  // A parser would turn a bare carriage return into a line feed.
  return `<?xml version="1.0" encoding="utf-8"?>${text.replaceAll("\r", "&#13;")}`;
}

function membersOf(entry: Entry): [string, unknown][] {
  // Undefined members are left out, as JSON does. A null stays, since it is a value to be written.
  return Object.entries(entry).filter(([name, value]) => name !== "__metadata" && value !== undefined);
}

function appendEntry(parent: Element, data: Entry, expectedType: ValueType): void {
  const type = expectedType.refine(data.__metadata?.type);
  const entry = appendElement(parent, Namespace.atom, "entry");
  appendHead(entry, data.__metadata?.uri);
  if (type.name) appendAtom(entry, "category", { term: type.name, scheme: TYPE_SCHEME });

  // Kept apart until the loop is done, because links and mapped elements go straight into the
  // entry meanwhile.
  const properties = entry.ownerDocument.createElementNS(Namespace.metadata, "m:properties");
  for (const [name, value] of membersOf(data)) {
    // A mapped Atom element cannot state a null, so a null goes among the properties, where
    // `m:null` marks it.
    const mapping = value === null ? undefined : mappingOf(type.findProperty(name));
    if (isNavigation(name, value, type)) appendNavigation(entry, name, value, type.member(name));
    // Atom's own dates need a zone.
    else if (mapping) writeMapped(entry, mapping, writePrimitive(value, "Edm.DateTimeOffset"));
    else appendProperty(properties, name, value, type.member(name));
  }

  // The content element of a media entry stands for the medium, so the properties go directly
  // under the entry, where `readEntry` also looks for them.
  const isMediaEntry = data.__metadata?.media_src !== undefined;
  (isMediaEntry ? entry : appendAtom(entry, "content", { type: "application/xml" })).append(properties);
}

/** Adds the elements that Atom demands of every entry and feed. */
export function appendHead(parent: Element, id = ""): void {
  // An entry that has no URI yet gets an empty id element.
  appendAtom(parent, "id").textContent = id;
  appendAtom(parent, "title");
  appendAtom(parent, "updated").textContent = new Date().toISOString();
  appendAtom(appendAtom(parent, "author"), "name");
}

export function appendProperty(parent: Element, name: string, value: unknown, declaredType: ValueType): void {
  const element = appendElement(parent, Namespace.data, `d:${name}`);
  const type = isEntry(value) ? declaredType.refine(value.__metadata?.type) : declaredType;
  // The declared type goes before a guess from the value.
  const typeName = type.name ?? guessTypeName(value);
  // A property without a stated type is read as a string, so that one type need not be written.
  if (typeName && typeName !== "Edm.String") element.setAttributeNS(Namespace.metadata, "m:type", typeName);

  if (value === null) element.setAttributeNS(Namespace.metadata, "m:null", "true");
  else if (!isEntry(value)) element.textContent = writePrimitive(value, typeName);
  else for (const [member, inner] of membersOf(value)) appendProperty(element, member, inner, type.member(member));
}

function isNavigation(name: string, value: unknown, type: ValueType): boolean {
  // If the type knows the member, its declaration decides. Otherwise the shape does: a list, a
  // deferred link or an object with a URI is a navigation, and `{ City: "X" }` is a complex
  // property.
  if (type.member(name).name) return !!type.findNavigation(name);
  return !!collectionOf(value) || (isEntry(value) && !!(value.__deferred ?? value.__metadata?.uri));
}

function collectionOf(value: unknown): Entry[] | undefined {
  // Accepts a bare array as well as `{ results: [...] }`. An empty list is still a collection,
  // whereas undefined means that the value is none.
  const items = isEntry(value) ? value.results : value;
  return Array.isArray(items) ? items.filter(isEntry) : undefined;
}

/**
 * Writes a navigation property: entries with a URI as links, others inline to be created. Skips one that was not
 * expanded.
 */
function appendNavigation(entry: Element, name: string, value: unknown, type: ValueType): void {
  const collection = collectionOf(value);
  // A deferred value yields no targets, so nothing is written for it.
  const targets = collection ?? (isEntry(value) && !value.__deferred ? [value] : []);
  const linkType = `application/atom+xml;type=${collection ? "feed" : "entry"}`;
  const appendLink = (href: string) => appendAtom(entry, "link", { rel: NAVIGATION_REL + name, type: linkType, href });

  const created: Entry[] = [];
  for (const target of targets) {
    if (target.__metadata?.uri) appendLink(target.__metadata.uri);
    else created.push(target);
  }
  if (created.length === 0) return;

  // All entries to be created share one link. Of three targets, two with a URI, come two plain
  // links and a third whose inline feed holds the remaining entry.
  const inline = appendElement(appendLink(name), Namespace.metadata, "m:inline");
  const parent = collection ? appendAtom(inline, "feed") : inline;
  if (collection) appendHead(parent);
  for (const target of created) appendEntry(parent, target, type);
}

export function appendAtom(parent: Element, name: string, attributes: Record<string, string> = {}): Element {
  const element = appendElement(parent, Namespace.atom, name);
  for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, value);
  return element;
}
