import { type Options, transform } from "@swc/core";
import { build, type Plugin } from "esbuild";
import { readText, ROOT } from "./files.ts";
import { ASCII, minifyAll, minifyModule } from "./minify.ts";
import { LIBRARIES, PACKAGE_PREFIX, packageModuleName, resolveImport, type SourceModule } from "./modules.ts";

export interface SourceMap {
  version: number;
  sources: string[];
  mappings: string;
}

/** What `qel.ui.define` needs to define one module. */
export interface CompiledModule {
  name: string;
  dependencies: string[];
  /** A function from the dependencies' values to the module's value. */
  factory: string;
  /** The names in that value, if it is a record of exports. */
  exports?: string[];
  /** Whether the value also becomes a global. */
  isPublished?: boolean;
  map?: SourceMap;
}

/** Classes become functions, so that an application's constructor can call `Base.apply(this, arguments)`. */
export const LANGUAGE = {
  swcrc: false,
  sourceMaps: true,
  env: {
    targets: { chrome: "110", firefox: "115", safari: "16.4" },
    include: ["transform-classes", "transform-class-properties", "transform-class-static-block"],
  },
  jsc: {
    parser: { syntax: "typescript", decorators: true },
    transform: { legacyDecorator: true, useDefineForClassFields: false, verbatimModuleSyntax: true },
    output: ASCII,
    assumptions: {
      setClassMethods: true,
      noClassCalls: true,
      constantSuper: true,
      superIsCallableConstructor: true,
      setPublicClassFields: true,
    },
  },
} satisfies Options;

