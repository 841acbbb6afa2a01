/*
 * Renders attributes, statuses, numbers, identifiers and list items into a page and checks their
 * text, classes, accessibility and measured sizes. Setters may leave the rendering for later, so
 * the tests call `flush` or `rerender` before they read the result, except where a change has to
 * show at once. Several tests compare the root element before and after a change to tell an update
 * in place from a new rendering. The sizes in pixels depend on the style sheet and change with it.
 */
import { describe, expect, it, vi } from "vitest";
import { boxOf, click, keys, nodeOf } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import List from "../list/List";
import Text from "../text/Text";
import ObjectAttribute from "./ObjectAttribute";
import ObjectIdentifier from "./ObjectIdentifier";
import ObjectListItem from "./ObjectListItem";
import ObjectNumber from "./ObjectNumber";
import ObjectStatus from "./ObjectStatus";

/** Whether the control has the same root element after the change and a rendering pass. */
function staysInPlace(control: Control, change: () => unknown): boolean {
  // Kept as a node and compared by identity, since an element that was rendered again could have
  // the same content.
  const root = control.getDomRef();
  change();
  // A rendering that the change asked for may still be waiting. Without this pass, the comparison
  // would come too early and hold for nearly every change.
  flush();
  return control.getDomRef() === root;
}

/**
 * Puts an item into a list 300 pixels wide, for what an item shows only inside a list.
 * `showUnread` lets the list's items tell that they are unread.
 */
const listed = (settings: SettingsOf<"qel.m.ObjectListItem">) => {
  const item = new ObjectListItem(settings);
  render(new List({ showUnread: true, items: [item] }), "width: 300px");
  return item;
};

describe("an attribute", () => {
  it.each([
    [{ title: "Size", text: "XL" }, "Size: XL"],
    [{ text: "XL", textDirection: "LTR" }, "XL"],
    [{ title: "Size", text: "XL", textDirection: "RTL" }, "Size: \u200fXL\u200f"],
    [{ title: " ", text: " " }, undefined],
  ] as const)("with %o shows %j", (settings, text) => {
    // The right-to-left marks enclose the text alone and not the title. If title and text are both
    // blank, there is no root element, hence `undefined` and not an empty string.
    expect(render(new ObjectAttribute(settings)).getDomRef()?.textContent).toBe(text);
  });

  it("takes one line in a list item, and two elsewhere", () => {
    const attribute = new ObjectAttribute({ text: "XL" });
    expect(attribute._getUpdatedTextControl().getMaxLines()).toBe(2);
    // The same attribute is moved into an item, so the limit must follow its present parent and
    // not the one at its creation.
    listed({ attributes: [attribute] });
    expect(attribute._getUpdatedTextControl().getMaxLines()).toBe(1);
  });

  it("is pressed on its text and by keys while it is active, in place of its row", async () => {
    const [press, rowPress] = [vi.fn(), vi.fn()];
    const attribute = new ObjectAttribute({ text: "XL", active: true });
    attribute.attachPress((event) => press(event.getParameter("domRef")));
    listed({ type: "Active", press: rowPress, attributes: [attribute] });
    // This click goes to the attribute as a whole and not to its text, so it must not count as a
    // press.
    await click(attribute);
    expect(press).not.toHaveBeenCalled();

    await click(attribute._getUpdatedTextControl());
    await keys("{Enter} ");
    // One call each for the click on the text, for Enter and for the blank after it in the key
    // string. The parameter is the attribute's root, though the text was clicked.
    expect(press.mock.calls).toEqual([[nodeOf(attribute)], [nodeOf(attribute)], [nodeOf(attribute)]]);
    expect(attribute.getDomRef()).toHaveRole("link");

    attribute.setActive(false);
    flush();
    await click(attribute._getUpdatedTextControl());
    // The row's press may come some time after the click, so it is polled for. The attribute's own
    // count stays at three, as it is no longer active.
    await expect.poll(() => rowPress).toHaveBeenCalledOnce();
    expect(press).toHaveBeenCalledTimes(3);
  });
});

