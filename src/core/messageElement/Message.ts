import { declareClass, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { getModulePath } from "../../kit/modulePaths";
import Element from "../Element";
import { MessageType } from "../enums";

/** All that a comparison needs of a message. */
type Ranked = { getLevel(): string } | null | undefined;

const RANKS = new Map<string, number>([
  [MessageType.None, 0],
  [MessageType.Information, 1],
  [MessageType.Success, 3],
  [MessageType.Warning, 4],
  [MessageType.Error, 5],
]);
const RANK_OF_UNKNOWN_LEVEL = 2;

/** A message for a control to display. The message manager's records are `qel.ui.core.message.Message`. */
@published
export default class Message extends declareClass(Element, "qel.ui.core.Message", {
  library: "qel.ui.core",
  properties: {
    text: { type: "string", group: "Misc", defaultValue: null },
    /** The time as text; the application formats it. */
    timestamp: { type: "string", group: "Misc", defaultValue: null },
    /** The message's icon. `getDefaultIcon` also returns it for the level `None`. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: null },
    level: { type: "qel.ui.core.MessageType", group: "Misc", defaultValue: MessageType.None },
    /** A mark for the application; the element does nothing with it. */
    readOnly: { type: "boolean", group: "Misc", defaultValue: false },
  },
}) {
  /**
   * Compares by severity: 1 if the first message is the more severe, -1 if the second is, else 0. A missing one ranks
   * lowest.
   */
  static compareByType(first: Ranked, second: Ranked): number {
    if (!first || !second) return Number(Boolean(first)) - Number(Boolean(second));
    if (first.getLevel() === second.getLevel()) return 0;

    const rank = RANKS.get(first.getLevel());
    if (rank === undefined) {
      log.error("Comparison error");
      return 0;
    }
    return Math.sign(rank - (RANKS.get(second.getLevel()) ?? RANK_OF_UNKNOWN_LEVEL));
  }

  compareByType(other: Ranked): number {
    return Message.compareByType(this, other);
  }

  /** Returns the URL of the theme's image for the level, 16 pixels wide unless `size` is "32x32". */
  getDefaultIcon(size?: string): string {
    const level = this.getLevel();
    if (level === MessageType.None || !RANKS.has(level)) return this.getIcon();

    const theme = `${getModulePath("qel.ui.core", "/")}themes/${getCore().getConfiguration().getTheme()}`;
    return `${theme}/img/message/${size === "32x32" ? size : "16x16"}/Message_Icon_${level}.png`;
  }
}