const IMPORT = /^((?:import|export)\b[^"=;]*?\bfrom |import )"([^"]+)"/gm;
const HEAD = /define\(\[([^\]]*)\], function\(require(?:, exports)?(?:, )?/;
/** The statements with which the compiler fills `exports`; each stands at the factory's own indentation. */
const EXPORTING =
  /^ {4}(?:Object\.defineProperty\(exports, |function _export\(|_export\(exports, )[^]*?^ {4}\}\)?;?$/gm;
const EXPORT_GETTER =
  /(?:get (\S+) \(\)|exports, "(\w+)", \{\s*enumerable: true,\s*get: function\(\)) \{\s*return ([^;]+);/g;
/** Calls an imported function without a receiver. None minds having one, so blanks take the place of the wrapping. */
const IMPORTED_CALLEE = /\(0, (_\w+\.[\w$]+)\)(?=\()/g;

/** How the compiler wraps the exports that `import * as` names. Ours are plain records, which need no wrapping. */
const WRAPPER = "_interop_require_wildcard";
const WRAPPING = /^ {4}(_\w+) = (?:\/\*.*?\*\/ )?_interop_require_wildcard\._\(\1, true\);$/gm;

/** Removes text and keeps the line count, so that the source map still fits. */
const blank = (text: string) => text.replace(/[^\n]/g, "");

/** Finds what a module exports: the names in their order, and the expressions behind them. */
function exportsOf(amd: string): Map<string, string> {
  const getters = [...(amd.match(EXPORTING) ?? []).join("").matchAll(EXPORT_GETTER)];
  const values = new Map(getters.map(([, oneOfMany, only, value]) => [oneOfMany ?? only, value]));
  return new Map([...values.keys()].sort().map((name) => [name, values.get(name)!]));
}

/** Makes a factory return its default export, or else a plain record of its exports. So never reassign an export. */
const moduleValue = (exports: Map<string, string>) =>
  exports.get("default") ?? `{${Array.from(exports, ([name, value]) => `${name}:${value}`).join()}}`;

/** Compiles one file on its own. With `library`, the module loads that library before itself. */
async function compileModule(source: SourceModule, library?: string): Promise<CompiledModule> {
  const { file, name, isPublic } = source;
  const original = readText(file);
  const text = original.replace(IMPORT, (_, head: string, from: string) => `${head}"${resolveImport(file, from)}"`);
  const amd = await transform(library ? `import "${library}";${text}` : text, {
    ...LANGUAGE,
    filename: file,
    isModule: true,
    module: { type: "amd", importInterop: "node" },
    jsc: { ...LANGUAGE.jsc, externalHelpers: true, minify: { format: { comments: false } } },
  });

  const head = HEAD.exec(amd.code);
  if (!head) throw new Error(`${file} did not compile to a module`);
  const imports = (JSON.parse(`[${head[1]}]`) as string[])
    .filter((id) => id !== "require" && id !== "exports" && !id.endsWith(WRAPPER))
    .map((id) => (id.startsWith("@swc/") ? packageModuleName(id) : id));
  const exports = exportsOf(amd.code);
  const factory = amd.code
    .replace(HEAD, (old) => `${blank(old)}function(`)
    .replace(EXPORTING, blank)
    .replace(WRAPPING, "")
    .replace(`${WRAPPER}, `, blank)
    .replace(IMPORTED_CALLEE, "    $1 ")
    .replace(/\}\);\s*$/, () => `return ${moduleValue(exports)}}`);

  const map = { ...(JSON.parse(amd.map!) as SourceMap), sources: [`/${file}`], sourcesContent: [original] };
  const isPublished = isPublic && !name.endsWith("/library");
  const names = exports.has("default") ? undefined : [...exports.keys()];
  return { name, dependencies: imports, factory, exports: names, isPublished, map };
}

export const DOM_LIBRARY = `${PACKAGE_PREFIX}jquery`;

/** Drops the DOM library's branches for a browser that is too old to run what the build makes. */
const withoutOldBranches: Plugin = {
  name: "without old branches",
  setup: ({ onLoad }) => onLoad({ filter: /\bisIE\.js$/ }, () => ({ contents: "export const isIE = false" })),
};

/** Wraps an npm package as one module whose value is its default export, or for a compiler's helper a record of that. */
async function wrapPackage(name: string): Promise<CompiledModule> {
  const entry = name === DOM_LIBRARY ? "./tools/domLibrary.js" : name.slice(PACKAGE_PREFIX.length);
  const wanted = entry.startsWith("@swc/") ? "{ _ }" : "all";
  const { outputFiles } = await build({
    stdin: { contents: `import ${wanted} from "${entry}"; value = ${wanted};`, resolveDir: ROOT },
    absWorkingDir: ROOT,
    bundle: true,
    format: "esm",
    minify: true,
    legalComments: "none",
    // The page may have a module loader of its own, which must not get a package of ours.
    define: { define: "undefined" },
    plugins: [withoutOldBranches],
    write: false,
  });
  const factory = `function(){var value;${outputFiles[0].text}return value}`;
  return minifyModule({ name, dependencies: [], factory });
}

/** The named modules and everything they import, each after its imports. Names without a module are passed over. */
export function withDependencies(modules: Map<string, CompiledModule>, names: Iterable<string>): Set<CompiledModule> {
  const seen = new Set<string>();
  const ordered = new Set<CompiledModule>();
  const visit = (name: string) => {
    const module = modules.get(name);
    if (!module || seen.has(name)) return;
    seen.add(name);
    module.dependencies.forEach(visit);
    ordered.add(module);
  };
  for (const name of names) visit(name);
  return ordered;
}

/**
 * Compiles the sources and wraps the packages they import. A public module of a control library is made to load that
 * library first, with its style sheet and texts, unless the library itself imports it.
 */
export async function compileAll(sources: SourceModule[], small: boolean): Promise<Map<string, CompiledModule>> {
  const modules = new Map<string, CompiledModule>();
  const compile = async (source: SourceModule, library?: string) => {
    modules.set(source.name, await compileModule(source, library));
  };

  const byName = new Map(sources.map((source) => [source.name, source]));
  const started = new Set<string>();
  const compileWithImports = async (name: string): Promise<void> => {
    const source = byName.get(name);
    if (!source || started.has(name)) return;
    started.add(name);
    await compile(source);
    await Promise.all(modules.get(name)!.dependencies.map(compileWithImports));
  };
  await Promise.all(Object.values(LIBRARIES).map((namespace) => compileWithImports(`${namespace}/library`)));

  const libraryOf = ({ file, isPublic }: SourceModule) => {
    const folder = file.split("/", 2).join("/");
    const library = `${LIBRARIES[folder]}/library`;
    return isPublic && folder !== "src/core" && byName.has(library) ? library : undefined;
  };
  await Promise.all(
    sources.filter(({ name }) => !started.has(name)).map((source) => compile(source, libraryOf(source))),
  );

  if (small) await minifyAll(modules);
  const imported = new Set([...modules.values()].flatMap((module) => module.dependencies));
  const packages = await Promise.all([...imported].filter((name) => name.startsWith(PACKAGE_PREFIX)).map(wrapPackage));
  for (const module of packages) modules.set(module.name, module);
  return modules;
}
