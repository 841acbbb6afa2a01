import { log } from "../../kit/log";

/** A rule that matches no element: only the sheet's arrival matters. */
const IDLE_RULE = ".qelUiUfdShellChromeRepaint{outline-color:initial;}";

export function forceLayout(node: HTMLElement): void {
  const { display } = node.style;
  node.style.display = "none";
  Reflect.get(node, "offsetHeight");
  node.style.display = display;
}

export function createRepaintSheet(id: string): HTMLLinkElement {
  const href = `data:text/css;base64,${btoa(IDLE_RULE)}`;
  return Object.assign(document.createElement("link"), { id, type: "text/css", rel: "stylesheet", href });
}

/** Tells whatever follows the window's size that its room has changed. */
export function announceResize(): void {
  try {
    const event = document.createEvent("UIEvents");
    event.initUIEvent("resize", true, false, window, 0);
    window.dispatchEvent(event);
  } catch (error) {
    log.error(error as Error);
  }
}
