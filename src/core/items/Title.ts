import { declareClass, published } from "../../base/classes";
import Element from "../Element";

/** The title of a form or a similar container, which renders it. */
@published
export default class Title extends declareClass(Element, "qel.ui.core.Title", {
  library: "qel.ui.core",
  properties: {
    text: { type: "string", group: "Appearance", defaultValue: null },
    icon: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: null },
    /** The heading level; with `Auto` the container chooses it. */
    level: { type: "qel.ui.core.TitleLevel", group: "Appearance", defaultValue: "Auto" },
    emphasized: { type: "boolean", group: "Appearance", defaultValue: false },
  },
}) {}
