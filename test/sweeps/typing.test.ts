// Whatever is rendered while the user types, the text, the caret and the focus stay, and nothing is committed.

import { describe, expect, it, vi } from "vitest";
import type Control from "../../src/core/Control";
import { bootFrame, type Frame, settle } from "../support/frame";
import { keys } from "../support/input";
import { NOT_TYPED_ON_A_PHONE } from "./exceptions";
import { CONTAINERS, FIELDS, type Host, makerFor } from "./typingPlaces";

const LIBRARIES = "qel.m,qel.ui.layout,qel.ui.unified";

/** The control and each control above it, the innermost first. */
function lineOf(control: Control): Control[] {
  // Parents without `placeAt`, such as elements that are no controls, are passed over, but the
  // climb goes on through them.
  const line: Control[] = [];
  for (let link: ReturnType<Control["getParent"]> = control; link; link = link.getParent()) {
    if ("placeAt" in link) line.push(link as Control);
  }
  return line;
}

/**
 * Types "1" before a "0", and one more digit after each disturbance. Returns what went wrong, and at which of them.
 */
async function typeThrough(frame: Frame, control: Control, host: Host): Promise<string | undefined> {
  const { document } = frame;
  // Looks the field up anew each time, since a rendering may replace its node.
  const findField = () => control.getDomRef()?.querySelector<HTMLInputElement>("input, textarea");
  const changed = vi.fn();
  control.attachEvent("change", changed);

  await settle(frame);
  await host.open?.();
  // Focuses again on each try until the focus stays. While there is no field yet, null or an
  // element never equals undefined, so the polling goes on.
  await expect.poll(() => (findField()?.focus(), document.activeElement === findField())).toBe(true);
  // Leaves "10" with the caret between the digits. The "0" behind it reveals a lost caret: a "2"
  // typed next must give "120", while a caret that jumped to the end would give "102".
  await keys("0{ArrowLeft}1");

  // The list is fixed before the first disturbance, so it names the parents that the field has at
  // the start, even if a change moves it later.
  const disturbances = [
    ...lineOf(control).map(
      (each) => [`invalidating ${each.getMetadata().getName()}`, () => each.invalidate()] as const,
    ),
    ["rendering at once", () => host.root.rerender()] as const,
    ...Object.entries(host.changes ?? {}),
  ];
  let typed = "1";
  for (const [name, disturb] of disturbances) {
    disturb();
    await settle(frame);
    if (document.activeElement !== findField())
      return `${name} loses the focus to ${document.activeElement?.id || "nothing"}`;
    // With "1" typed the next digit is "2"; after nine digits it would be "0".
    const digit = String((typed.length + 1) % 10);
    await keys(digit);
    typed += digit;
    if (findField()?.value !== `${typed}0`) return `${name} gives "${findField()?.value}" for "${typed}0"`;
    if (changed.mock.calls.length > 0) return `${name} fires change`;
    if (host.isOpen?.() === false) return `${name} closes the popup`;
  }

  findField()?.blur();
  await settle(frame);
  // Leaving the field must commit the text exactly once, or not at all for a control that has no
  // such event.
  const commits = control.getMetadata().hasEvent("change") ? 1 : 0;
  return changed.mock.calls.length === commits ? undefined : `leaving fires change ${changed.mock.calls.length} times`;
}

describe.each(["desktop", "phone"] as const)("on a %s", (kind) => {
  const device = kind === "phone" ? kind : undefined;

  async function sweep<Entry>(table: Record<string, Entry>, build: (frame: Frame, entry: Entry) => [Control, Host]) {
    const frame = await bootFrame({
      device,
      config: { libs: LIBRARIES },
      body: '<div id="content" style="height: 100vh"></div>',
    });
    const faults: Record<string, string> = {};
    for (const [name, entry] of Object.entries(table)) {
      if (device && name in NOT_TYPED_ON_A_PHONE) continue;
      const [field, host] = build(frame, entry);
      host.root.placeAt("content");
      // An error becomes a fault of this entry, so the remaining ones are still tried in the same
      // frame.
      const fault = await typeThrough(frame, field, host).catch(String);
      if (fault) faults[name] = fault;
      host.root.destroy();
    }
    expect(faults).toEqual({});
  }

  it("every field is typed into through renderings and moves", { timeout: 180_000 }, () =>
    sweep(FIELDS, (frame, [className, settings]) => {
      const make = makerFor(frame);
      const field = make(className, settings);
      const inner = make("m.Panel", { content: field });
      const other = make("m.Panel");
      const root = make("m.Panel", { content: [inner, other] });
      // These run in order. The field starts in `inner`, goes to `other`, which comes after it,
      // and then to `root` itself.
      const changes = {
        "a move to a parent that renders later": () => other.addAggregation("content", field),
        "a move to a parent that renders earlier": () => root.addAggregation("content", field),
        "a move out of a parent that is destroyed": () => {
          inner.addAggregation("content", field);
          // Renders the field inside `inner` once more, so that its node lies there when it moves.
          // It must leave before `inner` is destroyed, or it would be destroyed as well.
          frame.core.applyChanges();
          other.addAggregation("content", field);
          inner.destroy();
        },
      };
      return [field, { root, changes }];
    }),
  );

  it.each(["m.Input", "m.TextArea"])("%s is typed into in every container", { timeout: 180_000 }, (className) =>
    sweep(CONTAINERS, (frame, hostOf) => {
      const make = makerFor(frame);
      const field = make(className);
      return [field, hostOf(field, make, frame)];
    }),
  );
});
