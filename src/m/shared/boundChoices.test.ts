// Controls that hold a choice: what they show follows the model, in whatever order it arrives, and they leave it as it is.

import { describe, expect, it } from "vitest";
import { click } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import JSONModel from "../../model/json/JSONModel";
import ComboBox from "../comboBox/ComboBox";
import MultiComboBox from "../comboBox/MultiComboBox";
import VBox from "../flexBox/VBox";
import CustomListItem from "../list/items/CustomListItem";
import List from "../list/List";
import RadioButton from "../radio/RadioButton";
import RadioButtonGroup from "../radio/RadioButtonGroup";
import RatingIndicator from "../rating/RatingIndicator";
import SegmentedButton from "../segmentedButton/SegmentedButton";
import SegmentedButtonItem from "../segmentedButton/SegmentedButtonItem";
import Select from "../select/Select";
import SelectList from "../select/SelectList";
import Slider from "../slider/Slider";
import Switch from "../switch/Switch";

/**
 * Makes one entry per letter: "xbyd" gives the keys x, b, y and d with the texts X, B, Y and D.
 * Only x has `on` false.
 */
const choices = (keys: string) => keys.split("").map((key) => ({ key, text: key.toUpperCase(), on: key !== "x" }));

/** The last record names nothing that exists. */
const createRecords = () => [
  { choices: choices("abc"), key: "c", text: "C", keys: ["c", "z", "a"], index: 2, value: 3, max: 5 },
  { choices: choices("xbyd"), key: "b", text: "B", keys: ["b"], index: 1, value: 150, max: 200 },
  { choices: choices("pqr"), key: "z", text: "free", keys: ["z"], index: 9, value: 12, max: 4 },
];

const ITEM = { key: "{key}", text: "{text}", enabled: "{on}" };
/**
 * Here `on` decides whether a button is visible, not whether it is enabled, so the x entry drops
 * out of the text that is read while it still counts for the index.
 */
const RADIO = { text: "{text}", visible: "{on}" };

type Make = (settings: object) => Control | Item;
const fromTemplate = (make: Make, settings: object) => ({ path: "choices", template: owned(make(settings)) });
/** Three children, each bound to an entry of its own. */
const oneByOne = (make: Make, settings: Record<string, string>) =>
  [0, 1, 2].map((index) => {
    // Turns "{text}" into "{choices/1/text}" for the second child. The path stays relative, so the
    // child still follows the record its parent is bound to.
    const entries = Object.entries(settings).map(([name, path]) => [name, path.replace("{", `{choices/${index}/`)]);
    return make(Object.fromEntries(entries));
  });

const textOf = (selector: string) => (control: Control) => control.$().find(selector).text();
const fieldText = (control: Control) => control.$("inner").val();
/**
 * Searches from the parent because find looks at descendants only, and the attribute may sit on
 * the control's own root node.
 */
const valueNow = (control: Control) => control.$().parent().find("[aria-valuenow]").attr("aria-valuenow");
/**
 * Reads the selected button and then all of them, as in "C of ABC", so that a wrong choice and a
 * wrong set of buttons both show.
 */
const radioTexts = (control: Control) => `${textOf(".qelMRbSel")(control)} of ${control.$().text()}`;

/**
 * `settings` is a function because children and templates can't be shared between controls: each
 * call makes new ones. `create` takes them as an argument so that a test can change their order
 * first.
 */
interface Case {
  name: string;
  create(settings: object): Control;
  settings(): object;
  read(control: Control): unknown;
  /** For each record */
  shown: string[];
}

/**
 * Builds the same cases for either way of making children. `how` ends up in the name, by which the
 * focus test at the end picks its cases.
 */
