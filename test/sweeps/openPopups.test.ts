// Whatever is rendered while a popup is open, it stays open at its anchor and keeps the focus. It goes with the anchor.

import { describe, expect, it } from "vitest";
import type Control from "../../src/core/Control";
import type * as Stacking from "../../src/core/popup/stacking";
import type TooltipBase from "../../src/core/tooltip/TooltipBase";
import type Button from "../../src/m/button/Button";
import type Dialog from "../../src/m/dialog/Dialog";
import type VBox from "../../src/m/flexBox/VBox";
import type Popover from "../../src/m/popover/Popover";
import type Toolbar from "../../src/m/toolbar/Toolbar";
import type Menu from "../../src/unified/menu/Menu";
import { next } from "../support/events";
import { bootFrame, type Frame, settle } from "../support/frame";
import { boxOf, click, keys, mouse, tap } from "../support/input";
import { type Make, makerFor } from "./typingPlaces";

/** A control that opens a popup. By default a press on it does, or on the part of it that `pressAt` selects. */
interface Opener {
  control: Control;
  /**
   * A selector that is looked up inside the control's own node. The ones with `$=` match the end
   * of an id, since its beginning differs with each control.
   */
  pressAt?: string;
  /**
   * Runs after the press and is awaited, for popups that need more than the press to open.
   */
  afterwards?(): unknown;
}

/**
 * Two of the texts begin with "O", so typing that letter into the field with suggestions finds
 * matches.
 */
const items = () => ["One", "Only", "Two"].map((text) => ({ text, key: text }));

/**
 * The popup is a dependent of its button and so belongs to the tree under test. The press handler
 * may refer to `control`, as it runs only after the assignment.
 */
function button(make: Make, popup: Control, open: (opener: Button) => unknown): Opener {
  const control: Button = make("m.Button", { text: "Open", dependents: popup, press: () => open(control) });
  return { control };
}

function openedBy(className: string, settings: (make: Make) => object, byNode?: "by node") {
  return (make: Make) => {
    const popup = make<Popover>(className, { placement: "Vertical", ...settings(make) });
    // With `byNode`, the popover is given an element inside the button instead of the button. A
    // rendering may replace that element, and the popover still has to find its place afterwards.
    return button(make, popup, (opener) =>
      popup.openBy(byNode ? (opener.getDomRef()!.querySelector("div, span") as HTMLElement) : opener),
    );
  };
}

/**
 * Puts a field into the popover, something that can hold the focus while the page is rendered.
 */
const withField = (make: Make) => ({ content: make("m.Input") });

/**
 * Functions instead of finished controls, because the controls have to be made with the `make` of
 * the frame in which they are tested.
 */
const OPENERS: Record<string, (make: Make) => Opener> = {
  popover: openedBy("m.Popover", withField),
  "popover at a node": openedBy("m.Popover", withField, "by node"),
  "responsive popover": openedBy("m.ResponsivePopover", withField),
  "message popover": openedBy("m.MessagePopover", () => ({ items: { title: "Wrong" } })),
  "action sheet": openedBy("m.ActionSheet", () => ({ buttons: { text: "Act" } })),
  menu(make) {
    const menu = make<Menu>("ui.unified.Menu", { items: make("ui.unified.MenuItem", { text: "Act" }) });
    return button(make, menu, (opener) => menu.open(false, opener, "begin top", "begin bottom", opener.getDomRef()));
  },
  "rich tooltip"(make) {
    // Ten minutes are longer than the time limit of the test, so the tooltip's own delays neither
    // open nor close it; `openPopup` does the opening.
    const tooltip = make<TooltipBase>("ui.core.TooltipBase", { text: "Help", closeDelay: 600_000, openDelay: 600_000 });
    const control = make("m.Button", { text: "Owner", tooltip });
    return { control, afterwards: () => tooltip.openPopup(control) };
  },
  select: (make) => ({ control: make("m.Select", { items: items() }) }),
  "combo box": (make) => ({ control: make("m.ComboBox", { items: items() }), pressAt: "[id$=-arrow]" }),
  "multi-combo box": (make) => ({ control: make("m.MultiComboBox", { items: items() }), pressAt: "[id$=-arrow]" }),
  suggestions: (make) => ({
    control: make("m.Input", { showSuggestion: true, suggestionItems: items() }),
    // The press only brings the focus into the field; the typed letter asks for the suggestions.
    afterwards: () => keys("O"),
  }),
  "value state message": (make) => ({ control: make("m.Input", { valueState: "Error" }) }),
  "date picker": (make) => ({ control: make("m.DatePicker"), pressAt: "[id$=-icon]" }),
  "date-time input": (make) => ({ control: make("m.DateTimeInput") }),
  "overflow toolbar": (make) => ({
    control: make<Toolbar>("m.OverflowToolbar", {
      width: "8rem",
      content: make("m.Button", { text: "Wide ".repeat(9) }),
    }).setHTMLTag("Header"),
    pressAt: "button[aria-haspopup]",
  }),
  "facet filter": (make) => ({
    control: make("m.FacetFilter", { lists: { title: "Facet", items: items() } }),
    pressAt: "button, .qelMTBActive",
  }),
};

