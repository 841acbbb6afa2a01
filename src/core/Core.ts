import { declareClass, type Optional, published } from "../base/classes";
import Interface from "../base/Interface";
import { toModelKey } from "../base/managed/modelNames";
import type ManagedObject from "../base/ManagedObject";
import { findCore, setCore } from "../kit/core";
import Device from "../kit/Device";
import type { FrameOptions } from "../kit/frameOptions";
import { load } from "../kit/load";
import { log } from "../kit/log";
import { dictionary, getObject } from "../kit/objects";
import type { ResourceBundle } from "../kit/resources";
import type { TimerId } from "../kit/timers";
import type Model from "../model/Model";
import type Component from "./component/Component";
import type { AsyncConfig, ComponentConfig, SyncConfig } from "./component/componentLoader";
import type Control from "./Control";
import type Element from "./Element";
import type ElementMetadata from "./ElementMetadata";
import type FocusHandler from "./FocusHandler";
import IntervalTrigger from "./IntervalTrigger";
import type MessageManager from "./message/MessageManager";
import { STATIC_AREA_ID } from "./rendering/preserveArea";
import RenderManager, { type RenderFacade } from "./rendering/RenderManager";
import type ResizeHandler from "./ResizeHandler";
import { applyConfiguration, loadConfiguredModules, scheduleBoot } from "./runtime/boot";
import { broadcastLocalizationChange, broadcastThemeChange } from "./runtime/broadcasts";
import Configuration, { type LocalizationChanges } from "./runtime/Configuration";
import CoreEvents from "./runtime/CoreEvents";
import { type CorePlugin, PUBLIC_METHODS } from "./runtime/coreInterface";
import EventBus from "./runtime/EventBus";
import Global from "./runtime/Global";
import { initialize } from "./runtime/initialization";
import * as libraries from "./runtime/libraries";
import type { Library, LibrarySettings } from "./runtime/libraries";
import { loadLibraryTexts } from "./runtime/libraryTexts";
import { deregister, register, type Registry } from "./runtime/registry";
import { runRenderLoop, scheduleRendering } from "./runtime/renderLoop";
import ThemeCheck from "./runtime/ThemeCheck";
import * as themes from "./runtime/themes";
import * as uiAreas from "./runtime/uiAreas";
import type Template from "./tmpl/Template";
import type UIArea from "./UIArea";

const INTERVAL_TIMER_PERIOD = 200;

/**
 * The one core of a page. It boots the framework and holds what is shared: configuration, libraries, theme, UI areas
 * and the registry of elements. The work itself is done in `runtime/`, one file for each concern.
 */
@published
export default class Core extends declareClass(CoreEvents, "qel.ui.core.Core", { final: true }) {
  /** How often rendering may invalidate controls again within one run; 0 leaves those to the next run. */
  static MAX_RENDERING_ITERATIONS = 20;

  bBooted = false;
  bDomReady = false;
  bInitialized = false;
  bLocked = false;
  /** Gone once the initialisation has called them. */
  aInitListeners: (() => void)[] | undefined = [];
  readonly aPlugins: CorePlugin[] = [];

  readonly mLibraries = dictionary<Library>();
  readonly mResourceBundles = dictionary<ResourceBundle>();
  readonly mUIAreas = dictionary<UIArea>();
  readonly mElements = dictionary<Element>();
  readonly mObjects = { component: dictionary<Component>(), template: dictionary<Template>() };
  /** By name; the default model is under "undefined", as in managed objects. */
  readonly oModels = dictionary<Model>();

  readonly oConfiguration!: Configuration;
  readonly oRenderManager!: RenderManager;
  oFrameOptions?: FrameOptions;
  oFocusHandler?: FocusHandler;
  oResizeHandler?: ResizeHandler;
  oThemeCheck?: ThemeCheck;
  oEventBus?: EventBus;
  oMessageManager?: MessageManager;
  oRootComponent?: Component;
  oApplication?: object;

