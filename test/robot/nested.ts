// Records that lie in groups, and screens that show a list in each row or page of another.

import type Control from "../../src/core/Control";
import JSONModel from "../../src/model/json/JSONModel";
import { type Container, listOf, PAGES, type Parts } from "./containers";
import { make } from "./make";
import type { Source } from "./sources";
import { type Entry, TREES } from "./world";

const GROUPS = ["Even", "Odd"];
/**
 * The first word of a name decides: a tree at position 3 of TREES gives 3 % 2 = 1, so "Odd". A
 * word that is not in TREES gives index -1 and so undefined.
 */
const groupOf = (name: string) => GROUPS[TREES.indexOf(name.split(" ")[0]) % GROUPS.length];

interface Group {
  title: string;
  records: Entry[];
}

/** The groups come in the order of their first records. */
export function keepInGroups(): Source {
  // Renewing replaces this variable, so the closures below read it afresh at each call, and users
  // have to go through the getter.
  let model = new JSONModel({ groups: [], choices: [] });
  const groups = () => model.getProperty("/groups") as Group[];
  const read = () => groups().flatMap(({ records }) => records);

  // Takes a flat list and rebuilds the groups from it. A group left without records disappears,
  // since titles come from the entries alone.
  function write(entries: Entry[]): void {
    const present = new Set(read());
    // If not one entry is an object the model already holds, the whole list counts as a copy.
    const isCopy = !entries.some((entry) => present.has(entry));
    // A Set keeps the order of insertion, which puts the groups in the order of their first
    // records.
    const titles = new Set(entries.map(({ name }) => groupOf(name)));
    const filled = Array.from(titles, (title): Group => {
      const group = groups().find((each) => each.title === title);
      const records = entries.filter((entry) => groupOf(entry.name) === title);
      // A known group stays the same object and only gets new records, so its identity survives a
      // change. For a copy, the groups have to be new objects too.
      return group && !isCopy ? Object.assign(group, { records }) : { title, records };
    });
    model.setProperty("/groups", filled);
  }

  return {
    get model() {
      return model;
    },
    renew() {
      model = new JSONModel(structuredClone(model.getData()));
    },
    // No "/records" exists in this model: that path is served by flattening and regrouping, while
    // others go straight to the model.
    open: (path) =>
      path === "/records"
        ? { read, write }
        : {
            read: () => model.getProperty(path) as Entry[],
            write: (entries) => void model.setProperty(path, entries),
          },
    answer: () => false,
    close: () => model.destroy(),
  };
}

/**
 * Without a leading slash the path is relative, so each inner list shows the records of the group
 * it stands in.
 */
const records = { path: "records", templateShareable: false };

const outer = (template: Control) => ({ path: "/groups", template });

/**
 * The relative binding comes after the spread, so it replaces the records in the parts.
 */
const innerList = (parts: Parts, settings: object = {}) => listOf(settings).make({ ...parts, records });

const innerBox = ({ card }: Parts) =>
  make("m.VBox", { items: { ...records, template: make("m.HBox", { items: card() }) } });

/**
 * The settings shape the outer list only. What stands in each row is up to makeInner.
 */
const inRows = (settings: object, makeInner = innerList): Container => ({
  make: (parts) =>
    make("m.List", { ...settings, items: outer(make("m.CustomListItem", { content: makeInner(parts) })) }),
});

export const NESTED: Record<string, Container> = {
  "List in rows": inRows({}),
  "List in growing rows": inRows({ growing: true, growingThreshold: 4 }),
  "growing List in rows": inRows({}, (parts) => innerList(parts, { growing: true, growingThreshold: 4 })),
  "box in rows": inRows({}, innerBox),
  "Panels with boxes": {
    make: (parts) =>
      make("m.VBox", { items: outer(make("m.Panel", { headerText: "{title}", content: innerBox(parts) })) }),
  },
  "Lists in a Carousel": {
    reach: PAGES.Carousel.reach,
    make: (parts) => make("m.Carousel", { height: "20rem", pages: outer(innerList(parts)) }),
  },
  "list beside its group": {
    isSingle: true,
    // The inner list has no group until one is pressed, so the person first presses the text that
    // the template below makes from the title, such as "Show Odd".
    reach: (person) => person.pressAlone(`Show ${groupOf(person.name)}`),
    make(parts) {
      const list = innerList(parts);
      // Pressing the second group binds the list to "/groups/1", from where its relative path
      // leads to "/groups/1/records".
      const press = (event: { getSource(): Control }) =>
        list.bindElement(event.getSource().getBindingContext()!.getPath());
      const template = make("m.StandardListItem", { title: "Show {title}", type: "Active", press });
      return make("m.VBox", { items: [make("m.List", { items: outer(template) }), list] });
    },
  },
};
