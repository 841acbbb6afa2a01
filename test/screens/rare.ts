// Whole pages and dialogs for one purpose, which applications have now and then.

import { picture } from "../gallery/pictures.ts";
import { toolbar } from "./blocks.ts";
import { button, type Draw, VALUES } from "./controls.ts";
import type { Part } from "./part.ts";
import { ICONS, type Pen } from "./pen.ts";
import { besideOpener, inApp, page, type Place } from "./places.ts";

/**
 * Takes several drawers and stacks their parts in the given order on one page. They draw before
 * the page does, since its content is an argument.
 */
const inPage =
  (...draw: Draw[]): Place =>
  (pen) => ({
    root: inApp(
      page(
        pen,
        draw.map((part) => part(pen)),
      ),
    ),
  });

/**
 * Opens over an empty page without an opener, which suits dialogs. Popups that stand beside a
 * button use besideOpener instead.
 */
const overPage =
  (draw: Draw): Place =>
  (pen) => ({ root: inApp(page(pen, [])), popup: draw(pen) });

/**
 * The extras are drawn independently, so any mix can occur, such as a unit without a number or a
 * tile with just its title.
 */
const tile: Draw = (pen) => ({
  is: "m.StandardTile",
  title: pen.text("title"),
  ...pen.perhaps(0.7, () => ({ number: pen.pick(["3", "28", "1.249,50"]) })),
  ...pen.perhaps(0.4, () => ({ numberUnit: "EUR" })),
  ...pen.perhaps(0.5, () => ({ info: pen.text("value"), infoState: "Success" })),
  ...pen.perhaps(0.7, () => ({ icon: pen.pick(ICONS) })),
});

/**
 * Builds its page by hand because page() might add bars and leaves scrolling on, while here the
 * container fills a page that doesn't scroll. The count runs from a single tile to twelve.
 */
const tiles: Place = (pen) => ({
  root: inApp({
    is: "m.Page",
    title: pen.text("title"),
    enableScrolling: false,
    content: { is: "m.TileContainer", tiles: pen.some(1, 12, () => tile(pen)) },
  }),
});

/**
 * Each round gives an array of one header and its entries, and flat() joins them into the single
 * list the control takes. Three groups of three entries make 12 items, each header directly before
 * its own.
 */
const groupedList: Draw = (pen) => ({
  is: "m.List",
  headerText: pen.text("title"),
  items: pen
    .some(1, 3, () => [
      { is: "m.GroupHeaderListItem", title: pen.text("title"), ...pen.perhaps(0.5, () => ({ count: "12" })) },
      ...pen.some(1, 3, () => ({ is: "m.StandardListItem", title: pen.text("value"), icon: picture() })),
    ])
    .flat(),
});

/**
 * May have no items, so the empty state of the collection is drawn as well.
 */
const uploads: Draw = (pen) => ({
  is: "m.UploadCollection",
  items: pen.some(0, 4, () => ({
    is: "m.UploadCollectionItem",
    fileName: `${pen.text("value")}.pdf`,
    contributor: pen.text("value"),
    uploadedDate: "24.12.2026",
  })),
});

/**
 * Up to five lists stand side by side, each with its own one to six items, which gives both sparse
 * and crowded rows.
 */
const facets: Draw = (pen) => ({
  is: "m.FacetFilter",
  ...pen.perhaps(0.5, () => ({ showSummaryBar: true })),
  ...pen.perhaps(0.3, () => ({ type: "Light" })),
  lists: pen.some(1, 5, () => ({
    is: "m.FacetFilterList",
    title: pen.text("label"),
    items: pen.some(1, 6, () => ({ is: "m.FacetFilterItem", text: pen.text("value") })),
  })),
});

/**
 * One month is listed twice, so it makes up half of the draws; two and three months share the
 * rest.
 */
const calendar: Draw = (pen) => ({ is: "ui.unified.Calendar", months: pen.pick([1, 1, 2, 3]) });

const toggles: Draw = (pen) => ({
  is: "m.Toolbar",
  content: [
    { is: "m.Label", text: pen.text("label") },
    ...pen.some(1, 3, () => ({ is: "m.ToggleButton", text: pen.text("action") })),
    { is: "m.ToolbarSeparator" },
    button(pen),
  ],
});

