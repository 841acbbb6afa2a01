import { getCore } from "../../../src/kit/core";
import Button from "../../../src/m/button/Button";
import OverflowToolbar from "../../../src/m/overflowToolbar/OverflowToolbar";
import OverflowToolbarButton from "../../../src/m/overflowToolbar/OverflowToolbarButton";
import OverflowToolbarLayoutData from "../../../src/m/overflowToolbar/OverflowToolbarLayoutData";
import Title from "../../../src/m/text/Title";
import ToolbarSpacer from "../../../src/m/toolbar/ToolbarSpacer";
import { type GalleryPage, screen } from "../scenes";

const tool = (text: string, icon: string) =>
  new OverflowToolbarButton({ text, icon: `qel-icon://${icon}`, type: "Transparent" });

const toolbar = () =>
  new OverflowToolbar({
    design: "Solid",
    content: [
      new Title({ text: "Orders" }),
      new ToolbarSpacer(),
      new Button({ text: "Create", type: "Emphasized" }),
      tool("Sort", "sort"),
      tool("Filter", "filter"),
      tool("Print", "print"),
      new Button({ text: "Delete", type: "Reject" }),
      new Button({ text: "Help", layoutData: new OverflowToolbarLayoutData({ stayInOverflow: true }) }),
    ],
  });

export default {
  Closed: toolbar,

  Open: screen(toolbar, (control) => {
    getCore().applyChanges();
    return new Promise((resolve) => {
      control._getActionSheet().attachAfterOpen(resolve);
      control._getOverflowButton().firePress();
    });
  }),
} satisfies GalleryPage;
