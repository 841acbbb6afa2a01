/*
 * Checks how the flat content of a simple form turns into the containers and elements of its inner
 * form, and what layout data, focus and page come of it. The structural tests name their items in
 * a string, from which formWith() builds the form, and structureOf() writes the result back as a
 * string. Tests that depend on measuring wait with shown() or a poll, because the form shows
 * itself and reacts to its width only some time after it is rendered.
 */
import { expect, it } from "vitest";
import { keys } from "../../../../test/support/input";
import { flush, logged, owned, render } from "../../../../test/support/stage";
import type Element from "../../../core/Element";
import Title from "../../../core/items/Title";
import VariantLayoutData from "../../../core/items/VariantLayoutData";
import { getCore } from "../../../kit/core";
import Input from "../../../m/input/Input";
import Label from "../../../m/text/Label";
import JSONModel from "../../../model/json/JSONModel";
import ResponsiveFlowLayoutData from "../../flow/ResponsiveFlowLayoutData";
import GridData from "../../grid/GridData";
import { flowDataOf } from "../../shared/layoutData";
import SimpleForm from "./SimpleForm";

const KINDS: Record<string, new (id: string) => Element> = { T: Title, L: Label, F: Input };

/** "T1" is a title, "L1" a label and "F1" a field; the name is also the id. */
const item = (id: string) => new KINDS[id[0]](id);
const formWith = (ids: string) => owned(new SimpleForm({ content: ids.split(" ").map(item) }));
/**
 * The cast is loose: labels and titles are fetched with it too.
 */
const input = (id: string) => getCore().byId<Input>(id)!;
const shown = (form: SimpleForm) => expect.poll(() => form.$().css("visibility")).toBe("visible");

/** Containers are parted by "|", and elements stand in brackets. Checks that this reads like the content. */
function structureOf(form: SimpleForm): string {
  // A missing title or label is null and leaves no gap in the list.
  const ids = (items: unknown[]) => items.flatMap((each) => (each as Element | null)?.getId() ?? []);
  const containers = form
    ._getForm()
    .getFormContainers()
    .map((container) => {
      const rows = container.getFormElements().map((row) => `[${ids([row.getLabel(), ...row.getFields()]).join(" ")}]`);
      return [...ids([container.getTitle()]), ...rows].join(" ");
    });
  // Picks the ids out from between the brackets and bars. They must match getContent() in order,
  // so a field that is lost, doubled or misplaced in either view fails here. An empty form has no
  // match, hence the empty list.
  expect(containers.join(" ").match(/[\w-]+/g) ?? []).toEqual(ids(form.getContent()));
  return containers.join(" | ");
}

// Each row gives the content, the new item, the index and the expected structure. The indexes 9
// and -5 lie outside the content and count as its end and its start.
it.each([
  ["T1 T2 L1 F1", "F0", 9, "T1 | T2 [L1 F1 F0]"],
  ["L1 F1", "T0", 0, "T0 [L1 F1]"],
  ["T1 F1", "T0", 0, "T0 | T1 [F1]"],
  ["L1 F1 L2 F2", "T0", 2, "[L1 F1] | T0 [L2 F2]"],
  ["L1 F1 F2 L2", "T0", 2, "[L1 F1] | T0 [F2] [L2]"],
  ["T1 F1 L2", "T0", 1, "T1 | T0 [F1] [L2]"],
  ["T1 F1", "L0", -5, "[L0] | T1 [F1]"],
  ["L1 F1", "L0", 0, "[L0] [L1 F1]"],
  ["F1 F2", "L0", 0, "[L0 F1 F2]"],
  ["L1 F1 F2", "L0", 2, "[L1 F1] [L0 F2]"],
  ["L1 T1", "F0", 1, "[L1 F0] | T1"],
  ["T1 L1", "F0", 1, "T1 [F0] [L1]"],
  ["L1 L2", "F0", 1, "[L1 F0] [L2]"],
  ["L1 F1", "F0", 1, "[L1 F0 F1]"],
])("inserts into %s: %s at %i", (content, id, index, expected) => {
  logged("warning");
  expect(structureOf(formWith(content).insertContent(item(id), index))).toBe(expected);
});

it.each([
  ["T1 L1 F1 T2 F2 L3 F3", "T2", "T1 [L1 F1 F2] [L3 F3]"],
  ["T1 T2 F2", "T2", "T1 [F2]"],
  ["T1 F1", "T1", "[F1]"],
  ["L1 F1 L2 F2", "L2", "[L1 F1 F2]"],
  ["L1 F1", "L1", "[F1]"],
  ["L1 F1", "F1", "[L1]"],
  ["F1 L2", "F1", "[L2]"],
])("removes from %s: %s", (content, id, expected) => {
  const form = formWith(content);
  const removed = owned(form.removeContent(id)!);
  expect(structureOf(form)).toBe(expected);
  // An item leaves without a parent and without the layout data that it had in the form.
  expect([removed.getParent(), removed.getLayoutData()]).toEqual([undefined, null]);
});

