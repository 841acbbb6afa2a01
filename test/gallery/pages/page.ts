/*
 * Builds an app with a start page and a detail page and shows it in three scenes: as built, moved
 * on to its second page, and inside a shell. The app is created before its pages and handed to
 * both page builders, because the buttons on the pages steer it: the start page navigates forward
 * and the detail page goes back.
 */
import Bar from "../../../src/m/bar/Bar";
import Button from "../../../src/m/button/Button";
import App from "../../../src/m/navigation/App";
import Page from "../../../src/m/page/Page";
import Panel from "../../../src/m/panel/Panel";
import Shell from "../../../src/m/shell/Shell";
import Text from "../../../src/m/text/Text";
import Toolbar from "../../../src/m/toolbar/Toolbar";
import ToolbarSpacer from "../../../src/m/toolbar/ToolbarSpacer";
import { picture } from "../pictures";
import { type GalleryPage, screen } from "../scenes";

function createStartPage(app: App): Page {
  // The name is both the caption and the transition passed to app.to. The target page is looked up
  // on press, because at this point the app has no pages yet.
  const transitions = ["slide", "fade", "flip", "door"].map(
    (name) => new Button({ text: name, press: () => app.to(app.getPages()[1], name) }),
  );
  return new Page({
    title: "Transitions",
    icon: "qel-icon://home",
    content: new Panel({ headerText: "Go to the next page", content: new Toolbar({ content: transitions }) }),
    footer: new Toolbar({ content: new Button({ text: "New Item", width: "100%" }) }),
  });
}

function createDetailPage(app: App): Page {
  return new Page({
    title: "Order 4711",
    backgroundDesign: "Solid",
    showNavButton: true,
    navButtonPress: () => app.back(),
    headerContent: new Button({ icon: "qel-icon://print", tooltip: "Print", type: "Transparent" }),
    subHeader: new Bar({ contentMiddle: new Text({ text: "Delivery on Friday" }) }),
    content: Array.from({ length: 20 }, (_, i) => new Panel({ headerText: `Item ${i + 1}`, expandable: true })),
    footer: new Toolbar({
      content: [new ToolbarSpacer(), new Button({ text: "Cancel" }), new Button({ text: "Save", type: "Emphasized" })],
    }),
  });
}

function createApp(): App {
  const app = new App();
  // The order of adding matters: getPages()[1] has to be the detail page, both for the start
  // page's buttons and for the "Second page" scene.
  return app.addPage(createStartPage(app)).addPage(createDetailPage(app));
}

export default {
  App: screen(createApp),

  "Second page": screen(createApp, (app) => app.to(app.getPages()[1], "show")),

  Shell: screen(() => new Shell({ title: "Orders", headerRightText: "Kim", logo: picture(), app: createApp() })),
} satisfies GalleryPage;
