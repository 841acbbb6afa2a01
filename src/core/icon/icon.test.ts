import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, mouse, nodeOf, tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import { Box } from "../fixtures/controls";
import Icon from "./Icon";
import IconPool from "./IconPool";

const ADD = "qel-icon://add";

describe("an icon", () => {
  it("changes its glyph, size and colours in place", () => {
    const icon = render(new Icon({ src: ADD, color: "Positive", tooltip: "New" }));
    const node = nodeOf(icon);
    expect([node.role, node.ariaLabel, node.style.color, node.tabIndex]).toEqual(["img", "New", "", -1]);
    expect(node).toHaveClass("qelUiIconColorPositive", "qelUiIconMirrorInRTL");

    icon.setSrc("qel-icon://accept").setSize("2rem").setHeight("3rem").setColor("red").setBackgroundColor("Neutral");
    flush();
    expect(icon.getDomRef()).toBe(node);
    expect(node).toHaveClass("qelUiIcon qelUiIconBGColorNeutral", { exact: true });
    expect(getComputedStyle(node, "::before").content).toBe('"\ue05b" / ""');
    expect([node.style.fontSize, node.style.lineHeight, node.style.color]).toEqual(["2rem", "3rem", "red"]);

    icon.setHeight(null).setColor(null);
    expect([node.style.lineHeight, node.style.color]).toEqual(["", ""]);
    expect(nodeOf(render(new Icon()).setSrc(ADD).setSrc("qel-icon://accept")).ariaLabel).toBe("accept");
  });

  it("is not pressed by a key that went down elsewhere, but by a script's key-up", async () => {
    const press = vi.fn();
    const [first, second] = [vi.fn(), press].map((press) => render(new Icon({ src: ADD, decorative: false, press })));
    first.addEventDelegate({ onkeydown: () => second.focus() }).focus();
    await keys("{Enter}");
    expect([document.activeElement, press.mock.calls]).toEqual([nodeOf(second), []]);
    nodeOf(second).dispatchEvent(new KeyboardEvent("keyup", { bubbles: true, keyCode: 13, which: 13 }));
    expect(press).toHaveBeenCalledOnce();
  });

  it("is left empty by a source that is not registered", () => {
    const icon = render(new Icon({ src: ADD })).setSrc("photo.png");
    flush();
    expect(nodeOf(icon).getAttributeNames().sort()).toEqual(["class", "data-qel-ui", "id"]);
  });

  it("keeps colours, font and glyph from adding markup or styles", () => {
    const { uri } = IconPool.addIcon("quote", "hostile", { fontFamily: `x';top:0;"`, content: "22" })!;
    const node = nodeOf(render(new Icon({ src: uri, color: "red;top:0", backgroundColor: "red&#59top:0" })));
    expect([...node.style]).toEqual(["font-family"]);
    expect(node.getAttribute("data-qel-ui-icon-content")).toBe('"');
  });

  it("shows its hover and active colours, and then its own again", async () => {
    const icon = render(
      new Icon({ src: ADD, color: "red", hoverColor: "Critical", activeColor: "blue" }),
      "margin:5em",
    );
    const look = () => [nodeOf(icon).style.color, ...[...nodeOf(icon).classList].slice(2)];
    await mouse.move(icon);
    expect(look()).toEqual(["", "qelUiIconColorCritical"]);
    await mouse.down(icon);
    expect(look()).toEqual(["blue", "qelUiIconActive"]);
    await mouse.up();
    await mouse.move({ x: 1, y: 1 });
    expect(look()).toEqual(["red"]);
  });

  it("fires one press per click or key, and marks the event only while someone listens", async () => {
    const press = vi.fn();
    const marks: boolean[] = [];
    const icon = render(new Icon({ src: ADD, decorative: false, press }));
    icon.addEventDelegate({ onmousedown: (event) => void marks.push(event.isMarked()) });
    await click(icon);
    await click(icon);
    await keys("{Enter} a");
    expect(press).toHaveBeenCalledTimes(4);
    expect(nodeOf(icon).style.cursor).toBe("pointer");

    await click(icon.detachPress(press));
    expect(marks).toEqual([true, true, false]);
    expect(nodeOf(icon).style.cursor).toBe("default");
  });

  it.each([true, false])("fires one press per tap (the framework sends the mouse events: %s)", async (copies) => {
    const frame = await bootFrame({ device: "phone" });
    if (!copies) frame.window.eval("qel.kit.disableTouchToMouseHandling()");
    const [press, onclick] = [vi.fn(), vi.fn()];
    const icon = new (frame.load("qel/ui/core/Icon"))({ src: ADD, size: "3rem", press });
    icon.addEventDelegate({ onclick }).placeAt("content");
    frame.core.applyChanges();

    for (const count of [1, 2]) {
      await tap(icon);
      await expect.poll(() => onclick.mock.calls.length).toBe(count);
      expect(press).toHaveBeenCalledTimes(count);
    }
  });

  it("is not pressed by the tap that has put it in another's place", async () => {
    const createIcon = (): Icon => new Icon("rowIcon", { src: ADD, size: "3rem", press });
    const press = vi.fn(() => {
      box.destroyContent().addContent(createIcon());
      flush();
    });
    const box: Box = render(new Box({ content: [createIcon()] }));
    await tap(box.getContent()[0]);
    expect(press).toHaveBeenCalledOnce();
  });

  it("is mirrored on a right-to-left page, unless it reads the same either way", async () => {
    const frame = await bootFrame({ query: "?qel-ui-rtl=true" });
    const icons = [ADD, "qel-icon://accept"].map((src) => new (frame.load("qel/ui/core/Icon"))({ src }));
    for (const icon of icons) icon.placeAt("content");
    frame.core.applyChanges();
    await expect
      .poll(() => icons.map((icon) => getComputedStyle(nodeOf(icon)).transform))
      .toEqual(["matrix(-1, 0, 0, 1, 0, 0)", "none"]);
  });
});
