import { declareClass, published, typed } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { setObject } from "../../kit/objects";
import type { ElementSet } from "../../platform/dom";
import type Control from "../Control";
import { buildFor, watchConstruction } from "../declarative/building";
import type { Scope } from "../declarative/objectDraft";
import { parseDefinition } from "../declarative/xmlNodes";
import XMLTemplateProcessor from "../declarative/XMLTemplateProcessor";
import { ViewType } from "../enums";
import { createDummy } from "../rendering/preserveArea";
import type { ParsedContent } from "./contentLayout";
import { keepForClones, offerResourceBundle, refuseNameWithContent } from "./definitions";
import { restoreMarkup } from "./preservedMarkup";
import View, { type ViewSettings } from "./View";
import { factoryOf } from "./viewFactory";
import XMLAfterRenderingNotifier from "./XMLAfterRenderingNotifier";

export type { Scope };

interface XMLViewSettings extends ViewSettings {
  containingView?: Scope;
  xmlNode?: Element;
  /** For a sub view: the view or fragment whose definition holds its HTML. */
  declaredIn?: ManagedObject;
  /** For the clone of a sub view: the sub view that the definition declared. */
  original?: Original;
}

interface Original {
  id: string;
  /** The ids of everything declared inside the sub view, in fragments too. */
  innerIds: ReadonlySet<string>;
}

/**
 * A view whose definition is an XML document of controls and HTML. The HTML stays the same DOM across renderings.
 * HTML inside an aggregation becomes a sub view, which works with the ids and the controller of its containing view.
 */
