import { existsSync, readFileSync } from "node:fs";
import path from "node:path";
import { type Expression, type Module, type ModuleItem, parseSync, type Span, type TsType } from "@swc/core";
import { inRoot } from "../files.ts";

/** Where an imported name comes from. `name` is "default", an exported name, or "*". */
interface Import {
  specifier: string;
  name: string;
}

/** The parts of a syntax node that say which members it has, or leads to. Each kind of node has a few of them. */
export interface Node {
  type: string;
  span: Span;
  accessibility?: string | null;
  arguments?: Node | { expression: Node }[];
  argument?: Node;
  body?: Node | Node[];
  callee?: Node;
  decl?: Node;
  declaration?: Node;
  exprName?: Node;
  expression?: Node;
  extends?: Node[];
  function?: Node;
  id?: Node;
  identifier?: Node;
  isOverride?: boolean;
  isStatic?: boolean;
  key?: Node;
  left?: Node;
  members?: Node[];
  optional?: boolean;
  param?: Node;
  params?: Node[];
  pat?: Node;
  properties?: Node[];
  returnType?: Node | null;
  superClass?: Node | null;
  typeAnnotation?: Node | null;
  typeName?: Node;
  typeParams?: Node | null;
  types?: Node[];
  value?: unknown;
}

/** Every syntax node of one kind below `root`, in source order. */
export function findNodes<Found extends { type: string }>(root: unknown, ...types: Found["type"][]): Found[] {
  const found: Found[] = [];
  const visit = (node: unknown): void => {
    if (typeof node !== "object" || node === null) return;
    if (types.includes((node as Found).type)) found.push(node as Found);
    Object.values(node).forEach(visit);
  };
  visit(root);
  return found;
}

/** How the generated file, which lies in `src/`, imports a file of the project. */
export function importOf(file: string): string {
  return `import("./${path.posix.relative("src", file).replace(/\.ts$/, "")}")`;
}

/** The parsed files of one run, and what was found wrong in them. */
export class Project {
  readonly problems: string[] = [];
  private readonly sources = new Map<string, Source>();

  open(file: string): Source {
    if (!this.sources.has(file)) this.sources.set(file, new Source(this, file));
    return this.sources.get(file)!;
  }
}

/** One parsed file, with the names at its top level. */
export class Source {
  readonly module: Module;
  readonly constants = new Map<string, Expression>();
  private readonly bytes: Buffer;
  private readonly imports = new Map<string, Import>();
  /** For each name that the file declares: the name it is exported as, if any. */
  private readonly declared = new Map<string, string | undefined>();

  constructor(
    private readonly project: Project,
    readonly file: string,
  ) {
    this.bytes = readFileSync(inRoot(file));
    this.module = parseSync(this.bytes.toString(), { syntax: "typescript", decorators: true });
    this.module.body.forEach((item) => this.index(item));
  }

  private index(item: ModuleItem): void {
    if (item.type === "ImportDeclaration") {
      for (const entry of item.specifiers) {
        const named = entry.type === "ImportSpecifier" && (entry.imported ?? entry.local).value;
        const name = named || (entry.type === "ImportDefaultSpecifier" ? "default" : "*");
        this.imports.set(entry.local.value, { specifier: item.source.value, name });
      }
    } else if (item.type === "ExportDefaultDeclaration") {
      if ("identifier" in item.decl && item.decl.identifier) this.declared.set(item.decl.identifier.value, "default");
    } else {
      const exported = item.type === "ExportDeclaration";
      for (const name of this.namesIn(exported ? item.declaration : item)) {
        this.declared.set(name, exported ? name : this.declared.get(name));
      }
    }
  }

  private namesIn(item: ModuleItem): string[] {
    if ("identifier" in item) return [item.identifier.value];
    if ("id" in item && item.id.type === "Identifier") return [item.id.value];
    if (item.type !== "VariableDeclaration") return [];

    return item.declarations.flatMap(({ id, init }) => {
      if (id.type !== "Identifier") return [];
      if (init) this.constants.set(id.value, init);
      return [id.value];
    });
  }

  /** The declarations of a name, or the value of a constant: several if an interface adds to a class. */
  nodesOf(name: string): Node[] {
    const constant = this.constants.get(name);
    if (constant) return [constant as Node];
    return (this.module.body as Node[]).flatMap((item) => {
      if (item.type === "ExportDefaultExpression") return name === "default" ? [item.expression!] : [];
      const node = item.decl ?? item.declaration ?? item;
      const isNamed = (node.identifier ?? node.id)?.value === name;
      return isNamed || (name === "default" && item.type === "ExportDefaultDeclaration") ? [node] : [];
    });
  }

  exportedNames(): string[] {
    return [...this.declared.values()].filter((name) => name !== undefined);
  }

  exportedAs(name: string): string | undefined {
    return this.declared.get(name);
  }

  /** The file that declares what a name stands for, and its name there. Nothing for a package or a missing file. */
  resolve(name: string): { source: Source; name: string } | undefined {
    const imported = this.imports.get(name);
    if (!imported) return { source: this, name };

    const file = this.fileOf(imported.specifier);
    if (!file || !existsSync(inRoot(file))) return undefined;
    const source = this.project.open(file);
    const [local] = [...source.declared].find(([, exported]) => exported === imported.name) ?? [imported.name];
    return source.resolve(local);
  }

  private fileOf(specifier: string): string | undefined {
    return specifier.startsWith(".") ? `${path.posix.join(path.posix.dirname(this.file), specifier)}.ts` : undefined;
  }

  /** Spans count bytes, from 1. */
  private slice(start: number, end: number): string {
    return this.bytes.toString("utf8", start - 1, end - 1);
  }

  /** The doc comment right in front of a node, or the empty text. */
  docBefore({ start }: Span): string {
    const before = this.slice(Math.max(1, start - 2000), start).trimEnd();
    const comment = before.endsWith("*/") ? before.slice(before.lastIndexOf("/*")) : "";
    return comment.startsWith("/**") ? comment.replace(/\n\s*/g, "\n ") : "";
  }

  /** The text of a type, with each name in it spelled so that it means the same in the generated file. */
  portableType(type: TsType): string {
    let text = "";
    let position = type.span.start;
    for (const { span, value } of findTypeNames(type)) {
      text += this.slice(position, span.start) + this.portableName(value, span);
      position = span.end;
    }
    return text + this.slice(position, type.span.end);
  }

  private portableName(name: string, span: Span): string {
    const imported = this.imports.get(name);
    if (imported) {
      const file = this.fileOf(imported.specifier);
      const module = file ? importOf(file) : `import("${imported.specifier}")`;
      return imported.name === "*" ? module : `${module}.${imported.name}`;
    }
    const exported = this.exportedAs(name);
    if (exported) return `${importOf(this.file)}.${exported}`;
    if (this.declared.has(name)) this.complain(span, `export ${name}, so that the generated types can name it`);
    return name;
  }

  complain({ start }: Span, message: string): void {
    this.project.problems.push(`${this.file}:${this.slice(1, start).split("\n").length}: ${message}`);
  }
}

interface NameNode {
  type: string;
  span: Span;
  value: string;
  /** Of a dotted name, all but its last part. */
  left?: NameNode;
}

/** The first identifier of every reference in a type. */
function findTypeNames(type: TsType): NameNode[] {
  const first = (name: NameNode): NameNode => (name.left ? first(name.left) : name);
  return findNodes<{ type: string; typeName?: NameNode; exprName: NameNode }>(type, "TsTypeReference", "TsTypeQuery")
    .map((reference) => first(reference.typeName ?? reference.exprName))
    .filter((name) => name.type === "Identifier");
}
