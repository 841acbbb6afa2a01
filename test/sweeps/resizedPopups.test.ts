// A window may change its size at any moment, also just before a popup opens or while it fades in. The popup fits into it.

import { expect, it } from "vitest";
import type DateTimeInput from "../../src/m/dateTimeInput/DateTimeInput";
import type Dialog from "../../src/m/dialog/Dialog";
import type Popover from "../../src/m/popover/Popover";
import type Select from "../../src/m/select/Select";
import { next } from "../support/events";
import { bootFrame } from "../support/frame";
import { boxOf, tap } from "../support/input";
import { makerFor } from "./typingPlaces";

/**
 * At a root font size of 16 pixels, 40rem are 640 pixels, far more than either narrowed window
 * offers, so these popups cannot keep the width they ask for.
 */
const POPUPS: Record<string, [className: string, settings?: object]> = {
  "a dialog": ["m.Dialog"],
  "a dialog with a width": ["m.Dialog", { contentWidth: "40rem" }],
  "a popover": ["m.Popover", { placement: "Auto" }],
  "a popover with a width": ["m.Popover", { placement: "Bottom", contentWidth: "40rem" }],
};

/**
 * Width and height in pixels. The phone is turned, its sides being swapped, while the desktop
 * window only loses width.
 */
const WINDOWS = {
  desktop: { device: undefined, before: [900, 500], after: [320, 500] },
  phone: { device: "phone", before: [640, 360], after: [360, 640] },
} as const;

it.each([
  ["desktop", "before they open"],
  ["desktop", "while they open"],
  ["phone", "before they open"],
  ["phone", "while they open"],
] as const)("on a %s, popups fit into a window that gets narrow %s", async (kind, moment) => {
  const { device, before, after } = WINDOWS[kind];
  const [width, height] = before;
  // A phone's window has these orientation properties, which a desktop browser may lack. For the
  // desktop nothing is added.
  const prepare = (view: Window) => device && Object.assign(view, { orientation: 0, onorientationchange: null });
  const frame = await bootFrame({ device, width, height, prepare, config: { libs: "qel.m" } });
  const make = makerFor(frame);
  const opener = make("m.Button", { text: "Open" }).placeAt("content");
  frame.core.applyChanges();
  // Resizes the frame's element, which changes the size of the window inside it.
  const narrow = () => Object.assign(frame.element.style, { width: `${after[0]}px`, height: `${after[1]}px` });

  if (moment === "before they open") narrow();
  // Nothing is awaited in here, so all popups are still opening when the window is narrowed below.
  const openings = Object.entries(POPUPS).map(([name, [className, settings]]) => {
    const content = make("m.Text", { text: "This has been ordered, but it has not arrived yet. ".repeat(5) });
    const popup = make<Dialog | Popover>(className, { title: "Orders", content, ...settings });
    // The popups are open together, and without this one that closes itself on losing the focus
    // could vanish when the next opens.
    popup.oPopup!.setAutoClose(false);
    const opened = next("openBy" in popup ? popup.openBy(opener) : popup.open(), "afterOpen");
    return { name, popup, opened };
  });
  if (moment === "while they open") narrow();
  await Promise.all(openings.map(({ opened }) => opened));

  const findOutside = () =>
    openings
      .flatMap(({ name, popup }) => [popup, popup.getDomRef("cont")].map((part) => ({ name, ...boxOf(part).toJSON() })))
      .filter(({ left, top, right, bottom }) => left < 0 || top < 0 || right > after[0] || bottom > after[1]);
  // A popup surprised while opening may adapt a moment later, so this polls. One that opened into
  // the narrow window has to fit at once.
  if (moment === "while they open") await expect.poll(findOutside).toEqual([]);
  else expect(findOutside()).toEqual([]);
});

it.each(["list", "calendar", "wheel"])("an open %s keeps its field in sight when a tablet is turned", async (kind) => {
  const frame = await bootFrame({ device: "tablet", width: 600, height: 800, config: { libs: "qel.m" } });
  const make = makerFor(frame);
  const Popup = frame.load("qel/ui/core/Popup");
  const rows = () => Array.from({ length: 12 }, () => make("m.StandardListItem", { title: "Order" }));
  const select = make<Select>("m.Select", { items: make("ui.core.Item", { text: "By post" }) });
  const time = make<DateTimeInput>("m.DateTimeInput", { type: "Time" });
  // Only the wheel belongs to the time field. The list is the select's own picker, and the
  // calendar case docks a plain popup with a text to the same select.
  const field = kind === "wheel" ? time : select;
  // Twelve rows above the field push it down and those below leave room to scroll, so the loss of
  // 200 pixels in height can take it out of sight.
  const content = [make("m.List", { items: rows() }), field, make("m.List", { items: rows() })];
  const page = make("m.Page", { title: "Orders", content });
  make("m.App", { pages: page }).placeAt("content");
  frame.core.applyChanges();
  if (kind === "list") await next(select.open().getPicker()!, "afterOpen");
  else if (kind === "wheel") await tap(time);
  else new Popup(make("m.Text", { text: kind })).open(0, "begin top", "begin bottom", select, null, "flip", true);

  Object.assign(frame.element.style, { width: "800px", height: "600px" });
  // Only the lower edges are compared, as turning the tablet cuts the page off at the bottom.
  const isInSight = () => boxOf(field).bottom <= boxOf(page).bottom;
  await expect.poll(isInSight).toBe(true);
});