/** The room in pixels that a popup may leave for its arrow. */
const ARROW = 24;
/**
 * A panel is a plain part of the page, while the other two are popups themselves, so there one
 * popup opens from within another.
 */
const HOSTS = ["m.Panel", "m.Dialog", "m.Popover"];

async function showIn(className: string, content: Control, make: Make, { core }: Frame): Promise<[Control, Control]> {
  const host = make<Dialog | Popover>(className, {
    content,
    ...(className === "m.Popover" && { placement: "Bottom" }),
  });
  // A dialog or popover is not placed in the page itself but hangs on a button that is. For a
  // panel, root and host are the same control.
  const root = className === "m.Panel" ? host : make("m.Button", { text: "Host", dependents: host });
  root.placeAt("content");
  // The button has to be rendered before the host opens, as a popover takes it for its anchor.
  core.applyChanges();
  if (root !== host) await next("openBy" in host ? host.openBy(root) : host.open(), "afterOpen");
  return [root, host];
}

/** Lets the timers that a rendering has set run, popups take their new sizes, and all of them look at their anchors. */
async function settlePopups(frame: Frame): Promise<void> {
  await settle(frame);
  // Sizes are checked on demand here instead of waiting for the next regular check. What this sets
  // off gets another `settle`.
  frame.core.oResizeHandler?.checkSizes();
  await settle(frame);
  const look = () => {};
  const { DockTrigger } = frame.load("qel/ui/core/Popup");
  // The listener does nothing and is removed at once; it is added only for the effect that this
  // has on the trigger.
  DockTrigger.addListener(look);
  DockTrigger.removeListener(look);
}

