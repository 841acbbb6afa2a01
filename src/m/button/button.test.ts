/*
 * Tests buttons and toggle buttons as rendered controls. Mouse, keys and touch go through the
 * input helpers, while send builds the events that they cannot produce. Layout is checked by
 * reducing the class lists of the parts to short strings. For changes in place, the changed button
 * is compared with a rendering of its clone, which ties the setters to what the renderer writes.
 */
import { describe, expect, it } from "vitest";
import { picture } from "../../../test/gallery/pictures";
import { namesFired } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, mouse, tap } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import { getCore } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import { createEvent } from "../../platform/dom";
import Label from "../text/Label";
import Toolbar from "../toolbar/Toolbar";
import Button from "./Button";
import ToggleButton from "./ToggleButton";

type Settings = SettingsOf<"qel.m.Button">;

const GLYPH = "qel-icon://edit";

/** Hands the button an event that real input cannot produce here. */
function send(button: Button, type: string, members: object = {}): ControlEvent {
  // The members are spread last, so a test can replace the default target, which is the root.
  const event = createEvent(type, { target: button.getDomRef()!, srcControl: button, ...members });
  // Called directly, so the handlers have run when send returns, and the caller can look at the
  // event's mark.
  button._handleEvent(event);
  return event;
}

const isActive = (button: Button) => button.$("inner").hasClass("qelMBtnActive");

/** The classes of a part that match the pattern, without their common prefix. */
function classesOf(button: Button, part: string, pattern: RegExp): string {
  // A part that is not rendered gives an empty string, just like a part without a matching class.
  const names = [...(button.getDomRef(part)?.classList ?? [])].filter((name) => pattern.test(name));
  return names.sort().join(" ").replaceAll("qelMBtn", "");
}

const layoutOf = (button: Button) => ({
  face: classesOf(button, "inner", /Padding/),
  icon: classesOf(button, "img", /Left|Right/),
  text: classesOf(button, "content", /Left|Right/),
});

/**
 * The list grows as events fire, so it is made before the input and can be compared several times.
 */
const eventsOf = (button: Button) => namesFired(button, "tap", "press");

describe("pressing", () => {
  it("looks active while the mouse is down, then fires tap and press", async () => {
    const button = render(new Button({ text: "Save" }));
    const fired = eventsOf(button);
    await mouse.down(button);
    expect([isActive(button), fired]).toEqual([true, []]);
    await mouse.up();
    expect([isActive(button), fired]).toEqual([false, ["tap", "press"]]);
  });

  it("fires once for a finger", async () => {
    const frame = await bootFrame({ device: "phone" });
    const button = new (frame.load("qel/m/Button"))({ icon: picture() }).placeAt("content");
    const fired = eventsOf(button);
    // The element may be missing or not yet at its full size right after placeAt, so the tap waits
    // for the height of 48.
    await expect.poll(() => button.getDomRef()?.offsetHeight).toBe(48);
    await tap(button);
    expect(fired).toEqual(["tap", "press"]);
    expect(button.$("inner").hasClass("qelMBtnHoverable")).toBe(false);
  });

  it.each(["Space", "Enter"])("fires only press, on the release of %s", async (key) => {
    const button = render(new Button({ text: "Save" }));
    const fired = eventsOf(button);
    button.focus();
    // The greater-than sign holds the key down until the form with the slash releases it, so the
    // state in between can be checked.
    await keys(`{${key}>}`);
    expect([isActive(button), fired]).toEqual([true, []]);
    await keys(`{/${key}}`);
    expect([isActive(button), fired]).toEqual([false, ["press"]]);
  });

  it("is not pressed by a key that went down on another button", async () => {
    const [first, second] = [render(new Button()), render(new Button())];
    const fired = [eventsOf(first), eventsOf(second)];
    // A press that was given up must not count for the key either.
    await mouse.drag(first, { y: 200 });
    // The key goes down on the first of a pair and up on the second. Round one leaves the second
    // button with a key down and no release; round two gives it a release that began on the first
    // button. If it still remembered the earlier key, it would fire there.
    for (const [begin, end] of [
      [second, first],
      [first, second],
      [second, first],
    ]) {
      begin.focus();
      await keys("{Enter>}");
      end.focus();
      await keys("{/Enter}");
    }
    expect([isActive(first), isActive(second), ...fired]).toEqual([false, false, [], []]);
  });

  it("ignores a tap that ends on another node than the first finger's, and judges the next one afresh", () => {
    const button = render(new Button({ text: "Save" }));
    const fired = eventsOf(button);
    const target = button.getDomRef("content");
    send(button, "touchstart", { targetTouches: [{}] });
    // The second finger lands on the content, but the first finger's node, the root, remains the
    // one that counts. The tap on the content therefore does not match.
    send(button, "touchstart", { targetTouches: [{}, {}], target });
    send(button, "tap", { target });
    expect(fired).toEqual([]);
    // The same tap now counts without a new touchstart, so the remembered node must serve for one
    // tap only.
    send(button, "tap", { target });
    expect(fired).toEqual(["tap", "press"]);
  });

  it("survives a rendering in the middle of a click", async () => {
    const button = render(new Button({ text: "Save" }));
    const fired = eventsOf(button);
    await mouse.down(button);
    // The mouse goes up over a new element, not the one on which it went down.
    button.rerender();
    await mouse.up();
    expect(fired).toEqual(["tap", "press"]);
  });

  it("fires nothing inside a disabled control, but still marks the tap", () => {
    const button = new Button({ text: "Save" });
    const fired = eventsOf(button);
    // The button's own enabled setting is untouched; it is disabled through the toolbar.
    render(new Toolbar({ enabled: false, content: [button] }));
    expect(button.$().prop("disabled")).toBe(true);
    // Sent by hand, since browsers give no click to a disabled native button.
    expect(send(button, "tap").isMarked()).toBe(true);
    expect(fired).toEqual([]);
  });

  it("shows the active image while it is held", async () => {
    const button = render(new Button({ icon: picture(0), activeIcon: picture(100) }));
    const fired = eventsOf(button);
    await mouse.down(button);
    expect(button.$("img").attr("src")).toBe(picture(100));
    await mouse.up();
    expect([button.$("img").attr("src"), fired]).toEqual([picture(0), ["tap", "press"]]);
  });
});

