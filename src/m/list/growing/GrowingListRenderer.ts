/*
 * Renders the list as the plain list renderer does while `_isIncompatible()` is false; from
 * compatibility version 1.16 on it writes no markup at all and only logs a warning that carries
 * the list's id.
 */
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import { log } from "../../../kit/log";
import ListRenderer from "../ListRenderer";
import type GrowingList from "./GrowingList";

const GrowingListRenderer = Renderer.extend(ListRenderer, {
  render(rm: RenderWriter, list: GrowingList): void {
    if (!list._isIncompatible()) return ListRenderer.render.call(this, rm, list);
    log.warning(
      `Does not render qel.m.GrowingList#${list.getId()} when compatibility version is 1.16 or higher. ` +
        "Instead use qel.m.List/Table control with growing feature!",
    );
  },
});

export default GrowingListRenderer;
