/*
 * Shows a feed with an input above it, and the input in two more states. The feed works: what is
 * posted becomes a new entry in the list.
 */
import FeedInput from "../../../src/m/feed/FeedInput";
import FeedListItem from "../../../src/m/feed/FeedListItem";
import List from "../../../src/m/list/List";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * Longer than the 60 characters allowed by the first entry, which makes that entry shorten it.
 */
const LONG_TEXT = "The delivery has left the warehouse and should reach the customer by Friday, if the weather holds.";

export default {
  Feed: () => {
    const list = new List({
      headerText: "Notes",
      items: [
        new FeedListItem({ sender: "Kim Lee", icon: picture(), text: LONG_TEXT, maxCharacters: 60, timestamp: "9:41" }),
        new FeedListItem({
          sender: "Sam Ortiz",
          senderActive: false,
          text: "Thanks!",
          info: "Reply",
          timestamp: "Monday",
        }),
        new FeedListItem({ showIcon: false, text: "The order was created.\nNo one is assigned.", info: "System" }),
      ],
    });
    const input = new FeedInput({
      // Position 0 puts the newest entry on top. The text is set by setText and not among the
      // constructor's settings, where a string in braces can stand for a binding.
      post: (event) => list.insertItem(new FeedListItem({ sender: "You" }).setText(event.getParameter("value")), 0),
    });
    return [input, list];
  },

  "Input states": () => [new FeedInput({ value: "Ready to post", showIcon: false }), new FeedInput({ enabled: false })],
} satisfies GalleryPage;
