/*
 * Checks the templating code from the page down to a single attribute. The plugin tests boot a
 * frame of their own, since they look at what a page does at start; the others work in the page of
 * the test itself. Most of them build a control from a piece of template text, change the model
 * behind it or type into its fields, and then compare the DOM. Where a model changes, the pending
 * rendering has to be flushed or polled for before the DOM or the focus is looked at.
 */
import { describe, expect, it, onTestFinished } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click, keys } from "../../../test/support/input";
import { linesOf } from "../../../test/support/odata";
import { requestsOf } from "../../../test/support/requests";
import { flush, logged, owned, render, showMarkup, visibleText } from "../../../test/support/stage";
import BindingParser from "../../base/BindingParser";
import { getCore } from "../../kit/core";
import { getObject, setObject } from "../../kit/objects";
import Panel from "../../m/panel/Panel";
import JSONModel from "../../model/json/JSONModel";
import type Model from "../../model/Model";
import { load, openShop } from "../../model/odata/v1/fixtures/shop";
import XMLModel from "../../model/xml/XMLModel";
import DOMAttribute from "./DOMAttribute";
import DOMElement from "./DOMElement";
import EngineTemplate from "./EngineTemplate";
import Template from "./Template";
import TemplateControl from "./TemplateControl";
import { createTemplate } from "./templateFactory";

const FIXTURES = "/files/src/core/tmpl/fixtures";

/**
 * Renders a control from template text. The context serves plain expressions such as {{text}}, the
 * model serves paths such as "/count", so a test that needs only a model passes undefined for the
 * context.
 */
function show(content: string, context?: object, model: Model = new JSONModel()): TemplateControl {
  return render(owned(new EngineTemplate({ content })).createControl(undefined, context).setModel(model));
}

describe("the templating plugin", () => {
  it("shows an inline template, which follows its model and keeps its button working", async () => {
    const frame = await bootFrame({
      config: { libs: "qel.m", modules: "qel.ui.core.plugin.TemplatingSupport" },
      body: `<div id="cart" data-type="${Template.DEFAULT_TEMPLATE}" data-context='{"path": "Cart"}'>
        {{path}} of {{modelValue "shop>/owner"}}:
        {{#modelList "shop>/items"}}<b>{{modelValue "shop>name"}}</b> {{else}}empty{{/modelList}}
        {{control "qel.m.Button" text="Add & go" press="add"}}
      </div>`,
    });
    const model = new (frame.load("qel/ui/model/json/JSONModel"))({ owner: "<Ann>", items: [] });
    // Sets a new array instead of pushing into the one that the model returned, so the change goes
    // through setProperty.
    const add = () => model.setProperty("/items", [...(model.getProperty("/items") as object[]), { name: "tea" }]);
    // The press attribute names its handler as a global, so the function has to stand in the
    // frame's window, not in that of the test.
    setObject("add", add, frame.window);
    frame.core.setModel(model, "shop");
    const cart = frame.document.getElementById("cart")!;
    await expect.poll(() => visibleText(cart)).toBe("Cart of <Ann>: empty Add & go");

    for (const items of ["tea", "tea tea"]) {
      // The button is looked up anew in each round, because a rendering may have replaced the one
      // clicked before.
      await click(cart.querySelector("button")!);
      await expect.poll(() => visibleText(cart)).toBe(`Cart of <Ann>: ${items} Add & go`);
    }
    // One binding for the owner, one for the list and one for the name in each of the two rows
    // make 4. A higher number would mean that earlier renderings had left bindings behind.
    expect(model.aBindings).toHaveLength(4);
    expect(frame.document.activeElement).toBe(cart.querySelector("button"));
  });

  it("does not fetch the engine for a page without templates", async () => {
    const frame = await bootFrame({ config: { libs: "", modules: "qel.ui.core.plugin.TemplatingSupport" } });
    // Without an argument the factory scans the page, and here it finds no definition, so no
    // template class is needed.
    expect(getObject<typeof createTemplate>("qel.ui.template", undefined, frame.window)!()).toEqual([]);
    expect(requestsOf(frame.window).filter(({ path }) => path.includes("handlebars"))).toEqual([]);
  });
});

