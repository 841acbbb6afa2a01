/*
 * Flattens the public interface into sorted lines of text, so that two states can be compared line
 * by line. Declared classes, enumerations and data types are printed from their evaluated
 * metadata; other members are found by walking syntax nodes. That walk alternates between
 * `membersOf`, which takes a node apart, and `membersOfName`, which follows a name into the file
 * that declares it, until `describe` writes a member.
 */
import type { SourceModule } from "../modules.ts";
import type { Declarations, DeclaredClass } from "./collect.ts";
import { type Setting, settingsIn } from "./managedClass.ts";
import type { Node, Project, Source } from "./source.ts";
import type { Value } from "./values.ts";

/** The global that is assembled from functions, and where that is done. */
const KIT = { name: "qel.kit", file: "src/kit/global.ts", constant: "kit" };

/**
 * Lists what applications may rely on, an entry per line: classes with their settings and their own methods and fields,
 * the members of other public modules, enumerations and data types. What an override or a setting's accessor repeats is
 * left out, and so is what the source marks as private or internal.
 */
export function listSurface(project: Project, declarations: Declarations, modules: SourceModule[]): string[] {
  const lines = [
    ...[...declarations.enums].flatMap(([name, values]) => values.map((value) => `${name} value ${value}`)),
    ...[...declarations.dataTypes].map(([name, base]) => `${name} type of ${base}`),
    ...[...declarations.classes.values()].flatMap(listSettings),
    ...membersOfName(project.open(KIT.file), KIT.constant).map((member) => `${KIT.name} ${member}`),
    ...modules
      .filter(({ isPublic }) => isPublic)
      .flatMap(({ name, file }) => {
        const source = project.open(file);
        const dottedName = name.replaceAll("/", ".");
        // A module without a default export adds no lines here.
        return source
          .nodesOf("default")
          .flatMap((node) => [...membersOf(source, node), ...typeSettingsOf(source, node)])
          .map((member) => `${dottedName} ${member}`);
      }),
  ];
  // The set merges lines that come out alike, such as those for the getter and the setter of one
  // object property.
  return [...new Set(lines)].sort();
}

/**
 * Lists only what the class itself declares; the `extends` line leads to the rest. A boolean
 * property enabled that starts as true gives `property enabled: boolean = true` after the class
 * name.
 */
function listSettings({ name, base, block }: DeclaredClass): string[] {
  const list = (section: string, describe: (setting: Setting) => string) =>
    settingsIn(block.members?.get(section))
      .filter(({ option }) => option("visibility")?.literal !== "hidden")
      .map((setting) => `${name} ${describe(setting)}`);
  const typed = ({ name: key, type }: Setting, usual: string) => `${key}: ${type?.literal ?? usual}`;
  // The defaults match those of the generated types: many for an aggregation, one for an
  // association.
  const many = ({ option }: Setting, usual: boolean) => ((option("multiple")?.literal ?? usual) ? "[]" : "");
  // A default of false or of the empty text is shown; null and values without a literal are not.
  const initially = (value: Value | undefined) =>
    value?.literal === undefined || value.literal === null ? "" : ` = ${JSON.stringify(value.literal)}`;

  return [
    base ? `${name} extends ${base.name}` : `${name} class`,
    ...list("specialSettings", (setting) => `setting ${setting.name}`),
    ...list(
      "properties",
      (setting) => `property ${typed(setting, "string")}${initially(setting.option("defaultValue"))}`,
    ),
    ...list("aggregations", (setting) => `aggregation ${typed(setting, "qel.ui.core.Control")}${many(setting, true)}`),
    ...list("associations", (setting) => `association ${typed(setting, "qel.ui.core.Control")}${many(setting, false)}`),
    ...list(
      "events",
      (setting) =>
        `event ${setting.name}(${settingsIn(setting.option("parameters"))
          .map(({ name: key }) => key)
          .join(", ")})`,
    ),
  ];
}

/** What a binding type takes, by the types of its constructor's parameters. It may have that from a class without a name. */
function typeSettingsOf(source: Source, node: Node): string[] {
  // A class's own constructor decides alone. Without one, the parameters are those of the base, so
  // the search goes on there.
  const own = (Array.isArray(node.body) ? node.body : []).find(({ type }) => type === "Constructor");
  if (!own) {
    // The base is either the first argument of a call such as `declareClass(Base, ...)` or the
    // superclass itself. One that comes from a package cannot be resolved and ends the search.
    const base = (node.superClass?.arguments as { expression: Node }[] | undefined)?.[0].expression ?? node.superClass;
    const found = base?.type === "Identifier" && source.resolve(String(base.value));
    return found ? found.source.nodesOf(found.name).flatMap((parent) => typeSettingsOf(found.source, parent)) : [];
  }
  return own.params!.flatMap(({ pat }) => {
    // The underscore of an unused parameter is dropped, so `_constraints` and `constraints` give
    // the same line.
    const kind = /^_?(formatOptions|constraints)$/.exec(String(pat?.value))?.[1];
    const names = kind ? membersOf(source, pat!.typeAnnotation) : [];
    return names.length > 0 ? [`${kind}: ${[...new Set(names)].sort().join(", ")}`] : [];
  });
}