  sTheme!: string;
  /** Root URLs by theme, or by theme, a blank and library. */
  _mThemeRoots?: Registry<string>;
  _sRerenderTimer?: TimerId;
  _bRendering = false;

  private readonly _oInterface = new Interface(this, PUBLIC_METHODS);
  private readonly _fnReleaseBoot!: () => void;
  private _oIntervalTimer?: IntervalTrigger;
  private _bPluginsStarted = false;

  /** Creates the one core. Constructing another yields the interface of the first. */
  constructor() {
    super();
    const first = findCore();
    if (first) return first.getInterface() as unknown as Core;

    log.info("Creating Core", "", "qel.ui.core.Core");
    this.oConfiguration = new Configuration(this);
    this.sTheme = this.oConfiguration.getTheme();
    setCore(this);
    Global.getCore = () => this._oInterface;

    applyConfiguration(this);
    this.oRenderManager = new RenderManager();
    this._fnReleaseBoot = scheduleBoot(this);
  }

  override getInterface(): Interface {
    return this._oInterface;
  }

  getConfiguration(): Configuration {
    return this.oConfiguration;
  }

  // Start-up

  /** Lets the boot go ahead, as soon as the preload bundles are there. */
  boot(): void {
    if (this.bBooted) return;
    this.bBooted = true;
    this._fnReleaseBoot();
  }

  _boot(): void {
    this._whileLocked(() => loadConfiguredModules(this));
  }

  handleLoad(): void {
    this.bDomReady = true;
    this._whileLocked(() => this.init());
  }

  init(): void {
    this.boot();
    if (!this.bInitialized) initialize(this);
  }

  isInitialized(): boolean {
    return this.bInitialized;
  }

  /** Calls the function when the core is initialised, which may be at once. */
  attachInit(listener: () => void): void {
    if (this.aInitListeners) this.aInitListeners.push(listener);
    else listener();
  }

  /** Calls the function when the core is initialised. Unlike `attachInit`, does nothing if that is over. */
  attachInitEvent(listener: () => void): void {
    this.aInitListeners?.push(listener);
  }

  /** Keeps all browser events from the controls until `unlock` is called. */
  lock(): void {
    this.bLocked = true;
  }

  unlock(): void {
    this.bLocked = false;
  }

  isLocked(): boolean {
    return this.bLocked;
  }

  private _whileLocked(work: () => void): void {
    const wasLocked = this.isLocked();
    this.lock();
    try {
      work();
    } finally {
      if (!wasLocked) this.unlock();
    }
  }

  registerPlugin(plugin: CorePlugin): void {
    if (!plugin || this.aPlugins.includes(plugin)) return;
    this.aPlugins.push(plugin);
    if (this._bPluginsStarted) plugin.startPlugin?.(this);
  }

  unregisterPlugin(plugin: CorePlugin): void {
    if (!this.aPlugins.includes(plugin)) return;
    this.aPlugins.splice(this.aPlugins.indexOf(plugin), 1);
    if (this._bPluginsStarted) plugin.stopPlugin?.(this);
  }

  startPlugins(): void {
    this._bPluginsStarted = true;
    for (const plugin of this.aPlugins.slice()) plugin.startPlugin?.(this, true);
  }

  // Libraries

  /** Loads a library once, synchronously, from `url` or from below the resource root. */
  loadLibrary(name: string, url?: string): Library {
    return libraries.loadLibrary(this, name, url);
  }

  /**
   * Loads libraries. Returns a promise only if preload bundles are in use and `async` is not switched off; it rejects
   * if a bundle is missing.
   */
  loadLibraries(names: readonly string[], options?: { async?: boolean }): Promise<void> | undefined {
    return libraries.loadLibraries(this, names, options?.async ?? true);
  }

  /**
   * Registers a library; its library module calls this. Given only a name, reads the settings from
   * "library.properties".
   */
  initLibrary(settings: LibrarySettings | string): void {
    libraries.initLibrary(this, settings);
  }

  getLoadedLibraries(): Record<string, Library> {
    return { ...this.mLibraries };
  }