describe("the template factory", () => {
  it("declares a class from a script element, once", () => {
    showMarkup(`<script id="badge" type="${Template.DEFAULT_TEMPLATE}" data-control="demo.tmpl.Badge">
      <em {{controlData class="badge"}}>{{text}}</em></script>`);
    const template = owned(createTemplate("badge"));
    // The scan comes across the same script element, but its id is registered by now, so the
    // factory returns the existing template and does not declare the class a second time.
    expect(createTemplate()).toEqual([template]);

    const Badge = getObject<typeof TemplateControl>("demo.tmpl.Badge")!;
    const badge = render(new Badge({ context: { text: "New" } }).addStyleClass("big"));
    expect(badge.getTemplate()).toBe("badge");
    // With controlData the template's own em element becomes the root of the control, and its
    // class is joined by the one added to the control.
    expect(badge.getDomRef()).toMatchObject({ localName: "em", className: "badge big", textContent: "New" });
  });

  it("reads the header of a file only at its very beginning", () => {
    Template.registerType("text/x-custom", Template.extend("demo.tmpl.Custom").getMetadata().getName());
    // The type has to go again, since a later case expects "text/x-custom" to be refused.
    onTestFinished(() => Template.unregisterType("text/x-custom"));
    const custom = owned(createTemplate({ src: `${FIXTURES}/header.tmpl` }));
    // The header supplies the class by its type and the controller name, and is cut off the
    // content, which leaves "Hi".
    expect([custom.getMetadata().getName(), custom._sControllerName, custom.getContent()]).toEqual([
      "demo.tmpl.Custom",
      "my.app.Main",
      "Hi",
    ]);
    // The pattern is anchored to the start of the file. Without a match there, the type falls back
    // to the default one, which EngineTemplate handles.
    expect(owned(createTemplate({ src: `${FIXTURES}/late.tmpl` }))).toBeInstanceOf(EngineTemplate);
  });

  it.each<[() => unknown, string]>([
    [() => new Template("t"), "The class 'qel.ui.core.tmpl.Template' is abstract and must not be instantiated!"],
    [() => createTemplate({ id: "t", src: "/files/absent" }), "The template could not be loaded from /files/absent!"],
    [() => createTemplate("t"), 'DOM element for the Template with the id "t" not found!'],
    [() => createTemplate({ id: "t", src: `${FIXTURES}/header.tmpl` }), 'The type "text/x-custom" is not supported.'],
  ])("refuses case %#", (create, message) => {
    expect(create).toThrow(message);
    // A failed creation must leave nothing registered. The cases share the id "t", and a leftover
    // would be returned by the next lookup instead of the expected error.
    expect(getCore().getTemplate("t")).toBeUndefined();
  });

  it("renders an element without an id in place, until its control is moved", () => {
    showMarkup(`<p data-context='{"n": 1}'>{{n}}</p>`);
    const domref = document.querySelector<HTMLElement>("p[data-context]")!;
    // The factory gives the element a generated id, by which the control is found below. The
    // context passed here wins over the one in the attribute, hence "2" and not "1".
    owned(createTemplate({ domref, context: { n: 2 } }));
    flush();
    const control = getCore().byId<TemplateControl>(domref.id)!;
    expect([control.isInline(), domref.innerHTML]).toEqual([true, "2"]);

    const panel = render(new Panel());
    control.placeAt(panel);
    flush();
    expect([domref.isConnected, control.isInline(), visibleText(panel.getDomRef())]).toEqual([false, false, "2"]);
  });
});

