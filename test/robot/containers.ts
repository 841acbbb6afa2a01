// What a person's fields stand in: every kind of container whose children can be bound to the records.

import type Control from "../../src/core/Control";
import { make } from "./make";

/** Returns a container with a child for each of the bound records. `card` makes a record's name, field and button. */
export type Container = (card: () => Control[], records: object) => Control;

const row = (card: () => Control[]) => make("m.HBox", { items: card() });

const boxOf =
  (className: string, aggregation: string, settings: object = {}): Container =>
  (card, records) =>
    make(className, { ...settings, [aggregation]: { ...records, template: row(card) } });

const listOf =
  (settings: object): Container =>
  (card, records) =>
    make("m.List", { ...settings, items: { ...records, template: make("m.CustomListItem", { content: card() }) } });

const tableOf =
  (settings: object): Container =>
  (card, records) => {
    const columns = [0, 1, 2].map(() => make("m.Column"));
    const template = make("m.ColumnListItem", { cells: card() });
    return make("m.Table", { ...settings, columns, items: { ...records, template } });
  };

const GROWING = { growing: true, growingThreshold: 4 };

export const ROWS: Record<string, Container> = {
  List: listOf({}),
  "growing List": listOf(GROWING),
  Table: tableOf({}),
  "growing Table": tableOf(GROWING),
};

export const BOXES: Record<string, Container> = {
  VBox: boxOf("m.VBox", "items"),
  Panel: boxOf("m.Panel", "content"),
  VerticalLayout: boxOf("ui.layout.VerticalLayout", "content"),
  Grid: boxOf("ui.layout.Grid", "content"),
};
