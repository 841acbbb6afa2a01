/*
 * Checks presses whose target is rendered anew between the button going down and coming up. A
 * small control with parts that have no ids shows which part a click reaches, and a rating shows
 * where the focus ends up.
 */
import { expect, it } from "vitest";
import { click, keys, mouse } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import { declareClass, published } from "../../base/classes";
import type { ControlEvent } from "../../kit/events";
import Control from "../Control";
import type { RenderWriter } from "../rendering/RenderManager";
import RatingIndicator from "../../m/rating/RatingIndicator";

@published
export class Choices extends declareClass(Control, "test.control.Choices", {
  properties: { title: { type: "string" }, names: { type: "string[]" } },
  renderer: {
    render(rm: RenderWriter, control: Control): void {
      const { title, names } = control.mProperties as { title: string; names: string[] };
      rm.write("<div").writeControlData(control).write(">").writeEscaped(title);
      for (const name of names) rm.write("<p>").writeEscaped(name).write(" <b>Choose</b></p>");
      rm.write("</div>");
    },
  },
}) {
  chosen?: string | null;

  onclick({ target }: ControlEvent): void {
    this.chosen = target.closest("p")?.textContent;
  }
}

// The second paragraph is pressed, which says "Bo". In the first row Bo is still second and gets
// the click. In the second row Al has taken that place and Bo is third, so nothing may be chosen.
it.each([
  [["Ann", "Bo", "Cy"], "Bo Choose"],
  [["Ann", "Al", "Bo"], undefined],
])("a press on a part without an id reaches only that, also when it is rendered anew", async (names, chosen) => {
  const choices = render(new Choices({ title: "Old", names: ["Ann", "Bo"] }));
  await mouse.down(choices.$().find("b")[1]);
  choices.setTitle("New").setNames(names);
  // Renders while the button is still down, so that the pressed node is gone before it comes up.
  flush();
  await mouse.up();
  expect(choices.chosen).toBe(chosen);
});

it("focuses a control that is rendered as the mouse goes down on it", async () => {
  const rating = render(new RatingIndicator({ liveChange: (event) => event.getSource().rerender() }));
  await click(rating);
  // The key changes the value only if the new node has the focus.
  await keys("{ArrowLeft}");
  expect(rating.getValue()).toBe(2.5);
});
