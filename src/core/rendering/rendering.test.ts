/*
 * Checks the way from a renderer's calls to nodes in the page. Markup is first collected by a
 * writer, then `flush` or `render` inserts it, clears away old nodes and runs the after-rendering
 * hooks. The tests compare parsed DOM rather than strings where escaping matters. Others cover
 * nodes that must stay, such as inline templates and preserved content, and how renderers inherit
 * from each other.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { flush, logged, owned, render, showMarkup } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import { declare } from "../../kit/modules";
import { $ } from "../../platform/dom";
import Control from "../Control";
import { Box, Field } from "../fixtures/controls";
import Renderer from "./Renderer";
import RenderManager, { type AccessibilityProperties, type RenderWriter } from "./RenderManager";

const stage = (html: string) => showMarkup(html)[0];

/** The attributes of a tag that `write` has filled. */
function attributes(write: (rm: RenderWriter) => unknown): Record<string, string> {
  // The tag stays open until `write` has added its attributes; only then is it closed and
  // inserted. Reading the attributes from the parsed node yields unescaped values.
  const rm = new RenderManager().write("<p");
  write(rm);
  const target = stage("");
  rm.write("></p>").flush(target);
  return Object.fromEntries(Array.from(target.children[0].attributes, ({ name, value }) => [name, value]));
}

describe("writing", () => {
  // The cases with quotes would end the attribute early and add an `id` if the value were written
  // raw. A null style is skipped, while a null attribute is still written, with an empty value.
  it.each<[string, (rm: RenderWriter) => unknown, object]>([
    ["sorts classes", (rm) => rm.addClass("b").addClass("a").addClass("b").writeClasses(), { class: "a b" }],
    ["skips what is empty", (rm) => rm.addClass("").addStyle("top", null).writeClasses().writeStyles(), {}],
    ["writes empty classes for false", (rm) => rm.writeClasses(false), { class: "" }],
    ["keeps quotes in a class", (rm) => rm.addClass('a" id="x').writeClasses(), { class: 'a" id="x' }],
    ["keeps quotes in a style", (rm) => rm.addStyle("top", '0" id="x').writeStyles(), { style: 'top:0" id="x' }],
    ["escapes values", (rm) => rm.writeAttributeEscaped("a", '"<&').writeAttribute("b", null), { a: '"<&', b: "" }],
  ])("%s", (_, write, expected) => {
    expect(attributes(write)).toEqual(expected);
  });

  // The field itself contributes `disabled` and the label "a". A null or an empty string removes a
  // state, undefined leaves it alone, a plain value replaces it, and `append` adds to it: "a" and
  // "b" become "a b".
  it.each<[AccessibilityProperties, object]>([
    [{ role: "textbox" }, { role: "textbox", "aria-disabled": "true", "aria-labelledby": "a" }],
    [{ disabled: null, labelledby: "b" }, { "aria-labelledby": "b" }],
    [
      { disabled: false, labelledby: { value: "b", append: true } },
      { "aria-disabled": "false", "aria-labelledby": "a b" },
    ],
    [{ disabled: undefined, labelledby: "" }, { "aria-disabled": "true" }],
  ])("lays %j over the states of the element", (properties, expected) => {
    const field = owned(new Field({ enabled: false, ariaLabelledBy: "a" }));
    expect(attributes((rm) => rm.writeAccessibilityState(field, properties))).toEqual(expected);
  });

  it("names the global that a control without a renderer lacks", () => {
    // Only the name is declared and no renderer is provided, so the error has to tell which global
    // was expected.
    declare("fixture.rendering.LampRenderer");
    const Lamp = Control.extend("fixture.rendering.Lamp");
    expect(() => getCore().createRenderManager().getHTML(new Lamp())).toThrow("'fixture.rendering.LampRenderer'");
    // An object without a `render` function is no usable renderer either; here the message names
    // the control.
    const Misspelt = Control.extend("fixture.rendering.Misspelt", { renderer: { redner() {} } });
    expect(() => getCore().createRenderManager().getHTML(new Misspelt())).toThrow("Misspelt#");
  });

  it("leaves the states to the parent last, and writes none when accessibility is off", () => {
    const field = new Field();
    // The parent's hook changes the level from the 1 passed in to 2, which shows that it runs
    // after the given properties are applied.
    Object.assign(owned(new Box({ content: field })), {
      enhanceAccessibilityState: (_: Control, state: object) => Object.assign(state, { level: 2 }),
    });
    const write = (rm: RenderWriter) => rm.writeAccessibilityState(field, { level: 1 });
    expect(attributes(write)).toEqual({ "aria-level": "2" });
    vi.spyOn(getCore().getConfiguration(), "getAccessibility").mockReturnValue(false);
    expect(attributes(write)).toEqual({});
  });
});

