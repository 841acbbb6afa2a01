/*
 * Renders forms into a real page and checks labels, headings, warnings, moved containers and
 * keyboard navigation. A test usually renders, changes something, and calls `flush` before it
 * reads the page, since changes reach the DOM only with the next rendering. Suites built on
 * `LAYOUTS` repeat the same expectations for each layout, so a change to the base layout is tested
 * in the derived ones too. The form helper is shared between tests, so a test that changes it has
 * to set it back.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click, keys } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import Title from "../../core/items/Title";
import { getObject } from "../../kit/objects";
import Input from "../../m/input/Input";
import Label from "../../m/text/Label";
import JSONModel from "../../model/json/JSONModel";
import { field, formOf, row, section } from "./fixtures/forms";
import Form from "./Form";
import { type FormHelper, getFormHelper } from "./formHelper";
import FormLayout from "./FormLayout";
import ResponsiveGridLayout from "./responsive/ResponsiveGridLayout";
import ResponsiveLayout from "./responsive/ResponsiveLayout";
import GridLayout from "./table/GridLayout";

/**
 * The keys become part of the test names.
 */
const LAYOUTS: Record<string, new () => FormLayout> = {
  FormLayout,
  GridLayout,
  ResponsiveLayout,
  ResponsiveGridLayout,
};

/**
 * An input's focus node has the control's id plus `-inner`; without that suffix the result can be
 * compared with control ids. Ids of expanders stay as they are.
 */
const focusedId = () => document.activeElement?.id.replace("-inner", "");

describe("a form element", () => {
  it("keeps one label for texts, points it at the first field, and names every field by it", () => {
    const [first, second] = [field(), field()];
    const element = row("First", second);
    const label = element.getLabelControl()!;
    // The new first field goes in before a field that the label already points at, so the label
    // has to move from `second` to `first`.
    render(formOf(new FormLayout(), section([element.setLabel("Name").insertField(first, 0)])));
    expect(element.getLabelControl()).toBe(label);
    expect(label.$().attr("for")).toBe(first.getIdForLabel());
    expect(second.$("inner").attr("aria-labelledby")).toBe(label.getId());

    first.destroy();
    flush();
    expect(label.$().attr("for")).toBe(second.getIdForLabel());
    element.setLabel(new Label());
    expect(label.bIsDestroyed).toBe(true);
  });

  it("makes its label required by any field, for as long as it is its label", () => {
    const label = owned(new Label());
    // Only the second field is required, so looking at the first alone would not do.
    const element = owned(row(label, field(), Object.assign(field(), { getRequired: () => true })));
    expect(label.isRequired()).toBe(true);
    // Setting a text releases the given label, which gets its own `isRequired` back and no longer
    // points at a field.
    element.setLabel("Other");
    expect([label.isRequired(), label.getLabelForRendering()]).toEqual([false, ""]);
  });

  it("adopts the fields that a binding makes", () => {
    const model = new JSONModel({ names: ["a", "b"] });
    const element = row("Names").bindAggregation("fields", "/names", new Input({ value: "{}", width: "10px" }));
    render(formOf(new GridLayout(), section([element])).setModel(model));
    // Replaces two fields by three. The template's width of 10px must give way to 100% in the new
    // ones as well.
    model.setData({ names: ["c", "d", "e"] });
    flush();
    expect(element.getFields().map((each) => each.getDomRef()?.style.width)).toEqual(["100%", "100%", "100%"]);
    expect(element.getLabelControl()?.$().attr("for")).toBe(element.getFields()[0].getIdForLabel());
  });
});

it("writes titles as headings that name the form and its containers", () => {
  const title = new Title({ text: "a\nb", level: "H2", emphasized: true, icon: "qel-icon://add" });
  const container = section([], { title });
  const form = render(formOf(new FormLayout(), container).setTitle("Form"));
  expect(form.getDomRef("-title")?.tagName).toBe("H4");
  expect(form.$().attr("aria-labelledby")).toBe(`${form.getId()}--title`);
  expect(container.$().attr("aria-labelledby")).toBe(title.getId());
  // The selector finds a `br` only after the icon, which shows both the order and that the line
  // break in the text was kept.
  expect(title.$().is("h2.qelUiFormTitleH2.qelUiFormTitleEmph:has([id$=-ico] ~ br)")).toBe(true);
});

it("warns of a missing layout and of an expander without a title", () => {
  const warnings = logged("warning");
  const form = render(new Form("bare", { formContainers: [section([], { expandable: true })] }));
  form.setLayout(new GridLayout());
  flush();
  // Comparing the whole list also shows that the second rendering repeats neither warning.
  expect(warnings).toEqual(['Form "bare" - Layout missing!', "Expander only displayed if title is set"]);
});

it.each(Object.entries(LAYOUTS))("%s takes a container over from a form that is rendered later", (_, Layout) => {
  const errors = logged("error");
  const [a, b, c] = ["a", "b", "c"].map((label) => section([row(label, field())], { title: label.toUpperCase() }));
  const [source, target] = [render(formOf(new Layout(), a, b)), render(formOf(new Layout(), c))];
  // Puts the target in line for rendering before the move changes the source, which gives the
  // order that the test's name describes.
  target.invalidate();
  target.addFormContainer(a);
  flush();
  expect([source.$().text(), target.$().text(), errors]).toEqual(["Bb", "CcAa", []]);
});

