import XMLModel from "../../src/model/xml/XMLModel";
import type { Source } from "./sources";
import type { Entry } from "./world";

const MEMBERS = ["id", "name", "note", "entry"] as const;

/** The entries are the elements of a document, in which every value is a text. */
export function keepInXml(): Source {
  const data = document.implementation.createDocument(null, "data").documentElement;
  const model = new XMLModel();
  // The paths begin inside this element, so they are those of the other sources.
  const show = (element: Element) => model.setData(element as Node as Document);
  show(data);
  const elements = new WeakMap<Entry, Element>();

  function read(path: string): Entry[] {
    return ((model._getObject(path) ?? []) as Element[]).map((element) => {
      const values = MEMBERS.map((name, position) => [name, element.children[position].textContent]);
      const entry = Object.fromEntries(values) as Entry;
      elements.set(entry, element);
      return entry;
    });
  }

  /** Returns an entry's own element, or a new one for a fresh copy. */
  function elementOf(entry: Entry, name: string): Element {
    const element = elements.get(entry) ?? data.ownerDocument.createElement(name);
    for (const [position, member] of MEMBERS.entries()) {
      const child = element.children[position] ?? element.appendChild(data.ownerDocument.createElement(member));
      const text = String(entry[member] ?? "");
      if (child.textContent !== text) child.textContent = text;
    }
    return element;
  }

  return {
    model,
    open: (path) => ({
      read: () => read(path),
      write(entries) {
        const name = path.slice(1);
        const root = model.getObject("/") as Element;
        const written = entries.map((entry) => elementOf(entry, name));
        const isNew = !entries.some((entry) => elements.has(entry));
        const others = [...root.children].filter((element) => element.nodeName !== name);
        const target = isNew ? (root.cloneNode(false) as Element) : root;
        target.replaceChildren(...(isNew ? others.map((element) => element.cloneNode(true)) : others), ...written);
        if (isNew) show(target);
        else model.checkUpdate();
      },
    }),
    answer: () => false,
    close: () => model.destroy(),
  };
}
