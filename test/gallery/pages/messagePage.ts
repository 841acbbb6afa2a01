/*
 * Shows the message page with its default texts, then with its own icon and text and a link as
 * description. Neither scene needs a step after it is built.
 */
import Link from "../../../src/m/link/Link";
import MessagePage from "../../../src/m/messagePage/MessagePage";
import { type GalleryPage, screen } from "../scenes";

export default {
  "Default texts": screen(() => new MessagePage({ title: "Orders", showNavButton: true })),

  "With a link, without a header": screen(
    () =>
      new MessagePage({
        showHeader: false,
        icon: "qel-icon://alert",
        text: "The orders of this week could not be loaded",
        customDescription: new Link({ text: "Try again" }),
      }),
  ),
} satisfies GalleryPage;
