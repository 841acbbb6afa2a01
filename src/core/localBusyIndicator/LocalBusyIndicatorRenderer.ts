import { getCore } from "../../kit/core";
import { BUSY_ANIMATION } from "../control/busyOverlay";
import { writeTooltip } from "../rendering/attributes";
import type { RenderWriter } from "../rendering/RenderManager";
import type LocalBusyIndicator from "./LocalBusyIndicator";

const LocalBusyIndicatorRenderer = {
  render(rm: RenderWriter, indicator: LocalBusyIndicator): void {
    const tooltip = indicator.getTooltip_AsString();
    const label = tooltip || getCore().getLibraryResourceBundle("qel.ui.core").getText("BUSY_TEXT");

    rm.write("<div").writeControlData(indicator).writeAccessibilityState({ role: "progressbar", label });
    writeTooltip(rm, indicator);
    if (indicator.getWidth()) rm.addStyle("width", indicator.getWidth());
    if (indicator.getHeight()) rm.addStyle("height", indicator.getHeight());
    rm.addClass("qelUiLocalBusyIndicatorControl").writeClasses().writeStyles();
    rm.write(">", BUSY_ANIMATION, "</div>");
  },
};

export default LocalBusyIndicatorRenderer;
