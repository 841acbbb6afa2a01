/*
 * Renders forms into the page and checks both responsive layouts by what the DOM shows: class
 * names for the spans of the grid layout, measured boxes for the flow layout. The tests build a
 * form from the fixtures, render it, often at a given width, then change the form or the width of
 * its parent and look again. Several expectations poll, because a new width is followed
 * asynchronously. The last test runs the same list of container changes against both layouts and
 * counts the renderings.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { boxOf } from "../../../../test/support/input";
import { flush, logged, owned, render } from "../../../../test/support/stage";
import type Control from "../../../core/Control";
import DatePicker from "../../../m/datePicker/DatePicker";
import Label from "../../../m/text/Label";
import ResponsiveFlowLayoutData from "../../flow/ResponsiveFlowLayoutData";
import GridData from "../../grid/GridData";
import { field, formOf, row, section } from "../fixtures/forms";
import type FormElement from "../FormElement";
import ResponsiveGridLayout from "./ResponsiveGridLayout";
import ResponsiveLayout from "./ResponsiveLayout";

const plain = () => row("L", field());
const span = (text: string) => new GridData({ span: text });

/** The spans of a grid's cells, with "|" for a line break. */
function spansIn(grid: Control): string[] {
  // Each child of the grid's root element is a cell. The pattern takes what follows "Span" in a
  // class name, such as L4, and a class for a break in any range yields the bar.
  return [...grid.getDomRef()!.children].map(({ className }) => {
    const spans = [...className.matchAll(/Span(\w+)/g)].map(([, part]) => part).join(" ");
    return className.includes("Break") ? `|${spans}` : spans;
  });
}

describe("the responsive grid layout", () => {
  // In the first case the label leaves 8 columns at L for three fields: 2 each, with the remainder
  // of 2 going to the first, hence 4, 2, 2. At M, 10 columns give 4, 3, 3. In the third case the
  // field's own L3 leaves 12 - 4 - 3 = 5 at L; it sets nothing for M, so the other field gets all
  // 10 there.
  it.each<[object, () => FormElement, string[]]>([
    [{}, () => row("L", field(), field(), field()), ["|L4 M2 S12", "L4 M4 S12", "L2 M3 S12", "L2 M3 S12"]],
    [{}, () => row(undefined, field(), field()), ["|L6 M6 S12", "L6 M6 S12"]],
    [{}, () => row("L", field(span("L3")), field()), ["|L4 M2 S12", "L3 M6 S12", "L5 M10 S12"]],
    [{}, () => row(new Label({ layoutData: span("L3 M3 S12") }), field()), ["L3 M3 S12", "L9 M9 S12"]],
    [{ columnsM: 2, labelSpanS: 6, emptySpanL: 1 }, plain, ["|L4 M4 S6", "L7 M8 S6"]],
    [{ columnsL: 1, columnsM: 0, emptySpanM: 12 }, plain, ["|L2 M2 S12", "L10 M1 S12"]],
  ])("derives the spans (%#)", (settings, element, expected) => {
    const layout = new ResponsiveGridLayout(settings);
    const container = section([element()]);
    // The second container gives the first a neighbour, so the label takes labelSpanL at L. With
    // columnsL at 1 it takes labelSpanM instead, the L2 of the last case. There, 12 empty columns
    // at M leave 12 - 12 - 2 = -2 for the field, which is raised to 1.
    render(formOf(layout, container, section([plain()])));
    expect(spansIn(layout.mContainers[container.getId()][1])).toEqual(expected);
  });

  // The default breakpointM is 600, and texts of double size are expected to double it. The large
  // breakpoint must grow too: 1201 px is above 1024 and still has to count as the medium range.
  it.each([
    [1, 600, "100%"],
    [2, 600, "100%"],
    [2, 1200, "200%"],
  ])(
    "takes the range of %i containers from the form's width, up to %i px with texts of %s",
    async (count, limit, size) => {
      document.documentElement.style.fontSize = size;
      // Restores the text size even if the test fails, since the root element is shared with the
      // tests that follow.
      onTestFinished(() => document.documentElement.removeAttribute("style"));
      const containers = Array.from({ length: count }, () => section([plain()], { title: "T" }));
      const form = render(formOf(new ResponsiveGridLayout(), ...containers), `width: ${limit + 1}px`);
      const gridsIn = (range: string) => form.$().find(`.qelUiFormResGridCont.qelUiRespGridMedia-Std-${range}`).length;
      expect(gridsIn("Tablet")).toBe(count);
      // Narrows the form by a single pixel. A grid that went by its own width, less any padding
      // around it, would change range at another point.
      form.$().parent().width(limit);
      await expect.poll(() => gridsIn("Phone")).toBe(count);
    },
  );

  it("renders only the container's grid for a field's layout data", () => {
    const input = field();
    const layout = new ResponsiveGridLayout();
    const container = section([row("L", input)]);
    render(formOf(layout, container));
    // The root node is kept for comparison: a new rendering of the whole layout would replace it.
    const root = layout.getDomRef();
    input.setLayoutData(span("L1 M1 S1"));
    flush();
    // The only container has no neighbour, so its label takes labelSpanM, 2 columns, at L as well.
    expect(spansIn(layout.mContainers[container.getId()][1])).toEqual(["|L2 M2 S12", "L1 M1 S1"]);
    expect(layout.getDomRef()).toBe(root);
  });
});

