import { getObject, setObject } from "../kit/objects";

export type PrimitiveTypeName = "any" | "boolean" | "int" | "float" | "string" | "object";

/** A plain record of constants, published under its dotted name. A property of its type takes its keys. */
export type Enumeration = Readonly<Record<string, unknown>>;

export interface TypeSettings<Value = never> {
  defaultValue?: unknown;
  /** Checks a value that the base type has accepted. */
  isValid?(value: Value): boolean;
}

const interfaceMarkers = new Map<string, object>();

/**
 * The type of a property: which values are valid, which is the default, and how a text becomes a value. Types are not
 * constructed: each inherits from its base type and overrides what differs.
 */
export default class DataType {
  _fnNormalizer?: (value: never) => unknown;

  private constructor() {
    throw new Error();
  }

  /** Looks up a built-in type, an array type ("int[]"), or whatever is published under a dotted name. */
  static getType(name: PrimitiveTypeName): DataType;
  static getType(name: string): DataType | Enumeration | undefined;
  static getType(name: string): DataType | Enumeration | undefined {
    if (name.indexOf("[]") > 0) return createArrayType(name.slice(0, -2));
    return primitiveTypes.get(name) ?? (getObject(name) as DataType | Enumeration | undefined);
  }

  /** Derives a type. It is up to the caller to publish it. */
  static createType<Value>(name: string, settings: TypeSettings<Value> = {}, base?: DataType): DataType {
    const type = derive(base ?? DataType.prototype, {
      getName: () => name,
      getBaseType: () => base,
      isArrayType: () => false,
    });
    if (Object.hasOwn(settings, "defaultValue")) type.getDefaultValue = () => settings.defaultValue;
    if (settings.isValid) type.isValid = (value) => (base?.isValid(value) ?? true) && settings.isValid!(value as Value);
    return type;
  }

  /** Publishes a marker under each name, by which it is known as an interface. */
  static registerInterfaceTypes(names: readonly string[]): void {
    for (const name of names) {
      const marker = Object(name) as object;
      interfaceMarkers.set(name, marker);
      setObject(name, marker);
    }
  }

  /** Returns whether the name is that of a registered interface, with nothing else published under it since. */
  static isInterfaceType(name: string): boolean {
    return interfaceMarkers.has(name) && interfaceMarkers.get(name) === getObject(name);
  }

  getName(): string | undefined {
    return undefined;
  }

  getBaseType(): DataType | undefined {
    return undefined;
  }

  /** Returns the root of the chain of base types. */
  getPrimitiveType(): DataType {
    return this.getBaseType()?.getPrimitiveType() ?? this;
  }

  /** Returns the type of an array type's entries. */
  getComponentType(): DataType | Enumeration | undefined {
    return undefined;
  }

  getDefaultValue(): unknown {
    return undefined;
  }

  isArrayType(): boolean {
    return false;
  }

  isValid(_value: unknown): boolean {
    return true;
  }

  /** Converts a text to a value of a built-in type. A derived type keeps the text. */
  parseValue(text: string): unknown {
    switch (this.getName()) {
      case "boolean":
        return text === "true";
      case "int":
        return parseInt(text, 10);
      case "float":
        return parseFloat(text);
      case "object":
        return text ? JSON.parse(text) : null;
      default:
        return text;
    }
  }

  /** Sets a function that rewrites every value before a property of this type, or of a derived one, stores it. */
  setNormalizer(normalizer: ((value: never) => unknown) | undefined): void {
    this._fnNormalizer = normalizer;
  }

  normalize(value: unknown): unknown {
    return this._fnNormalizer ? this._fnNormalizer(value as never) : value;
  }
}

function derive(base: DataType, overrides: Partial<DataType>): DataType {
  return Object.assign(Object.create(base) as DataType, overrides);
}

function builtIn(name: string, defaultValue: unknown, isValid: (value: unknown) => boolean): DataType {
  return DataType.createType(name, { defaultValue, isValid });
}

const primitiveTypes = new Map(
  [
    builtIn("any", null, () => true),
    builtIn("boolean", false, (value) => typeof value === "boolean"),
    builtIn("int", 0, (value) => typeof value === "number" && Math.floor(value) === value),
    builtIn("float", 0, (value) => typeof value === "number"),
    builtIn("string", "", (value) => typeof value === "string" || value instanceof String),
    builtIn("object", null, (value) => typeof value === "object" || typeof value === "function"),
  ].map((type) => [type.getName(), type]),
);

const arrayType = builtIn("array", [], Array.isArray);

function createArrayType(componentName: string): DataType | undefined {
  const component = DataType.getType(componentName);
  if (!component) return undefined;

  const isEntry = (entry: unknown) =>
    component instanceof DataType ? component.isValid(entry) : Object.hasOwn(component, String(entry));
  const parseEntry = (text: string) => (component instanceof DataType ? component.parseValue(text) : text);

  return derive(DataType.prototype, {
    getName: () => `${componentName}[]`,
    getBaseType: () => arrayType,
    getComponentType: () => component,
    isArrayType: () => true,
    isValid: (value) => value === null || (Array.isArray(value) && value.every(isEntry)),
    parseValue: (text) => text.split(",").map(parseEntry),
  });
}
