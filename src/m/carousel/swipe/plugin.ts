// Publishes the swipe engine: in the global namespace, and as the operation `carousel` of element sets.

import { type ElementSet, extendSets } from "../../../platform/dom";
import { SwipeEngine, type SwipeOptions } from "./engine";
import { UI } from "./namespace";
import { Utils } from "./utils";

export interface CarouselElement extends HTMLElement {
  _carousel?: SwipeEngine | null;
}

declare module "../../../platform/dom" {
  interface ElementSetPlugins {
    /** Gives each element an engine, unless it has one. A text names an operation to run on it, with the argument. */
    carousel(optionsOrAction?: Partial<SwipeOptions> | string, argument?: unknown): this;
  }
}

UI.Utils ??= Utils;
const Engine = (UI.Carousel ??= SwipeEngine);

function carousel(this: ElementSet, optionsOrAction?: Partial<SwipeOptions> | string, argument?: unknown): ElementSet {
  const action = typeof optionsOrAction === "string" ? optionsOrAction : undefined;
  const options = { ...carousel.defaults, ...(typeof optionsOrAction === "object" && optionsOrAction) };
  return this.each((_, element: CarouselElement) => {
    element._carousel ??= new Engine(element, options);
    if (action) element._carousel._run(action, argument);
    if (action === "destroy") element._carousel = null;
  });
}

/** The options of every engine that the operation creates. */
carousel.defaults = {} satisfies Partial<SwipeOptions>;

extendSets({ carousel });
