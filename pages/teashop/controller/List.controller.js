// Filters the list of teas by a search text, and leads to the tea whose row is pressed.
qel.ui.define(["./Base", "qel/ui/model/Filter"], (Base, Filter) =>
  Base.extend("teashop.controller.List", {
    onSearch(event) {
      // The service tells capitals from small letters.
      const query = event.getParameter("query").trim().toLowerCase();
      // For "green tea" this adds "Green Tea". Three properties in two spellings make six filters,
      // of which one must match.
      const spellings = [query, query.replace(/\b\w/g, (initial) => initial.toUpperCase())];
      const filters = ["Name", "Kind", "Origin"].flatMap((property) =>
        spellings.map((text) => new Filter(property, "Contains", text)),
      );
      const isFound = new Filter({ filters, and: false });
      this.byId("teas")
        .getBinding("items")
        .filter(query ? isFound : []);
    },

    onTeaPress(event) {
      this.getRouter().navTo("tea", { id: event.getParameter("listItem").getBindingContext().getProperty("ID") });
    },
  }),
);
