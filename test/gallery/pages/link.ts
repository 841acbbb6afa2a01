/*
 * Shows links in their different looks and with a long text.
 */
import Link from "../../../src/m/link/Link";
import type { GalleryPage } from "../scenes";

/**
 * Both links with this text are 9rem wide, so wrapping is all that sets them apart.
 */
const LONG = "A link with a text that needs more room than it has";

export default {
  Looks: () => [
    new Link({ text: "Plain", href: "#plain" }),
    new Link({ text: "Subtle", subtle: true }),
    new Link({ text: "Emphasized", emphasized: true }),
    new Link({ text: "Disabled", enabled: false }),
  ],

  "Cut and wrapped": () => [
    new Link({ text: LONG, width: "9rem" }),
    new Link({ text: LONG, width: "9rem", wrapping: true }),
  ],
} satisfies GalleryPage;
