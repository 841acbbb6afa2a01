import { log } from "../../kit/log";
import type { MetadataBlock } from "./declarations";

/** Any class, as far as the object model needs to know it. */
export interface Class {
  readonly prototype: object;
}

/** Creates a subclass whose constructor hands all its arguments to the base. */
export function deriveClass(base: Class, className: string, { deprecated }: MetadataBlock): Class {
  const Base = base as new (...args: unknown[]) => object;
  if (!deprecated) return class extends Base {};

  return class extends Base {
    constructor(...args: unknown[]) {
      log.warning(`Usage of deprecated class: ${className}`);
      super(...args);
    }
  };
}

/** Lets a class inherit the instance members and the statics of a base, unless it does already. */
export function inherit(derived: Class, base: Class): void {
  if (Object.prototype.isPrototypeOf.call(base.prototype, derived.prototype)) return;
  Object.setPrototypeOf(derived.prototype, base.prototype);
  Object.setPrototypeOf(derived, base);
}
