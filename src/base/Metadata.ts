import { log } from "../kit/log";
import { getObject, setObject } from "../kit/objects";
import type { ClassInfo, MetadataBlock } from "./metadata/declarations";
import { type Class, deriveClass, inherit } from "./metadata/inheritance";

/** A class that has its metadata. */
export interface DescribedClass extends Class {
  getMetadata(): Metadata;
}

/** `Metadata` or one of its subclasses. */
export interface MetadataClass<Instance extends Metadata = Metadata> {
  new (className: string, classInfo: ClassInfo): Instance;
  /** Rewrites the class info before a class is made from it. */
  preprocessClassInfo?(classInfo: ClassInfo): ClassInfo;
}

/** A class info as the metadata's own steps receive it: with its block and its constructor. */
export type CompleteClassInfo = ClassInfo & { metadata: MetadataBlock; constructor: Class };

const NON_PUBLIC_MEMBER = /^_|^on|^init$|^exit$/;

/**
 * Describes one class: its name, its base, its interfaces and its public methods.
 *
 * Subclasses hook into `applySettings` and `afterApplySettings`. The constructor runs both, so their fields are set
 * there and never by an initialiser.
 */
export default class Metadata {
  _sClassName: string;
  _oClass: Class;
  _oParent?: Metadata;
  _bAbstract!: boolean;
  _bFinal!: boolean;
  _sStereotype!: string;
  _bDeprecated!: boolean;
  _aInterfaces!: string[];
  _aPublicMethods!: string[];
  _aAllPublicMethods!: string[];

  /** Describes a class. Given a bare metadata block, it describes the class already published under the name. */
  constructor(className: string, classInfo?: ClassInfo | MetadataBlock) {
    const info = completeClassInfo(className, classInfo);
    this._sClassName = className;
    this._oClass = info.constructor;
    this.extend(info);
  }

  /** Makes a class, publishes it under its dotted name and gives it its metadata. */
  static createClass(className: string, classInfo?: ClassInfo, metadataClass?: MetadataClass): DescribedClass;
  static createClass(
    base: DescribedClass | undefined,
    className: string,
    classInfo?: ClassInfo,
    metadataClass?: MetadataClass,
  ): DescribedClass;
  static createClass(...args: unknown[]): DescribedClass {
    const withBase = typeof args[0] === "string" ? [undefined, ...args] : args;
    return createClass(...(withBase as Parameters<typeof createClass>));
  }

  /** Gives metadata to a class that exists already. */
  static defineClass(
    className: string,
    staticInfo: ClassInfo | MetadataBlock = {},
    metadataClass: MetadataClass = Metadata,
  ): Metadata {
    const metadata = describeClass(className, staticInfo as ClassInfo, metadataClass);
    const parent = metadata.getParent();
    log.debug(`defined class '${className}'${parent ? ` as subclass of ${parent.getName()}` : ""}`);
    return metadata;
  }

  extend(classInfo: CompleteClassInfo): void {
    this.applySettings(classInfo);
    this.afterApplySettings();
  }

  /** Reads the metadata block and puts the class info's members on the prototype. */
  applySettings(classInfo: CompleteClassInfo): void {
    const { metadata: block, constructor: _constructor, ...members } = classInfo;
    this._oParent = block.baseType ? findBaseMetadata(block.baseType) : undefined;
    this._bAbstract = Boolean(block.abstract);
    this._bFinal = Boolean(block.final);
    this._sStereotype = block.stereotype || (this._oParent?.getStereotype() ?? "object");
    this._bDeprecated = Boolean(block.deprecated);
    this._aInterfaces = union(block.interfaces);
    this._aPublicMethods = union(block.publicMethods);

    Object.assign(this._oClass.prototype, members);
    this._aPublicMethods.push(...Object.keys(members).filter((name) => !NON_PUBLIC_MEMBER.test(name)));
  }

  /** Joins what the class declares with what it inherits. */
  afterApplySettings(): void {
    this._aAllPublicMethods = this._oParent
      ? union(this._oParent._aAllPublicMethods, this._aPublicMethods)
      : this._aPublicMethods;
  }

