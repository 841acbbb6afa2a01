/*
 * Checks where the two stacking layouts place their content, by comparing the position and size of
 * the cells, and how the responsive padding class depends on the width of the page and on a
 * surrounding split container.
 */
import { expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { flush, render } from "../../../test/support/stage";
import { placesIn, tile } from "../../../test/support/tiles";
import { Field } from "../../core/fixtures/controls";
import HorizontalLayout from "./HorizontalLayout";
import VerticalLayout from "./VerticalLayout";

it("stacks content in cells, also for an invisible control, and passes its disabled state on", () => {
  const field = new Field({ visible: false });
  const layout = render(new VerticalLayout({ enabled: false, content: [tile(30, 10), field, tile(50, 20)] }));
  expect(layout.getDomRef()).not.toHaveAttribute("style");
  // Each cell is as wide as the widest tile. The invisible field has a cell of height 0, so the
  // third cell starts at 10 like the second.
  expect(placesIn(layout, ".qelUiVltCell.qeluiVltCell")).toEqual([
    [0, 0, 50, 10],
    [0, 10, 50, 0],
    [0, 10, 50, 20],
  ]);
  expect(field.getEnabled()).toBe(false);

  layout.setWidth("100%");
  flush();
  expect(layout.getDomRef()).toHaveAttribute("style", "width:100%");
});

it("keeps content on one line unless wrapping is allowed", () => {
  const layout = render(new HorizontalLayout({ content: [tile(60, 30), tile(60, 40)] }), "width: 100px");
  // Two tiles of 60 px exceed the 100 px of the box, yet the second stays beside the first. With
  // wrapping it moves below, to 30, the first one's height.
  expect(placesIn(layout)[1]).toEqual([60, 0, 60, 40]);
  layout.setAllowWrapping(true);
  flush();
  expect(placesIn(layout)[1]).toEqual([0, 30, 60, 40]);
});

it.each([
  [599, "", "", "0px"],
  [600, "", "", "16px"],
  [1024, "", "", "16px 32px"],
  [1024, "", "Master", "0px"],
  [1024, "", "Detail", "16px"],
  [1024, "HideMode", "Detail", "16px 32px"],
  [599, "", "Detail", "16px"],
  [599, "Portrait", "Detail", "0px"],
])("pads responsively at %i px, in split mode '%s' and area '%s'", async (width, mode, area, padding) => {
  // Mode and area complete the class names, for example "qelMSplitContainerDetail".
  const body = `<div class="qelMSplitContainer${mode}"><div id="content" class="qelMSplitContainer${area}"></div></div>`;
  const { core, load } = await bootFrame({ width, body, config: { libs: "qel.ui.layout" } });
  const layout = new (load("qel/ui/layout/VerticalLayout"))().addStyleClass("qelUiResponsiveContentPadding");
  layout.placeAt("content");
  core.applyChanges();
  await expect.poll(() => [layout.$().css("box-sizing"), layout.$().css("padding")]).toEqual(["border-box", padding]);
});
