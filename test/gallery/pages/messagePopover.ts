/*
 * Shows the message popover expanded, collapsed and with the details of a message. The details
 * scene reuses the expanded one and adds a step: once the popover is open, it presses an item and
 * waits for the navigation.
 */
import { owningControl } from "../../../src/kit/dom";
import MessagePopover from "../../../src/m/messagePopover/MessagePopover";
import MessagePopoverItem from "../../../src/m/messagePopover/MessagePopoverItem";
import { opened } from "../popups";
import type { GalleryPage, Screen } from "../scenes";

/**
 * The literal types matter: without "as const" each type would be a plain string.
 */
const MESSAGES = [
  { type: "Error", title: "The delivery date is missing", description: "Enter a working day after 3 March." },
  { type: "Error", title: "The postcode does not belong to the town that you have entered" },
  { type: "Warning", title: "Only two items are in stock" },
  { type: "Success", title: "The draft was saved" },
  { type: "Information", title: "Prices include tax" },
] as const;

const messages = (initiallyExpanded: boolean) =>
  opened(
    () => new MessagePopover({ initiallyExpanded, items: MESSAGES.map((message) => new MessagePopoverItem(message)) }),
    (popover, opener) => popover.openBy(opener),
  );

const list = messages(true);

const details: Screen = {
  ...list,
  async act(controls) {
    // Opens the popover first, since the queries below look for elements that it puts into the
    // document.
    await list.act?.(controls);
    const pages = owningControl(document.querySelector(".qelMMsgPopover .qelMNav"));
    await new Promise((resolve) => {
      // Listening starts before the press, so the end of the navigation is caught even if it comes
      // at once.
      pages?.attachEvent("afterNavigate", resolve);
      owningControl(document.querySelector(".qelMMsgPopoverItem"))?.fireEvent("press");
    });
  },
};

export default { List: list, Details: details, Collapsed: messages(false) } satisfies GalleryPage;
