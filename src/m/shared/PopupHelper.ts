import { log } from "../../kit/log";

function refuse(percentage: unknown, reason: string): null {
  log.warning(`qel.m.PopupHelper: calcPercentageSize, the first parameter${String(percentage)}${reason}`);
  return null;
}

const PopupHelper = {
  /** Converts a percentage of a size to whole pixels: "25%" of 801 is "200px". Returns null for anything else. */
  calcPercentageSize(percentage: unknown, baseSize: number | string): string | null {
    if (typeof percentage !== "string") return refuse(percentage, "isn't with type string");
    if (percentage.indexOf("%") <= 0) return refuse(percentage, "is not a percentage string (for example '25%')");
    return `${Math.floor((parseFloat(percentage) / 100) * parseFloat(String(baseSize)))}px`;
  },
};

export default PopupHelper;
