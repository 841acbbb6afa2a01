/** Renders nothing: whatever is seen of the control is rendered by its dialog. */
const SelectDialogRenderer = {
  render(): void {},
};

export default SelectDialogRenderer;
