/*
 * Renders a switcher with each animation in turn, switches once and checks that visibility passes
 * from the first section to the second.
 */
import { expect, it } from "vitest";
import { flush, render } from "../../../test/support/stage";
import { ContentSwitcherAnimation } from "../enums";
import ContentSwitcher from "./ContentSwitcher";

it.each(Object.keys(ContentSwitcherAnimation))("switches in place with the animation %s", async (animation) => {
  const switcher = render(new ContentSwitcher({ animation }), "height: 100px");
  // Read once, before the switch: sections replaced by new elements would fail the last check.
  const sections = [...switcher.getDomRef()!.children];
  const seen = () => sections.map((section) => section.checkVisibility({ visibilityProperty: true }));
  expect(seen()).toEqual([true, false]);

  switcher.switchContent();
  flush();
  const transitions = switcher.getDomRef()!.getAnimations({ subtree: true });
  expect(transitions.length > 0).toBe(animation !== "None");
  // Ends the transitions without waiting out their duration.
  for (const transition of transitions) transition.finish();
  await expect.poll(seen).toEqual([false, true]);
});
