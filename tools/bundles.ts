import path from "node:path";
import { type CompiledModule, type SourceMap, withDependencies } from "./compile.ts";
import type { Output } from "./files.ts";
import { LIBRARIES, PACKAGE_PREFIX } from "./modules.ts";

const LOADER = "qel/internal/kit/modules";
const DEVICE = "qel/ui/Device";
const BOOTSTRAP = "qel/internal/core/bootstrap";

/**
 * What each library's bundle holds besides its `library` module. Imports and renderers come along; everything else is
 * fetched on first use. The core library's bundle is part of the bootstrap script.
 */
const EVERYDAY: Record<string, string[]> = {
  "qel/ui/core": [
    "qel/ui/core/Control",
    "qel/ui/core/CustomData",
    "qel/ui/core/HTML",
    "qel/ui/core/Icon",
    "qel/ui/core/IconPool",
    "qel/ui/core/message/MessageManager",
    "qel/ui/core/theming/Parameters",
    "qel/ui/model/Context",
    "qel/ui/model/Filter",
    "qel/ui/model/Sorter",
    "qel/ui/model/json/JSONModel",
  ],
  "qel/m": [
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

function preload(bundle: string, modules: CompiledModule[]): Piece[] {
  return [
    `qel.kit.registerPreloadedModules({name:"${bundle.replaceAll("/", ".")}",modules:{`,
    ...modules.flatMap((module) => [`"${module.name}.js":function(){`, module, "},"]),
    "}});",
  ];
}

function withRenderers(modules: Map<string, CompiledModule>, names: string[]): CompiledModule[] {
  const found = [...withDependencies(modules, names)].map(({ name }) => name);
  const renderers = found.map((name) => `${name}Renderer`).filter((name) => modules.has(name) && !found.includes(name));
  return renderers.length > 0
    ? withRenderers(modules, [...found, ...renderers])
    : found.map((name) => modules.get(name)!);
}

/** Every module as a file of its own, the bootstrap script, and the libraries' bundles. */
export function buildScripts(modules: Map<string, CompiledModule>): Output {
  const output: Output = {};
  for (const module of modules.values()) Object.assign(output, script(`${module.name}.js`, [module]));
  // The device module also serves pages that load nothing else of the framework.
  Object.assign(output, script(`${DEVICE}.js`, [prelude("{}"), ...withDependencies(modules, [DEVICE]), "})();"]));

  const everyday = (namespace: string) => [`${namespace}/library`, ...(EVERYDAY[namespace] ?? [])];
  const loader = withDependencies(modules, [LOADER]);
  const compilerHelpers = [...modules.keys()].filter((name) => name.startsWith(`${PACKAGE_PREFIX}@swc/`));
  const boot = new Set(withRenderers(modules, [BOOTSTRAP, ...compilerHelpers, ...everyday("qel/ui/core")]));
  Object.assign(
    output,
    script("qel-ui-core.js", [
      prelude("window.qel=window.qel||{}"),
      ...loader,
      `var loader=early.get("${LOADER}");loader.installLoader(early);`,
      ...preload(
        "qel/ui/core/library-preload",
        [...boot].filter((module) => !loader.has(module)),
      ),
      `loader.requirePath("${BOOTSTRAP}")})();`,
    ]),
  );

  function bundle(name: string, content: string[]): void {
    const own = withRenderers(modules, content).filter((module) => !boot.has(module));
    Object.assign(output, script(`${name}.js`, preload(name, own)));
  }
  for (const namespace of Object.values(LIBRARIES)) {
    if (namespace !== "qel/ui/core") bundle(`${namespace}/library-preload`, everyday(namespace));
    // For pages that set "xx-loadAllMode".
    const everything = [...modules.keys()].filter((name) => name.startsWith(`${namespace}/`));
    bundle(`${namespace}/library-all`, everything);
  }
  return output;
}
