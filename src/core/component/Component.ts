import { declareClass, published } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { getOwn, setObject } from "../../kit/objects";
import type Model from "../../model/Model";
import EventBus from "../runtime/EventBus";
import type MockServer from "../util/mockServer/MockServer";
import { component } from "./componentFactory";
import ComponentMetadata from "./ComponentMetadata";
import { createModel, releaseMessages, resolveConfiguration } from "./componentModels";
import type { ModelConfiguration } from "./descriptor";

/**
 * The events that tell that the page is left. Browsers are phasing "unload" out; where both are fired, the first one
 * counts.
 */
const UNLOAD_EVENTS = ["unload", "pagehide"];

/** The hooks that a component may have. The window is only listened to for those that it has. */
export default interface Component {
  onWindowError?(message: string, fileName: string, line: number): void;
  /** Called before the page is left. Return a text to make the browser ask whether the user really wants to leave. */
  onWindowBeforeUnload?(event: BeforeUnloadEvent): string | void;
  onWindowUnload?(event: Event): void;
}

/**
 * The unit in which an application, or a reusable part of one, is packaged: the class `<name>.Component`, with a
 * descriptor that names what it needs. Create one with `qel.ui.component({ name })`.
 */
@published
export default class Component extends declareClass(
  ManagedObject,
  "qel.ui.core.Component",
  {
    stereotype: "component",
    abstract: true,
    library: "qel.ui.core",
    version: "0.0",
    includes: [],
    dependencies: { libs: [], components: [], vantelversion: "" },
    config: {},
    customizing: {},
  },
  ComponentMetadata,
) {
  /** Returns the id of the component that was running as owner when the object was created. */
  static override getOwnerIdFor(object?: ManagedObject): string | undefined {
    const isManaged = object instanceof ManagedObject;
    assert(isManaged, "oObject must be given and must be a ManagedObject");
    return (isManaged && object._sOwnerId) || undefined;
  }

  /** Returns the component that owns the object, unless it has been destroyed. */
  static getOwnerComponentFor(object?: ManagedObject): Component | undefined {
    const ownerId = Component.getOwnerIdFor(object);
    return ownerId ? component(ownerId) : undefined;
  }

  /** @deprecated Does nothing: customizing follows the instances of a component. */
  static activateCustomizing(_componentName: string): void {}

  /** @deprecated Does nothing: customizing follows the instances of a component. */
  static deactivateCustomizing(_componentName: string): void {}

  declare getMetadata: () => ComponentMetadata;

  declare oComponentData: unknown;
  /** The running mock servers, by the name of the model that each one serves. */
  declare _mMockServers: Record<string, MockServer>;
  declare private _oEventBus?: EventBus;
  declare private _fnWindowErrorHandler?: (event: ErrorEvent) => void;
  declare private _fnWindowBeforeUnloadHandler?: (event: BeforeUnloadEvent) => void;
  declare private _fnWindowUnloadHandler?: (event: Event) => void;
  /** The models of the metadata, by name. */
  declare private _mOwnModels: Record<string, Model>;
  /** Whether the metadata counts this instance. */
  declare private _bCounted?: boolean;

  override register(): void {
    getCore().registerObject(this);
  }

  override deregister(): void {
    getCore().deregisterObject(this);
  }

  /** Returns the component itself: components have no facade. */
  override getInterface(): this {
    return this;
  }

  override _initCompositeSupport(settings?: { componentData?: unknown }): void {
    this._mMockServers = {};
    this._mOwnModels = {};
    this.getMetadata().onInitComponent();
    this._bCounted = true;
    this.oComponentData = settings?.componentData;
    this.getMetadata().init();
    this.initComponentModels();
    this._listenToWindow();
  }

  override _exitCompositeSupport(): void {
    this._stopListeningToWindow();
    this._stopMockServers();
    this._oEventBus?.destroy();
    this._oEventBus = undefined;
    getCore().oMessageManager?.unregisterObject(this);
    if (this._bCounted) this.getMetadata().onExitComponent();
    this._bCounted = false;
  }

  override _abandonConstruction(): void {
    this._exitCompositeSupport();
    this._releaseModels();
  }

  override destroy(suppressInvalidate?: boolean): void {
    super.destroy(suppressInvalidate);
    this._releaseModels();
  }

  /**
   * Runs `fn` and returns its result. Every managed object that is created meanwhile records this component as its
   * owner.
   */
  runAsOwner<Result>(fn: () => Result): Result {
    assert(typeof fn === "function", "fn must be a function");
    const outerOwnerId = ManagedObject._sOwnerId;
    ManagedObject._sOwnerId = this.getId();
    try {
      return fn();
    } finally {
      ManagedObject._sOwnerId = outerOwnerId;
    }
  }

  /** Returns the `componentData` that the component was created with. */
  getComponentData(): unknown {
    return this.oComponentData;
  }

  /** Returns the component's own event bus, which is separate from the core's. */
  getEventBus(): EventBus {
    return (this._oEventBus ??= new EventBus());
  }

  /** Creates and sets the given models, or those of the metadata. Does nothing for a component with a descriptor. */
  initComponentModels(
    models?: Record<string, ModelConfiguration>,
    services?: Record<string, ModelConfiguration>,
  ): void {
    const metadata = this.getMetadata();
    if (metadata.getMetadataVersion() === 2) {
      log.debug("Skipping component model creation for manifest.json models.");
      return;
    }
    models ??= metadata.getModels();
    services ??= metadata.getServices();

    for (const [name, entry] of Object.entries(models)) {
      const configuration = resolveConfiguration(entry, services);
      const model = configuration && createModel(configuration, () => this._startMockServer(name, configuration));
      if (!model) continue;
      this._mOwnModels[name] = model;
      this.setModel(model, name || undefined);
    }
  }

  private _startMockServer(modelName: string, { uri, mockserver }: ModelConfiguration): void {
    getOwn(this._mMockServers, modelName)?.stop();
    const Server = load("qel/ui/core/util/MockServer");
    const server = new Server({ rootUri: uri });
    this._mMockServers[modelName] = server;
    server.simulate(mockserver?.model, mockserver?.data);
    server.start();
  }

  /** Stops each server once it has answered its model, which may just have been asked to save. */
  private _stopMockServers(): void {
    for (const [name, server] of Object.entries(this._mMockServers)) {
      const model = getOwn(this._mOwnModels, name);
      if (model) model._whenAnswered(() => server.stop());
      else server.stop();
    }
    this._mMockServers = {};
  }

  /** Leaves the models to whoever still uses them. What they are saving goes on. */
  private _releaseModels(): void {
    for (const model of Object.values(this._mOwnModels)) model._whenAnswered(() => releaseMessages(model));
    this._mOwnModels = {};
  }

  private _listenToWindow(): void {
    if (this.onWindowError) {
      this._fnWindowErrorHandler = ({ message, filename, lineno }) => this.onWindowError?.(message, filename, lineno);
      window.addEventListener("error", this._fnWindowErrorHandler);
    }
    if (this.onWindowBeforeUnload) {
      this._fnWindowBeforeUnloadHandler = (event) => answerBeforeUnload(event, this.onWindowBeforeUnload?.(event));
      window.addEventListener("beforeunload", this._fnWindowBeforeUnloadHandler);
    }
    if (this.onWindowUnload) {
      this._fnWindowUnloadHandler = (event) => {
        this._stopListeningToUnload();
        this.onWindowUnload?.(event);
      };
      for (const type of UNLOAD_EVENTS) window.addEventListener(type, this._fnWindowUnloadHandler);
    }
  }

  private _stopListeningToWindow(): void {
    const { _fnWindowErrorHandler: onError, _fnWindowBeforeUnloadHandler: onBeforeUnload } = this;
    if (onError) window.removeEventListener("error", onError);
    if (onBeforeUnload) window.removeEventListener("beforeunload", onBeforeUnload);
    this._stopListeningToUnload();
    this._fnWindowErrorHandler = this._fnWindowBeforeUnloadHandler = this._fnWindowUnloadHandler = undefined;
  }

  private _stopListeningToUnload(): void {
    const onUnload = this._fnWindowUnloadHandler;
    if (onUnload) for (const type of UNLOAD_EVENTS) window.removeEventListener(type, onUnload);
  }
}

setObject("qel.ui.component", component);

function answerBeforeUnload(event: BeforeUnloadEvent, question: string | void): void {
  if (typeof question !== "string" || !question) return;
  event.preventDefault();
  event.returnValue = question;
}
