/*
 * Checks that a press on a tab inside an active list row selects the tab without also firing the
 * list's itemPress, once with click and once with tap.
 */
import { expect, it, vi } from "vitest";
import { click, tap } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import CustomListItem from "../list/items/CustomListItem";
import List from "../list/List";
import Text from "../text/Text";
import IconTabBar from "./IconTabBar";
import IconTabFilter from "./IconTabFilter";

it.each([click, tap])("selects a tab without pressing the row around it (%#)", async (press) => {
  const [items, text] = [["a", "b"].map((key) => new IconTabFilter({ key, text: key })), new Text({ text: "Row" })];
  const [bar, onPress] = [new IconTabBar({ items }), vi.fn()];
  const row = new CustomListItem({ type: "Active", content: [text, bar] });
  render(new List({ items: [row], itemPress: onPress }));
  await press(items[1].getDomRef()!);
  // This press on the row's text has to count, so a final count of exactly 1 shows that the tab's
  // press added none.
  await press(text);
  await expect.poll(() => onPress.mock.calls.length).toBeGreaterThan(0);
  expect([bar.getSelectedKey(), onPress.mock.calls.length]).toEqual(["b", 1]);
});
