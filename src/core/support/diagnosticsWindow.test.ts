/*
 * Runs the application's stub against a real diagnostics page that is loaded into an iframe of the
 * test page. openDiagnostics redirects window.open to that frame, waits for the page to fill, and
 * returns helpers that read and operate its document. Each test then changes something on one side
 * and checks the effect on the other. Events between the windows take time to arrive, so such
 * effects are polled for rather than expected at once.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { render } from "../../../test/support/stage";
import { log } from "../../kit/log";
import Button from "../../m/button/Button";
import StandardListItem from "../../m/list/items/StandardListItem";
import List from "../../m/list/List";
import Panel from "../../m/panel/Panel";
import JSONModel from "../../model/json/JSONModel";
import ResourceModel from "../../model/resource/ResourceModel";
import Support from "./Support";
import E2eTraceLib from "./trace/E2eTraceLib";

/**
 * Upper limit of a single wait, in milliseconds. A wait ends as soon as its condition holds, so
 * the long limit only slows down a failing test.
 */
const PATIENCE = { timeout: 20_000 };

/** Opens the diagnostics window, in a frame. */
async function openDiagnostics() {
  // The name is what makes this work: window.open with the name of an existing frame loads the
  // page there instead of in a new window.
  const frame = document.body.appendChild(Object.assign(document.createElement("iframe"), { name: "diagnostics" }));
  frame.style.cssText = "position: fixed; inset: 0; width: 100%; height: 100%; border: 0";
  // The real function has to be kept before the spy replaces it; otherwise the mock would call
  // itself without end.
  const open = window.open.bind(window);
  vi.spyOn(window, "open").mockImplementation((url) => open(url, frame.name));
  Support.getStub().openSupportTool();
  // getStub returns the same stub to the next test. If its channel stayed set, openSupportTool
  // would merely focus the old window instead of opening a page in the new frame.
  onTestFinished(() => {
    Support.getStub().closeSupportTool();
    frame.remove();
  });

  // Reads contentDocument anew on every call, because loading the page replaces the document that
  // the frame had at first.
  const all = (selector: string) => [...frame.contentDocument!.querySelectorAll<HTMLInputElement>(selector)];
  const find = (selector: string, text = "") =>
    vi.waitUntil(() => all(selector).find((node) => node.textContent.includes(text)), PATIENCE);
  await find("#qelUiSupportControlTree li");
  return {
    find,
    press: async (selector: string, text?: string) => (await find(selector, text)).click(),
    /** The rows of the tables in an area, with a blank between the cells. */
    rowsOf: (selector: string) =>
      all(`${selector} tbody tr`).map((row) => Array.from(row.children, (cell) => cell.textContent).join(" ")),
    // Setting a value by script fires no event, so the event is dispatched by hand. It does not
    // bubble, so it has to be heard on the field itself.
    async enter(selector: string, value: string, event: "input" | "change") {
      Object.assign(await find(selector), { value }).dispatchEvent(new Event(event));
    },
  };
}

it("shows an element's bindings, refreshes one, and leads to the element that holds its context", async () => {
  const data = { shop: { name: "Old", teas: [{ name: "Assam" }] } };
  // One binding for each state that the page tells apart: found, without a value, from a named
  // model, and waiting for a model that is not set.
  const button = new Button("inspected", {
    text: "{name}",
    icon: "{missing}",
    activeIcon: "{i18n>KEY}",
    tooltip: "{later>/tip}",
  });
  button.setModel(new ResourceModel({ bundleName: "qel.m.messagebundle" }), "i18n");
  const list = new List("teas", { items: { path: "teas", template: new StandardListItem({ title: "{name}" }) } });
  render(new Panel("holder", { content: [button, list] }).setModel(new JSONModel(data)).bindElement("/shop"));
  const { press, rowsOf, find } = await openDiagnostics();
  const area = "#qelUiSupportControlPropertiesArea";

  await press("#qelUiSupportControlTree li button", "inspected");
  await press("#qelUiSupportControlTabBindingInfos");
  await find(`${area} p`, "Waiting for its model");
  // The value cell holds two nodes whose texts run together, hence "missingno value".
  expect(rowsOf(area)).toEqual(
    expect.arrayContaining([
      "Absolute path /shop/name",
      "Path missingno value",
      "Path KEY",
      "Model set on qel.m.Panel (holder)",
    ]),
  );

  // Changing the plain object does not notify the model, so the button shows "Old" until the
  // refresh.
  data.shop.name = "New";
  await press(`${area} h3 a`, "Refresh");
  await expect.poll(() => button.getText(), PATIENCE).toBe("New");

  await press(`${area} a`, "holder");
  await find(`${area} p`, "No bindings");
  expect(rowsOf(area)).toEqual(["Model none (default)", "Path /shop"]);

  await press("#qelUiSupportControlTree li button", "teas");
  await expect.poll(() => rowsOf(area), PATIENCE).toContain("Absolute path /shop/teas");
});

it("follows the log as text, filters and clears it, sets its level, and finishes a trace", async () => {
  const level = log.getLevel();
  onTestFinished(() => log.setLevel(level));
  log.error("<b>before</b>", "detail", "shop");
  const { press, rowsOf, enter, find } = await openDiagnostics();
  // Cuts each row down to level, message and "detail". Rows that do not match add nothing, since
  // flatMap drops the empty array.
  const messages = () => rowsOf("#qelUiSupportTrace").flatMap((row) => /[A-Z]+ \S+ detail/.exec(row) ?? []);
  await expect.poll(messages, PATIENCE).toEqual(["ERROR <b>before</b> detail"]);
  expect((await find("#qelUiSupportTrace-level")).value).toBe(String(level));

  await enter("#qelUiSupportTrace-level", String(log.Level.DEBUG), "change");
  await expect.poll(() => log.getLevel(), PATIENCE).toBe(log.Level.DEBUG);
  log.debug("after", "detail");
  await expect.poll(messages, PATIENCE).toEqual(["DEBUG after detail", "ERROR <b>before</b> detail"]);

  // The filter ignores case and also looks at the component: "SHOP" finds the error logged for
  // "shop", while the debug entry has none.
  await enter("#qelUiSupportTrace-filter", "SHOP", "input");
  expect(messages()).toEqual(["ERROR <b>before</b> detail"]);
  await press("#qelUiSupportTrace-clear");
  // Carries "shop" again, so that it passes the filter still typed in the field.
  log.error("last", "detail", "shop");
  await expect.poll(messages, PATIENCE).toEqual(["ERROR last detail"]);

  E2eTraceLib.start();
  await press("#qelUiSupportTrace-finish");
  await expect.poll(async () => (await find("#qelUiSupportTechInfo textarea")).value, PATIENCE).toContain("<");
  expect(E2eTraceLib.isStarted()).toBe(false);
});
