import { describe, expect, it, vi } from "vitest";
import { logged, owned } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import ListItem from "../items/ListItem";
import Icon from "./Icon";
import IconPool from "./IconPool";

const builtIn = () => IconPool.getIconNames().map((name) => IconPool.getIconInfo(name)!);

describe("built-in icons", () => {
  it("keep the code points that style sheets rely on", () => {
    expect(builtIn()).toHaveLength(535);
    expect(builtIn().filter((icon) => icon.suppressMirroring)).toHaveLength(78);
    const names = ["accept", "sys-cancel", "slim-arrow-down", "collapse-group", "outbox", "message-error"];
    expect(names.map((name) => IconPool.getIconInfo(name)?.content).join("")).toBe(
      "\ue05b\ue1c7\ue1ef\ue200\ue212\ue0b1",
    );
  });

  it("each have a glyph of their own in the shipped font", async () => {
    IconPool.insertFontFaceStyle();
    expect(await document.fonts.load("32px QEL-icons", "\ue000")).toHaveLength(1);
    const canvas = new OffscreenCanvas(32, 32).getContext("2d", { willReadFrequently: true })!;
    canvas.font = "32px QEL-icons";
    const draw = (character: string) => {
      canvas.clearRect(0, 0, 32, 32);
      canvas.fillText(character, 0, 28);
      return canvas.getImageData(0, 0, 32, 32).data.join();
    };

    const pictures = new Set(builtIn().map((icon) => draw(icon.content)));
    expect(pictures.size).toBe(531);
    expect([pictures.has(draw(" ")), pictures.has(draw("\ue213"))]).toEqual([false, false]);
  });
});

describe("the pool", () => {
  it.each([
    ["qel-icon://add", "ignored", "add"],
    ["qel-icon://add/", undefined, "add"],
    ["qel-icon://Chart-Tree-Map", undefined, "Chart-Tree-Map"],
    ["add", "other", undefined],
    ["qel-icon://constructor", undefined, undefined],
    ["qel-icon://__proto__/toString", undefined, undefined],
    ["", "", undefined],
  ])("looks up %j in %j", (name, collection, found) => {
    expect(IconPool.getIconInfo(name, collection)?.name).toBe(found);
  });

  it("tells icon URIs by their form, and icons for MIME types by exact name", () => {
    const sources = ["qel-icon://unknown", "qel-icon://", "img/qel-icon://a", "", null];
    expect(sources.map((source) => IconPool.isIconURI(source))).toEqual([true, false, false, false, false]);
    expect(["application/zip", "IMAGE/PNG", "constructor"].map((type) => IconPool.getIconForMimeType(type))).toEqual([
      "qel-icon://attachment-zip-file",
      "qel-icon://document",
      "qel-icon://document",
    ]);
  });

  it("replaces an icon only in a named collection, and only when asked to", () => {
    const warnings = logged("warning");
    const first = IconPool.addIcon("a/b", "mine", { fontFamily: "Mine", content: "e001" });
    expect(IconPool.addIcon("a/b", "mine", "Mine", "e002")).toBeUndefined();
    expect(IconPool.addIcon("accept", null, { fontFamily: "Mine", content: "e002", overWrite: true })).toBeUndefined();
    expect(warnings).toHaveLength(2);
    expect(IconPool.getIconInfo("qel-icon://mine/a/b")).toBe(first);

    IconPool.addIcon("a/b", "mine", "Mine", "e002", true, true);
    expect(IconPool.getIconInfo("a/b", "mine")).toMatchObject({ content: "\ue002", skipMirroring: true });
    expect(IconPool.getIconCollectionNames()).toContain("mine");
  });

  it("inserts the font's rule once", () => {
    IconPool.insertFontFaceStyle();
    IconPool.getIconInfo();
    const styles = [...document.head.querySelectorAll("style")];
    expect(styles.filter((style) => style.textContent.includes("QEL-icons.ttf"))).toHaveLength(1);
  });

  it("makes an icon from an image's settings, and another class for other sources", () => {
    const tap = vi.fn();
    const icon = IconPool.createControlByURI({ id: "made", src: "qel-icon://add", densityAware: false, tap })!;
    owned(icon).firePress();
    expect([icon instanceof Icon, icon.getId(), tap.mock.calls.length]).toEqual([true, "made", 1]);

    logged("error");
    expect(owned(IconPool.createControlByURI({ src: "a.png", key: "k" }, ListItem)!)).toBeInstanceOf(ListItem);
    expect(IconPool.createControlByURI("a.png")).toBeUndefined();
    expect(IconPool.createControlByURI("", ListItem)).toBeUndefined();
  });

  it("serves the render manager's writeIcon", () => {
    const errors = logged("error");
    const box = document.createElement("div");
    getCore().createRenderManager().writeIcon("qel-icon://add").writeIcon("qel-icon://none").flush(box);
    expect(box.children).toHaveLength(1);
    expect(box.querySelector(".qelUiIcon.qelUiIconMirrorInRTL")?.ariaLabel).toBe("add");
    expect(errors).toHaveLength(1);
  });
});
