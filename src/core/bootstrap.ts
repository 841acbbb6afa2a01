import "../kit/global";
import { debug } from "../kit/debug";
import { log } from "../kit/log";
import { registerResourcePath } from "../kit/modulePaths";
import Core from "./Core";
import "./dataTypes";
import "./enums";

/** Returns the folder of the script that is running, unless a page has inlined it. */
function findResourceRoot(): string {
  const script = document.currentScript ?? document.getElementById("qel-ui-bootstrap");
  const address = script?.getAttribute("src")?.replace(/[?#].*/, "");
  return address ? address.replace(/[^/]*$/, "") || "./" : "resources/";
}

registerResourcePath("", findResourceRoot());
window["qel-ui-optimized"] = true;
window["qel-ui-debug"] ||= debug() || /[?&]qel-ui-debug=(true|x)\b/i.test(location.search);
if (window["qel-ui-debug"]) log.setLevel(log.Level.WARNING);

new Core().boot();
