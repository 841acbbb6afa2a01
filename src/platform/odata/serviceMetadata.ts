/** An attribute in a namespace that the protocol does not define. */
export interface Extension {
  name: string;
  namespace: string;
  value: string;
}

/**
 * An element of the metadata document. Its attributes and children are members whose names begin in lower case, also
 * those that the types below leave out. Attribute values stay texts.
 */
export interface MetadataRecord {
  extensions?: Extension[];
}

export interface NamedRecord extends MetadataRecord {
  name: string;
}

export interface ServiceMetadata extends MetadataRecord {
  version?: string;
  dataServices?: MetadataRecord & { schema?: Schema[] };
}

export interface Schema extends MetadataRecord {
  namespace: string;
  alias?: string;
  entityType?: EntityType[];
  complexType?: ComplexType[];
  association?: Association[];
  entityContainer?: EntityContainer[];
  annotations?: AnnotationTarget[];
}

/** A record that others refer to by a qualified name. */
export interface SchemaMember extends NamedRecord {
  /** The schema's namespace, once a lookup of `ODataMetadata` has returned the record. */
  namespace?: string;
}

/** The records in each list of a schema. */
export interface SchemaMembers {
  entityType: EntityType;
  complexType: ComplexType;
  association: Association;
  entityContainer: EntityContainer;
}

export interface ComplexType extends SchemaMember {
  baseType?: string;
  property?: Property[];
}

export interface EntityType extends ComplexType {
  key?: MetadataRecord & { propertyRef: NamedRecord[] };
  navigationProperty?: NavigationProperty[];
  hasStream?: string;
  /** The qualified name, once a lookup of `ODataMetadata` has reached the type by a path. */
  entityType?: string;
}

export interface Property extends NamedRecord {
  type: string;
  nullable?: string;
  maxLength?: string;
  precision?: string;
  scale?: string;
  fC_TargetPath?: string;
  fC_NsUri?: string;
  fC_KeepInContent?: string;
}

export interface NavigationProperty extends NamedRecord {
  relationship: string;
  fromRole?: string;
  toRole: string;
}

export interface Association extends SchemaMember {
  end?: AssociationEnd[];
  referentialConstraint?: { principal: ConstraintEnd; dependent: ConstraintEnd };
}

/** The key of the principal, or the properties of the dependent that hold it. */
export interface ConstraintEnd extends MetadataRecord {
  role: string;
  propertyRef: NamedRecord[];
}

export interface AssociationEnd extends MetadataRecord {
  type: string;
  role: string;
  multiplicity: string;
}

export interface EntityContainer extends SchemaMember {
  isDefaultEntityContainer?: string;
  entitySet?: EntitySet[];
  associationSet?: AssociationSet[];
  functionImport?: FunctionImport[];
}

export interface EntitySet extends NamedRecord {
  entityType: string;
}

export interface AssociationSet extends NamedRecord {
  association: string;
  end?: AssociationSetEnd[];
}

export interface AssociationSetEnd extends MetadataRecord {
  role: string;
  entitySet: string;
}

export interface FunctionImport extends NamedRecord {
  httpMethod?: string;
  entitySet?: string;
  returnType?: string;
  parameter?: FunctionParameter[];
}

export interface FunctionParameter extends NamedRecord {
  type: string;
  mode?: string;
}

export interface AnnotationTarget extends MetadataRecord {
  target: string;
  qualifier?: string;
  annotation?: Annotation[];
}

export interface Annotation extends MetadataRecord {
  term: string;
}

const nameIndexes = new WeakMap<readonly NamedRecord[], { length: number; positions: Map<string, number> }>();

/** Returns the position of the first record of that name, or -1. A list is walked once, not at every lookup. */
export function indexOfNamed(list: readonly NamedRecord[] | undefined, name: string | undefined): number {
  if (!list || name === undefined) return -1;
  let index = nameIndexes.get(list);
  if (index?.length !== list.length) {
    const lastToFirst = list.map((record, position) => [record.name, position] as const).reverse();
    nameIndexes.set(list, (index = { length: list.length, positions: new Map(lastToFirst) }));
  }
  return index.positions.get(name) ?? -1;
}

export function findNamed<Named extends NamedRecord>(
  list: readonly Named[] | undefined,
  name: string | undefined,
): Named | undefined {
  const position = indexOfNamed(list, name);
  return position < 0 ? undefined : list?.[position];
}

export function schemasOf(metadata: ServiceMetadata | undefined): Schema[] {
  return metadata?.dataServices?.schema ?? [];
}

export function containersOf(metadata: ServiceMetadata | undefined): EntityContainer[] {
  return schemasOf(metadata).flatMap((schema) => schema.entityContainer ?? []);
}

export function findEntitySet(metadata: ServiceMetadata | undefined, name: string): EntitySet | undefined {
  return containersOf(metadata)
    .map((container) => findNamed(container.entitySet, name))
    .find(Boolean);
}

/** Returns the first record of a kind and name in the schemas that `isWanted` accepts. */
export function findSchemaMember<Kind extends keyof SchemaMembers>(
  metadata: ServiceMetadata | undefined,
  kind: Kind,
  name: string,
  isWanted: (schema: Schema) => boolean,
): { record: SchemaMembers[Kind]; schema: Schema } | undefined {
  for (const schema of schemasOf(metadata).filter(isWanted)) {
    const lists: { [List in keyof SchemaMembers]?: SchemaMembers[List][] } = schema;
    const record = findNamed(lists[kind], name);
    if (record) return { record, schema };
  }
  return undefined;
}

/**
 * Tells whether the part of a qualified name before its last dot names this schema, by its namespace or by its alias.
 */
export function isSchemaNamed({ namespace, alias }: Schema, qualifier: string): boolean {
  return qualifier === namespace || qualifier === alias;
}

export function findQualified<Kind extends keyof SchemaMembers>(
  metadata: ServiceMetadata | undefined,
  kind: Kind,
  qualifiedName = "",
): SchemaMembers[Kind] | undefined {
  const [name, qualifier] = splitQualifiedName(qualifiedName);
  return findSchemaMember(metadata, kind, name, (schema) => isSchemaNamed(schema, qualifier))?.record;
}

export function findStructuredType(metadata: ServiceMetadata | undefined, name?: string): EntityType | undefined {
  return findQualified(metadata, "entityType", name) ?? findQualified(metadata, "complexType", name);
}

/** Lists a type's record, followed by those of its base types. */
export function lineageOf(metadata: ServiceMetadata | undefined, type: EntityType | undefined): EntityType[] {
  const lineage: EntityType[] = [];
  while (type && !lineage.includes(type)) {
    lineage.push(type);
    type = type.baseType ? findStructuredType(metadata, type.baseType) : undefined;
  }
  return lineage;
}

export function splitQualifiedName(qualifiedName: string): [name: string, namespace: string] {
  const dot = qualifiedName.lastIndexOf(".");
  return [qualifiedName.slice(dot + 1), qualifiedName.slice(0, Math.max(dot, 0))];
}

/** Cuts the key off a path segment: "Products(1)" becomes "Products". */
export function withoutKeyPredicate(segment: string): string {
  return segment.split("(", 1)[0];
}
