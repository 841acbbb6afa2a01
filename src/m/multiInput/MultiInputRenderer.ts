/*
 * Nests the inherited input markup in two further boxes: openInputTag opens both and renders the
 * tokenizer between them, so closeInputTag has to end both. Before anything is written, it copies
 * the mode from the property to the control, as the check for the expanded view relies on that
 * flag.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import InputRenderer from "../input/InputRenderer";
import type MultiInput from "./MultiInput";

/** A border around the tokens and the field, and after it an unseen element that measures the field's text. */
const MultiInputRenderer = Renderer.extend(InputRenderer, {
  openInputTag(rm: RenderWriter, input: MultiInput): void {
    input._isMultiLineMode = input.getEnableMultiLineMode();
    // This comes before the tokenizer is written, since it changes which tokens are visible. Three
    // tokens leave the last one showing and a count of 2.
    if (input._isMultiLineMode && !input._isExpanded()) {
      input._showIndicator();
      input._setContainerSizesDelayed();
    }

    rm.write("<div").writeAttribute("id", `${input.getId()}-border`).addClass("qelMMultiInputBorder");
    rm.addClass(input._isExpanded() && "qelMMultiInputMultiModeBorder");
    rm.addClass(input.getTokens().length === 0 && "qelMMultiInputNoToken");
    rm.writeClasses().write(">");
    this._renderTokens(rm, input);
    this._renderInput(rm, input);
  },

  _renderTokens(rm: RenderWriter, input: MultiInput): void {
    rm.renderControl(input._tokenizer);
  },

  _renderInput(rm: RenderWriter, input: MultiInput): void {
    rm.write("<div").addClass("qelMMultiInputInputContainer");
    rm.addClass(input._isExpanded() && "qelMMultiInputMultiModeInputContainer");
    rm.writeClasses().write(">");
    InputRenderer.openInputTag.call(this, rm, input);
  },

  writeInnerAttributes(rm: RenderWriter, input: MultiInput): void {
    // A new rendering replaces the element on which _showIndicator set the attribute, so it is
    // written again here.
    if (input.getEnableMultiLineMode() && input._bShowIndicator) rm.writeAttribute("readonly", "readonly");
  },

  closeInputTag(rm: RenderWriter): void {
    rm.write('</div></div><div class="qelMMultiInputShadowDiv"></div>');
  },
});

export default MultiInputRenderer;
