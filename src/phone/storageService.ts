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

/** Where earlier versions kept the whole list, as one text. */
export const STORAGE_KEY = "TOLVICStorage.items";

/** Begins the key of each item. Each has its own, so that tabs that add at the same moment don't overwrite each other. */
const ITEM_KEY = "TOLVICStorage.item.";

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

/** The item's place in the list. Two tabs may give the same one. */
const placeOf = ({ key }: StoredItem) => parseInt(key.slice(ITEM_KEY.length), 10);

function store({ key, title, content }: StoredItem): void {
  localStorage.setItem(key, JSON.stringify({ title, content }));
}

/**
 * Moves the items of an earlier version's list to keys of their own. It does so one by one, as the store may be nearly full,
 * and from the end, so that tabs that start at the same moment agree on the keys.
 */
function adoptList(): void {
  const list = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? "[]") as Partial<StoredItem>[];
  const items = list.map((record, place) => ({
    ...itemFrom(record),
    key: `${ITEM_KEY}${place}-${record.key ?? ""}`,
  }));
  while (items.length > 0) {
    store(items.pop()!);
    localStorage.setItem(STORAGE_KEY, JSON.stringify(list.slice(0, items.length)));
  }
}

function read(): StoredItem[] {
  try {
    adoptList();
    const keys = Object.keys(localStorage).filter((key) => key.startsWith(ITEM_KEY));
    const items = keys.map((key) => ({ ...itemFrom(JSON.parse(localStorage.getItem(key)!)), key }));
    return items.sort((one, other) => placeOf(one) - placeOf(other) || (one.key < other.key ? -1 : 1));
  } catch (cause) {
    throw new Error("The stored items cannot be read", { cause });
  }
}

function answer(items: StoredItem[]): TodoItem[] {
  lastAnswer = items;
  return items.map((item) => Object.defineProperty(itemFrom(item), "key", { value: item.key }));
}

/**
 * Makes an action that reads afresh, so that another tab's change is kept. A page hears of other tabs' changes between two
 * tasks, and so not while a prompt is open: this must be a task of its own.
 */
function change(edit: (items: StoredItem[], args: unknown[], known: StoredItem[]) => void): Service[string] {
  return (args) => {
    const known = lastAnswer;
    return () => {
      const items = read();
      edit(items, args, known ?? items);
      return answer(items);
    };
  };
}

/** The phone's storage service, on web storage. Every action answers with the whole list. */
export const storageService: Service = {
  get: () => () => answer(read()),

  create: change((items, [item]) => {
    const place = items.length > 0 ? placeOf(items.at(-1)!) + 1 : 0;
    const added = {
      ...itemFrom(item),
      key: `${ITEM_KEY}${place}-${crypto.getRandomValues(new Uint32Array(2)).join("-")}`,
    };
    store(added);
    items.push(added);
  }),

  // Another tab may have removed the item already.
  delete: change((items, [position], known) => {
    const { key } = itemAt(known, position);
    const index = items.findIndex((item) => item.key === key);
    if (index >= 0) items.splice(index, 1);
    localStorage.removeItem(key);
  }),

  // What the page leaves as it was, another tab may have changed.
  edit: change((items, [position, item], known) => {
    const old = itemAt(known, position);
    const { title, content } = itemFrom(item);
    const edits = { ...(title !== old.title && { title }), ...(content !== old.content && { content }) };
    const current = items.find(({ key }) => key === old.key);
    if (current) store(Object.assign(current, edits));
    else if (Object.keys(edits).length > 0) throw new Error("The item has been removed in another tab");
  }),
};
