/*
 * Puts a user to work in the children that a bound list has made, then changes, filters or
 * replaces the list, and checks that text, presses, choices and popovers stay with their entry or
 * end with it. Typing is left unfinished on purpose, so that the text exists in the field alone
 * when the data changes. Rendering is a step of its own: changes reach the bindings first and the
 * page at a flush, and several tests act in between or make two changes before it. Entries are
 * told apart by id, and the expected data shows both the entry that was meant and its neighbours.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { commands } from "vitest/browser";
import type { Answer } from "../../../test/services/odata/protocol";
import { next } from "../../../test/support/events";
import { HeldService } from "../../../test/support/heldService";
import { click, finger, keys, mouse } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Button from "../../m/button/Button";
import HBox from "../../m/flexBox/HBox";
import VBox from "../../m/flexBox/VBox";
import Input from "../../m/input/Input";
import CustomListItem from "../../m/list/items/CustomListItem";
import List from "../../m/list/List";
import P13nColumnsPanel from "../../m/p13n/columns/P13nColumnsPanel";
import { keyOf } from "../../m/p13n/columns/records";
import P13nItem from "../../m/p13n/items/P13nItem";
import Popover from "../../m/popover/Popover";
import ViewSettingsDialog from "../../m/viewSettings/ViewSettingsDialog";
import ViewSettingsFilterItem from "../../m/viewSettings/ViewSettingsFilterItem";
import ViewSettingsItem from "../../m/viewSettings/ViewSettingsItem";
import Filter from "../../model/Filter";
import JSONModel from "../../model/json/JSONModel";
import type ListBinding from "../../model/ListBinding";
import { idle, openShop } from "../../model/odata/v2/fixtures/shop";
import ODataModel from "../../model/odata/v2/ODataModel";
import StringType from "../../model/type/String";
import ValidateException from "../../model/ValidateException";
import type ManagedObject from "../ManagedObject";

type Line = { id: number; name: string };

/**
 * Each call makes new objects. An entry in later data therefore equals the one in the model
 * without being the same object, and has to be recognised by its content.
 */
const lines = () => [1, 2, 3].map((id) => ({ id, name: `line ${id}` }));
const copies = (given: Line[]) => given.map((line) => ({ ...line }));

async function typeInto(template: Control, at: number) {
  const model = new JSONModel(lines());
  const box = render(new VBox({ items: { path: "/", template: owned(template) } }).setModel(model));
  const field = () => box.$().find("input").get(at)!;
  await click(field());
  await keys("{End}half");
  return { model, box };
}

