/*
 * Adapts the base row frame to a group header, which can stand in a list or in a table. The
 * methods that depend on the place ask `getTable()` themselves, so the opening tag, cells, closing
 * tag and role agree as long as the parent stays the same during rendering.
 */
import { writeTextDirection } from "../../../core/rendering/attributes";
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type GroupHeaderListItem from "./GroupHeaderListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

/** Renders a group header. In a table it is a row of two cells: the title across the columns, and the type. */
const GroupHeaderListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  openItemTag(rm: RenderWriter, item: GroupHeaderListItem): void {
    rm.write(item.getTable() ? "<tr" : "<li");
  },

  closeItemTag(rm: RenderWriter, item: GroupHeaderListItem): void {
    rm.write(item.getTable() ? "</tr>" : "</li>");
  },

  renderLIAttributes(rm: RenderWriter, item: GroupHeaderListItem): void {
    rm.addClass("qelMGHLI").addClass(item.getUpperCase() && "qelMGHLIUpperCase");
  },

  renderLIContentWrapper(rm: RenderWriter, item: GroupHeaderListItem): void {
    const table = item.getTable();
    if (table) rm.write(`<td class="qelMGHLICell" role="gridcell" colspan="${table.getColSpan()}">`);
    // Called with this renderer as `this`, so that the base wrapper uses the `renderLIContent` and
    // `handleNoFlex` defined here.
    ListItemBaseRenderer.renderLIContentWrapper.call(this, rm, item);
    if (table) rm.write("</td>");
  },

  renderLIContent(rm: RenderWriter, item: GroupHeaderListItem): void {
    rm.write('<label class="qelMGHLITitle"');
    writeTextDirection(rm, item.getTitleTextDirection());
    rm.write(">").writeEscaped(item.getTitle());
    // The count is a string: "5" adds " (5)" and "0" adds " (0)", while null or "" adds nothing.
    if (item.getCount()) rm.writeEscaped(` (${item.getCount()})`);
    rm.write("</label>");
  },

  renderType(rm: RenderWriter, item: GroupHeaderListItem): void {
    const table = item.getTable();
    // The cell is written even without a type icon, so that the row keeps its second cell.
    if (table) rm.write('<td role="gridcell" class="qelMListTblNavCol">');
    ListItemBaseRenderer.renderType.call(this, rm, item);
    if (table) rm.write("</td>");
  },

  // The base's counter is a div, which in a table would land between the two cells.
  renderCounter(): void {},

  handleNoFlex(): boolean {
    return false;
  },

  getAriaRole(item: GroupHeaderListItem): string {
    return item.getTable() ? "row" : "option";
  },

  getAriaDescribedBy(item: GroupHeaderListItem): string {
    return `${this.getAriaAnnouncement("group_header")} ${ListItemBaseRenderer.getAriaDescribedBy.call(this, item)}`;
  },
});

export default GroupHeaderListItemRenderer;
