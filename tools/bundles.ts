import path from "node:path";
import { type Area, divideIntoAreas } from "./areas.ts";
import { type CompiledModule, DOM_LIBRARY, type SourceMap, withDependencies } from "./compile.ts";
import { asciiJson, type Output } from "./files.ts";
import { LIBRARIES, PACKAGE_PREFIX, type SourceModule } from "./modules.ts";
import { readMessageBundle } from "./resources.ts";

const LOADER = "qel/internal/kit/modules";
const CORE = "qel/ui/core";
const MOBILE = "qel/m";
const DEVICE = "qel/ui/Device";
const BOOTSTRAP = "qel/internal/core/bootstrap";

/** What every page runs. With their imports these make the core library's bundle, a part of the bootstrap script. */
const AT_BOOT = [BOOTSTRAP, `${CORE}/library`, `${CORE}/Control`, "qel/ui/model/json/JSONModel"];

/** The bootstrap script carries these too: nearly every start loads them, and would wait for a request of their own. */
const CARRIED = [`${MOBILE}/library`, "qel/ui/layout/library"];

/** The controls that most pages begin with. With their imports and renderers they make the area "everyday". */
const EVERYDAY = [
  "qel/ui/core/CustomData",
  "qel/ui/core/HTML",
  "qel/ui/core/Icon",
  "qel/m/App",
  "qel/m/Button",
  "qel/m/CustomListItem",
  "qel/m/List",
  "qel/m/Page",
  "qel/m/Panel",
  "qel/m/Text",
  "qel/m/Title",
  "qel/m/Toolbar",
  "qel/m/ToolbarSpacer",
];

/** The mobile library's English texts come along too, since even a button needs them. */
const carriedTexts = () => ({
  [`${MOBILE}/messagebundle.properties`]: readMessageBundle("src/m/messagebundle.properties"),
});

/** Asks the browser to compile a script on another thread while it arrives, and not each function at its first call. */
const COMPILE_AHEAD = "//# allFunctionsCalledOnLoad";

/** Leaves a page alone that has the framework already, as when two widgets each bring it along. */
const KEEP_INSTALLED_COPY = `if(window.qel&&window.qel.kit&&window.qel.kit._registerArea){
console.warn("qel-ui-core.js has run in this page already. This second copy is left out, with its settings.");return}`;

/** Opens a function in which the modules that follow, in import order, run without the loader. */
const prelude = (root: string, guard = "") => `(function(){${guard}var early=new Map,qel=${root};qel.ui=qel.ui||{};
qel.ui.define=function(name,imports,factory){early.set(name,factory.apply(null,imports.map(early.get,early)))};`;

type Modules = Map<string, CompiledModule>;
export type Code = Pick<CompiledModule, "factory" | "map">;
type Piece = string | Code;

/** Joins pieces, each on lines of its own, into a script and its source map. */
function script(file: string, pieces: Piece[]): Output {
  const sections: { offset: { line: number; column: number }; map: SourceMap }[] = [];
  const texts: string[] = [];
  let line = 0;
  for (const piece of pieces) {
    const text = typeof piece === "string" ? piece : piece.factory;
    if (typeof piece !== "string" && piece.map) sections.push({ offset: { line, column: 0 }, map: piece.map });
    texts.push(text);
    line += text.split("\n").length;
  }
  return {
    [file]: `${texts.join("\n")}\n//# sourceMappingURL=${path.posix.basename(file)}.map\n`,
    [`${file}.map`]: JSON.stringify({ version: 3, sections }),
  };
}

/** The statement that defines a module. */
function definition(module: CompiledModule): Piece[] {
  const { name, dependencies, isPublished } = module;
  return [`qel.ui.define("${name}",${JSON.stringify(dependencies)},`, module, isPublished ? ",true);" : ");"];
}

/** Hands a library's modules to the loader without running them. */
function preload(bundle: string, modules: CompiledModule[]): Piece[] {
  return [
    `qel.kit.registerPreloadedModules({name:"${bundle.replaceAll("/", ".")}",modules:{`,
    ...modules.flatMap((module) => [`"${module.name}.js":function(){`, ...definition(module), "},"]),
    "}});",
  ];
}

/** The folder around a module or a folder: "ui/core/" for "ui/core/Icon" and for "ui/core/mvc/". */
const folderOf = (path: string) => path.replace(/[^/]*\/?$/, "");

/** Writes modules as the loader's `Bundle`. What is alike stands together there, and so compresses well. */
function pack(modules: CompiledModule[]): Piece[] {
  const own = modules.map(({ name }) => name);
  const others = modules.flatMap(({ dependencies }) => dependencies).filter((name) => !own.includes(name));
  const paths = [...[...new Set(others)].sort(), ...own];
  const imports = modules.map(({ dependencies }) => dependencies.map((name) => paths.indexOf(name)));
  const isBesideLast = (path: string, index: number) => index > 0 && folderOf(path) === folderOf(paths[index - 1]);
  const written = paths.map((path, index) => (isBesideLast(path, index) ? path.slice(folderOf(path).length) : path));
  return [`["${written.join(" ")}",${JSON.stringify(imports)},[`, ...modules.flatMap((module) => [module, ","]), "]]"];
}

function withRenderers(modules: Modules, names: string[]): CompiledModule[] {
  const found = [...withDependencies(modules, names)].map(({ name }) => name);
  const renderers = found.map((name) => `${name}Renderer`).filter((name) => modules.has(name) && !found.includes(name));
  return renderers.length > 0
    ? withRenderers(modules, [...found, ...renderers])
    : found.map((name) => modules.get(name)!);
}

