/*
 * Checks in a rendered page that the pane slides and that a change to one area leaves the other
 * alone.
 */
import { expect, it } from "vitest";
import { flush, render } from "../../../test/support/stage";
import Text from "../../m/text/Text";
import SplitContainer from "./SplitContainer";

it.each([
  ["Horizontal", "offsetLeft"],
  ["Vertical", "offsetTop"],
] as const)("slides a %s pane in and out", async (orientation, offset) => {
  // The size is set through the deprecated property, which has to work as a height too. Hidden,
  // the pane lies at -80 and the canvas at 0; shown, they lie at 0 and 80.
  const container = render(new SplitContainer({ orientation, secondaryContentWidth: "80px" }), "height: 200px");
  const [pane, canvas, content] = ["pane", "canvas", "panecntnt"].map((part) => container.getDomRef(part)!);
  const state = () => [pane[offset], canvas[offset], content.checkVisibility()];
  expect(state()).toEqual([-80, 0, false]);
  container.setShowSecondaryContent(true);
  await expect.poll(state).toEqual([0, 80, true]);
  container.setShowSecondaryContent(false);
  // Hiding has only begun here, so the content must still be displayed while the pane moves.
  expect(content.checkVisibility()).toBe(true);
  await expect.poll(state).toEqual([-80, 0, false]);
});

it("renders only the area whose children change", async () => {
  const kept = new Text({ text: "main" });
  const container = render(new SplitContainer({ content: [kept], secondaryContent: [new Text({ text: "old" })] }));
  const node = kept.getDomRef();
  container.destroySecondaryContent().addSecondaryContent(new Text({ text: "new" }));
  flush();
  await expect.poll(() => container.$("panecntnt").text()).toBe("new");
  // The same node, not just the same text, shows that the main area was not rendered again.
  expect(kept.getDomRef()).toBe(node);
});
