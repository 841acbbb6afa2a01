import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { getObject } from "../../kit/objects";
import type { Routes } from "../routing/routeConfig";
import type { default as Router, RouterConfig } from "../routing/Router";
import type { TargetOptions } from "../routing/Target";
import type Targets from "../routing/Targets";
import type Views from "../routing/Views";
import type UIComponent from "./UIComponent";

// The routing classes are loaded only for a component that has routes or targets.

/** The defaults of all routes and targets. A class given by name must have been loaded. */
export interface RoutingConfig extends RouterConfig {
  routerClass?: string | typeof Router;
  targetsClass?: string | typeof Targets;
}

export interface RoutingSection {
  routes?: Routes;
  targets?: Record<string, TargetOptions>;
  config?: RoutingConfig;
}

/** Creates the router. It keeps `config` without copying it, and so sees what is added to it later. */
export function createRouter(owner: UIComponent, { routes, targets }: RoutingSection, config: RoutingConfig): Router {
  const RouterClass = chooseClass(config.routerClass, load("qel/ui/core/routing/Router"));
  return new RouterClass(routes, config, owner, targets);
}

export function createViews(owner: UIComponent): Views {
  return new (load("qel/ui/core/routing/Views"))({ component: owner });
}

export function createTargets(views: Views, { targets }: RoutingSection, config: RoutingConfig): Targets {
  const TargetsClass = chooseClass(config.targetsClass, load("qel/ui/core/routing/Targets"));
  return new TargetsClass({ targets, config, views });
}

function chooseClass<Class>(given: string | Class | undefined, DefaultClass: Class): Class {
  if (!given) return DefaultClass;

  const Class = typeof given === "string" ? getObject<Class>(given) : given;
  if (Class) return Class;
  const message = `The specified class for router or targets '${String(given)}' is undefined.`;
  log.error(message);
  throw new Error(message);
}