@published
export default class XMLView extends declareClass(View, "qel.ui.core.mvc.XMLView", {
  library: "qel.ui.core",
  specialSettings: {
    /** For a sub view: the view on whose behalf it works. */
    containingView: { type: typed<Scope>("qel.ui.core.mvc.View") },
    /** For a sub view: the HTML element that it stands for. */
    xmlNode: { type: "object" },
  },
}) {
  static readonly _sType = ViewType.XML;

  /** The root element of the definition, after preprocessing. */
  declare _xContent: Element;
  declare _oContainingView: Scope;
  /**
   * For a sub view: the view or fragment whose customizing applies to it.
   * @internal
   */
  declare _oDeclaredIn?: ManagedObject;
  declare private _oOriginal?: Original;
  declare _controllerName?: string;
  declare _resourceBundleName?: string;
  declare _resourceBundleUrl?: string;
  declare _resourceBundleLocale?: string;
  declare _resourceBundleAlias?: string;
  declare oAfterRenderingNotifier?: XMLAfterRenderingNotifier;
  declare _aParsedContent: ParsedContent;
  /** During a rendering: the DOM of the last one, if that was preserved. */
  declare _$oldContent?: ElementSet;
  /** During a rendering: the dummy that the view itself left behind when it took its DOM out of the page. @internal */
  declare _oFormerPlace?: HTMLElement | null;

  override initViewSettings(settings: XMLViewSettings): void {
    this._xContent = this.runPreprocessor("xml", this._readDefinition(settings));
    if (settings.preprocessors) keepForClones(this, { preprocessors: settings.preprocessors });
    this._oContainingView = this._chooseScope(settings);

    if (this.isSubView()) this._becomeSubView(settings);
    else XMLTemplateProcessor.parseViewAttributes(this._xContent, this, settings);
    this._offerResourceBundle(settings);

    this.oAfterRenderingNotifier = new XMLAfterRenderingNotifier();
    this.oAfterRenderingNotifier.addDelegate({ onAfterRendering: () => this.onAfterRenderingBeforeChildren() });
  }

  private _readDefinition(settings: XMLViewSettings): Element {
    const { viewName, viewContent, xmlNode, containingView } = settings;
    refuseNameWithContent(settings);
    if ((viewName || viewContent) && xmlNode) {
      throw new Error(
        "View name/content AND an XML node are given. There is no point in doing this, so please decide.",
      );
    }
    if (viewName) return XMLTemplateProcessor.loadTemplate(viewName);
    if (viewContent) {
      keepForClones(this, { viewContent });
      return parseDefinition(String(viewContent));
    }
    if (!xmlNode) throw new Error("Neither view name/content nor an XML node is given. One of them is required.");
    keepForClones(this, { xmlNode, containingView });
    return xmlNode;
  }

  private _chooseScope({ containingView, original }: XMLViewSettings): Scope {
    if (!containingView) return this;
    if (!original) return containingView;
    return withSuffix(containingView, original.innerIds, this.getId().slice(original.id.length));
  }

  private _becomeSubView(settings: XMLViewSettings): void {
    delete settings.controller;
    this._fnSettingsPreprocessor = this._oContainingView._fnSettingsPreprocessor;
    this._oDeclaredIn = settings.declaredIn;
    this._oOriginal = settings.original;
  }

  private _offerResourceBundle(settings: ViewSettings): void {
    const bundle = {
      resourceBundleName: this._resourceBundleName,
      resourceBundleUrl: this._resourceBundleUrl,
      resourceBundleLocale: this._resourceBundleLocale,
      resourceBundleAlias: this._resourceBundleAlias,
    };
    offerResourceBundle(this, bundle, settings);
  }

  override getControllerName(): string | undefined {
    return this._controllerName;
  }

  override onControllerConnected(): void {
    watchConstruction((constructed) => {
      this._aParsedContent = buildFor(this, (declared) =>
        ManagedObject.runWithPreprocessors(() => XMLTemplateProcessor.parseTemplate(this._xContent, this, declared), {
          settings: this._fnSettingsPreprocessor,
        }),
      );
      if (!this.isSubView()) return;
      this._oOriginal ??= { id: this.getId(), innerIds: this._collectIds(constructed()) };
      keepForClones(this, { declaredIn: this._oDeclaredIn, original: this._oOriginal });
    });
  }

  /**
   * Collects the ids of the objects that the sub view has made, of its HTML elements, and of those of sub views inside
   * it.
   */
  private _collectIds(constructed: ManagedObject[]): Set<string> {
    const ofElements = Array.from(this._xContent.querySelectorAll("[id]"), ({ id }) =>
      this._oContainingView.createId(id),
    );
    const ofSubViews = constructed.flatMap((object) =>
      object instanceof XMLView ? [...(object._oOriginal?.innerIds ?? [])] : [],
    );
    return new Set([...constructed.map((object) => object.getId()), ...ofElements, ...ofSubViews]);
  }

  /** Tells whether this view stands for HTML inside an aggregation of another view or fragment. */
  isSubView(): boolean {
    return this._oContainingView !== this;
  }

  /** Puts the preserved HTML back around the newly rendered controls, before they hear of their rendering. */
  onAfterRenderingBeforeChildren(): void {
    this._oFormerPlace?.remove();
    if (this._$oldContent?.length) restoreMarkup(this, this._$oldContent[0]);
    this._$oldContent = this._oFormerPlace = undefined;

    // The root of a sub view is written as the definition has it.
    if (this.isSubView() && this.aCustomStyleClasses) this.$().addClass(this.aCustomStyleClasses.join(" "));
  }

  /** Leaves a dummy for a control that now renders nothing, so that it keeps its place in the view's HTML. */
  _onChildRerenderedEmpty(control: Control, oldNode: HTMLElement): boolean {
    oldNode.replaceWith(createDummy(control.getId()));
    return true;
  }

  override _abandonConstruction(): void {
    this.oAfterRenderingNotifier?.destroy();
    super._abandonConstruction();
  }

  override exit(): void {
    this.oAfterRenderingNotifier?.destroy();
    super.exit();
  }
}

setObject("qel.ui.xmlview", factoryOf(ViewType.XML));

/**
 * Returns the scope for a sub view's clone. As in any cloned tree, the ids that are declared inside get the clone's
 * suffix.
 */
function withSuffix(scope: Scope, innerIds: ReadonlySet<string>, suffix: string): Scope {
  const { oController, sViewName, _fnSettingsPreprocessor: customize } = scope;
  return {
    oController,
    sViewName,
    createId(localId) {
      const id = scope.createId(localId);
      return innerIds.has(id) ? id + suffix : id;
    },
    _fnSettingsPreprocessor(this: ManagedObject, settings, id = this.getId()) {
      customize?.call(this, settings, id.replace(suffix, ""));
    },
  };
}
