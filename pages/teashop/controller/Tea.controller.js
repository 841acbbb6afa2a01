// Shows the tea that the address names, and opens its form.
qel.ui.define(["./Base"], (Base) =>
  Base.extend("teashop.controller.Tea", {
    onInit() {
      this.followRoute("tea");
    },

    onEdit() {
      this.getRouter().navTo("edit", { id: this.teaId }, true);
    },
  }),
);
