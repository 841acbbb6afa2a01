import {
  type Association,
  containersOf,
  type EntityType,
  findEntitySet,
  findNamed,
  findQualified,
  findStructuredType,
  lineageOf,
  type NavigationProperty,
  type Property,
  type ServiceMetadata,
  withoutKeyPredicate,
} from "./serviceMetadata";

/** What a URI addresses, as far as the URI and the metadata tell. */
export interface Resource {
  uri: string;
  /** "raw" is a `$count` or a `$value`. Whatever is not known to be something else counts as "entries". */
  kind: "entries" | "property" | "links" | "raw";
  /** The type of the entries, or the one that declares the property. */
  type: ValueType;
}

/** The type of a value in a payload. Without a name, or without metadata, it knows nothing of its members. */
export class ValueType {
  readonly name?: string;
  private readonly _oMetadata?: ServiceMetadata;
  private readonly _mMembers = new Map<string, ValueType>();
  private _aLineage?: EntityType[];

  constructor(metadata?: ServiceMetadata, name?: string) {
    this._oMetadata = metadata;
    this.name = name;
  }

  /** Returns the type that a payload states for a value, which may derive from this one. */
  refine(statedName: unknown): ValueType {
    if (typeof statedName !== "string" || statedName === this.name) return this;
    return new ValueType(this._oMetadata, statedName);
  }

  /** Lists the type's properties, including the inherited ones. */
  getProperties(): Property[] {
    return this._getLineage().flatMap((type) => type.property ?? []);
  }

  getNavigations(): NavigationProperty[] {
    return this._getLineage().flatMap((type) => type.navigationProperty ?? []);
  }

  getKeyNames(): string[] {
    return this._getLineage().flatMap((type) => type.key?.propertyRef.map(({ name }) => name) ?? []);
  }

  findAssociation(qualifiedName: string | undefined): Association | undefined {
    return findQualified(this._oMetadata, "association", qualifiedName);
  }

  findProperty(name: string): Property | undefined {
    return this._getLineage()
      .map((type) => findNamed(type.property, name))
      .find(Boolean);
  }

  findNavigation(name: string): NavigationProperty | undefined {
    return this._getLineage()
      .map((type) => findNamed(type.navigationProperty, name))
      .find(Boolean);
  }

  /** Returns the type of a property, or of the entries that a navigation property leads to. */
  member(name: string): ValueType {
    let type = this._mMembers.get(name);
    if (!type) {
      type = new ValueType(this._oMetadata, this.findProperty(name)?.type ?? this._getTargetName(name));
      this._mMembers.set(name, type);
    }
    return type;
  }

  private _getTargetName(name: string): string | undefined {
    const navigation = this.findNavigation(name);
    const ends = this.findAssociation(navigation?.relationship)?.end;
    return ends?.find((end) => end.role === navigation?.toRole)?.type;
  }

  private _getLineage(): EntityType[] {
    return (this._aLineage ??= lineageOf(this._oMetadata, findStructuredType(this._oMetadata, this.name)));
  }
}

export function findResource(uri: string, metadata?: ServiceMetadata): Resource {
  const segments = uri.split(/[?#]/, 1)[0].split("/").filter(Boolean).map(withoutKeyPredicate);
  const unknown = new ValueType(metadata);
  if (["$count", "$value"].includes(segments.at(-1) ?? "")) return { uri, kind: "raw", type: unknown };
  if (segments.includes("$links")) return { uri, kind: "links", type: unknown };

  // Nothing says where the service root ends, so the path starts at the first segment from which all of it resolves.
  for (const start of segments.keys()) {
    const found = followPath(segments.slice(start), metadata);
    if (found) return { uri, ...found };
  }
  return { uri, kind: "entries", type: unknown };
}

function followPath([first, ...rest]: string[], metadata?: ServiceMetadata): Omit<Resource, "uri"> | undefined {
  let type = new ValueType(metadata, findEntitySet(metadata, first)?.entityType ?? returnTypeOf(first, metadata));
  for (const [position, name] of rest.entries()) {
    if (position === rest.length - 1 && type.findProperty(name)) return { kind: "property", type };
    type = type.member(name);
  }
  return type.name ? { kind: "entries", type } : undefined;
}

function returnTypeOf(functionName: string, metadata?: ServiceMetadata): string | undefined {
  const imports = containersOf(metadata).map((container) => findNamed(container.functionImport, functionName));
  return imports.find(Boolean)?.returnType?.replace(/^Collection\((.*)\)$/, "$1");
}
