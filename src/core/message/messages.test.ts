import { afterEach, describe, expect, it, vi } from "vitest";
import { changesOf } from "../../../test/support/bindings";
import { logged, owned } from "../../../test/support/stage";
import { declareClass, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import Filter from "../../model/Filter";
import JSONModel from "../../model/json/JSONModel";
import ParseException from "../../model/ParseException";
import SimpleType from "../../model/SimpleType";
import Element from "../Element";
import Message, { type MessageSettings } from "../../model/message/Message";

const manager = getCore().getMessageManager();
const textsOf = (messages: Message[]) => messages.map((message) => message.getMessage());
const allTexts = () => textsOf(manager.getMessageModel().getData());

afterEach(() => manager.removeAllMessages());

class Digits extends SimpleType {
  formatValue = String;

  parseValue(text: string): number {
    if (!/^\d+$/.test(text)) throw new ParseException(`${text} is no number`);
    return Number(text);
  }

  validateValue(): void {}
}

@published
class Field extends declareClass(Element, "test.messages.Field", {
  properties: { value: "string", hint: "string" },
  aggregations: { child: { type: "qel.ui.core.Element", multiple: false } },
}) {
  shown?: (string | undefined)[];

  override updateMessages(_property: string, messages: Message[]): void {
    this.shown = textsOf(messages);
  }
}

class ServiceModel extends JSONModel {
  constructor() {
    super({});
    this._registerWithMessageManager();
  }

  message(message: string, settings?: MessageSettings): Message {
    return new Message({ message, target: "/name", processor: this, ...settings });
  }
}

describe("validation", () => {
  function boundField(handleValidation = true) {
    const model = new JSONModel({ age: 1 });
    const field = owned(new Field({ value: { path: "/age", type: new Digits() } }));
    field.setModel(model);
    manager.registerObject(field, handleValidation);
    return { model, field };
  }

  it("puts one message on the control and into the message model, until the entry is corrected", () => {
    const { model, field } = boundField();
    field.setValue("a").setValue("b");
    expect([model.getData().age, field.shown, allTexts()]).toEqual([1, ["b is no number"], ["b is no number"]]);
    field.setValue("2");
    expect([model.getData().age, field.shown, allTexts()]).toEqual([2, [], []]);
  });

  it.each<[string, (field: Field) => unknown]>([
    ["the model changes", (field) => (field.getModel() as JSONModel).setProperty("/age", 3)],
    ["all messages are removed", () => manager.removeAllMessages()],
  ])("takes the message back when %s", (_, action) => {
    const { field } = boundField();
    action(field.setValue("a"));
    expect([field.shown, allTexts()]).toEqual([[], []]);
  });

  it("leaves a persistent message through a model update and a correction", () => {
    const { model, field } = boundField();
    field.setValue("a");
    const [{ target, processor }] = manager.getMessageModel().getData();
    manager.addMessages(new Message({ message: "stays", target, processor, persistent: true }));
    model.setProperty("/age", 3);
    field.setValue("4");
    expect([field.shown, allTexts()]).toEqual([["stays"], ["stays"]]);
  });

  it("reaches an unbound property directly, and forgets a destroyed control's messages", () => {
    const { field } = boundField();
    field.setValue("a").destroy();
    expect(allTexts()).toEqual([]);

    const other = owned(new Field());
    const processor = manager.oControlMessageProcessor;
    manager.addMessages(new Message({ message: "note", target: `${other.getId()}/hint`, processor }));
    expect(other.shown).toEqual(["note"]);
  });

  it("stops at a registered object even when that wants no messages", () => {
    const onError = vi.fn();
    const { field } = boundField(false);
    owned(new Field({ child: field })).attachEvent("parseError", onError);
    field.setValue("a");
    expect([allTexts(), onError.mock.calls]).toEqual([[], []]);

    manager.unregisterObject(field);
    field.setValue("b");
    expect(onError).toHaveBeenCalledOnce();
  });
});

describe("the messages of a model", () => {
  it("reach the bindings of their path, once per change", () => {
    const model = owned(new ServiceModel());
    const binding = model.bindProperty("/name");
    changesOf(binding);
    const seen: unknown[] = [];
    binding.attachMessageChange((event) => seen.push(textsOf(event.getParameter("messages"))));

    const messages = [model.message("a"), model.message("b")];
    model.fireMessageChange({ newMessages: messages });
    manager.addMessages(model.message("elsewhere", { target: "__proto__" }));
    model.fireMessageChange({ oldMessages: messages });
    manager.addMessages([]);
    expect([seen, allTexts()]).toEqual([[["a", "b"], []], ["elsewhere"]]);
  });

  it.each<[string, (model: ServiceModel) => void]>([
    ["a forced refresh", (model) => model.refresh(true)],
    ["destruction", (model) => model.destroy()],
  ])("go with %s, except the persistent ones", (_, action) => {
    const model = owned(new ServiceModel());
    manager.addMessages([model.message("a"), model.message("b"), model.message("stays", { persistent: true })]);
    action(model);
    expect(allTexts()).toEqual(["stays"]);
    expect(model.getId() in manager.mProcessors).toBe(!model.bDestroyed);
  });
});

describe("the message model", () => {
  it("keeps a filtered list up to date", () => {
    const list = manager.getMessageModel().bindList("/", null, null, new Filter("type", "EQ", "Error"));
    const changes = changesOf(list);
    manager.addMessages([new Message({ message: "a", type: "Warning" }), new Message({ message: "b", type: "Error" })]);
    manager.addMessages([]);
    expect(list.getContexts().map((context) => context.getProperty("message"))).toEqual(["b"]);
    expect(changes).toEqual(["change"]);
  });

  it("refuses writes", () => {
    const errors = logged("error");
    manager.addMessages(new Message({ message: "a" }));
    const binding = manager.getMessageModel().bindProperty("/0/message");
    binding.setValue("b");
    expect([binding.getValue(), allTexts()]).toEqual(["a", ["a"]]);
    expect(errors).toEqual([expect.stringContaining("Only 'OneWay' binding mode supported")]);
  });
});

it("a message keeps its type and processor when given wrong ones", () => {
  const errors = logged("error");
  const message = new Message({ type: "Error" });
  message.setType("constructor" as never);
  message.setMessageProcessor({} as never);
  expect([message.getType(), message.getMessageProcessor(), errors.length]).toEqual(["Error", undefined, 2]);
});
