import { getOwn, isEmptyObject } from "../../../kit/objects";
import {
  type EntityType,
  type Extension,
  findNamed,
  findSchemaMember,
  type Property,
  type Schema,
  schemasOf,
  type ServiceMetadata,
  splitQualifiedName,
} from "../../../platform/odata/serviceMetadata";
import { type AnnotationMap, type AnnotationValue, ensureMap, isMap, put, valueAt } from "./maps";

/** The Edm type of each property, by the qualified name of its entity type. */
export type PropertyTypes = Record<string, Record<string, string>>;

export interface PropertiesMetadata {
  types: PropertyTypes;
  /** By entity type, property, namespace and name. Missing when there are none. */
  extensions?: AnnotationMap;
}

/** The attributes of an annotation document's last schema. */
export interface SchemaInfo {
  Alias?: string | null;
  Namespace?: string | null;
}

/** Collects the types and extensions of all properties, except those of media entity types. */
export function collectPropertiesMetadata(metadata: ServiceMetadata | undefined): PropertiesMetadata {
  const types: PropertyTypes = {};
  const extensions: AnnotationMap = {};
  for (const schema of schemasOf(metadata).toReversed()) {
    for (const entityType of schema.entityType ?? []) {
      if (entityType.hasStream === "true") continue;
      const typeName = `${schema.namespace}.${entityType.name}`;
      types[typeName] = collectTypes(entityType, schema);
      const simpleProperties = entityType.property?.filter((property) => !isComplex(property, schema));
      collectExtensions(extensions, typeName, simpleProperties);
    }
  }
  return isEmptyObject(extensions) ? { types } : { types, extensions };
}

/**
 * Collects the Edm types of an entity type's properties. A complex member is listed under its complex type's name, not
 * the property's.
 */
function collectTypes(entityType: EntityType, schema: Schema): Record<string, string> {
  const types: Record<string, string> = {};
  for (const property of entityType.property ?? []) {
    if (isComplex(property, schema)) {
      const complexName = property.type.slice(schema.namespace.length + 1);
      const members = findNamed(schema.complexType, complexName)?.property ?? [];
      for (const { name, type } of members) types[`${complexName}/${name}`] = type;
    } else {
      put(types, property.name, property.extensions?.some(marksDate) ? "Edm.Date" : property.type);
    }
  }
  return types;
}

function collectExtensions(extensions: AnnotationMap, typeName: string, properties: Property[] = []): void {
  for (const property of properties) {
    for (const { name, namespace, value } of property.extensions?.filter((extension) => !marksDate(extension)) ?? []) {
      put(ensureMap(extensions, typeName, property.name, namespace), name, value);
    }
  }
}

function isComplex({ type }: Property, { namespace }: Schema): boolean {
  return type.startsWith(`${namespace}.`);
}

function marksDate({ name, value }: Extension): boolean {
  return name === "display-format" && value === "Date";
}

export function isNavigationProperty(typeName: string, name: string, metadata: ServiceMetadata | undefined): boolean {
  const [simpleName, namespace] = splitQualifiedName(typeName);
  const found = findSchemaMember(metadata, "entityType", simpleName, (schema) => schema.namespace === namespace);
  return !!findNamed(found?.record.navigationProperty, name);
}

/** Returns the type of a property of `target`, or of another entity type whose qualified name the path begins with. */
export function findEdmType(
  path: string,
  types: PropertyTypes,
  target: string,
  { Alias }: SchemaInfo,
): string | undefined {
  const plainPath = Alias && path.startsWith(`@${Alias}`) ? path.slice(Alias.length + 2) : path;
  const [first, ...rest] = plainPath.split("/");
  const namedTypes = rest.length > 0 && getOwn(types, first);
  return namedTypes ? getOwn(namedTypes, rest.join("/")) : getOwn(getOwn(types, target) ?? {}, plainPath);
}

/** Gives `EdmType` to those parts of a value that hold a path to a property. The value itself never gets it. */
export function addEdmTypes(value: unknown, typeOf: (path: string) => string | undefined): void {
  if (typeof value !== "object" || value === null) return;
  for (const [key, part] of Object.entries(value)) {
    const path = valueAt(part, "Value", "Path") || valueAt(part, "Path");
    const inner =
      valueAt(part, "Facets") ||
      valueAt(part, "Data") ||
      (key === "Data" && part) ||
      valueAt(part, "Value", "Apply", "Parameters");

    if (path) setEdmType(part, path, typeOf);
    else if (inner) addEdmTypes(inner, typeOf);
    else if (valueAt(part, "Type") === "Path") setEdmType(part, valueAt(part, "Value"), typeOf);
  }
}

function setEdmType(part: AnnotationValue, path: unknown, typeOf: (path: string) => string | undefined): void {
  const type = typeof path === "string" && typeOf(path);
  if (type && isMap(part)) part.EdmType = type;
}
