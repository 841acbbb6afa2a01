/*
 * Checks components, their factory, their containers and extension points in small cases, mostly
 * with classes defined on the spot. `define` gives each class a name of its own and `create` also
 * makes an instance, while tests of failing or specially configured creation call the factory
 * themselves. Many cases destroy the component and then check what is left: listeners, ids,
 * models, mock servers and customizing. That matters because the core, the window and the
 * customizing registry are shared by all tests that do not boot a frame.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { ClassInfo } from "../../base/metadata/declarations";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { registerModulePath } from "../../kit/modulePaths";
import { getObject } from "../../kit/objects";
import JSONModel from "../../model/json/JSONModel";
import type ODataModel from "../../model/odata/v1/ODataModel";
import type SecondModel from "../../model/odata/v2/ODataModel";
import { Box } from "../fixtures/controls";
import View from "../mvc/View";
import Component from "./Component";
import ComponentContainer from "./ComponentContainer";
import { component } from "./componentFactory";
import CustomizingConfiguration from "./CustomizingConfiguration";
import extensionpoint from "./ExtensionPoint";
import UIComponent from "./UIComponent";

// Lets names below `demo` resolve to the fixtures. No class can be found for `demo.broken`, which
// the tests use as the missing component.
registerModulePath("demo", "/files/src/core/component/fixtures");

/**
 * Raised before use, so the first component is `sample.c1`. Since classes and active customizings
 * are looked up by name, a repeated name would mix up two tests.
 */
let count = 0;

/** Defines a component class and returns the component's name. */
function define(info: ClassInfo & ThisType<UIComponent>, Base: typeof Component = Component): string {
  const name = `sample.c${++count}`;
  // The factory looks for a class called `Component` below the component's name, so the suffix
  // belongs to the class but not to the name returned.
  Base.extend(`${name}.Component`, info);
  return name;
}

/**
 * Defines a class and instantiates it in one go. It is of no use where the constructor should
 * throw or the factory needs more than a name.
 */
const create = (info: Parameters<typeof define>[0], Base?: typeof Component) =>
  owned(component({ name: define(info, Base) }));

describe("the factory", () => {
  it("names what is missing", async () => {
    // One text serves both outcomes: asynchronous creation rejects with it, whereas `load` only
    // logs it as a warning and returns undefined.
    const notFound = "The specified component controller 'demo.broken.Component' could not be found!";
    expect(() => component("")).toThrow("qel.ui.component cannot be called without parameter!");
    expect(() => component({ name: "" })).toThrow("The name of the component is undefined.");
    await expect(component({ name: "demo.broken", async: true })).rejects.toThrow(notFound);

    const warnings = logged("warning");
    expect(component.load({ name: "demo.broken" })).toBeUndefined();
    expect(warnings).toEqual([notFound]);
  });

  // An empty id counts as not given, so the first component takes "inner" from the settings.
  // Component data of 0 does count as given, so the second has 0 and not the 1 of the settings.
  it("prefers the configuration's id and data to those in the settings", () => {
    const [name, settings] = [define({}), { id: "inner", componentData: 1 }];
    const [first, second] = [
      component({ name, settings, id: "" }),
      component({ name, settings, id: "outer", componentData: 0 }),
    ];
    // Called with a string, the factory looks up an existing component by its id instead of
    // creating one.
    expect([component("inner"), component("outer")]).toEqual([owned(first), owned(second)]);
    expect([first.getComponentData(), second.getComponentData()]).toEqual([1, 0]);
  });

  // The columns are the metadata's value, the configuration's value and the flags passed on
  // registration. A false in the metadata beats a true in the configuration and is still
  // registered, as false. If neither asks for validation, nothing is registered.
  it.each([
    [false, true, [false]],
    [undefined, true, [true]],
    [undefined, false, []],
  ])("with handleValidation %s in the metadata and %s in the configuration registers %j", (declared, given, flags) => {
    // Only watches: the real `registerObject` still runs.
    const register = vi.spyOn(getCore().getMessageManager(), "registerObject");
    owned(component({ name: define({ metadata: { handleValidation: declared } }), handleValidation: given }));
    expect(register.mock.calls.map(([, flag]) => flag)).toEqual(flags);
  });
});

