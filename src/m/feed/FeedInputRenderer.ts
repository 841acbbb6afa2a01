/*
 * Writes a feed input's root element, then the user's picture if icons are shown, then a container
 * with the text area and the button that the control itself creates.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type FeedInput from "./FeedInput";
import { openFigure } from "./figure";

const FeedInputRenderer = {
  render(rm: RenderWriter, input: FeedInput): void {
    const id = input.getId();
    rm.write("<div").writeControlData(input).addClass("qelMFeedIn");
    if (!input.getShowIcon()) rm.addClass("qelMFeedInNoIcon");
    rm.writeClasses().write(">");
    if (input.getShowIcon()) this._addImage(rm, input, id);

    rm.write(`<div id="${id}-container" class="qelMFeedInContainer">`);
    rm.renderControl(input._getTextArea());
    rm.renderControl(input._getPostButton());
    rm.write("</div></div>");
  },

  _addImage(rm: RenderWriter, input: FeedInput, id: string): void {
    openFigure(rm, id, "qelMFeedInFigure", input.getIcon());
    // Asked for at every rendering, because the getter hands the current icon and density setting
    // to the image.
    rm.renderControl(input._getImageControl());
    rm.write("</figure>");
  },
};

export default FeedInputRenderer;
