/*
 * Checks the library's small helpers by their return values, the markup they produce and the
 * messages they log. Most tests call the helpers directly in the runner's own document. Where the
 * outcome depends on the device or changes the page's address, the test boots a frame and takes
 * the helper from there. The background tests share `paint`, which renders a root with a layer
 * inside it, so that their styles can be read back.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { picture } from "../../../test/gallery/pictures";
import { bootFrame } from "../../../test/support/frame";
import { inLanguage } from "../../../test/support/language";
import { logged, owned, showMarkup } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import library from "../library";
import Text from "../text/Text";
import PopupHelper from "./PopupHelper";
import URLHelper from "./URLHelper";

const { BackgroundHelper, ImageHelper, touch } = library;

describe("small helpers", () => {
  it("keeps the first locale", () => {
    // This call has to come before the change of language, because the first answer is the one
    // that must stick.
    const locale = library.getLocale();
    inLanguage("de");
    expect(library.getLocale()).toBe(locale);
    expect(library.getLocaleData().getMonths("wide")[0]).toBe("January");
  });

  it("tells valid dates from everything else", () => {
    const values = [new Date(), new Date(NaN), 5, "2020-01-01", null];
    // Null comes back as null and not as false, so callers can rely on truthiness only.
    expect(values.map(library.isDate)).toEqual([true, false, false, false, null]);
  });

  it("finds the nearest scroll delegate, but looks further for a transform scroller", () => {
    class TransformScroller {}
    vi.stubGlobal("TransformScroller", TransformScroller);
    onTestFinished(() => void vi.unstubAllGlobals());
    const delegate = { _scroller: new TransformScroller() };
    const leaf = new Text();
    const inner = Object.assign(new Text({ dependents: [leaf] }), { getScrollDelegate: () => undefined });
    const outer = owned(Object.assign(new Text({ dependents: [inner] }), { getScrollDelegate: () => delegate }));

    // The search starts at the parent and ends at the first control with a `getScrollDelegate`,
    // even one that returns undefined. So `leaf` stops at `inner` and gets nothing, `inner` gets
    // the delegate of `outer`, and `outer` doesn't find its own.
    expect([leaf, inner, outer, {}].map(library.getScrollDelegate)).toEqual([
      undefined,
      delegate,
      undefined,
      undefined,
    ]);
    expect(library.getTransformScroller(leaf)).toBe(delegate._scroller);
  });

  it("finds and counts touches", () => {
    const errors = logged("error");
    const box = showMarkup("<p id='box'><b></b></p>").children();
    const touches = [document.body, box[0], box[0].children[0]].map((target, identifier) => ({ target, identifier }));

    // A touch is found by its identifier or by an object that carries one. Identifier 0 is falsy
    // and must still match.
    expect([0, { identifier: 2 }, 7].map((each) => touch.find(touches, each))).toEqual([
      touches[0],
      touches[2],
      undefined,
    ]);
    // The paragraph counts itself and the `b` inside it, but not the body around it, hence 2. An
    // unknown id counts 0 without an error.
    expect([box, box[0], "box", "none"].map((each) => touch.countContained(touches, each))).toEqual([2, 2, 2, 0]);
    expect(errors).toEqual([]);
    // Null is tried last, since each of these two calls logs an error and the list had to be empty
    // until here.
    expect([touch.find(touches, null), touch.countContained(touches, null), errors.length]).toEqual([undefined, 0, 2]);
  });

  // A quarter of 801 is 200.25, which comes out in whole pixels. The base may be a number or a
  // pixel string, but the percentage must be a string that starts with its number; anything else
  // gives null and one warning.
  it.each([
    ["25%", 801, "200px"],
    ["50%", "600px", "300px"],
    ["%5", 100, null],
    [25, 100, null],
  ])("takes %j of %j", (percentage, base, size) => {
    const warnings = logged("warning");
    expect([PopupHelper.calcPercentageSize(percentage, base), warnings.length]).toEqual([size, size ? 0 : 1]);
  });

  it.each([
    [undefined, "INPUT"],
    ["phone", "BODY"],
  ] as const)("closes the keyboard only where there is a soft one: %s", async (device, focused) => {
    const frame = await bootFrame({ device, body: "<input>" });
    frame.document.querySelector("input")!.focus();
    frame.load("qel/m/library").closeKeyboard();
    expect(frame.document.activeElement?.tagName).toBe(focused);
  });
});

describe("URL helper", () => {
  it("builds URIs from plain input", () => {
    expect(URLHelper.normalizeTel("+49 (0) 12-34 *5#")).toBe("tel:+4901234*5#");
    expect([URLHelper.normalizeSms(), URLHelper.normalizeEmail()]).toEqual(["sms:", "mailto:"]);
    // Each kind of line break becomes one %0D%0A, so \r\n isn't doubled. The lone surrogate at the
    // end turns into U+FFFD, as `encodeURIComponent` would throw on it. Only the addresses are
    // trimmed; the subject keeps its leading space.
    expect(URLHelper.normalizeEmail(" a@b ", " Hi&", "1\n2\r3\r\n😀\uD83D", " c ", " d ")).toBe(
      "mailto:a%40b?subject=%20Hi%26&body=1%0D%0A2%0D%0A3%0D%0A%F0%9F%98%80%EF%BF%BD&bcc=d&cc=c",
    );
  });

  it("tells its listeners before it navigates", async () => {
    const frame = await bootFrame();
    const url = `${frame.window.location.href}#there`;
    const seen: string[] = [];
    const helper = frame.kit.getObject<typeof URLHelper>("qel.m.URLHelper")!;
    helper.attachEvent<string>("redirect", (event) => seen.push(event.getParameters()));
    // The hash is still empty when this listener runs, which proves the order. The target differs
    // from the current address in its fragment only, so the frame isn't reloaded.
    helper.attachRedirect(() => seen.push(frame.window.location.hash)).redirect(url);
    expect([...seen, frame.window.location.hash]).toEqual([url, "", "#there"]);
  });

  it("gives a new window no opener, and follows no script", () => {
    const errors = logged("error");
    const open = vi.spyOn(window, "open").mockReturnValue(null);
    URLHelper.redirect("/a", true);
    // Browsers drop the leading space and the line break and ignore the case of a scheme, so the
    // helper has to recognise this spelling too.
    URLHelper.redirect(" Java\nScript:alert(1)", true);
    expect([open.mock.calls, errors.length]).toEqual([[["/a", "_blank", "noopener"]], 1]);
  });
});

describe("background helper", () => {
  function paint(color?: string, image?: string, repeat = false, opacity = 1) {
    const [rm, target] = [getCore().createRenderManager(), document.createElement("div")];
    BackgroundHelper.addBackgroundColorStyles(rm.write("<div"), color, image);
    rm.writeClasses().writeStyles().write(">");
    BackgroundHelper.renderBackgroundImageTag(rm, owned(new Text()), "own", image, repeat, opacity);
    rm.write("</div>").flush(target);
    // Nodes come in document order, so the root precedes the layer nested in it.
    const [root, layer] = target.querySelectorAll("div");
    return { root, layer };
  }

  it("leaves to the theme what is not configured", () => {
    const { root, layer } = paint();
    expect(root.matches(".qelMGlobalBackgroundColor:not([style])")).toBe(true);
    expect(layer.matches("[id$=-BG].own.qelMGlobalBackgroundImage:not([style])")).toBe(true);
    // A colour alone also switches off the theme's image, which would otherwise be painted over
    // it.
    expect(paint("red").root.getAttribute("style")).toBe("background-image:none;filter:none;background-color:red");
  });

  it("stretches or tiles an image", () => {
    expect(paint("", "a.png", false, 1.5).layer.style).toMatchObject({ backgroundSize: "cover", opacity: "1" });
    expect(paint("", "a.png", true, 0.4).layer.style).toMatchObject({ backgroundRepeat: "repeat", opacity: "0.4" });
  });

  it("keeps colour and address to one value each", () => {
    const { root, layer } = paint("red;top:0", 'a (1)&quot;");top:0;"\\');
    expect([root.style.top, layer.style.top]).toEqual(["", ""]);
    // Quotes and backslashes are escaped, so the whole text stays inside the `url` string. The
    // `&quot;` survives as typed and isn't decoded to a quote.
    expect(layer.style.backgroundImage).toBe('url("a (1)&quot;\\");top:0;\\"\\\\")');
  });
});

describe("image helper", () => {
  it("reuses a control while the source stays, and replaces it otherwise", () => {
    const parent = owned(new Text());
    const image = ImageHelper.getImageControl("shown", null, parent, { src: picture(), width: "1rem" }, ["a", "b"])!;
    const again = { src: picture(), width: undefined, height: "2rem", size: "9rem" };
    expect(ImageHelper.getImageControl("shown", image, parent, again, ["b"], ["a", "b"])).toBe(image);
    // The undefined width leaves "1rem" in place. Class "b" is both added and removed, and it
    // stays because the removal goes first.
    expect([image.getWidth(), image.getHeight(), image.aCustomStyleClasses]).toEqual(["1rem", "2rem", ["b"]]);

    // The new source needs another class of control. The icon takes over the id "shown", so the
    // old image has to be destroyed.
    const icon = owned(ImageHelper.getImageControl("shown", image, parent, { src: "qel-icon://add", alt: "x" })!);
    expect([image.bIsDestroyed, icon.toString()]).toEqual([true, "Element qel.ui.core.Icon#shown"]);
    expect(icon.getParent()).toBe(parent);
  });

  it("takes braces literally, and reports a missing source", () => {
    const [parent, errors] = [owned(new Text()), logged("error")];
    expect(owned(ImageHelper.getImageControl(null, null, parent, { src: "{a}\\{" })!).getSrc()).toBe("{a}\\{");
    expect([ImageHelper.getImageControl("none", null, parent, {}), errors.length]).toEqual([undefined, 1]);
  });
});
