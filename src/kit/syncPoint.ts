import { log } from "./log";

export interface SyncPoint {
  /** Starts a task, and returns the id with which to finish it. */
  startTask(name: string): number;
  finishTask(id: number, success?: boolean): void;
}

/**
 * Calls back once, when every started task has finished. Start a guard task first and finish it last, so that a
 * task that finishes at once cannot trigger the callback while others are still to be started.
 */
export function syncPoint(name: string, callback: (openTasks: number, failures: number) => void): SyncPoint {
  const openTasks = new Map<number, string>();
  let nextId = 0;
  let failures = 0;
  let reached = false;

  return {
    startTask(taskName) {
      openTasks.set(nextId, taskName);
      return nextId++;
    },

    finishTask(id, success = true) {
      const taskName = openTasks.get(id);
      if (!openTasks.delete(id)) return log.warning(`Task ${id} of sync point '${name}' is not open`);

      log.trace(`Task '${taskName}' of sync point '${name}' ${success ? "finished" : "failed"}`);
      if (!success) failures++;
      if (openTasks.size > 0 || reached) return;
      reached = true;
      callback(openTasks.size, failures);
    },
  };
}
