/*
 * Components are destroyed while saves of their OData models are still open. The tests check that
 * each save reaches the service and is answered, and that the core forgets the model's messages
 * afterwards unless something else uses the model. `open` prepares a service, a component and a
 * loaded product, `change` evens out the different signatures of the two model generations, and
 * `isRegistered` shows whether the release has happened. The last test covers the data of a JSON
 * model.
 */
import { describe, expect, it, vi } from "vitest";
import { MODES, startService, writesOf } from "../../../test/support/odata";
import { logged, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import Input from "../../m/input/Input";
import type Model from "../../model/Model";
import FirstModel from "../../model/odata/v1/ODataModel";
import SecondModel from "../../model/odata/v2/ODataModel";
import { Box } from "../fixtures/controls";
import Component from "./Component";

type ShopModel = FirstModel | SecondModel;

interface Callbacks {
  success(): void;
  error(): void;
}

let count = 0;

/**
 * The counter gives each class a name of its own, so no two tests declare the same one.
 */
function create(models: object): Component {
  return owned(new (Component.extend(`sample.saving.c${++count}`, { metadata: { models } }))());
}

const isRegistered = (model: Model) => model.getId() in getCore().getMessageManager().mProcessors;

describe.each([
  { generation: "first", Model: FirstModel },
  { generation: "second", Model: SecondModel },
])("the end of a component with a model of the $generation generation", ({ Model }) => {
  async function open(useBatch: boolean) {
    const service = startService({ etags: true, token: true });
    const type = Model.getMetadata().getName();
    const settings = { useBatch, defaultBindingMode: "TwoWay" };
    // The empty name makes this the default model, which `getModel` returns when called without a
    // name.
    const component = create({ "": { type, uri: service.url, settings } });
    const model = component.getModel<ShopModel>()!;
    await model.oMetadata.loaded();
    // Waits until the product has been read, since `setProperty` in `change` needs the entry to be
    // in the model.
    await new Promise<void>((resolve) => model.createBindingContext("/Products(1)", () => resolve()));
    return { service, component, model };
  }

  function change(model: ShopModel, how: string, callbacks: Callbacks): void {
    const path = "/Products(1)";
    const { success, error } = callbacks;
    if (how === "submitChanges") {
      model.setProperty(`${path}/Name`, "Saved");
      if (model instanceof SecondModel) model.submitChanges(callbacks);
      else model.submitChanges(success, error);
    } else if (how === "update") {
      // The first generation is asked for an asynchronous request, so that the save can still be
      // open when the component is destroyed.
      if (model instanceof SecondModel) model.update(path, { Name: "Saved" }, callbacks);
      else model.update(path, { Name: "Saved" }, { merge: true, async: true, ...callbacks });
    } else {
      const product = { ID: 77, Name: "Saved" };
      if (model instanceof SecondModel) model.create("/Products", product, callbacks);
      else model.create("/Products", product, { async: true, ...callbacks });
    }
  }

  describe.each(MODES)("$mode", ({ useBatch }) => {
    it.each(["submitChanges", "update", "create"])("lets a save by %s go out, and be answered", async (how) => {
      // With false, the component is destroyed right after the change, in the same turn. With
      // true, the request has already arrived and its answer is held back until `release`.
      for (const hasLeft of [false, true]) {
        const { service, component, model } = await open(useBatch);
        const callbacks = { success: vi.fn(), error: vi.fn() };
        // The fault must be set before the change is made. In batch mode the request goes to
        // "$batch", so the name of the entity set would not match it.
        if (hasLeft) service.fault({ match: useBatch ? "$batch" : "Products", delay: "until released" });
        change(model, how, callbacks);
        if (hasLeft) await expect.poll(() => writesOf(service)).toHaveLength(1);
        component.destroy();
        service.release();
        await expect.poll(() => callbacks.success.mock.calls.length).toBe(1);
        // Exactly one row shows that the save was neither lost nor sent twice.
        expect(service.rows("Products").filter(({ Name }) => Name === "Saved")).toHaveLength(1);
        expect(callbacks.error).not.toHaveBeenCalled();
        // Polled because the release may follow the answer instead of coming with it.
        await expect.poll(() => isRegistered(model)).toBe(false);
      }
    });
  });

  it("sends a save that has to wait for another, and has the core forget its messages once it is answered", async () => {
    logged("error");
    logged("fatal");
    const { service, component, model } = await open(false);
    const messages = () => getCore().getMessageManager().getMessageModel().getData() as unknown[];
    const answers: unknown[] = [];
    // The error callback notes how many messages exist at the moment it is called. The expected 1
    // proves that the refusal's message still reached the core although the component was gone.
    const callbacks = { success: () => answers.push("saved"), error: () => answers.push(messages().length) };
    service.fault({ match: "Products(1)", delay: "until released" });
    change(model, "submitChanges", callbacks);
    await expect.poll(() => writesOf(service)).toHaveLength(1);
    // The first save is still held back, so this second change to the same product has to wait for
    // it.
    model.setProperty("/Products(1)/Name", "Refused");
    if (model instanceof SecondModel) model.submitChanges(callbacks);
    else model.submitChanges(callbacks.success, callbacks.error);
    component.destroy();
    // Set only after the first save has arrived, so that one succeeds and the waiting one is
    // refused.
    service.fault({ match: "Products(1)", status: 400, body: '{"error":{"code":"X","message":{"value":"Too long"}}}' });
    service.release();
    await expect.poll(() => answers).toEqual(["saved", 1]);
    await expect.poll(() => isRegistered(model)).toBe(false);
    expect([messages(), getCore().getMessageManager().mMessages[model.getId()]]).toEqual([[], undefined]);
  });

  it("leaves the messages of a model that others use, now or later", async () => {
    const { component, model } = await open(false);
    const field = render(new Input({ value: "{/Products(1)/Name}" }).setModel(model));
    component.destroy();
    // Lets pending promise callbacks run first; otherwise the check could pass merely because a
    // release had not happened yet.
    await model.oMetadata.loaded();
    expect(isRegistered(model)).toBe(true);
    field.destroy();

    const { component: second, model: heldModel } = await open(false);
    second.destroy();
    // The release must be complete before the new control is bound, as the point is that a
    // forgotten model gets registered again.
    await expect.poll(() => isRegistered(heldModel)).toBe(false);
    render(new Input({ value: "{/Products(1)/Name}" }).setModel(heldModel));
    expect(isRegistered(heldModel)).toBe(true);
  });
});

it("a component's end leaves the data of its models to whoever holds them", () => {
  const component = create({ own: { type: "qel.ui.model.json.JSONModel" } });
  const model = component.getModel("own")!;
  // Puts the data straight into the model's field, so the test needs no request. The box created
  // after the component's end must still read it.
  Object.assign(model, { oData: { text: "kept" } });
  component.destroy();
  const box = owned(new Box({ text: "{/text}" })).setModel(model);
  expect(box.getProperty("text")).toBe("kept");
});