describe("text that is being typed into a bound child", () => {
  it.each<[string, (given: Line[]) => Line[]]>([
    ["an entry is added above", (given) => [{ id: 9, name: "new" }, ...given]],
    ["the order changes", (given) => given.toReversed()],
    ["the first entry goes", (given) => given.slice(1)],
    ["copies arrive", copies],
    ["copies arrive in another order", (given) => copies(given).toReversed()],
    ["somebody edits the others", (given) => given.map((line) => (line.id === 2 ? line : { ...line, name: "theirs" }))],
  ])("stays with its entry when %s", async (_, change) => {
    // The field is once the row itself and once a child inside the row, since the focus must be
    // kept for a descendant too.
    for (const template of [new Input({ value: "{name}" }), new HBox({ items: new Input({ value: "{name}" }) })]) {
      const { model } = await typeInto(template, 1);
      const changed = change(lines());
      model.setData(changed);
      // One key comes before the rendering and the others after it. Both the old state of the page
      // and the new one have to lead to the same entry.
      await keys("-");
      flush();
      await keys("way{Enter}");
      expect(model.getData()).toEqual(
        changed.map((line) => (line.id === 2 ? { ...line, name: "line 2half-way" } : line)),
      );
    }
  });

  it.each<[string, (template: CustomListItem) => Control]>([
    ["a box", (template) => new VBox({ items: { path: "/", template } })],
    ["a growing list", (template) => new List({ items: { path: "/", template }, growing: true })],
  ])("goes along to a new model, which has its entry elsewhere, in %s", async (_, create) => {
    const validateValue = (value: string) => {
      if (value.length > 15) throw new ValidateException("Too long");
    };
    // The list is once the control that gets the new model, and once it receives it from the box
    // around it.
    for (const isRoot of [true, false]) {
      const type = Object.assign(new StringType(), { validateValue });
      const content = new Input({ value: { path: "name", type } });
      const list = create(owned(new CustomListItem({ content })));
      const root = render(isRoot ? list : new VBox({ items: list })).setModel(new JSONModel(lines()));
      flush();
      // Looked up anew at each use, because the fields may be others, or in another order, after a
      // model has been replaced.
      const fields = () => root.$().find<HTMLInputElement>("input").get();
      const replaceModel = (data: Line[]) => {
        const model = new JSONModel(data);
        root.setModel(model);
        flush();
        return model;
      };
      await click(fields()[1]);
      await keys("{End}half");
      replaceModel(lines().toReversed().slice(1));
      await keys("-way there{Enter}");
      // The same text once more, which is still refused.
      await keys("{Backspace}e");
      const model = replaceModel([{ id: 9, name: "new" }, ...lines()]);
      expect(fields()[2].value).toBe("line 2half-way there");
      // Six deletions take away " there", which brings the text under the limit, and Enter stores
      // it in the newest model.
      await keys("{Backspace>6}{Enter}");
      expect(model.getProperty("/2/name")).toBe("line 2half-way");
    }
  });

  it("stays with its entry in a list inside another, when entries go from both", async () => {
    const orders = () => [1, 2].map((order) => ({ order, lines: lines() }));
    const inner = new VBox({ items: { path: "lines", template: owned(new Input({ value: "{name}" })) } });
    const box = render(new VBox({ items: { path: "/", template: owned(inner) } }).setModel(new JSONModel(orders())));
    await click(box.$().find("input")[1]);
    await keys("{End}half");
    const model = box.getModel() as JSONModel;
    model.setData([{ order: 1, lines: lines().slice(1) }]);
    flush();
    await keys("-way{Enter}");
    expect(model.getProperty("/0/lines/0/name")).toBe("line 2half-way");
  });

  it("stays when a service reads its list again in pages, and fails before it comes to the entry", async () => {
    const service = new HeldService({ pageSize: 2 });
    // Registered before anything can fail, so the globals are put back whatever the outcome.
    onTestFinished(() => void vi.unstubAllGlobals());
    const model = new ODataModel(service.url, {
      useBatch: false,
      defaultBindingMode: "TwoWay",
      defaultCountMode: "Inline",
    });
    const template = owned(new Input({ value: "{Name}" }));
    const box = render(new VBox({ items: { path: "/Products", template } }).setModel(model));
    // Waits until a request is there, answers it and renders, so that each page becomes a state of
    // its own in which keys can be typed.
    const answer = async (failure?: Answer) => {
      await vi.waitFor(() => expect(service.isQuiet).toBe(false));
      service.answer(0, failure);
      flush();
    };
    while (box.getItems().length < 5) await answer();
    await click(box.getItems()[4]);
    await keys("{End} half");
    // With two entries to a page, product 5 is on the third. The first page arrives without it and
    // the second fails, so the field must outlast a list that has not come to its entry.
    model.refresh();
    await answer();
    await keys("-w");
    await answer({ status: 500, headers: {}, body: "" });
    await keys("ay{Enter}");
    expect(model.getProperty("/Products(5)/Name")).toBe("Product 5 half-way");
  });

  it("reaches no other entry when its own has gone", async () => {
    const { model } = await typeInto(new Input({ value: "{name}" }), 1);
    const rest = lines().toSpliced(1, 1);
    model.setData(rest);
    model.setData(rest.toReversed());
    flush();
    await keys("way{Enter}");
    expect(model.getData()).toEqual(lines().toSpliced(1, 1).toReversed());
  });

  it("ends when a finger presses an entry that goes meanwhile, and no other gets the next keys", async () => {
    await commands.emulateTouch(true);
    onTestFinished(() => commands.emulateTouch(false));
    const { model, box } = await typeInto(new Input({ value: "{name}" }), 0);
    await finger.down(box.$().find("input")[1]);
    model.setData(lines().toSpliced(1, 1));
    flush();
    await finger.up();
    await keys("way{Enter}");
    expect(model.getData()).toEqual([{ id: 1, name: "line 1half" }, lines()[2]]);
  });
});

