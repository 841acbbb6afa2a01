/*
 * Turns calls such as `declareClass(...)` in the sources into tables of classes, enumerations and
 * data types, without running the code. A text search picks the files worth parsing; calls then
 * fill the enumerations and data types, while ClassReader handles the class nodes and follows base
 * names into other files. Mistakes in the sources do not stop the run: they gather as complaints
 * in the project.
 */
import type { CallExpression, ClassDeclaration, ClassExpression } from "@swc/core";
import { readText } from "../files.ts";
import { findNodes, importOf, type Project, type Source } from "./source.ts";
import { calleeName, evaluate, evaluateArguments, type Value } from "./values.ts";

export const MANAGED_OBJECT = "qel.ui.base.ManagedObject";

/**
 * One of these in its block makes a class managed even without a managed base; `specialSettings`
 * alone does not.
 */
const SETTING_SECTIONS = ["properties", "aggregations", "associations", "events"];

/** A class that extends `declareClass(...)`. */
export interface DeclaredClass {
  name: string;
  /**
   * An empty value if the call passes no block, so `members` may be undefined.
   */
  block: Value;
  base?: DeclaredClass;
  isManaged: boolean;
  /** Its instance type, if its file exports it. */
  instanceType?: string;
}

export interface Declarations {
  classes: Map<string, DeclaredClass>;
  /** The values of each enumeration, as literal types. */
  enums: Map<string, string[]>;
  /** The name of each data type's base. */
  dataTypes: Map<string, string>;
}

type ClassNode = ClassDeclaration | ClassExpression;

/** Finds the classes, enumerations and data types that the files declare. */
export function collectDeclarations(project: Project, files: string[]): Declarations {
  const declarations: Declarations = { classes: new Map(), enums: new Map(), dataTypes: new Map() };
  const classReader = new ClassReader();

  for (const file of files) {
    // Spares parsing files without such a call. A skipped file can still be opened later, when a
    // base class is looked up in it.
    if (!/\b(declareClass|declareEnum|declareType|createType)\(/.test(readText(file))) continue;
    const source = project.open(file);
    for (const call of findNodes<CallExpression>(source.module, "CallExpression")) {
      collectType(source, call, declarations);
    }
    for (const node of classReader.classesIn(source)) {
      const declared = classReader.read(source, node);
      if (!declared) continue;
      // The first class in the order of `files` keeps the name. A repeated name is reported only
      // if the later class is managed.
      if (!declarations.classes.has(declared.name)) declarations.classes.set(declared.name, declared);
      else if (declared.isManaged) source.complain(node.span, `another class is already named ${declared.name}`);
    }
  }
  return declarations;
}

function collectType(source: Source, call: CallExpression, { enums, dataTypes }: Declarations): void {
  const callee = calleeName(call);
  if (callee !== "declareEnum" && callee !== "declareType" && callee !== "createType") return;
  // The default lets a call without arguments fall through to the check of the name instead of
  // throwing.
  const [{ literal: name } = {}, second] = evaluateArguments(source, call);
  if (typeof name !== "string") return;

  if (callee === "declareEnum") {
    const entries = second.items ?? [...(second.members?.values() ?? [])];
    // Literals become type text: the value None is stored with its quotes, as "None". A value that
    // could not be evaluated has no literal and widens to the type string.
    enums.set(name, [...new Set(entries.map(({ literal }) => JSON.stringify(literal) ?? "string"))]);
  } else {
    // createType names its base in a call inside its third argument, and the first call found
    // there counts. Without one, the base is string.
    const [getType] = findNodes<CallExpression>(call.arguments[2], "CallExpression");
    const base = callee === "declareType" ? second : getType && evaluateArguments(source, getType)[0];
    dataTypes.set(name, String(base?.literal ?? "string"));
  }
}

/** Reads each class once, its bases first. */
class ClassReader {
  private readonly nodes = new Map<Source, ClassNode[]>();
  /**
   * Keyed by node, so a class met first as a base and later in its own file gives the same object,
   * and its complaints appear once.
   */
  private readonly classes = new Map<ClassNode, DeclaredClass>();

  classesIn(source: Source): ClassNode[] {
    if (!this.nodes.has(source))
      this.nodes.set(source, findNodes(source.module, "ClassDeclaration", "ClassExpression"));
    return this.nodes.get(source)!;
  }

  read(source: Source, node: ClassNode): DeclaredClass | undefined {
    const call = node.superClass;
    if (this.classes.has(node) || call?.type !== "CallExpression" || calleeName(call) !== "declareClass") {
      return this.classes.get(node);
    }

    const [baseNode, nameNode, blockNode] = call.arguments.map(({ expression }) => expression);
    const name = evaluate(source, nameNode).literal;
    if (typeof name !== "string") return undefined;

    const block = blockNode ? evaluate(source, blockNode) : {};
    // A base that is not a plain name is not looked up, so such a class is managed only through
    // its own sections.
    const base = baseNode.type === "Identifier" ? this.find(source, baseNode.value) : undefined;
    const isManaged = Boolean(base?.isManaged) || SETTING_SECTIONS.some((section) => block.members?.has(section));
    const declared = { name, block, base, isManaged, instanceType: instanceTypeOf(source, node) };
    this.classes.set(node, declared);

    if (!isPublished(node)) source.complain(call.span, `${name} lacks @published`);
    if (isManaged && name !== MANAGED_OBJECT) rejectInitialisers(source, node);
    return declared;
  }

  /** The declared class that a name stands for, or that the ordinary class of this name extends. */
  private find(user: Source, identifier: string): DeclaredClass | undefined {
    // With `class B extends A` and `class A extends declareClass(...)`, looking up B gives the
    // declaration of A. Each step resolves the name in the file that uses it.
    const origin = user.resolve(identifier);
    const node = origin && this.classesIn(origin.source).find((each) => each.identifier?.value === origin.name);
    if (!node) return undefined;
    return node.superClass?.type === "Identifier"
      ? this.find(origin.source, node.superClass.value)
      : this.read(origin.source, node);
  }
}

function isPublished({ decorators = [] }: ClassNode): boolean {
  return decorators.some(({ expression }) => expression.type === "Identifier" && expression.value === "published");
}

function instanceTypeOf(source: Source, { identifier, typeParams }: ClassNode): string | undefined {
  const exported = identifier && source.exportedAs(identifier.value);
  if (!exported) return undefined;
  const type = `${importOf(source.file)}.${exported}`;
  // A generic type may be named without arguments only if each parameter has a default. Otherwise
  // the type of `prototype` is used, which needs no arguments because TypeScript fills them with
  // any.
  return typeParams?.parameters.some((parameter) => !parameter.default) ? `(typeof ${type})["prototype"]` : type;
}

/**
 * Rejects field initialisers, which run after the base constructor and would undo what `init` and the settings have
 * done.
 */
function rejectInitialisers(source: Source, node: ClassNode): void {
  for (const member of node.body) {
    // Static fields are left alone, since they are set once on the class and not on each instance.
    if (member.type === "ClassProperty" && member.value && !member.isStatic) {
      source.complain(member.span, "a field of a managed class is only declared; give it its value in init()");
    }
  }
}
