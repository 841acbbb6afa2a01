import ManagedObjectMetadata from "../../base/ManagedObjectMetadata";
import type { CompleteClassInfo } from "../../base/Metadata";
import type { ClassInfo, MetadataBlock } from "../../base/metadata/declarations";
import { getCore } from "../../kit/core";
import { includeStyleSheet } from "../../kit/includes";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { getResourceName } from "../../kit/modulePaths";
import { requirePath } from "../../kit/modules";
import { getOwn, isEmptyObject, isPlainObject } from "../../kit/objects";
import { resourceUrl } from "../runtime/resourceUrl";
import { loadComponent } from "./componentLoader";
import { type Customizing, findCustomizing } from "./customizing";
import {
  type ApplicationSection,
  type ComponentDeclaration,
  convertDeclaration,
  type Descriptor,
  type FrameworkSection,
  isScript,
  type ModelConfiguration,
} from "./descriptor";
import { loadDeclaration, readManifest, toComponentName } from "./descriptorFiles";
import { deepMerge } from "./plainData";

export interface Dependencies {
  vantelversion: string | null;
  libs: string[];
  components: string[];
}

type Section = Record<string, unknown>;
type Models = Record<string, ModelConfiguration>;

/** The metadata block once it has been read. */
interface StaticInfo extends Omit<MetadataBlock, "manifest"> {
  manifest: Descriptor;
  __metadataVersion: 1 | 2;
}

/** How the warnings speak of the two places that have sections. */
const SECTION_SOURCES = { getManifestEntry: "Manifest", getCustomEntry: "Component Metadata" };

/**
 * Describes a component class. It reads the descriptor when the class is defined, and keeps it in the form of version 2
 * whichever form was declared. Unless a getter says otherwise, it answers with a copy.
 */
export default class ComponentMetadata extends ManagedObjectMetadata {
  _sComponentName!: string;
  /** Whether the libraries, components, scripts and style sheets of the class have been loaded. */
  _bInitialized!: boolean;
  /** The number of living instances of exactly this class. */
  _iInstanceCount!: number;
  _oStaticInfo!: StaticInfo;
  private _oLegacyDependencies?: Dependencies;
  private _aLegacyIncludes?: string[] | null;
  private _oLegacyModels?: Models;

  /** Accepts a text in place of the metadata block. The block is then read from a file. */
  static preprocessClassInfo(classInfo: ClassInfo): ClassInfo {
    if (typeof classInfo?.metadata === "string") classInfo.metadata = { _src: classInfo.metadata };
    return classInfo;
  }

  override applySettings(classInfo: CompleteClassInfo): void {
    const declared: MetadataBlock & { _src?: string } = classInfo.metadata;
    if (declared._src) Object.assign(declared, loadDeclaration(declared._src, this.getName()));
    super.applySettings(classInfo);

    this._sComponentName = toComponentName(this.getName());
    this._bInitialized = false;
    this._iInstanceCount = 0;

    const version: 1 | 2 = declared.manifest ? 2 : 1;
    const descriptor = this._complete(declared.manifest ? readManifest(declared.manifest, this.getName()) : {});
    this._convertLegacyMetadata(declared, descriptor);
    this._oStaticInfo = Object.assign(declared, { manifest: descriptor, __metadataVersion: version });
  }

  private _complete(given: Partial<Descriptor>): Descriptor {
    const section = given["qel.vantel"] || {};
    const extended = this._getComponentParent()?.getComponentName();
    if (extended && extended !== "qel.ui.core") (section.extends ||= {}).component ||= extended;
    return {
      ...given,
      name: given.name || this.getName(),
      "qel.app": given["qel.app"] || { id: this._sComponentName },
      "qel.vantel": section,
    };
  }

  /** Converts a declaration of version 1 into the descriptor. Does nothing if the class declares a descriptor. */
  _convertLegacyMetadata(declared: ComponentDeclaration, descriptor: Descriptor): void {
    if (!declared.manifest) convertDeclaration(declared, descriptor);
  }

  private _getComponentParent(): ComponentMetadata | undefined {
    const parent = this.getParent();
    return parent instanceof ComponentMetadata ? parent : undefined;
  }

  /** Loads what the class and its ancestors depend on and include, unless that has been done. */
  init(): void {
    if (this._bInitialized) return;
    this._getComponentParent()?.init();
    this._loadDependencies();
    this._loadIncludes();
    this._bInitialized = true;
  }

  /** Marks the class as not loaded, so that the next `init` loads again. Nothing is unloaded. */
  exit(): void {
    if (!this._bInitialized) return;
    this._getComponentParent()?.exit();
    this._bInitialized = false;
  }

  /** Counts a new instance. The first one switches the customizing on. */
  onInitComponent(): void {
    if (this._iInstanceCount === 0 && !isEmptyObject(this.getCustomizing())) {
      load("qel/ui/core/CustomizingConfiguration").activateForComponent(this._sComponentName);
    }
    this._iInstanceCount++;
  }

  /** Stops counting an instance. The last one switches the customizing off. */
  onExitComponent(): void {
    this._iInstanceCount--;
    if (this._iInstanceCount === 0 && !isEmptyObject(this.getCustomizing())) {
      findCustomizing()?.deactivateForComponent(this._sComponentName);
    }
  }

  getMetadataVersion(): 1 | 2 {
    return this._oStaticInfo.__metadataVersion;
  }

  getManifest(): Descriptor {
    return deepMerge(this._oStaticInfo.manifest);
  }

