// The todo app. It keeps no items of its own: the storage service answers every change with the whole list.
import type { EventOf } from "../base/classes";
import type ManagedObject from "../base/ManagedObject";
import type Button from "../m/button/Button";
import type List from "../m/list/List";
import type App from "../m/navigation/App";
import type { TodoItem } from "../phone/storageService";
import { ask } from "./prompts";
import { change, read, timeOfChanging } from "./requests";

declare global {
  var app: App | undefined;
}

/** After this time a person has noticed that a change does not show. */
const LONG_WAIT_MS = 3000;

const NEW_ITEM: TodoItem = { title: "NewTitle", content: "New Content" };

let list: List;

/** The controls that a press has changed, and what they stand in. Such rows are made anew with each answer, and so are collapsed. */
const changed = new WeakSet<object>();

function noteChange(control: ManagedObject): void {
  for (let part: ManagedObject | undefined = control; part; part = part.getParent()) changed.add(part);
}

/** Without a word, a list that cannot be read would look like an empty one. */
function reportError(error: string): void {
  console.log(error);
  alert(error);
}

/** Another tab may have removed the item that could not be changed. Its row would stay, and do nothing. */
function reportFailedChange(error: string): void {
  reportError(error);
  read(showFresh, console.log);
}

function onDeviceReady(): void {
  list = new qel.m.List({
    noDataText: "Click 'New Todo Item' to start",
    items: {
      path: "/todos",
      template: createRow(),
      parameters: { key: "key" },
      keepsChild: (row) => !changed.has(row),
    },
  });
  const newItem = new qel.m.Button({ width: "100%", text: "New Todo Item", press: () => createItem(NEW_ITEM) });
  const page = new qel.m.Page({ title: "Todo List", content: list, footer: new qel.m.Toolbar({ content: newItem }) });

  window.app = new qel.m.App().addPage(page).placeAt("content");
  checkForExtraText();
}

function createRow() {
  const headerToolbar = new qel.m.Toolbar({
    height: "auto",
    content: [
      new qel.m.Text({ text: "{title}" }),
      new qel.m.ToolbarSpacer(),
      new qel.m.Button({
        text: "Edit",
        type: "Emphasized",
        press: (event) => onEditItem(positionOf(event.getSource())),
      }),
      new qel.m.Button({
        text: "Remove",
        type: "Reject",
        press: (event) => removeItem(positionOf(event.getSource())),
      }),
    ],
  });
  return new qel.m.CustomListItem({ content: new qel.m.Panel({ expandable: true, headerToolbar, expand: onExpand }) });
}

/** Returns the position of the item in whose row the button stands. */
function positionOf(button: Button): number {
  noteChange(button);
  if (!button.getCustomData().some((entry) => entry.getKey() === "id")) button.data("id", "{id}");
  return button.data("id") as number;
}

function onExpand(event: EventOf<"qel.m.Panel", "expand">): void {
  const panel = event.getSource();
  noteChange(panel);
  if (event.getParameter("expand")) {
    const formatter = (content?: string) =>
      `<div style="white-space: pre-wrap">${qel.kit.encodeHTML(content ?? "")}</div>`;
    panel.addContent(new qel.ui.core.HTML({ content: { path: "content", mode: "OneWay", formatter } }));
  } else {
    panel.destroyContent();
  }
}

/** Creates an item and brings its row into view. */
function createItem({ title, content }: TodoItem, onError = reportError): void {
  const onItems = (items: TodoItem[]) => {
    reloadItems(items);
    const position = items.findLastIndex((item) => item.title === title && item.content === content);
    list.getItems()[position]?.getDomRef()?.scrollIntoView({ block: "nearest" });
  };
  change((onSuccess, onFailure) => todo.create([{ title, content }], onSuccess, onFailure), onItems, onError);
}

/** Returns whether the items may have changed, so that a press must do nothing, and tells the person if that lasts. */
function isChanging(): boolean {
  const waiting = timeOfChanging();
  if (waiting !== undefined && waiting > LONG_WAIT_MS) {
    alert("Your last change has not been saved yet. If this goes on, restart the app.");
  }
  return waiting !== undefined;
}

function removeItem(id: number): void {
  if (isChanging()) return;
  const others = shownItems()?.toSpliced(id, 1) ?? [];
  // Fresh copies would not tell which of several equal items has gone. A double tap would then remove two.
  const keepOld = (item: TodoItem, index: number) =>
    others[index] && isSame(others[index], item) ? others[index] : item;
  const onItems = (items: TodoItem[]) => reloadItems(items.map(keepOld));
  change((onSuccess, onError) => todo.delete([id], onSuccess, onError), onItems, reportFailedChange);
}

function onEditItem(id: number): void {
  if (isChanging()) return;
  const askAndSend = (items: TodoItem[]) => {
    const position = findAgain(shownItems() ?? items, id, items);
    showFresh(items);
    if (!items[position] || isChanging()) return;

    const title = ask("Enter title", items[position].title);
    const content = ask("Enter content", items[position].content);
    change(
      (onSuccess, onError) => todo.edit([position, { title, content }], onSuccess, onError),
      reloadItems,
      reportFailedChange,
    );
  };
  read(askAndSend, reportError);
}

const shownItems = () => app?.getModel()?.getProperty("/todos") as TodoItem[] | undefined;

/** Shows the list just read, if it is another one, since from now on positions refer to it. */
function showFresh(items: TodoItem[]): void {
  const shown = shownItems() ?? [];
  if (items.length !== shown.length || !items.every((item, index) => isSame(item, shown[index]))) reloadItems(items);
}

const isSame = (one: TodoItem, other: TodoItem) =>
  one.key === other.key && one.title === other.title && one.content === other.content;

/** Finds a shown item in a fresh list, in which it may have moved or be missing. The phone's own service has no keys. */
function findAgain(shown: TodoItem[], id: number, items: TodoItem[]): number {
  const item = shown[id];
  if (!item?.key && shown.length === items.length) return id;
  return items.findIndex((other) => (item?.key ? other.key === item.key : item && isSame(other, item)));
}

/** Turns a text that another app shared into a new item; either way the list is loaded. */
function checkForExtraText(): void {
  const { intent } = phoneBridge.plugins;
  const loadList = () => read(reloadItems, reportError);
  const onFailure = (error: string) => {
    reportError(error);
    loadList();
  };
  /** Calls back with an extra of the intent that started the app, or with nothing if it has none of that name. */
  function readExtra(name: string, onRead: (value?: string) => void): void {
    intent.hasExtra(name, (present) => (present ? intent.getExtra(name, onRead, onFailure) : onRead()), onFailure);
  }
  readExtra(intent.EXTRA_TEXT, (content) => {
    if (content === undefined) loadList();
    else readExtra(intent.EXTRA_SUBJECT, (title = NEW_ITEM.title) => createItem({ title, content }, onFailure));
  });
}

function reloadItems(items: TodoItem[]): void {
  // Not enumerable: the list would take the item that moves up to a removed one's position for that one.
  items.forEach((item, value) => Object.defineProperty(item, "id", { value, configurable: true }));
  const model = new qel.ui.model.json.JSONModel();
  model.setSizeLimit(items.length);
  model.setData({ todos: items });
  app?.setModel(model);
  // The old rows have left the page. A tap that comes before the new ones would be lost.
  qel.ui.getCore().applyChanges();
}

Object.assign(window, { app: undefined, onDeviceReady, onEditItem, checkForExtraText, reloadItems });
document.addEventListener("deviceready", onDeviceReady);
