/*
 * Renders forms with many kinds of controls at fixed widths and measures the resulting boxes, so
 * it needs an environment that really lays out the page. The whole suite runs once for each layout
 * class, and each test builds its own layout, rows and controls. One group of checks compares
 * heights, by reducing a label and its fields to the middle of their first lines. The others
 * compare left edges, widths and the gaps between neighbours. Limits in pixels leave room for
 * small differences between controls.
 */
import { describe, expect, it } from "vitest";
import { picture } from "../../../test/gallery/pictures";
import { boxOf } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Icon from "../../core/icon/Icon";
import Button from "../../m/button/Button";
import CheckBox from "../../m/checkbox/CheckBox";
import VBox from "../../m/flexBox/VBox";
import Image from "../../m/image/Image";
import Input from "../../m/input/Input";
import Link from "../../m/link/Link";
import ObjectIdentifier from "../../m/object/ObjectIdentifier";
import ObjectNumber from "../../m/object/ObjectNumber";
import ObjectStatus from "../../m/object/ObjectStatus";
import ProgressIndicator from "../../m/progressIndicator/ProgressIndicator";
import RadioButton from "../../m/radio/RadioButton";
import RatingIndicator from "../../m/rating/RatingIndicator";
import Select from "../../m/select/Select";
import Switch from "../../m/switch/Switch";
import Text from "../../m/text/Text";
import TextArea from "../../m/textArea/TextArea";
import Currency from "../../unified/currency/Currency";
import { formOf, row, section } from "./fixtures/forms";
import type FormLayout from "./FormLayout";
import ResponsiveGridLayout from "./responsive/ResponsiveGridLayout";
import ResponsiveLayout from "./responsive/ResponsiveLayout";
import GridLayout from "./table/GridLayout";

/**
 * Six repeats make about 300 characters, too many for one line of a form 1000px wide, so a control
 * that wraps shows several lines and only the first may be level with the label.
 */
const LONG_TEXT = "Ring twice, and leave the parcel with a neighbour. ".repeat(6);

/**
 * Each key becomes the label of its row. The values are functions, so that every run, for each
 * layout and both editable states, gets new controls. An entry with two controls puts both beside
 * one label, and each of them is checked.
 */
const VALUES: Record<string, () => Control[]> = {
  "a text": () => [new Text({ text: "Ada" })],
  "several lines": () => [new Text({ text: LONG_TEXT })],
  "a link": () => [new Link({ text: LONG_TEXT, wrapping: true })],
  "a status": () => [new ObjectStatus({ text: "Paid" })],
  "a long word with an icon": () => [new ObjectStatus({ icon: "qel-icon://cart", text: "paid".repeat(60) })],
  "a price": () => [new ObjectNumber({ number: "12", unit: "EUR" })],
  "an object": () => [new ObjectIdentifier({ title: "Order", text: "4711" })],
  "texts in a box": () => [new VBox({ items: [new Text({ text: "Ada" }), new Text({ text: "Lindgren" })] })],
  "fields in a box": () => [new VBox({ items: [new Input(), new Input()] })],
  "a field": () => [new Input()],
  "a field and its unit": () => [new Input(), new Text({ text: "kg" })],
  "a text area": () => [new TextArea({ value: "a", rows: 4 })],
  "a check box": () => [new CheckBox({ text: "Yes" })],
  "a consent": () => [new CheckBox({ text: LONG_TEXT })],
  "a bare mark": () => [new CheckBox({ selected: true })],
  "a choice": () => [new RadioButton({ text: LONG_TEXT })],
  "a select": () => [new Select({})],
  "a switch": () => [new Switch()],
  "a rating": () => [new RatingIndicator()],
  "a progress": () => [new ProgressIndicator({ displayValue: "4 of 5" })],
};

/** The middle of the first line that a node shows, or of the node itself if it shows no text. */
function firstLine(node: HTMLElement): number {
  // What is typed into an input is not a text node, so the middle of its box stands for its line.
  // The selector passes over check boxes and radio buttons, whose inputs have another type; their
  // text is measured instead.
  const field = node.querySelector<HTMLElement>("input:not([type]), input[type=text]");
  const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (!field && texts.nextNode()) {
    range.selectNodeContents(texts.currentNode);
    // A range has one rectangle per line that its text fills, so the first belongs to the first
    // line. Text that is not displayed has none, and a rectangle up to 1px wide shows nothing
    // readable; both send the loop on to the next text node.
    const [line] = range.getClientRects();
    if (line?.width > 1) return line.top + line.height / 2;
  }
  // The middle of a text area with four rows lies far below its first line. A point 1.5 times the
  // root font size below the top is taken instead: 24px if that size is 16px.
  const area = node.querySelector("textarea");
  const { top, height } = (field ?? node).getBoundingClientRect();
  return area ? top + parseFloat(getComputedStyle(document.documentElement).fontSize) * 1.5 : top + height / 2;
}

