/*
 * Builds one JSON model out of a copy of the service metadata and its annotations, and answers
 * lookups from it. The constructor waits for the metadata, then for the annotations, and then
 * `_build` fills `oModel` and settles the promise; reading earlier throws in `_requireModel`. The
 * `getOData...` methods find records by name and pass them to `answer`, which returns either the
 * record or its path. `getMetaContext` chains these lookups to turn a data path into a meta model
 * path. Bindings are created on this model itself, and changing the data is refused.
 */
import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import { log } from "../../kit/log";
import { deepCopy } from "../../kit/objects";
import {
  type AssociationEnd,
  type AssociationSetEnd,
  type ComplexType,
  containersOf,
  type EntityContainer,
  type EntitySet,
  type EntityType,
  findNamed,
  findSchemaMember,
  indexOfNamed,
  isSchemaNamed,
  lineageOf,
  type NavigationProperty,
  type MetadataRecord,
  type Property,
  type SchemaMembers,
  schemasOf,
  type ServiceMetadata,
  splitQualifiedName,
  withoutKeyPredicate,
} from "../../platform/odata/serviceMetadata";
import BindingMode from "../BindingMode";
import ClientContextBinding from "../ClientContextBinding";
import ClientModel, { type ClientDataSource } from "../ClientModel";
import Context from "../Context";
import JSONListBinding from "../json/JSONListBinding";
import JSONModel from "../json/JSONModel";
import JSONPropertyBinding from "../json/JSONPropertyBinding";
import JSONTreeBinding from "../json/JSONTreeBinding";
import MetaModel from "../MetaModel";
import type { ListArguments, PathArguments, TreeArguments } from "../Model";
import { memberOf } from "../paths";
import { type Annotated, mergeAnnotations } from "./mergeAnnotations";
import type ODataAnnotations from "./ODataAnnotations";
import type ODataMetadata from "./ODataMetadata";

/** What a lookup returns: the record or null; asked for a path, the record's path in the model or nothing. */
type Lookup<Found extends MetadataRecord, AsPath> = AsPath extends true ? string | undefined : Annotated<Found> | null;

/** What the metadata and the annotations have in common. */
interface Loader {
  isLoaded(): boolean;
  isFailed(): boolean;
  attachLoaded(handler: () => void): unknown;
  attachFailed(handler: (event: Event<{ message: string }>) => void): unknown;
  detachLoaded(handler: () => void): unknown;
  detachFailed(handler: (event: Event<{ message: string }>) => void): unknown;
}

const COMPONENT = "qel.ui.model.odata.ODataMetaModel";

/**
 * A service's metadata, merged with its annotations, as a read-only model with one-time bindings. Get it from an OData
 * model's `getMetaModel`, and wait for `loaded()` before reading from it.
 */
