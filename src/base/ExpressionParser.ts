import { load } from "../kit/load";
import { messageOf } from "../platform/errors";
import type { BindingReader, ParsedBinding } from "./expression/embeddedBinding";
import { type Evaluator, ExpressionReader } from "./expression/grammar";
import { fail, tokenize } from "./expression/tokens";

/** A binding if the expression embeds any, else its value. `at` is where the expression ends. */
export interface ParsedExpression {
  result?: ParsedBinding;
  constant?: unknown;
  at: number;
}

/** The names that an expression can use. Nothing else of the page is within its reach. */
const globals: Record<string, unknown> = {
  Infinity,
  NaN,
  Math,
  encodeURIComponent,
  isFinite,
  isNaN,
  parseFloat,
  parseInt,
  odata: {
    fillUriTemplate: (template: string, variables: Record<string, unknown>) =>
      load("qel/ui/model/odata/UriTemplate").expand(template, variables),
    uriEncode: (value: unknown, edmType: string) => load("qel/ui/model/odata/ODataUtils").formatValue(value, edmType),
  },
};

/** Reads the expression of a binding such as `{= ${count} > 0 ? 'some' : 'none' }`. It never runs a text as script. */
const ExpressionParser = {
  globals,

  /** Reads the expression that begins at `start`, the index behind "{=". */
  parse(readBinding: BindingReader, input: string, start = 0): ParsedExpression {
    const reader = new ExpressionReader(tokenize(readBinding, input, start), input, globals);
    const evaluate = reader.expression();
    const { parts } = reader;
    const at = reader.current().start;

    if (parts.length === 0) return { constant: evaluateConstant(evaluate, input), at };
    return { result: { parts, formatter: (...values: unknown[]) => evaluate(values) } as ParsedBinding, at };
  },
};

/** Computes an expression without bindings, and reports a failure as a syntax error. */
function evaluateConstant(evaluate: Evaluator, input: string): unknown {
  try {
    return evaluate([]);
  } catch (error) {
    return fail(messageOf(error), input);
  }
}

export default ExpressionParser;
