import { declareClass, published } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { loadResource } from "../../kit/loadResource";
import { getModulePath, getResourceName } from "../../kit/modulePaths";
import { getOwn, setObject } from "../../kit/objects";
import type Control from "../Control";
import DeclarativeSupport from "../declarative/DeclarativeSupport";
import { parseMarkup } from "../declarative/htmlNodes";
import { ViewType } from "../enums";
import { type BundleSettings, keepForClones, offerResourceBundle, requireNameOrContent } from "./definitions";
import View, { type ViewSettings } from "./View";
import { factoryOf } from "./viewFactory";

interface HTMLViewSettings extends ViewSettings, BundleSettings {
  viewContent?: string | ArrayLike<Node>;
  controllerName?: string;
}

/**
 * A view whose definition is HTML in which controls are declared; see `DeclarativeSupport` for the markup. The
 * attributes of a `template` element around it are settings of the view.
 */
@published
export default class HTMLView extends declareClass(View, "qel.ui.core.mvc.HTMLView", { library: "qel.ui.core" }) {
  static readonly _sType = ViewType.HTML;
  /** The texts of the definitions that have been loaded, by URL. */
  static _mTemplates: Record<string, string> = {};
  /** The settings that the template element may give besides properties. */
  static _mAllowedSettings: Record<string, boolean> = {
    viewName: true,
    controller: true,
    viewContent: true,
    controllerName: true,
    resourceBundleName: true,
    resourceBundleUrl: true,
    resourceBundleLocale: true,
    resourceBundleAlias: true,
  };

  static _getTemplate(viewName: string): string {
    return (HTMLView._mTemplates[HTMLView._getViewUrl(viewName)] ||= HTMLView._loadTemplate(viewName));
  }

  static _getViewUrl(viewName: string): string {
    return getModulePath(viewName, ".view.html");
  }

  static _loadTemplate(viewName: string): string {
    return loadResource<string>(getResourceName(viewName, ".view.html"));
  }

  /** The element whose children are the view's markup. */
  declare _oTemplate?: HTMLElement;
  declare _controllerName?: string;
  declare _connectedControls?: Control[];

  override initViewSettings(settings: HTMLViewSettings): void {
    requireNameOrContent(settings);
    const { viewName = "", viewContent } = settings;
    if (viewContent && typeof viewContent === "string") keepForClones(this, { viewContent });

    const { root, attributes } = parseMarkup(viewContent || HTMLView._getTemplate(viewName));
    for (const attribute of attributes) this._takeSetting(attribute, settings);
    this._oTemplate = root;

    // The markup can only name a controller, whichever of the two attributes it uses for that.
    if (typeof settings.controller === "string") {
      settings.controllerName ||= settings.controller;
      delete settings.controller;
    }
    this._controllerName = settings.controllerName || undefined;
    offerResourceBundle(this, settings, settings);
  }

  private _takeSetting({ name: attributeName, value }: Attr, settings: ViewSettings): void {
    const name = DeclarativeSupport.convertAttributeToSettingName(attributeName, this.getId());
    if (settings[name]) return;

    const property = this.getMetadata().getProperty(name);
    if (property) {
      settings[name] = DeclarativeSupport.convertValueToType(DeclarativeSupport.getPropertyDataType(property), value);
    } else if (getOwn(HTMLView._mAllowedSettings, name)) {
      settings[name] = value;
    }
  }

  override getControllerName(): string | undefined {
    return this._controllerName;
  }

  override onControllerConnected(): void {
    ManagedObject.runWithPreprocessors(() => DeclarativeSupport.compile(this._oTemplate!, this), {
      settings: this._fnSettingsPreprocessor,
    });
  }

  /** Ties a control that is in none of the view's aggregations to the view, so that it is destroyed with it. */
  connectControl(control: Control): void {
    (this._connectedControls ??= []).push(control);
  }

  override _abandonConstruction(): void {
    super._abandonConstruction();
    this._destroyConnectedControls();
  }

  override exit(): void {
    this._oTemplate = undefined;
    super.exit();
    this._destroyConnectedControls();
  }

  private _destroyConnectedControls(): void {
    for (const control of this._connectedControls ?? []) control.destroy();
    this._connectedControls = undefined;
  }
}

setObject("qel.ui.htmlview", factoryOf(ViewType.HTML));
