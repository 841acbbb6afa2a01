import { describe, expect, it } from "vitest";
import { linesOf, MODES, requestsOf, startService } from "../../../test/support/odata";
import { logged, owned } from "../../../test/support/stage";
import { sjax } from "../../kit/http";
import Filter from "../Filter";
import FirstModel from "./v1/ODataModel";
import SecondModel from "./v2/ODataModel";

describe.each([
  { generation: "first", Model: FirstModel },
  { generation: "second", Model: SecondModel },
])("the model of the $generation generation", ({ Model }) => {
  async function open(settings: { useBatch: boolean }, metadata?: string) {
    const service = startService({ metadata });
    const model = owned(new Model(service.url, settings));
    await model.oMetadata.loaded();
    return { service, model };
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

  it.each(MODES)("accepts plain text for a count and a raw value, $mode", async (settings) => {
    const { service, model } = await open(settings);
    service.fault({ match: "Name/$value", status: 200, body: "Axe" });
    const read = (path: string) => new Promise((success) => model.read(path, { success, urlParameters: { a: 1 } }));

    expect([await read("/Products/$count"), await read("/Products(1)/Name/$value")]).toEqual(["5", "Axe"]);
    for (const { headers } of requestsOf(service)) expect(headers.accept).toBe("text/plain, */*;q=0.5");
  });
});
