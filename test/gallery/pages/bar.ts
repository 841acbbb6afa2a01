/*
 * Shows how a bar places its middle content as the sides take up more room: evenly flanked, pushed
 * by three actions on one side, and squeezed between a long title and two buttons. Each scene also
 * uses a different design.
 */
import Bar from "../../../src/m/bar/Bar";
import Button from "../../../src/m/button/Button";
import Title from "../../../src/m/text/Title";
import type { GalleryPage } from "../scenes";

const title = (text: string) => new Title({ text, level: "H2" });
/**
 * The name serves as both icon and tooltip, so it has to be an existing icon name.
 */
const action = (name: string) => new Button({ icon: `qel-icon://${name}`, tooltip: name, type: "Transparent" });

export default {
  Centred: () =>
    new Bar({
      design: "Header",
      contentLeft: action("home"),
      contentMiddle: title("Inbox"),
      contentRight: action("add"),
    }),

  "Moved aside": () =>
    new Bar({
      design: "SubHeader",
      contentMiddle: title("Messages from the last seven days"),
      contentRight: [action("search"), action("filter"), action("add")],
    }),

  "No room for the middle": () =>
    new Bar({
      design: "Footer",
      contentLeft: title("Three drafts have not been sent yet"),
      contentMiddle: title("Drafts"),
      contentRight: [new Button({ text: "Discard" }), new Button({ text: "Send all", type: "Emphasized" })],
    }),
} satisfies GalleryPage;
