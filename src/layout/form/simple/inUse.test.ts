/*
 * Checks for three layout kinds that a simple form can change under a user who types, composes a
 * word or has scrolled. The tests render a form and wait until it is visible, since it starts
 * hidden, before they change its content, layout or model. What they compare afterwards is the
 * text, the caret, the focus, the DOM node or the position on the screen.
 */
import { describe, expect, it } from "vitest";
import { namesFired, next } from "../../../../test/support/events";
import { boxOf, click, keys } from "../../../../test/support/input";
import { flush, owned, render } from "../../../../test/support/stage";
import type Element from "../../../core/Element";
import Title from "../../../core/items/Title";
import { getCore } from "../../../kit/core";
import Dialog from "../../../m/dialog/Dialog";
import Input from "../../../m/input/Input";
import Page from "../../../m/page/Page";
import Switch from "../../../m/switch/Switch";
import Label from "../../../m/text/Label";
import JSONModel from "../../../model/json/JSONModel";
import SimpleForm from "./SimpleForm";

const LAYOUTS = ["ResponsiveLayout", "GridLayout", "ResponsiveGridLayout"] as const;

const byId = (id: string) => getCore().byId<Element>(id)!;
const row = (number: number): Element[] => [new Label(`L${number}`, { text: "Label" }), new Input(`F${number}`)];
const shown = (form: SimpleForm) => expect.poll(() => form.$().css("visibility")).toBe("visible");

describe.each(LAYOUTS)("in the %s", (layout) => {
  // Index 5 is the place right before the typed field in L1 F1 T2 L2 F2 field. A new label there
  // parts the field from F2, and a new title even takes it into another container. Without L2 the
  // field joins the element of F1, and without T2 the container before.
  const CHANGES: Record<string, (form: SimpleForm) => unknown> = {
    "a rendering": (form) => form.invalidate(),
    "a destroyed field": () => byId("F1").destroy(),
    "a field that is destroyed silently": () => byId("F1").destroy(true),
    "a destroyed label": () => byId("L2").destroy(),
    "a destroyed title": () => byId("T2").destroy(),
    "a removed label": (form) => owned(form.removeContent("L2")!),
    "a removed title": (form) => owned(form.removeContent("T2")!),
    "a new label": (form) => form.insertContent(new Label(), 5),
    "a new title": (form) => form.insertContent(new Title(), 5),
    "a hidden row": () => byId("F1").prop("visible", false),
    "another layout": (form) => form.setLayout(layout === "GridLayout" ? "ResponsiveLayout" : "GridLayout"),
  };

  it.each(Object.keys(CHANGES))("the user types on after %s", async (change) => {
    const field = new Input({ value: "{name}" });
    const content = [...row(1), new Title("T2", { text: "Title" }), ...row(2), field];
    const model = new JSONModel({ person: { name: "a" } });
    const form = render(new SimpleForm({ layout, content }).setModel(model).bindElement("/person"));
    const changes = namesFired(field, "change");
    await shown(form);
    field.focus();
    // The caret ends up between b and d, so the c typed after the change gives "abcd" only if
    // text, focus and caret have all survived.
    await keys("{End}bd{ArrowLeft}");
    CHANGES[change](form);
    flush();
    await keys("c");
    // The model still holds the old name and no change event has fired: a change of the form must
    // not commit a half typed value.
    expect([field.$("inner").val(), model.getProperty("/person/name"), changes]).toEqual(["abcd", "a", []]);
    await keys("{Enter}");
    expect(model.getProperty("/person/name")).toBe("abcd");
  });

  it.each(["page", "dialog"])("a %s stays where it is scrolled to", async (host) => {
    const toggle = new Switch({ state: "{/more}" });
    const rows = Array.from({ length: 40 }, (_, number) => row(number));
    // Puts the toggle into row 30 and the field that it reveals right below, so that the last
    // change adds a row under the toggle, not above it.
    rows.splice(30, 0, [new Label(), toggle], [new Label(), new Input("more", { visible: "{/more}" })]);
    const form = new SimpleForm({ layout, content: rows.flat() }).setModel(new JSONModel({ more: false }));
    const container = host === "page" ? new Page({ content: [form] }) : owned(new Dialog({ content: [form] }));
    if (container instanceof Dialog) await next(container.open(), "afterOpen");
    else render(container, "position: relative; height: 400px");
    await shown(form);
    toggle.getDomRef()!.scrollIntoView({ block: "center" });
    await new Promise(requestAnimationFrame);
    const { top } = boxOf(toggle);

    const changes: (() => unknown)[] = [
      () => form.invalidate(),
      () => container.invalidate(),
      () => byId("F39").destroy(),
      () => click(toggle).then(() => expect.poll(() => byId("more").getDomRef()).not.toBeNull()),
    ];
    // The changes build on each other and are compared with the one position taken before the
    // first, so that small shifts cannot add up unnoticed.
    for (const change of changes) {
      await change();
      flush();
      await shown(form);
      expect(boxOf(toggle).top).toBe(top);
    }
  });
});

it.each(LAYOUTS)(
  "a word that is composed in a bound field stays in its node while others come and go (%s)",
  async (layout) => {
    const model = new JSONModel([{ v: "a" }, { v: "b" }]);
    const content = { path: "/", template: new Input({ value: "{v}" }), templateShareable: false };
    const form = render(new SimpleForm({ layout, content }).setModel(model));
    await shown(form);
    const field = (form.getContent()[1] as Input).getFocusDomRef()!;
    const compose = (what: string) =>
      field.dispatchEvent(new CompositionEvent(`composition${what}`, { bubbles: true }));
    field.focus();
    compose("start");
    // The list is built before the first round, so getData() still gives a and b here. The field
    // of b goes from index 1 to 2 and then to 0.
    for (const data of [
      [{ v: "new" }, ...model.getData()],
      [{ v: "b" }, { v: "a" }],
    ]) {
      model.setData(data);
      flush();
      expect([form.getDomRef()!.contains(field), document.activeElement]).toEqual([true, field]);
    }
    compose("end");
    form.destroyContent();
    await expect.poll(() => field.isConnected).toBe(false);
  },
);

it.each(LAYOUTS)("the user types on in a bound field while others come and go (%s)", async (layout) => {
  const model = new JSONModel([{ v: "a" }, { v: "b" }]);
  const content = { path: "/", template: new Input({ value: "{v}" }), templateShareable: false };
  const form = render(new SimpleForm({ layout, content }).setModel(model));
  await shown(form);
  const [, field] = form.getContent() as Input[];
  field.focus();
  await keys("{End}x");
  model.setData([{ v: "new" }, ...model.getData()]);
  expect(document.activeElement).toBe(field.getFocusDomRef());
  await keys("y");
  // The copy lists b, a, new. The field has to go from the last place to the first under another
  // model, and keep the uncommitted "bxy" meanwhile.
  const copy = new JSONModel(structuredClone(model.getData()).toReversed());
  form.setModel(copy);
  expect(document.activeElement).toBe(field.getFocusDomRef());
  await keys("z{Enter}");
  expect([form.getContent().indexOf(field), copy.getData()]).toEqual([0, [{ v: "bxyz" }, { v: "a" }, { v: "new" }]]);
});
