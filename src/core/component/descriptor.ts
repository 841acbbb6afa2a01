import { log } from "../../kit/log";
import type { ViewSettings } from "../mvc/viewFactory";
import type { Customizing } from "./customizing";
import type { RoutingSection } from "./routing";

/** A model that a component of version 1 creates for itself, or a service that several models can name. */
export interface ModelConfiguration {
  /** The dotted name of the model's class. */
  type?: string;
  uri?: string;
  /** The name of the service whose configuration is used in place of this one. */
  service?: string;
  /** The second constructor argument of an OData model. */
  settings?: object;
  /** For an OData model: the URLs of the service's metadata document and of the folder with its mock data. */
  mockserver?: { model?: string; data?: string };
}

/** The section "qel.vantel" of a descriptor. Paths are relative to the component. */
export interface FrameworkSection {
  dependencies?: { minVantelVersion?: string; libs?: Record<string, unknown>; components?: Record<string, unknown> };
  resources?: { js?: ({ uri?: string } | null)[]; css?: ({ uri?: string; id?: string } | null)[] };
  models?: Record<string, { type?: string; settings?: object }>;
  config?: Record<string, unknown>;
  extends?: { component?: string; extensions?: Customizing };
  handleValidation?: boolean;
  /** The settings of the root view, or the name of an XML view. */
  rootView?: string | ViewSettings | null;
  routing?: RoutingSection;
}

export interface ApplicationSection {
  id?: string;
  applicationVersion?: { version?: string };
}

/** The content of "manifest.json", with its defaults. Any further key with a dot in it is a custom section. */
export interface Descriptor {
  name: string;
  "qel.app": ApplicationSection;
  "qel.vantel": FrameworkSection;
  [customSection: string]: unknown;
}

/** What a component's metadata block, or its "component.json", may hold. All but `manifest` is version 1. */
export interface ComponentDeclaration {
  /** The descriptor, or "json" to read it from "manifest.json". */
  manifest?: "json" | Partial<Descriptor>;
  version?: string;
  /** The paths of the style sheets and scripts to load. */
  includes?: readonly string[];
  dependencies?: { libs?: readonly string[]; components?: readonly string[]; vantelversion?: string };
  config?: Record<string, unknown>;
  customizing?: Customizing;
  /** The models to create, by name; the empty name is the default model. */
  models?: Record<string, ModelConfiguration>;
  services?: Record<string, ModelConfiguration>;
  handleValidation?: boolean;
  rootView?: FrameworkSection["rootView"];
  routing?: RoutingSection;
}

export const isScript = (path: string) => /\.js$/i.test(path);
const isStyleSheet = (path: string) => /\.css(\?|$)/i.test(path);

const keyedBy = (names: readonly string[] = []) => Object.fromEntries(names.map((name) => [name, {}]));

/** Copies the entries of a version 1 declaration to their places in the descriptor. */
export function convertDeclaration(declared: ComponentDeclaration, descriptor: Descriptor): void {
  const { version, dependencies, includes, config, customizing, models, handleValidation } = declared;
  const section = descriptor["qel.vantel"];

  if (version !== undefined) descriptor["qel.app"].applicationVersion = { version };
  if (dependencies) {
    const { vantelversion, libs, components } = dependencies;
    section.dependencies = { minVantelVersion: vantelversion, libs: keyedBy(libs), components: keyedBy(components) };
  }
  if (includes) section.resources = convertIncludes(includes, descriptor.name);
  if (config) section.config = config;
  if (customizing) section.extends = { ...section.extends, extensions: customizing };
  if (models) section.models = convertModels(models);
  if (handleValidation !== undefined) section.handleValidation = handleValidation;
}

function convertIncludes(paths: readonly string[], className: string): FrameworkSection["resources"] {
  for (const path of paths.filter((each) => !isScript(each) && !isStyleSheet(each))) {
    log.warning(`Component "${className}" includes "${path}", which is neither a script nor a style sheet`);
  }
  const toEntry = (uri: string) => ({ uri });
  return { js: paths.filter(isScript).map(toEntry), css: paths.filter(isStyleSheet).map(toEntry) };
}

function convertModels(models: Record<string, ModelConfiguration>): FrameworkSection["models"] {
  return Object.fromEntries(Object.entries(models).map(([name, { type, ...settings }]) => [name, { type, settings }]));
}
