/*
 * Makes typical mistakes of application code on purpose and checks the exact message that each one
 * leads to. Some tests collect what is logged while the mistake happens. The others build
 * controls, hand them to BindingCheck.findFaults and compare the texts of the faults. Many cases
 * put a correct use beside the faulty one, so that a check which reports too much fails as well.
 */
import { expect, it, vi } from "vitest";
import { logged, owned, render } from "../../../test/support/stage";
import BindingParser from "../../base/BindingParser";
import { log } from "../../kit/log";
import { resources } from "../../kit/resources";
import Button from "../../m/button/Button";
import Input from "../../m/input/Input";
import List from "../../m/list/List";
import StandardListItem from "../../m/list/items/StandardListItem";
import Text from "../../m/text/Text";
import JSONModel from "../../model/json/JSONModel";
import Int32 from "../../model/odata/type/Int32";
import Float from "../../model/type/Float";
import StringType from "../../model/type/String";
import ComponentContainer from "../component/ComponentContainer";
import UIComponent from "../component/UIComponent";
import { xmlView } from "../mvc/fixtures/views";
import BindingCheck from "./BindingCheck";

// Each mistake is wrapped in a function, so that it happens inside the test, after the collecting
// of warnings has begun.
it.each([
  [
    "an unknown setting",
    () => new Button("b", { txt: "a" } as object).destroy(),
    'Element qel.m.Button#b has no setting "txt"',
  ],
  [
    "a missing text",
    () => resources({ url: "/files/src/kit/fixtures/texts/app.properties", locale: "en" }).getText("titel"),
    'There is no text for "titel" in /files/src/kit/fixtures/texts/app.properties',
  ],
  [
    "a binding inside a text, which the simple syntax does not read",
    () => BindingParser.simpleParser("Hello {/name}"),
    expect.stringMatching(/^"Hello \{\/name\}" is shown as it is.*complex syntax/),
  ],
])("warns of %s", (_, mistake, message) => {
  // Has to come before the mistake. The array fills up while the mistake runs.
  const warnings = logged("warning");
  mistake();
  expect(warnings).toEqual([message]);
});

it("names the binding string that cannot be read", () => {
  const errors = logged("error");
  // The error still reaches the caller; the log entry adds the whole binding string to it.
  expect(() => BindingParser.complexParser("{path: '/price', type: }")).toThrow();
  expect(errors).toEqual(["The binding {path: '/price', type: } cannot be read"]);
});

// Two ways to throw: "Assam" has no property "first", so reading length of undefined fails, and
// JSON.parse rejects an empty text. The message names the expression in the first case and the
// path in the second.
it.each([
  ["{= ${/name}.first.length }", "{= ${/name}.first.length }"],
  [{ path: "/name", formatter: () => JSON.parse("") as string }, "/name"],
])(
  "names the control and the property whose value cannot be computed, with the expression or path: %j",
  (text, what) => {
    const errors = logged("error");
    // The error surfaces in setModel, since the value can be computed only once there is a model.
    expect(() => owned(new Text("t", { text })).setModel(new JSONModel({ name: "Assam" }))).toThrow();
    expect(errors).toEqual([`The binding of "text" of Element qel.m.Text#t fails: ${what}`]);
  },
);

// The second entry is the expected reason, and undefined means that no fault may be reported.
// "/empty" exists and holds null, which counts as found, whereas "/nmae" does not exist at all.
it.each([
  ["{/name}", undefined],
  ["{/empty}", undefined],
  ["{/nmae}", 'its model has nothing at "/nmae"'],
  ["{name}", 'the path "name" is relative, and it has no binding context'],
  ["{data>/name}", 'it has no model named "data"'],
])("tells why the binding %s finds nothing", (text, reason) => {
  const control = render(new Text("t", { text }).setModel(new JSONModel({ name: "Assam", empty: null })));
  const expected = reason ? [`The binding of "text" of Element qel.m.Text#t finds nothing: ${reason}`] : [];
  expect(BindingCheck.findFaults([control]).map((fault) => fault.text)).toEqual(expected);
});

// An empty array at "/teas" is a valid result and gives no fault; "/taes" leads nowhere and gives
// one.
it("tells why a list stays empty, but not of one without entries", () => {
  const template = owned(new StandardListItem());
  const faultsOf = (path: string) =>
    BindingCheck.findFaults([owned(new List({ items: { path, template } }).setModel(new JSONModel({ teas: [] })))]);
  expect([faultsOf("/teas").length, faultsOf("/taes").length]).toEqual([0, 1]);
});

// Only Sencha has a note, so its absence from the other two records counts as normal data. No
// record has "nmae", so that is a fault, reported once with the path of the first record instead
// of three times.
it("leaves out what only some records of a list lack, and names what all of them lack once", () => {
  const template = new StandardListItem({ title: "{name}", info: "{note}", description: "{nmae}" });
  const teas = [{ name: "Assam" }, { name: "Sencha", note: "Green" }, { name: "Oolong" }];
  const list = owned(new List({ items: { path: "/teas", template } }).setModel(new JSONModel({ teas })));
  // The items are passed together, because only a comparison between them shows whether a path is
  // missing everywhere.
  const faults = BindingCheck.findFaults(list.getItems());
  expect(faults.map(({ text }) => text)).toEqual([expect.stringContaining('its model has nothing at "/teas/0/nmae"')]);
});

