/*
 * Checks quick views from creation to rendered rows and links. The first test swaps the model
 * class for one with fixed data, because it needs hostile texts; the others read from a test
 * service and have to wait for its rows.
 */
import { expect, it, onTestFinished } from "vitest";
import { startService } from "../../../test/support/odata";
import { render } from "../../../test/support/stage";
import { setObject } from "../../kit/objects";
import JSONModel from "../../model/json/JSONModel";
import { classNamed } from "./classes";
import QuickViewUtils from "./QuickViewUtils";
import type QuickView from "./standIns/QuickView";

const rowsOf = (view: QuickView) => Array.from(view.$().find("tr"), (row) => row.textContent);
const linksOf = (view: QuickView) => Array.from(view.$().find("[href]"), (link) => link.getAttribute("href"));

/** Puts a model with fixed data under the OData model's name. */
function serve(data: object): void {
  const name = "qel.ui.model.odata.ODataModel";
  const real = classNamed(name);
  // Puts the real class back even when the test fails, since the global name outlives the test.
  onTestFinished(() => setObject(name, real));
  // Called with new, a function that returns an object yields that object, so the caller gets the
  // JSON model. An arrow function could not be called with new.
  setObject(name, function () {
    return new JSONModel(data);
  });
}

it("lists a configuration's attributes by their order, and trusts none of the service's texts", () => {
  const attribute = (order: string, name: string, value: string, valueLinkURL = "") => ({
    order,
    value,
    valueLinkURL,
    Attribute: { name, label: name },
  });
  // The key below is the path as the code builds it: the quote in it's is doubled, and the slash
  // in a/b becomes %2F, so that it does not split the path.
  serve({
    "QuickviewConfigs(name='it''s',thingKey='a%2Fb')": {
      title: "Kim",
      titleLinkURL: "javascript:alert(1)",
      QVAttributes: [
        attribute("10", "constructor", "{braces}", " JavaScript:alert(1)"),
        attribute("2", "city", "oslo"),
        attribute("1", "", "Home", "#home"),
      ],
    },
  });
  // There is no entry for the attribute named constructor, whose value must stay as it is although
  // every object inherits a member of that name.
  const formatters = { city: (value: string) => value.toUpperCase() };
  const view = render(QuickViewUtils.createQuickView("/service", "it's", "a/b", formatters));
  // The orders 1, 2 and 10 are compared as numbers; as texts, 10 would come before 2.
  expect(rowsOf(view)).toEqual([":Home", "city:OSLO", "constructor:{braces}"]);
  // Both script addresses are dropped, one despite its leading space and capitals, and that value
  // is shown as plain text.
  expect([view.getFirstTitle(), view.getFirstTitleHref(), linksOf(view)]).toEqual(["Kim", "", ["#home"]]);

  const [previous] = view.getContent();
  QuickViewUtils.createQuickViewData(view, "/service", "it's", "a/b");
  view.rerender();
  // Without formatters the city stays in lower case. The former content has been replaced but not
  // destroyed.
  expect([rowsOf(view)[1], view.getContent().length, previous.bIsDestroyed]).toEqual(["city:oslo", 1, undefined]);
  // Once removed, the content no longer goes away with the view, so it is destroyed here.
  previous.destroy();
});

it("shows a collection of a service, up to the size limit", async () => {
  const service = startService();
  const columns = [{ value: "{Name}", href: "{Name}" }];
  const view = render(QuickViewUtils.createDataSetQuickView(service.url, "/Products", "{Stock}", columns, 2));
  const names = service.rows("Products").map((row) => row.Name);
  await expect.poll(() => rowsOf(view)).toEqual(names.slice(0, 2));
  // The type is set through its setter, so its braces stay text, while those in the columns are
  // bindings.
  expect([view.getType(), linksOf(view)]).toEqual(["{Stock}", names.slice(0, 2)]);
});

it("shows the given type when a view that showed a configuration gets a collection", async () => {
  const { url } = startService();
  const view = render(QuickViewUtils.createQuickView(url, "card", "1"));
  // The configuration has bound the type to the service's data. That binding must go, or it could
  // overwrite "Stock".
  QuickViewUtils.createDataSetQuickViewData(view, url, "/Products", "Stock", [{ value: "{Name}" }], 2);
  await expect.poll(() => rowsOf(view)).toHaveLength(2);
  expect(view.getType()).toBe("Stock");
});
