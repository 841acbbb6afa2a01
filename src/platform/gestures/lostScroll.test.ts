/*
 * Drags a finger up a long page that is rendered anew several times meanwhile, and checks that the
 * page keeps following the finger.
 */
import { expect, it, onTestFinished } from "vitest";
import { commands } from "vitest/browser";
import { centreOf } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import VBox from "../../m/flexBox/VBox";
import ScrollContainer from "../../m/scrollContainer/ScrollContainer";
import Text from "../../m/text/Text";

it("a finger goes on scrolling a page that is rendered anew under it", async () => {
  await commands.emulateTouch(true);
  onTestFinished(() => commands.emulateTouch(false));
  const items = Array.from({ length: 100 }, (_, index) => new Text({ text: `Line ${index}` }));
  const page = render(new ScrollContainer({ vertical: true, height: "400px", content: new VBox({ items }) }));
  const { x, y } = centreOf(page);
  await commands.finger("down", { x, y });
  for (let distance = 20; distance <= 160; distance += 20) {
    await commands.finger("move", { x, y: y - distance });
    // The moves to 20, 40 and 60 only get the scrolling going. From 80 to 160 the page is rendered
    // anew after each move, five times in all.
    if (distance < 80) continue;
    // Waits until the browser has really scrolled, more than 40 pixels at a distance of 80, so
    // that the rendering falls into a scroll under way.
    await expect.poll(() => page.getDomRef()!.scrollTop).toBeGreaterThan(distance / 2);
    page.invalidate();
    flush();
  }
  await commands.finger("up", { x, y: y - 160 });
  // The browser may still be a move behind, or ahead, when the page is rendered.
  expect(Math.abs(page.getDomRef()!.scrollTop - 145)).toBeLessThanOrEqual(40);
});