/**
 * The caller gives the class, so the same helper serves for sorting, grouping and filtering. Keys
 * restart at "0" with each call and are unique just within one list.
 */
const items = (pen: Pen, is: string, most: number): Part[] =>
  pen.some(1, most, (index) => ({ is, key: `${index}`, text: pen.text("label") }));

/**
 * The first two columns stay at any width. From the third on, a column asks for a tablet's width
 * and otherwise moves into the popin: of four columns, two can do so, of two none.
 */
const columns = (pen: Pen, count: number): Part[] =>
  Array.from({ length: count }, (_, index) => ({
    is: "m.Column",
    header: { is: "m.Text", text: pen.text("label") },
    ...(index > 1 ? { minScreenWidth: "Tablet", demandPopin: true } : {}),
  }));

const tableDialog: Draw = (pen) => {
  // Gives two to four. The number is drawn once and used for the columns and for the cells of each
  // row, since a cell belongs to the column at its position.
  const count = 2 + pen.below(3);
  return {
    is: "m.TableSelectDialog",
    title: pen.text("title"),
    ...pen.perhaps(0.5, () => ({ multiSelect: true })),
    columns: columns(pen, count),
    items: pen.some(0, 12, () => ({
      is: "m.ColumnListItem",
      cells: Array.from({ length: count }, () => pen.pick([VALUES.Text, VALUES.ObjectNumber, VALUES.Currency])(pen)),
    })),
  };
};

/**
 * The names are what drawScreen picks from, each with the same share, unlike the weighted ordinary
 * places. They also end up as the screen's place, so they read as descriptions.
 */
export const RARE_PLACES: Record<string, Place> = {
  tiles,
  "a grouped list": inPage(groupedList),
  attachments: inPage(uploads),
  "a facet filter over a list": inPage(facets, groupedList),
  "a calendar": inPage(calendar, toolbar),
  "toggle buttons": inPage(toggles),
  "a MessagePage": (pen) => ({
    root: inApp({ is: "m.MessagePage", title: pen.text("title"), text: pen.text("sentence"), showNavButton: true }),
  }),
  "a question": overPage((pen) => ({
    is: "m.Dialog",
    type: "Message",
    title: pen.text("title"),
    ...pen.perhaps(0.6, () => ({ state: pen.pick(["Error", "Warning", "Success"]) })),
    content: { is: "m.Text", text: pen.text("sentence") },
    buttons: pen.some(1, 4, () => ({ is: "m.Button", text: pen.text("action") })),
  })),
  "a SelectDialog": overPage((pen) => ({
    is: "m.SelectDialog",
    title: pen.text("title"),
    ...pen.perhaps(0.5, () => ({ multiSelect: true })),
    items: pen.some(0, 12, () => ({
      is: "m.StandardListItem",
      title: pen.text("value"),
      ...pen.perhaps(0.5, () => ({ description: pen.text("sentence") })),
    })),
  })),
  "a TableSelectDialog": overPage(tableDialog),
  "a ViewSettingsDialog": overPage((pen) => ({
    is: "m.ViewSettingsDialog",
    sortItems: items(pen, "m.ViewSettingsItem", 6),
    ...pen.perhaps(0.6, () => ({ groupItems: items(pen, "m.ViewSettingsItem", 6) })),
    ...pen.perhaps(0.6, () => ({
      filterItems: items(pen, "m.ViewSettingsFilterItem", 4).map((item) => ({
        ...item,
        items: items(pen, "m.ViewSettingsItem", 4),
      })),
    })),
  })),
  "a MessagePopover": besideOpener((pen) => ({
    is: "m.MessagePopover",
    initiallyExpanded: true,
    items: pen.some(1, 6, () => ({
      is: "m.MessagePopoverItem",
      type: pen.pick(["Error", "Warning", "Success", "Information"]),
      title: pen.text("sentence"),
      description: pen.text("sentence"),
    })),
  })),
  "a BusyDialog": overPage((pen) => ({
    is: "m.BusyDialog",
    title: pen.text("title"),
    text: pen.text("sentence"),
    ...pen.perhaps(0.5, () => ({ showCancelButton: true })),
  })),
};
