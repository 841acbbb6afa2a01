import { declareClass, type Optional, published } from "../../../base/classes";
import { getCore } from "../../../kit/core";
import List from "../List";

/**
 * A list that grows from the start, under the older names of the growing properties.
 *
 * @deprecated Use `growing` of `qel.m.List`. This class renders only below compatibility version 1.16.
 */
@published
export default class GrowingList extends declareClass(List, "qel.m.GrowingList", {
  library: "qel.m",
  properties: {
    /** Sets `growingThreshold`. */
    threshold: { type: "int", group: "Misc", defaultValue: 20 },
    /** Sets `growingTriggerText`. */
    triggerText: { type: "string", group: "Appearance", defaultValue: null },
    /** Sets `growingScrollToLoad`. */
    scrollToLoad: { type: "boolean", group: "Behavior", defaultValue: false },
  },
}) {
  override init(): void {
    super.init();
    this.setGrowing(true);
  }

  override setThreshold(threshold: Optional<number>): this {
    return this.setProperty("threshold", threshold, true).setGrowingThreshold(threshold);
  }

  override setTriggerText(text: Optional<string>): this {
    return this.setProperty("triggerText", text, true).setGrowingTriggerText(text);
  }

  override setScrollToLoad(scrollToLoad: Optional<boolean>): this {
    return this.setProperty("scrollToLoad", scrollToLoad, true).setGrowingScrollToLoad(scrollToLoad);
  }

  _isIncompatible(): boolean {
    return getCore().getConfiguration().getCompatibilityVersion("qelMGrowingList").compareTo("1.16") >= 0;
  }
}