const withChildren = (children: typeof fromTemplate | typeof oneByOne, how: string): Case[] => {
  const items = () => children((settings) => new Item(settings), ITEM);
  // The choice stands before the items, so as given it is set while there is nothing to choose
  // from yet. The reversed order covers the opposite.
  const keyed = () => ({ selectedKey: "{key}", items: items() });
  const cases: Case[] = [
    { name: "select", create: (all) => new Select(all), settings: keyed, read: textOf("label"), shown: ["C", "B", ""] },
    {
      name: "select list",
      create: (all) => new SelectList(all),
      settings: keyed,
      read: textOf(".qelMSelectListItemSelected"),
      shown: ["C", "B", ""],
    },
    { name: "combo box", create: (all) => new ComboBox(all), settings: keyed, read: fieldText, shown: ["C", "B", ""] },
    {
      name: "combo box with a bound text",
      create: (all) => new ComboBox(all),
      // In the third record the key "z" matches no item, and the field is expected to show the
      // bound text "free" instead of going blank.
      settings: () => ({ ...keyed(), value: "{text}" }),
      read: fieldText,
      shown: ["C", "B", "free"],
    },
    {
      name: "multi-combo box",
      create: (all) => new MultiComboBox(all),
      // The keys c, z, a are expected as "AC": in the order of the items, with nothing for the
      // unknown z.
      settings: () => ({ selectedKeys: "{keys}", items: items() }),
      read: textOf(".qelMTokenText"),
      shown: ["AC", "B", ""],
    },
    {
      name: "segmented button",
      create: (all) => new SegmentedButton(all),
      // A segmented button is expected to fall back to its first item, hence "P" for the unknown
      // key, where the select shows nothing.
      settings: () => ({ selectedKey: "{key}", items: children((each) => new SegmentedButtonItem(each), ITEM) }),
      read: textOf(".qelMSegBBtnSel"),
      shown: ["C", "B", "P"],
    },
    {
      name: "radio button group",
      create: (all) => new RadioButtonGroup(all),
      // Index 1 of "xbyd" is B, as the hidden x counts. Index 9 is out of range and is expected to
      // select the first button. Children bound one by one number three, so D appears only with
      // the template.
      settings: () => ({ selectedIndex: "{index}", buttons: children((each) => new RadioButton(each), RADIO) }),
      read: radioTexts,
      shown: ["C of ABC", children === oneByOne ? "B of BY" : "B of BYD", "P of PQR"],
    },
  ];
  return cases.map((each) => ({ ...each, name: `${each.name}, ${how}` }));
};

const CASES: Case[] = [
  ...withChildren(fromTemplate, "items from a template"),
  ...withChildren(oneByOne, "items bound one by one"),
  {
    name: "slider",
    create: (all) => new Slider(all),
    // The value precedes its maximum. Going from the first record to the second, 150 must not be
    // cut to the former maximum of 5; in the third, 12 is shown as 4.
    settings: () => ({ value: "{value}", max: "{max}" }),
    read: valueNow,
    shown: ["3", "150", "4"],
  },
  {
    name: "rating indicator",
    create: (all) => new RatingIndicator(all),
    settings: () => ({ value: "{value}", maxValue: "{max}" }),
    read: valueNow,
    shown: ["3", "150", "4"],
  },
];

/** Each shows the control on `/current`, and returns a function that finds it. */
const WAYS: Record<string, (control: Control, model: JSONModel) => () => Control> = {
  "with its model from the start"(control, model) {
    render(control.setModel(model).bindElement("/current/0"));
    return () => control;
  },
  "with a model after the first rendering"(control, model) {
    render(new VBox({ items: control }))
      .bindElement("/current/0")
      .setModel(model);
    return () => control;
  },
  "as a dependent"(control, model) {
    const box = new VBox({ items: control });
    // The inner box first inherits the model and context from the outer one, then is given the
    // same ones directly before it is rendered.
    owned(new VBox()).setModel(model).bindElement("/current/0").addDependent(box);
    render(box.setModel(model).bindElement("/current/0"));
    return () => control;
  },
  "in a growing list's row"(control, model) {
    const template = owned(new CustomListItem({ content: control }));
    const list = render(new List({ growing: true, items: { path: "/current", template } })).setModel(model);
    // The rows hold clones of the template's content, not `control` itself. The lookup is repeated
    // for each reading because a row may be replaced when the data changes.
    return () => (list.getItems()[0] as CustomListItem).getContent()[0];
  },
};

const ORDERS = [
  ["as given", (settings: object) => settings],
  ["reversed", (settings: object) => Object.fromEntries(Object.entries(settings).reverse())],
] as const;

