/*
 * Resolves annotation paths against the metadata of a service. A path first selects an entity
 * type, by data path or by type name, then a property of it, and what is left goes to the metadata
 * object as the meta path. readMetaPath walks such a rest from record to record and hands names
 * with a dot back to the metadata. findAnnotation searches the annotations that stand in the
 * service document itself.
 */
import { assert } from "../../kit/assert";
import { getOwn } from "../../kit/objects";
import {
  type Annotation,
  type EntityType,
  type Extension,
  type Property,
  schemasOf,
  type ServiceMetadata,
} from "../../platform/odata/serviceMetadata";
import { memberOf, trimSlashes } from "../paths";
import type ODataMetadata from "./ODataMetadata";

/** Resolves a "/#" path: either a data path to a property and "/#meta/path", or "/#EntityType/Property/meta/path". */
export function readAnnotationPath(metadata: ODataMetadata, path: string): unknown {
  const [dataPath, metaPart = ""] = path.split("/#");
  return dataPath ? readByDataPath(metadata, dataPath, metaPart) : readByTypeName(metadata, metaPart);
}

function readByDataPath(metadata: ODataMetadata, dataPath: string, metaPath: string): unknown {
  const entityType = metadata._getEntityTypeByPath(dataPath);
  assert(entityType, `${dataPath} is not a valid path`);
  // Needed beside the assert for the case that a failed assertion is reported without ending the
  // call.
  if (!entityType) return undefined;

  // The first segment names the entity set or entity, as in Products(1)/Name, so the property path
  // is the rest: Name.
  const property = findProperty(metadata, entityType, withoutFirstSegment(trimSlashes(dataPath)));
  return metadata._getAnnotationObject(entityType, property, metaPath);
}

function readByTypeName(metadata: ODataMetadata, path: string): unknown {
  const [typeName] = path.split("/");
  const entityType = metadata._getEntityTypeByName(typeName);
  assert(entityType, `${typeName} is not a valid EnityType`);
  if (!entityType) return undefined;

  const propertyPath = withoutFirstSegment(path);
  const property = findProperty(metadata, entityType, propertyPath);
  if (!property) return undefined;
  const segments = propertyPath.split("/");
  const metaPath = segments.slice(segments.indexOf(property.name) + 1).join("/");
  return metadata._getAnnotationObject(entityType, property, metaPath);
}

function findProperty(metadata: ODataMetadata, entityType: EntityType, path: string): Property | undefined {
  // In Address/Geo/@type, what follows the nested complex property is no member of it but the meta path.
  const property =
    metadata._getPropertyMetadata(entityType, path) ??
    metadata._getPropertyMetadata(entityType, path.split("/", 2).join("/"));
  assert(property, `${path} is not a valid property path`);
  return property;
}

/** Cuts the first segment off a path, unless it is the only one. */
function withoutFirstSegment(path: string): string {
  // Without a slash indexOf gives -1, so the slice starts at 0 and keeps the whole path.
  return path.slice(path.indexOf("/") + 1);
}

/** Walks from a record of the document. "@prefix:name" is the value of an extension, "prefix:name" its record. */
export function readMetaPath(metadata: ODataMetadata, entityType: EntityType, record: unknown, path: string): unknown {
  // Also ends the recursion when a segment on the way led to nothing.
  if (!record) return undefined;
  const segments = path.split("/");
  const [segment, ...rest] = segments;
  // A dot marks the qualified name of a V4 term. All remaining segments go along, since the rest
  // of the path belongs to that annotation.
  if (segment.includes(".")) return metadata._getV4AnnotationObject(entityType, record, segments);
  if (rest.length > 0) {
    // A member of the record wins over an extension with the same name.
    const next = memberOf(record, segment) ?? extensionsOf(record).find(({ name }) => name === segment);
    return readMetaPath(metadata, entityType, next, rest.join("/"));
  }

  // The prefix is translated into its namespace before comparing, because extensions are stored by
  // namespace. Only own entries count, so a prefix such as "constructor" finds nothing inherited.
  const findExtension = (prefix: string, localName?: string) =>
    extensionsOf(record).find(
      ({ name, namespace }) => name === localName && namespace === getOwn(metadata.mNamespaces, prefix),
    );
  const isAttribute = segment.includes("@");
  const [first, second] = segment.slice(isAttribute ? 1 : 0).split(":");
  if (isAttribute) return memberOf(record, first) ?? findExtension(first, second)?.value;
  return memberOf(record, segment) ?? findExtension(first, second);
}

function extensionsOf(record: unknown): Extension[] {
  const extensions = memberOf(record, "extensions");
  return Array.isArray(extensions) ? extensions : [];
}

/**
 * Returns the last annotation with a term that the document itself gives a property, leaving qualified targets aside.
 */
export function findAnnotation(
  document: ServiceMetadata | undefined,
  { namespace, name }: EntityType,
  property: unknown,
  segments: string[],
): Annotation | undefined {
  assert(segments.length <= 1, `'${segments.join("/")}' is not a valid annotation path`);
  if (segments.length > 1) return undefined;

  const targetName = `${namespace ? `${namespace}.` : ""}${name}/${String(memberOf(property, "name"))}`;
  // Each schema contributes its first matching block without a qualifier. The blocks are joined in
  // document order, so for the same term a later schema wins over an earlier one.
  return schemasOf(document)
    .map((schema) => schema.annotations?.find(({ target, qualifier }) => target === targetName && !qualifier))
    .flatMap((target) => target?.annotation ?? [])
    .findLast(({ term }) => term === segments[0]);
}
