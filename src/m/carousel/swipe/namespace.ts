import { $ } from "../../../platform/dom";
import type { SwipeEngine } from "./engine";
import type { Utils } from "./utils";

interface Parts {
  /** Stands before each class name of an engine that has no prefix of its own. */
  classPrefix: string;
  Utils?: typeof Utils;
  Carousel?: typeof SwipeEngine;
}

declare global {
  var Pellorin: { $?: typeof $; UI?: Parts } | undefined;
}

const namespace = (globalThis.Pellorin ??= {});
namespace.$ ??= $;

/** The global `Pellorin.UI`. What a page has put there beforehand stays. */
export const UI: Parts = (namespace.UI ??= { classPrefix: "" });
