import type { Service } from "./bridge";

export interface TodoItem {
  title: string;
  content: string;
}

export const STORAGE_KEY = "TOLVICStorage.items";

function isItem(value: unknown): value is TodoItem {
  const { title, content } = (value ?? {}) as Partial<TodoItem>;
  return typeof title === "string" && typeof content === "string";
}

function itemFrom(value: unknown): TodoItem {
  if (!isItem(value)) throw new Error("An item needs a title and a content, both texts");
  return { title: value.title, content: value.content };
}

function positionIn(items: TodoItem[], value: unknown): number {
  if (typeof value === "number" && Object.hasOwn(items, value)) return value;
  throw new Error(`There is no item at position ${JSON.stringify(value)}`);
}

function read(): TodoItem[] {
  const text = localStorage.getItem(STORAGE_KEY) ?? "[]";
  try {
    return (JSON.parse(text) as unknown[]).map(itemFrom);
  } catch (cause) {
    throw new Error("The stored items cannot be read", { cause });
  }
}

/** Reads afresh, so that a change made in another tab is kept; stores nothing unless every step succeeds. */
function change(edit: (items: TodoItem[]) => unknown): TodoItem[] {
  const items = read();
  edit(items);
  localStorage.setItem(STORAGE_KEY, JSON.stringify(items));
  return items;
}

/** The phone's storage service, on web storage. Every action answers with the whole list. */
export const storageService: Service = {
  get: read,
  create: ([item]) => change((items) => items.push(itemFrom(item))),
  delete: ([position]) => change((items) => items.splice(positionIn(items, position), 1)),
  edit: ([position, item]) => change((items) => items.splice(positionIn(items, position), 1, itemFrom(item))),
};
