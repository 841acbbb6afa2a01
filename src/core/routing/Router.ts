import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type AttachArguments, type EventHandler } from "../../base/EventProvider";
import { createDictionary } from "../../base/managed/dictionary";
import { log } from "../../kit/log";
import { RouteMatcher, type RouteParameters } from "../../platform/routePatterns";
import type UIComponent from "../component/UIComponent";
import type { ViewType } from "../enums";
import type View from "../mvc/View";
import HashChanger, { type HashChange } from "./HashChanger";
import Route, { type RouteEvent, type RouteMatch } from "./Route";
import { listRoutes, type RouteConfig, type Routes } from "./routeConfig";
import type { TargetOptions } from "./Target";
import Targets from "./Targets";
import Views from "./Views";

/** The defaults of all routes and targets. */
export interface RouterConfig extends TargetOptions {
  /** What to display for a hash that matches no route. */
  bypassed?: { target: string | string[] };
}

export interface ViewRequest {
  view: View;
  viewName: string;
  type?: ViewType;
}

type MatchedEvent = RouteEvent<Router>;
type ViewCreatedEvent = Event<ViewRequest, Router>;
type BypassedEvent = Event<{ hash: string }, Router>;

const M_EVENTS = {
  RouteMatched: "routeMatched",
  RoutePatternMatched: "routePatternMatched",
  ViewCreated: "viewCreated",
  Bypassed: "bypassed",
} as const;

const registry = new Map<string, Router>();

