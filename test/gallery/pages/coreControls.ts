/*
 * Shows a handful of basic controls: HTML content, message icons, busy indicators and scroll bars.
 * The HTML control also serves as the carrier for plain markup in other scenes.
 */
import HTML from "../../../src/core/html/HTML";
import LocalBusyIndicator from "../../../src/core/localBusyIndicator/LocalBusyIndicator";
import Message from "../../../src/core/messageElement/Message";
import ScrollBar from "../../../src/core/scrollBar/ScrollBar";
import type { GalleryPage } from "../scenes";

/**
 * Mixes ordinary markup with a click handler, a script and a font tag, so the scene shows what the
 * sanitizer keeps and what it drops.
 */
const ARTICLE = `<div><h3>Release notes</h3>
  <p style="color: teal" onclick="alert(1)">Markup keeps its <b>emphasis</b> and its <a href="#top">links</a>.</p>
  <script>alert(1)</script><font size="7">Outdated tags leave only their text.</font></div>`;

function imagesOf(level: "Error" | "Warning" | "Success" | "Information"): HTML {
  // The message exists only to be asked for its icons. The image tags are finished strings by the
  // time it is destroyed, so the returned control doesn't depend on it.
  const message = new Message({ level });
  const images = ["16x16", "32x32"].map((size) => `<img src="${message.getDefaultIcon(size)}" alt="${level}"> `);
  message.destroy();
  return new HTML({ content: `<span>${images.join("")}</span>` });
}

export default {
  "Sanitized HTML": () => new HTML({ sanitizeContent: true, content: ARTICLE }),
  "Message images": () => (["Error", "Warning", "Success", "Information"] as const).map(imagesOf),
  "Busy control": () => new HTML({ content: "<div><p>Loading…</p></div>", busyIndicatorDelay: 0, busy: true }),
  "Busy indicator": () => new LocalBusyIndicator(),
  "Horizontal scroll bar": () => new ScrollBar({ vertical: false, contentSize: "300%", scrollPosition: 200 }),
  "Vertical scroll bar": () => new ScrollBar({ size: "6rem", contentSize: "18rem" }),
} satisfies GalleryPage;
