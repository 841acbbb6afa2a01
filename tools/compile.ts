import { readFileSync } from "node:fs";
import { type Options, transform } from "@swc/core";
import { build } from "esbuild";
import { inRoot, ROOT } from "./files";
import { LIBRARIES, PACKAGE_PREFIX, packageModuleName, resolveImport, type SourceModule } from "./modules";

export interface SourceMap {
  version: number;
  sources: string[];
  mappings: string;
}

/** A script that defines one module. */
export interface CompiledModule {
  name: string;
  dependencies: string[];
  code: string;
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
const DEFINE = /^define\(\s*\[([^\]]*)\]/;

/** Compiles one file on its own. With `library`, the module loads that library before itself. */
export async function compileModule(source: SourceModule, minify: boolean, library?: string): Promise<CompiledModule> {
  const original = readFileSync(inRoot(source.file), "utf8");
  const text = original.replace(
    IMPORT,
    (_, head: string, from: string) => `${head}"${resolveImport(source.file, from)}"`,
  );
  const result = await transform(library ? `import "${library}";${text}` : text, {
    ...LANGUAGE,
    filename: source.file,
    isModule: true,
    minify,
    module: { type: "amd", importInterop: "node" },
    jsc: { ...LANGUAGE.jsc, externalHelpers: true, minify: minify ? { compress: true, mangle: true } : undefined },
  });

  const body = result.code.slice(result.code.indexOf("define("));
  const list = DEFINE.exec(body)?.[1];
  if (list === undefined) throw new Error(`${source.file} did not compile to a module`);
  const map = JSON.parse(result.map!) as SourceMap;
  const publish = source.isPublic && !source.name.endsWith("/library");
  const imports = (JSON.parse(`[${list}]`) as string[]).map((name) =>
    name.startsWith("@swc/") ? packageModuleName(name) : name,
  );

  // The new head takes a line of its own and the old one is blanked, which leaves every mapped column where it was.
  const head = `qel.ui.define("${source.name}",${JSON.stringify(imports)}\n`;
  const code = result.code.replace(/define\(\s*\[[^\]]*\]/, (old) => old.replace(/\S/g, " "));
  return {
    name: source.name,
    dependencies: imports.filter((name) => name !== "require" && name !== "exports"),
    code: head + code.replace(/\);?\s*$/, publish ? ",true);" : ");"),
    map: Object.assign(map, { sources: [`/${source.file}`], sourcesContent: [original], mappings: `;${map.mappings}` }),
  };
}

/** The compiler's own helper for `import * as` adds a member "default", which a list of the exports must not show. */
const NAMESPACE_HELPER = packageModuleName("@swc/helpers/_/_interop_require_wildcard");

/** Wraps an npm package as one module whose value is its default export, or else its exports. */
async function wrapPackage(name: string): Promise<CompiledModule> {
  if (name === NAMESPACE_HELPER) {
    return { name, dependencies: [], code: `qel.ui.define("${name}",[],{_:function(exports){return exports}});` };
  }
  const { outputFiles } = await build({
    entryPoints: [name.slice(PACKAGE_PREFIX.length)],
    absWorkingDir: ROOT,
    bundle: true,
    format: "cjs",
    minify: true,
    legalComments: "none",
    write: false,
  });
  const body = `var module={exports:{}},exports=module.exports;${outputFiles[0].text}`;
  const code = `qel.ui.define("${name}",[],function(){${body}return module.exports.default||module.exports});`;
  return { name, dependencies: [], code };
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
export async function compileAll(sources: SourceModule[], minify: boolean): Promise<Map<string, CompiledModule>> {
  const modules = new Map<string, CompiledModule>();
  const compile = async (source: SourceModule, library?: string) => {
    modules.set(source.name, await compileModule(source, minify, library));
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

  const imported = new Set([...modules.values()].flatMap((module) => module.dependencies));
  const packages = await Promise.all([...imported].filter((name) => name.startsWith(PACKAGE_PREFIX)).map(wrapPackage));
  for (const module of packages) modules.set(module.name, module);
  return modules;
}
