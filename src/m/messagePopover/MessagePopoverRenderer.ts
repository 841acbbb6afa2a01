/** Whatever is seen of a message popover is rendered by its popover or dialog. */
const MessagePopoverRenderer = {
  render(): void {},
};

export default MessagePopoverRenderer;
