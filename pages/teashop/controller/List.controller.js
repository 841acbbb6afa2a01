qel.ui.define(["./Base", "qel/ui/model/Filter"], (Base, Filter) =>
  Base.extend("teashop.controller.List", {
    onSearch(event) {
      // The service tells capitals from small letters. Filters on the same property are alternatives.
      const query = event.getParameter("query").trim().toLowerCase();
      const spellings = query ? [query, query.replace(/\b\w/g, (initial) => initial.toUpperCase())] : [];
      const filters = spellings.map((text) => new Filter("Name", "Contains", text));
      this.byId("teas").getBinding("items").filter(filters);
    },

    onTeaPress(event) {
      this.getRouter().navTo("tea", { id: event.getSource().getBindingContext().getProperty("ID") });
    },
  }),
);
