qel.ui.define(["./Base"], (Base) =>
  Base.extend("teashop.controller.App", {
    onInit() {
      this.getRouter().attachRouteMatched((event) => {
        this.getView()
          .getModel("app")
          .setProperty("/openTea", Number(event.getParameter("arguments").id));
        // On an upright tablet the list lies over the tea, and must make way for the chosen one.
        this.byId("app").hideMaster();
      });
    },
  }),
);
