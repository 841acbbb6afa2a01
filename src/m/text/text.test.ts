/*
 * Checks the text, label and title controls by what the browser makes of them: measured heights,
 * computed font sizes, attributes and classes. Several tests hold on to a node and ask later
 * whether it is still connected, which tells a change in place from a new rendering.
 */
import { describe, expect, it, vi } from "vitest";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import CoreTitle from "../../core/items/Title";
import Button from "../button/Button";
import Page from "../page/Page";
import Toolbar from "../toolbar/Toolbar";
import Label from "./Label";
import Text from "./Text";
import Title from "./Title";

const LONG = "many short words ".repeat(60);
/**
 * The pixels that one line takes in these tests. Expected heights are multiples of it, so three
 * lines are 60.
 */
const LINE = 20;

describe("text", () => {
  it.each<[SettingsOf<"qel.m.Text">, lines: number]>([
    [{ text: "one\r\ntwo" }, 2],
    [{ text: "a".repeat(30) }, 3],
    [{ text: LONG, maxLines: 1 }, 1],
    [{ text: LONG, maxLines: 3, wrapping: false }, 1],
    [{ text: LONG, maxLines: 3 }, 3],
    [{ text: LONG, maxLines: 3, textDirection: "RTL" }, 3],
  ])("case %# takes its number of lines", (settings, lines) => {
    // In a monospace font 30 equal letters have a predictable width, and at 100 pixels they break
    // into three lines.
    const text = render(new Text({ width: "100px", ...settings }), "font-family: monospace");
    expect(text.$().height()).toBe(lines * LINE);
  });

  it("leaves clamping to the browser, except from right to left", () => {
    const text = render(new Text({ text: LONG, maxLines: 2 }));
    expect(text.$("inner").attr("style")).toBe("-webkit-line-clamp:2");
    text.setTextDirection("RTL");
    flush();
    // The browser's clamp gives way to a maximum height of 2 lines × 20 pixels.
    expect(text.$("inner").is(".qelMTextMaxLine[style='max-height: 40px;']:not(.qelMTextLineClamp)")).toBe(true);
  });

  it("changes its text in place", () => {
    const text = render(new Text({ text: "word", maxLines: 2 }));
    const inner = text.getDomRef("inner")!;
    expect(text.$().hasClass("qelMTextBreakWord")).toBe(true);
    // Shows that markup and entities stay literal text and that the carriage return is dropped.
    // The line break also means that the text is no longer a single word.
    text.setText("<b>\r\n&amp;");
    flush();
    expect([inner.isConnected, inner.textContent]).toEqual([true, "<b>\n&amp;"]);
    expect(text.$().hasClass("qelMTextBreakWord")).toBe(false);
  });

  it("measures the line height once, as soon as there is a node", () => {
    const text = new Text({ maxLines: 2 });
    expect([text.getLineHeight(), text.clampHeight(), text.clampText()]).toEqual([0, 0, undefined]);
    render(text).$().css({ lineHeight: "normal", fontSize: "16px" });
    // 1.2 × 16 is 19.2, rounded down to 19. That value is kept, so the new line height of 30
    // pixels still gives 2 × 19 = 38 until caching is turned off, and then 60.
    expect(text.getLineHeight()).toBe(19);
    text.$().css("lineHeight", "30px");
    expect(text.getClampHeight()).toBe(38);
    text.cacheLineHeight = false;
    expect(text.getClampHeight()).toBe(60);
  });

  it("cuts the text itself with few measurements, and only if it overflows", () => {
    const text = render(new Text({ text: LONG, maxLines: 2, width: "200px" }));
    const inner = text.getDomRef("inner")!;
    const measured = vi.spyOn(Element.prototype, "scrollHeight", "get");
    const cut = text.clampText()!;
    // The text has 1020 characters. Halving that range down to 1 takes ten rounds at most, with
    // one measurement each, plus one before and one after.
    expect(measured.mock.calls.length).toBeLessThan(15);
    // The cut counts the ellipsis, so one character less of the text remains. The height set
    // during the search must be gone again.
    expect([inner.textContent, inner.scrollHeight, inner.style.height]).toEqual([`${LONG.slice(0, cut - 1)}…`, 40, ""]);
    expect(text.setText("short").clampText()).toBeUndefined();
    expect(inner.textContent).toBe("short");
  });
});

describe("label", () => {
  it("points to the node by which its control wants to be named", () => {
    const field = owned(Object.assign(new Button("field"), { getIdForLabel: () => "field-inner" }));
    const label = render(new Label({ labelFor: field, required: true, design: "Bold" }));
    // `for` takes the inner id that the control asks for, while `aria-labelledby` keeps the
    // control's own.
    expect(label.$().is("[for=field-inner][aria-labelledby=field][aria-required=true].qelMLabelRequired")).toBe(true);
    expect(label.getDomRef()!.style.fontWeight).toBe("bold");

    label.setLabelFor(null);
    flush();
    expect(label.$().is("[for], [aria-labelledby], .qelMLabelTBHeader")).toBe(false);
  });

  it("changes text and tooltip in place", () => {
    const label = render(new Label({ tooltip: "old" }));
    const node = label.getDomRef()!;
    const shown = () => [node.textContent, node.getAttribute("title"), node.classList.contains("qelMLabelNoText")];
    label.setText("<a> & b").setTooltip('"new"');
    flush();
    expect(shown()).toEqual(["<a> & b", '"new"', false]);
    label.setText(null).setTooltip(null);
    flush();
    expect([node.isConnected, ...shown()]).toEqual([true, "", null, true]);
  });
});

describe("title", () => {
  it.each<[SettingsOf<"qel.m.Title">, string]>([
    [{}, "div[role=heading].qelMTitleStyleAuto.qelMTitleMaxWidth:not([class*=Align])"],
    [{ level: "H2", titleStyle: "H5" }, "h2.qelMTitleStyleH5:not([role])"],
    [{ textAlign: "End", width: "5rem" }, ".qelMTitleAlignEnd[style='width:5rem']:not(.qelMTitleMaxWidth)"],
  ])("renders %j", (settings, selector) => {
    expect(render(new Title(settings)).$().is(selector)).toBe(true);
  });

  it("shows an associated title in its own place, for as long as that exists", () => {
    const associated = new CoreTitle({ text: "Theirs", level: "H3" });
    const title = render(new Title({ text: "Own", level: "H1", tooltip: "own", title: associated }));
    const shown = () => [title.getDomRef()!.tagName, title.$().text(), title.$().attr("title")];
    // The tooltip is undefined because the associated title has none, and the title's own must not
    // fill the gap.
    expect(shown()).toEqual(["H3", "Theirs", undefined]);
    associated.destroy();
    // The association is looked up at each rendering, so after the destruction this falls back to
    // the title's own values.
    title.rerender();
    expect(shown()).toEqual(["H1", "Own", "own"]);
  });
});

it("sizes titles, and labels that label nothing, as the heading of a transparent toolbar", () => {
  const content = [new Title(), new Label(), new Label({ labelFor: "field" })];
  render(new Toolbar({ design: "Transparent", content }));
  expect(content.map((control) => control.$().css("font-size"))).toEqual(["18px", "18px", "14px"]);
  const status = new Label({ text: "3 orders" });
  // This label names nothing either, but in a page's footer it keeps the normal size.
  render(new Page({ footer: new Toolbar({ content: status }) }));
  expect(status.$().css("font-size")).toBe("14px");
});
