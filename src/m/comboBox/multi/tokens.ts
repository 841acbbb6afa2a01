// The tokens in the field of a multi-combo box, one for each selected item.

import { showsItem } from "../../../base/managed/atWork";
import type Item from "../../../core/items/Item";
import { containsOrEquals } from "../../../kit/dom";
import type { ControlEvent } from "../../../kit/events";
import type { TextField } from "../../input/InputBase";
import { toRem } from "../../shared/sizes";
import Token from "../../token/Token";
import Tokenizer from "../../token/Tokenizer";
import type MultiComboBox from "../MultiComboBox";
import { TOKEN_KEY } from "../names";

export function createTokenizer(box: MultiComboBox): Tokenizer {
  const tokenizer = new Tokenizer().attachTokenChange((event) => {
    const { type, token } = event.getParameters();
    if (type === Tokenizer.TokenChangeType.Removed && token) followRemoval(box, token);
  });
  tokenizer.addEventDelegate({ onAfterRendering: () => box._setContainerSizes() });
  return tokenizer.setParent(box, null, true);
}

/** Deselects the item of a token that the user has deleted. Tokens that the box drops itself have no item by then. */
function followRemoval(box: MultiComboBox, token: Token): void {
  const item = !box._oSelection.isBatching() && box._getItemByToken(token);
  if (!item) return;
  if (containsOrEquals(box._oTokenizer?.getDomRef(), document.activeElement)) box.focus();
  box.removeSelection(box._optionsFor(item, { fireChangeEvent: true, fireFinishEvent: true, tokenUpdated: true }));
}

/** Makes the item's token. One that replaces another stays selected if that was. */
export function addToken(box: MultiComboBox, item: Item, key: string): void {
  const id = `${box.getId()}-token-${item.getId()}`;
  // A cloned item still names the token of its original.
  const former = box._getTokenByItem(item);
  const isOwn = former?.getId() === id;
  if (isOwn) dropToken(box, item);
  const token = new Token(id);
  token.setKey(key).setText(item.getText()).setTooltip(item.getText()).setEditable(box.getEditable());
  token.setSelected(isOwn && former.getSelected(), true);
  item.data(TOKEN_KEY, token);
  showsItem(token, item);
  // A tokenizer that is not in the page yet comes with the control's rendering.
  box._oTokenizer?.addToken(token, !box._oTokenizer.isActive());
}

export function dropToken(box: MultiComboBox, item: Item, hasLeftTokenizer?: boolean): void {
  const token = box._getTokenByItem(item);
  item.data(TOKEN_KEY, null);
  if (token?.getParent() && !hasLeftTokenizer) box._oTokenizer?.removeToken(token);
  token?.destroy();
}

export function markPresence(box: MultiComboBox): void {
  box.toggleStyleClass("qelMMultiComboBoxHasToken", box._hasTokens());
}

/** Selects all tokens, for Ctrl+A in an empty field. */
export function selectAll(box: MultiComboBox, event: ControlEvent): void {
  if (!box._acceptsInput() || box.getValue() || !box._hasTokens()) return;
  box._oTokenizer?.focus();
  box._oTokenizer?.selectAllTokens(true);
  event.preventDefault();
}

/** Tells whether a key was pressed in the field, with nothing between the caret and the tokens. */
export function isNextToCaret(box: MultiComboBox, { target }: ControlEvent): boolean {
  const field = box.getDomRef<TextField>("inner");
  return box._acceptsInput() && box._hasTokens() && target === field && field.selectionEnd === 0;
}

/** Divides the width: the typed text and the arrow get what they need, and the tokens scroll in the rest. */
export function shareWidth(box: MultiComboBox): void {
  const available = box.$("border").width() ?? 0;
  const tokenizer = box._oTokenizer;
  if (available <= 0 || !tokenizer) return;

  const shadow = box.$().children(".qelMMultiComboBoxShadowDiv").text(box.getValue());
  const leastInputWidth = (shadow.outerWidth() ?? 0) + (box.$("arrow").outerWidth(true) ?? 0);
  const tokenRoom = available - leastInputWidth;
  const tokenWidth = tokenizer.getScrollWidth();

  if (tokenWidth > tokenRoom) tokenizer.setPixelWidth(Math.max(tokenRoom, 0));
  else tokenizer.$().css("width", "");
  box.$("inner").css("width", toRem(Math.max(available - tokenWidth, leastInputWidth)));
}
