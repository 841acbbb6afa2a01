/*
 * Exercises how the HTML control keeps, replaces, hides and sanitizes its DOM over several
 * renderings. Except for the last test, the cases start from `show`, which renders one control and
 * records what its `afterRendering` reports. They then compare the page with the preserve area,
 * because leftover content in either place could come back in a later rendering. Changes that only
 * invalidate take effect at `flush`, so an expectation placed before it checks what happened at
 * once.
 */
import { describe, expect, it, vi } from "vitest";
import { nodeOf } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import { Box } from "../fixtures/controls";
import RenderManager from "../rendering/RenderManager";
import HTML from "./HTML";

const HOSTILE = '<div><b onclick="x()">a</b></div>';

/** A rendered control, the box around it, and `isPreservedDOM` of each of its renderings. */
function show(settings: SettingsOf<"qel.ui.core.HTML">, prepare?: (html: HTML) => void) {
  const renderings: boolean[] = [];
  const html = new HTML("box", settings);
  // Attached before the first rendering, so that entry 0 of the list belongs to that one.
  html.attachAfterRendering((event) => renderings.push(event.getParameter("isPreservedDOM")));
  prepare?.(html);
  // The area is fixed here, so `renderParent` still renders the original one after a test has
  // moved the control elsewhere.
  const area = render(html).getUIArea()!;
  const renderParent = () => {
    area.invalidate();
    flush();
  };
  return { html, renderings, renderParent, page: area.getRootNode() as HTMLElement };
}

const parked = () => RenderManager.getPreserveAreaRef().textContent;

describe("rendering", () => {
  it.each([true, false])("puts the earlier DOM back or parses again (preferDOM: %s)", (preferDOM) => {
    const { html, page, renderings, renderParent } = show({ content: "<div>a</div>", preferDOM });
    expect(page.innerHTML).toBe('<div data-qel-ui-preserve="box" id="box">a</div>');
    // This change exists in the DOM alone: "ab" afterwards proves that the nodes were kept, "a"
    // that `content` was parsed again.
    nodeOf(html).append("b");
    html.rerender();
    renderParent();
    expect([page.textContent, page.childNodes.length, parked()]).toEqual([preferDOM ? "ab" : "a", 1, ""]);
    expect(renderings).toEqual([false, preferDOM, preferDOM]);
  });

  it("keeps the text between several roots", () => {
    const { html, page, renderParent } = show({ content: "<b>a</b> and <i>b</i>" });
    // Moving the control into a box empties its first area, hence the empty page text at the end.
    const box = render(new Box({ content: [html] }));
    box.rerender();
    renderParent();
    expect([nodeOf(box).textContent, page.textContent]).toEqual(["a and b", ""]);
  });

  // The text "body" contains no element, so parsing yields no nodes; taken as a selector it would
  // match the page's body.
  it.each([undefined, "body"])("leaves no node for the content %j, and shows later content", (content) => {
    const { html, page, renderings } = show({ content });
    expect([page.innerHTML, html.bOutput, renderings]).toEqual(["", false, [false]]);
    html.setContent("<p>a</p>");
    flush();
    expect(page.textContent).toBe("a");
  });

  it("runs scripts when it parses the content, and at no other time", () => {
    const ran = vi.fn();
    vi.stubGlobal("ran", ran);
    const content = `<div><script src="/services/mirror?body=ran(1)"></script><script>ran(2)</script></div>`;
    const { html, renderParent } = show({ content });
    // The first rendering parses with scripts kept. This one puts the same nodes back, and
    // `setContent` parses without scripts, so each script has run once.
    renderParent();
    html.setContent(content);
    expect(ran.mock.calls).toEqual([[1], [2]]);
  });

  it("warns of unsupported roots and settings", () => {
    const warnings = logged("warning");
    const { html } = show({ content: '<p id="x"></p><p></p>' });
    // The id goes to the first root that has none, here the second paragraph.
    expect(nodeOf(html).previousElementSibling?.id).toBe("x");
    html.addStyleClass("wide").setContent('<p id="x"></p>');
    expect(warnings).toEqual([
      "[Unsupported Feature]: Element qel.ui.core.HTML#box has rendered 2 root nodes!",
      expect.stringContaining("doesn't support custom style classes"),
      "[Unsupported Feature]: Id of HTML Control 'box' does not match with content id 'x'!",
    ]);
  });
});