const without = (modules: Modules, taken: CompiledModule[]): Modules =>
  new Map([...modules].filter(([, module]) => !taken.includes(module)));

/** Picks the modules that a start needs, in three groups that share none. */
function startModules(modules: Modules) {
  const compilerHelpers = [...modules.keys()].filter((name) => name.startsWith(`${PACKAGE_PREFIX}@swc/`));
  // The DOM library is so large that modules on both sides of it would not compress as one.
  const boot = withRenderers(modules, [DOM_LIBRARY, ...compilerHelpers, ...AT_BOOT]);
  const carried = withRenderers(without(modules, boot), CARRIED);
  const everyday = withRenderers(without(modules, [...boot, ...carried]), EVERYDAY);
  return { boot, carried, everyday };
}

/** The statement that hands an area's modules to the loader without running them. */
const areaBundle = (content: CompiledModule[]): Piece[] => ["qel.kit._registerArea(", ...pack(content), ");"];

function groupBy<Item>(items: Item[], keyOf: (item: Item) => string): [key: string, group: Item[]][] {
  const groups = new Map<string, Item[]>(items.map((item) => [keyOf(item), []]));
  for (const item of items) groups.get(keyOf(item))!.push(item);
  return [...groups];
}

/**
 * Writes the index that tells the loader which area has a module. It must be small: paths lose their root, a control stands
 * for its renderer, and a folder for all below it that is not listed itself.
 */
function indexOf(areas: Map<string, Area>): string {
  const places = new Map<string, string>();
  for (const [area, { entries }] of areas) {
    const names = entries.filter(
      (name) => !(name.endsWith("Renderer") && entries.includes(name.replace(/Renderer$/, ""))),
    );
    for (const name of names) places.set(name.replace("qel/", ""), area);
  }
  const areaOf = (path: string) => places.get(path)!;
  for (const [folder, inside] of groupBy([...places.keys()], folderOf)) {
    const [[commonest]] = groupBy(inside, areaOf).sort(([, one], [, other]) => other.length - one.length);
    places.set(folder, commonest);
  }

  const areaAround = (path: string): string | undefined =>
    path ? (places.get(folderOf(path)) ?? areaAround(folderOf(path))) : undefined;
  const listed = [...places.keys()].filter((path) => areaAround(path) !== areaOf(path));
  return JSON.stringify(
    Object.fromEntries(groupBy(listed, areaOf).map(([area, paths]) => [area, paths.sort().join(" ")])),
  );
}

function bootstrapScript(
  modules: Modules,
  boot: CompiledModule[],
  carried: CompiledModule[],
  areas: Map<string, Area>,
): Output {
  const loader = withDependencies(modules, [LOADER]);
  const core = boot.filter((module) => !loader.has(module));
  return script("qel-ui-core.js", [
    COMPILE_AHEAD,
    prelude("window.qel=window.qel||{}", KEEP_INSTALLED_COPY),
    ...[...loader].flatMap(definition),
    `var loader=early.get("${LOADER}");loader.installLoader(early,${core.length},`,
    ...pack([...core, ...carried]),
    `,${asciiJson(carriedTexts())},${indexOf(areas)});loader.requirePath("${BOOTSTRAP}")})();`,
  ]);
}

/** Each library's `library-preload`, and its `library-all` for pages that set "xx-loadAllMode". */
function libraryBundles(sources: SourceModule[], afterBoot: Modules): Output[] {
  const bundle = (name: string, content: string[]) =>
    script(`${name}.js`, preload(name, withRenderers(afterBoot, content)));
  // The layers below the libraries, such as the models, count as part of the core.
  const libraryOf = ({ file }: SourceModule) => LIBRARIES[file.split("/", 2).join("/")] ?? CORE;

  return Object.values(LIBRARIES).flatMap((namespace) => {
    const everything = sources.filter((source) => libraryOf(source) === namespace).map(({ name }) => name);
    const all = bundle(`${namespace}/library-all`, everything);
    const first = [`${namespace}/library`, ...EVERYDAY.filter((name) => name.startsWith(`${namespace}/`))];
    return namespace === CORE ? [all] : [all, bundle(`${namespace}/library-preload`, first)];
  });
}

/** Every module as a file of its own, the bootstrap script, and the bundles of libraries and areas. */
export function buildScripts(sources: SourceModule[], modules: Modules): Output {
  const { boot, carried, everyday } = startModules(modules);
  const afterBoot = without(modules, boot);
  const areas = divideIntoAreas(sources, without(afterBoot, carried), everyday);

  const scripts = [
    ...Array.from(modules.values(), (module) => script(`${module.name}.js`, definition(module))),
    // The device module also serves pages that load nothing else of the framework.
    script(`${DEVICE}.js`, [prelude("{}"), ...[...withDependencies(modules, [DEVICE])].flatMap(definition), "})();"]),
    bootstrapScript(modules, boot, carried, areas),
    ...libraryBundles(sources, afterBoot),
    ...Array.from(areas, ([name, { content }]) => script(`qel/areas/${name}.js`, areaBundle(content))),
  ];
  return Object.assign({}, ...scripts) as Output;
}

/**
 * Puts the everyday area in front of an application's script. That saves its request, and the browser compiles it on a
 * thread of its own while the bootstrap script is compiled and run.
 */
export function withEverydayArea(file: string, code: Code, modules: Modules): Output {
  return script(file, [COMPILE_AHEAD, ...areaBundle(startModules(modules).everyday), code]);
}
