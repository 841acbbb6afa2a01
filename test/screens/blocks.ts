// What a page or a popup is filled with: forms, tables, lists, boxes and the like.

import { picture } from "../gallery/pictures.ts";
import { anyField, anyValue, button, type Draw, FIELDS, label, segments, VALUES } from "./controls.ts";
import type { Part } from "./part.ts";
import { ICONS, type Pen } from "./pen.ts";

/**
 * SimpleForm takes these names bare, while form puts the package before them to get the class of a
 * layout element.
 */
const LAYOUTS = ["ResponsiveLayout", "ResponsiveGridLayout", "GridLayout"];

const title: Draw = (pen) => ({ is: "ui.core.Title", text: pen.text("title") });

/** Labels with what belongs to them, for editing or for reading. */
const lines = (pen: Pen, editable: boolean, most: number): Part[][] =>
  pen.some(2, most, () => [
    label(pen),
    ...pen.some(1, pen.chance(0.15) ? 2 : 1, () => (editable ? anyField : anyValue)(pen)),
  ]);

/**
 * The content is one flat list, in which a label begins a row and a title begins a group. Two
 * groups become title, label, field, title, label, field. A single group goes without a title.
 */
function simpleForm(pen: Pen): Part {
  const editable = pen.chance(0.7);
  const groups = pen.some(1, pen.chance(0.4) ? 3 : 1, () => lines(pen, editable, 5).flat());
  return {
    is: "ui.layout.form.SimpleForm",
    layout: pen.pick(LAYOUTS),
    editable,
    content: groups.length === 1 ? groups[0] : groups.flatMap((group) => [title(pen), ...group]),
  };
}

/**
 * Unlike simpleForm, this nests its rows. Each row from lines begins with its label, so the first
 * part becomes the label of a form element and the rest, one or two parts, its fields.
 */
function form(pen: Pen): Part {
  const editable = pen.chance(0.7);
  return {
    is: "ui.layout.form.Form",
    editable,
    title: title(pen),
    layout: { is: `ui.layout.form.${pen.pick(LAYOUTS)}` },
    formContainers: pen.some(1, 2, () => ({
      is: "ui.layout.form.FormContainer",
      title: title(pen),
      formElements: lines(pen, editable, 4).map(([first, ...fields]) => ({
        is: "ui.layout.form.FormElement",
        label: first,
        fields,
      })),
    })),
  };
}

/**
 * The padding comes from the class alone. The full width lets the content use the whole line.
 */
export const padded = (...content: Part[]): Part => ({
  is: "ui.layout.VerticalLayout",
  class: "qelUiContentPadding",
  width: "100%",
  content,
});

/**
 * The names are compared with the whole class name of a part. A new block whose outermost part is
 * a box without padding has to be added here, or withSpace leaves it at the edge.
 */
const BOXES = ["m.VBox", "m.HBox", "ui.layout.VerticalLayout", "ui.layout.HorizontalLayout", "m.FeedInput"];

/** Gives a box its space, as applications do where the place has none. */
export const withSpace = (part: Part): Part => (BOXES.includes(part.is) ? padded(part) : part);

/** One below the other. */
const stack = (pen: Pen, parts: Part[]): Part =>
  pen.chance(0.5) ? { is: "m.VBox", items: parts } : { is: "ui.layout.VerticalLayout", width: "100%", content: parts };

/** What has room beside something else */
const SMALL_FIELDS = [FIELDS.Input, FIELDS.Select, FIELDS.DatePicker, FIELDS["bare CheckBox"], FIELDS.Switch, button];

/** Labels above their fields, or beside them. */
const fieldsInBoxes = (pen: Pen): Part =>
  pen.chance(0.6)
    ? stack(pen, lines(pen, true, 5).flat())
    : stack(
        pen,
        pen.some(2, 4, () => ({
          is: "m.HBox",
          alignItems: "Center",
          items: [label(pen), pen.pick(SMALL_FIELDS)(pen)],
        })),
      );

/**
 * Text fills two of the ten places, which makes it likelier than any other kind of cell.
 */
