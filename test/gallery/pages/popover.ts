/*
 * Defines popover scenes, which pair a builder for the popup with a callback that opens it by an
 * opener control. Both halves go to opened, which makes the scene. The plain popovers share one
 * helper for this, while the responsive one calls opened directly because it builds another class.
 */
import type { SettingsOf } from "../../../src/base/classes";
import Button from "../../../src/m/button/Button";
import List from "../../../src/m/list/List";
import StandardListItem from "../../../src/m/list/items/StandardListItem";
import Page from "../../../src/m/page/Page";
import Popover from "../../../src/m/popover/Popover";
import ResponsivePopover from "../../../src/m/responsivePopover/ResponsivePopover";
import Text from "../../../src/m/text/Text";
import Toolbar from "../../../src/m/toolbar/Toolbar";
import ToolbarSpacer from "../../../src/m/toolbar/ToolbarSpacer";
import { opened } from "../popups";
import type { GalleryPage } from "../scenes";

/**
 * Takes the settings as a function, so that the controls inside them are created within the
 * builder and not while this module loads. The style class is added to the popover itself after
 * construction.
 */
function popover(settings: () => SettingsOf<"qel.m.Popover">, styleClass = "") {
  return opened(
    () => new Popover(settings()).addStyleClass(styleClass),
    (popup, opener) => popup.openBy(opener),
  );
}

/**
 * Builds a new list per call with numbered titles. The index starts at 0, so orders(3) gives Order
 * 4711, Order 4712 and Order 4713, and orders(30) ends with Order 4740.
 */
const orders = (length: number) =>
  new List({
    headerText: "This week",
    items: Array.from({ length }, (_, i) => new StandardListItem({ title: `Order ${4711 + i}` })),
  });

export default {
  "Long content": popover(() => ({
    placement: "Auto",
    title: "Orders",
    contentWidth: "15rem",
    endButton: new Button({ text: "Edit" }),
    content: orders(30),
    footer: new Toolbar({ content: [new ToolbarSpacer(), new Button({ text: "New", type: "Emphasized" })] }),
  })),

  Hint: popover(
    () => ({ showHeader: false, tooltip: "Hint", content: new Text({ text: "Orders are kept for ten years." }) }),
    "qelUiPopupWithPadding",
  ),

  "Modal, with a page": popover(() => ({
    placement: "Bottom",
    modal: true,
    showHeader: false,
    tooltip: "Recent orders",
    content: new Page({ title: "Recent", content: orders(3) }),
  })),

  Responsive: opened(
    () =>
      new ResponsivePopover({
        title: "Orders",
        contentWidth: "18rem",
        content: orders(4),
        beginButton: new Button({ text: "Apply" }),
        endButton: new Button({ text: "Reset" }),
      }),
    (popup, opener) => popup.openBy(opener),
  ),
} satisfies GalleryPage;
