// The user can remove a token. It then has no parent, but keeps an id that is needed again: by its binding, or when the row or
// view around it is made anew.

import type Control from "../../core/Control";
import { containsOrEquals } from "../../kit/dom";
import type Token from "./Token";

type TokenOwner = Control & { getTokens(): Token[] };

/** The tokens that each owner's binding made last, and those that the user has removed since. */
const madeLast = new WeakMap<TokenOwner, Token[]>();

/** Makes the bound tokens anew. If the one with the focus is not among them any more, `focusRow` takes the focus over. */
export function rebuildBoundTokens(owner: TokenOwner, focusRow: () => void): void {
  const focused = madeLast.get(owner)?.find((token) => containsOrEquals(token.getDomRef(), document.activeElement));
  destroyRemovedBoundTokens(owner);
  owner.updateAggregation("tokens");
  madeLast.set(owner, owner.getTokens());
  if (focused && !owner.getTokens().some((token) => token.getId() === focused.getId())) focusRow();
}

export function destroyRemovedBoundTokens(owner: TokenOwner): void {
  for (const token of madeLast.get(owner) ?? []) if (!token.getParent()) token.destroy();
}

/** Has tokens that the user has removed go along with their owner, unless they are elsewhere by then. */
export function noteRemovedTokens(owner: TokenOwner, tokens: readonly Token[]): void {
  madeLast.set(owner, [...(madeLast.get(owner) ?? []), ...tokens]);
}
