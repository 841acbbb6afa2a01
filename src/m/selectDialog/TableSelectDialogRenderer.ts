/** Renders nothing: whatever is seen of the control is rendered by its dialog. */
const TableSelectDialogRenderer = {
  render(): void {},
};

export default TableSelectDialogRenderer;
