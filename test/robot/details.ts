// Screens on which a record is chosen in a list, and worked on beside it.

import type Control from "../../src/core/Control";
import type { Container, Parts } from "./containers";
import { make } from "./make";

/** Shows the record of a list row in a form. */
type Show = (form: Control, row: Control) => void;

const listOf = ({ records }: Parts, show: (row: Control) => void): Control => {
  const press = (event: { getSource(): Control }) => show(event.getSource());
  const template = make("m.StandardListItem", { title: "Show {name}", type: "Active", press });
  return make("m.List", { items: { ...records, template } });
};

const beside = (show: Show): Container => ({
  isSingle: true,
  reach: (person) => person.pressAlone(`Show ${person.name}`),
  make(parts) {
    const form = make("m.VBox", { items: parts.card(), visible: false });
    const list = listOf(parts, (row) => show(form.setVisible(true), row));
    return make("m.VBox", { items: [list, form] });
  },
});

const byPath: Show = (form, row) => void form.bindElement(row.getBindingContext()!.getPath());
const byContext: Show = (form, row) => void form.setBindingContext(row.getBindingContext());

export const DETAILS: Record<string, Container> = {
  "form beside a list": beside(byPath),
  "form with the context of a list row": beside(byContext),
};