describe("a status", () => {
  it("is described only while it has a state", () => {
    // The hint has to be in the page as well, since the description is put together from the
    // elements it refers to.
    const hint = render(new Text({ text: "Hint" }));
    const status = render(new ObjectStatus({ text: "Late", ariaDescribedBy: [hint] }));
    expect(status.getDomRef()).not.toHaveAttribute("aria-describedby");
    status.setState("Error");
    flush();
    expect(status.getDomRef()).toHaveClass("qelMObjStatus", "qelMObjStatusError");
    // "Hint" comes from the association and "Invalid entry" from the state, in the order in which
    // the renderer appends them.
    expect(status.getDomRef()).toHaveAccessibleDescription("Hint Invalid entry");
  });

  it("changes title and text in place, unless one comes or goes", () => {
    const status = render(new ObjectStatus({ title: "A", text: "B" }));
    // The angle brackets show that the new title goes in as text and not as markup.
    expect(staysInPlace(status, () => status.setTitle("<C>").setText("D"))).toBe(true);
    expect(status.$().text()).toBe("<C>:D");
    // A blank title counts as empty, so with the text gone too the whole status leaves the page.
    status.setTitle(" ").setText("");
    flush();
    expect(status.getDomRef()).toBeNull();
    status.setText("E");
    flush();
    // The title is still the single blank from above. It does not make a status by itself, but is
    // written with its colon once there is a text.
    expect(status.$().text()).toBe(" :E");
  });

  it("ends a line between its title and a word that would break", () => {
    const heightIn = (width: number) =>
      render(new ObjectStatus({ title: "Status", icon: "qel-icon://flag", text: "Authorisation" }), `width: ${width}px`)
        .$()
        .height();
    // One line is 20 pixels high. At 130 pixels the long word moves to a second line, and at 115
    // there must still be two lines and not three.
    expect([heightIn(200), heightIn(130), heightIn(115)]).toEqual([20, 40, 40]);
  });

  it("keeps its icon for as long as the source", () => {
    const status = render(new ObjectStatus({ icon: "qel-icon://flag" }));
    const icon = status._getImageControl();
    // Rendering again with the same source must reuse the icon control, while a new source, as
    // below, destroys it and makes another.
    status.rerender();
    expect(icon?.getDomRef()).toBeInTheDocument();
    status.setIcon("qel-icon://locked").rerender();
    expect(icon?.bIsDestroyed).toBe(true);
  });
});

describe("a number", () => {
  it("prefers `unit`, and sets it apart on the side of its direction", () => {
    const number = render(new ObjectNumber({ number: "5", numberUnit: "USD" }));
    // The two spans follow each other without a blank, hence "5USD". No state text is added,
    // because the state is `None`.
    expect([number.$().text(), number.$().attr("dir")]).toEqual(["5USD", "inherit"]);
    number.setUnit("EUR").setTextDirection("RTL").rerender();
    // The class is there because RTL runs against this page, which runs from left to right.
    expect(number.$().find(".qelMRTLOpposite").text()).toBe("EUR");
    // The alignment is still the default `Begin`, which is the right side once the direction is
    // RTL.
    expect(number.getDomRef()).toHaveStyle({ textAlign: "right" });
  });

  it("has its unit below it where both have no room", () => {
    const number = new ObjectNumber({ number: "1 234 567.00", unit: "EUR" });
    const heights = [200, 110].map((width) => render(number, `width: ${width}px`).$().height()!);
    // A second line should about double the height. The factor of 1.5 tells two lines from one
    // without fixing the height of either.
    expect(heights[1]).toBeGreaterThan(1.5 * heights[0]);
    // Equal to the width of the box, so nothing sticks out at its side.
    expect(number.getDomRef()!.scrollWidth).toBe(110);
  });

  it("changes state and alignment in place, and tells the state from the next rendering on", () => {
    const number = render(new ObjectNumber({ number: "5" }));
    expect(staysInPlace(number, () => number.setState("Error").setTextAlign("End"))).toBe(true);
    // A value outside the enumeration is refused with an error that names it, and the next check
    // shows that the state remains `Error`.
    expect(() => number.prop("state", "Odd")).toThrow("Odd");
    // The exact match also proves that the class of the former state, `None`, was taken away.
    expect(number.getDomRef()).toHaveClass("qelMObjectNumber qelMObjectNumberEmph qelMObjectNumberStatusError", {
      exact: true,
    });
    expect(number.getDomRef()).toHaveStyle({ textAlign: "right" });
    number.rerender();
    expect(number.$("state").text()).toBe("Value State Error");
  });
});

describe("an identifier", () => {
  it("changes title and text without a rendering of its own, braces and all", () => {
    const identifier = render(new ObjectIdentifier({ title: "A" }));
    // Read afresh at each call, as the class has to come and go with the text.
    const hasGap = () => identifier.$("text").hasClass("qelMObjectIdentifierTextBellow");
    expect(staysInPlace(identifier, () => identifier.setTitle("{B").setText("{C}"))).toBe(true);
    expect([identifier.$().text(), hasGap()]).toEqual(["{B{C}", true]);
    expect(staysInPlace(identifier, () => identifier.setText(""))).toBe(true);
    // Without a text, the inner text control has no element at all, and the gap that set it off
    // from the title goes with it.
    expect([identifier._getTextControl().getDomRef(), hasGap()]).toEqual([null, false]);
  });

  it("turns its title into a link at once, which fires once per click and key", async () => {
    const press = vi.fn();
    // The title is given through the setter, which takes braces as plain characters.
    const identifier = render(new ObjectIdentifier({ text: "B" }).setTitle("{A}"));
    identifier.attachTitlePress((event) => press(event.getParameter("domRef")));
    // Clicked while the title is not yet active, so this must not add to the three presses counted
    // below.
    await click(identifier._getTitleControl());
    // Read before `flush`, because the link has to be there as soon as the setter returns.
    expect(identifier.setTitleActive(true).$("title").children("a").text()).toBe("{A}");
    flush();

    await click(identifier._getTextControl());
    await click(identifier._getTitleControl());
    // These keys reach the title because the click before has put the focus there. With that click
    // they make three presses; the one on the text adds none.
    await keys("{Enter} ");
    expect(press).toHaveBeenCalledTimes(3);
    expect(press).toHaveBeenLastCalledWith(identifier._getTitleControl().getDomRef());
  });

  it("has its badges in a fixed order, and leaves nothing while invisible", () => {
    // People are named first here, yet attachments come first in the result: the order is the
    // control's and not that of the settings.
    const identifier = render(new ObjectIdentifier("badged", { badgePeople: true, badgeAttachments: true }));
    const badges = Array.from(identifier.$().find(".qelUiIcon"), ({ id }) => id);
    expect(badges).toEqual(["badged-attachments-icon", "badged-people-icon"]);
    // Fetched beforehand, since the identifier has no element left to start from once it is
    // invisible.
    const box = identifier.getDomRef()?.parentElement;
    identifier.setVisible(false).rerender();
    expect(box).toBeEmptyDOMElement();
  });
});

