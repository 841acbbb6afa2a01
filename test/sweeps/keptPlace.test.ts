// Whichever control is rendered again, the focus stays on its node and everything stays where it is scrolled to.

import { expect, it } from "vitest";
import { isA } from "../../src/base/classes";
import type Control from "../../src/core/Control";
import { trace } from "../../src/core/rendering/successor";
import { runTimers, settle, useFakeClock } from "./clock";
import { MOVES_THE_FOCUS } from "./exceptions";
import { SCROLLERS } from "./scrollers";
import { classOf, controlsAround, Holder, isFocusable, nameOf, oneOfEach, onStage, shownNodes } from "./stage";
import { SCENES } from "./subjects";

useFakeClock();

/**
 * Gives undefined for a node that is gone. As that differs from any noted position, a scrolled
 * node that cannot be found again is reported as a loss. Rounding keeps fractions of a pixel from
 * counting.
 */
const positionOf = (node?: Element) => node && `${Math.round(node.scrollLeft)}, ${Math.round(node.scrollTop)}`;

function userCanScroll(node: HTMLElement): boolean {
  if (node.scrollHeight <= node.clientHeight && node.scrollWidth <= node.clientWidth) return false;
  // A focused input can scroll its text although its overflow is neither auto nor scroll.
  return /auto|scroll/.test(getComputedStyle(node).overflow) || node.matches("input:focus");
}

/** Near the end, a position is lost as soon as the content is measured without a part of it. */
function scrollNearEnd(node: Element): void {
  // These are the greatest possible positions. With a scrollHeight of 500 and a clientHeight of
  // 100, the end is 400 and the node is scrolled to 360.
  const [left, top] = [node.scrollWidth - node.clientWidth, node.scrollHeight - node.clientHeight];
  node.scrollTo({ left: Math.floor(left * 0.9), top: Math.floor(top * 0.9), behavior: "instant" });
}

/** Notes the focus and the scroll positions. The result tells which of them have been lost since. */
function notePlace(box: HTMLElement): () => string[] {
  const focused = document.activeElement as HTMLElement;
  // Trace and name are taken now, because the rendering may replace the node, and the name is
  // needed for the report even then.
  const [findFocused, focusedName] = [trace(focused), nameOf(focused)];
  const scrolled = [box, ...shownNodes(box)]
    .filter((node) => node.scrollLeft || node.scrollTop)
    .map((node) => ({ name: nameOf(node), find: trace(node), position: positionOf(node) }));

  return () => {
    const losses = scrolled
      .filter(({ find, position }) => positionOf(find()) !== position)
      .map(({ name, find, position }) => `scrolls ${name} from ${position} to ${positionOf(find())}`);
    const now = document.activeElement!;
    // With the focus on the body, nothing was focused and nothing can be lost. Otherwise the
    // active element must be the node that the trace leads to now, which may be a successor of the
    // old one.
    if (focused !== document.body && now !== findFocused())
      losses.push(`moves the focus from ${focusedName} to ${nameOf(now)}`);
    return losses;
  };
}

function movesFocusOnPurpose(rendered: Control): boolean {
  const focused = document.activeElement!;
  // Exceptions apply not only to the rendered control but also to those around the focus that lie
  // inside it, and to its aggregated descendants, since they are affected by the same rendering.
  const inside = controlsAround(focused).filter((control) => rendered.getDomRef()?.contains(control.getDomRef()));
  const affected = [rendered, ...inside, ...rendered.findAggregatedObjects(true)];
  return MOVES_THE_FOCUS.some(
    ({ className, selector }) => focused.matches(selector) && affected.some((control) => isA(control, className)),
  );
}

for (const subject of [...SCENES, ...SCROLLERS]) {
  it(`${subject.name} keeps the focus and its scroll positions`, { timeout: 120_000 }, () =>
    onStage(subject, async ({ box, root, controls, act }) => {
      // A box this low makes even small content overflow, so that there is something to scroll.
      if (typeof subject.scene === "function") box.style.cssText = "max-height: 3rem; overflow: auto";
      root.addContent(new Holder({ content: controls }));
      await settle();
      await act();
      const faults = new Set<string>();

      async function renderEach(candidates: Control[]): Promise<void> {
        // Scrolling comes first and is left to settle, so that its own consequences are not blamed
        // on the first control rendered below.
        for (const node of [box, ...shownNodes(box)].filter(userCanScroll)) scrollNearEnd(node);
        await settle();
        for (const control of candidates) {
          if (movesFocusOnPurpose(control)) continue;
          // The place is noted anew for each control, so a loss is charged to the rendering that
          // caused it and not to the later ones.
          const findLosses = notePlace(box);
          control.invalidate();
          await runTimers();
          for (const loss of findLosses()) faults.add(`rendering ${classOf(control)} ${loss}`);
        }
      }

      const inner = shownNodes(box).flatMap((node) => controlsAround(node).slice(0, 1));
      await renderEach([...oneOfEach(inner, classOf), root]);

      for (const order of ["earlier", "later"]) {
        // The source is read from the controls in each round: in the second round it is the target
        // of the first, where they have been moved meanwhile.
        const [source, target] = [controls[0].getParent() as Holder, new Holder()];
        root.addContent(target);
        await settle();
        const findLosses = notePlace(box);
        (order === "earlier" ? target : source).invalidate();
        for (const control of controls) target.addContent(control);
        await runTimers();
        for (const loss of findLosses()) faults.add(`a move to a parent that renders ${order} ${loss}`);
      }

      // Keeps traces instead of nodes, as the renderings of one round may replace the nodes that
      // the next rounds are to focus.
      for (const find of oneOfEach(shownNodes(box).filter(isFocusable), nameOf).map((node) => trace(node))) {
        find()?.focus();
        await runTimers();
        // Skips nodes that are gone, refuse the focus or hand it on to another.
        if (document.activeElement !== find()) continue;
        await renderEach([...new Set([...controlsAround(document.activeElement), ...controls, root])]);
      }
      expect([...faults]).toEqual([]);
    }),
  );
}
