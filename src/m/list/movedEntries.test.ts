/*
 * Changes the data under a bound list while a user action is half done, and checks that the action
 * ends on the entry it began on, or on none. The usual path is: input starts on a row, setData
 * brings other entries, flush renders them, the input ends, and the titles or values in the model
 * tell which entry was reached. The first group runs for growing and plain lists alike. The later
 * cases cover focus, typed text and the scroll position.
 */
import { describe, expect, it } from "vitest";
import { click, keys, mouse } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import DatePicker from "../datePicker/DatePicker";
import VBox from "../flexBox/VBox";
import Input from "../input/Input";
import ScrollContainer from "../scrollContainer/ScrollContainer";
import Slider from "../slider/Slider";
import Token from "../token/Token";
import Tokenizer from "../token/Tokenizer";
import { boundList, entries } from "./fixtures/lists";
import CustomListItem from "./items/CustomListItem";
import List from "./List";

type Entries = ReturnType<typeof entries>;
const first = { title: "first", index: -1 };
/**
 * Makes new objects with the same values, so that an entry cannot be recognised by object
 * identity.
 */
const copies = (given: Entries) => given.map((entry) => ({ ...entry }));

describe.each([false, true])("when other entries come and go (growing: %s)", (growing) => {
  it("the mouse deletes what it went down on, or nothing", async () => {
    const deleted: unknown[] = [];
    const model = new JSONModel(entries(4));
    const list = render(boundList(model, { growing, mode: "Delete" }));
    list.attachDelete((event) =>
      deleted.push(event.getParameter("listItem").getBindingContext()?.getProperty("title")),
    );
    // Each round starts from the data of the one before. First, E1 is at index 1 and moves to 2,
    // so it is reported. Then index 1 holds E0, which is not among E2 and E3, so nothing is
    // reported. Last, index 1 holds E3, which moves to index 3 and is reported.
    for (const data of [[first, ...copies(entries(4))], entries(4).slice(2), [...entries(4), first]]) {
      await mouse.down(list.getItems()[1].getDeleteControl());
      model.setData(data);
      flush();
      await mouse.up();
    }
    expect(deleted).toEqual(["E1", "E3"]);
  });

  it("a press is reported for the row of its entry, or not at all", async () => {
    const pressed: unknown[] = [];
    const model = new JSONModel();
    const list = render(boundList(model, { growing }));
    list.attachItemPress((event) =>
      pressed.push(event.getParameter("listItem").getBindingContext()?.getProperty("title")),
    );
    // In the first round E1 moves from index 1 to 2 and must be reported once. In the second it
    // has gone, and the row of "first" must not be reported in its place.
    for (const data of [[first, ...copies(entries(2))], [first]]) {
      model.setData(entries(2));
      flush();
      const [, row] = list.getItems();
      row.setType("Active").focus();
      // The data changes while the key is going down, so the entries have moved before the Enter
      // is over.
      row.addDelegate({ onkeydown: () => model.setData(data) });
      await keys("{Enter}");
    }
    expect(pressed).toEqual(["E1"]);
  });

  it("a tick stays with its entry", async () => {
    const model = new JSONModel(entries(3));
    const list = render(boundList(model, { growing, mode: "MultiSelect" }));
    await click(list.getItems()[1].getModeControl());
    // The changes build on each other: an entry is added in front, then all become copies, then
    // copies in reverse order. E1 goes from index 1 to 2, stays there, and ends at 1 of E2, E1,
    // E0, first.
    for (const change of [(data: Entries) => [first, ...data], copies, (data: Entries) => copies(data).toReversed()]) {
      model.setData(change(model.getData() as Entries));
      flush();
      const titles = [list.getSelectedContexts(), list.getSelectedContexts(true)].map((contexts) =>
        contexts.map((context) => context.getProperty("title")),
      );
      expect(titles).toEqual([["E1"], ["E1"]]);
    }
    // No flush lies between the two calls. An entry that left and came back with equal values
    // counts as a new one, so the old tick must not return with it.
    model.setData([first]);
    model.setData(entries(3));
    expect(list.getSelectedItems()).toEqual([]);
  });

  it("a picker stays open, and a slider in the hand, in the row of their entry", async () => {
    const model = new JSONModel([1, 2, 3].map((id) => ({ id, day: `2015-01-0${id}`, size: 10 })));
    const content = [
      new DatePicker({ value: "{day}", valueFormat: "yyyy-MM-dd" }),
      new Slider({ value: "{size}", width: "200px" }),
    ];
    const template = owned(new CustomListItem({ content }));
    const list = render(new List({ growing, items: { path: "/", template } }).setModel(model));
    const insert = () => {
      const data = model.getData() as { id: number; day: string; size: number }[];
      // The ids are 12 and then 13, as the data grows from three entries to four, so they never
      // clash with 1 to 3. Size 0 keeps the new entries out of the filter for sizes below.
      model.setData([{ id: 9 + data.length, day: "2014-01-01", size: 0 }, ...data.map((entry) => ({ ...entry }))]);
      flush();
    };

    const [picker, slider] = (list.getItems()[1] as CustomListItem).getContent() as [DatePicker, Slider];
    await click(picker.getDomRef("icon"));
    await expect.poll(() => document.querySelector("[data-qel-ui-popup] [role=grid]")).toBeVisible();
    insert();
    // Lets a frame pass, so that a popup which closes with the next frame is noticed.
    await new Promise(requestAnimationFrame);
    expect(document.querySelector("[data-qel-ui-popup] [role=grid]")).toBeVisible();
    await keys("{ArrowRight}{Enter}");
    expect((model.getData() as { day: string }[]).map(({ day }) => day)).toContain("2015-01-03");
    // The picker was taken from its row before the insertion, so this shows that the same control
    // still belongs to entry 2, now one position further down.
    expect(picker.getBindingContext()?.getProperty("id")).toBe(2);

    const { left, top, height } = slider.getDomRef("handle")!.getBoundingClientRect();
    await mouse.down({ x: left + 5, y: top + height / 2 });
    await mouse.move({ x: left + 45, y: top + height / 2 });
    insert();
    await mouse.move({ x: left + 105, y: top + height / 2 });
    await mouse.up();
    // The handle goes 40 px before the insertion and 60 px more after it. Untouched entries have
    // size 10 and new ones 0, so only an entry that was dragged can exceed 30.
    const sizes = (model.getData() as { id: number; size: number }[]).filter(({ size }) => size > 30);
    expect(sizes.map(({ id }) => id)).toEqual([2]);
  });
});

