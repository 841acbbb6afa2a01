/*
 * Adds a class to the standard list row and fills it with the value's text, styled by the owning
 * list's `wordWrap`.
 */
import { isA } from "../../base/classes";
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ListItemBaseRenderer from "../list/items/ListItemBaseRenderer";
import type FacetFilterItem from "./FacetFilterItem";

const FacetFilterItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter): void {
    rm.addClass("qelMFFLI");
  },

  renderLIContent(rm: RenderWriter, item: FacetFilterItem): void {
    const list = item.getList();
    // An item outside a `FacetFilterList` has no `wordWrap` to ask for, so it gets the plain title
    // class.
    const titleClass = isA(list, "qel.m.FacetFilterList") && list.getWordWrap() ? "qelMFFLITitleWrap" : "qelMFFLITitle";
    rm.write(`<div class="${titleClass}">`).writeEscaped(item.getText()).write("</div>");
  },
});

export default FacetFilterItemRenderer;
