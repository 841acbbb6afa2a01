import { declareClass, type Optional, published } from "../../../base/classes";
import { inStepWith } from "../../../base/managed/valueFlow";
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
    this.setProperty("threshold", threshold, true);
    inStepWith(this, "threshold", "growingThreshold", () => this.setGrowingThreshold(threshold));
    return this;
  }

  override setTriggerText(text: Optional<string>): this {
    this.setProperty("triggerText", text, true);
    inStepWith(this, "triggerText", "growingTriggerText", () => this.setGrowingTriggerText(text));
    return this;
  }

  override setScrollToLoad(scrollToLoad: Optional<boolean>): this {
    this.setProperty("scrollToLoad", scrollToLoad, true);
    inStepWith(this, "scrollToLoad", "growingScrollToLoad", () => this.setGrowingScrollToLoad(scrollToLoad));
    return this;
  }

  _isIncompatible(): boolean {
    return getCore().getConfiguration().getCompatibilityVersion("qelMGrowingList").compareTo("1.16") >= 0;
  }
}