describe("markup", () => {
  // Take the text a, an icon, iconFirst false and type Back. The arrow takes the left side and the
  // icon the right, so facePadding returns nothing. textMargins returns ContentRight for the arrow
  // and ContentLeft for the icon, which come out sorted. The unstyled row has no padding because
  // addFaceClasses returns before adding it.
  it.each<[Settings, face: string, icon: string, text: string]>([
    [{}, "PaddingLeft", "", ""],
    [{ type: "Back" }, "", "", ""],
    [{ text: "a" }, "PaddingLeft PaddingRight", "", ""],
    [{ text: "a", type: "Up" }, "PaddingRight", "", "ContentRight"],
    [{ icon: GLYPH, iconFirst: false }, "", "", ""],
    [{ text: "a", icon: GLYPH }, "PaddingRight", "IconLeft", "ContentRight"],
    [{ text: "a", icon: GLYPH, type: "Back" }, "PaddingRight", "BackIconLeft", "BackContentRight"],
    [{ text: "a", icon: GLYPH, iconFirst: false }, "PaddingLeft", "IconRight", "ContentLeft"],
    [{ text: "a", icon: GLYPH, iconFirst: false, type: "Back" }, "", "IconRight", "ContentLeft ContentRight"],
    [{ text: "a", icon: GLYPH, type: "Unstyled" }, "", "IconLeft", "ContentRight"],
  ])("lays out %j", (settings, face, icon, text) => {
    expect(layoutOf(render(new Button(settings)))).toEqual({ face, icon, text });
  });

  it.each<[Settings, string]>([
    [{ type: "Accept" }, "qelMBtn qelMBtnInverted"],
    [{ type: "Accept", enabled: false }, "qelMBtn qelMBtnDisabled"],
    [{ type: "Back", icon: GLYPH }, "qelMBtn qelMBtnBack"],
    [{ type: "Unstyled", enabled: false }, ""],
  ])("gives the root of %j its classes", (settings, classes) => {
    // Compares the whole attribute, so an extra class or another order fails as well.
    expect(render(new Button(settings)).getDomRef()!.className).toBe(classes);
  });

  it("is a row high, and with an icon alone leaves room for margins within a row's width", () => {
    const button = render(new Button({ icon: GLYPH }));
    // Outer sizes leave margins out, so a width of 40 beside a height of 48 leaves 8 pixels for
    // them.
    expect([button.$().outerWidth(), button.$().outerHeight()]).toEqual([40, 48]);
    button.addStyleClass("qelUiSizeCompact");
    expect([button.$().outerWidth(), button.$().outerHeight()]).toEqual([32, 32]);
  });

  it("names its labels, and describes its type by a text that all buttons share", () => {
    const button = new Button({ type: "Accept", enabled: false, ariaDescribedBy: ["hint"], ariaLabelledBy: ["title"] });
    const label = owned(new Label({ labelFor: button }));
    // Read from another button of the same type, so that meeting this id again below proves that
    // the text is shared.
    const shared = render(new Button({ type: "Accept" }))
      .$()
      .attr("aria-describedby")!;
    const root = render(button).$();
    expect(document.getElementById(shared)!.textContent).toBe("Positive Action");
    expect(root.attr("aria-describedby")).toBe(`hint ${shared}`);
    expect(root.attr("aria-labelledby")).toBe(`${label.getId()} title`);
    expect(root.is("[disabled][aria-disabled=true]")).toBe(true);
  });

  it("has a name that tells what it does, also if it shows only an icon", () => {
    const show = (settings: Settings) => expect(render(new Button(settings)).getDomRef());
    show({ icon: GLYPH, tooltip: "Rename" }).toHaveAccessibleName("Rename");
    show({ type: "Back" }).toHaveAccessibleName("Back");
    // A pattern, since the name may hold more than the text.
    show({ icon: GLYPH, text: "Title", tooltip: "Rename" }).toHaveAccessibleName(/Title/);
  });
});