describe("a component", () => {
  it("owns what is created while it runs as owner, and gives way again after a failure", () => {
    const [outer, inner] = [create({}), create({})];
    const box = outer.runAsOwner(() => {
      // The id with a space makes the constructor throw inside the inner scope. The error is
      // caught here, within the outer callback, so the box created next shows whether the outer
      // component is the owner again.
      expect(() => inner.runAsOwner(() => new Box("no id"))).toThrow();
      return owned(new Box());
    });
    expect(Component.getOwnerComponentFor(box)).toBe(outer);
    expect(Component.getOwnerComponentFor(owned(new Box()))).toBeUndefined();
    outer.destroy();
    // The box keeps its owner's id after the owner is destroyed, but the id no longer leads to a
    // component.
    expect([Component.getOwnerIdFor(box), Component.getOwnerComponentFor(box)]).toEqual([outer.getId(), undefined]);
  });

  it("follows the window until it is destroyed, and hears of the unloading once", () => {
    const hooks = { onWindowBeforeUnload: vi.fn(() => "Stay?"), onWindowUnload: vi.fn() };
    const instance = create(hooks);
    // `dispatchEvent` returns false if a listener cancels the event, which works only for a
    // cancelable one. So false means that the hook's text was turned into a request to stay.
    const mayLeave = () => window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
    expect(mayLeave()).toBe(false);
    // A second `pagehide` must not reach the hook again.
    for (let round = 0; round < 2; round++) window.dispatchEvent(new Event("pagehide"));
    expect(hooks.onWindowUnload).toHaveBeenCalledOnce();
    instance.destroy();
    expect(mayLeave()).toBe(true);
  });

  it("hears of the window's errors", async () => {
    const frame = await bootFrame();
    const onWindowError = vi.fn();
    // Extends the frame's own `Component`, because the class has to listen to the frame's window
    // and be known to the frame's core.
    frame.load("qel/ui/core/Component").extend("sample.watching.Component", { onWindowError });
    frame.core.createComponent("sample.watching");
    // The frame would pass the error on to the test.
    vi.spyOn(window, "reportError").mockImplementationOnce(() => {});
    frame.window.dispatchEvent(new ErrorEvent("error", { message: "lost", filename: "a.js", lineno: 3 }));
    // The hook gets the message, the file and the line as separate arguments, not the event.
    expect(onWindowError.mock.calls).toEqual([["lost", "a.js", 3]]);
  });

  it("has an event bus of its own, which ends with it", () => {
    const instance = create({});
    // The bus is kept in a variable so that something can still be published on it after the
    // component is gone.
    const [bus, listener] = [instance.getEventBus(), vi.fn()];
    bus.subscribe("shop", "order", listener);
    for (const each of [instance.getEventBus(), getCore().getEventBus()]) each.publish("shop", "order");
    instance.destroy();
    bus.publish("shop", "order");
    // Three events were published, but only the one on the component's own bus during its lifetime
    // counts.
    expect(listener).toHaveBeenCalledOnce();
  });

  it("loads the classes of the components that it depends on, and goes on without one that is missing", () => {
    const warnings = logged("warning");
    // The missing component comes first, so giving up on it would leave `demo.classic` unloaded.
    create({ metadata: { dependencies: { components: ["demo.broken", "demo.classic"] } } });
    expect(warnings).toContainEqual(expect.stringContaining("'demo.broken.Component' could not be found!"));
    expect(getObject("demo.classic.Component")).toBeTypeOf("function");
  });

  it("mocks the service of an OData model from its first request until the component's end", () => {
    const data = "/files/src/core/util/mockServer/fixtures/";
    const mockserver = { model: `${data}metadata.xml`, data };
    const sales = { type: "qel.ui.model.odata.ODataModel", uri: "/mocked/sales/", mockserver };
    const instance = create({ metadata: { models: { sales } } });
    // Taken from the instance before it is destroyed, to ask the server for its state afterwards.
    const server = instance._mMockServers.sales;
    // The metadata is there without waiting, which requires the mock server to run before the
    // model sends its first request.
    expect(instance.getModel<ODataModel>("sales")!.getServiceMetadata()).toHaveProperty("dataServices");
    instance.destroy();
    expect(server.isStarted()).toBe(false);
  });

  it("has its mock server answer what is still being saved", async () => {
    const data = "/files/src/core/util/mockServer/fixtures/";
    const mockserver = { model: `${data}metadata.xml`, data };
    const sales = { type: "qel.ui.model.odata.v2.ODataModel", uri: "/mocked/late/", mockserver };
    const instance = create({ metadata: { models: { sales } } });
    const server = instance._mMockServers.sales;
    const answers: string[] = [];
    // Makes two callbacks that each record their own word, so `answers` tells which of them ran
    // and how often.
    const [success, error] = ["saved", "failed"].map((outcome) => () => void answers.push(outcome));
    instance.getModel<SecondModel>("sales")!.create("/Tags", { Name: "new" }, { success, error });
    // Destroys the component while the request is still open. The server has to stay up until it
    // has answered, so its stop is polled for here and not expected at once.
    instance.destroy();
    await expect.poll(() => answers).toEqual(["saved"]);
    await expect.poll(() => server.isStarted()).toBe(false);
  });

  it("whose construction fails is released like one that is destroyed", () => {
    const onWindowUnload = vi.fn();
    // A customizing of its own lets the test see whether the failed component is still active in
    // the registry.
    const metadata = { customizing: { "qel.ui.viewReplacements": { "a.View": { viewName: "b.View" } } } };
    const name = define({ metadata, onWindowUnload, createContent: () => new Box("root") }, UIComponent);
    // The invalid `models` setting makes the constructor throw, so there is no instance on which
    // `destroy` could be called.
    expect(() => component({ name, id: "failed", settings: { models: "none" } })).toThrow();

    window.dispatchEvent(new Event("pagehide"));
    expect(onWindowUnload).not.toHaveBeenCalled();
    expect(CustomizingConfiguration.getViewReplacement("a.View")).toBeUndefined();
    // Neither the component's id nor that of its root control may stay taken, or a second attempt
    // with the same ids would collide.
    expect([component("failed"), getCore().byId("root")]).toEqual([undefined, undefined]);
  });

  it("whose content fails leaves none of it registered", () => {
    const name = define(
      { createContent: () => new Box({ content: [new Box("first"), new Box("no id")] }) },
      UIComponent,
    );
    expect(() => component({ name })).toThrow();
    expect(getCore().byId("first")).toBeUndefined();
  });

  it("reports models that it cannot create, and creates none from a descriptor", () => {
    const errors = logged("error");
    const json = { type: "qel.ui.model.json.JSONModel" };
    // One model can be created, one names a service that does not exist, and one names a class
    // that is not a model. The errors follow this order, and the failures do not keep the first
    // from being created.
    const models = { empty: json, lost: { service: "gone" }, odd: { type: "qel.ui.core.Item" } };
    expect(Object.keys(create({ metadata: { models } }).oModels)).toEqual(["empty"]);
    expect(errors).toEqual([
      expect.stringContaining('service "gone" is not available!'),
      expect.stringContaining('"qel.ui.core.Item" must be an instance of qel.ui.model.Model!'),
    ]);
    // The same model declared in a manifest is left alone, without an error.
    expect(create({ metadata: { manifest: { "qel.vantel": { models: { json } } } } }).hasModel()).toBe(false);
  });
});

