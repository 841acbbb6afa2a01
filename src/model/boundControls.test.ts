import { expect, it } from "vitest";
import { click, keys } from "../../test/support/input";
import { flush, owned, render } from "../../test/support/stage";
import { getCore } from "../kit/core";
import Input from "../m/input/Input";
import List from "../m/list/List";
import StandardListItem from "../m/list/items/StandardListItem";
import Text from "../m/text/Text";
import Filter from "./Filter";
import JSONModel from "./json/JSONModel";
import ResourceModel from "./resource/ResourceModel";
import Sorter from "./Sorter";
import Float from "./type/Float";

const boundList = (path: string, title: string, binding: object = {}, settings: object = {}) =>
  new List({ ...settings, items: { path, template: new StandardListItem({ title }), ...binding } });
const todos = (...titles: string[]) => ({ todos: titles.map((title) => ({ title })) });

function rowsOf(list: List): HTMLElement[] {
  flush();
  return list.getItems().map((item) => item.$()[0]);
}

const textsOf = (list: List) => rowsOf(list).map((row) => row.textContent?.trim());

it("a list follows new data, a written value and a replaced model", () => {
  const model = new JSONModel(todos("Tea"));
  const list = render(boundList("/todos", "{title}").setModel(model));
  model.setData(todos("Jam", "Milk"));
  model.setProperty("/todos/1/title", "Oats");
  expect(textsOf(list)).toEqual(["Jam", "Oats"]);
  list.setModel(new JSONModel(todos("Salt")));
  model.setData(todos());
  expect(textsOf(list)).toEqual(["Salt"]);
});

it.each<[string, (entries: { title: string }[]) => unknown, string[]]>([
  ["added", (entries) => entries.unshift({ title: "bb" }), ["a", "b", "bb", "c"]],
  ["edited", (entries) => (entries[3].title = "d"), ["a", "c", "d"]],
  ["removed", (entries) => entries.pop(), ["a", "c"]],
])("a growing, sorted and filtered list keeps its other rows when an entry is %s", (_, change, texts) => {
  const model = new JSONModel(todos("c", "hidden", "a", "b"));
  const binding = { sorter: new Sorter("title"), filters: [new Filter("title", "NE", "hidden")] };
  const list = render(boundList("/todos", "{title}", binding, { growing: true }).setModel(model));
  const [a, , c] = rowsOf(list);
  change(model.getData().todos);
  model.updateBindings();
  expect(textsOf(list)).toEqual(texts);
  expect(rowsOf(list).filter((row) => row === a || row === c)).toHaveLength(2);
});

it("a typed input passes on what it can parse, and reports the rest to the message model", async () => {
  const manager = getCore().getMessageManager();
  const model = new JSONModel({ price: 1 });
  const input = render(new Input({ value: { path: "/price", type: new Float() } }).setModel(model));
  const text = render(new Text({ text: "{/price}" }).setModel(model));
  const messages = render(boundList("/", "{target}").setModel(manager.getMessageModel()));
  manager.registerObject(input, true);
  const enter = async (value: string) => {
    await click(input);
    await keys(`{Control>}a{/Control}${value}{Enter}`);
  };

  await enter("tea");
  expect([model.getData().price, input.getValueState()]).toEqual([1, "Error"]);
  expect(textsOf(messages)).toEqual([`${input.getId()}/value`]);
  await enter("2.5");
  await expect.poll(() => text.$().text()).toBe("2.5");
  expect([input.getValueState(), textsOf(messages)]).toEqual(["None", []]);
  manager.unregisterObject(input);
});

it("a text shows what an asynchronous, enhanced resource model holds", async () => {
  const model = owned(new ResourceModel({ bundleUrl: "/files/src/model/fixtures/texts.properties", async: true }));
  const enhanced = model.enhance({ bundleUrl: "/files/src/model/fixtures/better.properties" });
  const text = render(new Text({ text: "{i18n>TITLE}" }).setModel(model, "i18n"));
  await enhanced;
  expect(text.getText()).toBe("Title");
  model.refresh();
  flush();
  expect(text.$().text()).toBe("Better title");
});
