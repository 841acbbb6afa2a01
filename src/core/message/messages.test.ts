/*
 * Checks how messages travel between controls, models, the message manager and its message model.
 * The validation tests enter refused and accepted values into a `Field`, then compare the texts it
 * was last handed with those in the message model. The model tests use `ServiceModel`, which is a
 * message processor itself. The tests share the core's one manager, so its store is emptied after
 * each of them.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { changesOf } from "../../../test/support/bindings";
import { logged, owned, render } from "../../../test/support/stage";
import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import { getCore } from "../../kit/core";
import Text from "../../m/text/Text";
import Filter from "../../model/Filter";
import JSONModel from "../../model/json/JSONModel";
import Message, { type MessageSettings } from "../../model/message/Message";
import ParseException from "../../model/ParseException";
import SimpleType from "../../model/SimpleType";
import FileSize from "../../model/type/FileSize";
import Element from "../Element";

const manager = getCore().getMessageManager();
const textsOf = (messages: Message[]) => messages.map((message) => message.getMessage());
/**
 * Covers the messages of all processors, because the manager puts its whole store into this model
 * after each change.
 */
const allTexts = () => textsOf(manager.getMessageModel().getData());

// Unlike `removeMessages`, this takes the persistent messages too, which would otherwise reach the
// next test.
afterEach(() => manager.removeAllMessages());

class Digits extends SimpleType {
  formatValue = String;

  parseValue(text: string): number {
    // One or more digits pass, so "2" becomes 2, while "a" raises the parse error that becomes a
    // message.
    if (!/^\d+$/.test(text)) throw new ParseException(`${text} is no number`);
    return Number(text);
  }

  /**
   * Accepts whatever was parsed, which leaves `parseValue` as the only step that refuses an entry.
   */
  validateValue(): void {}
}

@published
class Field extends declareClass(Element, "test.messages.Field", {
  properties: { value: "string", hint: "string" },
  aggregations: { child: { type: "qel.ui.core.Element", multiple: false } },
}) {
  /**
   * Holds the texts handed over last, not a history. It is undefined until the first call, which
   * differs from having been told of an empty list.
   */
  shown?: (string | undefined)[];

  /**
   * The property is ignored, so a call about one property replaces what a call about another has
   * left.
   */
  override updateMessages(_property: string, messages: Message[]): void {
    this.shown = textsOf(messages);
  }
}

class ServiceModel extends JSONModel {
  constructor(data: object = {}) {
    super(data);
    this._registerWithMessageManager();
  }

  message(message: string, settings?: MessageSettings): Message {
    // The given settings come last, so a test can replace the target or make the message
    // persistent.
    return new Message({ message, target: "/name", processor: this, ...settings });
  }
}

