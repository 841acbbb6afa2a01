/*
 * Writes the indicator as one `div` with the progressbar role, which carries its tooltip, size and
 * class and wraps the shared busy animation.
 */
import { getCore } from "../../kit/core";
import { BUSY_ANIMATION } from "../control/busyOverlay";
import { addWidth, writeTooltip } from "../rendering/attributes";
import type { RenderWriter } from "../rendering/RenderManager";
import type LocalBusyIndicator from "./LocalBusyIndicator";

const LocalBusyIndicatorRenderer = {
  render(rm: RenderWriter, indicator: LocalBusyIndicator): void {
    // An indicator without a tooltip still gets a name for screen readers, from the library's
    // texts.
    const label = indicator.getTooltip_AsString() || getCore().getLibraryResourceBundle().getText("BUSY_TEXT");

    rm.write("<div").writeControlData(indicator).writeAccessibilityState({ role: "progressbar", label });
    writeTooltip(rm, indicator);
    addWidth(rm, indicator.getWidth());
    // Without a height no style is added, which leaves the height to the style sheet.
    if (indicator.getHeight()) rm.addStyle("height", indicator.getHeight());
    rm.addClass("qelUiLocalBusyIndicatorControl").writeClasses().writeStyles();
    rm.write(">", BUSY_ANIMATION, "</div>");
  },
};

export default LocalBusyIndicatorRenderer;
