/*
 * Checks what sanitizeHTML drops from markup and what it keeps. The first test draws its cases
 * from the engine's own element and attribute tables, so a matching entry added there is covered
 * without a new row. The tests with rows compare exact output strings, except the layout test,
 * which renders the result between two paragraphs and measures it. The last test boots a frame,
 * because it needs a window in which the engine has not been fetched yet.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../test/support/frame";
import { owned, showMarkup } from "../../test/support/stage";
import Control from "../core/Control";
import { html4 } from "../platform/sanitizer/html4";
import { sanitizeHTML } from "./sanitize";

it("lets no unsafe element, and no attribute that takes script or an address, pass with script in it", () => {
  const unsafe = Object.keys(html4.ELEMENTS).filter((name) => html4.ELEMENTS[name]! & html4.eflags.UNSAFE);
  expect(unsafe.sort().join(" ")).toBe("base body embed head html link meta noscript object param script style title");

  // Keys read element::attribute, with * in place of an element name for attributes not tied to
  // one.
  const risky = Object.keys(html4.ATTRIBS).filter((key) =>
    /::(?:on\w+|href|src|srcdoc|(?:form)?action|cite|poster|icon|data|manifest|usemap)$/.test(key),
  );
  // Guards the last check: if the pattern matched no key, the empty list would pass without
  // testing anything.
  expect(risky).toEqual(expect.arrayContaining(["*::onclick", "a::href", "video::poster", "button::formaction"]));
  // The key "*::onclick" is tried as <p onclick="javascript:x()">, since * is no element name.
  const passes = (key: string) => {
    const [element, attribute] = key.replace("*", "p").split("::");
    return sanitizeHTML(`<${element} ${attribute}="javascript:x()">`).includes("javascript");
  };
  expect(risky.filter(passes)).toEqual([]);
});

describe("sanitized markup", () => {
  // Each row is already written as the sanitizer serializes it, down to the &quot; and the closing
  // semicolon in styles, because input and output must be the same string.
  it.each([
    '<p class="a" title="javascript: a primer">a &lt; b<br></p>',
    '<a href="https://example.org/?a=1" target="_blank">a</a><a href="mailto:a@example.org">b</a><a href="#c">c</a>',
    '<table border="1"><tbody><tr><td colspan="2">a</td></tr></tbody></table>',
    '<iframe src="page.html">no frames</iframe><img src="a.png" usemap="#map">',
    '<textarea rows="2">&lt;b&gt;</textarea>',
    '<p style="color: rgb(1, 2, 3); text-align: center; background-image: url(&quot;a.png&quot;);"></p>',
    '<div style="contain: paint;"><p style="width: calc(50% - 1em);"></p></div>',
  ])("keeps %s", (html) => {
    expect(sanitizeHTML(html)).toBe(html);
  });

  // Some rows hide the script from a plain text search: &#9; is a tab, which browsers ignore
  // inside a scheme, and v\61r is var written with a CSS escape.
  it.each([
    ['<DIV ALIGN="left" onclick="x()" data-qel-ui="id" href="a">a</DIV>', "<div>a</div>"],
    ["<script>x()</script><style>*{top:0}</style><title>t</title><object></object><embed>a", "a"],
    ["<html manifest=a><body onload=x()><center><font>a</font></center></body></html>", "a"],
    ['<command label="a"><b onclick="x()">b</b>c', '<command label="a"></command><b>b</b>c'],
    ['<a class="note qelUiBLy QELMBtn reelScrim" id="qel-ui-static">a</a>', '<a class="note">a</a>'],
    ['<label for="__box0-CB" id="own"></label><input form="__form0">', '<label id="own"></label><input>'],
    ["<frameset></frameset><b>a</b>", "<b>a</b>"],
    ["<svg><a><script>x()</script></a></svg><math><p>a", "<p>a</p>"],
    ['<iframe srcdoc="hello"><img src=a onerror=x()></iframe>', "<iframe></iframe>"],
    ['<a href=" JaVa&#9;Script:x()">a</a><form action="&#1;javascript:x()"></form>', "<a>a</a><form></form>"],
    ['<img src="data:text/html,a" usemap="https://example.org/#m"><a href="intent://a"></a>', "<img><a></a>"],
    ['<p style="color:red;position:fixed;background-image:url(javascript:x)">', '<p style="color: red;"></p>'],
    ['<p style="--a:url(javascript:x);background:var(--a);cursor:v\\61r(--b);width:expression(x())">', "<p></p>"],
  ])("reduces %s", (html, expected) => {
    expect(sanitizeHTML(html)).toBe(expected);
  });

  it.each([
    "position: absolute; inset: -500px",
    "position: relative; top: -60px",
    "display: block; margin: -60px -500px; padding: 60px",
    "display: block; transform: scale(50)",
    "float: left; width: 500vw; height: 90px; margin-bottom: -90px",
    "padding: 200px; font-size: 20px",
    "font-size: 500px; line-height: 0",
    "display: inline-block; width: 0; height: 0; outline: 500px solid; box-shadow: 0 0 0 500px",
  ])("paints and takes presses only inside its own box: %s", (style) => {
    for (const html of [`<a href="#" style="${style}">a</a>`, `<p><i>a</i><a href="#" style="${style}">a</a></p>`]) {
      const [top, middle, bottom] = showMarkup("<p>before</p><div></div><p>after</p>").children();
      middle.innerHTML = sanitizeHTML(`${html}b`);
      // Sanitizing the result again must change nothing, even after the browser has parsed and
      // serialized it.
      expect(sanitizeHTML(middle.innerHTML)).toBe(middle.innerHTML);
      const own = middle.getBoundingClientRect();
      for (const around of [top, bottom]) {
        const { x, y, width, height } = around.getBoundingClientRect();
        // The boxes may touch but not overlap: a neighbour starts at or below the bottom of the
        // middle box, or ends at or above its top.
        expect(y >= own.bottom || y + height <= own.top).toBe(true);
        // The link can paint outside its parent's box, which the rectangles don't show, so points
        // near both edges and in the centre are probed too. elementsFromPoint also lists covered
        // elements.
        for (const share of [0.01, 0.5, 0.99]) {
          expect(document.elementsFromPoint(x + width * share, y + height / 2)).not.toContain(
            middle.querySelector("a"),
          );
        }
      }
    }
  });

  it("cannot take the id of a control", () => {
    owned(new Control("save"));
    expect(sanitizeHTML('<p id="save"></p>')).toBe("<p></p>");
  });
});

it("fetches the engine on first use, and keeps only listed URLs once there is a list", async () => {
  const frame = await bootFrame();
  const { _sanitizeHTML, addUrlWhitelist } = frame.kit;
  expect("html4" in frame.window).toBe(false);
  addUrlWhitelist("https", "*.example.org", 443, "/img/*");
  addUrlWhitelist("geo");
  addUrlWhitelist("javascript");

  const passes = (url: string) => _sanitizeHTML(`<a href="${url}"></a>`).includes("href");
  expect(["HTTPS://cdn.Example.org/img/a.png", "geo:1,2", "own/page.html"].filter((url) => !passes(url))).toEqual([]);
  // Most entries miss the listed https rule in one respect: scheme, port, path after resolving
  // "..", or host. In the fourth, the host is what follows the @, and it ends in example.org
  // without the dot that "*.example.org" asks for. The javascript URL stays out although its
  // scheme was listed.
  expect(
    [
      "http://cdn.example.org/img/a.png",
      "https://cdn.example.org:8443/img/a.png",
      "https://cdn.example.org/img/../secret",
      "https://cdn.example.org@badexample.org/img/a.png",
      "\\\\elsewhere.test/a",
      "javascript:x()",
    ].filter(passes),
  ).toEqual([]);
  expect("html4" in frame.window).toBe(true);
});
