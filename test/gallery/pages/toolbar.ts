/*
 * Shows toolbars in several designs, as an active info bar, disabled, shrinking and compact. One
 * helper supplies a typical set of contents, creating new controls per call so that toolbars never
 * share them.
 */
import Button from "../../../src/m/button/Button";
import { ToolbarDesign } from "../../../src/m/enums";
import Text from "../../../src/m/text/Text";
import Title from "../../../src/m/text/Title";
import Toolbar from "../../../src/m/toolbar/Toolbar";
import ToolbarLayoutData from "../../../src/m/toolbar/ToolbarLayoutData";
import ToolbarSeparator from "../../../src/m/toolbar/ToolbarSeparator";
import ToolbarSpacer from "../../../src/m/toolbar/ToolbarSpacer";
import type { GalleryPage } from "../scenes";

const action = (name: string) => new Button({ icon: `qel-icon://${name}`, tooltip: name, type: "Transparent" });

/**
 * The spacer separates the title from the actions, and the separator sets the icon buttons apart
 * from the text button.
 */
const titled = (text: string) => [
  new Title({ text }),
  new ToolbarSpacer(),
  action("sort"),
  action("filter"),
  new ToolbarSeparator(),
  new Button({ text: "New" }),
];

export default {
  // The design value is also the title, so each toolbar names its own design.
  Designs: () =>
    [ToolbarDesign.Auto, ToolbarDesign.Transparent, ToolbarDesign.Solid].map(
      (design) => new Toolbar({ design, content: titled(design) }),
    ),

  "Active info": () =>
    new Toolbar({ design: "Info", active: true, content: new Text({ text: "Filtered by: open, mine" }) }),

  Disabled: () => new Toolbar({ enabled: false, content: titled("Disabled") }),

  // Only the first button carries layout data that lets it shrink, down to 7rem; "Whole" has none,
  // for comparison.
  Shrinking: () =>
    new Toolbar({
      content: [
        new Text({ text: "A text gives way before the buttons beside it do" }),
        new ToolbarSpacer(),
        new Button({
          text: "Shrinks down to its minimum",
          layoutData: new ToolbarLayoutData({ shrinkable: true, minWidth: "7rem" }),
        }),
        new Button({ text: "Whole" }),
      ],
    }),

  Compact: () => new Toolbar({ design: "Solid", content: titled("Compact") }).addStyleClass("qelUiSizeCompact"),
} satisfies GalleryPage;
