/*
 * Runs the provider through a rendered input and a test service: it types a letter, compares the
 * suggested rows with the service's own data, then clicks a row and reads the entity from the
 * model. The cases vary the model class and whether the product's category restricts the list.
 */
import { expect, it } from "vitest";
import { click, keys } from "../../../test/support/input";
import { startService } from "../../../test/support/odata";
import { owned, render } from "../../../test/support/stage";
import FirstModel from "../../model/odata/v1/ODataModel";
import SecondModel from "../../model/odata/v2/ODataModel";
import Input from "../input/Input";
import InputODataSuggestProvider from "./InputODataSuggestProvider";

const PATIENT = { timeout: 4000 };

it.each([
  { wanted: "any category", resolveInput: false, Model: SecondModel },
  { wanted: "the product's own category", resolveInput: true, Model: SecondModel },
  { wanted: "any category of a first-generation model", resolveInput: false, Model: FirstModel },
])("suggests $wanted and writes the chosen one back", async ({ resolveInput, Model }) => {
  const service = startService();
  const annotationURI = "/files/src/m/odataSuggestions/fixtures/valueList.xml";
  // Two-way binding is required here, since the provider skips writing back otherwise.
  const model = owned(new Model(service.url, { annotationURI, defaultBindingMode: "TwoWay" }));
  const [product] = service.rows("Products");
  const path = `/Products(${String(product.ID)})`;
  const input = new Input({
    value: "{Name}",
    showSuggestion: true,
    suggest: (event) => void InputODataSuggestProvider.suggest(event, resolveInput, true),
  });
  render(input.setModel(model).bindElement(path));
  // The product must have arrived before typing, because its category serves as a filter.
  await expect.poll(() => input.getValue(), PATIENT).toBe(product.Name);

  input._doSelect();
  await keys("o");
  const hits = service
    .rows("Categories")
    .filter(({ ID, Name }) => String(Name).includes("o") && (!resolveInput || ID === product.CategoryID));
  const shown = () => input.getSuggestionRows().map((row) => row.getDomRef()?.textContent);
  // A row's text is its cells joined without a separator, the name directly followed by the ID.
  await expect.poll(shown, PATIENT).toEqual(hits.map(({ ID, Name }) => `${String(Name)}${String(ID)}`));
  expect(input.getDomRef("popup")).toHaveTextContent("Category name");

  await click(input.getSuggestionRows().at(-1));
  // The name arrives through the input's own binding, the category ID through the provider's
  // selection listener.
  expect(model.getProperty(path)).toMatchObject({ Name: hits.at(-1)?.Name, CategoryID: hits.at(-1)?.ID });
});
