/*
 * Writes one element around the hidden `_page` aggregation; the inner page renders header, icon
 * and texts, so no property of the message page is read here.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Page from "../page/Page";
import type MessagePage from "./MessagePage";

const MessagePageRenderer = {
  render(rm: RenderWriter, messagePage: MessagePage): void {
    rm.write("<div").writeControlData(messagePage).writeAttribute("data-qel-ui-fills-parent", true);
    rm.addClass("qelMMessagePage").writeClasses().write(">");
    rm.renderControl(messagePage.getAggregation<Page>("_page"));
    rm.write("</div>");
  },
};

export default MessagePageRenderer;
