/*
 * Walks an XML definition depth first and returns its content as one flat list in document order,
 * in which strings of HTML alternate freely with created objects. HTML elements are written out
 * piece by piece, while other elements are collected in an `ObjectDraft`, whose child elements run
 * through the same creation methods. Nested objects therefore exist before their parent does. The
 * list grows on the instance, so a reader serves a single `read`.
 */
import type ManagedObject from "../../base/ManagedObject";
import type { AggregationInfo } from "../../base/ManagedObjectMetadata";
import { getCore } from "../../kit/core";
import { isElement } from "../../kit/dom";
import { encodeHTML } from "../../kit/encoders";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { getOwn } from "../../kit/objects";
import extensionpoint from "../component/ExtensionPoint";
import type { ParsedContent } from "../mvc/contentLayout";
import { PRESERVE_ATTRIBUTE } from "../rendering/preserveArea";
import { requireClass } from "../runtime/lazyStubs";
import { type DeclarableClass, ObjectDraft, type Reading, refuseText, type Scope } from "./objectDraft";
import { CUSTOM_DATA_NAMESPACE, isCoreElement, isHtml, localName } from "./xmlNodes";

/** The view or fragment for which a definition is read. */
export interface Host extends ManagedObject {
  /**
   * Prefixes the ids found in the definition. Sub views are handed the same scope, so ids inside
   * nested HTML get the same prefix.
   */
  _oContainingView: Scope;
  /** Whether the definition's root element is itself content. */
  isSubView(): boolean;
  /** Whether HTML is to become sub views instead of text, for a host that renders nothing itself. */
  _bWantsObjectsOnly?: boolean;
  /** For a sub view: the view or fragment whose definition holds its HTML. */
  _oDeclaredIn?: ManagedObject;
}

/** One pass over an XML definition. */
export class XMLReader {
  private readonly result: ParsedContent = [];
  /**
   * A snapshot: a library loaded during the parse is not matched by its second namespace or its
   * tag names.
   */
  private readonly libraries = Object.values(getCore().getLoadedLibraries());
  private readonly reading: Reading;

  constructor(
    private readonly host: Host,
    declared: ManagedObject[],
  ) {
    // `declared` stays the caller's own array, so entries added before an error are still within
    // the caller's reach.
    this.reading = { scope: host._oContainingView, origin: host.toString(), declared };
  }

  read(root: Element): ParsedContent {
    // A sub view's root is an HTML element that must be rendered itself. Otherwise the root is
    // only a wrapper, and its attributes are not read here.
    if (this.host.isSubView()) this.parseNode(root, true);
    else this.parseChildren(root);
    return this.result;
  }

  private parseChildren(parent: Node): void {
    // `childNodes` is a live list, so a copy keeps the walk steady should a node move meanwhile.
    for (const child of Array.from(parent.childNodes)) this.parseNode(child);
  }

  private parseNode(node: Node, isRoot = false): void {
    if (!isElement(node)) {
      // Comments and CDATA sections have other node types and are dropped.
      if (node.nodeType === Node.TEXT_NODE) this.writeText(node);
    } else if (isHtml(node) && !this.host._bWantsObjectsOnly) {
      this.writeElement(node, isRoot);
    } else if (isCoreElement(node, "FragmentDefinition")) {
      // Goes through elements only, so text directly inside the definition is dropped.
      for (const child of Array.from(node.children)) this.parseNode(child);
    } else {
      for (const object of this.createControls(node)) this.addContent(object);
    }
  }

  private writeText({ nodeValue: text, parentElement: parent }: Node): void {
    // HTML does not decode entities inside a style element, so an encoded `a>b{}` would no longer
    // be a valid selector. Text at the top of a template's content has no parent element and is
    // encoded.
    if (text) this.result.push(parent && localName(parent) === "style" ? text : encodeHTML(text));
  }

  private writeElement(element: Element, isRoot: boolean): void {
    const tag = localName(element);
    const attribute = (name: string, value: string) => `${name}="${encodeHTML(value)}" `;

    this.result.push(`<${tag} `);
    for (const { name, value } of element.attributes) {
      this.result.push(attribute(name, name === "id" ? this.reading.scope.createId(value) : value));
    }
    // Ties the rendered root to its sub view by the host's id.
    if (isRoot) this.result.push(attribute(PRESERVE_ATTRIBUTE, this.host.getId()));
    this.result.push(">");
    // The children of a template element live in its `content` fragment, and its own `childNodes`
    // would be empty.
    this.parseChildren(element instanceof HTMLTemplateElement ? element.content : element);
    // An HTML parser would take "</br>" for a second line break.
    if (tag !== "br") this.result.push(`</${tag}>`);
  }

  private addContent(object: ManagedObject): void {
    const metadata = this.host.getMetadata();
    // The host takes the object by whichever kind of `content` it has, and the list below also
    // records its place among the HTML.
    if (metadata.hasAggregation("content")) this.host.addAggregation("content", object);
    else if (metadata.hasAssociation("content")) this.host.addAssociation("content", object);
    this.result.push(object);
  }

