import type { CallExpression, Expression, ObjectExpression } from "@swc/core";
import type { Source } from "./source.ts";

/** What can be known of an expression without running it. Of most expressions that is nothing. */
export interface Value {
  literal?: string | number | boolean | null;
  items?: Value[];
  members?: Map<string, Value>;
  /** The type argument of `typed<T>(...)`. */
  preciseType?: string;
  /** The doc comment of the member that holds the value. */
  doc?: string;
}

/** The function or method that a call names. */
export function calleeName({ callee }: CallExpression): string | undefined {
  const name = callee.type === "MemberExpression" ? callee.property : callee;
  return name.type === "Identifier" ? name.value : undefined;
}

export function evaluateArguments(source: Source, call: CallExpression): Value[] {
  return call.arguments.map(({ expression }) => evaluate(source, expression));
}

/** Reads literals, lists and records, through spreads and through constants of this file or another. */
export function evaluate(source: Source, node: Expression): Value {
  switch (node.type) {
    case "StringLiteral":
    case "NumericLiteral":
    case "BooleanLiteral":
      return { literal: node.value };
    case "NullLiteral":
      return { literal: null };
    case "ArrayExpression":
      return {
        items: node.elements.flatMap((element) => {
          const value = element ? evaluate(source, element.expression) : {};
          return element?.spread ? (value.items ?? [{}]) : [value];
        }),
      };
    case "ObjectExpression":
      return { members: new Map(node.properties.flatMap((member) => evaluateMember(source, member))) };
    case "Identifier": {
      const origin = source.resolve(node.value);
      const constant = origin?.source.constants.get(origin.name);
      return origin && constant ? evaluate(origin.source, constant) : {};
    }
    case "TsAsExpression":
    case "TsConstAssertion":
    case "TsSatisfiesExpression":
    case "ParenthesisExpression":
      return evaluate(source, node.expression);
    case "CallExpression": {
      const type = calleeName(node) === "typed" && node.typeArguments?.params[0];
      return type ? { ...evaluateArguments(source, node)[0], preciseType: source.portableType(type) } : {};
    }
    default:
      return {};
  }
}

function evaluateMember(source: Source, member: ObjectExpression["properties"][number]): [string, Value][] {
  if (member.type === "SpreadElement") return [...(evaluate(source, member.arguments).members ?? [])];

  const key = member.type === "Identifier" ? member : member.key;
  const value = member.type === "Identifier" ? member : member.type === "KeyValueProperty" && member.value;
  if (key.type === "Computed") return [];
  return [[String(key.value), { ...(value && evaluate(source, value)), doc: source.docBefore(key.span) }]];
}
