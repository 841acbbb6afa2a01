/*
 * Checks how keyboard, mouse and touch events are classified, marked and dispatched, then how F6
 * moves the focus between groups and how the mobile page setup behaves. The first half mostly
 * builds event objects by hand and asks the helpers about them. The F6 tests press real keys in
 * small pages and record the ids that receive the focus, so each expected string reads as a route.
 */
import { describe, expect, it, vi } from "vitest";
import { keys } from "../../test/support/input";
import { owned, showMarkup } from "../../test/support/stage";
import Element from "../core/Element";
import { $, createEvent, type DomEvent } from "../platform/dom";
import { getCore } from "./core";
import { bindAnyEvent, checkMouseEnterOrLeave, ControlEvents, PseudoEvents, unbindAnyEvent } from "./events";
import { type FastNavigationEvent, handleF6GroupNavigation } from "./fastNavigation";
import { KeyCodes } from "./keyCodes";
import { initMobile } from "./mobile";

/**
 * Filters by event type before running the check, then cuts the three-letter prefix off the names.
 * They come in the order of the `PseudoEvents` table, so reordering that table changes the
 * expected strings.
 */
function pseudoEventsOf(type: string, members: Partial<DomEvent>): string {
  const event = createEvent(type, members);
  const matching = Object.values(PseudoEvents).filter((each) => each.aTypes.includes(type) && each.fnCheck(event));
  return matching.map(({ sName }) => sName.slice(3)).join(" ");
}

describe("pseudo events", () => {
  it.each([
    ["ENTER", {}, "select enter"],
    ["ARROW_DOWN", { altKey: true }, "downmodifiers show decreasemodifiers nextmodifiers"],
    ["ARROW_UP", { altKey: true, ctrlKey: true }, "upmodifiers increasemodifiers previousmodifiers"],
    ["ARROW_RIGHT", {}, "right increase next"],
    ["HOME", { metaKey: true }, "homemodifiers"],
    ["END", { ctrlKey: true }, "endmodifiers bottom"],
    ["TAB", { shiftKey: true }, "tabprevious"],
    ["TAB", { shiftKey: true, ctrlKey: true }, ""],
    ["F4", { shiftKey: true }, ""],
  ] as const)("reads %s with %o", (key, modifiers, expected) => {
    expect(pseudoEventsOf("keydown", { keyCode: KeyCodes[key], ...modifiers })).toBe(expected);
  });

  it("swaps the horizontal arrows as soon as the direction changes", () => {
    // The direction is mocked long after the table was built, so the check has to read it for each
    // event. The physical name "right" stays; the logical ones turn round.
    vi.spyOn(getCore().getConfiguration(), "getRTL").mockReturnValue(true);
    expect(pseudoEventsOf("keydown", { keyCode: KeyCodes.ARROW_RIGHT })).toBe("right decrease previous");
  });

  it("pairs clicks on one node that are 300 to 1300 ms apart, and never a first click", () => {
    // Each click is measured from the one before, whether or not that one made a pair: the gaps
    // are 299, 300, 1300 and 1301 ms. The first click comes at 500, which would pass as a pair if
    // the remembered time started at zero.
    const target = document.createElement("div");
    const pairs = [500, 799, 1099, 2399, 3700].map((timeStamp) => {
      return PseudoEvents.qeldelayeddoubleclick.fnCheck(Object.assign(createEvent("click"), { target, timeStamp }));
    });
    expect(pairs).toEqual([false, false, true, true, false]);
  });
});

describe("event objects", () => {
  it("share marks between wrappers, and stop handlers only when asked", () => {
    const native = new Event("click");
    // Marks live on the native event, so both wrappers see them. The stop for handlers is kept per
    // wrapper, which is why `first` stays false after `second` is stopped.
    const [first, second] = [createEvent(native), createEvent(native)];
    first.setMarked();
    first.setMark("cancelAutoClose");
    expect([undefined, "cancelAutoClose", "scroll"].map((key) => second.isMarked(key))).toEqual([true, true, false]);

    first.stopImmediatePropagation();
    second.stopImmediatePropagation(true);
    expect([first, second].map((event) => event.isImmediateHandlerPropagationStopped())).toEqual([false, true]);
    expect(second.isPropagationStopped()).toBe(true);
  });

  it.each([true, false])("ask the browser to prevent only what it can: %s", (cancelable) => {
    const original = new Event("touchmove", { cancelable });
    const prevent = vi.spyOn(original, "preventDefault");
    const event = createEvent(original);
    event.preventDefault();
    // The wrapper reports the default as prevented in both cases; the native method is called just
    // for the cancelable event.
    expect([event.isDefaultPrevented(), prevent.mock.calls.length]).toEqual([true, cancelable ? 1 : 0]);
  });

  it("reach an any-event handler until it is unbound", () => {
    const handler = vi.fn();
    bindAnyEvent(handler);
    // Unbinding nothing must leave the handler in place, so the first click still counts and the
    // second, after the real unbinding, does not.
    unbindAnyEvent(undefined);
    document.body.click();
    unbindAnyEvent(handler);
    document.body.click();
    expect(handler).toHaveBeenCalledOnce();
  });

  it("include each kind that a control can handle", () => {
    const kinds = `click dblclick contextmenu focusin focusout keydown keypress keyup mousedown mouseout mouseover
      mouseup select selectstart dragstart dragenter dragover dragleave dragend drop paste cut input`;
    // The comparison includes the order. It holds where the device reports no touch support, since
    // the touch events are appended otherwise.
    expect(ControlEvents).toEqual(kinds.split(/\s+/));
  });

  it("tell entering a node from moving inside it", () => {
    const [root] = showMarkup("<b></b>");
    const from = (relatedTarget: HTMLElement | null) =>
      checkMouseEnterOrLeave(createEvent("mouseover", { relatedTarget }), root);
    // The body contains the root but does not lie inside it, so coming from there is an entry, as
    // is coming from no node at all.
    expect([from(root.querySelector("b")), from(document.body), from(null)]).toEqual([false, true, true]);
  });
});

