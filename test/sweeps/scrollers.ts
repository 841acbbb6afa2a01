// Every scrolling container with more content than it has room for, which few gallery scenes have.

import type Control from "../../src/core/Control";
import type Select from "../../src/m/select/Select";
import { opened, withOpenPicker } from "../gallery/popups";
import { type GalleryPage, screen } from "../gallery/scenes";
import type { Subject } from "./subjects";
import { requirePath } from "../../src/kit/modules";

/**
 * The class name is given from below "qel", so "m.List" loads "qel/m/List". The type of the result
 * is merely asserted, and the compiler checks neither the name nor the settings against the class.
 */
function make<Made = Control>(className: string, settings?: object): Made {
  const Class = requirePath(`qel/${className.replaceAll(".", "/")}`) as new (settings?: object) => Made;
  return new Class(settings);
}

/**
 * Counting starts at one, so the default gives "Entry 1" to "Entry 25". Each call makes new
 * objects.
 */
const many = <Made>(makeOne: (text: string) => Made, length = 25) =>
  Array.from({ length }, (_, index) => makeOne(`Entry ${index + 1}`));

/**
 * This and the helpers below are functions because a control has one parent at a time and is
 * destroyed with its stage. The sweep builds a scene again for each way, and needs new controls
 * each time.
 */
const rows = () => many((title) => make("m.StandardListItem", { title, type: "Active" }));
const items = () => many((text) => make("ui.core.Item", { text, key: text }));
const tokens = () => many((text) => make("m.Token", { text }), 8);
/**
 * The 16 pairs are flattened into 32 controls in which each label directly precedes its input. A
 * simple form relies on this order to tell which field a label belongs to.
 */
const fields = () => many((text) => [make("m.Label", { text }), make("m.Input")], 16).flat();

/** Too high and too wide, with something to focus at either end. */
const large = () => [
  make("m.Button", { text: "First" }),
  make("ui.core.HTML", { content: '<div style="width: 90rem; height: 60rem">Large</div>' }),
  make("m.Button", { text: "Last" }),
];
/**
 * Wrapping the three controls makes them count as one child. A splitter given two blocks has two
 * areas, where two bare lists would give it six.
 */
const largeBlock = () => make("ui.layout.VerticalLayout", { content: large() });
/**
 * The default is evaluated on each call, so two calls of page() in one scene share no controls.
 */
const page = (content: unknown = large()) => make("m.Page", { title: "Page", content });

/**
 * The content is passed as a function and called only when the scene is built, so loading this
 * module creates no controls.
 */
const inPage = (content: () => unknown) => screen(() => page(content()));
const whole = (className: string, settings: () => object) => screen(() => make(className, settings()));
/**
 * A class that has openBy gets the opener as its anchor, and open() serves only those without it.
 * The order of the test matters for a class that has both.
 */
const popup = (className: string, settings: () => object) =>
  opened(
    () => make<Control & { open(): void; openBy?(opener: Control): void }>(className, settings()),
    (shown, opener) => (shown.openBy ? shown.openBy(opener) : shown.open()),
  );
/**
 * The cast to Select covers the combo boxes as well, and holds only as far as they share what
 * withOpenPicker uses.
 */
const picker = (className: string) => withOpenPicker(() => make<Select>(className, { items: items() }));

/**
 * The sweep builds every entry once for each direct way and once for each detour, so an entry adds
 * far more running time than a single rendering.
 */
const scenes: GalleryPage = {
  page: inPage(large),
  "page with a list": inPage(() => make("m.List", { items: rows() })),
  "page with a flow layout": inPage(() => make("ui.layout.ResponsiveFlowLayout", { content: large() })),
  ...Object.fromEntries(
    ["ResponsiveLayout", "ResponsiveGridLayout", "GridLayout"].map((layout) => [
      `page with a simple form, ${layout}`,
      inPage(() => make("ui.layout.form.SimpleForm", { layout, editable: true, content: fields() })),
    ]),
  ),
  "page of an app": whole("m.Shell", () => ({ app: make("m.App", { pages: page() }) })),
  "pages of a split container": whole("m.SplitContainer", () => ({ masterPages: page(), detailPages: page() })),
  "page of a carousel": whole("m.Carousel", () => ({ pages: [page(), page()] })),
  "scroll container": whole("m.ScrollContainer", () => ({ height: "100%", vertical: true, content: large() })),
  panel: whole("m.Panel", () => ({ height: "20rem", headerText: "Panel", content: large() })),
  tabs: whole("m.IconTabBar", () => ({
    stretchContentHeight: true,
    items: many((text) => make("m.IconTabFilter", { text, content: large() })),
  })),
  splitter: whole("ui.layout.Splitter", () => ({ contentAreas: [largeBlock(), largeBlock()] })),
  "fix flex": whole("ui.layout.FixFlex", () => ({ minFlexSize: 2000, flexContent: largeBlock() })),
  shell: whole("ui.unified.Shell", () => ({ showPane: true, content: large(), paneContent: large() })),
  "unified split container": whole("ui.unified.SplitContainer", () => ({
    showSecondaryContent: true,
    content: large(),
    secondaryContent: large(),
  })),
  "text area": () => make("m.TextArea", { wrapping: "Off", value: many((text) => text.repeat(20)).join("\n") }),
  "long input": () => make("m.Input", { width: "10rem", value: many(String).join() }),
  // Eight tokens have to share 12rem here. The scene is a plain function, not wrapped by screen,
  // so the stage calls it as the build step and has nothing to do after rendering.
  tokenizer: () => make("m.Tokenizer", { width: "12rem", tokens: tokens() }),
  "multi-input": () => make("m.MultiInput", { width: "16rem", tokens: tokens() }),
  "facet strip": () => make("m.FacetFilter", { lists: many((title) => make("m.FacetFilterList", { title })) }),
  dialog: popup("m.Dialog", () => ({ title: "Dialog", content: large() })),
  popover: popup("m.Popover", () => ({ title: "Popover", content: large() })),
  "responsive popover": popup("m.ResponsivePopover", () => ({ title: "Popover", content: large() })),
  "select dialog": popup("m.SelectDialog", () => ({ title: "Entries", items: rows() })),
  "action sheet": popup("m.ActionSheet", () => ({ buttons: many((text) => make("m.Button", { text })) })),
  "message popover": popup("m.MessagePopover", () => ({
    items: many((title) => make("m.MessagePopoverItem", { title })),
  })),
  select: picker("m.Select"),
  "combo box": picker("m.ComboBox"),
  "multi-combo box": picker("m.MultiComboBox"),
};

/**
 * The key becomes part of the test's title: "panel" turns into "scrolling panel", which also tells
 * it from a gallery scene of that name. Keys must be unique, since a later entry would silently
 * replace an earlier one.
 */
export const SCROLLERS: Subject[] = Object.entries(scenes).map(([name, scene]) => ({
  name: `scrolling ${name}`,
  scene,
}));
