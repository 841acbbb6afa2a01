import { describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import { ajax } from "../../kit/http";
import { measure } from "../../kit/measure";
import { parseXML } from "../../kit/xml";
import Button from "../../m/button/Button";
import Panel from "../../m/panel/Panel";
import JSONModel from "../../model/json/JSONModel";
import { ui, xmlView } from "../mvc/fixtures/views";
import PerformanceRecorder from "./PerformanceRecorder";
import ControlTree from "./plugins/controlTree/ControlTree";
import { listClasses, listMethods, removeBreakpoints, setBreakpoint } from "./plugins/debugging/breakpoints";
import Debugging from "./plugins/debugging/Debugging";
import Selector from "./plugins/Selector";
import Support from "./Support";
import E2eTraceLib from "./trace/E2eTraceLib";
import { messageChannel, pack, unpack } from "./transport";

const stub = Support.getStub();

it("hears only its peer at the peer's origin, and sends only plain data", () => {
  const receive = vi.fn();
  const channel = messageChannel(window.parent, "https://tool.example", receive);
  const record: Record<string, unknown> = { list: [1], method() {}, instance: stub };
  const data = pack("Event", Object.assign(record, { self: record }));
  const post = (source: Window, origin: string) =>
    window.dispatchEvent(new MessageEvent("message", { source, origin, data }));

  post(window, "https://tool.example");
  post(window.parent, "https://other.example");
  post(window.parent, "https://tool.example");
  channel.close();
  post(window.parent, "https://tool.example");
  expect(receive.mock.calls.map(([text]) => unpack(text).parameters)).toEqual([
    { list: [1], method: null, instance: null, self: null },
  ]);
});

it("keeps a plugin to its window, and its handlers to the support mode", () => {
  expect(() => new Debugging(stub)).toThrow(new Error());
  const sent = vi.spyOn(stub, "sendEvent");
  const [shown, hidden] = [render(new Button()), render(new Button(), "display: none")];
  const selector = new Selector(stub);
  const highlight = (button: Button) =>
    stub.fireEvent("qelUiSupportSelectorHighlight", { id: button.getId(), sendInfo: true });

  selector.init(stub);
  selector.exit(stub);
  highlight(shown);
  selector.init(stub);
  highlight(hidden);
  highlight(shown);
  const boxes = Array.from(document.querySelectorAll("[id^=qelUiSupportSelector-]"), (node) =>
    node.getBoundingClientRect(),
  );
  selector.exit(stub);
  expect(sent.mock.calls).toEqual([["qelUiSupportSelectorSelect", { id: shown.getId() }]]);
  expect(boxes).toHaveLength(1);
  expect(boxes[0].top).toBeCloseTo(boxOf(shown).top, 0);
});

it("picks a disabled control, which lets the press through, and not its page", () => {
  const disabled = new Button({ text: "Save", enabled: false });
  const panel = render(new Panel({ content: [new Button(), disabled] }));
  const sent = vi.spyOn(stub, "sendEvent");
  const selector = new Selector(stub);
  selector.init(stub);
  const { x, y } = boxOf(disabled);
  const keys = { shiftKey: true, altKey: true, ctrlKey: true };
  const press = new MouseEvent("mousedown", { bubbles: true, clientX: x + 2, clientY: y + 2, ...keys });
  document.elementFromPoint(x + 2, y + 2)!.dispatchEvent(press);
  selector.exit(stub);
  expect(panel.getDomRef()!.contains(document.elementFromPoint(x + 2, y + 2))).toBe(true);
  expect(sent.mock.calls).toEqual([["qelUiSupportSelectorSelect", { id: disabled.getId() }]]);
});

describe("the control tree", () => {
  const plugin = new ControlTree(stub);

  it("expands an associated element once, unless it is in the tree", () => {
    const outside = owned(new Button("outside", { ariaLabelledBy: ["outside"] }));
    const content = [
      new Button("a", { tooltip: "text", ariaLabelledBy: ["b", outside.getId(), "gone"] }),
      new Button("b"),
    ];
    render(new Panel({ content }));
    const link = (id: string) => ({ id, name: "ariaLabelledBy", type: "qel.ui.core.Control", isAssociationLink: true });

    expect(plugin.getControlTree().at(-1)!.aggregation[0].aggregation[0]).toMatchObject({
      library: "qel.m",
      aggregation: [],
      association: [link("b"), { id: "outside", isAssociation: true, association: [link("outside")] }, link("gone")],
    });
  });

  it("lists properties by the class that declares them", () => {
    const button = owned(new Button({ text: "{/a}", tooltip: "tip" }));
    const classes = plugin.getControlProperties(button.getId(), [{ name: "setText", active: true }]);
    const property = (name: string) => classes[0].properties.find((record) => record.name === name);

    expect(classes.map(({ control }) => control)).toEqual([
      "qel.m.Button",
      "qel.ui.core.Control",
      "qel.ui.core.Element",
    ]);
    expect(property("text")).toMatchObject({ isBound: true, bp_sGetter: false, bp_sMutator: true });
    expect(property("text")).not.toHaveProperty("enumValues");
    expect(property("type")).toMatchObject({ value: "Default", enumValues: { Accept: "Accept" } });
    expect(classes[2].aggregations).toMatchObject([{ name: "tooltip", value: "tip" }]);
    expect(plugin.getControlProperties("nothing")).toEqual([]);
  });

  it("says where a binding's model and context come from", () => {
    getCore().setModel(new JSONModel({}), "app");
    onTestFinished(() => void getCore().setModel(null, "app"));
    const button = new Button({ icon: "{none>/x}" }).bindProperty("text", {
      parts: ["name", "app>/missing", "app>loose"],
    });
    const panel = render(
      new Panel({ content: [button] }).setModel(new JSONModel({ item: { name: "n" } })).bindElement("/item"),
    );
    const location = { id: panel.getId(), name: "qel.m.Panel" };

    const { bindings, contexts } = plugin.getControlBindingInfos(button.getId());
    expect(bindings.flatMap((binding) => binding.bindings)).toMatchObject([
      { invalidPath: true, model: { name: "none" } },
      { invalidPath: false, absolutePath: "/item/name", model: { name: "none (default)", location } },
      { invalidPath: true, absolutePath: "/missing", model: { name: "app", location: { type: "core" } } },
      { invalidPath: true, absolutePath: "Unresolvable", isRelative: true },
    ]);
    expect(contexts).toEqual([{ modelName: "none (default)", path: "/item", location }]);
  });
});

it("leaves a method working under a breakpoint, and the class as it was afterwards", () => {
  const before = Object.getOwnPropertyDescriptors(Button.prototype);
  for (const name of ["setText", "getId"]) setBreakpoint("qel.m.Button", { name, type: "proto", active: true });
  expect(owned(new Button("paused")).setText("a").getId()).toBe("paused");
  expect(listMethods("qel.m.Button").filter(({ active }) => active)).toHaveLength(2);
  removeBreakpoints();
  expect(Object.getOwnPropertyDescriptors(Button.prototype)).toEqual(before);
});

it("offers an application's controller, and stops in the handlers that its views have attached", () => {
  const onSave = vi.fn();
  ui.controller("demo.paused.Main", { onSave });
  const view = xmlView('<Button id="save" press=".onSave"/>', 'controllerName="demo.paused.Main"');
  const [record] = view.byId<Button>("save")!.mEventRegistry.press;
  expect(listClasses()).toContain("demo.paused.Main");

  setBreakpoint("demo.paused.Main", { name: "onSave", type: "proto", active: true });
  expect(record.fFunction).not.toBe(onSave);
  view.byId<Button>("save")!.firePress();
  removeBreakpoints();
  expect([record.fFunction, onSave.mock.contexts]).toEqual([onSave, [view.getController()]]);
});

describe("the end-to-end trace", () => {
  it("records what is opened while it runs, without secrets, for the first callback", async () => {
    const [first, second] = [vi.fn(), vi.fn()];
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const earlier = ajax({ url: "/services/mirror" });
    E2eTraceLib.start("high", first);
    E2eTraceLib.start("low", second);
    await Promise.all([earlier, ajax({ url: "/services/mirror?body=<a>&b", headers: { Authorization: "my-secret" } })]);
    await vi.advanceTimersByTimeAsync(3000);
    expect(first).toHaveBeenCalledOnce();

    const [xml] = first.mock.calls[0];
    const valuesOf = (selector: string, name: string) =>
      Array.from(parseXML(xml).querySelectorAll(selector), (node) => node.getAttribute(name));
    expect(valuesOf("Message", "url")).toEqual(["/services/mirror?body=<a>&b"]);
    expect(valuesOf("RequestHeader", "name")).toEqual(["QEL-TRELLIS", "X-CorrelationID", "Authorization"]);
    expect(xml).not.toContain("secret");
    expect([E2eTraceLib.isStarted(), second.mock.calls]).toEqual([false, []]);
  });

  it.each([
    ["X", true],
    ["false", false],
  ])("with the URL parameter %s has started: %s", async (value, started) => {
    const frame = await bootFrame({ query: `?qel-ui-xx-e2e-trace=${value}` });
    expect(frame.window).toHaveProperty("qel.ui.core.support.trace.E2eTraceLib");
    expect(frame.load("qel/ui/core/support/trace/E2eTraceLib").isStarted()).toBe(started);
  });
});

it("posts a recorded interaction as a log", async () => {
  onTestFinished(() => measure.setActive(false));
  const beaconUrl = `/services/mirror/${crypto.randomUUID()}`;
  const button = render(new Button({ text: "Go" }));
  const id = button.getId();
  const steps = [
    { id: "wait", startTriggerEvent: "immediate", stopTriggerEvent: "onmousedown", stopTriggerId: id },
    { id: "draw", startTriggerEvent: "ontap", startTriggerId: id, stopTriggerEvent: "UIUpdated" },
  ];
  PerformanceRecorder.start({ beaconUrl }, [{ id: "go_page", description: "Go & see", steps }]);
  await click(button);
  button.invalidate();
  flush();

  await expect.poll(() => ajax({ url: beaconUrl })).not.toBe("");
  expect(Object.fromEntries(new URLSearchParams(await ajax({ url: beaconUrl })))).toMatchObject({
    "log[creator][name]": "QELVantel PerformanceRecorder",
    "log[pages][0][title]": "Go & see",
    "log[entries][0][id]": "wait",
    "log[entries][0][request][cookies][0][dummy]": "",
    "log[entries][1][id]": "draw",
    "log[entries][1][pageref]": "go_page",
  });
  expect(button.aBeforeDelegates).toEqual([]);
});