@published
export default class ODataMetaModel
  extends declareClass(MetaModel, "qel.ui.model.odata.ODataMetaModel", { publicMethods: ["loaded"] })
  implements ClientDataSource
{
  /**
   * Undefined until the first build. A later load of a loader that had to be waited for replaces
   * it, so records fetched before then belong to the former copy.
   */
  oModel?: JSONModel<ServiceMetadata>;
  /**
   * Settles once, with the first build or failure; later builds replace `oModel` without touching
   * it.
   */
  oLoadedPromise: Promise<void>;
  private readonly _aDetachers: (() => void)[] = [];

  constructor(metadata: ODataMetadata, annotations?: ODataAnnotations | null) {
    super();
    this.sDefaultBindingMode = BindingMode.OneTime;
    this.mSupportedBindingModes = { OneTime: true };
    this.oLoadedPromise = new Promise((resolve, reject) => {
      const build = () => {
        // The build often runs inside a loader's event, where the promise would not notice an
        // exception, so it is turned into a rejection here.
        try {
          this._build(metadata, annotations);
          resolve();
        } catch (error) {
          reject(error);
        }
      };
      // One wait inside the other: the annotations are looked at only when the metadata is there.
      // Without annotations the build follows at once.
      this._whenLoaded(metadata, () => this._whenLoaded(annotations, build, reject), reject);
    });
    // The loaders report their failures themselves, so nobody has to wait on the promise.
    this.oLoadedPromise.catch(() => {});
  }

  loaded(): Promise<void> {
    // Hands out the original promise, so callers do see a rejection, although the constructor
    // swallows it on its own branch.
    return this.oLoadedPromise;
  }

  /** Returns the container that the service marks as its default one. */
  getODataEntityContainer<AsPath extends boolean = false>(asPath?: AsPath): Lookup<EntityContainer, AsPath> {
    const container = this._findContainer();
    return answer(container, pathOf(container), asPath);
  }

  getODataEntitySet<AsPath extends boolean = false>(name: string, asPath?: AsPath): Lookup<EntitySet, AsPath> {
    const container = this._findContainer();
    const index = indexOfNamed(container?.entitySet, name);
    // Entity sets carry no path lookup of their own here; it is put together from the container's
    // path and the index, as in `<container>/entitySet/2`. For an unknown name there is no record,
    // and `answer` drops the useless path.
    return answer(container?.entitySet?.[index], `${pathOf(container)}/entitySet/${index}`, asPath);
  }

  getODataEntityType<AsPath extends boolean = false>(
    qualifiedName: string,
    asPath?: AsPath,
  ): Lookup<EntityType, AsPath> {
    const type = this._findMember("entityType", qualifiedName);
    return answer(type, pathOf(type), asPath);
  }

  getODataComplexType<AsPath extends boolean = false>(
    qualifiedName: string,
    asPath?: AsPath,
  ): Lookup<ComplexType, AsPath> {
    const type = this._findMember("complexType", qualifiedName);
    return answer(type, pathOf(type), asPath);
  }

  /**
   * Follows names into complex types as far as they lead, and gives the last property found. The names that were
   * found are removed from the given list.
   */
  getODataProperty<AsPath extends boolean = false>(
    type: ComplexType | null | undefined,
    nameOrNames: string | string[],
    asPath?: AsPath,
  ): Lookup<Property, AsPath> {
    // A single name is wrapped in a new list, so only callers that pass a list can see which names
    // are left over.
    const names = Array.isArray(nameOrNames) ? nameOrNames : [nameOrNames];
    let property: Property | undefined;
    let path: string | undefined;
    let current = type;
    while (current) {
      // The property may be declared by a type that this one inherits from, so the owner is needed
      // for the path. When the names are used up, nothing matches and the loop ends.
      const owner = this._getLineage(current).find((candidate) => findNamed(candidate.property, names[0]));
      if (!owner?.property) break;
      // Removes the name from the caller's list. For `["Address", "Foo"]` with no `Foo` in the
      // address type, the result is the `Address` property and `["Foo"]` remains, which
      // `_findMetaPath` relies on.
      const index = indexOfNamed(owner.property, names.shift());
      property = owner.property[index];
      path = `${pathOf(owner)}/property/${index}`;
      // Goes on only if the property's type is a complex type. For one such as `Edm.String` no
      // schema member is found, and the loop stops.
      current = this._findMember("complexType", property.type);
    }
    return answer(property, path, asPath);
  }

  /** Returns the end of the association that a navigation property leads to. */
  getODataAssociationEnd(entityType: EntityType | null | undefined, name: string): Lookup<AssociationEnd, false> {
    const navigation = this._findNavigation(entityType, name);
    const association = navigation && this._findMember("association", navigation.relationship);
    // An association has two ends; the navigation property's `toRole` tells which one is the
    // target. This end gives the type and multiplicity, the one from `getODataAssociationSetEnd`
    // the entity set.
    return answer(association?.end?.find(({ role }) => role === navigation?.toRole));
  }

  /** Returns the end that names the entity set which a navigation property leads to. */
  getODataAssociationSetEnd(entityType: EntityType | null | undefined, name: string): Lookup<AssociationSetEnd, false> {
    const sets = this._findContainer()?.associationSet;
    const navigation = this._findNavigation(entityType, name);
    // Association sets refer to their association by the same qualified name that the navigation
    // property has as its `relationship`, so the texts are compared directly.
    const set = navigation && sets?.find(({ association }) => association === navigation.relationship);
    return answer(set?.end?.find(({ role }) => role === navigation?.toRole));
  }

  /**
   * Returns the context of the entity type or property that an absolute data path leads to. Throws when it leads
   * nowhere.
   */
  getMetaContext(path: string | null | undefined): Context | null {
    if (!path) return null;
    // `/ProductSet(1)/ToSupplier/Name` gives an empty root, the set segment `ProductSet(1)`, and
    // `ToSupplier` and `Name` as the rest. A relative path shows by its root not being empty.
    const [root, setSegment = "", ...segments] = path.split("/");
    if (root !== "") throw new Error(`Not an absolute path: ${path}`);
    const entitySet = this.getODataEntitySet(withoutKeyPredicate(setSegment));
    if (!entitySet) throw new Error(`Entity set not found: ${setSegment}`);

    const metaPath = this._findMetaPath(entitySet.entityType, segments);
    return metaPath ? this.createBindingContext(metaPath) : null;
  }

  override getProperty(path?: string, start?: unknown): unknown {
    return this._getObject(path, start);
  }

  /** Returns the value at a path, starting from a context or from a record. */
  _getObject(path?: string, start?: unknown): unknown {
    // A plain record is walked directly, without `resolve`, which can only work with a context.
    const isRecord = start && !(start instanceof Context);
    const resolved = isRecord ? (path ?? "") : this.resolve(path ?? "", start instanceof Context ? start : undefined);
    if (resolved === undefined) {
      log.error("Invalid relative path w/o context", path, COMPONENT);
      return null;
    }

    const isAbsolute = resolved.startsWith("/");
    const relativePath = isAbsolute ? resolved.slice(1) : resolved;
    // An absolute path starts at the root of the data even when a record was given.
    let node = isAbsolute ? this._requireModel().getData() : start;
    // Splitting an empty text would give one empty segment, so it is skipped; the path `/` thus
    // returns the whole metadata.
    for (const segment of relativePath ? relativePath.split("/") : []) {
      // If `a` is missing in `a/b/c`, the walk warns about `b` and returns undefined. A missing
      // last segment returns undefined without a warning.
      if (!node) {
        warnOfInvalidPart(segment, path, start);
        break;
      }
      node = memberOf(node, segment);
    }
    return node;
  }

  override isList(path: string, context?: Context | null): boolean {
    return this._requireModel().isList(path, context);
  }

  override createBindingContext(...args: Parameters<ClientModel["createBindingContext"]>): Context | null {
    // This class is not a `ClientModel`, so it borrows the method and runs it on itself.
    return ClientModel.prototype.createBindingContext.apply(this, args);
  }

  override bindContext(...args: PathArguments): ClientContextBinding {
    return new ClientContextBinding(this, ...args);
  }

  override bindProperty(...args: PathArguments): JSONPropertyBinding {
    return new JSONPropertyBinding(this, ...args);
  }

  override bindList(...args: ListArguments): JSONListBinding {
    return new JSONListBinding(this, ...args);
  }

  override bindTree(...args: TreeArguments): JSONTreeBinding {
    return new JSONTreeBinding(this, ...args);
  }

  override refresh(): never {
    throw new Error("Unsupported operation: ODataMetaModel#refresh");
  }

  setProperty(): never {
    throw new Error("Unsupported operation: ODataMetaModel#setProperty");
  }

  override setLegacySyntax(legacy: boolean): void {
    if (legacy) throw new Error("Legacy syntax not supported by ODataMetaModel");
  }

  /** Lets go of the metadata, which other models may share. */
  override destroy(): void {
    // Detached first, so that a late load cannot build a new model after this. A promise that is
    // still waiting then stays pending.
    for (const detach of this._aDetachers.splice(0)) detach();
    this.oModel?.destroy();
    super.destroy();
  }

  /** Runs `proceed` once a loader has its document. If it had to wait, it also runs after each later load. */
  private _whenLoaded(loader: Loader | null | undefined, proceed: () => void, fail: (error: Error) => void): void {
    // A loader that is absent or ready gets no listeners, so its later loads do not cause a new
    // build.
    if (!loader || loader.isLoaded()) return proceed();
    // This failure has already been reported, so waiting for another event could leave the promise
    // pending for good.
    if (loader.isFailed()) return fail(new Error("Error loading meta model"));

    const onFailed = (event: Event<{ message: string }>) =>
      fail(new Error(`Error loading meta model: ${event.getParameter("message")}`));
    loader.attachLoaded(proceed);
    loader.attachFailed(onFailed);
    this._aDetachers.push(() => {
      loader.detachLoaded(proceed);
      loader.detachFailed(onFailed);
    });
  }

  private _build(metadata: ODataMetadata, annotations?: ODataAnnotations | null): void {
    // `mergeAnnotations` writes into the data, and the metadata object is shared, so it works on a
    // copy.
    const data = deepCopy(metadata.getServiceMetadata());
    if (!data) throw new Error("Error loading meta model");
    // Missing annotations count as empty, which leaves the plain metadata.
    mergeAnnotations(data, annotations?.getAnnotationsData() ?? {});
    this.oModel = new JSONModel(data);
    this.oModel.setDefaultBindingMode(BindingMode.OneTime);
  }

  private _requireModel(): JSONModel<ServiceMetadata> {
    if (!this.oModel) throw new Error("The meta model is not loaded yet");
    return this.oModel;
  }

  private _findContainer(): EntityContainer | undefined {
    return containersOf(this._requireModel().getData()).find(
      (container) => container.isDefaultEntityContainer === "true",
    );
  }

  private _getLineage(type: EntityType | null | undefined): EntityType[] {
    return lineageOf(this.oModel?.getData(), type ?? undefined);
  }

  private _findNavigation(type: EntityType | null | undefined, name: string): NavigationProperty | undefined {
    // The first type in the lineage that has the name wins.
    return this._getLineage(type)
      .map((owner) => findNamed(owner.navigationProperty, name))
      .find(Boolean);
  }

  /** Finds a schema member by its qualified name, in the first schema with that namespace only. */
  private _findMember<Kind extends keyof SchemaMembers>(
    kind: Kind,
    qualifiedName?: string,
  ): SchemaMembers[Kind] | undefined {
    const data = this._requireModel().getData();
    // `NS.Product` is taken apart into the name `Product` and the namespace `NS`.
    const [name, namespace] = splitQualifiedName(qualifiedName ?? "");
    const first = schemasOf(data).find((schema) => isSchemaNamed(schema, namespace));
    // Compares by identity, so a second schema with the same namespace is not searched. Without a
    // matching schema `first` is undefined, which equals no schema, and nothing is found.
    return findSchemaMember(data, kind, name, (schema) => schema === first)?.record;
  }

  /** Follows navigation properties from an entity type; whatever comes after them must name a property. */
  private _findMetaPath(typeName: string, segments: string[]): string | undefined {
    // Ends the recursion: the path stopped at an entity, so its type is the answer.
    if (segments.length === 0) return this.getODataEntityType(typeName, true);
    const [segment, ...rest] = segments;
    const entityType = this.getODataEntityType(typeName);
    const end = this.getODataAssociationEnd(entityType, withoutKeyPredicate(segment));
    // A key predicate selects one of many entities, so it is rejected where there is exactly one.
    if (end?.multiplicity === "1" && segment.includes("(")) throw new Error(`Multiplicity is 1: ${segment}`);
    // Continues from the target type with the remaining segments; `ToSupplier` and `Name` become
    // just `Name` on the supplier's type.
    if (end) return this._findMetaPath(end.type, rest);

    // Must run before the check below, as it removes the names it could follow. Whatever is left
    // in `segments` was not found.
    const path = this.getODataProperty(entityType, segments, true);
    if (segments.length > 0) throw new Error(`Property not found: ${segments.join("/")}`);
    return path;
  }
}

function answer<Found extends MetadataRecord, AsPath extends boolean = false>(
  record: Found | undefined,
  path?: string,
  asPath?: AsPath,
): Lookup<Found, AsPath> {
  // A path counts only together with a record, since callers build it before knowing whether there
  // is one. Nothing found means undefined for a path but null for a record.
  return (asPath ? record && path : (record ?? null)) as Lookup<Found, AsPath>;
}

function pathOf(member: (MetadataRecord & { $path?: string }) | undefined): string | undefined {
  return member?.$path;
}

function warnOfInvalidPart(segment: string, path: string | undefined, start: unknown): void {
  // Checked first, so that the context is not turned into text for a message nobody gets.
  if (!log.isLoggable(log.Level.WARNING)) return;
  log.warning(`Invalid part: ${segment}`, `path: ${path}, context: ${String(start)}`, COMPONENT);
}
