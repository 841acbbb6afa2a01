/*
 * Turns one XML annotation document into a map of annotations by target and term, with the help of
 * the service's metadata. The aliases from the document's references must come first, since terms,
 * targets and values are all resolved through them. Term definitions and the metadata's property
 * types follow, then the Annotations elements in document order. A target that is not a type's
 * member also starts a search for navigation properties that paths lead over, which fills
 * "expand".
 */
import { getOwn } from "../../../kit/objects";
import {
  containersOf,
  findNamed,
  type ServiceMetadata,
  splitQualifiedName,
} from "../../../platform/odata/serviceMetadata";
import {
  addEdmTypes,
  collectPropertiesMetadata,
  findEdmType,
  isNavigationProperty,
  type PropertyTypes,
  type SchemaInfo,
} from "./edmTypes";
import { type AnnotationMap, type AnnotationValue, ensureMap, put, type ServiceAnnotations, valueAt } from "./maps";
import { attributeOf, type Selector } from "./selection";
import { type Aliases, replaceWithAlias, ValueReader } from "./valueReader";

/** The paths of one Annotations element that may lead over a navigation property. */
interface LongPaths {
  target: string;
  inAttributes: string[];
  inElements: string[];
}

/** Fills the two maps from the references of a document. Of several includes in a reference, the first counts. */
export function readReferences(selector: Selector, references: AnnotationMap, aliases: Aliases): void {
  for (const reference of selector.select("//edmx:Reference")) {
    for (const include of selector.select("./edmx:Include[1]", reference)) {
      const namespace = attributeOf(include, "Namespace");
      // Without an Alias, the namespace stands for itself. An include without a Namespace is left
      // out.
      if (namespace) put(aliases, include.getAttribute("Alias") || namespace, namespace);
    }
    for (const include of selector.select("./edmx:IncludeAnnotations", reference)) {
      const target = include.getAttribute("TargetNamespace");
      const terms = target ? ensureMap(references, target) : references;
      put(terms, attributeOf(include, "TermNamespace"), attributeOf(reference, "Uri"));
    }
  }
}

/** Reads one annotation document against the metadata of its service. An instance serves for one `parse`. */
export class DocumentParser {
  private readonly _oSelector: Selector;
  private readonly _oMetadata?: ServiceMetadata;
  /**
   * The result and the value reader hold this same object, so it must be filled in place and not
   * replaced.
   */
  private readonly _mAliases: Aliases = {};
  private readonly _oResult: ServiceAnnotations = { annotationReferences: {}, aliasDefinitions: this._mAliases };
  private readonly _oValues: ValueReader;
  private readonly _oExpandedTargets = new Set<string>();
  private _oSchema: SchemaInfo = {};
  private _mTypes: PropertyTypes = {};
  private _aLongPaths?: LongPaths[];

  constructor(selector: Selector, metadata: ServiceMetadata | undefined) {
    this._oSelector = selector;
    this._oMetadata = metadata;
    this._oValues = new ValueReader(selector, this._mAliases);
  }

  parse(): ServiceAnnotations {
    const schema = this._oSelector.select("//d:Schema").at(-1);
    this._oSchema = { Alias: schema?.getAttribute("Alias"), Namespace: schema?.getAttribute("Namespace") };
    readReferences(this._oSelector, this._oResult.annotationReferences, this._mAliases);
    this._readTermDefinitions();

    const { types, extensions } = collectPropertiesMetadata(this._oMetadata);
    this._mTypes = types;
    if (extensions) this._oResult.propertyExtensions = extensions;

    for (const element of this._oSelector.select("//d:Annotations[@Target][node()]")) this._readAnnotations(element);
    return this._oResult;
  }

  private _readTermDefinitions(): void {
    const prefix = this._oSchema.Alias ?? this._oSchema.Namespace;
    for (const term of this._oSelector.select("//d:Term")) {
      const type = replaceWithAlias(attributeOf(term, "Type"), this._mAliases);
      put(ensureMap(this._oResult, "termDefinitions"), `@${prefix}.${attributeOf(term, "Name")}`, type);
    }
  }

