/*
 * Runs the base text field in a document and checks its markup, its value, its value state with
 * the message, and what is emulated for an old browser. Text moves from the inner field to the
 * control's value by a commit, so fieldOf(input).value is what the user sees and getValue() what
 * has been committed. Tests that depend on a device or user agent boot a frame of their own and
 * take their classes from it.
 */
import { describe, expect, it } from "vitest";
import { OLD_BROWSERS } from "../../../test/support/devices";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, finger, keys, tap } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Message from "../../model/message/Message";
import type { ControlEvent } from "../../kit/events";
import Label from "../text/Label";
import InputBase from "./InputBase";

type Settings = SettingsOf<"qel.m.InputBase">;

const fieldOf = (input: InputBase) => input.getDomRef<HTMLInputElement>("inner")!;
const messageOf = (input: InputBase) => input.getDomRef("message");
/**
 * Collects the complete set of attributes, so that toEqual also fails on one that a row did not
 * expect.
 */
const attributesOf = (node: Element) => Object.fromEntries([...node.attributes].map((a) => [a.name, a.value]));

function focused(settings: Settings = {}, css = ""): InputBase {
  const input = render(new InputBase(settings), css);
  input.focus();
  return input;
}

describe("markup", () => {
  // A row holds the settings, the class names of the root, and the attributes by which the inner
  // field differs from a plain one. If a field is both disabled and not editable, disabled wins
  // inside: there is aria-readonly, but no readonly, tabindex or readonly inner class.
  it.each<[Settings, string, object]>([
    [{}, "qelMInputBase", {}],
    [
      { enabled: false, editable: false },
      "qelMInputBase qelMInputBaseDisabled qelMInputBaseReadonly",
      {
        class: "qelMInputBaseDisabledInner qelMInputBaseInner",
        disabled: "disabled",
        "aria-disabled": "true",
        "aria-readonly": "true",
      },
    ],
    [
      { editable: false },
      "qelMInputBase qelMInputBaseReadonly",
      {
        class: "qelMInputBaseInner qelMInputBaseReadonlyInner",
        tabindex: "-1",
        readonly: "readonly",
        "aria-readonly": "true",
      },
    ],
    [
      { value: '<"a">', name: "n", placeholder: "p", textDirection: "RTL", textAlign: "Begin" },
      "qelMInputBase",
      { value: '<"a">', name: "n", placeholder: "p", dir: "rtl", style: "text-align:right" },
    ],
  ])("follows %j", (settings, classes, attributes) => {
    const input = render(new InputBase("field", settings));
    expect(input.getDomRef()?.className).toBe(classes);
    const plain = { id: "field-inner", class: "qelMInputBaseInner", value: "" };
    expect(attributesOf(fieldOf(input))).toEqual({ ...plain, ...attributes });
  });

  it("takes the focus from its label", async () => {
    const input = render(new InputBase());
    await click(render(new Label({ text: "Name", labelFor: input })));
    expect(document.activeElement).toBe(fieldOf(input));
  });
});