/** Maps the hash of the page's URL to named routes, and back. Of the routes that match a hash, the first one wins. */
@published
export default class Router extends declareClass(EventProvider, "qel.ui.core.routing.Router", {
  publicMethods: ["initialize", "getURL", "register", "getRoute"],
}) {
  static readonly M_EVENTS = M_EVENTS;

  /** Returns the router that was last registered under the name. */
  static getRouter(name: string): Router | undefined {
    return registry.get(name);
  }

  _oConfig?: RouterConfig;
  _oRouter?: RouteMatcher;
  _oRoutes?: Partial<Record<string, Route>>;
  _oViews: Views;
  _oTargets?: Targets;
  oHashChanger?: HashChanger;
  fnHashChanged?: (event: Event<HashChange>) => void;
  _bIsInitialized = false;
  bIsDestroyed?: boolean;

  /** Hook: a matching route has put a view of its own into a container. @internal */
  _onViewPlaced?(match: RouteMatch): void;
  /** Hook: a matching route and its parents are displayed, and their events are about to be fired. @internal */
  _onRouteDisplayed?(match: RouteMatch): void;

  /**
   * Creates the routes and targets. `config` is kept, not copied, and `owner` becomes the owner of all the router's
   * views.
   */
  constructor(
    routes?: Routes | null,
    config?: RouterConfig,
    owner?: UIComponent | null,
    targets?: Record<string, TargetOptions>,
  ) {
    super();
    this._oConfig = config ?? {};
    this._oRouter = new RouteMatcher((hash) => this._onBypassed(hash));
    this._oRoutes = createDictionary();
    this._oViews = new Views({ component: owner ?? undefined });
    if (targets) this._oTargets = this._createTargets(config, targets);
    for (const route of listRoutes(routes)) this.addRoute(route);
  }

  /** Adds a route. A missing or repeated name is logged as an error. */
  addRoute(config: RouteConfig, parent?: Route): void {
    const name = config.name ?? "";
    if (!name) log.error("A name has to be specified for every route", this);
    if (this.getRoute(name)) log.error(`Route with name ${name} already exists`, this);
    this._oRoutes![name] = new Route(this, config, parent);
  }

  /**
   * Displays the first route that matches the hash and fires its events, or else "bypassed". Leaves the URL as it is.
   */
  parse(hash: string): void {
    if (this._oRouter) return this._oRouter.parse(hash);
    log.warning(
      "This router has been destroyed while the hash changed. No routing events where fired by the destroyed instance.",
      this,
    );
  }

  /** Starts following the hash, beginning with the one that the page has now. */
  initialize(): this {
    const hashChanger = (this.oHashChanger = HashChanger.getInstance());
    if (this._bIsInitialized) {
      log.warning("Router is already initialized.", this);
      return this;
    }
    this._bIsInitialized = true;
    this.fnHashChanged = (event) => this.parse(event.getParameter("newHash"));
    hashChanger.attachEvent("hashChanged", this.fnHashChanged);
    // A hash changer that starts now reports the hash by itself.
    if (!hashChanger.init()) this.parse(hashChanger.getHash());
    return this;
  }

  /** Stops following the hash, until the next `initialize`. */
  stop(): this {
    if (!this._bIsInitialized) log.warning("Router is not initialized. But it got stopped", this);
    this._stopListening();
    return this;
  }

  /** Destroys the routes and targets. The view cache stays; it is for the router's owner to destroy. */
  override destroy(): this {
    super.destroy();
    if (!this._bIsInitialized) log.info("Router is not initialized, but got destroyed.", this);
    this._stopListening();

    this._oRouter?.removeAll();
    this._oRouter = undefined;
    for (const route of Object.values(this._oRoutes ?? {})) route?.destroy();
    this._oTargets?.destroy();
    this._oRoutes = this._oConfig = this._oTargets = undefined;
    this.bIsDestroyed = true;
    return this;
  }

  /** Returns the hash of a route, without a "#" and not encoded. */
  getURL(name: string, parameters?: RouteParameters | null): string | undefined {
    const route = this.getRoute(name);
    if (!route) log.warning(`Route with name ${name} does not exist`, this);
    return route?.getURL(parameters ?? {});
  }

  /**
   * Navigates to a route by setting its hash; with `replace`, without a new history entry. Values are passed as given,
   * so the caller has to encode one that may hold a slash, and the listener to decode it.
   */
  navTo(name: string, parameters?: RouteParameters | null, replace?: boolean): this {
    if (!this.oHashChanger) {
      log.error(
        "navTo of the router is called before the router is initialized. If you want to replace the current hash " +
          "before you initialize the router you may use getUrl and use replaceHash of the Hashchanger.",
        this,
      );
      return this;
    }
    const hash = this.getURL(name, parameters);
    if (hash === undefined) return this;
    if (replace) this.oHashChanger.replaceHash(hash);
    else this.oHashChanger.setHash(hash);
    return this;
  }

  getRoute(name: string): Route | undefined {
    return this._oRoutes?.[name];
  }

  getViews(): Views {
    return this._oViews;
  }

  getTargets(): Targets | undefined {
    return this._oTargets;
  }

  /** Gets or creates the view of a route. The id is a global one, and "viewCreated" is fired on every call. */
  getView(viewName: string, type?: ViewType, id?: string): View {
    const view = this._oViews._getViewWithGlobalId({ viewName, type, id });
    this.fireViewCreated({ view, viewName, type });
    return view;
  }

  /** Puts a view into the cache, so that routes and targets with that view name use it instead of creating one. */
  setView(viewName: string, view: View): this {
    this._oViews.setView(viewName, view);
    return this;
  }

  /** Makes the router known to `getRouter`. */
  register(name: string): this {
    registry.set(name, this);
    return this;
  }

  /** Listens to "routeMatched", which is fired for the matching route, and before that for each of its parents. */
  attachRouteMatched(...registration: AttachArguments<MatchedEvent>): this {
    return this.attachEvent(M_EVENTS.RouteMatched, ...registration);
  }

  detachRouteMatched(handler: EventHandler<MatchedEvent>, listener?: object): this {
    return this.detachEvent(M_EVENTS.RouteMatched, handler, listener);
  }

  fireRouteMatched(parameters?: RouteMatch): this {
    return this.fireEvent(M_EVENTS.RouteMatched, parameters);
  }

  /** Listens to "routePatternMatched", which is fired only for the route whose own pattern matched. */
  attachRoutePatternMatched(...registration: AttachArguments<MatchedEvent>): this {
    return this.attachEvent(M_EVENTS.RoutePatternMatched, ...registration);
  }

  detachRoutePatternMatched(handler: EventHandler<MatchedEvent>, listener?: object): this {
    return this.detachEvent(M_EVENTS.RoutePatternMatched, handler, listener);
  }

  fireRoutePatternMatched(parameters?: RouteMatch): this {
    return this.fireEvent(M_EVENTS.RoutePatternMatched, parameters);
  }

  attachViewCreated(...registration: AttachArguments<ViewCreatedEvent>): this {
    return this.attachEvent(M_EVENTS.ViewCreated, ...registration);
  }

  detachViewCreated(handler: EventHandler<ViewCreatedEvent>, listener?: object): this {
    return this.detachEvent(M_EVENTS.ViewCreated, handler, listener);
  }

  fireViewCreated(parameters?: ViewRequest): this {
    return this.fireEvent(M_EVENTS.ViewCreated, parameters);
  }

  /**
   * Listens to "bypassed", which is fired for a hash that matches no route, after the targets for that case are
   * displayed.
   */
  attachBypassed(...registration: AttachArguments<BypassedEvent>): this {
    return this.attachEvent(M_EVENTS.Bypassed, ...registration);
  }

  detachBypassed(handler: EventHandler<BypassedEvent>, listener?: object): this {
    return this.detachEvent(M_EVENTS.Bypassed, handler, listener);
  }

  fireBypassed(parameters?: { hash: string }): this {
    return this.fireEvent(M_EVENTS.Bypassed, parameters);
  }

  /** Creates the targets, from the constructor. A subclass overrides this to use its own targets class. */
  _createTargets(config: RouterConfig | undefined, targets: Record<string, TargetOptions>): Targets {
    return new Targets({ views: this._oViews, config, targets });
  }

  _onBypassed(hash: string): void {
    const bypassed = this._oConfig?.bypassed;
    if (bypassed) this._oTargets?.display(bypassed.target, { hash });
    this.fireBypassed({ hash });
  }

  private _stopListening(): void {
    if (this.fnHashChanged) this.oHashChanger?.detachEvent("hashChanged", this.fnHashChanged);
    this._bIsInitialized = false;
  }
}