// The String type knows neither constraint and gives two faults. Float knows minimum and decimals,
// so only minLength and minDecimals are left. Even gets the same constraints as Float but yields
// nothing, since it is a class of the application and may read settings of its own.
it("names constraints and format options that a type does not know, but none of an application's own types", () => {
  class Even extends Float {}
  const constraints = { minLength: 3, minimum: 1 };
  const types = [
    new StringType({}, constraints),
    new Int32({}, { maximum: 5 } as object),
    new Float({ decimals: 2, minDecimals: 1 } as object, constraints),
  ];
  // The index becomes the id, so t0 to t3 follow the order of the types, and the faults are
  // expected in that order.
  const texts = [...types, new Even({}, constraints)].map((type, index) =>
    render(new Text(`t${index}`, { text: { path: "/id", type } }).setModel(new JSONModel({ id: 5 }))),
  );
  const known = (name: string, type: string) => expect.stringMatching(`"${name}", which qel.ui.model.${type} does not`);
  expect(BindingCheck.findFaults(texts).map(({ text }) => text)).toEqual([
    known("minLength", "type.String"),
    known("minimum", "type.String"),
    '"text" of Element qel.m.Text#t1 has a constraint "maximum", which qel.ui.model.odata.type.Int32 does not know',
    known("minLength", "type.Float"),
    known("minDecimals", "type.Float"),
  ]);
});

// Of three bindings to the same text only the first fails. Without a source format the Date type
// cannot take "11.01.2027"; the second binding says how to read it, and the String type shows it
// as it is. The message ends by pointing to "source".
it("tells why a field stays empty whose type cannot show what the model has", () => {
  const day = (formatOptions?: object) => ({ path: "/day", type: "qel.ui.model.type.Date", formatOptions });
  const bindings = [
    day(),
    day({ source: { pattern: "dd.MM.yyyy" } }),
    { path: "/day", type: "qel.ui.model.type.String" },
  ];
  const model = new JSONModel({ day: "11.01.2027" });
  const fields = bindings.map((value, index) => render(new Input(`f${index}`, { value }).setModel(model)));
  expect(BindingCheck.findFaults(fields).map(({ text }) => text)).toEqual([
    expect.stringMatching(/^"value" of Element qel\.m\.Input#f0 stays empty: .*11\.01\.2027.*"source"$/),
  ]);
});

// The first two texts have no model, so the missing type is reported even before there is a value.
// Inside the view the message carries the view's id as well, as in "main--t", which tells that
// control from the one created directly.
it("names the control whose binding asks for a type that does not exist, in a view with the view's name", () => {
  // The spy keeps all arguments of a call, and join() puts a comma between them, so each expected
  // text is the message followed by the place.
  const errors = vi.spyOn(log, "error").mockImplementation(() => log);
  const text = "{path: '/id', type: 'my.Flaot'}";
  owned(new Text("t", { text }));
  owned(xmlView(`<Text id="t" text="${text}" />`));
  owned(new Text("d", { text: "{path: '/id', type: 'Date'}" }).setModel(new JSONModel({ id: 5 })));
  expect(errors.mock.calls.map((call) => call.join())).toEqual([
    "type my.Flaot not found!,Element qel.m.Text#t",
    "type my.Flaot not found!,qel.m.Text#main--t in Element qel.ui.core.mvc.XMLView#main",
    "type Date not found!,Element qel.m.Text#d",
  ]);
});

// Only "yes" is reported. "false" is a proper boolean text and passes silently.
it("warns of a text in a view that is neither true nor false", () => {
  const warnings = vi.spyOn(log, "warning").mockImplementation(() => log);
  owned(xmlView(`<List growing="yes" inset="false" />`));
  expect(warnings.mock.calls.map((call) => call.join())).toEqual([
    'growing="yes" counts as "false",qel.m.List in Element qel.ui.core.mvc.XMLView#main',
  ]);
});

// Buttons b1 and b3 ask for the same absent icon, but only b1 is named. "save.png" is an ordinary
// image address and is not reported.
it("names an icon that does not exist once", () => {
  const icons = ["qel-icon://save", "qel-icon://sav", "save.png", "qel-icon://sav"];
  const buttons = icons.map((icon, index) => owned(new Button(`b${index}`, { icon })));
  expect(BindingCheck.findFaults(buttons).map(({ text }) => text)).toEqual([
    'Element qel.m.Button#b1 shows no icon: there is none at "qel-icon://sav"',
  ]);
});

it("names a router that nobody has initialized", () => {
  const metadata = { routing: { routes: { home: { pattern: "" } } } };
  const Shop: typeof UIComponent = UIComponent.extend("test.mistakes.Shop", { metadata });
  const component = new Shop("shop");
  const container = owned(new ComponentContainer({ component }));
  // A function, since the same check has to run twice: before initialize() it finds one fault,
  // afterwards none. It is given only the container and reaches the component through it.
  const faults = () => BindingCheck.findFaults([container]).map(({ text }) => text);
  expect(faults()).toEqual([expect.stringContaining("shop follows no route before its initialize()")]);
  component.getRouter()!.initialize();
  expect(faults()).toEqual([]);
});