  /** Returns a library's texts: by default the core library's, in the current language. */
  getLibraryResourceBundle(library?: string, locale?: string): ResourceBundle {
    library ||= "qel.ui.core";
    locale ||= this.oConfiguration.getLanguage();
    const includeInfo = this.oConfiguration.getOriginInfo();
    return (this.mResourceBundles[`${library}/${locale}`] ??= loadLibraryTexts(library, locale, includeInfo));
  }

  registerElementClass(metadata: ElementMetadata): void {
    libraries.recordElementClass(this, metadata);
  }

  // Theme and language

  /** Switches all style sheets to another theme; `ThemeChanged` follows when they are in force. */
  applyTheme(theme: string, root?: string): void {
    themes.applyTheme(this, theme, root);
  }

  /** Sets the URL from below which a theme's files are loaded, for all libraries or for the named ones. */
  setThemeRoot(
    theme: string,
    ...place: [root: string] | [libraries: readonly string[] | undefined, root: string]
  ): this {
    const [first, root] = place;
    if (typeof first === "string") themes.setThemeRoot(this, theme, undefined, first);
    else if (root !== undefined) themes.setThemeRoot(this, theme, first, root);
    return this;
  }

  /** Links a library's style sheet or, given "library:file", another sheet of its theme folder. */
  includeLibraryTheme(library: string, variant?: string, query?: string): void {
    themes.includeLibraryTheme(this, library, variant ?? "", query ?? "");
  }

  isThemeApplied(): boolean {
    return ThemeCheck.themeLoaded;
  }

  _getThemePath(library: string, theme: string): string {
    return themes.getThemePath(this, library, theme);
  }

  _updateThemeUrls(theme: string): void {
    themes.updateThemeUrls(this, theme);
  }

  fireThemeChanged(parameters: { theme: string }): this {
    broadcastThemeChange(this, parameters.theme);
    return this.fireEvent("ThemeChanged", parameters);
  }

  fireLocalizationChanged(changes: LocalizationChanges): this {
    broadcastLocalizationChange(this, changes);
    return this.fireEvent("localizationChanged", { changes });
  }

  // UI areas and rendering

  /** Returns the UI area of a DOM element, which is made on the first request. */
  createUIArea(nodeOrId: HTMLElement | string): UIArea {
    return uiAreas.createUIArea(this, nodeOrId);
  }

  getUIArea(nodeOrId: { id: string } | string | null | undefined): UIArea | undefined {
    const id = typeof nodeOrId === "string" ? nodeOrId : nodeOrId?.id;
    return id ? this.mUIAreas[id] : undefined;
  }

  /** Makes a control the only content of a DOM element. */
  setRoot(nodeOrId: HTMLElement | string, control?: Control): void {
    control?.placeAt(nodeOrId, "only");
  }

  /** Returns the root of the UI area for popups and hidden texts. Throws while there is no body. */
  getStaticAreaRef(): HTMLElement {
    return uiAreas.getStaticAreaNode(this);
  }

  isStaticAreaRef(node: { id?: string } | null | undefined): boolean {
    return node?.id === STATIC_AREA_ID;
  }

  /** Creates a render manager for rendering outside the loop. The caller destroys it. */
  createRenderManager(): RenderFacade {
    const renderManager = new RenderManager();
    renderManager.oFocusHandler = this.oFocusHandler;
    return renderManager.getInterface() as RenderFacade;
  }

  /** Creates a render manager, as `createRenderManager` does. The caller destroys it. */
  getRenderManager(): RenderFacade {
    return this.createRenderManager();
  }

  addInvalidatedUIArea(_area: UIArea): void {
    scheduleRendering(this);
  }

  renderPendingUIUpdates(): void {
    runRenderLoop(this, Core.MAX_RENDERING_ITERATIONS);
  }

  /** Renders every pending change now. */
  applyChanges(): void {
    this.renderPendingUIUpdates();
  }

  /** Returns whether changes are waiting to be rendered. */
  getUIDirty(): boolean {
    return this._sRerenderTimer !== undefined;
  }

