import { declareClass, isA, published } from "../../base/classes";
import Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ScrollContainer from "../scrollContainer/ScrollContainer";

/** Writes a page without becoming its parent, so that all pages are part of the carousel's one rendering. */
@published
class PageTable extends declareClass(Control, "qel.m.CarouselPageTable", { renderer: renderTable }) {
  declare page: Control;
}

function renderTable(rm: RenderWriter, table: PageTable): void {
  rm.write("<div").writeControlData(table).write(' class="qelMCrslItemTable"><div');
  rm.addClass("qelMCrslItemTableCell").addClass(isA(table.page, "qel.m.Image") && "qelMCrslImg");
  rm.writeClasses().write(">").renderControl(table.page);
  rm.write("</div></div>");
}

/** Creates a box that fills a slide and shows the page in it. The page keeps its parent, and outlives the box. */
export function createPageWrapper(page: Control): ScrollContainer {
  const content = Object.assign(new PageTable(), { page });
  return new ScrollContainer({ horizontal: false, vertical: false, width: "100%", height: "100%", content });
}
