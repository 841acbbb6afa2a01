import { getOwn, isObject } from "../../kit/objects";
import { type EntityType, findEntitySet, findNamed, type Property } from "../../platform/odata/serviceMetadata";
import { EXTENSION_NAMESPACE } from "../odata/namespace";
import type ODataMetadata from "../odata/ODataMetadata";
import { memberOf } from "../paths";

/** The attributes, in the framework's extension namespace, by which metadata describes a property of a query. */
type Attribute =
  // "dimension" or "measure". An entity set that has either is a query result.
  | "aggregation-role"
  // On a dimension: the property that holds the names of its members.
  | "text"
  // On another property: the dimension that it describes.
  | "attribute-for"
  // On a measure: the property that holds its unit or currency.
  | "unit"
  | "label"
  | "heading"
  | "quickinfo"
  // Both are on unless they are "false".
  | "filterable"
  | "sortable";

export interface Dimension {
  name: string;
  textProperty?: string;
}

export interface Measure {
  name: string;
  unitProperty?: string;
}

export interface QueryModelSettings {
  /**
   * JSON that adds to or replaces the attributes of the metadata, by entity set and property:
   * `{ "Sales": { "Revenue": { "aggregation-role": "measure", "unit": "Currency" } } }`.
   */
  sAnnotationJSONDoc?: string | null;
}

/** The properties of a query result. */
class QueryEntityType {
  private readonly _oType: EntityType;
  private readonly _oOverrides: unknown;

  constructor(type: EntityType, overrides: unknown) {
    this._oType = type;
    this._oOverrides = overrides;
  }

  getTypeDescription(): EntityType {
    return this._oType;
  }

  findPropertyByName(name: string): Property | undefined {
    return findNamed(this._oType.property, name);
  }

  getPropertyNames(): string[] {
    return this._oType.property?.map(({ name }) => name) ?? [];
  }

  getFilterablePropertyNames(): string[] {
    return this.getPropertyNames().filter((name) => this.getAttribute(name, "filterable") !== "false");
  }

  getSortablePropertyNames(): string[] {
    return this.getPropertyNames().filter((name) => this.getAttribute(name, "sortable") !== "false");
  }

  /** Returns the label of a property, or else its name. */
  getLabelOfProperty(name: string): string {
    return this.getAttribute(name, "label") ?? name;
  }

  /** Returns the column heading of a property, or else its label. */
  getHeadingOfProperty(name: string): string {
    return this.getAttribute(name, "heading") ?? this.getLabelOfProperty(name);
  }

  /** Returns the tooltip of a property, or else its label. */
  getQuickInfoOfProperty(name: string): string {
    return this.getAttribute(name, "quickinfo") ?? this.getLabelOfProperty(name);
  }

  getAttribute(propertyName: string, attribute: Attribute): string | undefined {
    const override = memberOf(memberOf(this._oOverrides, propertyName), attribute);
    if (override != null) return String(override);
    const { extensions } = this.findPropertyByName(propertyName) ?? {};
    return extensions?.find(({ name, namespace }) => name === attribute && namespace === EXTENSION_NAMESPACE)?.value;
  }
}

/** An entity set whose service aggregates the measures over the dimensions that `$select` leaves out. */
class QueryResult {
  private readonly _oEntityType: QueryEntityType;
  private readonly _aDimensions: Dimension[];
  private readonly _aMeasures: Measure[];

  constructor(type: QueryEntityType) {
    const withRole = (role: string) =>
      type.getPropertyNames().filter((name) => type.getAttribute(name, "aggregation-role") === role);
    this._oEntityType = type;
    this._aDimensions = withRole("dimension").map((name) => ({ name, textProperty: type.getAttribute(name, "text") }));
    this._aMeasures = withRole("measure").map((name) => ({ name, unitProperty: type.getAttribute(name, "unit") }));
  }

  getEntityType(): QueryEntityType {
    return this._oEntityType;
  }

  getAllDimensionNames(): string[] {
    return this._aDimensions.map(({ name }) => name);
  }

  getAllMeasureNames(): string[] {
    return this._aMeasures.map(({ name }) => name);
  }

  /** Finds the dimension of that name, or the one whose text or attribute the property is. */
  findDimensionByPropertyName(name: string): Dimension | undefined {
    const described = this._oEntityType.getAttribute(name, "attribute-for");
    const find = (test: (dimension: Dimension) => boolean) => this._aDimensions.find(test);
    return (
      findNamed(this._aDimensions, name) ??
      find((dimension) => dimension.textProperty === name || dimension.name === described)
    );
  }

  findMeasureByName(name: string): Measure | undefined {
    return findNamed(this._aMeasures, name);
  }
}

/** Tells a query model where its metadata comes from. */
class ReferenceByModel {
  readonly oModel: { oMetadata: ODataMetadata };

  constructor(model: { oMetadata: ODataMetadata }) {
    this.oModel = model;
  }
}

/** What a service's metadata says about its analytical queries. */
class Model {
  static readonly ReferenceByModel = ReferenceByModel;

  private readonly _oMetadata: ODataMetadata;
  private readonly _mOverrides: Record<string, unknown>;
  private readonly _mResults = new Map<string, QueryResult | undefined>();

  /** Creates the query model. Throws while the metadata is not loaded, and for a document that is no JSON object. */
  constructor(reference: ReferenceByModel, settings?: QueryModelSettings) {
    this._oMetadata = reference.oModel.oMetadata;
    if (!this._oMetadata.isLoaded()) throw new Error("The service metadata is not loaded");
    const overrides: unknown = JSON.parse(settings?.sAnnotationJSONDoc || "{}");
    if (!isObject(overrides)) throw new Error("The annotation document is not a JSON object");
    this._mOverrides = overrides;
  }

  findQueryResultByName(entitySet: string): QueryResult | undefined {
    if (!this._mResults.has(entitySet)) this._mResults.set(entitySet, this._readQueryResult(entitySet));
    return this._mResults.get(entitySet);
  }

  private _readQueryResult(entitySet: string): QueryResult | undefined {
    const set = findEntitySet(this._oMetadata.getServiceMetadata(), entitySet);
    const type = set && this._oMetadata._getEntityTypeByName(set.entityType);
    if (!type) return undefined;
    const result = new QueryResult(new QueryEntityType(type, getOwn(this._mOverrides, entitySet)));
    return result.getAllDimensionNames().length + result.getAllMeasureNames().length > 0 ? result : undefined;
  }
}

export type { Model as AnalyticalQueryModel, QueryResult };

export default { Model };