/**
 * Classes rather than instances, so that each test can create a layout for its own form.
 */
const LAYOUTS: (new () => FormLayout)[] = [ResponsiveLayout, ResponsiveGridLayout, GridLayout];

describe.each(LAYOUTS)("in the layout %#", (Layout) => {
  it.each([true, false])("the first line of every value is level with its label (editable: %s)", (editable) => {
    const rows = Object.entries(VALUES).map(([label, fields]) => row(label, ...fields()));
    render(formOf(new Layout(), section(rows)).setEditable(editable), "width: 1000px");
    for (const element of rows) {
      const label = element.getLabelControl()!;
      const line = firstLine(label.getDomRef()!);
      for (const field of element.getFields()) {
        // Less than 3px of difference in either direction counts as level. The label's id is the
        // message of a failure, since one test goes through all rows.
        expect(Math.abs(firstLine(field.getDomRef()!) - line), label.getId()).toBeLessThan(3);
      }
    }
  });

  it("stretches fields, but nothing that has a size of its own", () => {
    const widths = (controls: Control[]) => controls.map((control) => Math.round(boxOf(control).width));
    const make = () => [
      new Image({ src: picture(), width: "40px" }),
      new Image({ src: picture(205, 64, 64) }),
      new Icon({ src: "qel-icon://cart" }),
      new RatingIndicator(),
      new Switch(),
      new Button({ text: "Save" }),
      new Link({ text: "More" }),
    ];
    // The first set is rendered outside any form and gives the natural widths. The second, made in
    // the same way, has to keep them within the form. The last three controls are the ones that
    // should stretch.
    const [alone, inForm, fields] = [make(), make(), [new Input(), new TextArea(), new Select({})]];
    const form = formOf(new Layout(), section([...inForm, ...fields].map((each) => row("L", each))));
    render(form, "width: 500px");
    for (const control of alone) render(control);
    expect(widths(inForm)).toEqual(widths(alone));
    // A set drops duplicates, so a size of 1 means that all three fields have the same rounded
    // width.
    expect(new Set(widths(fields)).size).toBe(1);
  });

  it("begins the mark of a choice where the fields do, and stretches no choice", () => {
    const [box, field] = [new CheckBox({ text: "Yes" }), new Input()];
    render(formOf(new Layout(), section([row("Sure", box), row("Name", field)])), "width: 500px");
    // The mark is measured by its own node, because the box of the whole control could begin
    // elsewhere. The left edges must match exactly.
    expect(boxOf(box.getDomRef("CbBg")!).left).toBe(boxOf(field).left);
    expect(boxOf(box).width).toBeLessThan(70);
  });

  it.each<[string, () => Control[]]>([
    ["texts", () => [new Text({ text: "Main Street" }), new Text({ text: "12a" })]],
    ["marks", () => ["In stock", "Used", "Model year 2026"].map((text) => new CheckBox({ text }))],
    ["actions", () => [new Button({ text: "Log in" }), new Link({ text: "Lost password?" })]],
    ["a span", () => [new Text({ text: "from" }), new Input(), new Text({ text: "to" }), new Input()]],
  ])("leaves no gap between %s, and cuts none", (_, make) => {
    const fields = make();
    render(formOf(new Layout(), section([row("L", ...fields)])), "width: 700px");
    const boxes = fields.map(boxOf);
    // As `slice(1)` drops the first box, `boxes[index]` is the left neighbour of the current one.
    // A field that starts at 110 after one that ends at 100 gives 10, which passes. A field that
    // wrapped to the start of the next line would give a negative gap and fail the lower limit.
    const gaps = boxes.slice(1).map(({ left }, index) => left - boxes[index].right);
    expect(Math.max(...gaps)).toBeLessThan(20);
    expect(Math.min(...gaps)).toBeGreaterThan(4);
    // Content that is cut off makes `scrollWidth` larger than the box. It is a whole number while
    // the box may have a fractional width, hence the extra pixel.
    for (const field of fields) expect(field.getDomRef()!.scrollWidth).toBeLessThanOrEqual(boxOf(field).width + 1);
  });

  it("begins an amount where the other values do", () => {
    const [text, amount] = [new Text({ text: "Ada" }), new Currency({ value: 4.5, currency: "EUR" })];
    render(formOf(new Layout(), section([row("Name", text), row("Price", amount)])), "width: 800px");
    // Compares the first span inside the amount, not its root, with the left edge of the text in
    // the other row.
    expect(boxOf(amount.$().find("span")[0]).left - boxOf(text).left).toBeLessThan(8);
  });
});