  /** Creates the objects that an element stands for. HTML becomes a sub view. */
  private createControls(element: Element): ManagedObject[] {
    if (!isHtml(element)) return this.createControlOrExtension(element);

    const { scope, declared } = this.reading;
    const id = element.getAttribute("id");
    const XMLView = load("qel/ui/core/mvc/XMLView");
    // A sub view within a sub view still points to the host that owns the whole definition.
    const declaredIn = this.host._oDeclaredIn ?? this.host;
    const settings = { id: id ? scope.createId(id) : undefined, xmlNode: element, containingView: scope, declaredIn };
    const subView = new XMLView(settings);
    declared.push(subView);
    return [subView];
  }

  private createControlOrExtension(element: Element): ManagedObject[] {
    if (!isCoreElement(element, "ExtensionPoint")) return this.createRegularControls(element);

    // Wrapped in a function, so that no default content is created unless the extension point asks
    // for it.
    const createDefault = () => Array.from(element.children).flatMap((child) => this.createControls(child));
    const objects = extensionpoint(this.host, element.getAttribute("name") ?? "", createDefault);
    this.reading.declared.push(...objects);
    return objects;
  }

  private createRegularControls(element: Element): ManagedObject[] {
    const Class = this.findControlClass(element.namespaceURI, localName(element));
    // The whole element is skipped, children included, and the parse goes on with its next
    // sibling.
    if (!Class) return [];

    const draft = new ObjectDraft(Class, this.reading);
    for (const attribute of element.attributes) this.readAttribute(draft, attribute);
    this.handleChildren(draft, element, draft.metadata.getDefaultAggregation(), draft.metadata.getAllAggregations());
    return draft.create();
  }

  /**
   * Loads the class for a tag. A library may have a second namespace, and tag names that differ from its class names.
   */
  private findControlClass(namespace: string | null, tag: string): DeclarableClass | undefined {
    // If several libraries match, the last one wins.
    const library = this.libraries.findLast((each) => namespace === each.namespace || namespace === each.name);
    // With `knob` mapped to `Knob` in library `demo.kit`, the tag gives `demo.kit.Knob`. Without a
    // matching library the namespace itself is the prefix, so `Hollow` in `demo` gives
    // `demo.Hollow`.
    const className = `${library?.name ?? namespace}.${getOwn(library?.tagNames ?? {}, tag) || tag}`;
    const Class = this.requireClass(className, tag);
    if (!Class) log.error(`Can't find object class '${className}' for XML-view`, "", "XMLTemplateProcessor");
    return Class;
  }

  private requireClass(className: string, tag: string): DeclarableClass | undefined {
    try {
      return requireClass(className);
    } catch (error) {
      // A misspelt aggregation tag ends up here as well, since it is looked up as a class. The
      // loading error alone would not tell in which view the tag stands, so this is logged before
      // the error ends the parse.
      log.error(`${this.reading.origin}: the tag <${tag}> stands for no control, and for no aggregation of its parent`);
      throw error;
    }
  }

  private readAttribute(draft: ObjectDraft, attribute: Attr): void {
    const { name, value } = attribute;
    // Namespace declarations show up among the attributes in the DOM but are no settings.
    if (name === "xmlns" || name.startsWith("xmlns:")) return;

    if (!name.includes(":")) {
      // Compares the namespace and not the prefix, so a definition may choose any prefix for
      // custom data.
      draft.set(name, value);
    } else if (attribute.namespaceURI === CUSTOM_DATA_NAMESPACE) {
      draft.addCustomData(localName(attribute), value);
    } else {
      log.warning(
        `${this.reading.origin}: XMLView parser encountered and ignored attribute '${name}' (value: '${value}') ` +
          "with unknown namespace",
      );
    }
  }

  /** Reads an element's children into the draft. `named` holds the aggregations that a child element may stand for. */
  private handleChildren(
    draft: ObjectDraft,
    parent: Element,
    aggregation: AggregationInfo | undefined,
    named?: Record<string, AggregationInfo>,
  ): void {
    for (const child of Array.from(parent.childNodes)) {
      refuseText(child);
      if (!isElement(child)) continue;

      // A tag counts as an aggregation only in its parent's namespace, so a control from another
      // library may share an aggregation's name.
      const namedAggregation = child.namespaceURI === parent.namespaceURI && named?.[localName(child)];
      if (namedAggregation) {
        // Leaves out `named`, so each element inside an aggregation tag is read as an object, even
        // if it is named like an aggregation.
        this.handleChildren(draft, child, namedAggregation);
      } else {
        // Checked per child element, so a control without a default aggregation, such as a button,
        // is refused only once it has such a child.
        const target = draft.requireAggregation(aggregation);
        // One element can yield several objects, as an extension point does, or none if its class
        // is missing.
        for (const object of this.createControls(child)) draft.addChild(target, object);
      }
    }
  }
}