it("mirrors the arrow keys in a right-to-left page", async () => {
  // Text direction belongs to the whole page, so the test boots a frame of its own. Classes and
  // helper must come from that frame, and the flag set there does not reach the other tests.
  const { core, load, window: view } = await bootFrame({ config: { libs: "qel.m,qel.ui.layout", rtl: "true" } });
  const fields = ["a", "b"].map((id) => new (load("qel/m/Input"))(id));
  const formElements = [new (load("qel/ui/layout/form/FormElement"))({ fields })];
  const formContainers = [new (load("qel/ui/layout/form/FormContainer"))({ formElements })];
  const layout = new (load("qel/ui/layout/form/FormLayout"))();
  new (load("qel/ui/layout/form/Form"))({ layout, formContainers }).placeAt("content");
  core.applyChanges();
  getObject<FormHelper>("qel.ui.layout.form.FormHelper", undefined, view)!.bArrowKeySupport = true;

  fields[0].focus();
  // From right to left, the next field lies to the left, so this arrow moves forward from `a` to
  // `b`.
  await keys("{ArrowLeft}");
  expect(view.document.activeElement).toBe(fields[1].getFocusDomRef());
  await keys("{ArrowRight}");
  expect(view.document.activeElement).toBe(fields[0].getFocusDomRef());
});

describe.each(Object.entries(LAYOUTS))("the keys in %s", (_, Layout) => {
  function threeSections() {
    const input = (id: string) => new Input(id, { enabled: id !== "off" });
    const containers = [
      [
        ["a", "b"],
        ["off", "c"],
      ],
      [["d"]],
      [["e", "f"]],
    ].map((rows) =>
      section(
        rows.map((ids) => row("Label", ...ids.map(input))),
        { title: "Title", expandable: true },
      ),
    );
    // The inputs around the form give F6 a place to enter from and one to leave to.
    render(input("before"));
    const form = render(formOf(new Layout(), ...containers), "width: 700px");
    render(input("after"));
    document.getElementById("before-inner")!.focus();
    return { form, containers };
  }

  async function stopsOf(...presses: string[]) {
    const stops = [];
    for (const press of presses) {
      await keys(press);
      stops.push(focusedId());
    }
    return stops.join(" ");
  }

  it("go from container to container by F6, past one that is collapsed", async () => {
    const { form, containers } = threeSections();
    const back = "{Shift>}{F6}{/Shift}";
    // Going back enters the last container at its first field, hence `e` and not `f`.
    expect(await stopsOf("{F6}", "{F6}", "{F6}", "{F6}", back, back)).toBe("a d e after e d");

    const rendering = vi.fn();
    form.addDelegate({ onAfterRendering: rendering });
    await keys("{NumpadSubtract}");
    // The focus moves to the expander in a delayed call, after the container has been hidden, so
    // the test has to poll.
    await expect.poll(focusedId).toBe(`${containers[1].getId()}--Exp`);
    expect(containers[1]._oExpandButton?.getTooltip()).toBe("Expand");
    document.getElementById("a-inner")!.focus();
    // A collapsed container offers no field, so F6 goes from `a` past `d` to `e`, and back the
    // same way.
    expect(await stopsOf("{F6}", back)).toBe("e a");

    await click(containers[1]._oExpandButton);
    flush();
    expect(document.getElementById("d")?.checkVisibility()).toBe(true);
    // Collapsing and expanding only switch `display`; the `flush` above would have run a rendering
    // that was still due.
    expect(rendering).not.toHaveBeenCalled();
  });

  it("open a container again that they have collapsed", async () => {
    const [container] = threeSections().containers;
    await keys("{F6}{NumpadSubtract}");
    await expect.poll(focusedId).toBe(`${container.getId()}--Exp`);
    // This key works only because the focus was caught by the expander, which still belongs to the
    // container.
    await keys("{NumpadAdd}");
    await expect.poll(() => document.getElementById("a")?.checkVisibility()).toBe(true);
    expect(await stopsOf("{Tab}")).toBe("a");
  });

  it("go from field to field by the arrows only if the helper says so", async () => {
    threeSections();
    // Without arrow key support the second press leaves the focus on `a`.
    expect(await stopsOf("{F6}", "{ArrowRight}")).toBe("a a");
    getFormHelper().bArrowKeySupport = true;
    onTestFinished(() => void (getFormHelper().bArrowKeySupport = false));
    const [right, left] = ["{ArrowRight}", "{ArrowLeft}"];
    // Right goes `a`, `b`, then `c`, past the disabled `off`. Down finds no further row and enters
    // the next container at `d`; Up returns to the last field before it, `c`. Left skips `off`
    // again to `b`, and End and Home stay within the container: `c`, `a`.
    expect(await stopsOf(right, right, "{ArrowDown}", "{ArrowUp}", left, "{End}", "{Home}")).toBe("b c d c b c a");
    // With Control, the keys span the whole form. Right on the last field `f` finds no target, so
    // the focus stays.
    expect(await stopsOf("{Control>}{End}{/Control}", right, "{Control>}{Home}{/Control}")).toBe("f f a");
  });
});
