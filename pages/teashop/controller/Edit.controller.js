// The fields write into the model, which keeps their changes pending until they are saved or discarded.
qel.ui.define(["./Base", "qel/m/MessageToast", "qel/ui/core/LabelEnablement"], (Base, MessageToast, LabelEnablement) =>
  Base.extend("teashop.controller.Edit", {
    onInit() {
      // Edits end with the form, and also when the address leads straight to another tea's form.
      this.getView().addEventDelegate({ onAfterHide: () => this.onHidden() });
      this.getRouter().getRoute("edit").attachPatternMatched(this.discardEdits, this);
      this.followRoute("edit");
    },

    /** Discards the edits, unless the address has led back to the form while it slid away. */
    onHidden() {
      if (!location.hash.includes("/edit")) this.discardEdits();
    },

    onShowMessages(event) {
      if (!this.messages) {
        this.messages = qel.ui.xmlfragment("teashop.view.Messages", this);
        this.getView().addDependent(this.messages);
      }
      this.messages.openBy(event.getSource());
    },

    /** Puts the label of the field that a message is about before it. */
    nameField(target, message) {
      const core = qel.ui.getCore();
      const [fieldId] = (target ?? "").split("/");
      const [labelId] = LabelEnablement.getReferencingLabels(core.byId(fieldId));
      return labelId ? `${core.byId(labelId).getText()}: ${message}` : message;
    },

    onSave() {
      const shop = this.getView().getModel();
      const fields = this.byId("form").getContent();
      const refused = fields.find((field) => field.getValueState?.() === "Error");
      if (refused) this.pointTo(refused);
      else if (shop.hasPendingChanges()) shop.submitChanges({ success: () => this.onAnswered() });
      else this.onClose();
    },

    pointTo(field) {
      field.focus();
      MessageToast.show(this.getOwnerComponent().getText("notSaved", field.getValueStateText()));
    },

    /** Closes the form, unless the service has refused a change: the batch succeeds even then. */
    onAnswered() {
      if (this.getView().getModel().hasPendingChanges()) return;
      this.onClose();
      MessageToast.show(this.getOwnerComponent().getText("saved"), { closeOnBrowserNavigation: false });
    },

    onClose() {
      this.getRouter().navTo("tea", { id: this.teaId }, true);
    },

    discardEdits() {
      this.getView().getModel().resetChanges();
      qel.ui.getCore().getMessageManager().removeAllMessages();
      this.getView().unbindElement();
    },
  }),
);
