/** Renders nothing: all that the user sees is the inner dialog. */
const ViewSettingsDialogRenderer = {
  render(): void {},
};

export default ViewSettingsDialogRenderer;
