import { declareClass, published, type SettingsOf, typed } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { loadResource } from "../../kit/loadResource";
import { getResourceName } from "../../kit/modulePaths";
import { declare, requireModule } from "../../kit/modules";
import { setObject } from "../../kit/objects";
import type Element from "../Element";
import { buildRoots } from "./building";
import { findDeclarations, parseMarkup } from "./htmlNodes";
import { readDeclaration } from "./htmlReader";
import type { Customizer, Scope } from "./objectDraft";
import { parseDefinition } from "./xmlNodes";
import XMLTemplateProcessor from "./XMLTemplateProcessor";

export type { Scope };

export interface JSFragmentDefinition {
  createContent(this: Fragment, controller: object | undefined): ManagedObject | ManagedObject[] | undefined;
}

export type FragmentSettings = SettingsOf<"qel.ui.core.Fragment">;

const scriptDefinitions = new Map<string, JSFragmentDefinition>();

/**
 * A reusable piece of a user interface, written in XML, HTML or code. It has no controller and no DOM of its own:
 * constructing it yields its root object, or the list of them if there is not exactly one.
 *
 * Ids in it are prefixed with the fragment's id if it was given one, and else by the containing view.
 */
@published
export default class Fragment extends declareClass(ManagedObject, "qel.ui.core.Fragment", {
  library: "qel.ui.core",
  properties: {
    /** "XML", "HTML" or "JS". */
    type: { type: "string", defaultValue: "XML" },
  },
  specialSettings: {
    /** The dotted name of the definition. */
    fragmentName: { type: "string" },
    /** The text of an XML or HTML definition, in place of a name. */
    fragmentContent: { type: "string" },
    /** The view whose ids and controller apply. */
    containingView: { type: typed<Scope>("qel.ui.core.mvc.View") },
    /** Any object that has the handlers; by default the containing view's controller. */
    controller: { type: "object" },
  },
}) {
  /** Returns the global id of an element in the fragment that was given the id `fragmentId`. */
  static createId(fragmentId: string, id: string): string {
    return `${fragmentId}--${id}`;
  }

  /** Returns the element with a local id in the fragment that was given the id `fragmentId`. */
  static byId<Found extends Element = Element>(fragmentId: string, id: string): Found | undefined {
    return getCore().byId<Found>(Fragment.createId(fragmentId, id));
  }

  /** The containing view, unless the fragment has ids or a controller of its own and so takes that view's place. */
  declare _oContainingView: Scope;
  declare oController?: object;
  declare sViewName?: string;
  declare _fnSettingsPreprocessor?: Customizer;
  /** @internal */
  declare _bWantsObjectsOnly: boolean;
  declare private _sFragmentName: string;
  declare private _oOuterScope?: Scope;
  declare private _bHasOwnId: boolean;

  constructor(idOrSettings?: string | FragmentSettings, settingsAfterId?: FragmentSettings) {
    super(idOrSettings, settingsAfterId);
    const settings = (typeof idOrSettings === "object" ? idOrSettings : settingsAfterId) ?? {};
    const { fragmentName = "", fragmentContent, containingView, controller } = settings;
    if (!fragmentName === !fragmentContent) {
      throw new Error("A fragment needs either a fragment name or fragment content.");
    }

    this._sFragmentName = fragmentName;
    this._bHasOwnId = Boolean(typeof idOrSettings === "string" ? idOrSettings : settings.id);
    this._bWantsObjectsOnly = true;
    this._joinScope(containingView, controller);

    const roots = ManagedObject.runWithPreprocessors(
      () => buildRoots((declared) => this._createRoots(fragmentContent, declared)),
      { settings: this._fnSettingsPreprocessor },
    );
    // A constructor cannot declare that it yields something else than an instance.
    return (roots.length === 1 ? roots[0] : roots) as Fragment;
  }

  private _joinScope(view: Scope | undefined, controller: object | undefined): void {
    this._oOuterScope = view;
    this._oContainingView = view && !this._bHasOwnId && !controller ? view : this;
    this.oController = controller ?? view?.oController;
    this.sViewName = view?.sViewName;
    this._fnSettingsPreprocessor = view?._fnSettingsPreprocessor;
  }

  private _createRoots(content: string | undefined, declared: ManagedObject[]): ManagedObject[] {
    switch (this.getType()) {
      case "XML":
        return this._readXML(content, declared);
      case "HTML":
        return this._readHTML(content, declared);
      case "JS":
        return this._runScript();
      default:
        throw new Error(`Unknown fragment type ${this.getType()} specified.`);
    }
  }

  private _readXML(content: string | undefined, declared: ManagedObject[]): ManagedObject[] {
    const root = content
      ? parseDefinition(content)
      : XMLTemplateProcessor.loadTemplate(this._sFragmentName, "fragment");
    return XMLTemplateProcessor.parseTemplate(root, this, declared).filter((entry) => typeof entry !== "string");
  }

  private _readHTML(content: string | undefined, declared: ManagedObject[]): ManagedObject[] {
    const { root } = parseMarkup(
      content || loadResource<string>(getResourceName(this._sFragmentName, ".fragment.html")),
    );
    const reading = { scope: this._oContainingView, origin: this.toString(), declared };
    return findDeclarations(root).flatMap((element) => readDeclaration(element, reading));
  }

  private _runScript(): ManagedObject[] {
    const name = this._sFragmentName;
    if (!scriptDefinitions.has(name)) requireModule({ modName: name, type: "fragment" });
    const definition = scriptDefinitions.get(name);
    if (!definition) throw new Error(`The script fragment ${name} is not defined.`);
    return [Object.assign(this, definition).createContent(this.oController) ?? []].flat();
  }

  getFragmentName(): string {
    return this._sFragmentName;
  }

  getController(): object | undefined {
    return this.oController;
  }

  createId(id: string): string {
    return this._bHasOwnId ? Fragment.createId(this.getId(), id) : (this._oOuterScope?.createId(id) ?? id);
  }

  /** Returns true, which tells the XML reader that the definition's root element is itself content. */
  isSubView(): boolean {
    return true;
  }
}

/**
 * Creates a fragment: `qel.ui.fragment(name, type [, controller])` or `qel.ui.fragment(settings [, type, controller])`.
 */
function fragment(source: string | FragmentSettings, type?: string, controller?: object): Fragment {
  const settings = typeof source === "string" ? { fragmentName: source } : source;
  return new Fragment({ ...settings, type: type ?? settings.type, controller: controller ?? settings.controller });
}

/** Returns the factory for one type, which takes `([id,] name [, controller])` or `(settings [, controller])`. */
function factoryOf(type: string) {
  return (first: string | FragmentSettings, second?: string | object, controller?: object): Fragment =>
    typeof first === "string" && typeof second === "string"
      ? fragment({ id: first, fragmentName: second }, type, controller)
      : fragment(first, type, second as object | undefined);
}

/** Creates a script fragment or, given a name and an object with `createContent`, defines one. */
function jsfragment(first: string | FragmentSettings, second?: string | object, controller?: object) {
  if (typeof first !== "string" || typeof second !== "object" || !("createContent" in second)) {
    return factoryOf("JS")(first, second, controller);
  }
  scriptDefinitions.set(first, second as JSFragmentDefinition);
  declare({ modName: first, type: "fragment" }, false);
  return undefined;
}

setObject("qel.ui.fragment", fragment);
setObject("qel.ui.xmlfragment", factoryOf("XML"));
setObject("qel.ui.htmlfragment", factoryOf("HTML"));
setObject("qel.ui.jsfragment", jsfragment);
