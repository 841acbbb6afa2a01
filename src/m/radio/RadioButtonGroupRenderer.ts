/*
 * Writes the group's element and, inside it, the radio buttons in `aRBs`, which the group made
 * from its `buttons`. The number of columns decides between a plain list, a single row and a grid,
 * and only the grid wraps each radio button in a cell.
 */
import { addWidth, writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type RadioButtonGroup from "./RadioButtonGroup";

const RadioButtonGroupRenderer = {
  render(rm: RenderWriter, group: RadioButtonGroup): void {
    const radios = group.aRBs ?? [];
    const columns = group.getColumns();
    // Three radio buttons in four columns make a row. Five need a grid, and so do three once a
    // width is set.
    const isRow = columns > 1 && columns >= radios.length && !group.getWidth();
    const isGrid = columns > 1 && !isRow;

    rm.write("<div")
      .writeControlData(group)
      .addClass("qelMRbG")
      .addClass(isRow && "qelMRbG1Row");
    if (isGrid) {
      rm.addClass("qelMRbGTab").addClass(group.getWidth() && "qelMRbGTabFlex");
      rm.addStyle("--radio-columns", columns);
    }
    addWidth(rm, group.getWidth());
    writeTooltip(rm, group);
    writeTextDirection(rm, group.getTextDirection());
    rm.writeAccessibilityState(group, { role: "radiogroup", invalid: group.getValueState() === "Error" || null });
    rm.writeClasses().writeStyles().write(">");

    // In a grid, an invisible radio button keeps its cell, since the keys count it.
    for (const radio of radios) {
      if (isGrid) rm.write('<div class="qelMRbGCol">');
      rm.renderControl(radio);
      if (isGrid) rm.write("</div>");
    }
    rm.write("</div>");
  },
};

export default RadioButtonGroupRenderer;
