import type { component } from "../core/component/componentFactory";
import type Control from "../core/Control";
import type Core from "../core/Core";
import type { FragmentSettings } from "../core/declarative/Fragment";
import type { controllerFactory } from "../core/mvc/controllerFactory";
import type { createView, factoryOf } from "../core/mvc/viewFactory";
import type { kit } from "../kit/global";

type Head<Path> = Path extends `${infer First}/${string}` ? First : Path;
type Below<Prefix extends string, Path = keyof QelModules> = Path extends `${Prefix}/${infer Rest}`
  ? Head<Rest>
  : never;

/** The public modules below a path, as nested members. */
type Namespace<Prefix extends string> = {
  [Name in Below<Prefix>]: `${Prefix}/${Name}` extends keyof QelModules
    ? QelModules[`${Prefix}/${Name}`]
    : Namespace<`${Prefix}/${Name}`>;
};

type ModulePath = keyof QelModules | (string & {});

/** What a callback receives for a list of paths. An application's own modules are unknown here. */
type Values<Paths extends readonly ModulePath[]> = {
  [Index in keyof Paths]: Paths[Index] extends keyof QelModules ? QelModules[Paths[Index]] : unknown;
};

interface Loader {
  /** Loads modules and calls back with their values. */
  require<const Paths extends readonly ModulePath[]>(
    paths: Paths,
    onLoaded?: (...values: Values<Paths>) => unknown,
    onFailed?: (error: unknown) => void,
  ): void;
  /** Returns a module if it has been loaded. */
  require<Path extends ModulePath>(path: Path): Values<[Path]>[0] | undefined;
  /** Defines a module. Its value is what the factory returns. */
  define<const Paths extends readonly ModulePath[]>(paths: Paths, factory: (...values: Values<Paths>) => unknown): void;
}

type ViewFactory = ReturnType<typeof factoryOf>;

interface FragmentFactory {
  (source: string | FragmentSettings, controller?: object): Control | Control[];
  (id: string, name: string, controller?: object): Control | Control[];
}

interface Factories extends Record<"xmlview" | "htmlview" | "jsonview" | "templateview", ViewFactory> {
  component: typeof component;
  controller: typeof controllerFactory;
  view: typeof createView;
  xmlfragment: FragmentFactory;
  htmlfragment: FragmentFactory;
}

declare global {
  /** The framework, as a page's plain scripts reach it. */
  const qel: Namespace<"qel"> & { kit: typeof kit; ui: Loader & Factories & { getCore(): Core } };
}
