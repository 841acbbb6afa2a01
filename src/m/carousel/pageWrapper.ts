import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import HTML from "../../core/html/HTML";
import { withRenderManager } from "../../core/rendering/inPlace";
import ScrollContainer from "../scrollContainer/ScrollContainer";

/** A box that fills a slide and shows the page in it. The page keeps its parent, and outlives the box. */
export function createPageWrapper(page: Control): ScrollContainer {
  const cellClasses = isA(page, "qel.m.Image") ? "qelMCrslItemTableCell qelMCrslImg" : "qelMCrslItemTableCell";
  const table = new HTML({
    content: `<div class="qelMCrslItemTable"><div class="${cellClasses}"></div></div>`,
    afterRendering: (event) => withRenderManager((rm) => rm.render(page, event.getSource().$().children()[0])),
  });
  return new ScrollContainer({ horizontal: false, vertical: false, width: "100%", height: "100%", content: table });
}