describe("F6", () => {
  // With the kind "custom" the attribute becomes the one that marks a custom group.
  const group = (html: string, kind = "") => `<div data-qel-ui-${kind}fastnavgroup="true">${html}</div>`;
  const inputs = (...ids: string[]) => ids.map((id) => `<input id="${id}">`).join("");

  // Focuses the start node, then adds the id of the focused element after each key press. A press
  // that moves nothing repeats the id.
  async function walk(start: string, key: string, steps: number): Promise<string> {
    $(`#${start}`)[0].focus();
    let visited = "";
    for (let step = 0; step < steps; step++) {
      await keys(key);
      visited += document.activeElement?.id;
    }
    return visited;
  }

  it("goes round the first stops of the groups, nested and loose ones too", async () => {
    showMarkup(
      inputs("a", "b") + group(inputs("c") + group(inputs("d", "e")) + inputs("f", "g")) + group("<input hidden>"),
    );
    // The loose inputs `a` and `b` share the group null. Forward from `d`, the stop `e` is in the
    // same inner group, so `f` of the outer group is next; the last group has no tab stop and is
    // passed over. Backwards from `b`, the search meets `g` first and goes on to `f`, the start of
    // that run.
    expect(await walk("b", "{F6}", 4)).toBe("cdfa");
    expect(await walk("b", "{Shift>}{F6}{/Shift}", 4)).toBe("fdca");
  });

  it("stays in a scope, or in place when skipped", async () => {
    const root = showMarkup(`${group(inputs("a"))}<section>${group(inputs("b")) + group(inputs("c"))}</section>`);
    let skip = false;
    // This handler runs before the one on the document and marks the event. With `skip` it returns
    // without preventing the default, so that mark alone keeps the document's handler from moving
    // the focus.
    root.on("keydown", (event) => handleF6GroupNavigation(event, { scope: root.find("section")[0], skip }));
    expect(await walk("b", "{F6}", 2)).toBe("cb");
    skip = true;
    expect(await walk("b", "{F6}", 1)).toBe("b");
  });

  it("leaves a custom group only when its control asks, or has a hook that lets it", async () => {
    const root = showMarkup(inputs("a") + group(inputs("b") + group(inputs("c")), "custom") + group(inputs("d")));
    // The second press changes nothing: a native key inside a custom group without a hook is left
    // to the group.
    expect(await walk("a", "{F6}", 2)).toBe("bb");
    // An event made without a native one counts as the group's own request. The custom group wins
    // over the group around `c`, so the move ends at `d`.
    handleF6GroupNavigation(createEvent("keydown", { keyCode: KeyCodes.F6, target: $("#b")[0] }));
    expect(document.activeElement?.id).toBe("d");

    const onBeforeFastNavigationFocus = (event: FastNavigationEvent) => {
      // The hook is asked on entering and on leaving. Coming from `a` it takes the move over and
      // picks `c`; from `c` it returns without preventing, and the focus goes on to `d`.
      if (event.source.id !== "a") return;
      $("#c")[0].focus();
      event.preventDefault();
    };
    const id = Object.assign(owned(new Element()), { onBeforeFastNavigationFocus }).getId();
    // The owner is found through the nearest `data-qel-ui` node and the id on it, so both
    // attributes are needed.
    root.children("div").first().attr({ id, "data-qel-ui": id });
    expect(await walk("a", "{F6}", 2)).toBe("cd");
  });
});

describe("initMobile", () => {
  it("sets the page up once, takes the first icons, and stops unmarked touch moves", () => {
    initMobile({ preventScroll: true });
    // The first call gave no icons and so leaves room for these; the third call comes too late.
    // The 144x144 link, which has no icon of its own here, gets the `phone@2` one.
    initMobile({ homeIcon: { phone: "data:,57", "phone@2": "data:,114" } });
    initMobile({ homeIcon: "data:,late" });
    const iconOf = (size: string) => $(`link[rel=apple-touch-icon][sizes='${size}']`).attr("href");
    expect($("meta[name=viewport]")).toHaveLength(1);
    expect($("link[rel=apple-touch-icon]")).toHaveLength(4);
    expect(["57x57", "144x144"].map(iconOf)).toEqual(["data:,57", "data:,114"]);

    const root = showMarkup("");
    // `dispatchEvent` returns false when a cancelable event was prevented. The mark set on the
    // root is in place before the event bubbles further out, so the second move goes through.
    const scrolls = () => root[0].dispatchEvent(new TouchEvent("touchmove", { bubbles: true, cancelable: true }));
    expect(scrolls()).toBe(false);
    root.on("touchmove", (event) => event.setMarked());
    expect(scrolls()).toBe(true);
  });
});
