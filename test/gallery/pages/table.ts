/*
 * Shows responsive tables with popins, group headers, merged cells, selection modes, an overlay
 * and an empty state. Factories turn plain texts into columns and rows, and a small fruit table
 * serves the scenes in which just a few table settings change. Cells belong to columns by
 * position, so a row lists its texts in column order.
 */
import type { SettingsOf } from "../../../src/base/classes";
import GroupHeaderListItem from "../../../src/m/list/items/GroupHeaderListItem";
import Column from "../../../src/m/table/Column";
import ColumnListItem from "../../../src/m/table/ColumnListItem";
import Table from "../../../src/m/table/Table";
import Text from "../../../src/m/text/Text";
import type { GalleryPage } from "../scenes";

/**
 * Shared by two columns. It is only ever spread into new objects, so the popinDisplay added for
 * "Delivery" does not reach "Supplier".
 */
const POPIN = { minScreenWidth: "Tablet", demandPopin: true };

/**
 * Wraps the caption in a Text. A header in the settings would replace it, as they are spread last.
 */
const column = (text: string, settings?: SettingsOf<"qel.m.Column">) =>
  new Column({ header: new Text({ text }), ...settings });

const row = (texts: string[], settings?: SettingsOf<"qel.m.ColumnListItem">) =>
  new ColumnListItem({ cells: texts.map((text) => new Text({ text })), ...settings });

/**
 * Creates new columns and rows per call. Settings come last, so passing columns or items would
 * replace the defaults entirely.
 */
const fruit = (settings: SettingsOf<"qel.m.Table">) =>
  new Table({
    columns: [column("Fruit"), column("Crates", { hAlign: "End" })],
    items: [row(["Apples", "12"], { selected: true }), row(["Pears", "3"])],
    ...settings,
  });

/**
 * In the grouped table the count "3" is plain text that matches the three rows under "Hall".
 * Monday repeats within that group, while Tuesday stands on both sides of the "Terrace" header.
 */
export default {
  // The footer total is a fixed text, not a computed sum: 39.00 + 289.50 + 90.00 = 418.50. It has
  // to be changed along with the prices.
  Responsive: () =>
    new Table({
      headerText: "Order",
      mode: "MultiSelect",
      columns: [
        column("Product", { footer: new Text({ text: "Total" }) }),
        column("Supplier", POPIN),
        column("Delivery", { ...POPIN, popinDisplay: "Inline" }),
        column("Weight", { minScreenWidth: "Large", hAlign: "End" }),
        column("Price", { width: "4.5rem", hAlign: "End", footer: new Text({ text: "418.50" }) }),
      ],
      items: [
        row(["Desk lamp", "Lumen & Sons", "3 May", "1.2 kg", "39.00"], { type: "Navigation", selected: true }),
        row(["Oak shelf with five boards", "Timberline", "17 May", "24 kg", "289.50"], { type: "Navigation" }),
        row(["Stool", "Timberline", "2 June", "3.5 kg", "90.00"], { type: "Detail" }),
      ],
    }),

  "Groups and merged cells": () =>
    new Table({
      columns: [column("Day", { mergeDuplicates: true }), column("Talk")],
      items: [
        new GroupHeaderListItem({ title: "Hall", count: "3" }),
        row(["Monday", "Opening"]),
        row(["Monday", "Bees in the city"]),
        row(["Tuesday", "Winter gardens"]),
        new GroupHeaderListItem({ title: "Terrace" }),
        row(["Tuesday", "Farewell"]),
      ],
    }),

  Modes: () => [
    fruit({ headerText: "Delete", mode: "Delete" }),
    fruit({ headerText: "Inset", mode: "SingleSelectLeft", inset: true, backgroundDesign: "Solid" }),
  ],

  "Without header": () =>
    new Table({ columns: [new Column(), new Column()], items: [row(["Name", "Ada"]), row(["Town", "Bath"])] }),

  // Has columns but no items, so the table shows its empty state.
  Empty: () => new Table({ columns: [column("Fruit"), column("Crates")] }),

  Overlay: () => fruit({ showOverlay: true }),

  Compact: () => fruit({ mode: "MultiSelect", showSeparators: "Inner" }).addStyleClass("qelUiSizeCompact"),
} satisfies GalleryPage;
