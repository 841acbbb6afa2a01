// The usual controls, with settings and texts as applications give them.

import { picture } from "../gallery/pictures.ts";
import type { Part } from "./part.ts";
import { ICONS, type Pen } from "./pen.ts";

/**
 * Each drawer takes its random choices from the pen in the order the code makes them. An added,
 * dropped or moved draw therefore shifts what the rest of the screen gets for the same seed.
 */
export type Draw = (pen: Pen) => Part;

/**
 * Keys are the positions as strings, so a list of three has "0", "1" and "2". Callers that
 * preselect an entry rely on this numbering.
 */
const choices = (pen: Pen, least: number, most: number) =>
  pen.some(least, most, (index) => ({ is: "ui.core.Item", key: `${index}`, text: pen.text("value") }));

/**
 * Made for spreading into a part: in about four of five cases it is an empty object, and the part
 * then has no valueState at all.
 */
const state = (pen: Pen) => pen.perhaps(0.2, () => ({ valueState: pen.pick(["Error", "Warning", "Success"]) }));

/** What people type into or choose from. */
export const FIELDS: Record<string, Draw> = {
  Input: (pen) => ({ is: "m.Input", value: pen.text("value"), ...state(pen) }),
  "empty Input": (pen) => ({ is: "m.Input", placeholder: pen.text("label") }),
  "Input with help": (pen) => ({ is: "m.Input", value: pen.text("value"), showValueHelp: true }),
  "Input with a unit": () => ({ is: "m.Input", value: "12", type: "Number", description: "Stück" }),
  "Input of a type": (pen) => ({ is: "m.Input", type: pen.pick(["Email", "Tel", "Password", "Url"]) }),
  TextArea: (pen) => ({ is: "m.TextArea", value: pen.text("sentence"), rows: 3 }),
  "wide TextArea": (pen) => ({ is: "m.TextArea", value: pen.text("sentence"), width: "100%" }),
  SearchField: (pen) => ({ is: "m.SearchField", placeholder: "Suchen", value: pen.pick(["", "Hamburg"]) }),
  Select: (pen) => ({ is: "m.Select", items: choices(pen, 3, 6) }),
  // The key "1" is the second choice. It exists in each list drawn here, since there are at least
  // three.
  ComboBox: (pen) => ({ is: "m.ComboBox", selectedKey: "1", items: choices(pen, 3, 12) }),
  // Up to three keys are drawn, at most "0", "1" and "2", while there are at least four items.
  // Each selected key thus belongs to an item; raising the 3 above the least number of items would
  // break that.
  MultiComboBox: (pen) => ({
    is: "m.MultiComboBox",
    selectedKeys: pen.some(0, 3, (index) => `${index}`),
    items: choices(pen, 4, 8),
  }),
  MultiInput: (pen) => ({
    is: "m.MultiInput",
    tokens: pen.some(1, 4, () => ({ is: "m.Token", text: pen.text("value") })),
  }),
  // The value is written in the pattern that valueFormat names, day first, so the two have to be
  // changed together.
  DatePicker: (pen) => ({ is: "m.DatePicker", value: "24.12.2026", valueFormat: "dd.MM.yyyy", ...state(pen) }),
  DateRangeSelection: () => ({ is: "m.DateRangeSelection" }),
  DateTimeInput: (pen) => ({ is: "m.DateTimeInput", type: pen.pick(["Date", "Time", "DateTime"]) }),
  CheckBox: (pen) => ({ is: "m.CheckBox", text: pen.text("label"), selected: true }),
  "bare CheckBox": () => ({ is: "m.CheckBox" }),
  RadioButtonGroup: (pen) => ({
    is: "m.RadioButtonGroup",
    buttons: pen.some(2, 4, () => ({ is: "m.RadioButton", text: pen.text("value") })),
  }),
  // GERMAN_SWITCH stands further down. That works because the function runs after the whole module
  // has been evaluated.
  Switch: (pen) => ({ is: "m.Switch", state: pen.chance(0.5), ...pen.perhaps(0.5, () => GERMAN_SWITCH) }),
  Slider: () => ({ is: "m.Slider", value: 30 }),
  RatingIndicator: () => ({ is: "m.RatingIndicator", value: 3 }),
  // Wrapped in a function because segments is a constant declared below: naming it here directly
  // would read it before it is initialised and throw while the module loads.
  SegmentedButton: (pen) => segments(pen),
  FileUploader: (pen) => ({ is: "ui.unified.FileUploader", placeholder: pen.text("label") }),
};

