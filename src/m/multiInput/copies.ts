// A row of copies of another row's tokens, which knows whose copies the user has deleted.

import type Token from "../token/Token";
import Tokenizer from "../token/Tokenizer";

/** For each such row, every copy that it has ever had, with its original. */
const originalsByRow = new WeakMap<Tokenizer, Map<Token, Token>>();

export function copyRow(source: Tokenizer): Tokenizer {
  const originals = new Map(source.getTokens().map((token) => [token.clone(), token]));
  const row = new Tokenizer({ tokens: [...originals.keys()] });
  originalsByRow.set(row, originals);
  return row;
}

/** Appends a copy of the token to the row, without a `tokenChange`. */
export function appendCopy(row: Tokenizer, token: Token): void {
  const copy = token.clone();
  originalsByRow.get(row)?.set(copy, token);
  row._listenToToken(copy);
  row.insertToken(copy, row.getTokens().length);
}

export function originalsOfDeleted(row: Tokenizer): Token[] {
  return Array.from(originalsByRow.get(row) ?? []).flatMap(([copy, token]) => (copy.getParent() ? [] : token));
}

/** Destroys the row, and the copies that the user has deleted from it. */
export function destroyRow(row: Tokenizer): void {
  row.destroy();
  for (const copy of originalsByRow.get(row)?.keys() ?? []) copy.destroy();
}