describe("the value", () => {
  it("is committed once, by Enter or by leaving", async () => {
    const input = focused();
    const fired = recordEvents(input, "change");
    await keys("{Enter}x");
    // The first Enter found nothing to commit, and the x typed after it is still only in the
    // field.
    expect(input.getValue()).toBe("");
    await keys("{Enter}{Enter}y");
    fieldOf(input).blur();
    // The second of the two Enters adds no event, since the first has committed x. Leaving then
    // commits xy, so three Enters and a blur make two events.
    expect(fired).toEqual(["x", "xy"].map((value) => ["change", { value, newValue: value }]));
  });

  it("returns on Escape to what was set, and leaves a second Escape to others", async () => {
    const input = focused().setValue(12);
    const fired = recordEvents(input, "change", "liveChange");
    const consumed: boolean[] = [];
    input.addDelegate({ onqelescape: (event: ControlEvent) => consumed.push(event.isMarked()) });
    // The first Escape undoes the 3, reports it through liveChange and marks the event as
    // consumed. The second finds 12 in the field already and leaves the event unmarked, so that a
    // surrounding control can still react to it.
    await keys("3{Escape}{Escape}");
    expect(fieldOf(input).value).toBe("12");
    expect(fired).toEqual([["liveChange", { value: "12", newValue: "12" }]]);
    expect(consumed).toEqual([true, false]);
  });

  it("keeps typed text, focus and selection across two renderings, without committing", async () => {
    const input = focused();
    const fired = recordEvents(input, "change");
    await keys("abcd");
    input.selectText(1, 3);
    input.rerender();
    // A second rendering starts from the markup of the first, so whatever the first failed to
    // restore would be lost here.
    input.rerender();
    expect(document.activeElement).toMatchObject({ value: "abcd", selectionStart: 1, selectionEnd: 3 });
    expect(fired).toEqual([]);
  });

  it("is replaced by the next key if it was selected as a whole, although another one has come meanwhile", async () => {
    const input = focused().setValue("mine");
    input.selectText(0, 4);
    // The new text is longer than the old selection. If just the first four characters stayed
    // selected, the x would give xbody's.
    input.setValue("somebody's");
    await keys("x");
    expect(fieldOf(input).value).toBe("x");
  });

  it("is committed by a tap elsewhere before that tap arrives, but not by a drag", async () => {
    const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const input = new (load("qel/m/InputBase"))().placeAt("content");
    const seen: string[] = [];
    const button = new (load("qel/m/Button"))({ text: "Save" }).placeAt("content");
    // Notes the committed value at the moment the touch reaches the button, which shows whether
    // the commit came first.
    button.addDelegate({ ontouchend: () => seen.push(input.getValue()) });
    core.applyChanges();
    await tap(input);
    await keys("x");
    await finger.drag(button, { y: 40 });
    await tap(button);
    expect(seen).toEqual(["", "x"]);
  });

  it("is left alone by a tap after its field has been hidden", async () => {
    const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const input = new (load("qel/m/Input"))({ value: "filled" }).placeAt("content");
    const button = new (load("qel/m/Button"))({ text: "Save" }).placeAt("content");
    const changes = recordEvents(input, "change");
    core.applyChanges();
    await tap(input);
    input.setVisible(false);
    core.applyChanges();
    // There is no field left to read at this tap. The value must not be overwritten with an empty
    // text, nor a change be reported.
    await tap(button);
    expect([input.getValue(), changes]).toEqual(["filled", []]);
  });
});

