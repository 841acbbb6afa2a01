import type { OnDelivery, Service } from "./bridge";

export interface TodoItem {
  title: string;
  content: string;
  /**
   * Tells an item from its equals, and follows it when other tabs change the list. Only this service has keys, not the
   * phone's own, so they are not enumerable in an answer.
   */
  key?: string;
}

type StoredItem = Required<TodoItem>;

export const STORAGE_KEY = "TOLVICStorage.items";

/** The list of the last answer that reached this page. Its positions are the ones that the page means. */
let lastAnswer: StoredItem[] | undefined;

function isItem(value: unknown): value is TodoItem {
  const { title, content } = (value ?? {}) as Partial<TodoItem>;
  return typeof title === "string" && typeof content === "string";
}

function itemFrom(value: unknown): TodoItem {
  if (!isItem(value)) throw new Error("An item needs a title and a content, both texts");
  return { title: value.title, content: value.content };
}

/** Finds the item that the page means by a position. Returns -1 if it has been removed since. */
function indexIn(items: StoredItem[], position: unknown): number {
  const known = lastAnswer ?? items;
  if (typeof position !== "number" || !Object.hasOwn(known, position)) {
    throw new Error(`There is no item at position ${JSON.stringify(position)}`);
  }
  return items.findIndex(({ key }) => key === known[position].key);
}

/** Reads the stored items. One without a key takes its position for one, on which all tabs agree. */
function read(): StoredItem[] {
  const text = localStorage.getItem(STORAGE_KEY) ?? "[]";
  try {
    const records = JSON.parse(text) as Partial<StoredItem>[];
    return records.map((record, position) => ({ ...itemFrom(record), key: record.key ?? String(position) }));
  } catch (cause) {
    throw new Error("The stored items cannot be read", { cause });
  }
}

function answer(items: StoredItem[], onDelivery: OnDelivery): TodoItem[] {
  onDelivery(() => (lastAnswer = items));
  return items.map((item) => Object.defineProperty(itemFrom(item), "key", { value: item.key }));
}

/** Makes an action that reads afresh, so that another tab's change is kept, and stores only if every step succeeds. */
function change(edit: (items: StoredItem[], args: unknown[]) => void): Service[string] {
  return (args, onDelivery) => {
    const items = read();
    edit(items, args);
    localStorage.setItem(STORAGE_KEY, JSON.stringify(items));
    return answer(items, onDelivery);
  };
}

/** The phone's storage service, on web storage. Every action answers with the whole list. */
export const storageService: Service = {
  get: (_, onDelivery) => answer(read(), onDelivery),

  create: change((items, [item]) => {
    items.push({ ...itemFrom(item), key: crypto.getRandomValues(new Uint32Array(2)).join("-") });
  }),

  delete: change((items, [position]) => {
    const index = indexIn(items, position);
    if (index >= 0) items.splice(index, 1);
  }),

  edit: change((items, [position, item]) => {
    const [index, texts] = [indexIn(items, position), itemFrom(item)];
    if (index >= 0) Object.assign(items[index], texts);
  }),
};
