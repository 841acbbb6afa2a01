// A scene looks and answers the same, whether it was simply shown, or was moved or hidden on its way there.

import { beforeEach, expect, it, vi } from "vitest";
import EventProvider from "../../src/base/EventProvider";
import Control from "../../src/core/Control";
import { trace } from "../../src/core/rendering/successor";
import ShellLayout from "../../src/unified/shell/ShellLayout";
import { runTimers, settle, useFakeClock } from "./clock";
import { JOURNEYS, type Way } from "./journeys";
import { SCROLLERS } from "./scrollers";
import { classOf, isFocusable, nameOf, oneOfEach, onStage, shownNodes } from "./stage";
import { SCENES, type Subject } from "./subjects";

useFakeClock();

// The sweep follows no link and chooses no file. A new window with this page's address would run the tests once more.
beforeEach(() => void vi.spyOn(window, "open").mockReturnValue(null));
addEventListener(
  "click",
  (event) => (event.target as Element).closest("a, [type=file]") && event.preventDefault(),
  true,
);

// A detour takes longer than the direct way, so nothing may hide by itself meanwhile.
ShellLayout._HEADER_AUTO_CLOSE = false;

const STATES = ["tabindex", "disabled", "aria-checked", "aria-expanded", "aria-pressed", "aria-selected"];

/** Where something turns for ever, no two looks find it in the same place. */
const isSpinning = (node: Element) => node.closest("svg, [class*=BusyIndicator]") !== null;

function describeNode(node: HTMLElement): string {
  if (isSpinning(node)) return node.localName;
  const { x, y, width, height } = node.getBoundingClientRect();
  const place = [x, y, width, height].map(Math.round).join();
  const text = node.firstElementChild ? "" : ((node as HTMLInputElement).value ?? node.textContent);
  const states = STATES.filter((name) => node.hasAttribute(name)).map((name) => `${name}=${node.getAttribute(name)}`);
  return [nameOf(node), place, text, ...states].join(" ");
}

/** Clicks a node, and enters a text if it takes one. The events are made here, since real ones would take minutes. */
function use(node: HTMLElement): void {
  const { x, y, width, height } = node.getBoundingClientRect();
  const init = { bubbles: true, cancelable: true, view: window, clientX: x + width / 2, clientY: y + height / 2 };
  node.dispatchEvent(new MouseEvent("mousedown", { ...init, buttons: 1 }));
  node.focus({ preventScroll: true });
  for (const type of ["mouseup", "click"]) node.dispatchEvent(new MouseEvent(type, init));
  if (node === document.activeElement && node.matches(":read-write")) document.execCommand("insertText", false, "1");
}

/** Takes a scene on its way, and tells how it looks then, which events its use fires, and how it looks afterwards. */
function observe(subject: Subject, way: Way): Promise<string[]> {
  return onStage(subject, async (stage) => {
    const notes: string[] = [];
    const look = (when: string) => notes.push(...shownNodes(stage.box).map((node) => `${when}: ${describeNode(node)}`));
    for (const control of stage.controls) control.attachBrowserEvent("ping", () => notes.push("hears its node"));
    await way(stage);
    await settle();
    await stage.act();
    look("at first");

    for (const control of stage.controls) control.$().triggerHandler("ping");
    const firing = vi.spyOn(EventProvider.prototype, "fireEvent");
    const targets = shownNodes(stage.box).filter(isFocusable);
    // Popups stand in the order of their last rendering, which must not decide the order of use.
    const byName = oneOfEach(targets, nameOf).toSorted((a, b) => nameOf(a).localeCompare(nameOf(b)));
    for (const find of byName.map((node) => trace(node))) {
      const node = find();
      if (!node?.checkVisibility()) continue;
      const name = nameOf(node);
      use(node);
      await runTimers();
      for (const [index, [event]] of firing.mock.calls.entries()) {
        const source = firing.mock.contexts[index];
        if (source instanceof Control && event[0] !== "_")
          notes.push(`using ${name}: ${classOf(source)} fires ${event}`);
      }
      firing.mockClear();
    }
    firing.mockRestore();
    look("after use");
    return notes;
  });
}

/** The first of `notes` that `others` lacks, or has less often. */
function firstNotIn(others: string[], notes: string[]): string | undefined {
  const left = [...others];
  return notes.find((note) => !left.includes(note) || !left.splice(left.indexOf(note), 1));
}

for (const subject of [...SCENES, ...SCROLLERS]) {
  it(`${subject.name} is the same after it was moved or hidden`, { timeout: 120_000 }, async () => {
    const faults: Record<string, string> = {};
    for (const { direct, detours } of JOURNEYS) {
      const expected = await observe(subject, direct);
      for (const [name, detour] of Object.entries(detours)) {
        const found = await observe(subject, detour);
        const [extra, missing] = [firstNotIn(expected, found), firstNotIn(found, expected)];
        if (extra ?? missing) faults[name] = `${extra} in place of ${missing}`;
      }
    }
    expect(faults).toEqual({});
  });
}
