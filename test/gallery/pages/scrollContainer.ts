/*
 * Shows scroll containers with content larger than their height, and pull-to-refresh areas in
 * click and touch mode. Intermediate states that would normally need a gesture or a running load
 * are set directly on private fields of the finished controls.
 */
import Image from "../../../src/m/image/Image";
import PullToRefresh from "../../../src/m/pullToRefresh/PullToRefresh";
import ScrollContainer from "../../../src/m/scrollContainer/ScrollContainer";
import Text from "../../../src/m/text/Text";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * The sentence has 63 characters with its trailing space, so 24 copies make 1512, enough to
 * overflow a height of 6rem at ordinary widths.
 */
const story = () => new Text({ text: "The ferry leaves at dawn and calls at every island on its way. ".repeat(24) });
/**
 * At 160px the image is taller than the container's 5rem, which is 80px at a root font size of
 * 16px, and its 1200px are there to exceed the width too.
 */
const poster = () => new Image({ src: picture(), width: "1200px", height: "160px" });
/**
 * Changes the given area and returns the same object, so the result can go into a second
 * Object.assign that sets _iState.
 */
const touchArea = (area: PullToRefresh) => Object.assign(area, { _bTouchMode: true });

/** A click starts the loading, and a moment later it ends. */
const refreshing = (area: PullToRefresh) => area.attachRefresh(() => setTimeout(() => area.hide(), 1500));

export default {
  "Vertical, with padding": () =>
    new ScrollContainer({
      height: "6rem",
      horizontal: false,
      vertical: true,
      focusable: true,
      content: story(),
    }).addStyleClass("qelUiContentPadding"),

  "Both ways": () => new ScrollContainer({ height: "5rem", vertical: true, focusable: true, content: poster() }),

  "Refresh by click": () => [
    refreshing(new PullToRefresh({ description: "Last updated at 9:41" })),
    Object.assign(new PullToRefresh(), { _iState: 2 }),
    refreshing(new PullToRefresh({ showIcon: true, customIcon: picture() })),
  ],

  "Refresh by pulling": () => [
    touchArea(new PullToRefresh({ description: "Last updated at 9:41" })),
    Object.assign(touchArea(new PullToRefresh({ showIcon: true })), { _iState: 1 }),
    Object.assign(touchArea(new PullToRefresh({ showIcon: true, customIcon: picture() })), { _iState: 2 }),
  ],
} satisfies GalleryPage;