it("puts the fields of the responsive layout below each other where a line would cut their dates", () => {
  // Tells whether the second date picker starts at or below the bottom edge of the first.
  const isBelowAt = (width: number) => {
    const fields = [new DatePicker(), new DatePicker()];
    render(formOf(new ResponsiveLayout(), section([row("L", ...fields)])), `width: ${width}px`);
    const [first, second] = fields.map(boxOf);
    return second.top >= first.bottom;
  };
  expect([280, 380].map(isBelowAt)).toEqual([true, false]);
});

it("shares a row of the responsive layout by weight, and puts the fields below a label that lacks room", async () => {
  const data = new ResponsiveFlowLayoutData();
  const label = new Label({ text: "L", layoutData: new ResponsiveFlowLayoutData({ minWidth: 200 }) });
  const [first, second] = [field(data), field()];
  const form = render(formOf(new ResponsiveLayout(), section([row(label, first, second)])), "width: 1200px");
  // The weight changes after rendering, so the layout must follow the data. The other field has
  // none, which makes the expected ratio 3 to 1; a precision of 0 allows a deviation of less than
  // 0.5.
  data.setWeight(3);
  expect(boxOf(first).width / boxOf(second).width).toBeCloseTo(3, 0);
  expect(boxOf(label).right).toBeLessThan(boxOf(first).left);

  // The label asks for at least 200 px and gives up its place in the line at this width, while the
  // two fields still share one.
  form.$().parent().width(500);
  await expect.poll(() => boxOf(label).bottom <= boxOf(first).top).toBe(true);
  await expect.poll(() => boxOf(first).top - boxOf(second).top).toBe(0);
});

it.each([undefined, "T"])("the responsive layout leaves room for the fields of each container (title: %s)", (title) => {
  const fields = [field(), field()];
  const containers = fields.map((each) => section([row("L", each)], { title }));
  const form = render(formOf(new ResponsiveLayout(), ...containers), "width: 400px");
  for (const each of fields) expect(boxOf(each).width).toBeGreaterThan(170);
  // Equal left edges show that the containers stand one below the other at 400 px.
  expect(boxOf(fields[0]).left).toBe(boxOf(fields[1]).left);

  form.$().parent().width(250);
  for (const each of fields) expect(boxOf(each).right).toBeLessThan(boxOf(form).right);
});

it("the responsive layout gives each element a row, and puts the labels above the fields on a phone", async () => {
  // This field brings flow data of its own, so one row mixes given and default layout data.
  const arranged = field(new ResponsiveFlowLayoutData({ weight: 1 }));
  const elements = [row("L", field()), row("L", field(), field()), row("L", field(), arranged)];
  const form = render(formOf(new ResponsiveLayout(), section(elements)), "width: 1000px");
  // Measures anew at each call and returns the label and first field of each row, so the poll
  // below sees current positions.
  const boxes = () => elements.map((element) => [element.getLabelControl(), element.getFields()[0]].map(boxOf));
  const [[, first], [label, second]] = boxes();
  // The first fields of two rows line up, the label stands to the left of its field, and the
  // second row starts below the first.
  expect([first.left, label.right < second.left, first.bottom <= second.top]).toEqual([second.left, true, true]);
  form.$().parent().width(360);
  await expect.poll(() => boxes().every(([above, below]) => above.bottom <= below.top)).toBe(true);
});

it("the responsive grid layout shows all of a long label", () => {
  // The first text can wrap at its spaces, the second is one long word. At 700 px the medium range
  // gives the label 2 of 12 columns, well under 120 px.
  const labels = ["Contact for questions on delivery", "Versandkostenberechnung"].map((text) => new Label({ text }));
  render(formOf(new ResponsiveGridLayout(), section(labels.map((label) => row(label, field())))), "width: 700px");
  // scrollWidth is a whole number while the box may have a fractional width, hence the tolerance
  // of one pixel.
  for (const label of labels) expect(label.getDomRef()!.scrollWidth).toBeLessThan(boxOf(label).width + 1);
});

const LAYOUTS: (new () => ResponsiveLayout | ResponsiveGridLayout)[] = [ResponsiveLayout, ResponsiveGridLayout];

it.each(LAYOUTS)("follows its containers, in one rendering each (%#)", (Layout) => {
  const errors = logged("error");
  // Each label text names its container, so the text of the form shows which containers are
  // visible and in which order.
  const [a, b, c] = ["a", "b", "c"].map((label) => section([row(label, field())]));
  const layout = new Layout();
  const form = render(formOf(owned(layout), a));
  const rendering = vi.fn();
  // Added after the first rendering, so that one is not counted.
  layout.addDelegate({ onAfterRendering: rendering });

  const changes: [() => unknown, string][] = [
    [() => form.addFormContainer(b).addFormContainer(c), "abc"],
    [() => b.setTitle("B"), "aBbc"],
    [() => form.addFormContainer(a), "Bbca"],
    [() => [c.destroy(), a.setVisible(false)], "Bb"],
    [() => b.setTitle(null), "b"],
    [() => a.setVisible(true), "ba"],
  ];
  // Several steps combine two changes, such as destroying one container and hiding another, and
  // must still lead to a single rendering.
  for (const [change, text] of changes) {
    change();
    flush();
    expect(form.$().text()).toBe(text);
  }
  expect(rendering).toHaveBeenCalledTimes(changes.length);
  // The destroyed container must leave no entry behind, while a and b keep theirs.
  expect(Object.keys(layout.mContainers)).toHaveLength(2);

  // The new layout takes over containers that the former one has shown. It must show the same text
  // and log no error.
  form.setLayout(new Layout());
  flush();
  expect([form.$().text(), errors]).toEqual(["ba", []]);
});
