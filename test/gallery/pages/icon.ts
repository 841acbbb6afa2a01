/*
 * Shows icons by size, colour, background and press behaviour, then one for each name that the
 * pool reports. The scenes share one helper, which turns a name into a source URI and sets a
 * default box.
 */
import type { SettingsOf } from "../../../src/base/classes";
import { IconColor } from "../../../src/core/enums";
import Icon from "../../../src/core/icon/Icon";
import IconPool from "../../../src/core/icon/IconPool";
import type { GalleryPage } from "../scenes";

/**
 * The settings are spread last, so they win: icon("home", { size: "1rem" }) replaces the 1.5rem
 * size but keeps the 2.5rem box.
 */
const icon = (name: string, settings?: SettingsOf<"qel.ui.core.Icon">) =>
  new Icon({ src: IconPool.getIconURI(name), size: "1.5rem", width: "2.5rem", height: "2.5rem", ...settings });

export default {
  Sizes: () => ["0.75rem", "1rem", "1.5rem", "2.5rem"].map((size) => icon("home", { size })),
  Colours: () => Object.values(IconColor).map((color) => icon("flag", { color })),
  Backgrounds: () =>
    ["Positive", "Negative", "Critical", "Neutral", "rebeccapurple"].map((backgroundColor) =>
      icon("accept", { backgroundColor, color: "white" }),
    ),
  Pressable: () =>
    icon("delete", {
      decorative: false,
      tooltip: "Delete",
      hoverColor: "Negative",
      activeColor: "white",
      activeBackgroundColor: "Negative",
      press: () => undefined,
    }),
  "All built-in icons": () => IconPool.getIconNames().map((name) => icon(name, { tooltip: name })),
} satisfies GalleryPage;
