// The user can remove a token that a binding has made. It then has no parent, but keeps an id that the binding needs.

import type Control from "../../core/Control";
import { containsOrEquals } from "../../kit/dom";
import type Token from "./Token";

type TokenOwner = Control & { getTokens(): Token[] };

/** The tokens that each owner's binding made last. */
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