it.each<[string, () => { owner: Control; choices: ManagedObject; choose(): void; chosen(): unknown }]>([
  [
    "ViewSettingsDialog",
    () => {
      const template = owned(new ViewSettingsItem({ key: "{ID}" }));
      // The filter item owns the bound list here, while the dialog answers for the choice. That is
      // why the choices are returned apart from the owner.
      const choices = new ViewSettingsFilterItem({ items: { path: "/Products", template } });
      const owner = new ViewSettingsDialog({ filterItems: choices });
      const choose = () => owner.setSelectedFilterKeys({ 5: true });
      return { owner, choices, choose, chosen: () => Object.keys(owner.getSelectedFilterKeys()) };
    },
  ],
  [
    "P13nColumnsPanel",
    () => {
      const template = owned(new P13nItem({ columnKey: "{ID}" }));
      // Here the panel is both, and the choice is made at a row of its inner table, the fifth of
      // which stands for product 5.
      const owner = new P13nColumnsPanel({ items: { path: "/Products", template } });
      const choose = () => owner._oTable.getItems()[4].setSelected(true);
      return { owner, choices: owner, choose, chosen: () => owner.getOkPayload()?.selectedItems.map(keyOf) };
    },
  ],
])("a choice that waits for OK in a %s lasts while a service sends the first pages without it", async (_, create) => {
  const { model } = await openShop({ useBatch: false }, { pageSize: 2 });
  const { owner, choices, choose, chosen } = create();
  render(owner).setModel(model);
  await idle(model);
  choose();
  // The filtered list starts with products 2 and 3, so the first page comes without the chosen 5.
  // Its absence there may not be taken for a removal, as the second page brings it.
  choices.getBinding<ListBinding>("items")!.filter(new Filter("ID", "GT", 1));
  await idle(model);
  flush();
  expect(chosen()).toEqual(["5"]);
});

it("a field that was left does not get the focus back when its id goes to another entry", async () => {
  const { model, box } = await typeInto(new Input({ value: "{name}" }), 1);
  await click(render(new VBox({ height: "2rem" })));
  for (const rest of [lines().toReversed().slice(1), lines()]) {
    model.setData(rest);
    flush();
  }
  expect(box.$().find(":focus").length).toBe(0);
});

it("a popover closes when its row goes, although another row comes before the rendering", async () => {
  const popover = owned(new Popover());
  const template = owned(new Button({ press: (event) => void popover.openBy(event.getSource()) }));
  const model = new JSONModel(lines());
  const box = render(new VBox({ items: { path: "/", template } }).setModel(model));
  await click(box.getItems()[1]);
  await next(popover, "afterOpen");
  const rest = lines().toSpliced(1, 1);
  // The list has three rows again by the time it renders, as at the start, so a comparison of the
  // number of rows would not reveal that the opener's entry has gone.
  for (const data of [rest, [...rest, { id: 9, name: "new" }]]) model.setData(data);
  flush();
  await expect.poll(() => popover.isOpen()).toBe(false);
});

it("a popover that closes because its row is filtered out stores nothing of the text that is being typed there", async () => {
  const model = new JSONModel(lines());
  const field = new Input({ value: "{name}" });
  const popover = owned(new Popover({ content: field })).setModel(model);
  // The popover gets the row's context before it opens, so its field edits the same entry as the
  // row it belongs to.
  const open = (opener: Control) => void popover.setBindingContext(opener.getBindingContext()).openBy(opener);
  const template = owned(new Button({ press: (event) => open(event.getSource()) }));
  const box = render(new VBox({ items: { path: "/", template } }).setModel(model));
  await click(box.getItems()[1]);
  await next(popover, "afterOpen");
  await click(field);
  await keys("x");
  (box.getBinding("items") as ListBinding).filter(new Filter("id", "NE", 2));
  flush();
  await expect.poll(() => popover.isOpen()).toBe(false);
  expect(model.getData()).toEqual(lines());
});

it("a press on the icon that a bound field has made for itself counts, although the row moves", async () => {
  const model = new JSONModel(lines());
  const asked: unknown[] = [];
  const template = new Input({
    showValueHelp: true,
    valueHelpRequest: (event) => asked.push(event.getSource().getBindingContext()?.getProperty("id")),
  });
  const box = render(new VBox({ items: { path: "/", template: owned(template) } }).setModel(model));
  await mouse.down(box.$().find(".qelMInputValHelpInner")[2]);
  model.setData(copies(lines()).slice(1));
  flush();
  await mouse.up();
  expect(asked).toEqual([3]);

  await mouse.down(box.$().find(".qelMInputValHelpInner")[0]);
  for (let round = 0; round < 2; round++) model.setData(copies(model.getData()).slice(1 - round));
  flush();
  await mouse.up();
  expect(asked).toEqual([3]);
});
