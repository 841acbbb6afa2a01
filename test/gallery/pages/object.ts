/*
 * Shows the object controls one kind at a time, then combined in a table and in a list. The single
 * scenes run through states and options, while the combined ones show how the parts sit together.
 * The list goes from an item with nearly everything, through one with a picture and a negative
 * number, to one with only a title, so gaps left by absent parts become visible.
 */
import List from "../../../src/m/list/List";
import ObjectAttribute from "../../../src/m/object/ObjectAttribute";
import ObjectIdentifier from "../../../src/m/object/ObjectIdentifier";
import ObjectListItem from "../../../src/m/object/ObjectListItem";
import ObjectNumber from "../../../src/m/object/ObjectNumber";
import ObjectStatus from "../../../src/m/object/ObjectStatus";
import Column from "../../../src/m/table/Column";
import ColumnListItem from "../../../src/m/table/ColumnListItem";
import Table from "../../../src/m/table/Table";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * Shared by statuses and numbers, so both show the same four states in the same order. "as const"
 * keeps the literal types that a state setting needs.
 */
const STATES = ["None", "Success", "Warning", "Error"] as const;

export default {
  // The first attribute has a title before its text, the second has only a text but is active.
  Attributes: () => [
    new ObjectAttribute({ title: "Material", text: "Oak" }),
    new ObjectAttribute({ text: "timberline.example", active: true }),
  ],

  // Each state serves as its own label, so a status reading "Warning" is also drawn as one. The
  // extra status adds what the four lack, a title and an icon.
  Statuses: () => [
    ...STATES.map((state) => new ObjectStatus({ text: state, state })),
    new ObjectStatus({ title: "Delivery", icon: "qel-icon://alert", text: "Delayed", state: "Warning" }),
  ],

  // Numbers are given as finished strings: "1,250.00" already contains its grouping and decimals,
  // so nothing has to be formatted for the scene. The last one differs by not being emphasized.
  Numbers: () => [
    ...STATES.map((state) => new ObjectNumber({ number: "1,250.00", unit: "EUR", state })),
    new ObjectNumber({ number: "24", unit: "kg", emphasized: false }),
  ],

  Identifiers: () => [
    new ObjectIdentifier({ title: "Oak shelf", text: "TL-2041", badgeAttachments: true, badgeNotes: true }),
    new ObjectIdentifier({ title: "Timberline", titleActive: true, badgePeople: true }),
  ],

  "In a table": () =>
    new Table({
      columns: [new Column(), new Column({ width: "6rem", hAlign: "End" })],
      items: [
        new ColumnListItem({
          cells: [
            new ObjectIdentifier({ title: "Oak shelf with five boards", text: "TL-2041", badgeNotes: true }),
            new ObjectNumber({ number: "289.50", unit: "EUR" }),
          ],
        }),
      ],
    }),

  "List items": () =>
    new List({
      headerText: "Purchases",
      items: [
        new ObjectListItem({
          type: "Navigation",
          intro: "On behalf of Ada Winter",
          icon: "qel-icon://task",
          title: "Oak shelf with five boards, oiled, and with fittings for the wall",
          number: "289.50",
          numberUnit: "EUR",
          showMarkers: true,
          markFavorite: true,
          markFlagged: true,
          markLocked: true,
          attributes: [
            new ObjectAttribute({ title: "Supplier", text: "Timberline of Little Snoring" }),
            new ObjectAttribute({ text: "Track the parcel", active: true }),
          ],
          firstStatus: new ObjectStatus({ text: "In stock", state: "Success" }),
          secondStatus: new ObjectStatus({ text: "Unpaid", icon: "qel-icon://alert", state: "Warning" }),
        }),
        new ObjectListItem({
          icon: picture(),
          title: "Print of the mountains",
          number: "-12.00",
          numberState: "Error",
          attributes: [new ObjectAttribute({ text: "Returned on 3 May" })],
        }),
        new ObjectListItem({ title: "Only a title" }),
      ],
    }),
} satisfies GalleryPage;
