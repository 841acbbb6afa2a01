// Divides the modules that no page loads at its start into areas, each of which travels in one request.
import path from "node:path";
import { type CompiledModule, withDependencies } from "./compile.ts";
import { LIBRARIES, type SourceModule } from "./modules.ts";

/** Folders of `src/` that are used together. The first match counts; a folder that is not here is an area of its own. */
const AREAS: Record<string, RegExp> = {
  application: /^(core\/(component|declarative|mvc|routing)|m\/routing|model\/resource)\//,
  formats: /^(core\/(format\/|Locale)|model\/(odata\/)?type\/)/,
  "odata-v1": /^model\/odata\/v1\//,
  "odata-v2": /^model\/odata\/v2\//,
  odata: /^(model|platform)\/odata\/(?!.*(annotation|treeRows|Adapter))/i,
  sanitizer: /^platform\/sanitizer\//,
  controls:
    /^(core\/(html|items|message|theming)\/|model\/(message\/|CompositeBinding)|base\/.*(ExpressionParser|Notation))/,
  details: /^m\/(iconTabBar|objectHeader|table)\//,
  icons: /^core\/icon\/(builtInIcons|mimeTypes)/,
  input: /^m\/(input|textArea)\/[A-Z]/,
  fields: /^m\/(radio|rating|slider|token)\//,
  popups: /^(core\/popup|m\/select)\//,
  form: /^layout\/(flow|form|grid)\//,
  calendar: /^unified\/(calendar|dates)\//,
  "old-browsers": /^m\/(flexBox\/FlexBoxFallback|toolbar\/fallbackLayout|navigation\/scriptedTransitions)/,
};

/**
 * The mobile library's families are too small to travel alone, except these. The others join the first area of
 * `FOUNDATIONS` whose class they import, however indirectly, or else "controls".
 */
const LARGE_AND_RARE = /^m\/(carousel|facetFilter|p13n|tablePerso|tile|uploadCollection|viewSettings)$/;
const FOUNDATIONS = { fields: "qel/m/InputBase", popups: "qel/ui/core/Popup" };

/**
 * What an area's classes create without importing it travels along: on a phone each select makes a text field, and most
 * pages with more than lists show further icons.
 */
const COMPANIONS: Partial<Record<string, string[]>> = {
  popups: ["qel/m/InputBase", "qel/m/InputBaseRenderer"],
  controls: ["qel/internal/core/icon/builtInIcons"],
};

export interface Area {
  /** Its own modules, with copies of its companions and of the loose modules that they all import. */
  content: CompiledModule[];
  /** The modules whose first use fetches it. */
  entries: string[];
}

type Modules = Map<string, CompiledModule>;

/** The folder that a file shares with its kin: "m/list" for "m/list/items/StandardListItem.ts". */
function familyOf(file: string): string {
  const folders = path.posix.dirname(file).split("/");
  return folders.slice(0, folders[1] === "util" ? 3 : 2).join("/");
}

const namedAreaOf = (file: string) => Object.keys(AREAS).find((area) => AREAS[area].test(file));

/** A loose module, which is internal or lies in no family, is copied into each area that imports it. */
const isLoose = ({ file, isPublic }: SourceModule) => !namedAreaOf(file) && !(isPublic && familyOf(file).includes("/"));

function areaOfFamily(family: string, sources: SourceModule[], modules: Modules): string {
  if (!family.startsWith("m/") || LARGE_AND_RARE.test(family)) return family.replaceAll("/", "-");
  const members = sources.filter(({ file }) => file.startsWith(`${family}/`)).map(({ name }) => name);
  const imports = withDependencies(modules, members);
  return Object.entries(FOUNDATIONS).find(([, base]) => imports.has(modules.get(base)!))?.[0] ?? "controls";
}

/** The names of each area's own modules. */
function assign(sources: SourceModule[], modules: Modules): Map<string, string[]> {
  const families = new Set(sources.map(({ file }) => familyOf(file)));
  const familyAreas = new Map(Array.from(families, (family) => [family, areaOfFamily(family, sources, modules)]));
  const members = new Map<string, string[]>();
  for (const { file, name, isPublic } of sources) {
    const area = namedAreaOf(file) ?? (isPublic && familyAreas.get(familyOf(file)));
    if (area) members.set(area, [...(members.get(area) ?? []), name]);
  }
  return members;
}

const importsOf = (modules: Iterable<CompiledModule>) => [...modules].flatMap((module) => module.dependencies);

/** Divides `all`, which holds none of the bootstrap script's modules. Those of `everyday` make the area of that name. */
export function divideIntoAreas(
  allSources: SourceModule[],
  all: Modules,
  everyday: CompiledModule[],
): Map<string, Area> {
  const modules = new Map([...all].filter(([, module]) => !everyday.includes(module)));
  const sources = allSources
    .filter(({ name }) => modules.has(name))
    .map((source) => ({ ...source, file: path.posix.relative("src", source.file) }));
  const settled = new Set(sources.filter((source) => !isLoose(source)).map(({ name }) => name));
  // A library's record is loose with all that it imports, so that a class brings its library along.
  const libraries = Object.values(LIBRARIES).map((namespace) => `${namespace}/library`);
  for (const { name } of withDependencies(modules, libraries)) settled.delete(name);

  const areas = Array.from(assign(sources, modules), ([area, own]) => {
    const wanted = [...own, ...(COMPANIONS[area] ?? [])];
    const within = new Map([...modules].filter(([name]) => wanted.includes(name) || !settled.has(name)));
    return { area, own, content: [...withDependencies(within, wanted)] };
  });

  areas.push({ area: "everyday", own: everyday.map(({ name }) => name), content: everyday });

  const publicNames = new Set(allSources.filter(({ isPublic }) => isPublic).map(({ name }) => name));
  const imported = new Set(importsOf(all.values()));
  return new Map(
    areas.map(({ area, own, content }) => {
      const byOthers = new Set(importsOf(areas.flatMap((other) => (other.area === area ? [] : other.content))));
      const entries = own.filter((name) => publicNames.has(name) || byOthers.has(name) || !imported.has(name));
      return [area, { content, entries }];
    }),
  );
}
