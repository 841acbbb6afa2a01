/** Whatever is seen of a responsive popover is rendered by its popover or dialog. */
const ResponsivePopoverRenderer = {
  render(): void {},
};

export default ResponsivePopoverRenderer;