  getCurrentFocusedControlId(): string | null {
    if (!this.oFocusHandler) throw new Error("Core must be initialized");
    return this.oFocusHandler.getCurrentFocusedControlId();
  }

  // Elements, components and templates

  registerElement(element: Element): void {
    register(this.mElements, element, this.oConfiguration.getNoDuplicateIds());
  }

  deregisterElement(element: Element): void {
    deregister(this.mElements, element);
  }

  /** Returns the living element with that id. A caller that knows its class names it: `byId<Button>(id)`. */
  byId<Found extends Element = Element>(id: Optional<string>): Found | undefined {
    return id ? (this.mElements[id] as Found | undefined) : undefined;
  }

  /** Returns the same as `byId`. */
  getElementById(id: Optional<string>): Element | undefined {
    return this.byId(id);
  }

  /** Returns the same as `byId`. */
  getControl(id: Optional<string>): Element | undefined {
    return this.byId(id);
  }

  /** Registers a component or a template, according to its stereotype. */
  registerObject(object: ManagedObject): void {
    register(this._registryOf(object), object, this.oConfiguration.getNoDuplicateIds());
  }

  deregisterObject(object: ManagedObject): void {
    deregister(this._registryOf(object), object);
  }

  private _registryOf(object: ManagedObject): Record<string, ManagedObject> {
    return object.getMetadata().getStereotype() === "template" ? this.mObjects.template : this.mObjects.component;
  }

  getComponent(id: string): Component | undefined {
    return this.mObjects.component[id];
  }

  getTemplate(id: string): Template | undefined {
    return this.mObjects.template[id];
  }

  createComponent(config: SyncConfig): Component;
  createComponent(config: AsyncConfig): Promise<Component>;
  createComponent(name: string, url?: string, idOrSettings?: string | object, settings?: object): Component;
  createComponent(name: ComponentConfig | string, url?: string, id?: string | object, settings?: object): object {
    const idAndSettings = id && typeof id === "object" ? { settings: id } : { id: id || undefined, settings };
    const config = typeof name === "string" ? { name, url, ...idAndSettings } : name;
    load("qel/ui/core/Component");
    return getObject<(config: ComponentConfig) => object>("qel.ui.component")!(config);
  }

  getRootComponent(): Component | undefined {
    return this.oRootComponent;
  }

  getApplication(): object | undefined {
    return this.oApplication;
  }

  // Shared models and services

  /** Offers a model to the content of all UI areas, present and future. No model removes the name. */
  setModel(model: Optional<Model>, name?: string): this {
    if (this.getModel(name) === (model ?? undefined)) return this;
    if (model) this.oModels[toModelKey(name)] = model;
    else delete this.oModels[toModelKey(name)];
    for (const area of Object.values(this.mUIAreas)) uiAreas.handDownModels(this, area, name);
    return this;
  }

  getModel(name?: string): Model | undefined {
    return this.oModels[toModelKey(name)];
  }

  hasModel(): boolean {
    return Object.keys(this.oModels).length > 0;
  }

  /** Returns the page's message manager, which collects the messages of models and of failed entries. */
  getMessageManager(): MessageManager {
    return (this.oMessageManager ??= new (load("qel/ui/core/message/MessageManager"))());
  }

  setMessageManager(manager: MessageManager): void {
    this.oMessageManager = manager;
  }

  /** Returns the page's event bus, on which objects that do not know each other publish and subscribe. */
  getEventBus(): EventBus {
    return (this.oEventBus ??= new EventBus());
  }

  /** Calls the function at once, and then on every tick of the timer that all pollers share. */
  attachIntervalTimer(fn: () => void, listener?: object): void {
    this._oIntervalTimer ??= new IntervalTrigger(INTERVAL_TIMER_PERIOD);
    this._oIntervalTimer.addListener(fn, listener);
  }

  detachIntervalTimer(fn: () => void, listener?: object): void {
    this._oIntervalTimer?.removeListener(fn, listener);
  }

  isMobile(): boolean {
    return Device.browser.mobile;
  }
}
