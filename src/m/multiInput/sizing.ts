import type Token from "../token/Token";
import { pixelsPerRem } from "../../kit/dom";
import type MultiInput from "./MultiInput";

/** The pixels kept free for a scroll bar in the expanded view. */
const SCROLLBAR_WIDTH = 17;

/** The widths of the token row and the text field, in pixels. */
interface Shares {
  tokens: number;
  text: number;
}

/** Divides one line: the text gets what it needs and what the tokens leave, and the tokens scroll in the rest. */
function shareLine(room: number, needed: Shares): Shares {
  const text = needed.tokens + needed.text < room ? room - needed.tokens : Math.min(needed.text + 1, room);
  return { text, tokens: room - text };
}

export function shareWidth(input: MultiInput): void {
  const field = input.$("inner").css("width", "");
  const shadow = input.$().children(".qelMMultiInputShadowDiv").text(input.getValue());
  const needed = { tokens: input._tokenizer.getScrollWidth(), text: shadow.width() ?? 0 };
  // The value help, or a description together with it
  const aside = field.next().outerWidth(true) ?? 0;
  const room = Math.max((input.$("border").width() ?? 0) - aside, 0);

  const line = Math.max(room - SCROLLBAR_WIDTH, 0);
  const { tokens, text } = input._isExpanded() ? { tokens: line, text: line } : shareLine(room, needed);
  field.css("width", `${text}px`);
  input._tokenizer.setPixelWidth(tokens);
  if (input._isExpanded() && field[0] === document.activeElement) showLastLine(input.getDomRef("border"));

  const lastCopy = input._tokenizerInPopup?.getTokens().at(-1);
  if (lastCopy) fitIntoDialog(input, lastCopy);
}

function showLastLine(border: HTMLElement | null): void {
  if (border) border.scrollTop = border.scrollHeight;
}

function fitIntoDialog(input: MultiInput, token: Token): void {
  const padding = 2 * pixelsPerRem();
  const room = (input._oSuggestionPopup?.$("scrollCont").width() ?? 0) - padding;
  if (room <= 0 || room >= (token.$().outerWidth() ?? 0)) return;
  token.$().outerWidth(room, true).css({ overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" });
}
