import { declareClass, published, typed } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { setObject } from "../../kit/objects";
import type { ElementSet } from "../../platform/dom";
import type Control from "../Control";
import { buildFor } from "../declarative/building";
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
  /** For the clone of a sub view: the id of the sub view that the definition declared. */
  originalId?: string;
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
  declare _controllerName?: string;
  declare _resourceBundleName?: string;
  declare _resourceBundleUrl?: string;
  declare _resourceBundleLocale?: string;
  declare _resourceBundleAlias?: string;
  declare oAfterRenderingNotifier?: XMLAfterRenderingNotifier;
  declare _aParsedContent: ParsedContent;
  /** During a rendering: the DOM of the last one, if that was preserved. */
  declare _$oldContent?: ElementSet;
  /** During a rendering: the dummy that the view itself left behind when it took its DOM out of the page. */
  declare _oFormerPlace?: HTMLElement | null;

  override initViewSettings(settings: XMLViewSettings): void {
    this._xContent = this.runPreprocessor("xml", this._readDefinition(settings));
    if (settings.preprocessors) keepForClones(this, { preprocessors: settings.preprocessors });
    this._oContainingView = this._chooseScope(settings);

    if (this.isSubView()) delete settings.controller;
    else XMLTemplateProcessor.parseViewAttributes(this._xContent, this, settings);
    this._offerResourceBundle(settings);

    this.oAfterRenderingNotifier = new XMLAfterRenderingNotifier();
    this.oAfterRenderingNotifier.addDelegate({ onAfterRendering: () => this.onAfterRenderingBeforeChildren() });
  }

  private _readDefinition(settings: XMLViewSettings): Element {
    const { viewName, viewContent, xmlNode, containingView, originalId = this.getId() } = settings;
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
    keepForClones(this, { xmlNode, containingView, originalId });
    return xmlNode;
  }

  private _chooseScope({ containingView, originalId }: XMLViewSettings): Scope {
    if (!containingView) return this;
    if (!originalId) return containingView;
    return withSuffix(containingView, this._xContent, this.getId().slice(originalId.length));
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
    this._aParsedContent = buildFor(this, (declared) =>
      ManagedObject.runWithPreprocessors(() => XMLTemplateProcessor.parseTemplate(this._xContent, this, declared), {
        settings: this._fnSettingsPreprocessor,
      }),
    );
  }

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

  /** A control that now renders nothing keeps its place in the view's HTML. */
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

/** The scope of a sub view's clone. As in any cloned tree, the ids that are declared inside get the clone's suffix. */
function withSuffix(scope: Scope, root: Element, suffix: string): Scope {
  const declaredInside = new Set(Array.from(root.querySelectorAll("[id]"), (element) => element.getAttribute("id")));
  const { oController, sViewName, _fnSettingsPreprocessor } = scope;
  const createId = (id: string) => scope.createId(id) + (declaredInside.has(id) ? suffix : "");
  return { createId, oController, sViewName, _fnSettingsPreprocessor };
}
