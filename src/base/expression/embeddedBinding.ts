import { requirePath } from "../../kit/modules";
import { type AggregationBindingSpec, extractModelName, type PropertyBindingSpec } from "../managed/bindingInfo";
import type * as Notation from "./objectNotation";

/** A binding as a text gives it. What it is used for decides which of its members count. */
export type ParsedBinding = PropertyBindingSpec & Partial<AggregationBindingSpec>;

/** Reads the binding whose opening brace is at `start`. `at` is the index behind its closing brace. */
export type BindingReader = (text: string, start: number) => { result: ParsedBinding; at: number };

const OBJECT_NOTATION = /\{\s*[A-Za-z_]\w*\s*:/y;

const loadNotation = () => requirePath("qel/internal/base/expression/objectNotation") as typeof Notation;

/** Finds the functions and classes that a binding names. Those that begin with a dot are in the context. */
export const resolveNames: typeof Notation.resolveNames = (binding, context) =>
  loadNotation().resolveNames(binding, context);

/** Reads `{model>path}` or an object notation. */
export function readBinding(text: string, start: number, context?: object): ReturnType<BindingReader> {
  OBJECT_NOTATION.lastIndex = start;
  if (OBJECT_NOTATION.test(text)) {
    return loadNotation().readObjectNotation(text, start, context);
  }

  const end = text.indexOf("}", start);
  if (end < 0) throw new SyntaxError(`no closing braces found in '${text}' after pos:${start}`);
  return { result: readPath(text.slice(start + 1, end)), at: end + 1 };
}

export function readPath(path: string): ParsedBinding {
  const binding = { path };
  extractModelName(binding);
  return binding;
}