describe("validation", () => {
  // With `handleValidation` the field's refused entries become messages; with `false` its
  // validation events just end at the field.
  function boundField(handleValidation = true) {
    const model = new JSONModel({ age: 1 });
    const field = owned(new Field({ value: { path: "/age", type: new Digits() } }));
    field.setModel(model);
    manager.registerObject(field, handleValidation);
    return { model, field };
  }

  // The second refusal replaces the first, because the manager clears the target before it files
  // the new message. The correction empties the list but keeps its key, so the field is told of
  // the empty list.
  it("puts one message on the control and into the message model, until the entry is corrected", () => {
    const { model, field } = boundField();
    field.setValue("a").setValue("b");
    expect([model.getData().age, field.shown, allTexts()]).toEqual([1, ["b is no number"], ["b is no number"]]);
    field.setValue("2");
    expect([model.getData().age, field.shown, allTexts()]).toEqual([2, [], []]);
  });

  // After `removeAllMessages` the store no longer knows the target. The processor still reaches
  // the field, because it also goes through the targets of the map it held before.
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
    // Taking target and processor from the raised message files the persistent one in the same
    // list, where removal has to tell the two apart.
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
    // The processor exists by now, because the manager makes it with the first validation event it
    // handles, such as the refusal above.
    const processor = manager.oControlMessageProcessor;
    // `hint` has no binding here, so the processor calls `updateMessages` itself instead of firing
    // through a binding.
    manager.addMessages(new Message({ message: "note", target: `${other.getId()}/hint`, processor }));
    expect(other.shown).toEqual(["note"]);
  });

  it.each<[string, (field: Field) => unknown]>([
    ["a model update", (field) => field.getModel<JSONModel>()!.setProperty("/age", 3)],
    ["destruction", (field) => field.destroy()],
    ["unbinding", (field) => field.unbindProperty("value").unbindProperty("hint")],
  ])("takes back the messages of two refused properties on %s", (_, action) => {
    const { field } = boundField();
    // Both properties share a path, but messages are filed by control and property, so the two
    // refusals give two messages.
    field.bindProperty("hint", "/age", new Digits());
    field.setValue("a").setHint("b");
    expect(allTexts()).toHaveLength(2);
    action(field);
    expect(allTexts()).toEqual([]);
  });

  // The update concerns `/hint` only, while the message is filed under the field's `value`, so it
  // has to stay.
  it("keeps the message about a refused entry when another property follows its model", () => {
    const { model, field } = boundField();
    field.bindProperty("hint", "/hint").setValue("a");
    model.setProperty("/hint", "years");
    expect([field.shown, allTexts()]).toEqual([["a is no number"], ["a is no number"]]);
  });

  it("shows no message for an entry that a listener has put right", () => {
    const { field } = boundField(false);
    // While registered itself, the field would end its events before the parent could hear them.
    manager.unregisterObject(field);
    manager.registerObject(owned(new Field({ child: field })), true);
    // The listener sets "0" while the error about "a" is still being handled. By the time that
    // error reaches the parent it is outdated and must not become a message.
    field.attachParseError(() => field.setValue("0")).setValue("a");
    expect([field.shown, allTexts()]).toEqual([[], []]);
  });

  it("leaves a corrected control alone when another gets a message", () => {
    const { field } = boundField();
    field.setValue("a").setValue("2").shown = ["the application's own"];
    // This refusal sends the processor through all its targets again, including the first field's
    // emptied list. That list has been delivered once and is skipped, so the application's own
    // state survives.
    boundField().field.setValue("b");
    expect(field.shown).toEqual(["the application's own"]);
  });

  it("goes on showing one property's message when another's entry is corrected", () => {
    const { field } = boundField();
    field.bindProperty("hint", "/other", new Digits());
    // The emptied list of `hint` is handed out after the list of `value`, whose target was filed
    // first, and must not blank the message still showing.
    field.setValue("a").setHint("b").setHint("2");
    expect(field.shown).toEqual(["a is no number"]);
  });

  it.each([
    ["TwoWay", "age"],
    ["OneWay", "age"],
    ["TwoWay", { parts: [{ path: "age", type: new Digits() }, "/unit"] }],
  ] as const)("leaves an entry that the model has not taken with its record (%s, %j)", (mode, source) => {
    // Equal ages make sure that the records are told apart by identity, as their values show no
    // difference.
    const [ann, bob] = [{ age: 1 }, { age: 1 }];
    const model = new JSONModel({ people: [ann, bob], unit: "y" });
    const { field } = boundField();
    field.setModel(model).setBindingContext(model.getContext("/people/0"));
    // A path is bound with the mode of its row, while the composite source is already a complete
    // binding and is used as it stands.
    field.bindProperty("value", typeof source === "string" ? { path: source, type: new Digits(), mode } : source);
    const original = field.getValue();
    field.setValue("x");

    // The swap and the new context cancel out: index 1 now holds ann, so the field is still on her
    // record and keeps the refused "x".
    model.setProperty("/people", [bob, ann]);
    field.setBindingContext(model.getContext("/people/1"));
    // The one-way row has the entry but no message, since that binding does not pass entries on to
    // the model.
    expect([field.getValue(), allTexts().length]).toEqual(["x", mode === "TwoWay" ? 1 : 0]);

    // Index 0 now holds bob, so the entry and its message go. Both ages are still 1, because "x"
    // was never written.
    field.setBindingContext(model.getContext("/people/0"));
    expect([field.getValue(), allTexts(), ann.age, bob.age]).toEqual([original, [], 1, 1]);
  });

  // Registration ends the bubbling in either case; the flag only decides whether a message is
  // made.
  it("stops at a registered object even when that wants no messages", () => {
    const onError = vi.fn();
    const { field } = boundField(false);
    owned(new Field({ child: field })).attachEvent("parseError", onError);
    field.setValue("a");
    expect([allTexts(), onError.mock.calls]).toEqual([[], []]);

    // Without the manager's handler nothing cancels the bubbling, so the parent hears the second
    // refusal and only that one.
    manager.unregisterObject(field);
    field.setValue("b");
    expect(onError).toHaveBeenCalledOnce();
  });
});

it("the core hears each event of a type from a control in the page, until the listener is detached", () => {
  const core = getCore();
  const heard: unknown[] = [];
  const listen = (event: Event<{ newValue?: unknown }>) =>
    void heard.push([event.getId(), event.getParameter("newValue")]);
  const model = new JSONModel({ size: 1 });
  const text = render(new Text({ text: { path: "/size", type: new FileSize({}, { maximum: 9 }) } }).setModel(model));
  function provokeAll(): void {
    // "x" cannot be parsed, "10" is parsed but exceeds the maximum of 9, and "2" passes.
    text.setText("x").setText("10").setText("2");
    // A boolean cannot be formatted as a file size, which provokes the fourth event from the
    // model's side.
    model.setProperty("/size", true);
  }

  core.attachParseError(listen).attachValidationError(listen).attachValidationSuccess(listen).attachFormatError(listen);
  provokeAll();
  core.detachParseError(listen).detachValidationError(listen).detachValidationSuccess(listen).detachFormatError(listen);
  // The second round must add nothing, so a listener left attached would show up as a repeated
  // entry.
  provokeAll();
  expect(heard).toEqual([
    ["parseError", "x"],
    ["validationError", "10"],
    ["validationSuccess", "2"],
    ["formatError", true],
  ]);
});

