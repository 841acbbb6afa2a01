/*
 * Checks a dialog bound to a service rather than to local data. It makes two choices, changes a
 * record behind them, reloads, and expects the same choices on the new items.
 */
import { expect, test } from "vitest";
import { owned } from "../../../test/support/stage";
import { idle, openShop } from "../../model/odata/v2/fixtures/shop";
import ViewSettingsDialog from "./ViewSettingsDialog";
import ViewSettingsFilterItem from "./ViewSettingsFilterItem";
import ViewSettingsItem from "./ViewSettingsItem";

test("the choices outlast a reload of items that come from a service", async () => {
  const { model, service } = await openShop({}, { pageSize: 2 });
  const named = (path: string) => ({ path, template: owned(new ViewSettingsItem({ key: "{ID}", text: "{Name}" })) });
  // Nested binding: each category becomes a filter, and its products become the values.
  const template = owned(new ViewSettingsFilterItem({ key: "{ID}", text: "{Name}", items: named("Products") }));
  const settings = owned(
    new ViewSettingsDialog({ sortItems: named("/Categories"), filterItems: { path: "/Categories", template } }),
  );
  settings.setModel(model);
  await idle(model);
  settings.setSelectedSortItem(settings.getSortItems()[1]).setSelectedFilterKeys({ 5: true });

  service.change("Categories(2)", { Name: "Gear" });
  model.refresh();
  await idle(model);
  // Read again after the reload, which may have replaced the item chosen above.
  const sortItem = settings.getSortItems()[1];
  expect([sortItem.getText(), settings.getSelectedSortItem()]).toEqual(["Gear", sortItem.getId()]);
  expect(settings.getSelectedFilterKeys()).toEqual({ 5: true });
});