describe("an object list item", () => {
  const attributes = (...texts: string[]) => texts.map((text) => new ObjectAttribute({ text }));
  const status = (text: string) => new ObjectStatus({ text });
  // Puts a column into a short string: the last part of its markers' ids, or its text if it has
  // none, and then its inline width. A status "T" alone on its line gives "T100%".
  const describeColumn = (column: HTMLElement) => {
    const markers = Array.from(column.querySelectorAll(".qelUiIcon"), ({ id }) => id.split("-").at(-1));
    return (markers.join("+") || column.textContent) + column.style.width;
  };
  const linesOf = (item: ObjectListItem) =>
    Array.from(item.$().find(".qelMObjLAttrRow"), (line) =>
      Array.from(line.querySelectorAll<HTMLElement>(":scope > div"), describeColumn).join("|"),
    );

  it("pairs its attributes with the markers and the statuses", () => {
    const both = () => ({ firstStatus: status("S"), secondStatus: status("T") });
    const marked = listed({ attributes: attributes("A", "B"), ...both(), showMarkers: true, markFavorite: true });
    // The markers take the place beside the first attribute, which moves both statuses down by
    // one. "T" finds no attribute left and gets the whole line.
    expect(linesOf(marked)).toEqual(["A|placeholder+favorite", "B|S", "T100%"]);
    // The blank attribute takes no line, so "T" stands beside "B" and not beside a gap.
    expect(linesOf(listed({ attributes: attributes("A", " ", "B", "C"), ...both() }))).toEqual(["A|S", "B|T", "C100%"]);
    // The flag is missing because `showMarkers` is not set; the lock is shown without it.
    expect(linesOf(listed({ markLocked: true, markFlagged: true }))).toEqual(["placeholder+lock100%"]);
  });

  it("leaves out what is empty, until it has something to show", () => {
    const item = listed({ numberUnit: "kg", attributes: attributes(" "), firstStatus: status("") });
    expect(item.$().find(".qelMObjLBottomRow, .qelMObjLNumberUnit")).toHaveLength(0);
    // The change is made on the inner controls and not on the item, which must still come to show
    // a row it had left out.
    item.getFirstStatus()?.setText("S");
    item.getAttributes()[0].setText("A");
    flush();
    expect(linesOf(item)).toEqual(["A|S"]);
  });

  // The first title can break at its blanks. The second is a single word of 160 letters, which has
  // to be cut as well.
  it.each(["word ", "word"])("cuts a title of '%s' to two lines beside the number", (word) => {
    const item = listed({ title: word.repeat(40), number: "12", numberUnit: "kg", numberState: "Error" });
    const title = boxOf(item._getTitleText());
    // Two lines of 24 pixels each.
    expect(title.height).toBe(48);
    expect(title.right).toBeLessThan(boxOf(item.getDomRef("number")).left);
    expect(item.$().find(".qelMObjLNumberStateError").text()).toBe("12kg");
  });

  it("keeps a word of its title whole, above the number if need be", () => {
    const item = new ObjectListItem({ title: "Wartungsvertrag", number: "1.249,50", numberUnit: "EUR" });
    render(new List({ items: [item] }), "width: 200px");
    // A height of one line shows that the word was not broken. The number gives way instead and
    // goes below, as the next check tells.
    expect(boxOf(item._getTitleText()).height).toBe(24);
    expect(boxOf(item.getDomRef("number")).top).toBeGreaterThanOrEqual(boxOf(item._getTitleText()).bottom);
  });

  it("tells its markers in words", () => {
    const item = listed({ unread: true, markLocked: true, showMarkers: true, markFlagged: true });
    expect(item.getDomRef()).toHaveAccessibleDescription("Unread Locked Flag");
  });

  it("shows the active icon while it is lit", () => {
    const item = listed({ icon: "qel-icon://flag", activeIcon: "qel-icon://locked" });
    const icon = item._getImageControl();
    // `setActive` returns the item, so `&&` goes on to the source as it is right after the change.
    // The icon control is fetched once, which shows that its source is swapped and the control
    // kept.
    const sources = [true, false].map((active) => item.setActive(active) && icon?.getSrc());
    expect(sources).toEqual(["qel-icon://locked", "qel-icon://flag"]);
  });
});
