import { declareClass, type Optional, published, typed } from "../../base/classes";
import type { ListenerRecord } from "../../base/EventProvider";
import { destroyCompanions } from "../../base/managed/destroy";
import type { default as ManagedObject, LocalIds } from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { requireModule } from "../../kit/modules";
import { getObject, getOwn, setObject } from "../../kit/objects";
import { findCustomizing } from "../component/customizing";
import "../component/ExtensionPoint";
import Control from "../Control";
import type { Customizer } from "../declarative/objectDraft";
import { lettingScroll } from "../rendering/keptScroll";
import type Element from "../Element";
import type Controller from "./Controller";
import { createController } from "./controllerFactory";
import { resolveEventHandler } from "./eventHandlers";
import { createView, type ViewSettings } from "./viewFactory";

export type { ViewSettings };

/** How one type of source is reworked before the view reads it. */
export interface PreprocessorConfiguration {
  /** The function that reworks the source. For "xml" it may be left out, which selects the templating preprocessor. */
  preprocessor?(source: unknown, configuration: PreprocessorConfiguration, caller: string): unknown;
  [forThePreprocessor: string]: unknown;
}

type Preprocessor = NonNullable<PreprocessorConfiguration["preprocessor"]>;

/** The hooks by which each kind of view takes part in the construction, in the order in which they are called. */
export default interface View {
  /** Reads and checks the definition. It may change the settings. */
  initViewSettings?(settings: ViewSettings): void;
  /** Returns the name of the controller to create when the settings bring none. */
  getControllerName?(): string | undefined;
  /** Creates the content. */
  onControllerConnected?(controller: Controller | undefined): void;
}

