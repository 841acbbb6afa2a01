/*
 * Checks in the real page that a box scrolls by code and by keys, with content of 2000 by 1000
 * pixels.
 */
import { expect, it } from "vitest";
import { keys } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import { Box } from "../../core/fixtures/controls";
import { getScrollDelegate } from "../shared/scrolling";
import ScrollContainer from "./ScrollContainer";

const large = () => new Box().setMarkup('<div style="width:2000px;height:1000px"></div>');

it("scrolls in the directions that are set, and keeps its position while they and its height change", () => {
  const content = large();
  // `scrollTo` runs before the first rendering, so the delegate has to keep the 40 until there is
  // an element to scroll.
  const container = render(new ScrollContainer({ height: "300px", content }).scrollTo(40, 0));
  const root = () => container.getDomRef()!;
  expect([root().style.overflow, root().scrollLeft]).toEqual(["auto hidden", 40]);

  container.setHorizontal(false).setVertical(true).scrollTo(0, 120);
  flush();
  // No flush follows, because the height must change in place.
  container.setHeight("200px");
  expect([root().style.overflow, root().scrollTop, root().offsetHeight]).toEqual(["hidden auto", 120, 200]);
  // The content's height less the box's: 1000 - 200 = 800.
  expect(getScrollDelegate(content)?.getMaxScrollTop()).toBe(800);
});

it("takes the focus, and then scrolls by keys, when it is focusable", async () => {
  const container = render(new ScrollContainer({ width: "200px", focusable: true, content: large() }));
  container.focus();
  await keys("{Control>}{ArrowRight}{/Control}");
  // One key press moves by the box's width of 200.
  expect(container.getScrollDelegate().getScrollLeft()).toBe(200);
});
