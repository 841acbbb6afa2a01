/** A property of the listed entities. Each becomes a column of the suggestions. */
export interface ValueListParameter {
  listProperty: string;
  /** Its counterpart in the entity that is being edited; none for a column that is only shown. */
  localProperty?: string;
  /** Whether the local value restricts the list. */
  isInput: boolean;
  /** Whether the chosen entry's value is written back. */
  isOutput: boolean;
}

/** The entities from which the value of a property may be chosen. */
export interface ValueList {
  /** The absolute path of their entity set. */
  path: string;
  /** Their property that holds the value itself. */
  keyProperty: string;
  parameters: ValueListParameter[];
}

interface ParameterRecord {
  RecordType?: string;
  LocalDataProperty?: { PropertyPath?: string };
  ValueListProperty?: { String?: string };
}

interface ValueListRecord {
  CollectionPath?: { String?: string };
  Parameters?: ParameterRecord[];
}

/** A property in the meta model, which holds its annotations under their terms. */
export interface MetaProperty {
  name: string;
  [term: string]: unknown;
}

function readParameter({
  RecordType = "",
  LocalDataProperty,
  ValueListProperty,
}: ParameterRecord): ValueListParameter[] {
  if (!ValueListProperty?.String) return [];
  return [
    {
      listProperty: ValueListProperty.String,
      localProperty: LocalDataProperty?.PropertyPath,
      isInput: /In(?:Out)?$/.test(RecordType),
      isOutput: RecordType.endsWith("Out"),
    },
  ];
}

/**
 * Reads the term `ValueList`, of whatever namespace. Its record has a `CollectionPath` and `Parameters`; each of those
 * pairs a `LocalDataProperty` with a `ValueListProperty`, and has a type that ends in "In", "Out" or "InOut" unless it
 * is only shown. One of them must name the annotated property itself.
 */
export function readValueList(property: MetaProperty): ValueList | undefined {
  const term = Object.keys(property).find((key) => key.endsWith(".ValueList"));
  if (!term) return undefined;
  const { CollectionPath, Parameters } = property[term] as ValueListRecord;
  const parameters = Array.isArray(Parameters) ? Parameters.flatMap(readParameter) : [];
  const key = parameters.find(({ localProperty }) => localProperty === property.name);
  if (!CollectionPath?.String || !key) return undefined;
  return { path: `/${CollectionPath.String}`, keyProperty: key.listProperty, parameters };
}
