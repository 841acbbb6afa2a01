import type { RenderFacade, RenderWriter } from "../../core/rendering/RenderManager";
import { renderClassic } from "./classicMarkup";
import type ObjectHeader from "./ObjectHeader";
import { renderColumns, renderResponsive, renderTitleText } from "./responsiveMarkup";
import { chooseStates } from "./states";

const ObjectHeaderRenderer = {
  render(rm: RenderWriter, header: ObjectHeader): void {
    if (header.getResponsive()) renderResponsive(rm, header);
    else renderClassic(rm, header);
  },

  /** Replaces the text of a responsive header's title with at most `limit` characters of it. */
  _rerenderTitle(rm: RenderFacade, header: ObjectHeader, limit: number): void {
    const place = header.getDomRef("txt");
    if (!place) return;
    renderTitleText(rm, header.getTitle(), limit);
    rm.flush(place);
  },

  /** Shares a responsive header's attributes and statuses among the columns that fit now. */
  _rerenderResponsiveStates(rm: RenderFacade, header: ObjectHeader): void {
    const place = header.getDomRef("states");
    if (!place) return;
    renderColumns(rm, header, chooseStates(rm, header));
    rm.flush(place);
  },
};

export default ObjectHeaderRenderer;
