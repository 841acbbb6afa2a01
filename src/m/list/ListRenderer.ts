/*
 * Chooses how a list is rendered: without columns in the plain frame, with columns as a table, or
 * not at all but for a warning if columns are incompatible.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import type List from "./List";
import ListBaseRenderer from "./ListBaseRenderer";

const ListRenderer = Renderer.extend(ListBaseRenderer, {
  render(rm: RenderWriter, list: List): void {
    if (list.getColumns().length === 0) {
      ListBaseRenderer.render.call(this, rm, list);
    } else if (list._isColumnsIncompatible()) {
      log.warning(
        `Does not render qel.m.List#${list.getId()} with columns aggregation when compatibility version is 1.16 or ` +
          "higher. Instead use qel.m.Table control!",
      );
    } else {
      const TableRenderer = load("qel/m/TableRenderer");
      // TableRenderer's members are laid over this renderer, while the frame is still the base
      // `render`.
      ListBaseRenderer.render.call(Renderer.extend<object, typeof TableRenderer>(this, TableRenderer), rm, list);
    }
  },
});

export default ListRenderer;