describe("the messages of a model", () => {
  it("reach the bindings of their path, once per change", () => {
    const model = owned(new ServiceModel());
    const binding = model.bindProperty("/name");
    changesOf(binding);
    const seen: unknown[] = [];
    binding.attachMessageChange((event) => seen.push(textsOf(event.getParameter("messages"))));

    const messages = [model.message("a"), model.message("b")];
    // One event with both messages leads to one publication, so the binding sees them together and
    // never "a" alone.
    model.fireMessageChange({ newMessages: messages });
    // `__proto__` has to work as an ordinary key of the store. The message belongs to another
    // target, so the binding for `/name` must not be told again.
    manager.addMessages(model.message("elsewhere", { target: "__proto__" }));
    model.fireMessageChange({ oldMessages: messages });
    // An empty list still makes the manager publish, which shows that an emptied target is not
    // reported twice.
    manager.addMessages([]);
    expect([seen, allTexts()]).toEqual([[["a", "b"], []], ["elsewhere"]]);
  });

  it.each<[string, (field: Field, model: ServiceModel) => unknown, string[]]>([
    ["another record", (field, model) => field.setBindingContext(model.getContext("/b")), ["about b"]],
    ["a record without any", (field, model) => field.setBindingContext(model.getContext("/c")), []],
    ["no record", (field) => field.setBindingContext(null), []],
    ["another model", (field) => field.setModel(new JSONModel()), []],
    ["another path", (field) => field.bindProperty("value", "/c/name"), []],
  ])("are shown by a field that is bound later, and exchanged for %s", (_, action, expected) => {
    const model = owned(new ServiceModel({ a: { name: "n" }, b: { name: "n" }, c: { name: "other" } }));
    // The messages are filed before a field is bound, so the field has to pick them up when its
    // binding is made.
    manager.addMessages(["a", "b"].map((key) => model.message(`about ${key}`, { target: `/${key}/name` })));
    const field = owned(new Field({ value: "{name}" })).setBindingContext(model.getContext("/a"));
    // The context is set first, and the binding can be made only when the model arrives here.
    expect(field.setModel(model).shown).toEqual(["about a"]);
    action(field, model);
    expect(field.shown).toEqual(expected);
  });

  it.each<[string, (model: ServiceModel) => void]>([
    ["a forced refresh", (model) => model.refresh(true)],
    ["destruction", (model) => model.destroy()],
  ])("go with %s, except the persistent ones", (_, action) => {
    const model = owned(new ServiceModel());
    // All three share a target, so the persistent message must outlast the removal of its
    // neighbours from the same list.
    manager.addMessages([model.message("a"), model.message("b"), model.message("stays", { persistent: true })]);
    action(model);
    expect(allTexts()).toEqual(["stays"]);
    // A refreshed model stays registered as a processor, while a destroyed one has been
    // unregistered.
    expect(model.getId() in manager.mProcessors).toBe(!model.bDestroyed);
  });
});

describe("the message model", () => {
  it("keeps a filtered list up to date", () => {
    const list = manager.getMessageModel().bindList("/", null, null, new Filter("type", "EQ", "Error"));
    const changes = changesOf(list);
    manager.addMessages([new Message({ message: "a", type: "Warning" }), new Message({ message: "b", type: "Error" })]);
    // This publishes the same data again. The filtered result does not differ, so the list reports
    // a single change in all.
    manager.addMessages([]);
    expect(list.getContexts().map((context) => context.getProperty("message"))).toEqual(["b"]);
    expect(changes).toEqual(["change"]);
  });

  it("refuses writes", () => {
    const errors = logged("error");
    manager.addMessages(new Message({ message: "a" }));
    const binding = manager.getMessageModel().bindProperty("/0/message");
    // The message model is one-way, so the write is logged as an error and changes neither the
    // binding's value nor the stored message.
    binding.setValue("b");
    expect([binding.getValue(), allTexts()]).toEqual(["a", ["a"]]);
    expect(errors).toEqual([expect.stringContaining("Only 'OneWay' binding mode supported")]);
  });
});

it("a message keeps its type and processor when given wrong ones", () => {
  const errors = logged("error");
  const message = new Message({ type: "Error" });
  // `constructor` is a name that plain objects inherit, so a check of the type that looked beyond
  // own keys would accept it.
  message.setType("constructor" as never);
  // An object that is no message processor is refused as well; with one logged error for each
  // wrong value, the count is 2.
  message.setMessageProcessor({} as never);
  expect([message.getType(), message.getMessageProcessor(), errors.length]).toEqual(["Error", undefined, 2]);
});
