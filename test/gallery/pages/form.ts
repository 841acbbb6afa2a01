/*
 * Shows forms in two ways of building them. Simple forms take a flat list of titles, labels and
 * fields, and name their layout; full forms are put together from containers and elements, and
 * receive a layout object. The same customer and the same order recur under different layouts, so
 * the scenes can be compared.
 */
import Title from "../../../src/core/items/Title";
import type { SimpleFormLayout } from "../../../src/layout/enums";
import Form from "../../../src/layout/form/Form";
import FormContainer from "../../../src/layout/form/FormContainer";
import FormElement from "../../../src/layout/form/FormElement";
import FormLayout from "../../../src/layout/form/FormLayout";
import ResponsiveGridLayout from "../../../src/layout/form/responsive/ResponsiveGridLayout";
import SimpleForm from "../../../src/layout/form/simple/SimpleForm";
import Input from "../../../src/m/input/Input";
import Label from "../../../src/m/text/Label";
import Text from "../../../src/m/text/Text";
import type { GalleryPage } from "../scenes";

/**
 * Returns a label followed by one input per value: row("Name", "Ada", "Lindgren") gives three
 * controls, to be spread into the content.
 */
const row = (text: string, ...values: string[]) => [
  new Label({ text }),
  ...values.map((value) => new Input({ value })),
];

/**
 * The order of the content is its structure: a title opens a group, and a label opens a row that
 * takes the fields after it. Two groups fit side by side unless the caller passes 1.
 */
const address = (layout: SimpleFormLayout, maxContainerCols = 2) =>
  new SimpleForm({
    layout,
    maxContainerCols,
    editable: true,
    title: new Title({ text: "Customer" }),
    content: [
      new Title({ text: "Person" }),
      ...row("Name", "Ada", "Lindgren"),
      ...row("Phone", "555 0134"),
      new Title({ text: "Address" }),
      ...row("Street", "Harbour Lane 12"),
      ...row("Town", "40213", "Eastwick"),
    ],
  });

/**
 * Each entry becomes one row, with its key as label and its value as text. Rows keep the order
 * they are written in, as long as no key looks like a whole number, since JavaScript puts those
 * first.
 */
function section(title: string, expanded: boolean, rows: Record<string, string>): FormContainer {
  const elementOf = ([label, text]: string[]) => new FormElement({ label, fields: [new Text({ text })] });
  return new FormContainer({ title, expandable: true, expanded, formElements: Object.entries(rows).map(elementOf) });
}

/**
 * Needs a new layout object for each form. The last section starts collapsed, so both states of
 * the expander are in view.
 */
const order = (layout: FormLayout) =>
  new Form({
    layout,
    title: new Title({ text: "Order 4711", icon: "qel-icon://cart", level: "H3", emphasized: true }),
    formContainers: [
      section("Delivery", true, {
        Carrier: "Night freight",
        Note: "Ring twice, and leave the parcel with a neighbour",
      }),
      section("Payment", true, { Method: "Invoice", Due: "In 30 days" }),
      section("History", false, { Placed: "Yesterday" }),
    ],
  });

export default {
  "Responsive layout": () => address("ResponsiveLayout"),
  "Responsive grid layout": () => address("ResponsiveGridLayout"),
  "Grid layout": () => address("GridLayout", 1),
  "Grid layout, in halves": () =>
    new SimpleForm({
      layout: "GridLayout",
      editable: true,
      content: [
        new Title({ text: "Parcel" }),
        ...row("Items", "3"),
        ...row("Kilos", "4.5"),
        new Title({ text: "Shelf" }),
        ...row("Aisle", "12"),
        ...row("Bay", "C"),
      ],
    }),
  "For reading, with expanders": () => order(new ResponsiveGridLayout({ breakpointL: 800 })),
  "Plain layout": () => order(new FormLayout()),
} satisfies GalleryPage;