describe("a container", () => {
  // The box has a fixed id, so the automatic prefix is what lets several components use this
  // definition side by side.
  const withBox = { createContent: () => new Box("__box", { text: "{/text}" }), getAutoPrefixId: () => true };

  it("shows its component's root control, and hands its models down if asked to", () => {
    const instance = create(withBox, UIComponent) as UIComponent;
    const afterRendering = vi.spyOn(instance, "onAfterRendering");
    const container = render(new ComponentContainer({ component: instance, height: "40px" }));
    container.setModel(new JSONModel({ text: "outer" }));
    expect(instance.byId("__box")!.getId()).toBe(`${instance.getId()}---__box`);
    expect(instance.getEventingParent()).toBe(container.getUIArea());
    // Without propagation the container's model stays with the container.
    expect([instance.hasModel(), container.getDomRef()!.offsetHeight]).toEqual([false, 40]);
    expect(afterRendering).toHaveBeenCalledOnce();

    container.setPropagateModel(true).setModel(new JSONModel({ text: "newer" }));
    // Renders what is pending, so that the text can be compared right away.
    flush();
    expect(container.getDomRef()!.textContent).toBe("newer");

    // A clone must not take the component over: the instance still points to the first container.
    owned(container.clone());
    expect(instance.oContainer).toBe(container);
    container.destroy();
    // The container did not create this component, so destroying it leaves the component alive but
    // takes back the link and the propagated model.
    expect([instance.bIsDestroyed, instance.oContainer, instance.hasModel()]).toEqual([undefined, undefined, false]);
  });

  it("creates a component by name, and destroys that when it is replaced", () => {
    // The component gets a model through its settings, so its text appears without propagation.
    const settings = { models: new JSONModel({ text: "own" }) };
    const container = render(new ComponentContainer({ name: define(withBox, UIComponent), settings }));
    const created = container.getComponentInstance()!;
    expect(container.getDomRef()!.textContent).toBe("own");

    // Spies on the log directly because the `Error` passed as second argument is checked too; the
    // mocked return keeps the real log silent.
    const error = vi.spyOn(log, "error").mockReturnValue();
    container.setName("demo.broken");
    flush();
    // The old component is destroyed even though its successor cannot be created, and the
    // container is left empty.
    expect([created.bIsDestroyed, container.getDomRef()!.textContent]).toEqual([true, ""]);
    const message = expect.stringContaining("cannot show the component demo.broken");
    expect(error.mock.calls).toEqual([[message, expect.any(Error)]]);
  });
});

