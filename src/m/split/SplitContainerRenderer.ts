/*
 * Writes the markup of a split container and decides which of its two areas appear in it. On a
 * phone the root holds the master navigation container alone; elsewhere it holds the detail
 * container, preceded by the master unless the popover owns that. Rendering therefore also settles
 * the master's parent. The optional hooks are looked up on the object that `render` is called on.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { adoptMaster, releaseMaster } from "./masterPopover";
import { MODE_CLASSES } from "./modes";
import type SplitContainer from "./SplitContainer";

interface Hooks {
  /** Adds classes and styles to the root; it must not write the `class` or `style` attribute itself. */
  renderAttributes?(rm: RenderWriter, split: SplitContainer): void;
  /** Writes the root's first child. */
  renderBeforeContent?(rm: RenderWriter, split: SplitContainer): void;
}

const SplitContainerRenderer = {
  render(this: Hooks, rm: RenderWriter, split: SplitContainer): void {
    const { phone } = Device.system;
    rm.write("<div")
      .writeControlData(split)
      .writeAttribute("data-qel-ui-fills-parent", true)
      .addClass("qelMSplitContainer");
    this.renderAttributes?.(rm, split);
    if (!phone) {
      rm.addClass(!Device.orientation.landscape && "qelMSplitContainerPortrait");
      rm.addClass(MODE_CLASSES[split.getMode()]);
    }
    // The hook and the mode must have added their classes by now, since the root's tag ends just
    // below.
    rm.writeClasses().writeStyles();
    writeTooltip(rm, split);
    rm.write(">");

    this.renderBeforeContent?.(rm, split);
    if (phone) rm.renderControl(split._oMasterNav.addStyleClass("qelMSplitContainerMobile"));
    else renderAreas(rm, split);
    rm.write("</div>");
  },
};

function renderAreas(rm: RenderWriter, split: SplitContainer): void {
  // In this case the master gets no markup here, because it belongs to the popover's content.
  if (split.getMode() === "PopoverMode" && !Device.orientation.landscape) {
    adoptMaster(split);
  } else {
    releaseMaster(split);
    rm.renderControl(split._oMasterNav.addStyleClass("qelMSplitContainerMaster"));
  }
  rm.renderControl(split._oDetailNav.addStyleClass("qelMSplitContainerDetail"));
}

export default SplitContainerRenderer;
