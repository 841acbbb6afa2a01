import type Core from "../core/Core";

let core: Core | undefined;

/** Stores the core. The core calls this while it is being constructed. */
export function setCore(instance: Core): void {
  core = instance;
}

/** Returns the core, or undefined before there is one. */
export function findCore(): Core | undefined {
  return core;
}

/** Returns the one core of the page. */
export function getCore(): Core {
  if (!core) throw new Error("The core has not been created yet");
  return core;
}

/** Returns whether the page as a whole runs from right to left. */
export function isPageRTL(): boolean {
  return getCore().getConfiguration().getRTL();
}