const CELLS: Draw[] = [
  ...[VALUES.Text, VALUES.Text, VALUES.ObjectNumber, VALUES.ObjectStatus, VALUES.ObjectIdentifier, VALUES.Link],
  ...[VALUES.Icon, VALUES.ProgressIndicator, VALUES.Currency, VALUES.Image],
];

/**
 * The header is a text, a toolbar or nothing. The choice is between functions, so that only the
 * chosen one draws from the pen. As toolbar is defined further down, this must not be called while
 * the module loads.
 */
const listSettings = (pen: Pen) => ({
  ...pen.perhaps(0.4, () => ({ mode: pen.pick(["Delete", "MultiSelect", "SingleSelectLeft"]) })),
  ...pen.pick([() => ({ headerText: pen.text("title") }), () => ({ headerToolbar: toolbar(pen) }), () => ({})])(),
});

export const table: Draw = (pen) => {
  // These are ways to draw, not parts. Each stands for one column and is called anew in every row,
  // so rows have as many cells as there are columns but differ in their values.
  const cells = pen.some(2, 6, () => pen.pick(CELLS));
  // At most one column holds fields or buttons instead of values.
  if (pen.chance(0.5)) cells[pen.below(cells.length)] = pen.pick(SMALL_FIELDS);
  // The first two columns stay in the row. With six columns, those at index 2 and 3 move below it
  // when narrower than a tablet, 4 and 5 already when narrower than a desktop. Even ones are shown
  // as Block, odd ones as Inline, so both ways occur in one table.
  const popIn = pen.chance(0.6);
  return {
    is: "m.Table",
    ...listSettings(pen),
    ...pen.perhaps(0.15, () => ({ fixedLayout: false })),
    columns: cells.map((_, index) => ({
      is: "m.Column",
      header: { is: "m.Text", text: pen.text("label") },
      ...(popIn && index > 1
        ? {
            minScreenWidth: index > 3 ? "Desktop" : "Tablet",
            demandPopin: true,
            popinDisplay: index % 2 ? "Inline" : "Block",
          }
        : {}),
    })),
    items: pen.some(0, 4, () => ({
      is: "m.ColumnListItem",
      ...pen.perhaps(0.3, () => ({ type: "Navigation" })),
      cells: cells.map((draw) => draw(pen)),
    })),
  };
};

/**
 * The keys merely name the choices for pickFrom. The class comes from each part itself.
 */
const ITEMS: Record<string, Draw> = {
  StandardListItem: (pen) => ({
    is: "m.StandardListItem",
    title: pen.text("value"),
    type: pen.pick(["Navigation", "Active", "Inactive"]),
    ...pen.perhaps(0.5, () => ({ description: pen.text("sentence") })),
    ...pen.perhaps(0.4, () => ({ icon: pen.pick([...ICONS, picture()]) })),
    ...pen.perhaps(0.3, () => ({ info: pen.text("value"), infoState: "Success" })),
    ...pen.perhaps(0.2, () => ({ counter: 12 })),
  }),
  DisplayListItem: (pen) => ({ is: "m.DisplayListItem", label: pen.text("label"), value: pen.text("value") }),
  // The item brings the label, so the field is drawn without one of its own.
  InputListItem: (pen) => ({ is: "m.InputListItem", label: pen.text("label"), content: anyField(pen) }),
  ActionListItem: (pen) => ({ is: "m.ActionListItem", text: pen.text("action") }),
  ObjectListItem: (pen) => ({
    is: "m.ObjectListItem",
    title: pen.text("value"),
    number: "1.249,50",
    numberUnit: "EUR",
    attributes: pen.some(0, 3, () => ({ is: "m.ObjectAttribute", text: pen.text("value") })),
    ...pen.perhaps(0.6, () => ({ firstStatus: { is: "m.ObjectStatus", text: pen.text("value"), state: "Success" } })),
  }),
  FeedListItem: (pen) => ({
    is: "m.FeedListItem",
    sender: pen.text("value"),
    text: pen.text("sentence"),
    timestamp: "9:41",
    icon: "qel-icon://employee",
  }),
  // This item leaves the arrangement to its content, hence the padded box around it.
  CustomListItem: (pen) => ({
    is: "m.CustomListItem",
    content: padded({
      is: "m.HBox",
      alignItems: "Center",
      items: [anyValue(pen), { is: "m.Button", icon: pen.pick(ICONS) }],
    }),
  }),
};

