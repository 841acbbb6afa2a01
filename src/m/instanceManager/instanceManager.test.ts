/*
 * Exercises the registry with plain objects and bare event providers as popups. The tests share
 * one module-level registry and run in order: the last one leaves its dialogs registered, so a
 * test added after it would find them open.
 */
import { describe, expect, it, vi } from "vitest";
import { logged } from "../../../test/support/stage";
import EventProvider from "../../base/EventProvider";
import InstanceManager, { type Closable } from "./InstanceManager";

describe("InstanceManager", () => {
  it("holds an instance once, and reports what it cannot do", () => {
    const [warnings, instance] = [logged("warning"), {}];
    expect(InstanceManager.removeInstance("menus", instance)).toBeNull();
    InstanceManager.addInstance("menus", instance)
      .addInstance("menus", instance)
      .addDialogInstance({} as Closable);
    // The emptied category stays known, so the second removal returns null without a warning, and
    // two warnings are expected below, not three.
    expect([1, 2].map(() => InstanceManager.removeInstance("menus", instance))).toEqual([[instance], null]);
    expect([InstanceManager.isCategoryEmpty("menus"), InstanceManager.hasOpenDialog()]).toEqual([true, false]);
    expect(warnings).toEqual([
      "Can't remove control from a non-managed category id: menus",
      "In method addDialogInstance: the parameter doesn't have a close method and can't be managed.",
    ]);
  });

  it("reaches every popover, even if they leave the list as they close", () => {
    for (let count = 0; count < 3; count++) {
      // Leaving during the close shifts the list: without the copy that closeAllPopovers loops
      // over, closing the first of three would skip the second.
      const popover: Closable = { close: () => InstanceManager.removePopoverInstance(popover) };
      InstanceManager.addPopoverInstance(popover);
    }
    expect(InstanceManager.closeAllPopovers().hasOpenPopover()).toBe(false);
  });

  it("calls back once, when the last dialog has closed", () => {
    const done = vi.fn();
    InstanceManager.closeAllDialogs(done);
    expect(done).toHaveBeenCalledTimes(1);

    const quick: EventProvider & Closable = Object.assign(new EventProvider(), {
      close: () => quick.fireEvent("afterClose"),
    });
    const slow = Object.assign(new EventProvider(), { close() {} });
    // `quick` reports during its own close, and the plain object has no attachEvent and counts as
    // closed at once, so `slow` alone holds back the callback.
    InstanceManager.addDialogInstance(quick)
      .addDialogInstance({ close() {} })
      .addDialogInstance(slow);
    InstanceManager.closeAllDialogs(done);
    expect(done).toHaveBeenCalledTimes(1);
    // The second event finds the listener detached, so the count goes from 1 to 2 and stays there.
    slow.fireEvent("afterClose").fireEvent("afterClose");
    expect(done).toHaveBeenCalledTimes(2);
  });
});
