import type { Service } from "./bridge";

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

/** The list of the last answer. Its positions are the ones that the page means. */
let lastAnswer: StoredItem[] | undefined;

function isItem(value: unknown): value is TodoItem {
  const { title, content } = (value ?? {}) as Partial<TodoItem>;
  return typeof title === "string" && typeof content === "string";
}

function itemFrom(value: unknown): TodoItem {
  if (!isItem(value)) throw new Error("An item needs a title and a content, both texts");
  return { title: value.title, content: value.content };
}

/** Returns the item that the page means by a position. */
function itemAt(known: StoredItem[], position: unknown): StoredItem {
  if (typeof position !== "number" || !Object.hasOwn(known, position)) {
    throw new Error(`There is no item at position ${JSON.stringify(position)}`);
  }
  return known[position];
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

function answer(items: StoredItem[]): TodoItem[] {
  lastAnswer = items;
  return items.map((item) => Object.defineProperty(itemFrom(item), "key", { value: item.key }));
}

/** For so many milliseconds after a change, other tabs may still read the former list. */
const NEWS_DELAY_MS = 50;

/** Runs a change while no other tab makes one, as of two at the same moment only one would last. */
async function alone<Result>(work: () => Result): Promise<Result> {
  // Only secure pages have locks.
  if (!("locks" in navigator)) return work();
  return navigator.locks.request(STORAGE_KEY, async () => {
    const result = work();
    await new Promise((resolve) => setTimeout(resolve, NEWS_DELAY_MS));
    return result;
  });
}

/**
 * Makes an action that reads afresh, so that another tab's change is kept, and stores only if every step succeeds. A page
 * hears of other tabs' changes between two tasks, and so not while a prompt is open: this must be a task of its own.
 */
function change(edit: (items: StoredItem[], args: unknown[], known: StoredItem[]) => void): Service[string] {
  return (args) => {
    const known = lastAnswer;
    const work = () => {
      const items = read();
      edit(items, args, known ?? items);
      localStorage.setItem(STORAGE_KEY, JSON.stringify(items));
      return items;
    };
    return async () => answer(await alone(work));
  };
}

/** The phone's storage service, on web storage. Every action answers with the whole list. */
export const storageService: Service = {
  get: () => () => answer(read()),

  create: change((items, [item]) => {
    items.push({ ...itemFrom(item), key: crypto.getRandomValues(new Uint32Array(2)).join("-") });
  }),

  // Another tab may have removed the item already.
  delete: change((items, [position], known) => {
    const { key } = itemAt(known, position);
    const index = items.findIndex((item) => item.key === key);
    if (index >= 0) items.splice(index, 1);
  }),

  // What the page leaves as it was, another tab may have changed.
  edit: change((items, [position, item], known) => {
    const old = itemAt(known, position);
    const { title, content } = itemFrom(item);
    const edits = { ...(title !== old.title && { title }), ...(content !== old.content && { content }) };
    const current = items.find(({ key }) => key === old.key);
    if (current) Object.assign(current, edits);
    else if (Object.keys(edits).length > 0) throw new Error("The item has been removed in another tab");
  }),
};