describe("a template control", () => {
  it.each([
    ["stays when another value changes", "/count", 2, "abc"],
    ["does not pass to another entry", "/rows", [{ name: "", isNew: true }], ""],
  ])("has typed text that %s", async (_, path, value, committed) => {
    // The name is empty in the old and in the new row, so in the second case only the identity of
    // the entry shows that the field now stands for something else.
    const model = new JSONModel({ count: 1, rows: [{ name: "" }] });
    const rows = '{{#modelList "/rows"}}{{control "qel.m.Input" value="{name}"}}{{/modelList}}';
    const control = show(`{{modelValue "/count"}} ${rows}`, undefined, model);
    await click(control.$().find("input")[0]);
    await keys("ab");
    // Renders the fields anew while "ab" is typed but not committed. A new count leaves the row as
    // it was, so "ab" is carried over and "c" completes it to "abc"; new rows bring another entry,
    // and the text is dropped.
    model.setProperty(path, value);
    flush();
    await keys("c{Enter}");
    expect(model.getProperty("/rows/0/name")).toBe(committed);
  });

  it("is placed at a position that stands where the context would", () => {
    const panel = render(new Panel({ content: new DOMElement({ text: "old" }) }));
    // The second argument is normally the context. A string there is taken as the position, so the
    // context stays null.
    const control = owned(new EngineTemplate({ content: "new" })).placeAt(panel, "first");
    expect([panel.indexOfContent(control), control.getContext()]).toEqual([0, null]);
  });

  it("follows its binding context, also as a clone, and leaves no binding behind", () => {
    const model = new JSONModel({ a: { rows: [["x", "y"]] }, b: { rows: [["z"]] } });
    const control = show(
      `{{#modelList "rows"}}{{#modelList ""}}{{modelValue ""}}{{element "i" text="{}"}}{{/modelList}}{{/modelList}}`,
      undefined,
      model,
    );
    control.setBindingContext(model.getContext("/a"));
    // The clone gets a binding context of its own, which must not move the original away from
    // "/a".
    const clone = render(control.clone().bindElement("/b"));
    // Each value is written twice, by modelValue and by the bound element: x and y give "xxyy", z
    // gives "zz".
    expect([visibleText(control.getDomRef()), visibleText(clone.getDomRef())]).toEqual(["xxyy", "zz"]);

    control.destroy();
    clone.destroy();
    expect(model.aBindings).toEqual([]);
  });

  it("lists an expanded collection of a service, and the elements of a document", async () => {
    const rows = (path: string) =>
      `{{#modelList "${path}"}}{{modelValue "Name"}}={{element "b" text="{Name}"}};{{/modelList}}`;
    const { model, service } = openShop();
    const control = show(rows("/Categories(1)/Products"), undefined, model);
    await load(model, "/Categories(1)?$expand=Products");
    flush();
    // Each row reads "name=name;", so the back reference demands that both ways of reading agree,
    // for at least two rows.
    expect(control.getDomRef()!.textContent).toMatch(/^(?:([^=;]+)=\1;){2,}$/);
    // The list has to take its rows from the expanded answer; a request of its own would add a
    // second line.
    expect(linesOf(service).filter((line) => !line.includes("$metadata"))).toHaveLength(1);

    const document = new XMLModel();
    document.setXML("<a><b><Name>x</Name></b><b><Name>y</Name></b></a>");
    expect(show(rows("/a/b"), undefined, document).getDomRef()!.textContent).toBe("x=x;y=y;");
  });

  // Null means that the attribute is not written at all. A handler written out in the template
  // stays, while one filled from data goes. The same data URL is kept for an img and dropped for
  // an embed.
  it.each([
    ['"iframe" src="{/url}"', "src", null],
    ['"object" data=url', "data", null],
    ['"embed" SRC="{/page}"', "src", null],
    ['"iframe" srcdoc="{/markup}"', "srcdoc", "<b>a</b>"],
    ['"img" onerror="{/url}"', "onerror", null],
    ['"img" onerror=url', "onerror", null],
    ['"b" onclick="void 0"', "onclick", "void 0"],
    ['"img" src="{/page}"', "src", "data:text/html,a"],
  ])("lets no data run as script in {{element %s}}", (tag, attribute, expected) => {
    logged("error");
    const data = { url: "javascript:void 0", page: "data:text/html,a", markup: "<b>a</b><script>0</script>" };
    // The data serves as context and as model, so that both url and "{/url}" find it.
    const control = show(`{{element ${tag}}}`, data, new JSONModel(data));
    expect(control.getDomRef()!.firstElementChild!.getAttribute(attribute)).toBe(expected);
  });

  it("never reads data as markup or as a binding", () => {
    // Holds what looks like a binding, a tag, an entity and a comment. All of it has to come out
    // letter by letter; if the path were resolved, "leak" would appear.
    const text = "{/secret} <b> &amp; <!--slot 0-->";
    const control = show(
      `{{control "qel.m.Text" text=text}}|{{element "u" text=text title=text}}|{{text}}`,
      { text },
      new JSONModel({ secret: "leak" }),
    );
    expect(control.getDomRef()!.textContent).toBe([text, text, text].join("|"));
    expect(control.getDomRef()!.querySelector("u")!.title).toBe(text);
  });

  it("lets the user go on typing into a nested field while it is rendered again", async () => {
    const model = new JSONModel({ count: 1, name: "" });
    const control = show(`{{modelValue "/count"}}{{control "qel.m.InputBase" value="{/name}"}}`, undefined, model);
    await click(control.getDomRef()!.querySelector("input")!);
    model.setProperty("/count", 2);
    flush();
    // The keys go to whatever has the focus, so the value arrives in the model only if the newly
    // rendered field has regained it.
    await keys("a{Enter}");
    expect(model.getProperty("/name")).toBe("a");
  });

  it("compiles the declarative markup in its output if its template asks for that", async () => {
    const control = show('<div data-qel-ui-type="qel.m.Button" id="compiled"></div>');
    // The control knows its template by id, so the answer is replaced on the registered instance.
    // The first rendering is over by then, which is why _compile is called by hand.
    getCore().getTemplate(control.getTemplate()!)!.getDeclarativeSupport = () => true;
    control._compile();
    await expect.poll(() => control.getDomRef()!.querySelector("button")).not.toBeNull();
    getCore().byId("compiled")!.destroy();
  });
});

