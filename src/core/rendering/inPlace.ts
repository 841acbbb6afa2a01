// For controls that write a part of themselves again, without being invalidated.

import { getCore } from "../../kit/core";
import type Control from "../Control";
import type { InsertPosition } from "./markup";
import type { RenderFacade } from "./RenderManager";

/** Runs `work` with a new render manager, and destroys that afterwards. */
export function withRenderManager(work: (rm: RenderFacade) => void): void {
  const rm = getCore().createRenderManager();
  work(rm);
  rm.destroy();
}

/** Renders controls in place of the target's content, or at a position among its children. */
export function renderControlsInto(target: HTMLElement, controls: readonly Control[], position?: InsertPosition): void {
  withRenderManager((rm) => {
    for (const control of controls) rm.renderControl(control);
    rm.flush(target, false, position);
  });
}
