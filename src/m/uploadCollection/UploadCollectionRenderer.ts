/*
 * Wraps the collection's inner list in one root element. The lines are the list's content, so
 * nothing of them is written here.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type UploadCollection from "./UploadCollection";

const UploadCollectionRenderer = {
  render(rm: RenderWriter, collection: UploadCollection): void {
    rm.write("<div").writeControlData(collection).addClass("qelMUC").writeClasses().write(">");
    rm.renderControl(collection._oList);
    rm.write("</div>");
  },
};

export default UploadCollectionRenderer;
