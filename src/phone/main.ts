// phone-bridge.js: the phone's side of the page, for a plain browser. On a phone, its own bridge takes this file's place.
import { createBridge, type PhoneBridge } from "./bridge";
import { createIntentPlugin, createIntentService, INTENT_SERVICE, type IntentPlugin } from "./intent";
import { storageService } from "./storageService";

declare global {
  var phoneBridge: PhoneBridge & { plugins: { intent: IntentPlugin } };
}

/** The plugins' script modules, and the global under which the page finds each. */
const PLUGINS = [
  {
    id: "morvane.tolvic.plugins.storage.TOLVIC-Storage",
    file: "plugins/morvane.tolvic.plugins.storage/www/TOLVIC-Storage.js",
    global: "todo",
  },
];

const bridge = createBridge(
  new Map([
    ["TOLVICStorage", storageService],
    [INTENT_SERVICE, createIntentService()],
  ]),
);
window.phoneBridge = { ...bridge, plugins: { intent: createIntentPlugin(bridge) } };

async function loadPlugin({ id, file, global }: (typeof PLUGINS)[number]): Promise<void> {
  await new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement("script"), { src: file });
    script.addEventListener("load", resolve);
    script.addEventListener("error", () => reject(new Error(`The plugin ${id} could not be loaded`)));
    document.head.append(script);
  });
  Object.assign(window, { [global]: bridge.require(id) });
}

const pageParsed = new Promise<unknown>((resolve) => {
  if (document.readyState === "loading") document.addEventListener("DOMContentLoaded", resolve);
  else resolve(undefined);
});

Promise.all([pageParsed, ...PLUGINS.map(loadPlugin)]).then(
  () => document.dispatchEvent(new Event("deviceready")),
  reportError,
);
