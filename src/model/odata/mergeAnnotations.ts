/*
 * Writes the extensions and annotations of a metadata document onto its records in place, so a
 * caller finds the result in the object it passed in. Control runs from a schema through `visit`,
 * which handles the members of one kind and hands their children's annotations to a callback, down
 * to `enrich`, where a record gets its new members. Annotations are looked up by name or role,
 * whereas `$path` follows from positions in the lists.
 */
import {
  type MetadataRecord,
  type NamedRecord,
  type Schema,
  type SchemaMembers,
  schemasOf,
  type ServiceMetadata,
} from "../../platform/odata/serviceMetadata";
import { isMap, put, type ServiceAnnotations, valueAt } from "./annotations/maps";
import { EXTENSION_NAMESPACE } from "./namespace";

/** A record of the meta model: its extensions are also members such as "qel:label", and so are its annotations. */
export type Annotated<Plain extends MetadataRecord> = Plain & { [member: string]: unknown };

/** Lifts the extensions of a metadata document, folds the annotations in, and gives each schema member its `$path`. */
export function mergeAnnotations(metadata: ServiceMetadata, annotations: ServiceAnnotations): void {
  for (const [index, schema] of schemasOf(metadata).entries()) {
    mergeSchema(schema, `/dataServices/schema/${index}`, annotations);
  }
}

function mergeSchema(schema: Schema, schemaPath: string, annotations: ServiceAnnotations): void {
  const { namespace } = schema;
  const lists: { [Kind in keyof SchemaMembers]?: SchemaMembers[Kind][] } = schema;

  /** Enriches the members of one kind. `visitChildren` gets the annotations of a member's children, by their names. */
  function visit<Kind extends keyof SchemaMembers>(
    kind: Kind,
    visitChildren: (member: SchemaMembers[Kind], childAnnotations: unknown) => void,
  ): void {
    // Annotations of a container's children have a section of their own. Those of the other kinds
    // share one, whether the children are properties or association ends.
    const section = kind === "entityContainer" ? "EntityContainer" : "propertyAnnotations";
    for (const [index, member] of lists[kind]?.entries() ?? []) {
      const qualifiedName = `${namespace}.${member.name}`;
      enrich(member, valueAt(annotations, qualifiedName));
      // Assigned after `enrich`, so that an annotation called `$path` cannot replace the real one.
      // The second entity type of the first schema gets "/dataServices/schema/0/entityType/1".
      Object.assign(member, { $path: `${schemaPath}/${kind}/${index}` });
      visitChildren(member, valueAt(annotations, section, qualifiedName));
    }
  }

  enrich(schema, valueAt(annotations, namespace));
  visit("association", ({ end = [] }, byRole) => end.forEach((record) => enrich(record, valueAt(byRole, record.role))));
  visit("complexType", ({ property }, byName) => enrichAll(property, byName));
  visit("entityContainer", ({ associationSet = [], entitySet = [], functionImport = [] }, byName) => {
    enrichAll([...associationSet, ...entitySet, ...functionImport], byName);
    // Parameter names are unique only within their function, so the function's name goes in front:
    // parameter `p` of function `F` is looked up as "F/p".
    for (const { name, parameter } of functionImport) enrichAll(parameter, byName, `${name}/`);
  });
  visit("entityType", ({ property = [], navigationProperty = [] }, byName) => {
    enrichAll([...property, ...navigationProperty], byName);
  });
}

function enrichAll(records: NamedRecord[] = [], annotationsByName: unknown, prefix = ""): void {
  for (const record of records) enrich(record, valueAt(annotationsByName, prefix + record.name));
}

function enrich(record: MetadataRecord, annotations: unknown): void {
  // New members are collected first and assigned at the end, where they replace members of the
  // same name on the record. Annotations follow the extensions, and a value that is no map counts
  // as having none.
  const members: Record<string, unknown> = {};
  for (const { name, namespace, value } of record.extensions ?? []) {
    if (namespace === EXTENSION_NAMESPACE) members[`qel:${name}`] = value;
  }
  for (const [term, value] of Object.entries(isMap(annotations) ? annotations : {})) put(members, term, value);
  Object.assign(record, members);
}
