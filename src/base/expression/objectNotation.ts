import { parseJS } from "../../kit/jsTokenizer";
import { log } from "../../kit/log";
import { getObject, isPlainObject } from "../../kit/objects";
import type { BindingReader, ParsedBinding } from "./embeddedBinding";
import { currentReader } from "./reader";

type Members = Record<string, unknown>;
type Constructor = new (...args: unknown[]) => object;

/** Reads a binding written like `{path: 'price', type: 'qel.ui.model.type.Float'}`, and finds what its names stand for. */
export function readObjectNotation(text: string, start: number, context?: object): ReturnType<BindingReader> {
  const notation = parseJS(text, start);
  resolveNames(notation.result, context);
  return notation as ReturnType<BindingReader> & { result: ParsedBinding };
}

/** Finds the functions and classes that a binding names. Those that begin with a dot are in the context. */
export function resolveNames(binding: Members, context?: object): void {
  resolveType(binding, context);
  instantiate(binding, "filters", "qel.ui.model.Filter");
  instantiate(binding, "sorter", "qel.ui.model.Sorter", (sorter) => resolveFunction(sorter, "group", context));

  const { events, parts } = binding;
  if (isPlainObject(events)) for (const name of Object.keys(events)) resolveFunction(events, name, context);
  if (Array.isArray(parts))
    for (const part of parts) if (isPlainObject(part)) resolveFunction(part, "formatter", context);
  for (const key of ["formatter", "factory", "groupHeaderFactory"]) resolveFunction(binding, key, context);
}

/** Finds what a name stands for: in the context if it begins with ".", and otherwise among the globals. */
function lookUp(name: string, context?: object): unknown {
  return name.startsWith(".") ? getObject(name.slice(1), undefined, context) : getObject(name);
}

function resolveFunction(owner: Members, key: string, context?: object): void {
  const name = owner[key];
  if (typeof name !== "string") return;

  const found = lookUp(name, context);
  if (typeof found !== "function") log.error(`${key} function ${name} not found!`, currentReader());
  owner[key] = typeof found === "function" && name.startsWith(".") ? found.bind(context) : found;
  if (typeof owner[key] === "function") Reflect.set(owner[key], "_qelui_functionName", name);
}

/** Passes over what the browser itself has under such a name, as `Date`. */
function findType(name: string, context?: object): unknown {
  const found = lookUp(name, context);
  return /^function \w+\(\) {\s*\[native code\]/.test(String(found)) ? undefined : found;
}

function resolveType(binding: Members, context?: object): void {
  if (typeof binding.type !== "string") return;

  const found = findType(binding.type, context);
  if (found == null) log.error(`type ${binding.type} not found!`, currentReader());
  binding.type =
    typeof found === "function" ? new (found as Constructor)(binding.formatOptions, binding.constraints) : found;
  delete binding.formatOptions;
  delete binding.constraints;
}

/** Replaces a record, or each record of a list, by an instance made from it. Loads nothing. */
function instantiate(binding: Members, key: string, className: string, prepare?: (record: Members) => void): void {
  const value = binding[key];
  const Class = value && getObject<Constructor>(className);
  if (typeof Class !== "function") return;

  const convert = (entry: unknown) => {
    if (!isPlainObject(entry)) return entry;
    prepare?.(entry);
    return new (Class as Constructor)(entry);
  };
  binding[key] = Array.isArray(value) ? value.map(convert) : convert(value);
}