describe("an extension point", () => {
  it("is filled with a view in place of its default content", () => {
    const about = { className: "qel.ui.core.mvc.View", type: "XML", viewName: "demo.shop.About" };
    // Creating the component activates its customizing. The view below has no owner, so every
    // active customizing applies to it.
    create({ metadata: { customizing: { "qel.ui.viewExtensions": { "a.View": { about } } } } });
    const createDefault = vi.fn();
    const content = extensionpoint(owned(new View({ viewName: "a.View" })), "about", createDefault).map(owned);
    expect(content.map((view) => view.getProperty("viewName"))).toEqual(["demo.shop.About"]);
    // The default content must not even be created, since controls made in vain would stay
    // registered.
    expect(createDefault).not.toHaveBeenCalled();
  });

  it("falls back to its default content when the extension is of no known class", () => {
    // Both entries exist but yield no content, one for its unknown class and one for having no
    // class, so the default is used for each.
    const points = { odd: { className: "qel.ui.core.Item" }, blank: {} };
    create({ metadata: { customizing: { "qel.ui.viewExtensions": { "a.View": points } } } });
    const [warnings, errors] = [logged("warning"), logged("error")];
    const view = owned(new View({ viewName: "a.View" }));

    for (const name of ["odd", "blank"]) extensionpoint(view, name, () => new Box(), view, "content");
    // The default controls also went into the `content` aggregation of the target, one for each
    // point.
    expect(view.getContent()).toHaveLength(2);
    expect(warnings).toEqual([
      expect.stringContaining("Unknown extension className configured (and ignored)"),
      expect.stringContaining(
        "no extension className configured in Component for extension point 'blank' in View 'a.View'",
      ),
    ]);
    // With neither an extension nor a default, the result is an empty array.
    expect(extensionpoint(view, "other")).toEqual([]);
    // The target has no default aggregation and none is named, so the control is added nowhere. It
    // is still returned, and the problem is only logged.
    expect(extensionpoint(view, "other", () => owned(new Box()), view)).toHaveLength(1);
    expect(errors).toEqual([expect.stringContaining("I could not find a default aggregation")]);
  });
});
