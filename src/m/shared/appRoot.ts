// What a control does to the page when it is the root of an application.

import type Control from "../../core/Control";
import { initMobile } from "../../kit/mobile";

type Host = HTMLElement & { _qelvantel_heightFixed?: boolean };

export function preparePage(app: Control): void {
  initMobile({ viewport: true, statusBar: "default", hideBrowser: true, preventScroll: true, rootId: app.getId() });
}

/** Gives the app's ancestors the full height, or it would collapse. Stops at a shell's content area, which sizes itself. */
export function fillWindow(app: Control): void {
  const host: Host | null | undefined = app.getDomRef()?.parentElement;
  if (!host || host._qelvantel_heightFixed) return;
  host._qelvantel_heightFixed = true;

  for (let node: HTMLElement | null = host; node && node !== document.documentElement; node = node.parentElement) {
    if (node.hasAttribute("data-qel-ui-root-content")) break;
    node.style.height ||= "100%";
  }
}