  getName(): string {
    return this._sClassName;
  }

  getClass(): Class {
    return this._oClass;
  }

  getParent(): Metadata | undefined {
    return this._oParent;
  }

  getStereotype(): string {
    return this._sStereotype;
  }

  getPublicMethods(): string[] {
    return this._aPublicMethods;
  }

  /** Returns the public methods of the class and of all its bases. */
  getAllPublicMethods(): string[] {
    return this._aAllPublicMethods;
  }

  getInterfaces(): string[] {
    return this._aInterfaces;
  }

  isAbstract(): boolean {
    return this._bAbstract;
  }

  isFinal(): boolean {
    return this._bFinal;
  }

  isDeprecated(): boolean {
    return this._bDeprecated;
  }

  /** Returns whether the class or one of its bases implements the interface. Class names do not count: see `isA`. */
  isInstanceOf(interfaceName: string): boolean {
    return this._aInterfaces.includes(interfaceName) || Boolean(this._oParent?.isInstanceOf(interfaceName));
  }

  /** Publishes methods that were added after the class was made. */
  addPublicMethods(...names: (string | readonly string[])[]): void {
    this._aPublicMethods = union(this._aPublicMethods, names.flat());
    this._aAllPublicMethods = this._oParent ? union(this._aAllPublicMethods, names.flat()) : this._aPublicMethods;
  }
}

function union(first: readonly string[] = [], second: readonly string[] = []): string[] {
  return [...new Set([...first, ...second])];
}

function hasMetadataBlock(classInfo: ClassInfo | MetadataBlock): classInfo is CompleteClassInfo {
  return "metadata" in classInfo && typeof classInfo.metadata === "object" && classInfo.metadata !== null;
}

function completeClassInfo(className: string, classInfo?: ClassInfo | MetadataBlock): CompleteClassInfo {
  const info =
    classInfo && hasMetadataBlock(classInfo)
      ? classInfo
      : { metadata: { ...classInfo, __version: 1 }, constructor: getObject(className) };
  if (!Object.hasOwn(info, "constructor") || typeof info.constructor !== "function") {
    throw new Error(`constructor for class ${className} must have been declared before creating metadata for it`);
  }
  info.metadata.__version ||= 2;
  return info as CompleteClassInfo;
}

function findBaseMetadata(baseName: string): Metadata {
  const base: unknown = getObject(baseName);
  if (typeof base !== "function") {
    const message = `base class '${baseName}' does not exist`;
    log.fatal(message);
    throw new Error(message);
  }
  return (base as Partial<DescribedClass>).getMetadata?.() ?? new Metadata(baseName);
}

function createClass(
  base: DescribedClass | undefined,
  className: string,
  classInfo?: ClassInfo,
  metadataClass: MetadataClass = Metadata,
): DescribedClass {
  const info = metadataClass.preprocessClassInfo?.(classInfo ?? {}) ?? classInfo ?? {};
  const block: MetadataBlock = hasMetadataBlock(info) ? info.metadata : {};
  const ownConstructor: Class | undefined = Object.hasOwn(info, "constructor") ? info.constructor : undefined;
  const created = ownConstructor ?? (base ? deriveClass(base, className, block) : class {});

  if (base) {
    inherit(created, base);
    block.baseType = base.getMetadata().getName();
  } else {
    delete block.baseType;
  }
  setObject(className, created);
  describeClass(className, { ...info, metadata: block, constructor: created } as ClassInfo, metadataClass);
  return created as DescribedClass;
}

/** Makes the metadata and installs `getMetadata` and `extend` on the class it describes. */
function describeClass(className: string, classInfo: ClassInfo, metadataClass: MetadataClass): Metadata {
  const metadata = new metadataClass(className, classInfo);
  const described = metadata.getClass() as DescribedClass;
  const getMetadata = () => metadata;
  const extend = (name: string, info?: ClassInfo, ownMetadataClass?: MetadataClass) =>
    createClass(described, name, info, ownMetadataClass ?? metadataClass);

  Object.assign(described.prototype, { getMetadata });
  Object.assign(described, { getMetadata, extend: metadata.isFinal() ? undefined : extend });
  return metadata;
}
