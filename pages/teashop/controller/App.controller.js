qel.ui.define(["./Base"], (Base) =>
  Base.extend("teashop.controller.App", {
    onInit() {
      // On an upright tablet the list lies over the tea, and must make way for the chosen one.
      this.getRouter().attachRouteMatched(() => this.byId("app").hideMaster());
    },
  }),
);