it("the focused row and the focused token keep the focus when they are made anew after a list above them", async () => {
  const model = new JSONModel(entries(3));
  const tokens = { path: "/", template: owned(new Token({ text: "{title}" })) };
  const [above, below, tokenizer] = [boundList(model), boundList(model), new Tokenizer({ tokens })];
  render(new VBox({ items: [above, below, tokenizer] }).setModel(model));
  // Holds functions instead of controls, because a row or token may be made anew and has to be
  // looked up in each round.
  for (const [index, focusable] of [() => below.getItems()[1], () => tokenizer.getTokens()[1]].entries()) {
    focusable().focus();
    model.setData([{ title: `new ${index}`, index }, ...copies(model.getData() as Entries)]);
    flush();
    expect(document.activeElement).toHaveTextContent("E1");
    // Puts E1 back at index 1, where the next round looks for it.
    model.setData(entries(3));
    flush();
  }
});

it("text that is typed while the list waits for its rendering is not lost", async () => {
  const model = new JSONModel(entries(3));
  const template = owned(new CustomListItem({ content: [new Input({ value: "{title}" })] }));
  const list = render(new List({ items: { path: "/", template } }).setModel(model));
  await click(list.$().find("input").get(1));
  model.setData([first, ...entries(3)]);
  // As a key does that arrives before the rendering.
  document.execCommand("insertText", false, "!");
  // So far the "!" is only in the old field and not in the model, so rendering has to carry it
  // over. The Tab afterwards makes the field hand its text to the model.
  flush();
  await keys("{Tab}");
  // E1 was at index 1 and is at 2 behind the added entry.
  expect((model.getData() as Entries)[2].title).toContain("!");
});

it("the page stays where it is scrolled to when a button removes its own row", async () => {
  const model = new JSONModel(entries(20));
  const remove = () => model.setData((model.getData() as Entries).toSpliced(10, 1));
  const template = new CustomListItem({ content: new Button({ text: "Remove", press: remove }) });
  const list = new List({ items: { path: "/", template } });
  const page = render(new ScrollContainer({ height: "300px", vertical: true, content: list }).setModel(model));
  const scroller = page.getDomRef()!;
  // Brings row 9 to the top, so that row 10, whose button is clicked, lies just below it. Removing
  // that row changes nothing above the visible part.
  scroller.scrollTop = list.getItems()[9].getDomRef()!.offsetTop;
  // Read back after setting, as the browser may round or limit the value it was given.
  const { scrollTop } = scroller;
  await click((list.getItems()[10] as CustomListItem).getContent()[0]);
  flush();
  expect([list.getItems().length, scroller.scrollTop]).toEqual([19, scrollTop]);
});
