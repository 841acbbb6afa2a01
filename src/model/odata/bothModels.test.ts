import { describe, expect, it } from "vitest";
import { linesOf, MODES, requestsOf, startService } from "../../../test/support/odata";
import { logged, owned } from "../../../test/support/stage";
import { sjax } from "../../kit/http";
import Input from "../../m/input/Input";
import StandardListItem from "../../m/list/items/StandardListItem";
import List from "../../m/list/List";
import Filter from "../Filter";
import { idle as firstIdle } from "./v1/fixtures/shop";
import FirstModel from "./v1/ODataModel";
import { idle as secondIdle } from "./v2/fixtures/shop";
import SecondModel from "./v2/ODataModel";

describe.each([
  { generation: "first", Model: FirstModel },
  { generation: "second", Model: SecondModel },
])("the model of the $generation generation", ({ Model }) => {
  async function open(settings: { useBatch: boolean }, metadata?: string) {
    const service = startService({ metadata });
    const model = owned(new Model(service.url, settings));
    model.setDefaultBindingMode("TwoWay");
    await model.oMetadata.loaded();
    const idle = () => (model instanceof FirstModel ? firstIdle(model) : secondIdle(model));
    return { service, model, idle };
  }

  it("knows inherited properties, types named through an alias, and long paths", async () => {
    logged("error");
    const kennel = sjax({ url: "/files/src/model/odata/fixtures/kennel.xml", dataType: "text" }).data;
    const { service, model } = await open({ useBatch: false }, String(kennel));
    const filters = ["Name", "Home/Area", "Mother/Mother/Home/Town"].map((path) => new Filter(path, "EQ", "1"));
    await new Promise((error) => model.read("/Dogs", { filters, error }));
    expect(linesOf(service)).toEqual([
      "GET Dogs?$filter=Name eq '1' and Home/Area eq 1M and Mother/Mother/Home/Town eq '1'",
    ]);

    expect(model.createKey("Dogs", { Name: "Rex" })).toBe("Dogs('Rex')");
    expect(model.oMetadata._getEntitySetByPath("/Dogs('Rex')/Mother")?.name).toBe("Dogs");
    expect(model.createEntry("/Dogs")?.getObject()).toStrictEqual(
      expect.objectContaining({
        Name: undefined,
        Home: { Area: undefined, Town: undefined },
        __metadata: expect.objectContaining({ type: "my.kennel.Dog" }),
      }),
    );
    await model.getMetaModel().loaded();
    expect(model.getProperty("/Dogs('Rex')/Mother/Name/##maxLength")).toBe("20");
  });

  it.each(MODES)("shows the present members of an expanded collection on returning to it, $mode", async (settings) => {
    const { model, idle } = await open(settings);
    const list = owned(new List({ items: { path: "Products", template: new StandardListItem({ title: "{ID}" }) } }));
    async function visit(category: number): Promise<string> {
      await idle();
      list.setModel(model).bindElement(`/Categories(${category})`, { expand: "Products" });
      await idle();
      return (list.getItems() as StandardListItem[]).map((item) => item.getTitle()).join();
    }

    expect([await visit(2), await visit(1)]).toEqual(["2,4", "1,3,5"]);
    model.create("/Products", { Name: "Saw", CategoryID: 1 });
    expect([await visit(2), await visit(1)]).toEqual(["2,4", "1,3,5,6"]);
    model.update("/Products(3)", { CategoryID: 2 }, { merge: true });
    expect([await visit(2), await visit(1)]).toEqual(["2,3,4", "1,5,6"]);
  });

  it.each(MODES)("keeps a form on a created entry's path through refreshes, $mode", async (settings) => {
    const { service, model, idle } = await open(settings);
    const path = model.createEntry("/Products")!.getPath();
    const field = owned(new Input({ value: "{Name}" }).setModel(model).bindElement(path));
    field.setValue("Saw");
    model.refresh();
    model.submitChanges();
    await idle();
    expect(field.getValue()).toBe("Saw");

    service.change("Products(6)", { Name: "Fretsaw" });
    model.refresh();
    await idle();
    expect([field.getValue(), linesOf(service).filter((line) => line.includes("id-"))]).toEqual(["Fretsaw", []]);
  });

  it.each(MODES)("accepts plain text for a count and a raw value, $mode", async (settings) => {
    const { service, model } = await open(settings);
    service.fault({ match: "Name/$value", status: 200, body: "Axe" });
    const read = (path: string) => new Promise((success) => model.read(path, { success, urlParameters: { a: 1 } }));

    expect([await read("/Products/$count"), await read("/Products(1)/Name/$value")]).toEqual(["5", "Axe"]);
    for (const { headers } of requestsOf(service)) expect(headers.accept).toBe("text/plain, */*;q=0.5");
  });
});