it("refuses what it cannot take, and still notices changes from outside", () => {
  const warnings = logged("warning");
  const form = formWith("L1 F1 L2 F2");
  expect(() => form.addContent(null)).toThrow("is not valid for aggregation");
  expect(form.removeContent(7)).toBeNull();
  expect(warnings).toEqual(["Element.removeAggregation called with invalid index: Items, 7"]);

  // Goes past the simple form and changes an element of the inner form directly. The content has
  // to list F0 all the same, which structureOf() checks.
  form._getForm().getFormContainers()[0].getFormElements()[0].addField(new Input("F0"));
  expect(structureOf(form)).toBe("[L1 F1 F0] [L2 F2]");
  input("L2").destroy();
  expect(structureOf(form)).toBe("[L1 F1 F0 F2]");
  // Adding a field that the form already holds moves it to the end, and does not list it twice.
  expect(structureOf(form.addContent(input("F1")))).toBe("[L1 F0 F2 F1]");
});

it("shares the weights around the application's, also in a clone", () => {
  const form = formWith("L1 F1 F2 F3 L2 F4");
  form.addContent(new Input("F5", { layoutData: new ResponsiveFlowLayoutData({ weight: 2 }) }));
  form.addContent(new Input("F6", { layoutData: new ResponsiveFlowLayoutData({ linebreak: true }) }));
  expect(structureOf(form)).toBe("[L1 F1 F2 F3] [L2 F4 F5] [F6]");
  for (const each of [form.clone("copy"), form]) {
    const weights = render(each)
      .getContent()
      .map((control) => flowDataOf(control)?.getWeight());
    // Labels weigh 3, and the fields of a row share 5: F1 to F3 get 2, 2 and 1. F5 keeps the 2
    // that the application gave it, which leaves 3 for F4. F6 brings layout data without a weight
    // and stays at 1.
    expect(weights).toEqual([3, 2, 2, 1, 3, 3, 2, 1]);
  }
});

it("shows a row while it has a visible field", () => {
  render(formWith("L1 F1 L2"));
  // L2 has no field, so its row is not rendered at all, not even the label.
  expect([!!input("L1").getDomRef(), !!input("L2").getDomRef()]).toEqual([true, false]);
  input("F1").setVisible(false);
  flush();
  expect(input("L1").getDomRef()).toBeNull();
});

it("follows bound content, which a clone gets once", () => {
  const model = new JSONModel([{ v: "a" }]);
  const form = render(new SimpleForm({ content: { path: "/", template: owned(new Input({ value: "{v}" })) } }));
  form.setModel(model);
  model.setData([{ v: "b" }, { v: "c" }]);
  // The clone has the binding as well as the content. If it took over both, it would list four
  // fields instead of two.
  expect(
    owned(form.clone())
      .getContent()
      .map((each) => each.prop("value")),
  ).toEqual(["b", "c"]);
});

it("breaks the rows of containers by count, and by width", async () => {
  const form = render(formWith("T1 T2 T3 T4").setMinWidth(600), "width: 601px");
  const breaks = () =>
    form
      ._getForm()
      .getFormContainers()
      .map((container) => flowDataOf(container)?.getLinebreak());
  // The count alone already sets the breaks while the form is hidden: two containers fit in a row,
  // so T3 starts the second.
  expect([form.$().css("visibility"), ...breaks()]).toEqual(["hidden", false, false, true, false]);
  await shown(form);
  // 601 pixels were just above the minimal width of 600. At 600 every container after the first
  // starts a new row.
  form.$().parent().width(600);
  await expect.poll(breaks).toEqual([false, true, true, true]);
});

it("lets a field take the focus while the form is still hidden to be measured", async () => {
  const form = render(formWith("T1 L1 F1"));
  const field = form.getDomRef()!.querySelector("input")!;
  // A browser does not focus an element whose visibility is hidden, but it does focus a
  // transparent one. Opacity therefore has to count here, or the field could seem to be seen too
  // early.
  const isSeen = () => field.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  field.focus();
  expect([document.activeElement, isSeen()]).toEqual([field, false]);
  await shown(form);
  expect([document.activeElement, isSeen()]).toEqual([field, true]);
});

it("gives a lone last container of the grid layout the full width, until it has a neighbour", () => {
  const form = render(formWith("T1 T2 T3").setLayout("GridLayout"));
  const widths = () => [...form.getDomRef()!.querySelectorAll("td")].map((cell) => cell.colSpan);
  // Two containers of 8 columns and a gap of 1 make 17, which is what T3 gets as long as it is
  // alone in its row.
  expect(widths()).toEqual([8, 1, 8, 17]);
  form.addContent(item("T4"));
  flush();
  expect(widths()).toEqual([8, 1, 8, 8, 1, 8]);
});