describe("new content", () => {
  it("replaces the DOM at once, without the text around it", () => {
    const { html, page, renderings } = show({ content: "<div>a</div>" });
    // Parsing cuts off whatever lies before the first element and after the last, so "x", the
    // comment and "z" disappear.
    html.setContent("x <!-- y --><p>b</p> z");
    expect([page.textContent, nodeOf(html).localName]).toEqual(["b", "p"]);
    flush();
    expect(renderings).toEqual([false]);
  });

  it.each(["<p>a</p> and <p>b</p>", '<p id="x">a</p>'])("leaves nothing of %s", (content) => {
    const { html, page } = show({ content });
    html.rerender();
    html.setContent("<p>new</p>");
    flush();
    expect([page.textContent, parked()]).toEqual(["new", ""]);
  });

  it("can be given as nodes, before or after the first rendering", () => {
    const [first, second] = [document.createElement("p"), document.createElement("p")];
    const { html, page, renderings } = show({}, (unrendered) => unrendered.setDOMContent(first));
    // Nodes given before the first rendering wait in the preserve area, so even that rendering
    // reports preserved DOM.
    expect([html.getDomRef(), renderings]).toEqual([first, [true]]);
    html.setDOMContent(second);
    expect([[...page.children], second.id]).toEqual([[second], "box"]);
  });
});

describe("an invisible control", () => {
  function hide(content: string) {
    const shown = show({ content });
    shown.html.setVisible(false);
    flush();
    return shown;
  }

  it.each(["hidden", "about to show"])("shows the content that it was given while %s", (moment) => {
    const { html, page, renderings } = hide("<p>old</p>");
    // Without a flush the control is already visible while its placeholder is still in the page,
    // so the new content may replace that at once.
    if (moment === "about to show") html.setVisible(true);
    html.setContent("<p>new</p>");
    expect([page.textContent, renderings]).toEqual([moment === "hidden" ? "" : "new", [false]]);
    html.setVisible(true);
    flush();
    expect([page.textContent, parked()]).toEqual(["new", ""]);
  });

  it("hides all its roots, and takes them along when it is destroyed", () => {
    const { html, page } = hide("<p>a</p><p>b</p>");
    // The second root lacks the control's id, and `onAfterRendering` has to move it to the
    // preserve area itself.
    expect([page.textContent, parked()]).toEqual(["", "ab"]);
    html.destroy();
    expect([page.innerHTML, parked()]).toEqual(["", ""]);
  });
});

describe("sanitizing", () => {
  it("stores the sanitized text", () => {
    // The order of the settings matters: sanitizing is on before `content` is set. The next test
    // passes them the other way round, and the raw text is stored.
    expect(show({ sanitizeContent: true, content: HOSTILE }).html.getContent()).toBe("<div><b>a</b></div>");
  });

  it.each([true, false])("covers content that was stored earlier (switched on before rendering: %s)", (early) => {
    const { html, page } = show({ content: HOSTILE, sanitizeContent: early });
    html.setSanitizeContent(true);
    flush();
    expect([html.getContent(), page.querySelector("b")?.outerHTML]).toEqual([HOSTILE, "<b>a</b>"]);
  });
});

it("keeps and replaces content whose id stands below its root", () => {
  const { html, renderings, renderParent } = show({ content: '<div><p id="box">old</p></div>' });
  const page = html.getUIArea()!.getRootNode();
  html.rerender();
  renderParent();
  expect([page.textContent, renderings]).toEqual(["old", [false, true, true]]);
  // The whole `div` has to go, not just the paragraph that carries the id.
  html.setContent("<p>new</p>");
  expect(page.textContent).toBe("new");
});

it("looks through the preserve area once for all rows of a rendering", () => {
  const rows = Array.from({ length: 50 }, () => new HTML({ content: "<p>row</p>" }));
  const list = render(new Box({ content: rows }));
  const reads = vi.spyOn(Element.prototype, "getAttribute");
  const readsFor = (count: number) => {
    // The list only grows, so the smaller count must be measured first.
    while (list.getContent().length < count) list.addContent(rows[0].clone());
    flush();
    // Drops the reads made while rows were added, leaving those of one rendering.
    reads.mockClear();
    list.rerender();
    return reads.mock.calls.length;
  };
  // Four times the rows may cost less than five times the reads. A search of the area for each row
  // would cost about sixteen times as many.
  expect(readsFor(50) * 5).toBeGreaterThan(readsFor(200));
});
