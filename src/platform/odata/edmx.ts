import type { Extension, MetadataRecord, ServiceMetadata } from "./serviceMetadata";
import { Namespace, parseRoot } from "./xml";

export const INVALID_METADATA = "Invalid metadata document";

/** Each edition of the schema language has a namespace of its own. */
const SCHEMA_NAMESPACE = /^http:\/\/schemas\.microsoft\.com\/ado\/\d{4}\/\d\d\/edmx?$/;

const names = (list: string) => new Set(list.split(" "));

/** The elements that occur at most once in their parent. */
const SINGLE_ELEMENTS = names(
  "DataServices Key Documentation Summary LongDescription ReferentialConstraint Principal Dependent OnDelete",
);

/** The elements of an annotation that hold one expression, whichever it is. */
const EXPRESSION_HOLDERS = names("Annotation ValueAnnotation PropertyValue LabeledElement Not UrlRef");

/** The elements whose value is their text. An annotation thus reads the same with an element as with an attribute. */
const TEXT_ELEMENTS = names(
  "Summary LongDescription Binary Bool Date DateTime DateTimeOffset Decimal Duration EnumMember Float Guid Int " +
    "String Time TimeOfDay Path PropertyPath NavigationPropertyPath AnnotationPath LabeledElementReference",
);

/**
 * Reads a metadata document, and throws if it is malformed. A document of another kind gives a record without
 * `dataServices`.
 */
export function readEdmx(text: string): ServiceMetadata {
  const root = parseRoot(text);
  if (!root) throw new Error(INVALID_METADATA);
  return isSchemaElement(root) ? readRecord(root) : {};
}

function isSchemaElement({ namespaceURI }: Element): boolean {
  return (
    namespaceURI === Namespace.edm4 || namespaceURI === Namespace.edmx4 || SCHEMA_NAMESPACE.test(`${namespaceURI}`)
  );
}

function readRecord(element: Element): MetadataRecord {
  const members = new Map<string, unknown>();
  const extensions: Extension[] = [];
  for (const { localName: name, namespaceURI: namespace, value } of element.attributes) {
    if (namespace === null || namespace === Namespace.metadata) members.set(memberName(name), value);
    else if (namespace !== Namespace.xmlns) extensions.push({ name, namespace, value });
  }
  if (extensions.length > 0) members.set("extensions", extensions);

  for (const child of [...element.children].filter(isSchemaElement)) {
    const name = memberName(child.localName);
    const value = TEXT_ELEMENTS.has(child.localName) ? child.textContent : readRecord(child);
    const siblings = members.get(name);
    if (!mayRepeat(child, element)) members.set(name, value);
    else if (Array.isArray(siblings)) siblings.push(value);
    else members.set(name, [value]);
  }
  return Object.fromEntries(members);
}

function mayRepeat({ localName }: Element, parent: Element): boolean {
  return localName === "Annotation" || !(SINGLE_ELEMENTS.has(localName) || EXPRESSION_HOLDERS.has(parent.localName));
}

function memberName(name: string): string {
  return name[0].toLowerCase() + name.slice(1);
}
