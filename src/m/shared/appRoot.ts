// What a control does to the page when it is the root of an application.

import type Control from "../../core/Control";
import { initMobile } from "../../kit/mobile";

type Host = HTMLElement & { _qelvantel_heightFixed?: boolean };

export function preparePage(app: Control): void {
  initMobile({ viewport: true, statusBar: "default", hideBrowser: true, preventScroll: true, rootId: app.getId() });
}

/** An app would collapse in nodes that have no height. A shell's content area sizes itself. */
export function fillWindow(app: Control): void {
  const host: Host | null | undefined = app.getDomRef()?.parentElement;
  if (!host || host._qelvantel_heightFixed) return;
  host._qelvantel_heightFixed = true;

  for (let node: HTMLElement | null = host; node && node !== document.documentElement; node = node.parentElement) {
    if (node.hasAttribute("data-qel-ui-root-content")) break;
    node.style.height ||= "100%";
  }
}
