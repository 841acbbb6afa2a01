import { isA } from "../../base/classes";
import type EventProvider from "../../base/EventProvider";
import { assert } from "../../kit/assert";
import { log } from "../../kit/log";

/** `close` starts the closing. When that is complete, the popup takes itself out of the registry. */
export interface Closable {
  close(): unknown;
}

type Dialog = Closable & Partial<Pick<EventProvider, "attachEvent" | "detachEvent">>;

const POPOVERS = "_POPOVER_";
const DIALOGS = "_DIALOG_";
const NO_INSTANCES: readonly object[] = Object.freeze([]);

const registry = new Map<string, object[]>();
/** Tells each waiting call of `closeAllDialogs` that a dialog is gone. */
const waiting = new Set<(dialog: object) => void>();

/** Knows which popups are open, by category, so that a navigation can close them all. */
const InstanceManager = {
  addInstance(categoryId: string, instance: object) {
    checkArguments("addInstance", categoryId, instance);
    const instances = registry.get(categoryId) ?? [];
    registry.set(categoryId, instances);
    if (!instances.includes(instance)) instances.push(instance);
    return InstanceManager;
  },

  /** Removes an instance from a category. Returns it in a list, or null if it was not there. */
  removeInstance(categoryId: string, instance: object): object[] | null {
    checkArguments("removeInstance", categoryId, instance);
    const instances = registry.get(categoryId);
    if (!instances) log.warning(`Can't remove control from a non-managed category id: ${categoryId}`);
    return instances?.includes(instance) ? instances.splice(instances.indexOf(instance), 1) : null;
  },

  /** Returns the live list of a category's instances, in the order of adding. */
  getInstancesByCategoryId(categoryId: string): readonly object[] {
    checkCategory("getInstancesByCategoryId", categoryId);
    return registry.get(categoryId) ?? NO_INSTANCES;
  },

  isInstanceManaged(categoryId: string, instance: object): boolean {
    checkArguments("isInstanceManaged", categoryId, instance);
    return Boolean(instance && registry.get(categoryId)?.includes(instance));
  },

  isCategoryEmpty(categoryId: string): boolean {
    checkCategory("isCategoryEmpty", categoryId);
    return !registry.get(categoryId)?.length;
  },

  addPopoverInstance(popover: Closable) {
    if (canClose("addPopoverInstance", popover)) InstanceManager.addInstance(POPOVERS, popover);
    return InstanceManager;
  },

  addDialogInstance(dialog: Closable) {
    if (canClose("addDialogInstance", dialog)) InstanceManager.addInstance(DIALOGS, dialog);
    return InstanceManager;
  },

  removePopoverInstance(popover: object): object[] | null {
    return InstanceManager.removeInstance(POPOVERS, popover);
  },

  removeDialogInstance(dialog: object): object[] | null {
    // A destroyed dialog fires no `afterClose`. Any other does so right after this call, and so reports first.
    for (const report of waiting) queueMicrotask(() => report(dialog));
    return InstanceManager.removeInstance(DIALOGS, dialog);
  },

  hasOpenPopover(): boolean {
    return !InstanceManager.isCategoryEmpty(POPOVERS);
  },

  hasOpenDialog(): boolean {
    return !InstanceManager.isCategoryEmpty(DIALOGS);
  },

  isPopoverOpen(popover: object): boolean {
    return InstanceManager.isInstanceManaged(POPOVERS, popover);
  },

  isDialogOpen(dialog: object): boolean {
    return InstanceManager.isInstanceManaged(DIALOGS, dialog);
  },

  getOpenPopovers(): readonly Closable[] {
    return InstanceManager.getInstancesByCategoryId(POPOVERS) as readonly Closable[];
  },

  getOpenDialogs(): readonly Closable[] {
    return InstanceManager.getInstancesByCategoryId(DIALOGS) as readonly Closable[];
  },

  /** Closes every open popover. Each stays registered until its closing is complete. */
  closeAllPopovers() {
    for (const popover of InstanceManager.getOpenPopovers().slice()) popover.close();
    return InstanceManager;
  },

  /** Closes every open dialog, and calls `onAllClosed` when they are all closed or destroyed; at once if there is none. */
  closeAllDialogs(onAllClosed?: () => unknown) {
    const dialogs = InstanceManager.getOpenDialogs().slice();
    if (dialogs.length === 0) onAllClosed?.();
    else if (onAllClosed) closeAllAndReport(dialogs, onAllClosed);
    else for (const dialog of dialogs) dialog.close();
    return InstanceManager;
  },
};

function closeAllAndReport(dialogs: Dialog[], onAllClosed: () => unknown): void {
  const pending = new Set<object>(dialogs);
  const report = (dialog: object) => {
    if (!pending.delete(dialog) || pending.size > 0) return;
    waiting.delete(report);
    onAllClosed();
  };
  waiting.add(report);
  for (const dialog of dialogs) closeAndReport(dialog, () => report(dialog));
}

/** Closes a dialog and calls `onClosed` at its `afterClose`, or at once if it has no such event. */
function closeAndReport(dialog: Dialog, onClosed: () => unknown): void {
  const lacksEvent = isA(dialog, "qel.ui.base.ManagedObject") && !dialog.getMetadata().hasEvent("afterClose");
  if (lacksEvent || !dialog.attachEvent) {
    dialog.close();
    onClosed();
    return;
  }
  dialog.attachEvent("afterClose", function report() {
    dialog.detachEvent?.("afterClose", report);
    onClosed();
  });
  dialog.close();
}

function canClose(method: string, instance: Closable): boolean {
  if (typeof instance?.close === "function") return true;
  log.warning(`In method ${method}: the parameter doesn't have a close method and can't be managed.`);
  return false;
}

function checkCategory(method: string, categoryId: string): void {
  const problem = "the parameter sCategoryId can't be null or empty string";
  assert(categoryId, `In qel.m.InstanceManager.${method} method, ${problem}`);
}

function checkArguments(method: string, categoryId: string, instance: unknown): void {
  checkCategory(method, categoryId);
  const problem = "the parameter oInstance should be an object";
  assert(Object(instance) === instance, `In qel.m.InstanceManager.${method} method, ${problem}`);
}

export default InstanceManager;
