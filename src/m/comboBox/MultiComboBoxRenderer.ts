/*
 * Renders the multi-selection variant, in which the tokens and the field share one bordered box.
 * The base renderer still writes the field itself; the overrides wrap its opening and closing
 * tags, so the two must stay in balance.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ComboBoxBaseRenderer from "./ComboBoxBaseRenderer";
import type MultiComboBox from "./MultiComboBox";

const MultiComboBoxRenderer = Renderer.extend(ComboBoxBaseRenderer, {
  CSS_CLASS: "qelMMultiComboBox",
  DOT_CSS_CLASS: ".qelMMultiComboBox",

  addOuterClasses(rm: RenderWriter, box: MultiComboBox): void {
    ComboBoxBaseRenderer.addOuterClasses.call(this, rm, box);
    rm.addClass("qelMMultiComboBox");
  },

  addInnerClasses(rm: RenderWriter, box: MultiComboBox): void {
    ComboBoxBaseRenderer.addInnerClasses.call(this, rm, box);
    rm.addClass("qelMMultiComboBoxInputInner");
  },

  openInputTag(rm: RenderWriter, box: MultiComboBox): void {
    rm.write(`<div id="${box.getId()}-border" class="qelMMultiComboBoxBorder">`);
    // The tokenizer comes before the container of the field, so tokens precede the typed text in
    // the document.
    rm.renderControl(box._oTokenizer);
    rm.write('<div class="qelMMultiComboBoxInputContainer">');
    ComboBoxBaseRenderer.openInputTag.call(this, rm, box);
  },

  /** Closes the field and the border, and adds an unseen element that measures the typed text. */
  closeInputTag(rm: RenderWriter, box: MultiComboBox): void {
    // The field has to end first, since the two closing tags after it belong to the input
    // container and the border that openInputTag has opened.
    ComboBoxBaseRenderer.closeInputTag.call(this, rm, box);
    rm.write('</div></div><div class="qelMMultiComboBoxShadowDiv"></div>');
  },
});

export default MultiComboBoxRenderer;
