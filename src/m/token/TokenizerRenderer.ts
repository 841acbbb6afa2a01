/*
 * Writes a tokenizer as two nested divs around its tokens, which render themselves in their order:
 * a root that script can focus though Tab skips it, and a scroll container whose id is derived
 * from the tokenizer's.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Tokenizer from "./Tokenizer";

const TokenizerRenderer = {
  render(rm: RenderWriter, tokenizer: Tokenizer): void {
    rm.write('<div tabindex="-1"').writeControlData(tokenizer).addClass("qelMTokenizer").writeClasses().write(">");
    rm.write(`<div id=${tokenizer.getId()}-scrollContainer class="qelMTokenizerScrollContainer">`);
    this._renderTokens(rm, tokenizer);
    rm.write("</div></div>");
  },

  _renderTokens(rm: RenderWriter, tokenizer: Tokenizer): void {
    for (const token of tokenizer.getTokens()) rm.renderControl(token);
  },
};

export default TokenizerRenderer;