  /**
   * Returns a section of the descriptor; with `merged`, laid over those of the ancestors. Returns null if the key has
   * no dot or the entry is not an object.
   */
  getManifestEntry(key: "qel.vantel", merged?: boolean): FrameworkSection | null;
  getManifestEntry(key: "qel.app", merged?: boolean): ApplicationSection | null;
  getManifestEntry(key: string, merged?: boolean): Section | null;
  getManifestEntry(key: string, merged?: boolean): object | null {
    return this._readSection("getManifestEntry", this._oStaticInfo.manifest, key, merged);
  }

  /** Returns a custom section of the metadata block, in the way of `getManifestEntry`. */
  getCustomEntry(key: string, merged?: boolean): Section | null {
    return this._readSection("getCustomEntry", this._oStaticInfo, key, merged);
  }

  private _readSection(getter: keyof typeof SECTION_SOURCES, source: object, key: string, merged?: boolean) {
    const subject = SECTION_SOURCES[getter];
    if (!key || key.indexOf(".") <= 0) {
      log.warning(
        `${subject} entries with keys without namespace prefix can not be read via ${getter}. ` +
          `Key: ${key}, Component: ${this.getName()}`,
      );
      return null;
    }
    const section: unknown = Reflect.get(source, key) || {};
    if (!isPlainObject(section)) {
      log.warning(`Custom ${subject} entry with key '${key}' must be an object. Component: ${this.getName()}`);
      return null;
    }
    return deepMerge(merged ? this._getComponentParent()?.[getter](key, true) : null, section);
  }

  /** @internal */
  protected _getFrameworkSection(merged?: boolean): FrameworkSection {
    return this.getManifestEntry("qel.vantel", merged) ?? {};
  }

  getComponentName(): string {
    return this._sComponentName;
  }

  /** Returns the libraries, components and framework version that the component needs. The record is not a copy. */
  getDependencies(): Dependencies {
    if (!this._oLegacyDependencies) {
      const { minVantelVersion, libs, components } = this._getFrameworkSection().dependencies ?? {};
      this._oLegacyDependencies = {
        vantelversion: minVantelVersion || null,
        libs: Object.keys(libs ?? {}),
        components: Object.keys(components ?? {}),
      };
    }
    return this._oLegacyDependencies;
  }

  /**
   * Returns the paths of the style sheets and then of the scripts, or null if there are none. The list is not a copy.
   */
  getIncludes(): string[] | null {
    if (!this._aLegacyIncludes) {
      const { css, js } = this._getFrameworkSection().resources ?? {};
      const paths = [css, js].flat().flatMap((entry) => entry?.uri || []);
      this._aLegacyIncludes = paths.length > 0 ? paths : null;
    }
    return this._aLegacyIncludes;
  }

  /** Returns the lowest version of the framework that the component says it needs. Nothing checks it. */
  getVantelVersion(): string | undefined {
    return this._getFrameworkSection().dependencies?.minVantelVersion;
  }

  getComponents(): string[] {
    return this.getDependencies().components;
  }

  getLibs(): string[] {
    return this.getDependencies().libs;
  }

  getVersion(): string | undefined {
    return this.getManifestEntry("qel.app")?.applicationVersion?.version;
  }

  /** Returns the static configuration, or one member of it. Returns an empty object for what is missing. */
  getConfig(key?: string, doNotMerge?: boolean): unknown {
    const { config } = this._getFrameworkSection(!doNotMerge);
    return (config && key ? getOwn(config, key) : config) ?? {};
  }

  getCustomizing(doNotMerge?: boolean): Customizing {
    return this._getFrameworkSection(!doNotMerge).extends?.extensions ?? {};
  }

  /** Returns the configuration of each model, by its name. */
  getModels(doNotMerge?: boolean): Models {
    this._oLegacyModels ??= Object.fromEntries(
      Object.entries(this._getFrameworkSection().models ?? {}).map(([name, model]) => [
        name,
        { ...model?.settings, type: model?.type },
      ]),
    );
    return deepMerge(doNotMerge ? null : this._getComponentParent()?.getModels(), this._oLegacyModels);
  }

  handleValidation(): boolean | undefined {
    return this._getFrameworkSection().handleValidation;
  }

  /** @deprecated Configure each model by itself. The result is the declared object, not a copy. */
  getServices(): Models {
    log.warning("Usage of qel.ui.core.ComponentMetadata.protoype.getServices is deprecated!");
    return this._oStaticInfo.services ?? {};
  }

  _loadIncludes(): void {
    const { js, css } = this._getFrameworkSection().resources ?? {};
    for (const script of js ?? []) {
      if (!script?.uri || !isScript(script.uri)) continue;
      const path = getResourceName(this._sComponentName, `/${script.uri.replace(/^\/|\.js$/gi, "")}`);
      this._reportLoading("JS", path);
      requirePath(path);
    }
    for (const sheet of css ?? []) {
      if (!sheet?.uri) continue;
      const url = resourceUrl(this._sComponentName, sheet.uri);
      this._reportLoading("CSS", url);
      includeStyleSheet(url, sheet.id);
    }
  }

  _loadDependencies(): void {
    const { libs, components } = this.getDependencies();
    for (const library of libs) {
      this._reportLoading("library", library);
      getCore().loadLibrary(library);
    }
    for (const name of components) {
      this._reportLoading("component", `${name}.Component`);
      loadComponent({ name });
    }
  }

  private _reportLoading(kind: string, name: string): void {
    log.info(`Component "${this.getName()}" is loading ${kind}: "${name}"`);
  }
}
