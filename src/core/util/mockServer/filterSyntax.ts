import { maskLiterals, matchOutsideLiterals, splitOutsideLiterals } from "./quotedText";

export interface BracketPair {
  start: number;
  end: number;
}

/** Operands that apply from left to right: "and" and "or" have the same precedence. */
export interface Chain {
  first: string;
  rest: { operator: string; operand: string }[];
}

export interface Condition {
  operator: string;
  path: string;
  literal: string;
}

/** An opening bracket that belongs to no function call and has a closing one behind it. */
const GROUPING_BRACKET = /(?<!substringof|startswith|endswith)\((?=.*\))/s;
const JUNCTION = / +and | or +/g;

export function hasGroup(expression: string): boolean {
  return GROUPING_BRACKET.test(maskLiterals(expression));
}

/** Finds the first grouping bracket and the one that closes it. An index is -1 where there is no such bracket. */
export function findGroup(expression: string): BracketPair {
  const masked = maskLiterals(expression);
  const start = masked.search(GROUPING_BRACKET);
  let depth = 0;
  for (let index = start; start >= 0 && index < masked.length; index++) {
    if (masked[index] === "(") depth++;
    else if (masked[index] === ")" && --depth === 0) return { start, end: index };
  }
  return { start, end: -1 };
}

/** Splits at the operator behind a group that comes first, or else at the one in front of the group. */
export function splitAtGroup(expression: string, { start, end }: BracketPair): Chain | undefined {
  if (end < 0) return undefined;
  if (start === 0) {
    const [, operator, operand] = /^ +(and|or) +(.*)$/s.exec(expression.slice(end + 1)) ?? [];
    return operator ? { first: expression.slice(0, end + 1), rest: [{ operator, operand }] } : undefined;
  }
  const [, first, operator] = /^(.*) (and|or) +$/s.exec(expression.slice(0, start)) ?? [];
  return operator ? { first, rest: [{ operator, operand: expression.slice(start) }] } : undefined;
}

export function splitAtJunctions(expression: string): Chain {
  const [first, ...operands] = splitOutsideLiterals(expression, JUNCTION);
  const operators = maskLiterals(expression).match(JUNCTION) ?? [];
  return { first, rest: operators.map((operator, index) => ({ operator: operator.trim(), operand: operands[index] })) };
}

export function withoutBrackets(expression: string): string {
  return splitOutsideLiterals(expression, /[()]/g).join("");
}

/** What stands for a literal but is arithmetic or a function call, which may have lost its brackets, or has one too many. */
const CALCULATION = /[\s()]|^(?!datetime|time|guid|binary|x')[a-z]+'/i;

/** Reads a comparison of a property with a literal, or a call of one of the three text functions. It reads nothing else. */
export function readCondition(text: string): Condition | undefined {
  const condition = readComparison(text) ?? readCall(text);
  return condition && !CALCULATION.test(maskLiterals(condition.literal)) ? condition : undefined;
}

function readComparison(text: string): Condition | undefined {
  const comparison = matchOutsideLiterals(text, /^(.*) (eq|ne|gt|lt|le|ge) (.*)$/ds);
  if (!comparison) return undefined;
  const [path, operator, literal] = comparison.map((piece) => piece.trim());
  return { operator, path, literal: literal.replace(/[MLf]$/, "") };
}

function readCall(text: string): Condition | undefined {
  const call = matchOutsideLiterals(text, /^\s*(endswith|startswith|substringof)\(([^,)]*),(.*)\)\s*$/ds);
  if (!call) return undefined;
  const [operator, first, second] = call.map((piece) => piece.trim());
  return operator === "substringof"
    ? { operator, path: second, literal: first }
    : { operator, path: first, literal: second };
}