describe("the value state", () => {
  it("changes classes, tooltip and message in place", async () => {
    const input = focused({ tooltip: "Name", valueState: "Success" });
    const field = fieldOf(input);
    expect(messageOf(input)).toBeNull();

    input.setValueState("Error");
    expect(input.getDomRef()?.title).toBe("Name - Invalid entry");
    expect(field.className).toBe("qelMInputBaseInner qelMInputBaseStateInner qelMInputBaseErrorInner");
    expect(messageOf(input)?.textContent).toBe("Invalid entry");
    expect(messageOf(input)).toHaveClass("qelMInputBaseMessageError", "qelMInputBaseMessageBottom");
    input.setValueStateText("<b>Too short</b>");
    expect(messageOf(input)?.textContent).toBe("<b>Too short</b>");

    input.setValueState("None");
    flush();
    // The same node is still there after the flush, so the state was changed without replacing the
    // field, which would put focus and typed text at risk.
    expect(fieldOf(input)).toBe(field);
    expect(input.getDomRef()?.className).toBe("qelMInputBase qelMFocus");
    await expect.poll(() => messageOf(input)).toBeNull();
  });

  it("is told to screen readers, in place of what they were told before", async () => {
    const input = render(new InputBase());
    render(new Label({ text: "Amount", labelFor: input }));
    const alerts = () => Array.from(document.querySelectorAll("[role=alert]"), (alert) => alert.textContent);
    input.setValueState("Error").setValueStateText("Enter a number");
    await expect.poll(alerts).toEqual(["Amount Enter a number"]);
    // The first pass checks what the setters changed in place, the second what a rendering wrote.
    for (const rendering of [0, 1]) {
      expect([rendering, fieldOf(input).ariaInvalid]).toEqual([rendering, "true"]);
      expect(fieldOf(input)).toHaveAccessibleDescription("Enter a number");
      input.rerender();
    }
    input.setValueState("Warning").setValueStateText("");
    expect(fieldOf(input)).toHaveAccessibleDescription("Warning issued");
    input.setValueState("Success");
    expect([fieldOf(input).ariaInvalid, fieldOf(input).getAttribute("aria-describedby")]).toEqual([null, null]);
  });

  it.each<Settings>([{ showValueStateMessage: false }, { editable: false }])("has no message with %j", (settings) => {
    expect(messageOf(focused({ valueState: "Warning", ...settings }))).toBeNull();
  });

  it("shows the message above a field at the window's foot, at the side of its text", async () => {
    const input = focused({ valueState: "Warning", textAlign: "Right" }, "position: fixed; bottom: 0");
    const [message, field] = [messageOf(input)!, fieldOf(input)].map((node) => node.getBoundingClientRect());
    expect(messageOf(input)).toHaveClass("qelMInputBaseMessageTop");
    expect(message.bottom).toBeLessThanOrEqual(field.top + 1);
    // A precision of -0.5 allows a difference of up to about 1.6 pixels, half of 10 to the power
    // of 0.5.
    expect(message.right).toBeCloseTo(field.right, -0.5);
  });

  it("keeps one message across a rendering, and takes it away with the focus", async () => {
    const input = focused({ valueState: "Error" });
    // Waits until a message exists and no inline opacity is left on it. Without a message the
    // result is undefined, and the poll goes on.
    await expect.poll(() => messageOf(input)?.style.opacity).toBe("");
    input.rerender();
    expect(document.querySelectorAll(".qelMInputBaseMessage")).toHaveLength(1);
    fieldOf(input).blur();
    await expect.poll(() => messageOf(input)).toBeNull();
  });

  it.each([
    [["Warning", "Error"], "Warning", "first"],
    [["Information"], "None", "first"],
    [[], "None", ""],
  ] as const)("follows the messages %j", (types, state, text) => {
    const input = owned(new InputBase({ valueState: "Error", valueStateText: "old" }));
    const messages = types.map((type, index) => new Message({ type, message: index ? "later" : "first" }));
    input.updateMessages("value", messages);
    // The first message decides, even when an Error follows a Warning. Information sets no state
    // of its own but still hands over its text, and an empty list clears both the old Error and
    // its text.
    expect([input.getValueState(), input.getValueStateText()]).toEqual([state, text]);
  });
});

it("emulates the placeholder and the input event of a removal in Internet Explorer 9", async () => {
  const { load, core } = await bootFrame({
    userAgent: OLD_BROWSERS.explorer9,
    config: { libs: "qel.m" },
  });
  const input = new (load("qel/m/InputBase"))({ placeholder: "Name" }).placeAt("content");
  const synthetic: boolean[] = [];
  input.bindToInputEvent((event) => synthetic.push(event.isMarked("synthetic")));
  core.applyChanges();
  const label = input.getDomRef("placeholder")!;
  expect([label.textContent, label.style.display, fieldOf(input).placeholder]).toEqual(["Name", "inline", ""]);

  await click(input);
  await keys("a");
  expect(label.style.display).toBe("none");
  await keys("{Backspace}");
  // The browser that runs the test reports the a and its removal itself, as the two unmarked
  // events. The marked one is added for the removal, which Internet Explorer 9 doesn't report.
  await expect.poll(() => synthetic).toEqual([false, false, true]);
  expect(label.style.display).toBe("inline");
});