describe("a DOM element", () => {
  function markupOf(tag: string, attributes: Record<string, string>, ...elements: DOMElement[]): string {
    const element = owned(new DOMElement("e", { elements }).setTag(tag));
    for (const [name, value] of Object.entries(attributes)) element.addAttribute(new DOMAttribute({ name, value }));
    const markup = getCore().createRenderManager().getHTML(element);
    // Strips the ids and control data, which would only clutter the comparison, then the spare
    // blank that may follow an attribute.
    return markup.replace(/ (id|data-qel-ui)="[^"]*"/g, "").replace(/" (?=[ >])/g, '"');
  }

  it("writes classes, styles, text and children, and closes only a void element at once", () => {
    const children = [new DOMElement({ tag: "div" }), new DOMElement({ tag: "br" }), new DOMElement({ text: "<" })];
    // Class names are sorted and the empty style declaration is dropped. The childless div still
    // gets an end tag, and the element without a tag becomes a span.
    expect(markupOf("p", { CLASS: "b  a", style: "color: red; ; width:1px", Title: "t" }, ...children)).toBe(
      '<p Title="t" class="a b" style="color:red;width:1px"><div></div><br/><span>&lt;</span></p>',
    );
  });

  it("lets data fill its styles and classes, but not lay it over the page", () => {
    const errors = logged("error");
    const model = new JSONModel({
      colour: "red;position:fixed;inset:0;MARGIN : -9px;width:100vw",
      whole: "width:50%;color:red;float:left",
      x: 5,
      image: "https://example.org/a.png",
      name: "qelUiBLy own",
    });
    // Binds the attribute to a mixture of fixed text and paths, and returns what reaches the DOM.
    const write = (name: string, value: string) => {
      const attributes = new DOMAttribute({ name }).bindProperty("value", BindingParser.complexParser(value)!);
      const element = render(new DOMElement({ attributes }).setModel(model));
      return element.getDomRef()!.getAttribute(name);
    };
    // The float is written in the template and stays. From the data only the colour is taken; the
    // four declarations after it are dropped.
    expect(write("style", "float:right;color:{/colour}")).toBe("float:right;color:red");
    expect(write("style", "{/whole}")).toBe("width:50%;color:red");
    expect(write("style", "position:absolute;left:{/x}px;background:url({/image})")).toBe(
      "position:absolute;left:5px;background:url(https://example.org/a.png)",
    );
    expect(write("class", "qelMText {/name}")).toBe("own qelMText");
    // Four declarations from colour, the float from whole and one class name make 6.
    expect(errors).toHaveLength(6);

    const control = show(
      `<p {{controlData class=name}}>a</p>{{control "qel.m.Panel" id="p" class=name}}`,
      model.getData(),
    );
    expect([control.getDomRef()!.className, getCore().byId<Panel>("p")!.hasStyleClass("qelUiBLy")]).toEqual([
      "own",
      false,
    ]);
  });

  it("refuses or escapes what would change the markup", () => {
    const errors = logged("error");
    const attributes = { "a=b onclick": "x", href: " javascript:x()", class: '"><', style: 'a":"b' };
    expect(markupOf("img onerror=x", attributes)).toBe('<span class="&quot;&gt;&lt;" style="a&quot;:&quot;b"></span>');
    // One error each for the tag, the attribute name and the href. The class and the style are
    // merely escaped and log nothing.
    expect(errors).toHaveLength(3);
  });
});
