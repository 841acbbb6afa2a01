import type { ParsedBinding } from "./embeddedBinding";
import { fail, type Token } from "./tokens";

/** Computes an expression from the values of the embedded bindings. */
export type Evaluator = (values: unknown[]) => unknown;

/** What a kind of token does at the start of an operand (`prefix`) and after one (`infix`). */
interface Rule {
  /** How tightly it binds the operand on its left. */
  power?: number;
  prefix?: (reader: ExpressionReader, token: Token) => Evaluator;
  infix?: (reader: ExpressionReader, left: Evaluator) => Evaluator;
}

const UNARY_POWER = 15;

/** These lead from any value to the constructor of functions, which would run a text as script. */
const FORBIDDEN_MEMBERS = new Set(["constructor", "prototype"]);

/** Reads an expression from its tokens by operator precedence. */
export class ExpressionReader {
  /** The embedded bindings read so far. */
  readonly parts: ParsedBinding[] = [];
  private _iIndex = 0;

  constructor(
    private readonly _aTokens: Token[],
    private readonly _sInput: string,
    readonly globals: Record<string, unknown>,
  ) {}

  /** Returns the first token that is not consumed yet. */
  current(): Token {
    return this._aTokens[this._iIndex];
  }

  /** Reads an operand and all operators after it that bind tighter than `power`. */
  expression(power = 0): Evaluator {
    const first = this.current();
    const prefix = RULES[first.id]?.prefix ?? this._unexpected(first);
    this._iIndex++;
    let left = prefix(this, first);

    for (let next = this.current(); (RULES[next.id]?.power ?? 0) > power; next = this.current()) {
      const infix = RULES[next.id].infix ?? this._unexpected(next);
      this._iIndex++;
      left = infix(this, left);
    }
    return left;
  }

  /** Consumes the current token if it is of this kind. */
  accept(id: string): Token | undefined {
    return this.current().id === id ? this._aTokens[this._iIndex++] : undefined;
  }

  expect(id: string): Token {
    return this.accept(id) ?? this.reject(this.current(), `Expected ${id} but saw ${this._describe(this.current())}`);
  }

  /** Reads entries that are separated by commas, and the token that closes them. */
  list<Entry>(readEntry: () => Entry, closing: string): Entry[] {
    if (this.accept(closing)) return [];
    const entries = [readEntry()];
    while (this.accept(",")) entries.push(readEntry());
    this.expect(closing);
    return entries;
  }

  reject(token: Token, message: string): never {
    fail(message, this._sInput, token.start + 1);
  }

  private _unexpected(token: Token): never {
    this.reject(token, `Unexpected ${this._describe(token)}`);
  }

  private _describe({ id, start, end }: Token): string {
    const text = this._sInput.slice(start, end);
    if (id === "END") return "end of expression";
    return text === id ? id : `${id}: ${text}`;
  }
}

// The operators are the language's own and convert their operands as it does, whatever the parameter types say.

function unary(operate: (operand: number) => unknown): Rule {
  return {
    power: UNARY_POWER,
    prefix(reader) {
      const operand = reader.expression(UNARY_POWER);
      return (values) => operate(operand(values) as number);
    },
  };
}

function binary(power: number, operate: (left: number, right: number) => unknown): Rule {
  return {
    power,
    infix(reader, left) {
      const right = reader.expression(power);
      return (values) => operate(left(values) as number, right(values) as number);
    },
  };
}

/**
 * Makes the rule of an operator that groups to the right, and evaluates its right operand only if the left one does not
 * decide.
 */
function shortCircuit(power: number, decides: (left: unknown) => boolean): Rule {
  return {
    power,
    infix(reader, left) {
      const right = reader.expression(power - 1);
      return (values) => {
        const value = left(values);
        return decides(value) ? value : right(values);
      };
    },
  };
}

function conditional(reader: ExpressionReader, condition: Evaluator): Evaluator {
  const whenTrue = reader.expression();
  reader.expect(":");
  const whenFalse = reader.expression();
  return (values) => (condition(values) ? whenTrue(values) : whenFalse(values));
}

function memberAccess(reader: ExpressionReader, left: Evaluator): Evaluator {
  const token = reader.expect("IDENTIFIER");
  const name = token.value as string;
  if (FORBIDDEN_MEMBERS.has(name)) reader.reject(token, `Access to ${name} is not allowed`);
  return (values) => {
    const owner = left(values) as Record<string, unknown>;
    const member = owner[name];
    return typeof member === "function" ? member.bind(owner) : member;
  };
}

function call(reader: ExpressionReader, callee: Evaluator): Evaluator {
  const parameters = reader.list(() => reader.expression(), ")");
  return (values) => {
    const args = parameters.map((parameter) => parameter(values));
    return (callee(values) as (...args: unknown[]) => unknown)(...args);
  };
}

function parentheses(reader: ExpressionReader): Evaluator {
  const inner = reader.expression();
  reader.expect(")");
  return inner;
}

function objectLiteral(reader: ExpressionReader): Evaluator {
  const entries = reader.list(() => {
    const { id, value } = reader.current();
    const key = reader.expect(id === "CONSTANT" && typeof value === "string" ? id : "IDENTIFIER").value as string;
    reader.expect(":");
    return { key, value: reader.expression() };
  }, "}");
  return (values) => Object.fromEntries(entries.map(({ key, value }) => [key, value(values)]));
}

function constant(_reader: ExpressionReader, { value }: Token): Evaluator {
  return () => value;
}

function globalName({ globals }: ExpressionReader, token: Token): Evaluator {
  const name = token.value as string;
  const value = Object.hasOwn(globals, name) ? globals[name] : undefined;
  return () => value;
}

function embeddedBinding({ parts }: ExpressionReader, token: Token): Evaluator {
  const index = parts.push(token.value as ParsedBinding) - 1;
  return (values) => values[index];
}

const RULES: Record<string, Rule> = {
  CONSTANT: { prefix: constant },
  IDENTIFIER: { prefix: globalName },
  BINDING: { prefix: embeddedBinding },
  "{": { prefix: objectLiteral },
  ".": { power: 18, infix: memberAccess },
  "(": { power: 17, prefix: parentheses, infix: call },
  "!": unary((a) => !a),
  typeof: unary((a) => typeof a),
  "*": binary(14, (a, b) => a * b),
  "/": binary(14, (a, b) => a / b),
  "%": binary(14, (a, b) => a % b),
  "+": { ...unary((a) => +a), ...binary(13, (a, b) => a + b) },
  "-": { ...unary((a) => -a), ...binary(13, (a, b) => a - b) },
  "<": binary(11, (a, b) => a < b),
  "<=": binary(11, (a, b) => a <= b),
  ">": binary(11, (a, b) => a > b),
  ">=": binary(11, (a, b) => a >= b),
  "===": binary(10, (a, b) => a === b),
  "!==": binary(10, (a, b) => a !== b),
  "&&": shortCircuit(7, (left) => !left),
  "||": shortCircuit(6, Boolean),
  "?": { power: 4, infix: conditional },
};
