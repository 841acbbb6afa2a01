/*
 * Writes a sheet as one div that holds its fields, then its action buttons, then its cancel
 * button. One icon among the actions is enough to give the whole sheet the class for mixed
 * buttons.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ActionSheet from "./ActionSheet";

const ActionSheetRenderer = {
  render(rm: RenderWriter, sheet: ActionSheet): void {
    const buttons = sheet._getAllButtons();

    rm.write("<div").writeControlData(sheet).addClass("qelMActionSheet");
    rm.addClass(buttons.some((button) => button.getIcon()) && "qelMActionSheetMixedButtons").writeClasses();
    writeTooltip(rm, sheet);
    rm.write(">");
    for (const field of sheet._getFields()) rm.renderControl(field);
    for (const button of buttons) {
      // Toggled at each rendering, because the button keeps its classes and may have gained or
      // lost its icon since.
      button.toggleStyleClass("qelMActionSheetButtonNoIcon", !button.getIcon());
      rm.renderControl(button.addStyleClass("qelMActionSheetButton"));
    }
    rm.renderControl(sheet._getCancelButton());
    rm.write("</div>");
  },
};

export default ActionSheetRenderer;