/** A tree of controls built from a definition, with ids of its own and a controller that follows its life. */
@published
export default class View extends declareClass(Control, "qel.ui.core.mvc.View", {
  library: "qel.ui.core",
  properties: {
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    /** The dotted name of the definition. */
    viewName: { type: "string", group: "Misc", defaultValue: null },
    /** Whether the view is a block instead of an inline block. */
    displayBlock: { type: "boolean", group: "Appearance", defaultValue: false },
  },
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
  events: {
    /**
     * The content has been created. The settings are applied only afterwards, so a listener given among them is not
     * called.
     */
    afterInit: {},
    /** The view is about to be destroyed; its content is still there. */
    beforeExit: {},
    afterRendering: {},
    beforeRendering: {},
  },
  specialSettings: {
    /** A controller to use in place of the one that the definition names. */
    controller: { type: "qel.ui.core.mvc.Controller" },
    controllerName: { type: "string" },
    /** The preprocessors that rework the definition, by the type of source, such as "xml". */
    preprocessors: { type: typed<Record<string, PreprocessorConfiguration>>("object") },
    resourceBundleName: { type: "string" },
    resourceBundleUrl: { type: "string" },
    resourceBundleLocale: { type: "string" },
    resourceBundleAlias: { type: "string" },
    type: { type: "qel.ui.core.mvc.ViewType" },
    /** The definition itself, in place of a name. */
    viewContent: { type: "any" },
    /** Any data for the view and its controller; see `getViewData`. */
    viewData: { type: "any" },
  },
}) {
  /** The dotted name of a module whose `process` sees every view once its content exists. */
  static _sContentPreprocessor?: string;
  static _resolveEventHandler = resolveEventHandler;

  declare oController?: Controller;
  declare oViewData: unknown;
  declare sViewName?: string;
  declare mPreprocessors: Record<string, PreprocessorConfiguration>;
  /** Applies the properties that customizing sets for the view's controls, if it sets any. */
  declare _fnSettingsPreprocessor?: Customizer;

  override _initCompositeSupport(settings?: ViewSettings): void {
    if (!settings) throw new Error("mSettings must be given");
    this.oViewData = settings.viewData;
    this.sViewName = settings.viewName;
    this.mPreprocessors = settings.preprocessors ?? {};
    this._fnSettingsPreprocessor = createCustomizer(this);

    this.initViewSettings?.(settings);
    this._connectController(settings.controller);
    this.onControllerConnected?.(this.oController);
    preprocessContent(this);
    this.fireAfterInit();
  }

  private _connectController(given: Controller | undefined): void {
    if (getCore().getConfiguration().getControllerCodeDeactivated()) {
      this.oController = {} as Controller;
      return;
    }
    const name = given ? undefined : this.getControllerName?.();
    const controller = name ? createController(name) : given;
    if (!controller) return;
    if (!controller.connectToView) {
      throw new TypeError(`${this.toString()}: "controller" must be a controller instance`);
    }
    this.oController = controller;
    controller.connectToView(this);
  }

  /** Destroys the content after a failed construction, so that its ids are free for another attempt. */
  override _abandonConstruction(): void {
    for (const name in this.mAggregations) this.destroyAggregation(name, true);
    destroyCompanions(this);
  }

  override exit(): void {
    this.fireBeforeExit();
    this.oController = undefined;
  }

  getController<Found extends Controller = Controller>(): Found | undefined {
    return this.oController as Found | undefined;
  }

  getViewData(): unknown {
    return this.oViewData;
  }

  /** Returns the global id for an id that is local to the view. */
  createId(id: string): string {
    return this.isPrefixedId(id) ? id : `${this.getId()}--${id}`;
  }

  isPrefixedId(id: Optional<string>): boolean {
    return !!id && id.startsWith(`${this.getId()}--`);
  }

  override toString(): string {
    return this.sViewName ? `${super.toString()} (${this.sViewName})` : super.toString();
  }

  /** Returns the element with an id that is local to the view. */
  byId<Found extends Element = Element>(id: string): Found | undefined {
    return getCore().byId<Found>(this.createId(id));
  }

  /** Runs the view's preprocessor for this type of source. Returns the source unchanged if there is none. */
  runPreprocessor<Source>(type: string, source: Source): Source {
    const configuration = getOwn(this.mPreprocessors, type);
    if (!configuration) return source;

    const preprocess = configuration.preprocessor ?? getDefaultPreprocessor(type);
    const caller = `${super.toString()} (${this.sViewName})`;
    log.debug(`${caller}: Running preprocessor for ${type}`, undefined, "qel.ui.core.mvc.View");
    return preprocess(source, configuration, caller) as Source;
  }

  override onBeforeRendering(): void {
    this.fireBeforeRendering();
  }

  override onAfterRendering(): void {
    const fire = () => this.fireAfterRendering();
    if (this.hasListeners("afterRendering")) lettingScroll(fire);
    else fire();
  }

  /**
   * Clones the view. The clone builds its content anew from the definition, and gets the controller that the definition
   * names.
   */
  override clone(idSuffix?: string, localIds?: LocalIds): this {
    return super.clone(idSuffix, localIds, {
      cloneChildren: false,
      cloneBindings: true,
      chooseListeners: (own, sources, clone: View) => [
        ...own.filter((record) => belongsToController(record, clone)),
        ...sources.filter((record) => !belongsToController(record, this)),
      ],
    });
  }
}

setObject("qel.ui.view", createView);

function belongsToController({ oListener }: ListenerRecord, view: View): boolean {
  return !!oListener && oListener === view.oController;
}

function createCustomizer(view: View): Customizer | undefined {
  const customizing = findCustomizing();
  if (!customizing?.hasCustomProperties(view.sViewName, view)) return undefined;

  return function (this: ManagedObject, settings, id = this.getId()) {
    const localId = view.isPrefixedId(id) ? id.slice(`${view.getId()}--`.length) : id;
    Object.assign(settings, customizing.getCustomProperties(view.sViewName, localId, view));
  };
}

function getDefaultPreprocessor(type: string): Preprocessor {
  if (type !== "xml") throw new Error(`The configuration for the type "${type}" names no preprocessor.`);
  return load("qel/ui/core/util/XMLPreprocessor").process;
}

function preprocessContent(view: View): void {
  const moduleName = View._sContentPreprocessor;
  if (!moduleName) return;
  requireModule(moduleName);
  getObject<{ process?(view: View): void }>(moduleName)?.process?.(view);
}