it("heeds a column count that follows the content in the settings", () => {
  const form = render(new SimpleForm({ layout: "GridLayout", content: ["T1", "T2"].map(item), maxContainerCols: 1 }));
  // Two containers side by side would have cells that span 8 columns, so none may be left when
  // only one container fits in a row.
  expect(form.getDomRef()!.querySelector("td[colspan='8']")).toBeNull();
});

it("keeps the focus and the typed text through a rendering, and the text through every layout", async () => {
  const form = render(formWith("T1 L1 F1 T2 L2 F2 F3"), "width: 1100px");
  await shown(form);
  input("F2").focus();
  await keys("typed");
  form.setLabelSpanM(3);
  flush();
  await shown(form);
  expect(document.activeElement).toBe(input("F2").getFocusDomRef());
  expect(input("F2").$("inner").val()).toBe("typed");

  for (const kind of ["GridLayout", "ResponsiveGridLayout", "ResponsiveLayout"] as const) {
    form.setLayout(kind);
    flush();
    expect(input("F2").$("inner").val()).toBe("typed");
    // The span was set under another layout, which must not lose it: the new layout gets it when
    // it is created.
    if (kind === "ResponsiveGridLayout") expect(form._getForm().getLayout()?.prop("labelSpanM")).toBe(3);
  }
});

it("adds its own data to a field's variant data, and takes only that away again", () => {
  const gridData = new GridData({ span: "L3 M3 S3" });
  const variant = new VariantLayoutData({ multipleLayoutData: [gridData] });
  const field = owned(new Input({ layoutData: variant }));
  const form = render(formWith("L1").addContent(field));
  // The only field of the row gets the whole weight of 5, in flow data that stands beside the
  // application's grid data.
  expect(flowDataOf(field)?.getWeight()).toBe(5);

  form.setLayout("ResponsiveGridLayout");
  flush();
  gridData.setSpanS(4);
  flush();
  // The application's grid data still rules the field: L3 comes from the start, and S4 from the
  // change made after the layout was switched.
  expect(field.getDomRef()?.parentElement).toHaveClass("qelUiRespGridSpanL3", "qelUiRespGridSpanS4");
  form.setLayout("ResponsiveLayout").removeContent(field);
  expect(variant.getMultipleLayoutData()).toEqual([gridData]);
});

it.each(["ResponsiveLayout", "ResponsiveGridLayout"] as const)(
  "stacks everything when %s gets narrow",
  async (kind) => {
    const form = render(formWith("T1 L1 F1 T2 L2 F2").setLayout(kind), "width: 1200px");
    const boxOf = (id: string) => document.getElementById(id)!.getBoundingClientRect();
    // Compares facing edges, so boxes that overlap count as neither before nor above one another.
    const isBefore = (first: string, second: string) => boxOf(first).right <= boxOf(second).left;
    const isAbove = (first: string, second: string) => boxOf(first).bottom <= boxOf(second).top;
    await expect.poll(() => [isBefore("L1", "F1"), isBefore("F1", "T2")]).toEqual([true, true]);
    form.$().parent().width(320);
    await expect.poll(() => [isAbove("L1", "F1"), isAbove("F1", "T2")]).toEqual([true, true]);
  },
);

it.each([
  ["F2", "T1 [L1 F1] [L2 F3]"],
  ["L2", "T1 [L1 F1 F2 F3]"],
  ["T1", "[L1 F1] [L2 F2 F3]"],
])("forgets %s when it is destroyed without an invalidation", (id, expected) => {
  const form = render(formWith("T1 L1 F1 L2 F2 F3"));
  const dead = input(id);
  // With `true` the destruction causes no invalidation, so the form has to notice the loss by
  // other means before it next reads its content.
  dead.destroy(true);
  expect(form.removeContent(dead)).toBeNull();
  expect(structureOf(form)).toBe(expected);
});

it("gives labels their minimal width also when it is set after them", () => {
  formWith("L1 F1").setLabelMinWidth(50);
  // The width reaches the label that is already there, while the field keeps its 100.
  expect([flowDataOf(input("L1"))?.getMinWidth(), flowDataOf(input("F1"))?.getMinWidth()]).toEqual([50, 100]);
});

it("takes a field over from another simple form", () => {
  const warnings = logged("warning");
  const [from, to] = [formWith("L1 F1 F2"), formWith("L3")];
  to.addContent(input("F1"));
  // The field leaves its old form by being added to the new one. Nobody has to remove it first,
  // and no warning is logged.
  expect([structureOf(from), structureOf(to), warnings]).toEqual(["[L1 F2]", "[L3 F1]", []]);
});
