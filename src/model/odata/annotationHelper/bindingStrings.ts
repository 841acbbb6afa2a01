/*
 * Builds the binding strings for annotation values: typed bindings for paths, and expression
 * bindings for calls of client-side functions. applyBinding picks the builder by function name,
 * and undefined stands for a call that is not supported. The builders for uriEncode and
 * fillUriTemplate return bare expressions, which applyBinding wraps in {=...}; this lets one call
 * be nested as an operand of another. Text outside an expression must pass through escapedString,
 * text inside one through stringify.
 */
import { isObject } from "../../../kit/objects";
import type { Property } from "../../../platform/odata/serviceMetadata";
import { memberOf } from "../../paths";
import BooleanType from "../type/Boolean";
import Byte from "../type/Byte";
import DateTime from "../type/DateTime";
import DateTimeOffset from "../type/DateTimeOffset";
import Decimal from "../type/Decimal";
import Double from "../type/Double";
import Guid from "../type/Guid";
import Int16 from "../type/Int16";
import Int32 from "../type/Int32";
import Int64 from "../type/Int64";
import SByte from "../type/SByte";
import Single from "../type/Single";
import StringType from "../type/String";
import Time from "../type/Time";
import { type AnnotationContext, findProperty } from "./metaPaths";
import { escapedString, stringify, unsupported } from "./texts";

/** The binding parser loads no module, so the classes that a binding string may name are imported here. */
const TYPE_CLASSES = new Map(
  Object.entries({
    "Edm.Boolean": BooleanType,
    "Edm.Byte": Byte,
    "Edm.DateTime": DateTime,
    "Edm.DateTimeOffset": DateTimeOffset,
    "Edm.Decimal": Decimal,
    "Edm.Double": Double,
    "Edm.Float": Single,
    "Edm.Guid": Guid,
    "Edm.Int16": Int16,
    "Edm.Int32": Int32,
    "Edm.Int64": Int64,
    "Edm.SByte": SByte,
    "Edm.Single": Single,
    "Edm.String": StringType,
    "Edm.Time": Time,
  }),
);

/**
 * A brace, backslash or colon in the short form could be read as binding syntax, so such a path is
 * quoted: Name gives {Name}, but a:b gives {path : 'a:b'}.
 */
export function plainBinding(path: string): string {
  return /[\\{}:]/.test(path) ? `{path : ${stringify(path)}}` : `{${path}}`;
}

/**
 * Returns the typed binding of a path. Without a known class the type reads "undefined", which the parser takes for
 * none.
 */
export function formatPath(context: AnnotationContext, path: string): string {
  const property = findProperty(context, path);
  const className = property && TYPE_CLASSES.get(property.type)?.getMetadata().getName();
  // Facets that the metadata does not give are undefined here and vanish when written as JSON. A
  // DateTime without a nullable attribute thus gets just {'displayFormat':'Date'}.
  const constraints = property ? { ...facetsOf(property), nullable: property.nullable } : {};
  return `{path : ${stringify(path)}, type : '${className}', constraints : ${stringify(constraints)}}`;
}

/**
 * The values stay as the metadata holds them, so a maximum length can appear as the text '40'.
 */
function facetsOf(property: Property): Record<string, unknown> {
  switch (property.type) {
    case "Edm.DateTime":
      return { displayFormat: memberOf(property, "qel:display-format") };
    case "Edm.Decimal":
      return { precision: property.precision, scale: property.scale };
    case "Edm.String":
      return { maxLength: property.maxLength };
    default:
      return {};
  }
}

/** Returns the binding string for an Apply of a client-side function, or nothing when that is not supported. */
export function applyBinding(context: AnnotationContext, apply: unknown): string | undefined {
  const parameters = parametersOf(apply);
  if (!parameters) return undefined;
  // Passes a missing expression on as undefined, so that the caller never receives a binding
  // around the word undefined.
  const asBinding = (expression?: string) => expression && `{=${expression}}`;

  switch (memberOf(apply, "Name")) {
    case "odata.concat":
      // The result is not wrapped, because it is a row of texts and complete bindings rather than
      // one expression.
      return concat(context, parameters);
    case "odata.fillUriTemplate":
      return asBinding(fillUriTemplate(context, parameters));
    case "odata.uriEncode":
      return asBinding(uriEncode(context, parameters));
    default:
      return undefined;
  }
}

