// Containers that frame a page or a part of it: bars, shells and areas side by side.

import type Control from "../../src/core/Control";
import type SplitContainer from "../../src/m/split/SplitContainer";
import Device from "../../src/kit/Device";
import { boxOf, type Container, popupOf } from "./containers";
import { make } from "./make";
import { open } from "./screens";

type Press = { getSource(): Control };

/** These fill whatever they stand in. */
const inHigh = (container: Container): Container => ({
  ...container,
  // These controls take their height from their parent, so without a fixed 25rem around them they
  // could collapse to nothing. Only make is replaced; a reach that the container brings is kept.
  make: (parts) => make("m.ScrollContainer", { height: "25rem", content: container.make(parts) }),
});

/** Every page is bound to a record, and opens from a list, which is beside it or, on a phone, the page before it. */
const detailPages = (className: string): Container => ({
  reach: open,
  make(parts) {
    // Runs only after a press, when the split declared further down has its value.
    const show = (event: Press) => {
      const record = event.getSource().getBindingContext()!.getObject();
      // The binding clones one detail page for each record, so ids can't be foretold. The page is
      // found by its record, as the same object and not merely an equal one.
      const page = split.getDetailPages().find((each) => each.getBindingContext()!.getObject() === record);
      split.to(page!.getId());
    };
    const opener = make("m.StandardListItem", { title: "Show {name}", type: "Active", press: show });
    const list = make("m.Page", { content: make("m.List", { items: { ...parts.records, template: opener } }) });
    const back = make("m.Button", {
      text: "Back",
      visible: Device.system.phone,
      // On a phone, list and details share one area, so the list is hidden until this goes back to
      // it.
      press: () => split.backToPage(list.getId()),
    });
    // The page is a template: its button and card are cloned with it, and all clones of the button
    // share the one press handler, which needs no record.
    const split = make(className, {
      masterPages: list,
      detailPages: { ...parts.records, template: make("m.Page", { content: [back, ...parts.card()] }) },
    }) as SplitContainer;
    return split;
  },
});

export const FRAMES: Record<string, Container> = {
  "Bar, left": boxOf("m.Bar", "contentLeft"),
  "Bar, middle": boxOf("m.Bar", "contentMiddle"),
  "Bar, right": boxOf("m.Bar", "contentRight"),
  OverflowToolbar: boxOf("m.OverflowToolbar", "content"),
  SplitContainer: inHigh(detailPages("m.SplitContainer")),
  SplitApp: inHigh(detailPages("m.SplitApp")),
  Shell: inHigh({
    make: (parts) => make("m.Shell", { app: make("m.App", { pages: boxOf("m.Page", "content").make(parts) }) }),
  }),
  ResponsivePopover: popupOf("m.ResponsivePopover"),
  "unified Shell": inHigh(boxOf("ui.unified.Shell", "content")),
  "pane of a unified Shell": inHigh(boxOf("ui.unified.Shell", "paneContent", { showPane: true })),
  "unified SplitContainer": inHigh(boxOf("ui.unified.SplitContainer", "content")),
  ContentSwitcher: inHigh(boxOf("ui.unified.ContentSwitcher", "content1")),
  "rows with labels": {
    // Here the records become the rows themselves, and each row holds a card of its own beside the
    // label.
    make: ({ card, records }) =>
      make("m.List", { items: { ...records, template: make("m.InputListItem", { label: "Tree", content: card() }) } }),
  },
};
