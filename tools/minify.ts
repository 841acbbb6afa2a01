// Makes compiled modules small.
import { type Options, transform } from "@swc/core";
import type { CompiledModule, SourceMap } from "./compile.ts";

/** A page decides in which encoding it reads its scripts, so they are written without any other characters. */
export const ASCII = { charset: "ascii" } as const;

/** Every module hands out its short names in the same order, so that a bundle of them compresses well. */
const MANGLE = { topLevel: false, disableCharFreq: true };

/** The diagnostics' breakpoints need their `debugger` statement. */
const MINIFY = {
  swcrc: false,
  minify: true,
  jsc: {
    target: "es2022",
    output: ASCII,
    minify: { compress: { drop_debugger: false, ecma: 2022, passes: 3 }, mangle: MANGLE, format: { comments: false } },
  },
} satisfies Options;

/** Modules whose exports somebody outside of them names: the bootstrap script, a page, or tests in another window. */
const NAMED_OUTSIDE = [
  "qel/internal/kit/modules",
  "qel/internal/core/util/libraryInfo/noticesPage",
  "qel/internal/core/popup/stacking",
  "qel/internal/platform/gestures/secondTap",
];

const MODULE_NAME = /"(qel\/internal\/[\w/]+)"/g;
/** The head of a factory, with the variables through which it reaches its imports. */
const HEAD = /function\(([^)]*)\)/;
/** A mention of such a variable, with the export that is read from it. */
const MENTION = /(?<![\w$]|(?<!\.\.)\.)(_[\w$]+)(?:\.([\w$]+))?/g;

type Modules = Map<string, CompiledModule>;

/** The short names of exports: a to z, aa, ab and so on. */
const shortName = (index: number): string =>
  (index < 26 ? "" : shortName(Math.floor(index / 26) - 1)) + String.fromCharCode(97 + (index % 26));

function importsOf({ factory, dependencies }: CompiledModule): Map<string, string> {
  const variables = HEAD.exec(factory)![1].split(", ");
  return new Map(variables.map((variable, index) => [variable, dependencies[index]]));
}

/** Finds the modules whose exports can have any names, since all code that reads them reads one at a time. */
function findRenamable(modules: Modules): Set<string> {
  const renamable = new Set([...modules.values()].filter(({ exports }) => exports).map(({ name }) => name));
  for (const name of NAMED_OUTSIDE) renamable.delete(name);
  for (const module of modules.values()) {
    for (const [, name] of module.factory.matchAll(MODULE_NAME)) renamable.delete(name);
    const imports = importsOf(module);
    for (const [, variable, name] of module.factory.replace(HEAD, "").matchAll(MENTION)) {
      if (!name) renamable.delete(imports.get(variable)!);
    }
  }
  return renamable;
}

/** Gives exports short names, where they are defined and where they are read. Blanks keep the columns. */
function renameExports(module: CompiledModule, modules: Modules, renamable: Set<string>): CompiledModule {
  const imports = importsOf(module);
  const rename = (from: string | undefined, name: string) =>
    from && renamable.has(from) ? shortName(modules.get(from)!.exports!.indexOf(name)) : name;
  const factory = module.factory
    .replace(MENTION, (mention, variable: string, name?: string) =>
      name ? `${variable}.${rename(imports.get(variable), name)}`.padEnd(mention.length) : mention,
    )
    .replace(/\{[^{}]*\}\}$/, (record) =>
      record.replace(/([\w$]+):/g, (_, name: string) => `${rename(module.name, name)}:`),
    );
  return { ...module, factory };
}

export async function minifyModule(module: CompiledModule): Promise<CompiledModule> {
  // The compiler wants a whole statement. Blanks take the place of what is around the factory, to keep the columns.
  const { code, map } = await transform(`_(${module.factory});`, {
    ...MINIFY,
    ...(module.map && { sourceMaps: true, inputSourceMap: JSON.stringify(module.map) }),
  });
  const factory = code.replace("_(", "  ").replace(/\);?\s*$/, "");
  return { ...module, factory, map: map ? (JSON.parse(map) as SourceMap) : undefined };
}

export async function minifyAll(modules: Modules): Promise<void> {
  const renamable = findRenamable(modules);
  const renamed = Array.from(modules.values(), (module) => renameExports(module, modules, renamable));
  for (const module of await Promise.all(renamed.map(minifyModule))) modules.set(module.name, module);
}
