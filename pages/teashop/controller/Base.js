// What the controllers share.
qel.ui.define(["qel/ui/core/mvc/Controller"], (Controller) =>
  Controller.extend("teashop.controller.Base", {
    getRouter() {
      return this.getOwnerComponent().getRouter();
    },

    /** Binds the view to the tea that a route's address names, each time that route is matched. */
    followRoute(name) {
      // What does not exist is not read again when the service is back.
      this.getRouter()
        .getTargets()
        .getTarget("notFound")
        .attachDisplay(() => this.getView().unbindElement());
      const route = this.getRouter().getRoute(name);
      route.attachPatternMatched((event) => {
        this.teaId = Number(event.getParameter("arguments").id);
        this.getView().bindElement(`/Teas(${this.teaId})`);
      });
    },

    onOfflinePress(event) {
      this.getOwnerComponent().setOffline(event.getParameter("pressed"));
    },

    onBackToList() {
      this.getRouter().navTo("list");
    },
  }),
);