const GERMAN_SWITCH = { customTextOn: "Ja", customTextOff: "Nein" };

/**
 * The first item has the key "0" and there are at least two items, so the selected key is there in
 * each drawing.
 */
export const segments: Draw = (pen) => ({
  is: "m.SegmentedButton",
  selectedKey: "0",
  items: pen.some(2, 4, (index) => ({ is: "m.SegmentedButtonItem", key: `${index}`, text: pen.text("action") })),
});

/** What shows a value. */
export const VALUES: Record<string, Draw> = {
  Text: (pen) => ({ is: "m.Text", text: pen.text("value") }),
  "long Text": (pen) => ({ is: "m.Text", text: pen.text("sentence") }),
  Link: (pen) => ({ is: "m.Link", text: pen.text("value"), href: "#" }),
  // The icon is a setting of its own that is missing in about seven of ten cases, so text and
  // state are also drawn without one.
  ObjectStatus: (pen) => ({
    is: "m.ObjectStatus",
    text: pen.text("value"),
    state: pen.pick(["None", "Success", "Error"]),
    ...pen.perhaps(0.3, () => ({ icon: pen.pick(ICONS) })),
  }),
  ObjectNumber: (pen) => ({ is: "m.ObjectNumber", number: pen.pick(["12", "1.249,50", "1.234.567,00"]), unit: "EUR" }),
  ObjectIdentifier: (pen) => ({ is: "m.ObjectIdentifier", title: pen.text("value"), text: pen.text("label") }),
  ObjectAttribute: (pen) => ({ is: "m.ObjectAttribute", title: pen.text("label"), text: pen.text("value") }),
  ProgressIndicator: () => ({ is: "m.ProgressIndicator", percentValue: 60, displayValue: "60 %" }),
  // The height is fixed while the width varies, which gives a box of 40 by 40 or of 80 by 40
  // pixels for the picture.
  Image: (pen) => ({
    is: "m.Image",
    src: picture(),
    width: pen.pick(["40px", "80px"]),
    height: "40px",
  }),
  Icon: (pen) => ({ is: "ui.core.Icon", src: pen.pick(ICONS) }),
  Currency: () => ({ is: "ui.unified.Currency", value: 1249.5, currency: "EUR" }),
};

/**
 * Leaves out required altogether instead of setting it to false, so about four of five labels keep
 * the control's own default.
 */
export const label: Draw = (pen) => ({
  is: "m.Label",
  text: pen.text("label"),
  ...pen.perhaps(0.2, () => ({ required: true })),
});

/** Buttons as they stand in a row. */
export const button: Draw = (pen) => ({
  is: "m.Button",
  ...pen.pick([
    () => ({ text: pen.text("action") }),
    () => ({ icon: pen.pick(ICONS), tooltip: "Mehr" }),
    () => ({ text: pen.text("action"), icon: pen.pick(ICONS) }),
  ])(),
  ...pen.perhaps(0.3, () => ({ type: pen.pick(["Emphasized", "Transparent", "Accept", "Reject"]) })),
});

/**
 * Draws twice from the same pen: first which entry of the table, then that entry's own settings. A
 * new entry in FIELDS changes what existing seeds give.
 */
export const anyField: Draw = (pen) => pen.pickFrom(FIELDS)(pen);
export const anyValue: Draw = (pen) => pen.pickFrom(VALUES)(pen);
