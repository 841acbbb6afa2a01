/*
 * Shows the overflow toolbar closed, and with its sheet open from a header and from a footer. All
 * scenes use the same content, two buttons of which stay in the overflow at any width, so the
 * sheet is never without entries.
 */
import { getCore } from "../../../src/kit/core";
import Button from "../../../src/m/button/Button";
import OverflowToolbar from "../../../src/m/overflowToolbar/OverflowToolbar";
import OverflowToolbarButton from "../../../src/m/overflowToolbar/OverflowToolbarButton";
import OverflowToolbarLayoutData from "../../../src/m/overflowToolbar/OverflowToolbarLayoutData";
import Page from "../../../src/m/page/Page";
import Title from "../../../src/m/text/Title";
import ToolbarSpacer from "../../../src/m/toolbar/ToolbarSpacer";
import { type GalleryPage, screen } from "../scenes";

const tool = (text: string, icon: string) =>
  new OverflowToolbarButton({ text, icon: `qel-icon://${icon}`, type: "Transparent" });

/**
 * Creates new layout data per call, as two buttons use it and each needs its own.
 */
const alwaysInSheet = () => new OverflowToolbarLayoutData({ stayInOverflow: true });

const toolbar = () =>
  new OverflowToolbar({
    content: [
      new Title({ text: "Orders" }),
      new ToolbarSpacer(),
      new Button({ text: "Create", type: "Emphasized" }),
      tool("Sort", "sort"),
      tool("Filter", "filter"),
      tool("Print", "print"),
      new Button({ text: "Delete", type: "Reject" }),
      tool("Share", "action").setLayoutData(alwaysInSheet()),
      new Button({ text: "Help", layoutData: alwaysInSheet() }),
    ],
  });

/** The sheet opens towards the page's content. */
function openIn(place: "customHeader" | "footer") {
  // Set while the page is built and read when the sheet is opened, so building must come first.
  // Each call of openIn has its own variable.
  let bar: OverflowToolbar;
  return screen(
    () => new Page({ title: "Shop", [place]: (bar = toolbar()) }),
    () => {
      // Pending changes are rendered first, so that the overflow button is pressed on a finished
      // toolbar.
      getCore().applyChanges();
      return new Promise((resolve) => {
        // Attached before the press, so the opening cannot be missed.
        bar._getActionSheet().attachAfterOpen(resolve);
        bar._getOverflowButton().firePress();
      });
    },
  );
}

export default {
  Closed: () => toolbar().setDesign("Solid"),
  "Open in a header": openIn("customHeader"),
  "Open in a footer": openIn("footer"),
} satisfies GalleryPage;
