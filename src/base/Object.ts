import { setObject } from "../kit/objects";
import Interface from "./Interface";
import Metadata, { type MetadataClass } from "./Metadata";
import type { ClassInfo, MetadataBlock } from "./metadata/declarations";

/** The root of all classes. */
export default class BaseObject {
  constructor() {
    if (!(this instanceof BaseObject)) throw new Error('Cannot instantiate object: "new" is missing!');
  }

  declare static getMetadata: <Class extends { prototype: BaseObject }>(
    this: Class,
  ) => ReturnType<Class["prototype"]["getMetadata"]>;

  /** Makes a subclass from plain JavaScript. A final class does not have it. */
  declare static extend: <Class extends { prototype: BaseObject }>(
    this: Class,
    className: string,
    classInfo?: ClassInfo & ThisType<Class["prototype"]>,
    metadataClass?: MetadataClass,
  ) => Class;

  /** Gives metadata to a class that is already published under the name. */
  static defineClass(className: string, staticInfo?: MetadataBlock, metadataClass?: MetadataClass): Metadata {
    return Metadata.defineClass(className, staticInfo, metadataClass);
  }

  /** Returns the metadata that describes the object's class. */
  getMetadata(): Metadata {
    return metadata;
  }

  /** Returns the facade that exposes only the public methods; the same one on every call. */
  getInterface(): object {
    const facade = new Interface(this, this.getMetadata().getAllPublicMethods());
    this.getInterface = () => facade;
    return facade;
  }

  /** Releases what the object holds. */
  destroy(): void {}
}

setObject("qel.ui.base.Object", BaseObject);
const metadata = Metadata.defineClass("qel.ui.base.Object");
