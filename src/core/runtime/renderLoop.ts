import { measure } from "../../kit/measure";
import { clearDelayedCall, delayedCall } from "../../kit/timers";
import { afterListeners } from "../../platform/gestures/dispatch";
import { isLeftToBrowser } from "../../platform/gestures/touchToMouse";
import type Core from "../Core";
import { afterRenderings } from "../rendering/afterRenderings";
import { restoreScrollPositions } from "../rendering/keptScroll";
import UIArea from "../UIArea";

/**
 * Starts the one timer that renders all controls invalidated in this turn of the event loop. A frame that comes before it would
 * show lists without their rows, so the rendering is done by then.
 */
export function scheduleRendering(core: Core): void {
  if (core._sRerenderTimer !== undefined) return;
  UIArea._oRenderLog.debug("Registering timer for delayed re-rendering");
  const timer = (core._sRerenderTimer = delayedCall(0, core, () => core.renderPendingUIUpdates()));
  requestAnimationFrame(() => {
    if (core._sRerenderTimer === timer) core.renderPendingUIUpdates();
  });
}

/**
 * Renders what a press has changed before the next one. On a slow page, that comes before any timer or frame, and would find a list
 * without its rows. The browser does its own part after the last listener, such as to send a form, and needs the pressed nodes.
 */
export function renderAfterPresses(core: Core): void {
  const render = () => core.getUIDirty() && core.renderPendingUIUpdates();
  const renderAfter = (event: Event) => afterListeners(event, () => isDone(event) && render());
  for (const type of ["touchend", "mouseup", "click"]) addEventListener(type, renderAfter, true);
  // The mouse moves before it presses something else.
  addEventListener("pointermove", render, true);
}

/** Returns whether the browser has no part left: a finger's tap was sent with all its effects, or what was pressed has gone. */
function isDone(event: Event): boolean {
  return event.type === "touchend" ? !isLeftToBrowser(event) : !(event.target as Node).isConnected;
}

/** Renders until nothing is invalid any more. A limit of 0 or less means a single iteration. */
export function runRenderLoop(core: Core, maxIterations: number): void {
  UIArea._oRenderLog.debug("Render pending UI updates: start");
  measure.start("renderPendingUIUpdates", "Render pending UI updates in all UIAreas");

  const wasRendering = core._bRendering;
  let hasRendered: boolean;
  core._bRendering = true;
  try {
    hasRendered = renderUntilSettled(core, maxIterations);
  } finally {
    core._bRendering = wasRendering;
    if (!wasRendering) restoreScrollPositions();
  }
  // What was to be rendered may have gone meanwhile.
  for (const listener of afterRenderings) listener();

  if (hasRendered) core.fireUIUpdated();
  UIArea._oRenderLog.debug("Render pending UI updates: finished");
  measure.end("renderPendingUIUpdates");
}

function renderUntilSettled(core: Core, maxIterations: number): boolean {
  const isLimited = maxIterations > 0;
  let hasRendered = false;
  let iteration = 0;
  do {
    clearDelayedCall(core._sRerenderTimer);
    core._sRerenderTimer = undefined;

    if (++iteration > maxIterations && isLimited) {
      throw new Error(
        `Rendering has been re-started too many times (${iteration}). ` +
          "Add URL parameter qel-ui-xx-debugRendering=true for a detailed analysis.",
      );
    }
    if (iteration > 1) UIArea._oRenderLog.debug(`Render pending UI updates: iteration ${iteration}`);
    for (const area of Object.values(core.mUIAreas)) hasRendered = area.rerender() || hasRendered;
  } while (isLimited && core._sRerenderTimer !== undefined);
  return hasRendered;
}
