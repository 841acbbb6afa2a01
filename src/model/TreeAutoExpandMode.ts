import { declareEnum, type EnumValue } from "../base/classes";

/** How the levels of a tree that expand automatically are loaded: the binding parameter `autoExpandMode`. */
const TreeAutoExpandMode = declareEnum("qel.ui.model.TreeAutoExpandMode", [
  // Section by section, as their rows come into view. This is the default.
  "Sequential",
  // All children of a node at once.
  "Bundled",
]);
type TreeAutoExpandMode = EnumValue<typeof TreeAutoExpandMode>;

export default TreeAutoExpandMode;