export const list: Draw = (pen) => {
  // Drawn once, so all items of a list are of one kind, though each gets its own texts.
  const draw = pen.pickFrom(ITEMS);
  // The upper limit is picked before the number of items, which makes short lists more frequent
  // than long ones. A list may also be empty.
  return { is: "m.List", ...listSettings(pen), items: pen.some(0, pen.pick([3, 6, 12]), () => draw(pen)) };
};

/**
 * SearchField and Select have two of the eleven places each.
 */
const TOOLS: Draw[] = [
  ...[button, segments, VALUES.Text, VALUES.ObjectStatus],
  ...[FIELDS.SearchField, FIELDS.SearchField, FIELDS.Select, FIELDS.Select, FIELDS.Input, FIELDS.ComboBox],
  FIELDS.DatePicker,
];

/** Mostly buttons. A tenth of all toolbars is full of everything. */
function tools(pen: Pen): Part[] {
  // Drawn once for the whole toolbar: two of the ten shares give buttons only, seven give a few
  // other tools, and one gives mostly others. Drawing it for each tool would make all toolbars
  // alike.
  const share = pen.pick([0, 0, 0.2, 0.2, 0.2, 0.2, 0.2, 0.2, 0.2, 0.8]);
  // What to draw is chosen first and then called with the pen. A pick from TOOLS may be a button
  // again.
  return pen.some(1, pen.pick([3, 3, 8]), () => (pen.chance(share) ? pen.pick(TOOLS) : button)(pen));
}

/** A title or not, and then what can be done. */
export const toolbar: Draw = (pen) => ({
  is: pen.pick(["m.Toolbar", "m.OverflowToolbar", "m.OverflowToolbar"]),
  content: [
    ...(pen.chance(0.5) ? [{ is: "m.Title", text: pen.text("title") }] : []),
    ...(pen.chance(0.7) ? [{ is: "m.ToolbarSpacer" }] : []),
    ...tools(pen),
  ],
});

/**
 * Each of the three areas may be empty, and so may the whole bar.
 */
export const bar: Draw = (pen) => ({
  is: "m.Bar",
  contentLeft: pen.some(0, 2, () => button(pen)),
  contentMiddle: pen.chance(0.5) ? [{ is: "m.Title", text: pen.text("title") }] : [],
  contentRight: pen.some(0, 3, () => button(pen)),
});

/**
 * There is a header text or a toolbar, but never neither, unlike in listSettings. An expandable
 * panel starts expanded, since its content would otherwise be hidden.
 */
const panel: Draw = (pen) => ({
  is: "m.Panel",
  ...pen.pick([() => ({ headerText: pen.text("title") }), () => ({ headerToolbar: toolbar(pen) })])(),
  ...pen.perhaps(0.3, () => ({ expandable: true, expanded: true })),
  content: pen.pick([simpleForm, fieldsInBoxes, texts])(pen),
});

const texts: Draw = (pen) =>
  stack(pen, [
    { is: "m.Title", text: pen.text("title") },
    { is: "m.Text", text: pen.text("sentence") },
    ...pen.some(0, 3, () => anyValue(pen)),
  ]);

/** Values, fields and buttons side by side, in as many lines as they need */
const row: Draw = (pen) => ({
  is: "ui.layout.HorizontalLayout",
  allowWrapping: true,
  content: pen.some(2, 4, () => pen.pick([anyValue, anyField, button, button])(pen)),
});

/** What stands straight in a page or popup, with nothing else */
export const looseContent = (pen: Pen): Part[] =>
  pen
    .some(1, 4, () => pen.pick([() => lines(pen, true, 2).flat(), () => [VALUES.Text(pen)], () => [button(pen)]])())
    .flat();

