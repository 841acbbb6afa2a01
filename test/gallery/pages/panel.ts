/*
 * Shows panels with a plain header text, with an expandable body and with a toolbar as header. The
 * scenes are functions, so the controls come into being when a scene is called and not when the
 * module loads.
 */
import Button from "../../../src/m/button/Button";
import Panel from "../../../src/m/panel/Panel";
import Text from "../../../src/m/text/Text";
import Toolbar from "../../../src/m/toolbar/Toolbar";
import ToolbarSpacer from "../../../src/m/toolbar/ToolbarSpacer";
import type { GalleryPage } from "../scenes";

/**
 * A function and not a constant, so that each panel gets a Text instance of its own.
 */
const body = () => new Text({ text: "Two litres of milk, a loaf of rye bread and whatever fruit is in season." });

/**
 * Expandable panel whose caption sits in the header toolbar instead of headerText. The spacer
 * stands between the caption and the two buttons. Without the second argument the panel starts
 * collapsed, as "Call Sam" does.
 */
const todo = (text: string, expanded = false) =>
  new Panel({
    expandable: true,
    expanded,
    content: body(),
    headerToolbar: new Toolbar({
      height: "auto",
      content: [
        new Text({ text }),
        new ToolbarSpacer(),
        new Button({ text: "Edit", type: "Emphasized" }),
        new Button({ text: "Remove", type: "Reject" }),
      ],
    }),
  });

export default {
  Fixed: () => new Panel({ headerText: "Shopping", content: body() }),

  Expandable: () => [
    new Panel({ headerText: "Collapsed, with a header text that is too long", expandable: true, content: body() }),
    new Panel({
      headerText: "Expanded",
      expandable: true,
      expanded: true,
      infoToolbar: new Toolbar({ content: new Text({ text: "Changed yesterday" }) }),
      content: body(),
    }),
  ],

  "Header toolbar": () => [todo("Shopping", true), todo("Call Sam"), todo("Renew the passport before the summer")],
} satisfies GalleryPage;
