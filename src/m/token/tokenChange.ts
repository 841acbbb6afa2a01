import { typed } from "../../base/classes";
import type Token from "./Token";

export const TokenChangeType = {
  Added: "added",
  Removed: "removed",
  RemovedAll: "removedAll",
  TokensChanged: "tokensChanged",
} as const;

/** The parameters of `tokenChange`. */
export const TOKEN_CHANGE = {
  /** One of `Tokenizer.TokenChangeType`. */
  type: { type: "string" },
  /** With "added" and "removed". */
  token: { type: typed<Token | null>("qel.m.Token") },
  /** With "removedAll". */
  tokens: { type: "qel.m.Token[]" },
  /** With "tokensChanged", as is `removedTokens`. */
  addedTokens: { type: "qel.m.Token[]" },
  removedTokens: { type: "qel.m.Token[]" },
};
