/*
 * Renders message pages and reads the resulting DOM. The inner texts and icon are created at the
 * first rendering, so the tests of setters render first, then change a property and `flush`. The
 * last two tests deal with custom links, which move into the inner page, and with the data they
 * are bound to.
 */
import { expect, it, vi } from "vitest";
import { click } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Link from "../link/Link";
import MessagePage from "./MessagePage";

const shownText = (page: MessagePage) => page.$().find("section").text();

it("shows the library's texts once, follows its setters and relays the navigation button", async () => {
  const navButtonPress = vi.fn();
  const page = render(new MessagePage({ showNavButton: true, navButtonPress }), "height: 400px");
  // A second rendering must not add the content again, or each text would appear twice.
  page.rerender();
  expect(shownText(page)).toBe("No matching items found.Check the filter settings");
  // A setter takes braces literally, whereas in the constructor's settings they would make a
  // binding.
  page.setText("{none}").setDescription("");
  flush();
  expect(shownText(page)).toBe("{none}");
  await click(page.$().find("button")[0]);
  expect(navButtonPress).toHaveBeenCalledOnce();
});

it("centres its icon and its texts on one line", () => {
  const middles = render(new MessagePage())
    .$()
    .find("section > *")
    .toArray()
    .map((part) => {
      const { left, right } = part.getBoundingClientRect();
      return Math.round((left + right) / 2);
    });
  expect(middles).toEqual(Array(3).fill(middles[0]));
});

it("changes between an icon, an image and neither", () => {
  const page = render(new MessagePage());
  // The page starts with an icon, so each step changes the kind of control and replaces it instead
  // of just setting its source. `:first-child` checks that the new one goes in above the texts.
  const firstTags = ["/files/src/m/image/fixtures/dot.svg", "", "qel-icon://home"].map((icon) => {
    page.setIcon(icon);
    flush();
    return page.$().find("section > :first-child.qelMMessagePageIcon")[0]?.tagName;
  });
  expect(firstTags).toEqual(["IMG", undefined, "SPAN"]);
});

it("takes a custom link into its page, and into a clone", () => {
  const link = new Link({ text: "Try again" });
  const page = render(new MessagePage({ customText: link }));
  expect([page.getCustomText(), link.$().hasClass("qelMMessagePageMainText")]).toEqual([null, true]);
  // The link has left `customText`, so `clone` has to fetch it from the inner page. The copy is
  // not rendered yet and still holds its link in the aggregation.
  expect(owned(page.clone()).getCustomText()?.getText()).toBe("Try again");
  page.destroy();
  expect(link.bIsDestroyed).toBe(true);
});

it("leaves the data of a custom link alone when its own text changes", () => {
  const model = new JSONModel({ text: "a", link: "Try again" });
  render(new MessagePage({ text: "{/text}", customText: new Link({ text: "{/link}" }) }).setModel(model));
  // The new text is also set on the link, whose two-way binding would otherwise write "b" to
  // `/link`.
  model.setProperty("/text", "b");
  expect(model.getProperty("/link")).toBe("Try again");
});
