import type Token from "./Token";

export const WAIT_FOR_ASYNC_VALIDATION = "qel.m.Tokenizer.WaitForAsyncValidation";

type Verdict = Token | null | undefined | false;

export interface ValidatorArguments {
  text?: string;
  /** The token so far: the suggested one, or what the validator before has returned. */
  suggestedToken?: Token;
  suggestionObject?: object;
  /** Takes the answer of a validator that has returned `Tokenizer.WaitForAsyncValidation`. */
  asyncCallback: (token?: Verdict) => void;
}

/** Accepts a text by returning a token for it, and rejects it by returning nothing. */
export type Validator = (candidate: ValidatorArguments) => Verdict | typeof WAIT_FOR_ASYNC_VALIDATION | void;

export interface ValidationRequest {
  text?: string;
  /** A token that is suggested for the text. */
  token?: Token;
  /** What the suggested token was made from. */
  suggestionObject?: object;
  /** Told true once a token has been added, and false if none was found. Not called for a duplicate. */
  validationCallback?: (added: boolean) => void;
}

/** Asks the validators in turn, and hands `finish` the token that all have accepted, or nothing. That may be much later. */
export function runValidators(
  validators: readonly Validator[],
  request: ValidationRequest,
  finish: (token?: Token) => void,
): void {
  const { text, suggestionObject } = request;

  function askFrom(index: number, suggestedToken?: Token): void {
    if (index === validators.length) return finish(suggestedToken);
    const asyncCallback = (token?: Verdict | void) => (token ? askFrom(index + 1, token) : finish());
    const answer = validators[index]({ text, suggestedToken, suggestionObject, asyncCallback });
    if (answer !== WAIT_FOR_ASYNC_VALIDATION) asyncCallback(answer);
  }

  askFrom(0, request.token);
}