  private _readAnnotations(element: Element): void {
    const writtenTarget = attributeOf(element, "Target");
    const [owner, member] = splitTarget(this._resolveTarget(writtenTarget));
    const annotations = this._readTerms(element);

    // A type's member, such as "ns.Product/Name", ends here: its values get no EdmType and start
    // no search for expansions. A container's member goes on and is stored under
    // "EntityContainer".
    if (member && !this._isContainer(owner)) {
      const terms = ensureMap(this._oResult, "propertyAnnotations", owner, member);
      for (const [term, value] of annotations) put(terms, term, value);
      return;
    }

    const parent = member ? ensureMap(this._oResult, "EntityContainer", owner) : ensureMap(this._oResult, owner);
    for (const [term, value] of annotations) {
      addEdmTypes(value, (path) => findEdmType(path, this._mTypes, owner, this._oSchema));
      put(member ? ensureMap(parent, member) : parent, term, value);
    }
    this._findExpansions(owner, splitTarget(writtenTarget)[0]);
  }

  private _readTerms(element: Element): [term: string, value: AnnotationValue][] {
    return this._oSelector.select("./d:Annotation", element).map((annotation) => {
      const term = replaceWithAlias(attributeOf(annotation, "Term"), this._mAliases);
      // A Qualifier on the Annotations element goes before the annotation's own. With "Tablet",
      // the term "ns.Label" becomes "ns.Label#Tablet".
      const qualifier = element.getAttribute("Qualifier") || annotation.getAttribute("Qualifier");
      return [qualifier ? `${term}#${qualifier}` : term, this._oValues.readValue(annotation)];
    });
  }

  private _resolveTarget(target: string): string {
    // Only the part before the first dot is looked up. With "a" for "my.ns", "a.Product/Name"
    // becomes "my.ns.Product/Name"; an unknown prefix stays.
    const [prefix] = target.split(".", 1);
    return (getOwn(this._mAliases, prefix) ?? prefix) + target.slice(prefix.length);
  }

  /** Tells whether a name is that of an entity container, whatever its namespace. */
  private _isContainer(qualifiedName: string): boolean {
    return !!findNamed(containersOf(this._oMetadata), splitQualifiedName(qualifiedName)[0]);
  }

  /**
   * Notes the navigation properties of a type that paths lead over, in all Annotations elements whose target contains
   * the type's name as the document writes it. A second search for the same name could find nothing new.
   */
  private _findExpansions(typeName: string, writtenName: string): void {
    if (this._oExpandedTargets.has(writtenName)) return;
    this._oExpandedTargets.add(writtenName);

    // The paths are gathered at the first search and then reused. Their targets are unresolved, so
    // they are compared with the written name.
    const related = (this._aLongPaths ??= this._collectLongPaths()).filter(({ target }) =>
      target.includes(writtenName),
    );
    // Drops a path that has property annotations of its own under this type. Only elements read so
    // far count, so document order matters.
    const isOpen = (path: string) => !valueAt(this._oResult, "propertyAnnotations", typeName, path);
    const inAttributes = related.flatMap((paths) => paths.inAttributes).filter(isOpen);
    const inElements = related.flatMap((paths) => paths.inElements).filter(isOpen);

    // A path from a Path element creates the type's entry even if no navigation property is found;
    // paths from attributes alone do not.
    if (inElements.length > 0) ensureMap(this._oResult, "expand", typeName);
    for (const path of [...inAttributes, ...inElements]) {
      const [name] = path.split("/", 1);
      if (!isNavigationProperty(typeName, name, this._oMetadata)) continue;
      put(ensureMap(this._oResult, "expand", typeName), name, name);
    }
  }

  private _collectLongPaths(): LongPaths[] {
    const selector = this._oSelector;
    // The PropertyValue's own Path must have a slash. The Path attributes of the elements inside
    // it then count too, with or without one.
    const holders = ".//d:PropertyValue[contains(@Path, '/')]/descendant-or-self::*[@Path]";
    return selector
      .select("//d:Annotations")
      .map((element) => ({
        target: attributeOf(element, "Target"),
        inAttributes: selector.select(holders, element).map((holder) => attributeOf(holder, "Path")),
        inElements: selector.select(".//d:Path[contains(., '/')]", element).map((path) => selector.textOf(path)),
      }))
      .filter(({ inAttributes, inElements }) => inAttributes.length + inElements.length > 0);
  }
}

function splitTarget(target: string): [owner: string, member?: string] {
  // Only the first slash divides: "ns.T/a/b" gives "ns.T" and "a/b". A text that begins with a
  // slash or has none stays whole.
  const slash = target.indexOf("/");
  return slash > 0 ? [target.slice(0, slash), target.slice(slash + 1)] : [target];
}
