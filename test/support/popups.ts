import type EventProvider from "../../src/base/EventProvider";
import { getCore } from "../../src/kit/core";

const LIFE_CYCLE = ["beforeOpen", "afterOpen", "beforeClose", "afterClose"];

/** The names of the opening and closing events, and of any `others`, that are fired from now on. */
export function eventsOf(popup: EventProvider, ...others: string[]): string[] {
  const fired: string[] = [];
  for (const name of [...LIFE_CYCLE, ...others]) popup.attachEvent(name, () => fired.push(name));
  return fired;
}

/** Waits for the next event of this name, and gives its parameters. */
export function next(source: EventProvider, name: string): Promise<Record<string, unknown>> {
  return new Promise((resolve) => source.attachEventOnce(name, (event) => resolve({ ...event.getParameters() })));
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