describe.each(CASES)("$name", (each) => {
  const shownBy = (control: Control) => (flush(), each.read(control));

  it.each(Object.keys(WAYS))("follows its data %s, and leaves it as it is", (way) => {
    for (const [order, arrange] of ORDERS) {
      const records = createRecords();
      const model = new JSONModel({ current: [records[0]] });
      const find = WAYS[way](each.create(arrange(each.settings())), model);
      // Ends on the first record again, so that anything the control kept from the record without
      // a match would show in the fourth reading.
      const shown = [0, 1, 2, 0].map((index) => {
        // The context path stays "/current/0" while the record behind it is exchanged.
        model.setData({ current: [records[index]] });
        return shownBy(find());
      });
      find().clone().destroy();
      // Compares the records with a newly made set, which exposes a fallback written into one of
      // them, such as 4 over 12 or another key over "z".
      expect([shown, records], order).toEqual([[...each.shown, each.shown[0]], createRecords()]);
    }
  });

  it.each(ORDERS)("follows its context with settings %s, and leaves each record as it is", (_order, arrange) => {
    const model = new JSONModel(createRecords());
    const control = render(each.create(arrange(each.settings())).setModel(model));
    // Here the data stays and the context moves instead, beginning with the record that names
    // nothing.
    const shown = [2, 1, 0, 2].map((index) => shownBy(control.bindElement(`/${index}`)));
    expect([shown, model.getData()]).toEqual([[2, 1, 0, 2].map((index) => each.shown[index]), createRecords()]);
  });

  it("waits for items that come after the choice", () => {
    const [record] = createRecords();
    // Key "c" has no item to match at first. The control has to show C once the choices arrive,
    // and must not have cleared the key in the model meanwhile.
    const model = new JSONModel({ ...record, choices: [] });
    const control = render(each.create(each.settings()).setModel(model).bindElement("/"));
    model.setProperty("/choices", record.choices);
    expect([shownBy(control), model.getData()]).toEqual([each.shown[0], createRecords()[0]]);
  });
});

it("a radio button that loses its mark to another record's choice leaves the former record as it is", () => {
  const createAnswers = () => [
    { yes: false, no: true },
    { yes: true, no: false },
  ];
  const model = new JSONModel(createAnswers());
  const items = ["yes", "no"].map((path) => new RadioButton({ selected: { path } }));
  // At "/0" the second button is selected, at "/1" the first. Selecting the first takes the mark
  // from the second, and that false must not land in the record being left.
  render(new VBox({ items })).setModel(model).bindElement("/0").bindElement("/1");
  expect(model.getData()).toEqual(createAnswers());
  // A tap by the user, in contrast, has to write both sides: true to the tapped button's path and
  // false to the other's.
  items[1].ontap();
  expect(model.getProperty("/1")).toEqual({ yes: false, no: true });
});

it("a switch does not toggle a record that has come while its handle was still moving", async () => {
  const model = new JSONModel([{ on: false }, { on: false }]);
  const control = render(new Switch({ models: model, state: "{on}" })).bindElement("/0");
  // Changes the context in the middle of the click, so that the switch finishes its movement on a
  // record the user never touched.
  control.addDelegate({ ontouchend: () => control.bindElement("/1") });
  await click(control);
  await expect.poll(() => control.$().attr("aria-checked")).toBe("false");
  expect(model.getProperty("/1/on")).toBe(false);
});

// Picks the radio button group and the segmented button, in their template form only: children
// bound one by one aren't recreated when the array is replaced.
it.each(CASES.filter(({ name }) => /^(radio|segmented).*template/.test(name)))(
  "$name: keeps the focus when its items are made anew",
  async (each) => {
    const model = new JSONModel(createRecords()[0]);
    const control = render(each.create(each.settings()).setModel(model).bindElement("/"));
    await click(control.$().find("[role=radio]")[1]);
    model.setProperty("/choices", choices("abcd"));
    flush();
    // Compares the text, not the node, since the focused button may be a new element that stands
    // for the same choice.
    expect(document.activeElement?.textContent).toBe("B");
  },
);
