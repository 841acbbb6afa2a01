// The user can remove a token that a binding has made. It then has no parent, but keeps an id that the binding needs.

import type Control from "../../core/Control";
import type Token from "./Token";

type TokenOwner = Control & { getTokens(): Token[] };

/** The tokens that each owner's binding made last. */
const madeLast = new WeakMap<TokenOwner, Token[]>();

export function rebuildBoundTokens(owner: TokenOwner): void {
  destroyRemovedBoundTokens(owner);
  owner.updateAggregation("tokens");
  madeLast.set(owner, owner.getTokens());
}

export function destroyRemovedBoundTokens(owner: TokenOwner): void {
  for (const token of madeLast.get(owner) ?? []) if (!token.getParent()) token.destroy();
}
