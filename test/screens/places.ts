// Where the contents are: pages of all kinds, and what opens over them.

import { bar, BLOCKS, list, looseContent, padded, SMALL_BLOCKS, toolbar, withSpace } from "./blocks.ts";
import { button, type Draw, FIELDS, VALUES } from "./controls.ts";
import type { Part } from "./part.ts";
import { ICONS, type Pen } from "./pen.ts";

/**
 * The root is always there; a popup comes along just for places where something is open over the
 * page.
 */
export type Place = (pen: Pen) => { root: Part; popup?: Part };

/**
 * The content is already drawn when this is called, so its draws come before those of the title
 * and the optional bars. Settings that aren't drawn are left out, not set to false.
 */
export const page = (pen: Pen, content: Part[]): Part => ({
  is: "m.Page",
  title: pen.text("title"),
  content,
  ...pen.perhaps(0.4, () => ({ showNavButton: true })),
  ...pen.perhaps(0.3, () => ({ headerContent: pen.some(1, 2, () => ({ is: "m.Button", icon: pen.pick(ICONS) })) })),
  ...pen.perhaps(0.3, () => ({
    subHeader: pen.chance(0.5) ? { is: "m.Bar", contentMiddle: [FIELDS.SearchField(pen)] } : toolbar(pen),
  })),
  ...pen.perhaps(0.5, () => ({ footer: pen.pick([bar, toolbar, toolbar])(pen) })),
});

/**
 * The upper limit is itself drawn, which favours short pages: if all choices are equally likely, a
 * single block comes up in 1/3 + 1/6 + 1/12, that is 7 of 12 cases.
 */
const blocks = (pen: Pen) => pen.some(1, pen.pick([1, 2, 4]), () => withSpace(pen.pick(BLOCKS)(pen)));

/**
 * About one page in ten has loose content in place of spaced blocks. The function is chosen first
 * and then called, so the other one draws nothing.
 */
const fullPage: Draw = (pen) => page(pen, (pen.chance(0.1) ? looseContent : blocks)(pen));

export const inApp = (...pages: Part[]): Part => ({ is: "m.App", pages });

/** A page with a button where applications have those that open something. */
const pageWithOpener: Draw = (pen) => {
  // The id is what ties the popup to this button, so it comes after the spread, where no drawn
  // setting can replace it.
  const opener: Part = { ...button(pen), id: "opener" };
  const others = (most: number) => pen.some(0, most, () => ({ is: "m.Button", icon: pen.pick(ICONS) }));
  const simple = { is: "m.Page", title: pen.text("title") };
  // Picks a function and then calls it, so that only the chosen layout draws its extra buttons or
  // its list. The opener is drawn beforehand and used in exactly one spot of each layout.
  return pen.pick<() => Part>([
    () => ({
      ...simple,
      content: padded({ is: "m.HBox", justifyContent: pen.pick(["Start", "Center", "End"]), items: [opener] }),
    }),
    () => ({ ...simple, headerContent: [opener] }),
    () => ({ ...simple, footer: { is: "m.Toolbar", content: [opener, { is: "m.ToolbarSpacer" }, ...others(2)] } }),
    () => ({ ...simple, footer: { is: "m.Toolbar", content: [...others(2), { is: "m.ToolbarSpacer" }, opener] } }),
    () => ({ ...simple, footer: { is: "m.Bar", contentMiddle: [opener] } }),
    () => ({ ...simple, content: [list(pen), padded(opener)] }),
  ])();
};

/**
 * Root and popup share one pen, and the root is drawn first. The popup itself holds no reference
 * to its opener; the id in the root serves for that.
 */
export const besideOpener =
  (drawPopup: Draw): Place =>
  (pen) => ({
    root: inApp(pageWithOpener(pen)),
    popup: drawPopup(pen),
  });

/**
 * The space around the content comes either from the content itself or from a style class on the
 * popup. The second way leaves the block as it is and lets the popup do the padding.
 */
