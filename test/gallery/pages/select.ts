/*
 * Shows selects closed, with an open picker and with extra action buttons, plus a bare select
 * list. Small factories supply new items for every control. The scenes with an open picker pass
 * their builder to withOpenPicker instead of returning controls themselves.
 */
import type { SettingsOf } from "../../../src/base/classes";
import Item from "../../../src/core/items/Item";
import SeparatorItem from "../../../src/core/items/SeparatorItem";
import Button from "../../../src/m/button/Button";
import ActionSelect from "../../../src/m/select/ActionSelect";
import Select from "../../../src/m/select/Select";
import SelectList from "../../../src/m/select/SelectList";
import { withOpenPicker } from "../popups";
import type { GalleryPage } from "../scenes";

/**
 * The text is also the key, so selectedKey has to repeat the visible text exactly.
 */
const item = (text: string, enabled = true) => new Item({ text, key: text, enabled });
const periods = () => [item("Today"), item("This week"), item("This quarter", false), item("Since the beginning")];

/**
 * Settings are spread last and win over the defaults: passing selectedKey "Since the beginning"
 * replaces "This week" but keeps the tooltip and the items.
 */
const select = (settings: SettingsOf<"qel.m.Select"> = {}) =>
  new Select({ tooltip: "Period", items: periods(), selectedKey: "This week", ...settings });

export default {
  Selects: () => [
    select(),
    select({ autoAdjustWidth: true }),
    select({ type: "IconOnly", icon: "qel-icon://filter" }),
    select({ width: "8rem", selectedKey: "Since the beginning" }),
    select({ enabled: false }),
    select({ width: "100%", textAlign: "End" }),
    select().addStyleClass("qelUiSizeCompact"),
  ],

  "Select list": () =>
    new SelectList({ items: [...periods(), new SeparatorItem(), item("Custom")], selectedKey: "Today" }),

  Open: withOpenPicker(() => select()),

  "Icon only": withOpenPicker(() => select({ type: "IconOnly", icon: "qel-icon://filter" })),

  "With actions": withOpenPicker(() => {
    const buttons = [new Button({ text: "Choose dates" }), new Button({ text: "Reset", type: "Reject" })];
    // The same two instances go into buttons and dependents. Hence the local array: writing the
    // buttons inline twice would create two separate sets.
    return new ActionSelect({ tooltip: "Period", items: periods(), buttons, dependents: buttons });
  }),
} satisfies GalleryPage;
