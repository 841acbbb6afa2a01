import type Core from "../core/Core";

let core: Core | undefined;

/** Called once, by the core while it is being constructed. */
export function setCore(instance: Core): void {
  core = instance;
}

/** The core, for code that must also work before there is one. */
export function findCore(): Core | undefined {
  return core;
}

/** The one core of the page. */
export function getCore(): Core {
  if (!core) throw new Error("The core has not been created yet");
  return core;
}

/** Whether the page as a whole runs from right to left. */
export function isPageRTL(): boolean {
  return getCore().getConfiguration().getRTL();
}
