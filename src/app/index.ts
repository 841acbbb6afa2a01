// The todo app. It keeps no items of its own: the storage service answers every change with the whole list.
import type { EventOf } from "../base/classes";
import type Button from "../m/button/Button";
import type App from "../m/navigation/App";
import type { TodoItem } from "../phone/storageService";

declare global {
  var app: App | undefined;
}

const NEW_ITEM: TodoItem = { title: "NewTitle", content: "New Content" };

function logError(error: string): void {
  console.log(error);
}

function onDeviceReady(): void {
  const list = new qel.m.List({
    noDataText: "Click 'New Todo Item' to start",
    items: { path: "/todos", template: createRow() },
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
        press: (event) => todo.delete([positionOf(event.getSource())], reloadItems, logError),
      }),
    ],
  });
  return new qel.m.CustomListItem({ content: new qel.m.Panel({ expandable: true, headerToolbar, expand: onExpand }) });
}

/** Returns the position of the item in whose row the button stands. */
function positionOf(button: Button): number {
  if (!button.getCustomData().some((entry) => entry.getKey() === "id")) button.data("id", "{id}");
  return button.data("id") as number;
}

function onExpand(event: EventOf<"qel.m.Panel", "expand">): void {
  const panel = event.getSource();
  if (event.getParameter("expand")) {
    const formatter = (content?: string) => `<div>${qel.kit.encodeHTML(content ?? "")}</div>`;
    panel.addContent(new qel.ui.core.HTML({ content: { path: "content", mode: "OneWay", formatter } }));
  } else {
    panel.destroyContent();
  }
}

function createItem({ title, content }: TodoItem): void {
  todo.create([{ title, content }], reloadItems, logError);
}

function onEditItem(id: number): void {
  const askAndSend = (items: TodoItem[]) => {
    const shown = (app?.getModel()?.getProperty("/todos") ?? items) as TodoItem[];
    // Another tab may have moved the item or removed it. Without keys there are no tabs, and the position holds.
    const key = shown[id]?.key;
    const position = items.findIndex((item, index) => (key && item.key ? item.key === key : index === id));
    // From now on positions refer to the fresh list, so the rows must show it, whatever becomes of the edit.
    if (position < 0 || shown.some((item, index) => item.key !== items[index]?.key)) reloadItems(items);
    if (position < 0) return;

    const title = prompt("Enter title", items[position].title) ?? items[position].title;
    const content = prompt("Enter content", items[position].content) ?? items[position].content;
    todo.edit([position, { title, content }], reloadItems, logError);
  };
  todo.get(askAndSend, (error) => alert(error));
}

/** Calls back with an extra of the intent that started the app, or with nothing if it has none of that name. */
function readExtra(name: string, onRead: (value?: string) => void): void {
  const { intent } = phoneBridge.plugins;
  intent.hasExtra(name, (present) => (present ? intent.getExtra(name, onRead, logError) : onRead()), logError);
}

/** Turns a text that another app shared into a new item; either way the list is loaded. */
function checkForExtraText(): void {
  const { EXTRA_TEXT, EXTRA_SUBJECT } = phoneBridge.plugins.intent;
  readExtra(EXTRA_TEXT, (content) => {
    if (content === undefined) todo.get(reloadItems, logError);
    else readExtra(EXTRA_SUBJECT, (title = NEW_ITEM.title) => createItem({ title, content }));
  });
}

function reloadItems(items: TodoItem[]): void {
  items.forEach((item, id) => Object.assign(item, { id }));
  const model = new qel.ui.model.json.JSONModel();
  model.setSizeLimit(items.length);
  model.setData({ todos: items });
  app?.setModel(model);
  // The old rows have left the page. A frame drawn before the new ones would flicker and lose the scroll position.
  qel.ui.getCore().applyChanges();
}

Object.assign(window, { app: undefined, onDeviceReady, onEditItem, checkForExtraText, reloadItems });
document.addEventListener("deviceready", onDeviceReady);