it("is handed out as a facade, and keeps renderers from the page even at the end of a chain", () => {
  // Returns the end of a call chain, so the test can inspect what a renderer gets hold of there.
  const renderer = vi.fn((rm: RenderWriter) => rm.write("<p>").writeEscaped("text"));
  const Probe = Control.extend("fixture.control.Probe", { renderer });
  const facade = getCore().createRenderManager();
  // Only collects markup; without a flush nothing reaches the page.
  facade.renderControl(owned(new Probe()));

  const writerMethods = Object.keys(renderer.mock.results[0].value);
  // The order counts too, as the joined names are compared.
  expect(writerMethods.join(" ")).toBe(
    "renderControl write writeEscaped translate writeAcceleratorKey writeControlData writeElementData " +
      "writeAttribute writeAttributeEscaped addClass writeClasses addStyle writeStyles writeAccessibilityState " +
      "writeIcon getConfiguration getHTML cleanupControlWithoutRendering",
  );
  // The three extra methods are for callers outside a renderer. A renderer that could flush would
  // interfere with the output being collected.
  expect(Object.keys(facade)).toEqual([...writerMethods, "render", "flush", "destroy"]);
});

describe("flush", () => {
  // The target holds "a" and "b". Without a position they are replaced, 1 inserts after the first
  // child, and 3 exceeds the two children, so the markup goes to the end.
  it.each([
    [undefined, "X"],
    [true, "abX"],
    [0, "Xab"],
    [1, "aXb"],
    [3, "abX"],
  ])("at %s gives %s and removes the control's old node", (position, text) => {
    // The box already stands elsewhere in the page, so its old node has to go when the new markup
    // arrives.
    const box = render(new Box({ text: "X" }));
    const oldNode = box.getDomRef();
    const target = stage("<i>a</i><i>b</i>");
    const rm = new RenderManager();
    rm.renderControl(box);
    rm.flush(target, false, position);
    expect([target.textContent, oldNode?.isConnected]).toEqual([text, false]);
  });

  it("runs the after-rendering hooks of controls with output, children first, and refuses to render in them", () => {
    const errors = logged("error");
    // Neither the invisible nor the blank box has output of its own, so their hooks must stay
    // silent.
    const content = [new Box("shown"), new Box("hidden", { visible: false }), new Box("blank", { blank: true })];
    const parent = owned(new Box("parent", { content }));
    const [rm, target, calls] = [new RenderManager(), stage(""), [] as string[]];
    for (const box of [parent, ...content]) box.addDelegate({ onAfterRendering: () => calls.push(box.getId()) });
    // Rendering again from inside a hook is refused: it logs an error and leads to no second round
    // of calls.
    parent.addDelegate({ onAfterRendering: () => rm.render(parent, target) });

    rm.render(parent, target);
    expect(calls).toEqual(["shown", "parent"]);
    expect(errors).toEqual(["Render must not be called within Before or After Rendering Phase. Call ignored."]);
  });
});

it("fills and empties an inline template, but keeps its node", () => {
  const target = stage('<section id="inline">template</section>');
  const template = target.children[0];
  RenderManager.markInlineTemplate($(target).children());
  // The box shares its id with the section, which makes the marked section the node it renders
  // into.
  const box = owned(new Box("inline", { text: "a" }));
  getCore().createRenderManager().render(box, target);
  expect(template.textContent).toBe("a");
  // Empty output clears the template, where an ordinary node would be removed.
  getCore().createRenderManager().render(box.setBlank(true), target);
  expect([template.parentElement, template.innerHTML]).toEqual([target, ""]);
});

it("leaves display and focus as they were when it forces a repaint", () => {
  const field = render(new Field());
  // An explicit inline value, so that a repaint which toggles `display` has to put back this value
  // and not just clear it.
  field.$().css("display", "block");
  // Hiding a focused node can cost it the focus, so the repaint has to restore that as well.
  field.focus();
  RenderManager.forceRepaint(field.getId());
  expect([field.getDomRef()?.style.display, document.activeElement]).toEqual(["block", field.getDomRef()]);
});

it("removes the node of a control that now renders nothing, unless its parent keeps the place", () => {
  const [dropped, kept] = [new Box(), new Box()];
  const parent = render(new Box({ content: [dropped, kept] }));
  // The hook answers true for `kept` alone. For `dropped` it answers false, so the node is taken
  // out as if there were no hook.
  Object.assign(parent, { _onChildRerenderedEmpty: (child: Control) => child === kept });
  for (const box of [dropped, kept]) box.setBlank(true);
  flush();
  expect([dropped.isActive(), kept.isActive()]).toEqual([false, true]);
});

