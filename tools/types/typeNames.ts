import { type Declarations, type DeclaredClass, MANAGED_OBJECT } from "./collect.ts";
import type { Value } from "./values.ts";

const BUILT_IN_TYPES = new Map([
  ["any", "unknown"],
  ["boolean", "boolean"],
  ["float", "number"],
  ["int", "number"],
  ["object", "object"],
  ["string", "string"],
]);

/** Turns the type names of metadata blocks into TypeScript. */
export class TypeNames {
  private readonly identifiers = new Map<string, string>();

  constructor(private readonly declarations: Declarations) {
    const names = [...new Set([...declarations.classes.keys(), ...declarations.enums.keys()])];
    const lastPart = (name: string) => name.slice(name.lastIndexOf(".") + 1);
    const taken = new Set<string>();
    for (const name of names) {
      const identifier = taken.has(lastPart(name)) ? name : lastPart(name);
      taken.add(identifier);
      this.identifiers.set(name, identifier.replace(/\W/g, "_"));
    }
  }

  /** The name of a generated type: the last part of the dotted name where that is free, and a suffix. */
  identifier(name: string, suffix: string): string {
    return `${this.identifiers.get(name)}${suffix}`;
  }

  /** Returns the type of a class's instances. One that is not exported is known only by its accessors and its base. */
  instance({ name, base, isManaged, instanceType }: DeclaredClass): string {
    if (instanceType) return instanceType;
    const inherited = base ? this.instance(base) : "object";
    return isManaged ? `(${this.identifier(name, "Accessors")} & ${inherited})` : inherited;
  }

  /** What a property holds. Any type name that is not declared is taken for a kind of text. */
  property(type: Value | undefined): string {
    return this.resolve(type, "string", () => "string");
  }

  /** What an aggregation, an association or an event parameter holds. An interface stands for any control. */
  object(type: Value | undefined): string {
    return this.resolve(type, "qel.ui.core.Control", (name) => {
      const { classes } = this.declarations;
      const standIn = name.includes(".") && (classes.get("qel.ui.core.Control") ?? classes.get(MANAGED_OBJECT));
      return standIn ? this.instance(standIn) : "unknown";
    });
  }

  /** What the getter of a property gives while it has neither a value nor a declared default, if that is nothing. */
  absentValue(type: Value | undefined): "null" | "undefined" | undefined {
    const name = String(type?.literal);
    if (name.endsWith("[]") || this.declarations.enums.has(name)) return "undefined";
    return name === "object" ? "null" : undefined;
  }

  private resolve(type: Value | undefined, defaultName: string, fallBack: (name: string) => string): string {
    const { classes, enums, dataTypes } = this.declarations;
    const byName = (name: string): string => {
      if (name.endsWith("[]")) return `${byName(name.slice(0, -2))}[]`;
      if (enums.has(name)) return this.identifier(name, "Value");
      if (classes.has(name)) return this.instance(classes.get(name)!);
      if (dataTypes.has(name)) return byName(dataTypes.get(name)!);
      return BUILT_IN_TYPES.get(name) ?? fallBack(name);
    };
    return type?.preciseType ? `(${type.preciseType})` : byName(String(type?.literal ?? defaultName));
  }
}
