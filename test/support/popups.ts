import type EventProvider from "../../src/base/EventProvider";
import { getCore } from "../../src/kit/core";
import { namesFired } from "./events";

const LIFE_CYCLE = ["beforeOpen", "afterOpen", "beforeClose", "afterClose"];

/** The names of the opening and closing events, and of any `others`, that are fired from now on. */
export function eventsOf(popup: EventProvider, ...others: string[]): string[] {
  return namesFired(popup, ...LIFE_CYCLE, ...others);
}

/** Counts what open popups hold on to. */
export function heldByPopups(): Record<string, number> {
  const core = getCore();
  return {
    nodes: document.querySelectorAll("*").length,
    elements: Object.keys(core.mElements).length,
    subscriptions: Object.keys(core.getEventBus()._mChannels["qel.ui"]?.mEventRegistry ?? {}).length,
    resizeListeners: core.oResizeHandler?.aResizeListeners.length ?? 0,
  };
}