describe("preserved content", () => {
  const ids = (owner: string) => Array.from(RenderManager.findPreservedContent(owner), ({ id }) => id);
  // The area outlives a test, so leftover nodes could turn up in the next one. This has to be
  // called inside a running test, where `onTestFinished` can register.
  const cleanUp = () => onTestFinished(() => RenderManager.getPreserveAreaRef().replaceChildren());

  it("is gathered at any depth, except in other UI areas", () => {
    cleanUp();
    const marked = (id: string, inside = "") => `<div id="${id}" data-qel-ui-preserve="a.b:c">${inside}</div>`;
    // `y` is nested in `x` and both have the same owner; `z` has it too but lies in another UI
    // area, where the search stops.
    const root = stage(`<p></p><div>${marked("x", marked("y"))}</div><div data-qel-ui-area>${marked("z")}</div>`);
    RenderManager.preserveContent(root);
    // `x` is moved first and its children are visited afterwards, so `y` ends up beside it in the
    // area, not inside. The dots and colons in the owner's id do no harm, as owners are compared
    // as plain keys.
    expect(ids("a.b:c")).toEqual(["x", "y"]);
  });

  it("survives the rendering of its control, which takes the place of the dummy", () => {
    cleanUp();
    const child = new Box("kept", { text: "a" });
    const parent = render(new Box({ content: [child, new Box({ text: "b" })] }));
    RenderManager.markPreservableContent(child.$(), "kept");
    child.setText("c").rerender();
    // "cb" shows that the new output stands before its sibling, where the dummy was; two children
    // show that the dummy is gone. The old node still waits in the area.
    expect([parent.$().text(), parent.$().children().length, ids("kept")]).toEqual(["cb", 2, ["kept"]]);
  });
});

describe("renderers", () => {
  const Base = {
    render(rm: RenderWriter, control: Control): void {
      rm.write("<p").writeControlData(control).write(">");
      // Called through `this`, so a renderer that extends this one can replace the hook.
      this.renderText(rm, control);
      rm.write("</p>");
    },
    renderText(rm: RenderWriter, _control: Control): void {
      rm.write("base");
    },
  };

  it("reach the hooks of the renderer that extends them", () => {
    const Extended = Renderer.extend(Base, {
      renderText(rm, box: Box) {
        // Runs the inherited hook with the extending renderer as `this`, so hooks called from
        // there would still be the overridden ones.
        Base.renderText.call(this, rm, box);
        this.renderSuffix(rm, box);
      },
      renderSuffix(rm: RenderWriter, box: Box): void {
        rm.writeEscaped(box.getText());
      },
    });
    const Sub = Box.extend("fixture.control.Extending", { renderer: Extended });
    expect(
      render(new Sub({ text: "+own" }))
        .$()
        .text(),
    ).toBe("base+own");
  });

  it("are inherited by members or by name, and called for an invisible control that declares `visible` itself", () => {
    // A control that declares `visible` itself takes charge of it, so its renderer runs even when
    // the value is false.
    const Parent = Control.extend("fixture.control.Parent", {
      renderer: Base,
      metadata: { properties: { visible: "boolean" } },
    });
    // Only `renderText` is given; `render` comes from the parent's renderer, and its call through
    // `this` finds the new hook.
    const ByMembers = Parent.extend("fixture.control.ByMembers", {
      renderer: { renderText: (rm: RenderWriter) => rm.write("sub") },
    });
    // The name is that of the renderer which defining `Parent` has registered, so `Parent` must be
    // defined first.
    const ByName = Parent.extend("fixture.control.ByName", { renderer: "fixture.control.ParentRenderer" });
    expect(
      [ByMembers, ByName].map((Class) =>
        render(new Class({ visible: false }))
          .$()
          .text(),
      ),
    ).toEqual(["sub", "base"]);
  });

  // Begin and End depend on the direction. "Inherit" takes it from the surroundings, which run
  // left to right here, so End gives "right". Initial yields no alignment at all.
  it.each([
    ["Begin", "RTL", "right"],
    ["End", "RTL", "left"],
    ["End", "Inherit", "right"],
    ["Center", "LTR", "center"],
    ["Initial", "LTR", ""],
  ] as const)("align %s in %s as %j", (align, direction, css) => {
    expect(Renderer.getTextAlign(align, direction)).toBe(css);
  });
});