const popupContent = (pen: Pen) => ({
  title: pen.text("title"),
  ...pen.pick([
    () => ({ content: pen.chance(0.2) ? looseContent(pen) : withSpace(pen.pick(SMALL_BLOCKS)(pen)) }),
    () => ({ content: pen.pick(SMALL_BLOCKS)(pen), class: "qelUiPopupWithPadding" }),
  ])(),
  ...pen.perhaps(0.3, () => ({ contentWidth: "20rem" })),
});

const closing = (pen: Pen) => ({
  beginButton: { is: "m.Button", text: pen.text("action") },
  endButton: { is: "m.Button", text: "Abbrechen" },
});

/**
 * In about three of ten cases there is no placement at all, so the control's own default gets
 * drawn too.
 */
const placement = (pen: Pen) =>
  pen.perhaps(0.7, () => ({ placement: pen.pick(["Top", "Bottom", "Left", "Right", "Auto"]) }));

export const PLACES: Record<string, Place> = {
  "a Page in an App": (pen) => ({ root: inApp(fullPage(pen)) }),
  "a Page in the body": (pen) => ({ root: fullPage(pen) }),
  "a Page with a part that stays": (pen) => {
    // The scrolling part takes the full height, and the page's own scrolling is turned off below.
    // If the page scrolled as well, the fixed part could move away with it.
    const flexContent = { is: "m.ScrollContainer", height: "100%", vertical: true, content: blocks(pen) };
    const fixContent = [pen.pick([FIELDS.SearchField, FIELDS.Select, VALUES.Text])(pen)];
    const content = { is: "ui.layout.FixFlex", fixContent, flexContent };
    // enableScrolling has to follow the spread to hold whatever page() returns.
    return { root: inApp({ ...page(pen, [content]), enableScrolling: false }) };
  },
  "a Page in a Shell": (pen) => ({ root: { is: "m.Shell", title: pen.text("title"), app: inApp(fullPage(pen)) } }),
  "a SplitApp": (pen) => ({
    root: {
      is: pen.pick(["m.SplitApp", "m.SplitContainer"]),
      masterPages: [page(pen, [list(pen)])],
      detailPages: [fullPage(pen)],
    },
  }),
  "a Dialog": (pen) => ({
    root: inApp(page(pen, [])),
    popup: { is: "m.Dialog", ...popupContent(pen), ...closing(pen) },
  }),
  "a Popover": besideOpener((pen) => ({
    is: "m.Popover",
    ...popupContent(pen),
    ...placement(pen),
    ...pen.perhaps(0.3, () => ({ footer: toolbar(pen) })),
  })),
  "a ResponsivePopover": besideOpener((pen) => ({
    is: "m.ResponsivePopover",
    ...popupContent(pen),
    ...placement(pen),
    ...pen.perhaps(0.5, () => closing(pen)),
  })),
  "an ActionSheet": besideOpener((pen) => ({
    is: "m.ActionSheet",
    ...pen.perhaps(0.3, () => ({ title: pen.text("title") })),
    ...placement(pen),
    buttons: pen.some(2, 8, () => ({ is: "m.Button", text: pen.text("action") })),
  })),
  "a Menu": besideOpener((pen) => ({
    is: "ui.unified.Menu",
    items: pen.some(2, 20, () => ({ is: "ui.unified.MenuItem", text: pen.text("action") })),
  })),
};

/** How often each place is drawn. */
const SHARES: Record<keyof typeof PLACES, number> = { "a Page in an App": 5, "a SplitApp": 2, "a Dialog": 3 };

/**
 * Repeats each name by its share, so that an even pick becomes a weighted one. The shares of 5, 2
 * and 3 and seven places without one, which count once, make 17 entries: the ordinary page is 5 of
 * them. A new place needs no share.
 */
export const PLACE_NAMES = Object.keys(PLACES).flatMap((name) => Array<string>(SHARES[name] ?? 1).fill(name));