async function tryOpener(frame: Frame, hostName: string, opener: Opener, press: typeof click): Promise<void> {
  const { document, load } = frame;
  const make = makerFor(frame);
  const { control } = opener;
  const box = make<VBox>("m.VBox", { width: "16rem", items: [make("m.Button", { text: "First" }), control] });
  const [root, host] = await showIn(hostName, box, make, frame);
  // Searched anew on each call, since a rendering may replace the node. The host is left out
  // because it can be a popup itself.
  const findPopup = () =>
    [...document.querySelectorAll("[data-qel-ui-popup], .reel")].find(
      (node) => node !== host.getDomRef() && node.checkVisibility({ visibilityProperty: true }),
    );
  // Loaded from the frame, which has its own instances of the modules. The import at the top gives
  // only the type; its value would be a different set.
  const { shownPopups } = frame.load("qel/internal/core/popup/stacking" as never) as typeof Stacking;
  const isAtRest = () => {
    const popup = findPopup();
    const isOpen = [...shownPopups].some((shown) => shown.getOpenState() === "OPEN" && shown._$()[0] === popup);
    // A `.reel` popup needs no entry among the shown popups; it is enough that it is visible. In
    // either case the animations must have ended, so that position and size are final.
    return !!popup && (isOpen || popup.matches(".reel")) && popup.getAnimations().length === 0;
  };
  // Checks twice: polling waits for the popup to come to rest, and the single check after settling
  // catches one that a late timer closes.
  const stayOpen = async (message: string) => {
    await expect.poll(isAtRest, { message }).toBe(true);
    await settlePopups(frame);
    expect(isAtRest(), message).toBe(true);
  };
  // A row may be made anew, under another id.
  const describeFocus = () => document.activeElement?.closest("li")?.textContent ?? document.activeElement?.id;
  // Dialogs and modal displays have no place at the control, so their position is not compared
  // with it.
  const isDocked = () => !findPopup()?.matches(".qelMDialog, [data-display=modal]");
  /** Whether the popup touches the control, but for an arrow. The window's edge may have pushed it over the control. */
  const isAtControl = () => {
    const [popup, anchor] = [boxOf(findPopup()), boxOf(control)];
    const isPushed = popup.top < ARROW || popup.bottom > frame.window.innerHeight - ARROW;
    // Measures from the control's lower edge to a popup below it, or from its upper edge to one
    // above it, and takes the smaller distance. With the control ending at 200 and the popup
    // starting at 212, the gap is 12 and passes.
    const gap = Math.min(Math.abs(popup.top - anchor.bottom), Math.abs(anchor.top - popup.bottom));
    return gap < ARROW || (isPushed && popup.top < anchor.bottom && popup.bottom > anchor.top);
  };

  try {
    await settlePopups(frame);
    await press(opener.pressAt ? control.getDomRef()!.querySelector(opener.pressAt) : control.getDomRef());
    await opener.afterwards?.();
    await stayOpen("opening");
    // A popup that comes to lie under the mouse stays there.
    if (press === click) await mouse.move({ x: 1, y: 1 });
    await settlePopups(frame);
    // Taken after opening, as the state that each rendering has to preserve.
    const focused = describeFocus();

    // These run one after another on the same open popup, so each meets what the earlier ones
    // left. `invalidate` leaves the rendering for later, while `rerender` does it within the call.
    const renderings = {
      "the control": () => control.invalidate(),
      "its parent": () => box.invalidate(),
      "the host": () => host.invalidate(),
      "the host at once": () => host.rerender(),
      "the root": () => root.invalidate(),
      "a new row above": () => box.insertItem(make("m.Panel", { height: "100px" }), 0),
    };
    for (const [name, render] of Object.entries(renderings)) {
      render();
      await settlePopups(frame);
      await stayOpen(`open after ${name}`);
      expect(describeFocus(), `focus after ${name}`).toBe(focused);
      // Polled, because the popup may follow its anchor a little later, above all when the new row
      // pushes the control down.
      if (isDocked()) await expect.poll(isAtControl, { message: `docked after ${name}` }).toBe(true);
    }

    // The remaining check is for popups that depend on an anchor. The `finally` block runs after
    // this return as well.
    if (!isDocked() && !findPopup()?.matches(".reel")) return;
    box.setVisible(false);
    await expect.poll(findPopup, { message: "closing with the anchor" }).toBeUndefined();
  } finally {
    // The frame is shared by all openers, so a popup left behind by a failed run would be taken by
    // `findPopup` for that of the next one.
    load("qel/m/InstanceManager").closeAllPopovers();
    root.destroy();
    await expect.poll(findPopup, { message: "leaving" }).toBeUndefined();
  }
}

describe.each(["desktop", "phone"] as const)("on a %s", (kind) => {
  it.each(HOSTS)("every popup that was opened in %s outlasts renderings", { timeout: 240_000 }, async (host) => {
    const device = kind === "phone" ? kind : undefined;
    const frame = await bootFrame({ device, config: { libs: "qel.m,qel.ui.layout,qel.ui.unified" } });
    // Faults are collected by name instead of ending the test, so one failing popup does not hide
    // the others. The texts are cut to keep the comparison readable.
    const faults: Record<string, string> = {};
    for (const [name, build] of Object.entries(OPENERS)) {
      await tryOpener(frame, host, build(makerFor(frame)), device ? tap : click).catch((error) => {
        faults[name] = String(error).slice(0, 200);
      });
    }
    expect(faults).toEqual({});
  });
});
