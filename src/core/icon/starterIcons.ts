export const FONT_FAMILY = "QEL-icons";

/** The few icons of lists, panels and page headers. Most starts get by with them and with the small font that they have. */
export const STARTER_ICONS = [
  { name: "edit", codePoint: 0xe038 },
  { name: "sys-cancel", codePoint: 0xe1c7 },
  { name: "nav-back", codePoint: 0xe1eb },
  { name: "slim-arrow-right", codePoint: 0xe1ed },
  { name: "slim-arrow-down", codePoint: 0xe1ef },
  { name: "overflow", codePoint: 0xe1f2 },
];
