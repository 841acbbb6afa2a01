import { log } from "../../kit/log";
import { requireModule } from "../../kit/modules";
import { getObject } from "../../kit/objects";

type Members = Record<string, unknown>;
type Callable = (this: unknown, ...args: unknown[]) => unknown;

const STUB_MARKER = "_qelUiLazyLoader";

const markAsStub = <T extends Callable>(stub: T) => Object.assign(stub, { [STUB_MARKER]: true });

/** Returns whether a value found under a global name only stands in for something that is not loaded yet. */
export function isLazyStub(value: unknown): boolean {
  return typeof value === "function" && Object.hasOwn(value, STUB_MARKER);
}

/** Returns the object under a dotted global name; missing levels are created. */
export function namespace(dottedName: string): Members {
  return getObject<Members>(dottedName, 0)!;
}

/**
 * Returns the class under a dotted name, whose module is loaded unless the class is there. Nothing if that defines
 * none.
 */
export function requireClass<Class>(className: string): Class | undefined {
  const present = getObject(className);
  if (typeof present !== "function" || isLazyStub(present)) requireModule(className);
  const found = getObject(className);
  return typeof found === "function" ? (found as Class) : undefined;
}

/**
 * Makes a class or an object usable under its global name before its module is loaded. `methods` lists, separated by
 * blanks, the operations that load it; "new" stands for the constructor. What is there already is never replaced.
 */
export function lazyRequire(name: string, methods = "new", moduleName?: string): void {
  const className = name.replaceAll("/", ".");
  const dot = className.lastIndexOf(".");
  const owner = dot < 0 ? (window as unknown as Members) : namespace(className.slice(0, dot));
  const simpleName = className.slice(dot + 1);
  const target: LazyTarget = { className, moduleName: moduleName || className, current: () => owner[simpleName] };
  const methodNames = (methods || "new").split(" ").filter(Boolean);

  owner[simpleName] ||= methodNames.includes("new") ? createConstructorStub(target) : {};
  const members = owner[simpleName] as Members;
  for (const method of methodNames) {
    if (method !== "new") members[method] ||= createMethodStub(target, method);
  }
}

interface LazyTarget {
  className: string;
  moduleName: string;
  /** What stands under the global name at this moment. */
  current: () => unknown;
}

/**
 * Creates a constructor that loads its class. It goes on acting as that class afterwards, since a caller may have kept
 * it.
 */
function createConstructorStub({ className, moduleName, current }: LazyTarget): Callable {
  const isInstance = (value: unknown) => !isLazyStub(current()) && value instanceof (current() as Callable);

  function stub(this: unknown, ...args: unknown[]): unknown {
    log.debug(`lazy stub for '${className}' (constructor) called.`);
    requireModule(moduleName);
    const RealClass = current() as Callable;
    if (isLazyStub(RealClass)) {
      throw new Error(`lazyRequire: stub '${className}'has not been replaced by module '${moduleName}'`);
    }
    const isCalledBySubclass = isInstance(this);
    return isCalledBySubclass ? RealClass.apply(this, args) : Reflect.construct(RealClass, args);
  }
  return Object.defineProperty(markAsStub(stub), Symbol.hasInstance, { value: isInstance });
}

function createMethodStub({ className, moduleName, current }: LazyTarget, method: string): Callable {
  return markAsStub(function (...args) {
    log.debug(`lazy stub for '${className}.${method}' called.`);
    requireModule(moduleName);
    const real = current() as Record<string, Callable>;
    if (isLazyStub(real[method])) {
      throw new Error(
        `lazyRequire: stub '${className}.${method}' has not been replaced by loaded module '${moduleName}'`,
      );
    }
    if (isLazyStub(this) && typeof real === "function") (this as Callable).prototype = (real as Callable).prototype;
    return real[method](...args);
  });
}