/**
 * The spans count twelfths of the width: L3 M6 S12 puts four things side by side on a large
 * screen, two on a medium one and one on a small one.
 */
const grid: Draw = (pen) => ({
  is: "ui.layout.Grid",
  defaultSpan: pen.pick(["L3 M6 S12", "L4 M4 S6", "L6 M6 S12"]),
  content: pen.some(2, 6, () => pen.pick([anyField, anyValue, texts, button])(pen)),
});

/**
 * The icon is either a symbol of the icon font or a picture, which take different space in the
 * header.
 */
const objectHeader: Draw = (pen) => ({
  is: "m.ObjectHeader",
  title: pen.text("value"),
  number: pen.pick(["12", "1.249,50"]),
  numberUnit: "EUR",
  responsive: pen.chance(0.5),
  ...pen.perhaps(0.4, () => ({ icon: pen.pick([ICONS[0], picture()]) })),
  attributes: pen.some(0, 3, () => VALUES.ObjectAttribute(pen)),
  ...pen.perhaps(0.6, () => ({ firstStatus: { is: "m.ObjectStatus", text: pen.text("value") } })),
});

const tabs: Draw = (pen) => {
  // Decided once for the bar, so either all tabs have an icon or none has.
  const hasIcons = pen.chance(0.5);
  return {
    is: "m.IconTabBar",
    items: pen.some(2, pen.pick([3, 8]), (index) => ({
      is: "m.IconTabFilter",
      key: `${index}`,
      text: pen.text("title"),
      ...(hasIcons ? { icon: pen.pick(ICONS) } : {}),
      ...pen.perhaps(0.3, () => ({ count: "12" })),
      // Only the first tab is to be seen.
      content: index === 0 ? pen.pick([simpleForm, table, list, texts])(pen) : { is: "m.Text", text: "Später" },
    })),
  };
};

/**
 * A box of texts gets its padding from withSpace, while a part that is not in BOXES goes in as it
 * is.
 */
const carousel: Draw = (pen) => ({
  is: "m.Carousel",
  height: "16rem",
  pages: pen.some(2, 4, () => withSpace(pen.pick([texts, VALUES.Image])(pen))),
});

/**
 * The height is fixed, so that longer content has to scroll, and it does so only up and down.
 */
const scrollContainer: Draw = (pen) => ({
  is: "m.ScrollContainer",
  height: "12rem",
  vertical: true,
  horizontal: false,
  content: withSpace(pen.pick([texts, fieldsInBoxes, list])(pen)),
});

/**
 * Both areas get their space separately, because each has edges of its own.
 */
const splitter: Draw = (pen) => ({
  is: "ui.layout.Splitter",
  height: "20rem",
  contentAreas: [withSpace(pen.pick([texts, list])(pen)), withSpace(pen.pick([texts, fieldsInBoxes])(pen))],
});

/**
 * Nothing varies here, so the pen is not used. Its class is in BOXES, so withSpace pads it.
 */
const feedInput: Draw = () => ({ is: "m.FeedInput", icon: "qel-icon://employee" });

/** Texts or fields above a list, in one box */
const boxWithList: Draw = (pen) =>
  stack(pen, [...(pen.chance(0.5) ? [VALUES.Text(pen)] : [FIELDS.SearchField(pen), button(pen)]), list(pen)]);

/** What a popup usually holds. */
export const SMALL_BLOCKS: Draw[] = [
  simpleForm,
  simpleForm,
  form,
  fieldsInBoxes,
  list,
  boxWithList,
  table,
  texts,
  feedInput,
];

/**
 * Repetition is weight: of the 22 places, simpleForm, table, panel, tabs and row have two each.
 * The list reads its entries while the module loads, so it has to stay below all the constants it
 * names.
 */
export const BLOCKS: Draw[] = [
  ...[...SMALL_BLOCKS, table, toolbar, panel, panel, grid, objectHeader, tabs, tabs, row],
  ...[carousel, scrollContainer, splitter, row],
];
