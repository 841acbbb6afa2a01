import path from "node:path";
import { type Area, divideIntoAreas } from "./areas.ts";
import { type CompiledModule, type SourceMap, withDependencies } from "./compile.ts";
import type { Output } from "./files.ts";
import { LIBRARIES, PACKAGE_PREFIX, type SourceModule } from "./modules.ts";

const LOADER = "qel/internal/kit/modules";
const CORE = "qel/ui/core";
const MOBILE = "qel/m";
const DEVICE = "qel/ui/Device";
const BOOTSTRAP = "qel/internal/core/bootstrap";

/**
 * What each library's bundle holds besides its `library` module. Imports and renderers come along; everything else is
 * fetched with its area on first use. The core library's bundle is part of the bootstrap script.
 */
const EVERYDAY: Record<string, string[]> = {
  [CORE]: [
    "qel/ui/core/Control",
    "qel/ui/core/CustomData",
    "qel/ui/core/Icon",
    "qel/ui/core/IconPool",
    "qel/ui/core/theming/Parameters",
    "qel/ui/model/Context",
    "qel/ui/model/Filter",
    "qel/ui/model/Sorter",
    "qel/ui/model/json/JSONModel",
  ],
  [MOBILE]: [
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
  ],
};

/** Opens a function in which the modules that follow, in import order, run without the loader. */
const prelude = (root: string) => `(function(){var early=new Map,qel=${root};qel.ui=qel.ui||{};
qel.ui.define=function(name,imports,factory){early.set(name,factory.apply(null,imports.map(early.get,early)))};`;

type Modules = Map<string, CompiledModule>;
type Piece = string | CompiledModule;

/** Joins pieces, each on lines of its own, into a script and its source map. */
function script(file: string, pieces: Piece[]): Output {
  const sections: { offset: { line: number; column: number }; map: SourceMap }[] = [];
  const texts: string[] = [];
  let line = 0;
  for (const piece of pieces) {
    const text = typeof piece === "string" ? piece : piece.code;
    if (typeof piece !== "string" && piece.map) sections.push({ offset: { line, column: 0 }, map: piece.map });
    texts.push(text);
    line += text.split("\n").length;
  }
  return {
    [file]: `${texts.join("\n")}\n//# sourceMappingURL=${path.posix.basename(file)}.map\n`,
    [`${file}.map`]: JSON.stringify({ version: 3, sections }),
  };
}

/** A call of the kit's function `receiver` that hands over modules without running them. */
function handOver(receiver: string, bundle: string, modules: CompiledModule[]): Piece[] {
  return [
    `qel.kit.${receiver}({name:"${bundle.replaceAll("/", ".")}",modules:{`,
    ...modules.flatMap((module) => [`"${module.name}.js":function(){`, module, "},"]),
    "}});",
  ];
}

const preload = (bundle: string, modules: CompiledModule[]) => handOver("registerPreloadedModules", bundle, modules);

function withRenderers(modules: Modules, names: string[]): CompiledModule[] {
  const found = [...withDependencies(modules, names)].map(({ name }) => name);
  const renderers = found.map((name) => `${name}Renderer`).filter((name) => modules.has(name) && !found.includes(name));
  return renderers.length > 0
    ? withRenderers(modules, [...found, ...renderers])
    : found.map((name) => modules.get(name)!);
}

const without = (modules: Modules, taken: CompiledModule[]): Modules =>
  new Map([...modules].filter(([, module]) => !taken.includes(module)));

const everydayOf = (namespace: string) => [`${namespace}/library`, ...(EVERYDAY[namespace] ?? [])];

/** The areas, of which the mobile library's everyday controls are one, for a page that has not loaded that library. */
function listAreas(sources: SourceModule[], afterBoot: Modules): Map<string, Area> {
  const everyday = withRenderers(afterBoot, everydayOf(MOBILE));
  const entries = everyday.map(({ name }) => name).filter((name) => !name.startsWith("qel/internal/"));
  return divideIntoAreas(sources, without(afterBoot, everyday)).set("everyday", { content: everyday, entries });
}

/** What tells the loader where to look. It must be small: paths lose their root, and a control stands for its renderer. */
function indexOf(areas: Map<string, Area>): string {
  const listed = ({ entries }: Area) =>
    entries
      .filter((name) => !(name.endsWith("Renderer") && entries.includes(name.replace(/Renderer$/, ""))))
      .map((name) => name.replace("qel/", ""))
      .sort();
  return JSON.stringify(Object.fromEntries(Array.from(areas, ([name, area]) => [name, listed(area).join(" ")])));
}

function bootstrapScript(modules: Modules, boot: CompiledModule[], areas: Map<string, Area>): Output {
  const loader = withDependencies(modules, [LOADER]);
  const others = boot.filter((module) => !loader.has(module));
  return script("qel-ui-core.js", [
    prelude("window.qel=window.qel||{}"),
    ...loader,
    `var loader=early.get("${LOADER}");loader.installLoader(early,${indexOf(areas)});`,
    ...preload("qel/ui/core/library-preload", others),
    `loader.requirePath("${BOOTSTRAP}")})();`,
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
    return namespace === CORE ? [all] : [all, bundle(`${namespace}/library-preload`, everydayOf(namespace))];
  });
}

/** Every module as a file of its own, the bootstrap script, and the bundles of libraries and areas. */
export function buildScripts(sources: SourceModule[], modules: Modules): Output {
  const compilerHelpers = [...modules.keys()].filter((name) => name.startsWith(`${PACKAGE_PREFIX}@swc/`));
  // The core's share of the everyday controls serves the other libraries too.
  const shared = withRenderers(modules, everydayOf(MOBILE))
    .map(({ name }) => name)
    .filter((name) => !/^qel\/(internal\/)?m\//.test(name));
  const boot = withRenderers(modules, [BOOTSTRAP, ...compilerHelpers, ...everydayOf(CORE), ...shared]);
  const afterBoot = without(modules, boot);
  const areas = listAreas(sources, afterBoot);

  const scripts = [
    ...Array.from(modules.values(), (module) => script(`${module.name}.js`, [module])),
    // The device module also serves pages that load nothing else of the framework.
    script(`${DEVICE}.js`, [prelude("{}"), ...withDependencies(modules, [DEVICE]), "})();"]),
    bootstrapScript(modules, boot, areas),
    ...libraryBundles(sources, afterBoot),
    ...Array.from(areas, ([name, { content }]) =>
      script(`qel/areas/${name}.js`, handOver("_registerArea", name, content)),
    ),
  ];
  return Object.assign({}, ...scripts) as Output;
}
