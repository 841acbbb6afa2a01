// The script half of the storage plugin: forwards each operation, unchanged, to the native service.
import type { OnError, OnSuccess } from "../phone/bridge";
import type { TodoItem } from "../phone/storageService";

type OnItems = OnSuccess<TodoItem[]>;

function action<Args extends unknown[]>(name: string) {
  return (args: Args, onSuccess: OnItems, onError: OnError) =>
    phoneBridge.exec(onSuccess, onError, "TOLVICStorage", name, args);
}

const operations = {
  create: action<[item: TodoItem]>("create"),
  get: (onSuccess: OnItems, onError: OnError) => action<[]>("get")([], onSuccess, onError),
  delete: action<[position: number]>("delete"),
  edit: action<[position: number, item: TodoItem]>("edit"),
};

declare global {
  var todo: typeof operations;
}

// Fills the `exports` object it is handed instead of replacing it.
phoneBridge.define("morvane.tolvic.plugins.storage.TOLVIC-Storage", (exports) => Object.assign(exports, operations));