function parametersOf(apply: unknown): unknown[] | undefined {
  const parameters = memberOf(apply, "Parameters");
  // Array.from turns holes in the list into undefined. The map in concat would skip a hole, but
  // writes [undefined] for such an entry.
  return Array.isArray(parameters) ? Array.from(parameters) : undefined;
}

/** Reads a function's parameter: a type with a value, or a labeled element with a name and a value. */
function readParameter(parameter: unknown): { Type?: unknown; Name?: unknown; Value?: unknown } {
  return isObject(parameter) ? parameter : {};
}

function concat(context: AnnotationContext, parameters: unknown[]): string {
  const pieces = parameters.map((parameter) => {
    const { Type, Value } = readParameter(parameter);
    if (Type === "Path") return formatPath(context, String(Value));
    // Constants stand next to bindings here, so a brace must be escaped: "{" becomes "\{" and
    // opens no binding.
    return escapedString(Type === "String" ? Value : `[${unsupported(parameter)}]`);
  });
  return pieces.join("");
}

function uriEncode(context: AnnotationContext, [parameter]: unknown[]): string | undefined {
  if (!parameter) return undefined;
  const { Type, Value } = readParameter(parameter);
  if (Type === "Path") {
    const path = String(Value);
    // The first dollar sign is literal and starts an embedded binding, as in
    // odata.uriEncode(${Price}, 'Edm.Decimal'). The type decides how the value is written as a
    // literal; for an unknown property it is the text 'undefined'.
    return `odata.uriEncode($${plainBinding(path)}, ${stringify(`${findProperty(context, path)?.type}`)})`;
  }
  // The parameter is quoted twice, here and in the next line, so the quotes of {'Type':'Int'}
  // arrive as \' inside the outer literal.
  const text = Type === "String" ? Value : `[Unsupported: ${stringify(parameter)}]`;
  return `odata.uriEncode(${stringify(text)}, 'Edm.String')`;
}

function fillUriTemplate(context: AnnotationContext, parameters: unknown[]): string | undefined {
  // The first parameter is the template and the others are its variables. With an empty list the
  // template is undefined and the call counts as unsupported.
  const [template, ...variables] = parameters.map(readParameter);
  if (template?.Type !== "String") return undefined;
  // Writes an object literal: a variable k with the path a:b becomes 'k': ${path : 'a:b'}. Each
  // variable needs a name, since stringify throws for undefined.
  const entries = variables.map(({ Name, Value }) => `${stringify(Name)}: ${dynamicExpression(context, Value)}`);
  return `odata.fillUriTemplate(${stringify(template.Value)}, {${entries.join(", ")}})`;
}

/** Returns the value of a labeled element, as an operand of an expression. */
function dynamicExpression(context: AnnotationContext, rawValue: unknown): string {
  // A value comes in two shapes, {Type: "Path", Value: "k"} or the raw {Path: "k"}, and both give
  // ${k}. The raw form counts only when there is no Type.
  const { Type, Value } = readParameter(rawValue);
  if (Type === "String") return stringify(Value);
  if (Type === "Path") return `$${plainBinding(String(Value))}`;
  const path = memberOf(rawValue, "Path");
  if (path && !Type) return `$${plainBinding(String(path))}`;

  const apply = memberOf(rawValue, "Apply");
  const isEncoding = memberOf(apply, "Name") === "odata.uriEncode";
  // uriEncode is the one function that can be nested here. Any other value, and a uriEncode
  // without a parameter, becomes a quoted Unsupported text, so the expression around it remains
  // readable.
  return (isEncoding && uriEncode(context, parametersOf(apply) ?? [])) || stringify(unsupported(rawValue));
}
