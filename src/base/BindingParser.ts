import { load } from "../kit/load";
import { log } from "../kit/log";
import { type ParsedBinding, readBinding, readPath } from "./expression/embeddedBinding";
import { currentReader } from "./expression/reader";
import type { Formatter } from "./managed/bindingInfo";

export type { ParsedBinding };

/** Reads one syntax of binding strings. */
export interface Parser {
  /**
   * The binding that a text asks for, or nothing. With `unescape`, a text without bindings that does not stand for
   * itself gives the literal it stands for.
   *
   * @param context where names that begin with "." are looked up
   */
  (text: string, context?: object | null, unescape?: boolean): ParsedBinding | string | undefined;
  /** Returns the binding string that this parser reads as the given literal. */
  escape(literal: string): string;
}

/** A literal piece of a text, or the index of a binding in it. */
type Fragment = string | number;

interface ScannedText {
  fragments: Fragment[];
  parts: ParsedBinding[];
  hasExpression: boolean;
}

/** An escape, whose character is captured, or an opening brace. */
const STOP = /\\([\\{}])|\{/g;

/** What only the complex syntax reads: an object notation or an expression. */
const COMPLEX = /^\{(?:=|\s*(["']?)(?:path|parts)\1\s*:)/;

/** A path in braces with other text around it. */
const EMBEDDED = /\{[\w>]*\/?\w[\w/>]*\}/;
const IS_COMPLEX = `needs the complex syntax: data-qel-ui-xx-bindingSyntax="complex" on the bootstrap script`;

/** Reads a text that is one path in braces. Any other text is no binding. */
function simpleParser(text: string): ParsedBinding | undefined {
  if (!text.startsWith("{") || !text.endsWith("}")) {
    if (EMBEDDED.test(text)) log.warning(`"${text}" is shown as it is, since a binding inside a text ${IS_COMPLEX}`);
    return undefined;
  }
  if (COMPLEX.test(text)) {
    log.error(`The binding ${text} ${IS_COMPLEX}`);
  }
  return withBindingString(readPath(text.slice(1, -1)), text);
}

simpleParser.escape = (literal: string) => literal;

/** Reads literal text mixed with paths, object notations and expressions in braces. */
function complexParser(text: string, context?: object | null): ParsedBinding | undefined;
function complexParser(text: string, context?: object | null, unescape?: boolean): ParsedBinding | string | undefined;
function complexParser(text: string, context?: object | null, unescape?: boolean): ParsedBinding | string | undefined {
  if (!findStop(text, 0)) return undefined;

  const { fragments, parts, hasExpression } = scan(text, context ?? undefined);
  if (parts.length === 0) return unescape ? fragments.join("") : undefined;
  if (fragments.length === 1) return withBindingString(parts[0], text);
  if (hasExpression) throw new SyntaxError(`Expression not allowed in composite binding: ${text}`);
  return withBindingString({ parts, formatter: createTextJoiner(fragments) } as ParsedBinding, text);
}

complexParser.escape = (literal: string) => literal.replace(/[\\{}]/g, "\\$&");

function findStop(text: string, start: number): RegExpExecArray | null {
  STOP.lastIndex = start;
  return STOP.exec(text);
}

function scan(text: string, context: object | undefined): ScannedText {
  const scanned: ScannedText = { fragments: [], parts: [], hasExpression: false };
  let position = 0;

  for (let stop = findStop(text, 0); stop; stop = findStop(text, position)) {
    const { index, 1: escaped } = stop;
    if (index > position) scanned.fragments.push(text.slice(position, index));
    if (escaped) scanned.fragments.push(escaped);
    position = escaped ? index + 2 : scanBraces(scanned, text, index, context);
  }
  if (position < text.length) scanned.fragments.push(text.slice(position));
  return scanned;
}

/** The error of a wrong object notation names neither the text nor the place of the mistake. */
function readOrReport(text: string, start: number, context: object | undefined): ReturnType<typeof readBinding> {
  try {
    return readBinding(text, start, context);
  } catch (error) {
    log.error(`The binding ${text} cannot be read`, currentReader());
    throw error;
  }
}

/** Adds what stands in the braces that open at `start`, and returns the index behind them. */
function scanBraces(scanned: ScannedText, text: string, start: number, context: object | undefined): number {
  const addPart = (part: ParsedBinding) => scanned.fragments.push(scanned.parts.push(part) - 1);

  if (text[start + 1] !== "=") {
    const { result, at } = readOrReport(text, start, context);
    addPart(result);
    return at;
  }

  const ExpressionParser = load("qel/ui/base/ExpressionParser");
  const expression = ExpressionParser.parse((_, at) => readBinding(text, at, context), text, start + 2);
  const { at } = expression;
  if (text[at] !== "}") {
    throw new SyntaxError(
      `Expected '}' and instead saw '${text.charAt(at)}' in expression binding ${text} at position ${at}`,
    );
  }
  if (expression.result) {
    expression.result.formatter!._qelui_expression = text.slice(start, at + 1);
    addPart(expression.result);
    scanned.hasExpression = true;
  } else {
    scanned.fragments.push(String(expression.constant));
  }
  return at + 1;
}

function createTextJoiner(textFragments: Fragment[]): Formatter {
  const join = (...values: unknown[]) =>
    textFragments.map((fragment) => (typeof fragment === "number" ? values[fragment] : fragment)).join("");
  return Object.assign(join, { textFragments });
}

function withBindingString(binding: ParsedBinding, text: string): ParsedBinding {
  if (BindingParser._keepBindingStrings) binding.bindingString = text;
  return binding;
}

/** Turns the text that an application writes in place of a value into the record that a managed object binds. */
const BindingParser = {
  simpleParser: simpleParser satisfies Parser,
  complexParser: complexParser satisfies Parser,
  /** Design tools set this to find the original text in each record. */
  _keepBindingStrings: false,
};

export default BindingParser;
