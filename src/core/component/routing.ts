import { log } from "../../kit/log";
import { getObject } from "../../kit/objects";
import { requireClass } from "../runtime/lazyStubs";
import type UIComponent from "./UIComponent";

// What a UI component uses of routing. The classes are loaded only for a component that has routes or targets.

export interface Views {
  destroy(): void;
}

export interface Targets {
  _setRootViewId(id: string): void;
  destroy(): void;
}

export interface Router {
  getTargets(): Targets | undefined;
  getViews(): Views | undefined;
  destroy(): void;
}

type ClassOf<Instance> = new (...args: unknown[]) => Instance;

/** The defaults of all routes and targets. A class given by name must have been loaded. */
export interface RoutingConfig {
  routerClass?: string | ClassOf<Router>;
  targetsClass?: string | ClassOf<Targets>;
  /** The id of the view that holds the containers; by default the root view's. */
  targetParent?: string;
  [option: string]: unknown;
}

export interface RoutingSection {
  routes?: Record<string, object> | object[];
  targets?: Record<string, object>;
  config?: RoutingConfig;
}

/** The router keeps `config` itself, and so sees what is added to it later. */
export function createRouter(owner: UIComponent, { routes, targets }: RoutingSection, config: RoutingConfig): Router {
  const RouterClass = chooseClass(config.routerClass, "qel.ui.core.routing.Router");
  return new RouterClass(routes, config, owner, targets);
}

export function createViews(owner: UIComponent): Views {
  const ViewsClass = requireClass<ClassOf<Views>>("qel.ui.core.routing.Views")!;
  return new ViewsClass({ component: owner });
}

export function createTargets(views: Views, { targets }: RoutingSection, config: RoutingConfig): Targets {
  const TargetsClass = chooseClass(config.targetsClass, "qel.ui.core.routing.Targets");
  return new TargetsClass({ targets, config, views });
}

function chooseClass<Instance>(given: string | ClassOf<Instance> | undefined, defaultName: string): ClassOf<Instance> {
  const DefaultClass = requireClass<ClassOf<Instance>>(defaultName)!;
  if (!given) return DefaultClass;

  const Class = typeof given === "string" ? getObject<ClassOf<Instance>>(given) : given;
  if (Class) return Class;
  const message = `The specified class for router or targets '${String(given)}' is undefined.`;
  log.error(message);
  throw new Error(message);
}
