import { createJSTokenizer, type JSTokenizer, type PositionedSyntaxError } from "../../kit/jsTokenizer";
import { log } from "../../kit/log";
import type { BindingReader } from "./embeddedBinding";

export interface Token {
  /** "CONSTANT", "IDENTIFIER", "BINDING", "END", or the text of an operator. */
  id: string;
  /** The literal's value, the name, or the embedded binding. */
  value?: unknown;
  start: number;
  end: number;
}

const WORD = /[a-z]\w*/iy;
const NUMBER_START = /\.?\d/y;
const OPERATOR = /===|!==|\|\||&&|[<>]=?|[!.(){}:,?*/%+-]/y;
const WORD_CONSTANTS = new Map([
  ["true", true],
  ["false", false],
  ["null", null],
]);

/** Logs and raises a syntax error of an expression. */
export function fail(message: string, text: string, at?: number): never {
  log.error(at === undefined ? message : `${message} at position ${at}`, text, "qel.ui.base.ExpressionParser");
  throw Object.assign(new SyntaxError(message), { at, text });
}

/** Returns the tokens from `start` on, for as long as there are any, and an END token where they stop. */
export function tokenize(readBinding: BindingReader, input: string, start: number): Token[] {
  const tokens: Token[] = [];
  const cursor = createJSTokenizer();
  cursor.init(input, start);
  try {
    while (tokens.at(-1)?.id !== "END") {
      cursor.white();
      const tokenStart = cursor.getIndex();
      tokens.push({ ...readToken(cursor, input, readBinding), start: tokenStart, end: cursor.getIndex() });
    }
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    fail(error.message, input, (error as Partial<PositionedSyntaxError>).at);
  }
  return tokens;
}

function readToken(cursor: JSTokenizer, input: string, readBinding: BindingReader): Pick<Token, "id" | "value"> {
  const start = cursor.getIndex();
  const peek = (pattern: RegExp) => {
    pattern.lastIndex = start;
    return pattern.exec(input)?.[0];
  };

  if (peek(NUMBER_START)) return { id: "CONSTANT", value: cursor.number() };
  if (input[start] === "'" || input[start] === '"') return { id: "CONSTANT", value: cursor.string() };
  if (input[start] === "$") {
    cursor.next("$");
    cursor.next("{");
    const { result, at } = readBinding(input, start + 1);
    cursor.setIndex(at);
    return { id: "BINDING", value: result };
  }

  const word = peek(WORD);
  const text = word ?? peek(OPERATOR);
  if (!text) return { id: "END" };
  cursor.setIndex(start + text.length);
  if (WORD_CONSTANTS.has(text)) return { id: "CONSTANT", value: WORD_CONSTANTS.get(text) };
  return word && word !== "typeof" ? { id: "IDENTIFIER", value: word } : { id: text };
}
