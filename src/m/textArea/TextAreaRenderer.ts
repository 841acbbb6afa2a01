/*
 * Supplies the parts of the field's markup that are peculiar to a textarea, on top of
 * InputBaseRenderer. The text stands between the start and end tags, so the value step is emptied
 * and the content step writes it.
 */
import Renderer from "../../core/rendering/Renderer";
import InputBaseRenderer from "../input/InputBaseRenderer";
import type TextArea from "./TextArea";

const TextAreaRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterStyles(rm, area: TextArea) {
    rm.addStyle("height", area.getHeight() || null);
  },

  addOuterClasses(rm) {
    rm.addClass("qelMTextArea");
  },

  openInputTag(rm) {
    rm.write("<textarea");
  },

  // A textarea element has no value attribute; writeInnerContent writes the text instead.
  writeInnerValue() {},

  writeInnerAttributes(rm, area: TextArea) {
    const wrapping = area.getWrapping();
    rm.writeAttribute("rows", area.getRows()).writeAttribute("cols", area.getCols());
    // "Hard" becomes wrap="hard". Without a wrapping the attribute is left out.
    if (wrapping) rm.writeAttribute("wrap", wrapping.toLowerCase());
  },

  addInnerClasses(rm) {
    rm.addClass("qelMTextAreaInner");
  },

  writeInnerContent(rm, area: TextArea) {
    // The parser drops a line break that follows the start tag.
    if (area.getValue().startsWith("\n")) rm.write("\n");
    rm.writeEscaped(area.getValue());
  },

  closeInputTag(rm) {
    rm.write("</textarea>");
  },
});

export default TextAreaRenderer;