/** The members of whatever a node stands for: an object, a class with its mixins, or what a call returns. */
function membersOf(source: Source, node: Node | null | undefined): string[] {
  const all = (nodes: Node[] = []) => nodes.flatMap((each) => membersOf(source, each));
  switch (node?.type) {
    case "Identifier":
      return membersOfName(source, String(node.value));
    case "ObjectExpression":
      return node.properties!.flatMap((member) =>
        member.type === "SpreadElement" ? membersOf(source, member.arguments as Node) : describe(source, member),
      );
    case "ClassDeclaration":
    case "ClassExpression":
    case "TsInterfaceBody":
      // The superclass is not followed, so inherited members do not appear under this class.
      return (node.body as Node[]).flatMap((member) => describe(source, member));
    case "TsInterfaceDeclaration":
      return [...all(node.extends), ...membersOf(source, node.body as Node)];
    case "TsTypeLiteral":
      return node.members!.flatMap((member) => describe(source, member));
    case "CallExpression": {
      // Objects and calls passed in count as mixins and add their members; a plain name passed in
      // is not followed. The callee leads on to the function's declared return type.
      const passed = (node.arguments as { expression: Node }[]).map(({ expression }) => expression);
      return [
        ...all(passed.filter(({ type }) => type === "ObjectExpression" || type === "CallExpression")),
        ...membersOf(source, node.callee),
      ];
    }
    case "FunctionDeclaration":
      return membersOf(source, node.returnType);
    default:
      // Other nodes are wrappers to look through: `Readonly<Options>` leads to the members of
      // Options by its type argument. The parts of an intersection are followed but not those of a
      // union, whose members need not all be present. A plain type such as string ends with an
      // empty list.
      return node
        ? all(
            [
              node.typeAnnotation,
              node.typeName,
              node.exprName,
              node.expression,
              node.callee,
              ...(node.typeParams?.params ?? []),
              ...(node.type === "TsIntersectionType" ? node.types! : []),
            ].filter((next) => !!next),
          )
        : [];
  }
}

function membersOfName(user: Source, identifier: string): string[] {
  const { source, name } = user.resolve(identifier) ?? {};
  // A namespace import stands for the whole module, so its exported names are the members.
  if (name === "*") return source!.exportedNames().map((each) => each + parametersOf(source!, each));
  return source?.nodesOf(name!).flatMap((node) => membersOf(source, node)) ?? [];
}

/** The parameters of the function that a name stands for; nothing for another value. */
function parametersOf(user: Source, identifier: string): string {
  const { source, name } = user.resolve(identifier) ?? {};
  // A name can have several declarations, such as a function and an interface; the first with
  // parameters is used.
  const params = source?.nodesOf(name!).find((node) => node.params)?.params;
  return params ? describeParameters(params) : "";
}

/** Writes a member as "name", or as "name(first, second?)". */
function describe(source: Source, member: Node): string[] {
  // In a shorthand property, as in `{ open }`, the member is itself the identifier and has no key.
  const key = member.type === "Identifier" ? member : member.key;
  const isKept = key?.type === "Identifier" || key?.type === "StringLiteral" || key?.type === "Constructor";
  // Computed keys and `#` names are dropped with the private members. Protected members stay,
  // because subclasses may rely on them.
  if (!isKept || member.isOverride || member.accessibility === "private") return [];
  // Some object properties carry no span of their own, so the comment is then sought in front of
  // the key.
  if (source.docBefore(member.span ?? key.span).includes("@internal")) return [];

  const kind = member.isStatic ? "static " : "";
  return [`${kind}${String(key.value)}${describeCall(source, member)}`];
}

function describeCall(source: Source, member: Node): string {
  if (member.type === "GetterProperty" || member.type === "SetterProperty") return "";
  if (member.type === "Identifier") return parametersOf(source, String(member.value));
  const value = member.value as Node | undefined;
  if (value?.type === "Identifier") return parametersOf(source, String(value.value));
  // The parameters sit on the member for a signature or an object's method, under `function` for a
  // class method, and on the value for a field that holds a function.
  const params = member.params ?? member.function?.params ?? value?.params;
  // An empty parameter list still gives `()`, which tells a function from a plain value.
  return params ? describeParameters(params) : "";
}

const describeParameters = (params: Node[]) => `(${params.map(describeParameter).join(", ")})`;

/**
 * For example, `(_event, count = 1, ...rest)` is written as `(event, count?, ...rest)`.
 */
function describeParameter(node: Node): string {
  switch (node.type) {
    case "Identifier":
      return String(node.value).replace(/^_/, "") + (node.optional ? "?" : "");
    case "AssignmentPattern":
      return `${describeParameter(node.left!)}?`;
    case "RestElement":
      return `...${describeParameter(node.argument!)}`;
    case "ObjectPattern":
    case "ArrayPattern":
      // A destructured parameter has no name of its own, and a fixed word keeps the line stable
      // when the pattern changes.
      return "options";
    default:
      // What is left wraps the real pattern, as a constructor or method parameter does.
      return describeParameter((node.pat ?? node.param)!);
  }
}
