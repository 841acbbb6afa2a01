import DataType, { type Enumeration } from "../../base/DataType";
import ManagedObject from "../../base/ManagedObject";

export function requireType(typeName: string, settingName: string): DataType | Enumeration {
  const type = DataType.getType(typeName);
  if (!type) throw new Error(`Property ${settingName} has unknown type ${typeName}`);
  return type;
}

/**
 * Parses a text as a value of the type. The key of an enumeration stays a text, which is checked when the property is
 * set.
 */
export function parseValue(type: DataType | Enumeration, text: string): unknown {
  return type instanceof DataType ? type.parseValue(text) : text;
}

/** Parses an attribute's text as a binding or a value. A string stays escaped, since settings are parsed once more. */
export function parseScalarType(typeName: string, text: string, settingName: string, controller?: object): unknown {
  const parsed = ManagedObject.bindingParser(text, controller, true);
  if (typeof parsed === "object") return parsed;

  const value = parseValue(requireType(typeName, settingName), parsed ?? text);
  return typeof value === "string" ? ManagedObject.bindingParser.escape(value) : value;
}
