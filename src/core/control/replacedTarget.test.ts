import { expect, it } from "vitest";
import { click, keys } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import RatingIndicator from "../../m/rating/RatingIndicator";

it("focuses a control that is rendered as the mouse goes down on it", async () => {
  const rating = render(new RatingIndicator({ liveChange: (event) => event.getSource().rerender() }));
  await click(rating);
  await keys("{ArrowLeft}");
  expect(rating.getValue()).toBe(2.5);
});