describe("changes", () => {
  /** Whether the change leaves the rendered button in place. */
  function keepsDom(button: Button, change: () => unknown): boolean {
    const before = button.getDomRef();
    change();
    // Carries out a rendering that the change has only scheduled, which would otherwise go
    // unnoticed.
    flush();
    return button.getDomRef() === before;
  }

  it.each(["Default", "Back"] as const)("keeps a %s button laid out as a rendering would", (type) => {
    const button = render(new Button({ type, text: "a", icon: GLYPH }));
    // Begins with false because iconFirst is true by default, so both rounds change something.
    for (const iconFirst of [false, true]) {
      // Removing the text and setting it again takes the classes through both layouts within one
      // change.
      expect(keepsDom(button, () => button.setIconFirst(iconFirst).setText("").setText("<b>"))).toBe(true);
      expect(layoutOf(button)).toEqual(layoutOf(render(button.clone())));
    }
    // Had the setter parsed the string as HTML, this would be an empty element with no text.
    expect(button.$("content").text()).toBe("<b>");
  });

  it("makes room for both icons when a back button loses its text", () => {
    const button = render(new Button({ type: "Back", text: "Home", icon: GLYPH }));
    // showsIconPair turns true here, with no rendering to write the class that depends on it.
    expect(keepsDom(button, () => button.setText(null))).toBe(true);
    // Null reads back as an empty string. The width is twice the 40 of a button with one icon.
    expect([button.getText(), button.$().outerWidth()]).toEqual(["", 80]);
  });

  it.each([
    ["a glyph to a glyph", GLYPH, "qel-icon://add", true],
    ["an image to an image", picture(0), picture(100), true],
    ["an image to a glyph", picture(), GLYPH, false],
    ["a glyph to none", GLYPH, "", false],
    ["none to a glyph", "", GLYPH, false],
  ])("changes %s", (_, from, to, inPlace) => {
    const button = render(new Button({ icon: from }));
    // An image is known by its src and a glyph by its data attribute. Without an icon both are
    // undefined, and so equal to the clone's.
    const shown = (each: Button) => each.$("img").attr("src") ?? each.$("img").attr("data-qel-ui-icon-content");
    expect(keepsDom(button, () => button.setIcon(to))).toBe(inPlace);
    // An empty change flushes once more, to show that no further rendering was pending.
    expect(keepsDom(button, () => {})).toBe(true);
    expect(shown(button)).toBe(shown(render(button.clone())));
  });

  it("refuses an unknown type, and takes its icons along when it is destroyed", () => {
    // The fixed id makes the ids of the two inner icons known, so they can be looked up after
    // destroy.
    const button = render(new Button("back", { type: "Back", icon: GLYPH }));
    expect(() => button.prop("type", "emphasized")).toThrow();
    // The refused value must leave the former one in place.
    expect(button.getType()).toBe("Back");
    button.destroy();
    expect([getCore().byId("back-img"), getCore().byId("back-iconBtn")]).toEqual([undefined, undefined]);
  });
});

describe("toggle button", () => {
  it("flips before it fires, by mouse and keys", async () => {
    const states: boolean[] = [];
    const button = render(new ToggleButton({ text: "Bold" }));
    button.attachPress((event) => states.push(event.getParameter("pressed")));
    expect(button.$().attr("aria-pressed")).toBe("false");

    await click(button);
    // The keys go to the focused element, which is the button after the click.
    await keys("{Space}{Enter}");
    // From false, the click gives true, Space false and Enter true. The parameter already holds
    // the new state.
    expect(states).toEqual([true, false, true]);
    // The button itself shows what setPressed changed in place, and its clone what the renderer
    // writes for the same state.
    for (const shown of [button, render(button.clone())]) {
      expect(shown.$().is("[aria-pressed=true]:has(.qelMToggleBtnPressed)")).toBe(true);
    }
  });
});
