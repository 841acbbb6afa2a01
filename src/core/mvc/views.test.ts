/*
 * Creates views from XML, JS, JSON, HTML and template definitions through the factories of `ui`,
 * and checks what becomes of their ids, bindings, controllers and controls between creation and
 * destruction. Several tests compare the living ids before and after, so that a control left
 * behind by a failed or destroyed view shows up as an extra id. A local id gets the view's id as
 * its prefix, `main--ok` for `ok` in the view `main`, and a clone puts its suffix before the
 * dashes, as in `main-copy--ok`.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import { declare } from "../../kit/modules";
import { getObject, setObject } from "../../kit/objects";
import Button from "../../m/button/Button";
import type VBox from "../../m/flexBox/VBox";
import type StandardListItem from "../../m/list/items/StandardListItem";
import type List from "../../m/list/List";
import Panel from "../../m/panel/Panel";
import type Label from "../../m/text/Label";
import JSONModel from "../../model/json/JSONModel";
import InvisibleText from "../invisibleText/InvisibleText";
import Controller from "./Controller";
import { livingIds, ui, xmlText, xmlView } from "./fixtures/views";
import type HTMLView from "./HTMLView";
import View from "./View";

describe("one form in every kind of view", () => {
  it.each(["XML", "JS", "JSON", "HTML", "Template"])(
    "%s has local ids, bindings and a controller, also as a clone",
    async (type) => {
      // Ids that exist already are noted, so that the check at the end blames this test for its
      // own leftovers only.
      const before = livingIds();
      const view = render(ui.view("main", { viewName: "demo.form.Form", type, height: "90px", displayBlock: true }));
      // The clone is made before a model is set, so it has to bring its bindings along and resolve
      // them against a model of its own.
      const clone = render(view.clone("copy"));

      for (const each of [view, clone]) {
        each.setModel(new JSONModel({ state: "new" }));
        flush();
        // For the clone this must be `main-copy--save`. A reference copied as it stands would
        // still point to the button of the original, `main--save`.
        expect(each.byId<Label>("label")!.getLabelFor()).toBe(`${each.getId()}--save`);
        await click(each.byId("save")!.getDomRef()!);
        flush();
        // The text names the button of the view that was clicked, so a clone whose handler changed
        // the original's data would be noticed.
        expect(each.byId("label")!.getDomRef()!.textContent).toBe(`saved by ${each.getId()}--save`);
      }
      expect([...view.getDomRef()!.classList]).toContain(`qelUi${type}View`);
      expect(getComputedStyle(view.getDomRef()!)).toMatchObject({ display: "block", height: "90px" });

      view.destroy();
      clone.destroy();
      // The clone's id begins with `main` as well, so one filter finds the leftovers of both.
      expect(livingIds().filter((id) => id.startsWith("main") && !before.includes(id))).toEqual([]);
    },
  );
});

describe("creating a view", () => {
  // Creation is wrapped in a function, so that the error arises inside `expect` and not while the
  // table is built.
  it.each<[() => unknown, string]>([
    [() => ui.view("demo.form.Form"), "No view type specified."],
    [() => ui.view({ type: "constructor" }), "Unknown view type constructor specified."],
    [() => new View(), "mSettings must be given"],
    [() => ui.xmlview({ viewName: "a", viewContent: "b" }), "View name and view content are given."],
    [() => ui.xmlview({ viewName: "a", xmlNode: {} }), "View name/content AND an XML node are given."],
    [() => ui.xmlview({ viewName: "" }), "Neither view name/content nor an XML node is given."],
    [() => ui.xmlview({ viewContent: "<open>" }), "The following problem occurred: XML parse Error for "],
    [() => ui.xmlview("demo.form.Missing"), "demo/form/Missing.view.xml"],
    [() => ui.view({ type: "Template", viewContent: "a" }), "No view name is given."],
    [() => ui.view("bad", "demo.form.Malformed", "Template"), 'The template "bad" is malformed.'],
    [() => ui.htmlview({}), "Neither view name nor view content is given."],
    [() => ui.jsonview({ viewContent: "null" }), "error when parsing viewContent: null"],
    [() => ui.jsonview({ viewContent: 42 }), "viewContent must be a JSON string or object, but is a number"],
    [() => ui.jsview("id", ""), "Wrong arguments ('id', '')!"],
    [() => ui.jsview(undefined, "demo.form.Form"), "mSettings must be given"],
    [() => ui.controller(""), "Controller name ('sName' parameter) is required"],
    [() => ui.controller("qel.m.Button"), "Controller qel.m.Button couldn't be instantiated"],
  ])("refuses case %#", (create, message) => {
    // A string given to `toThrow` needs to be just a part of the message, which is why some
    // entries stop before the variable end.
    expect(create).toThrow(message);
  });

  // The controller and the script view are registered while the tests are collected, so they exist
  // by the time the table below names them.
  ui.controller("demo.Failing", {
    onInit() {
      throw new Error("refused");
    },
  });
  // Three buttons exist when the panel refuses its width: one already added to the view, one loose
  // in the unfinished array, and one made for the panel. The last two have no parent through which
  // the view could find them.
  ui.jsview("demo.FailingScript", {
    createContent(this: View) {
      this.addContent(new Button("added"));
      return [new Button("loose"), new Panel({ content: new Button(), width: "?" })];
    },
  });
  // Shared by two places in the JSON case, where the second gets the id `b`. With equal ids the
  // duplicate could cause the failure instead of the width.
  const button = { Type: "qel.m.Button", id: "ok" };
  const markup = (width: string) =>
    `<p data-qel-ui-type="qel.m.Panel" data-width="${width}"><b data-qel-ui-type="qel.m.Button" id="ok"></b></p>`;

  // Several definitions have valid controls before or inside the invalid part, so that there is
  // something to clean up when the creation breaks off.
  it.each<[string, object]>([
    ["XML", { viewContent: xmlText('<Text id="a"/><Panel><Button id="ok" data:key="1"/><h:p/>stray</Panel>') }],
    ["XML", { viewContent: xmlText('<List items="{/}"><CustomListItem/></List>', 'controllerName="demo.Failing"') }],
    [
      "JSON",
      { viewContent: { content: [button, { Type: "qel.m.Panel", content: { ...button, id: "b" }, width: "?" }] } },
    ],
    ["XML", { viewContent: xmlText('<Page id="page" title="Own header" showNavButton="true" backgroundDesign="?"/>') }],
    ["XML", { viewContent: xmlText('<Select id="select"><core:Item/></Select><Text width="?"/>') }],
    ["HTML", { viewContent: markup("?") }],
    ["JS", { viewName: "demo.FailingScript" }],
    ["Template", { viewName: "demo.form.Malformed" }],
  ])("leaves nothing registered when %s fails (%#)", (type, settings) => {
    const before = livingIds();
    expect(() => ui.view("failing", { ...settings, type })).toThrow();
    // The whole list of ids is compared, so controls with generated ids count too. A template view
    // uses its id for the template as well, hence the second check.
    expect([livingIds(), getCore().getTemplate("failing")]).toEqual([before, undefined]);
  });

  // Cleaning up after a failure must stop at controls that have found a place outside the view:
  // `shown` is in the static area, and `given` belongs to a panel that the script did not create.
  it("spares what a failing script has shown or given away", () => {
    const outside = owned(new Panel());
    ui.jsview("demo.Generous", {
      createContent() {
        owned(new InvisibleText("shown").toStatic());
        outside.addContent(new Button("given"));
        throw new Error("refused");
      },
    });
    expect(() => ui.jsview("demo.Generous")).toThrow("refused");
    expect(livingIds()).toEqual(expect.arrayContaining(["shown", "given"]));
  });

  // The definition itself names no controller. `onSave` can be found only if the attribute is read
  // after the preprocessor has set it.
  it("lets a preprocessor rework the definition before its root is read", () => {
    const preprocessor = vi.fn((root: Element) => {
      root.setAttribute("controllerName", "demo.form.Form");
      return root;
    });
    const xml = { preprocessor };
    expect(xmlView("", "", { preprocessors: { xml } }).getController()).toHaveProperty("onSave");
    // The preprocessor gets the root, its own settings, and a text that tells which view is being
    // processed.
    expect(preprocessor).toHaveBeenCalledWith(expect.anything(), xml, expect.stringContaining("XMLView#main ("));
  });

  it("hands the view to the content preprocessor once its content exists", () => {
    const seen: number[] = [];
    declare("demo.Counter");
    setObject("demo.Counter", { process: (view: View) => seen.push(view.getContent().length) });
    View._sContentPreprocessor = "demo.Counter";
    // The name is static and so holds for all views. It is reset even if the test fails, or later
    // views would run the counter too.
    onTestFinished(() => {
      View._sContentPreprocessor = undefined;
    });
    xmlView("<Text/><Text/>");
    // A single entry of 2 shows both that the processor ran once and that the two texts were there
    // by then.
    expect(seen).toEqual([2]);
  });

  it("offers the definition's bundle as a model, unless the settings bring one of that name", () => {
    const given = new JSONModel({ hello: "Given" });
    // No alias is given here, so the bundle becomes the model without a name, and `{hello}` finds
    // its text there.
    const content = { resourceBundleName: "demo.form.texts", content: { Type: "qel.m.Button", text: "{hello}" } };
    const view = owned(ui.jsonview({ viewContent: content }));
    expect((view.getContent()[0] as Button).getText()).toBe("Hello");

    const attributes = 'resourceBundleName="demo.form.texts" resourceBundleAlias="i18n"';
    // Both models claim the name `i18n`. The check is for identity, since a bundle under that name
    // would also be a model.
    expect(xmlView("", attributes, { models: { i18n: given } }).getModel("i18n")).toBe(given);
  });
});

describe("controllers", () => {
  const calls: string[] = [];
  // Needs a real function rather than an arrow function, as `this` must be the controller. Were
  // the content gone when a hook runs, the entry would end in `undefined`, which the expected list
  // does not allow.
  const hook = (name: string) =>
    function (this: Controller) {
      calls.push(`${name} ${this.byId("ok")?.getId()}`);
    };
  // The order matters: the expected calls are made from this list.
  const hooks = ["onInit", "onBeforeRendering", "onAfterRendering", "onExit"];
  Controller.extend("demo.Typed", Object.fromEntries(hooks.map((name) => [name, hook(name)])));

  it("hear of their own view's life only, while its content exists", () => {
    const view = xmlView('<Button id="ok" text="{text}"/>', 'controllerName="demo.Typed"');
    const listener = vi.fn();
    // The listener is attached to the original, yet the clone alone is rendered. Its one call
    // therefore comes from the copy that the clone took over.
    const clone = render(view.attachAfterRendering(listener).clone("copy"));
    expect(clone.byId("ok")!.getBindingPath("text")).toBe("text");
    clone.destroy();

    // The original adds nothing but its `onInit`, because it is not rendered and lives on. The
    // clone goes through all four hooks with its own button.
    expect(calls).toEqual(["onInit main--ok", ...hooks.map((name) => `${name} main-copy--ok`)]);
    expect(listener).toHaveBeenCalledOnce();
    expect(clone.getController()).toBeUndefined();
  });

  // A name without a dot is sought in the controller first and then globally, one with a leading
  // dot in the controller only, and one with a later dot globally.
  it("resolve handler names by the place of the first dot", () => {
    const [own, global] = [() => {}, () => {}];
    const controller = { save: own, demoCount: 1 };
    for (const name of ["demo.save", "demoCount", "demoGlobal"]) setObject(name, global);
    const found = ["save", ".save", "demo.save", "demoGlobal", ".demoGlobal", "demoCount"].map(
      (name) => View._resolveEventHandler(name, controller)?.[0],
    );
    // `demoCount` finds nothing although a global function has that name: the controller's
    // property of the same name, the number 1, comes first and is no function.
    expect(found).toEqual([own, own, global, global, undefined, undefined]);
    expect(own).toHaveProperty("_qelui_handlerName", ".save");
  });

  it("are not loaded in design mode", async () => {
    // The setting is part of the configuration with which a page boots, so the test needs a frame,
    // and must take `ui` from its window instead of the import.
    const frame = await bootFrame({ config: { "xx-designMode": "true", libs: "qel.m" } });
    const viewContent = xmlText('<Button id="ok" press="nowhere"/>', 'controllerName="demo.Missing"');
    const view = getObject<typeof ui>("qel.ui", undefined, frame.window)!.xmlview({ viewContent });
    // An empty object stands in for the controller that cannot be loaded, and `press` has a
    // listener although no function `nowhere` exists.
    expect(Object.keys(view.getController()!)).toEqual([]);
    expect(view.byId("ok")!.hasListeners("press")).toBe(true);
  });
});

describe("a JSON view", () => {
  it("leaves a given definition as it is, and warns of a handler that does not exist", () => {
    const warnings = logged("warning");
    // Returns a new object at each call, so that the comparison below has an untouched copy. If
    // the view wrote its prefixed ids into the definition, `labelFor` would differ.
    const define = () => ({
      content: [
        { Type: "qel.m.Label", labelFor: "ok" },
        { Type: "qel.m.Button", id: "ok", press: "gone" },
      ],
    });
    const viewContent = define();
    const view = owned(ui.jsonview("main", { viewContent }));

    expect(viewContent).toEqual(define());
    expect(view.byId("ok")!.hasListeners("press")).toBe(false);
    // The list must hold this one warning and no other; a missing handler is reported but does not
    // stop the view.
    expect(warnings).toEqual([expect.stringContaining('#main: event handler function "gone" is not a function')]);
  });

  it.each(["{path: 'name', formatter: '.up'}", { path: "name", formatter: ".up" }])(
    "finds its controller's formatters in %j, also for a template and a nested control",
    (title) => {
      Controller.extend("demo.Upper", {
        mark: "!",
        // The result is undefined while there is no name yet. Adding `this.mark` shows that the
        // formatter runs on the controller: `ash` becomes `ASH!`.
        up(this: { mark: string }, name?: string) {
          return name && name.toUpperCase() + this.mark;
        },
      });
      const template = { Type: "qel.m.StandardListItem", title };
      // The template lies two levels below the view, in a list within a box, so the controller has
      // to be handed down to reach its formatter.
      const list = { Type: "qel.m.List", items: { path: "/", template } };
      const viewContent = { controllerName: "demo.Upper", content: { Type: "qel.m.VBox", items: [list] } };
      const view = owned(ui.jsonview({ viewContent })).setModel(new JSONModel([{ name: "ash" }]));
      const [item] = ((view.getContent()[0] as VBox).getItems()[0] as List).getItems();
      expect((item as StandardListItem).getTitle()).toBe("ASH!");
    },
  );
});

describe("an HTML view", () => {
  it("takes its settings from the template element, unless the caller gave them", () => {
    const viewContent =
      '<template data-width="50%" data-height="1px" data-display-block="true" data-other="x"></template>';
    const view = owned(ui.htmlview({ viewContent, height: "2px" }));
    // The width comes from the template and the height from the caller, 2px against 1px. The text
    // `true` becomes a boolean, and the unknown `data-other` does no harm.
    expect([view.getWidth(), view.getHeight(), view.getDisplayBlock()]).toEqual(["50%", "2px", true]);
  });

  it("takes a list of nodes out of their parent", () => {
    const parent = document.createElement("div");
    parent.innerHTML = 'A<b data-qel-ui-type="qel.m.Text" data-text="B"></b>';
    // `childNodes` is a live list that shrinks as nodes leave the parent. Walking along it while
    // moving them would skip the second node.
    const view = render(ui.htmlview({ viewContent: parent.childNodes }));
    expect([view.getDomRef()!.textContent, parent.innerHTML]).toEqual(["AB", ""]);
  });

  it("shows controls inside its markup, follows its content, and destroys connected controls", () => {
    const viewContent = `<h2>A</h2><section><b data-qel-ui-type="qel.m.Text" id="b" data-text="B"></b>C</section>
      <b data-qel-ui-type="qel.m.Text" id="d" data-text="D"></b>`;
    const view = render(ui.htmlview({ viewContent }) as HTMLView);
    expect(view.getDomRef()!.querySelector("section")!.textContent).toBe("BC");

    const removed = view.removeContent(0)!;
    // The text is no longer part of the content, so its destruction below can come only from this
    // connection.
    view.connectControl(removed);
    flush();
    // The `B` is gone while the markup around it stays. White space is dropped because the
    // definition contains a line break.
    expect(view.getDomRef()!.textContent!.replace(/\s/g, "")).toBe("ACD");
    view.destroy();
    expect(removed.bIsDestroyed).toBe(true);
  });
});
