/*
 * Checks that a click, Space or Enter selects a radio button and deselects the rest of its group,
 * comparing the property, the ARIA attribute, the CSS class and the native input together.
 */
import { describe, expect, it } from "vitest";
import { click, keys } from "../../../test/support/input";
import { owned, render } from "../../../test/support/stage";
import RadioButton from "./RadioButton";

const stateOf = (radio: RadioButton) =>
  [
    radio.getSelected(),
    radio.$().attr("aria-checked"),
    radio.$().hasClass("qelMRbSel"),
    radio.$("RB").is(":checked"),
  ].join();

describe("a radio button", () => {
  it("is selected by a click, Space or Enter, at the cost of the rest of its group", async () => {
    const events: string[] = [];
    const [a, b, readOnly, disabled] = [{ text: "a" }, { text: "b" }, { editable: false }, { enabled: false }].map(
      (settings) =>
        render(new RadioButton({ ...settings, select: (event) => events.push(event.getSource().getText()) })),
    );
    // The second click on `a` finds it selected already, and the read-only and disabled buttons
    // refuse theirs, so four clicks leave a single event.
    for (const radio of [a, a, readOnly, disabled]) await click(radio);
    b.focus();
    await keys(" ");
    a.focus();
    await keys("{Enter}");

    expect(events).toEqual(["a", "b", "a"]);
    expect([a, b].map(stateOf)).toEqual(["true,true,true,true", "false,false,false,false"]);
    expect(a.getDomRef()).toHaveRole("radio");
    expect(a.getDomRef()).toHaveAccessibleName("a");
  });

  it("disturbs only the group that it ends up in", () => {
    const plain = owned(new RadioButton({ selected: true }));
    const first = owned(new RadioButton({ selected: true, groupName: "size" }));
    const second = owned(new RadioButton({ selected: true, groupName: "size" }));
    const selection = () => [plain, first, second].map((radio) => radio.getSelected());
    expect(selection()).toEqual([true, false, true]);

    // Creating `second` has already deselected `first`. Now `second` moves while selected, so it
    // deselects `plain` in its new group, and selecting `first` no longer affects it.
    second.setGroupName(plain.getGroupName());
    first.setSelected(true);
    expect(selection()).toEqual([false, true, true]);
  });
});
