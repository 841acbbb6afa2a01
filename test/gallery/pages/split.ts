/*
 * Builds a mail-like split app with a folder list as master and message pages as details, and
 * shows it in two modes. In HideMode the scene also calls showMaster, so that the master area is
 * visible.
 */
import type { SplitAppMode } from "../../../src/m/enums";
import StandardListItem from "../../../src/m/list/items/StandardListItem";
import List from "../../../src/m/list/List";
import MessagePage from "../../../src/m/messagePage/MessagePage";
import Page from "../../../src/m/page/Page";
import SplitApp from "../../../src/m/split/SplitApp";
import { type GalleryPage, screen } from "../scenes";

function createApp(mode: SplitAppMode): SplitApp {
  // The "Orders" page goes in at construction and so precedes the folder pages added below.
  const app = new SplitApp({ mode, detailPages: new MessagePage({ title: "Orders" }) });
  const items = ["Inbox", "Drafts", "Archive"].map((title) => {
    const page = new MessagePage({ title, icon: "qel-icon://inbox", text: "Nothing here", description: "All done" });
    app.addDetailPage(page);
    // The handler keeps the page of its own folder, so no lookup by title is needed. After
    // navigating, it hides the master.
    return new StandardListItem({ title, type: "Navigation", press: () => app.to(page).hideMaster() });
  });
  return app.addMasterPage(new Page({ title: "Mail", content: new List({ headerText: "Folders", items }) }));
}

export default {
  "Split app with a message page": screen(() => createApp("ShowHideMode")),
  "Master area as an overlay": screen(
    () => createApp("HideMode"),
    (app) => app.showMaster(),
  ),
} satisfies GalleryPage;
